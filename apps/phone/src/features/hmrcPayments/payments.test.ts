import { expect, test } from "vitest";
import { standingOf } from "./payments";

test.each([
  ["2026-11-22", false],
  ["2026-11-23", true],
])("on %s a payment due on 22 November is past: %s", (today, isPast) => {
  const payment = { state: "final", hmrc: { dueDate: "2026-11-22" } };
  expect(standingOf(payment, today)).toEqual({ isPending: false, isPast });
});
