import type { ClientRequestRow } from "@quorvex/contracts/serviceRequest";
import { isStaffChange } from "@quorvex/rules/phone/mobilePolicy";
import type { Translator } from "../../i18n/translate";
import { formatDate } from "../../lib/format";

const updatedMs = ({ updatedAt }: ClientRequestRow): number => Date.parse(updatedAt) || 0;

/** Newest first. While the two lists reload, a request can be in both: the newer row counts. */
export function sentChanges(requests: readonly ClientRequestRow[]): ClientRequestRow[] {
  const rows = requests.filter(({ kind }) => isStaffChange(kind));
  // Hermes has no toSorted, and `rows` is a copy.
  rows.sort((a, b) => updatedMs(b) - updatedMs(a));
  return rows.filter((row, index) => rows.findIndex(({ id }) => id === row.id) === index);
}

export function changeSubtitle(
  { status, updatedAt, ref }: ClientRequestRow,
  t: Translator,
): string {
  return status === "resolved" && updatedAt
    ? t("staff.processedOn", { date: formatDate(updatedAt.slice(0, 10)) })
    : ref;
}
