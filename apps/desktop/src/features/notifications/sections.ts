/** The order of the bell's drawer: what needs somebody stands above the news, however old it is. */
import type { NotificationView } from "@quorvex/contracts/api/notifications";
import { isOpenWork } from "../../shared/state/slices/notifications.ts";

const SEVERITIES = ["critical", "warning", "info"];
const NO_DUE_DATE = "9999";

function byUrgency(a: NotificationView, b: NotificationView): number {
  return (
    SEVERITIES.indexOf(a.severity) - SEVERITIES.indexOf(b.severity) ||
    (a.dueDate ?? NO_DUE_DATE).localeCompare(b.dueDate ?? NO_DUE_DATE)
  );
}

/** Empty sections are left out. */
export function sectionsOf(items: readonly NotificationView[]) {
  const sections = [
    {
      name: "work",
      rows: items.filter(isOpenWork).toSorted(byUrgency),
    },
    { name: "news", rows: items.filter((item) => !isOpenWork(item)) },
  ] as const;
  return sections.filter(({ rows }) => rows.length > 0);
}
