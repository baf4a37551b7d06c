import type { NotificationView } from "@quorvex/contracts/api/notifications";
import { expect, test } from "vitest";
import { sectionsOf } from "./sections.ts";

const item = (channel: string, severity: string, dueDate: string | null = null) =>
  ({ channel, severity, dueDate }) as NotificationView;

test("open work stands above the news, the most urgent and the earliest first", () => {
  const accepted = item("hmrc.fps.accepted", "info");
  const leaver = item("employee.leaver", "warning");
  const payday = item("deadline.payroll", "info", "2026-10-30");
  const unsent = item("deadline.fps", "info", "2026-10-28");
  const hint = item("deadline.eps", "info");
  const late = item("deadline.fps", "warning");
  const rejected = item("hmrc.fps.rejected", "critical");
  expect(sectionsOf([accepted, hint, payday, leaver, unsent, late, rejected])).toEqual([
    { name: "work", rows: [rejected, late, unsent, payday, hint] },
    { name: "news", rows: [accepted, leaver] },
  ]);
  expect(sectionsOf([accepted])).toEqual([{ name: "news", rows: [accepted] }]);
});
