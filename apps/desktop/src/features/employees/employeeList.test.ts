import { expect, test } from "vitest";
import {
  type EmploymentState,
  hasStatus,
  STATUS_FILTERS,
  type StatusFilter,
} from "./employeeList.ts";

const left = (dateOfLeaving: string) => ({ leavingDetails: { status: true, dateOfLeaving } });

test.each<[string, EmploymentState, StatusFilter]>([
  ["staff", { status: "active" }, "active"],
  ["on the last day", { status: "active", ...left("2026-10-28") }, "active"],
  ["left, with the final pay to come", { status: "active", ...left("2026-10-27") }, "leavers"],
  ["left, and paid", { status: "inactive", ...left("2026-10-17") }, "leavers"],
  ["removed", { status: "inactive", deletedAt: "2026-10-20" }, "removed"],
])("%s: counted once", (_, employee, status) => {
  const shown = STATUS_FILTERS.filter((filter) => hasStatus(employee, filter, "2026-10-28"));
  expect(shown).toEqual(["all", status]);
});
