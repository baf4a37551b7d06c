/** Which alert preference an inbox item falls under. */
import type { NotificationTopic } from "@quorvex/contracts/notification";

/** "support" and "transfer" have no switch: they always alert. */
export type NotificationCategory =
  | "hmrc"
  | "deadlines"
  | "employees"
  | "reminders"
  | "support"
  | "transfer";

const CATEGORIES: ReadonlyMap<string, NotificationCategory> = new Map(
  Object.entries({
    hmrc: "hmrc",
    deadline: "deadlines",
    employee: "employees",
    reminder: "reminders",
    support: "support",
    transfer: "transfer",
    team: "deadlines",
    request: "deadlines",
    mobile: "deadlines",
  } satisfies Record<NotificationTopic, NotificationCategory>),
);

export function categoryOf(channel: string): NotificationCategory {
  const [topic = ""] = channel.split(".");
  return CATEGORIES.get(topic) ?? "deadlines";
}
