import type { StatutoryLeaveRecord, StatutoryLeaveType } from "@quorvex/contracts/employee";
import { expect, test } from "vitest";
import { shortService } from "./shortService.ts";

// A baby due on Monday 22 March 2027: the qualifying week is 6 to 12 December 2026, and the first of the 26 weeks 14 to 20 June.
const DUE = { relevantDate: "2027-03-22" };

test.each<[StatutoryLeaveType, StatutoryLeaveRecord, string | null]>([
  ["smp", DUE, "2026-06-20"],
  ["smp", { relevantDate: "2027-03-21" }, "2026-06-20"],
  ["smp", { relevantDate: "2027-03-20" }, "2026-06-13"],
  ["spp", { ...DUE, basis: "birth" }, "2026-06-20"],
  // Born before the qualifying week: the average earnings are those before the birth, but the service isn't cut short.
  ["shpp", { ...DUE, basis: "birth", birthDate: "2026-12-01" }, "2026-06-20"],
  // Matched on a Wednesday: that week is the last of the 26.
  ["sap", { relevantDate: "2026-12-09" }, "2026-06-20"],
  ["spp", { relevantDate: "2026-12-09", basis: "adoption" }, "2026-06-20"],
  // The week before the death or the care is the last.
  ["spbp", { relevantDate: "2026-12-16" }, "2026-06-20"],
  ["spbp", { relevantDate: "2026-12-16", northernIreland: true }, null],
  ["sncp", { relevantDate: "2026-12-16" }, "2026-06-20"],
  ["sncp", { sameAs: "smp" }, "2026-06-20"],
  ["sncp", { sameAs: "sap" }, null],
  ["smp", {}, null],
])("for %s with %j the job must have begun by %s", (type, record, latest) => {
  const since = (dateStarted: string | null) =>
    shortService(type, record, {
      dateStarted,
      statutoryMaternityPay: { ...DUE, birthDate: "2026-12-01" },
    });
  expect(since("2026-08-03")).toEqual(latest && { started: "2026-08-03", latest });
  expect(since("2019-05-01")).toBeNull();
  expect(since(null)).toBeNull();
  expect(since(latest)).toBeNull();
});

test("one day later is too late", () => {
  expect(shortService("smp", DUE, { dateStarted: "2026-06-21" })).not.toBeNull();
});
