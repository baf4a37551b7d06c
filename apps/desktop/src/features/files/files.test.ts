/*
 * Checks three pure functions of the file library: the percentage and tone of the storage quota,
 * the destination that an upload gets, and whether a finished upload belongs in the list now
 * filtered. Each test is a table, so a new edge case is one more row.
 */
import type { StoredFile } from "@quorvex/contracts/file";
import { expect, test } from "vitest";
import { matchesFilters } from "../../shared/state/slices/files.ts";
import { quotaUse } from "./quota.ts";
import { uploadPlace } from "./uploadPlace.ts";

// The tone follows the rounded percentage: 795 of 1000 is 79.5, which rounds to 80 and already
// warns, while 794 stays at 79. Use above the quota is capped at 100.
test.each([
  [794, 1000, 79, "info"],
  [795, 1000, 80, "warning"],
  [945, 1000, 95, "danger"],
  [1200, 1000, 100, "danger"],
  [1, 0, 100, "danger"],
  [0, 0, 0, "info"],
])("%i of %i bytes is %i per cent, shown as %s", (used, bytes, percent, tone) => {
  expect(quotaUse({ used, bytes })).toEqual({ percent, tone });
});

// The open folder belongs to company A, so an upload for B drops it. `toEqual` ignores keys that
// are undefined, so the rows leave out an absent `folderId` or `employeeId`.
test.each([
  ["pool", "", "", "f1", { pool: "pool", folderId: "f1" }],
  ["pool", "", "", "", { pool: "pool" }],
  ["documents", "A", "", "f1", { pool: "documents", companyId: "A", folderId: "f1" }],
  ["documents", "A", "", "root", { pool: "documents", companyId: "A" }],
  ["documents", "B", "", "f1", { pool: "documents", companyId: "B" }],
  ["documents", "", "", "", null],
  ["payslips", "A", "", "", null],
  ["payslips", "A", "e1", "", { pool: "payslips", companyId: "A", employeeId: "e1" }],
] as const)(
  "an upload to %s for company '%s' and employee '%s', with A's folder '%s' open",
  (pool, companyId, employeeId, folderId, place) => {
    expect(uploadPlace(pool, { companyId, employeeId }, { companyId: "A", folderId })).toEqual(
      place,
    );
  },
);

// An empty filter lets everything through, "root" takes a file without a folder, and the search
// ignores case and outer spaces.
test.each([
  [{ pool: "documents", companyId: "A", folderId: "root", mime: "text/", search: " HOURS " }, true],
  [{ pool: "documents", companyId: "", folderId: "" }, true],
  [{ pool: "pool" }, false],
  [{ companyId: "B" }, false],
  [{ folderId: "f1" }, false],
  [{ employeeId: "e1" }, false],
  [{ mime: "image/" }, false],
  [{ search: "contract" }, false],
] as const)("a finished upload joins the list of %j: %s", (filters, joins) => {
  const file = {
    pool: "documents",
    company: "A",
    employee: null,
    mime: "text/csv",
    originalName: "May hours.csv",
  };
  expect(matchesFilters(file as StoredFile, filters)).toBe(joins);
});
