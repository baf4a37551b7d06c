/*
 * Builds FPS entries from short payment descriptions, runs fpsPreChecks on them and compares the
 * code or the text that comes back. The entries made by work share one NI number, so those in a
 * case count as one person's employments, and the cases vary the payroll ID, the pension mark and
 * the leaving date.
 */
import { expect, test } from "vitest";
import { fpsSources, type TestPayment } from "../../../../test/fpsRun.ts";
import { createFPSJSON } from "../fpsJson.ts";
import { fpsPreChecks } from "./preChecks.ts";

const nicNumber = "AB123456C";
/**
 * The employee is written after the spread, so more can't replace it.
 */
const work = (payrollId: string, more: TestPayment = {}): TestPayment => ({
  ...more,
  employee: { nicNumber, payrollId },
});
const pension = (payrollId: string) => work(payrollId, { payment: { occPenInd: true } });
const leaver = (payrollId: string) =>
  work(payrollId, { payroll: { leavingDetails: { dateOfLeaving: "2026-10-10" } } });
const pensions = (count: number) =>
  Array.from({ length: count }, (_none, index) => pension(`P${index}`));

// The last value is the expected code, and undefined means that no check stops the run. Sixteen
// pensions have different IDs, P0 to P15, and no current job, so they pass isDoubled and reach the
// limit.
test.each<[string, TestPayment[], string | undefined]>([
  ["two jobs of one person", [work("A"), work("B")], "DUPLICATE_EMPLOYMENT_NINO"],
  ["a job beside a pension", [work("A"), pension("B")], undefined],
  ["a job after another one that has ended", [leaver("A"), work("B")], undefined],
  ["one payroll ID twice", [work("A"), pension("A")], "DUPLICATE_EMPLOYMENT_NINO"],
  ["people without an NI number", [1, 2].map(() => ({ employee: { nicNumber: "" } })), undefined],
  ["fifteen employments", pensions(15), undefined],
  ["sixteen employments", pensions(16), "EMPLOYMENT_LIMIT"],
  ["a letter that HMRC doesn't know", [work("Ş01")], "PAY_ID_INVALID"],
  ["an ID that is too long", [work("A".repeat(36))], "PAY_ID_INVALID"],
  ["no ID", [work("unknown")], undefined],
])("%s", (_case, payments, detail) => {
  const { employeeData } = createFPSJSON(fpsSources("2026-10-30", payments));
  expect(fpsPreChecks(employeeData)?.detail).toBe(detail);
});

test("the employee and the character at fault are named", () => {
  const { employeeData } = createFPSJSON(fpsSources("2026-10-30", [work("Ş01")]));
  expect(fpsPreChecks(employeeData)?.reasonEn).toContain('Joan Baker B — "Ş01" (Ş)');
});
