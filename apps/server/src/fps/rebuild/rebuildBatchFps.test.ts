/*
 * Pays one reportable employee, rebuilds the FPS of that run and prints its validation, its JSON
 * and the pay ids. The database is shared by the whole file, while the company and the employee
 * are made anew before each test.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { CompanyRecord } from "../../records/companies.ts";
import type { EmployeeRecord } from "../../records/employees.ts";
import type { UserRecord } from "../../records/users.ts";
import { startTestDatabase, type TestDatabase } from "../../testing/database.ts";
import {
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../testing/reportableRuns.ts";
import { useTestSettings } from "../../testing/settings.ts";
import { rebuildBatchFps } from "./rebuildBatchFps.ts";

let database: TestDatabase;
let agent: UserRecord;
let company: CompanyRecord;
let joan: EmployeeRecord;
beforeAll(async () => {
  useTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
beforeEach(async () => {
  // The parentheses are needed: without them the opening brace would start a block, not an
  // assignment to the outer variables.
  ({ agent, company } = await reportingCompany());
  // Must follow the line above, since the employee is made in the new company.
  joan = await reportableEmployee(company);
});

test("x", async () => {
  const { run } = await payReportably(company, "2026-10-30", [{ employee: joan }]);
  const built = await rebuildBatchFps(run);
  console.log(
    JSON.stringify(built.fpsValidation, null, 1),
    JSON.stringify(built.fpsJSON, null, 1),
    built.payIds,
  );
});
