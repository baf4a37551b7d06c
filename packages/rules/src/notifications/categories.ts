/** Which alert preference an inbox item falls under. */

/** "support" and "transfer" have no switch: they always alert. */
export type NotificationCategory =
  | "hmrc"
  | "deadlines"
  | "employees"
  | "reminders"
  | "support"
  | "transfer";

const CATEGORY_BY_PREFIX: readonly (readonly [string, NotificationCategory])[] = [
  ["hmrc.", "hmrc"],
  ["employee.", "employees"],
  ["reminder.", "reminders"],
  ["support.", "support"],
  ["transfer.", "transfer"],
];

export function categoryOf(channel: string): NotificationCategory {
  return CATEGORY_BY_PREFIX.find(([prefix]) => channel.startsWith(prefix))?.[1] ?? "deadlines";
}
