/*
 * Runs decideRunFinal against a real test database and looks at the code of the first error. Each
 * test stores payroll batches for a fresh company and then asks about a run paid on 2027-03-31, in
 * the tax year that starts in 2026. codeOf holds the default request, and the tests override only
 * the part they examine.
 */
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import mongoose from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { decideRunFinal, type RunToDecide } from "./finalSubmissionGuard.ts";

let database: TestDatabase;
let company: CompanyRecord;
beforeAll(async () => {
  loadTestSettings({ QUORVEX_TODAY: "2027-03-20" });
  database = await startTestDatabase();
});
afterAll(() => database.stop());
// The guard's queries filter by company, so a new one for each test hides the runs that earlier
// tests left behind.
beforeEach(async () => {
  company = await makeCompany({ agentId: (await makeUser())._id });
});

async function codeOf(run: Partial<RunToDecide> = {}): Promise<string | undefined> {
  const { errors } = await decideRunFinal({
    companyId: company._id,
    company,
    choice: "year",
    payDate: "2027-03-31",
    rows: [],
    ...run,
  });
  return errors[0]?.code;
}

async function addRun(submissionStatus: PayrollBatch["submissionStatus"], payDate = "2026-10-30") {
  return (await makePayRun(company, { payDate, payrolls: [], submissionStatus })).run;
}

test("the year's final run comes last: a rejected one still has to be sent", async () => {
  const run = await addRun("rejected");
  await addRun("accepted");
  // Paid before 6 April 2026, so this draft belongs to the tax year 2025. It's still stored when
  // the next check but one expects no error, which proves that it doesn't count.
  await addRun("draft", "2026-03-31");
  expect(await codeOf()).toBe("FPS_FINAL_UNSENT");
  expect(await codeOf({ excludeId: run._id })).toBeUndefined();
  // A legacy run's tax year can only be derived from its payments.
  const employeeData = [{ payment: { paymentDate: "2026-10-30" } }];
  // A missing taxYearStart still matches the null in the query's $in, and the year 2026 then comes
  // from the payment of 2026-10-30.
  await PayrollBatches.updateOne(
    { _id: run._id },
    { $unset: { taxYearStart: 1, payDate: 1 }, $set: { fpsJSON: { employeeData } } },
  );
  expect(await codeOf()).toBe("FPS_FINAL_UNSENT");
});

test.each(["pending", "accepted"] as const)(
  "a year has one final submission: %s",
  async (status) => {
    const run = await addRun(status);
    const isFinal = (forYear: unknown) =>
      PayrollBatches.updateOne({ _id: run._id }, { fpsJSON: { finalSubmission: { forYear } } });
    await isFinal(true);
    expect(await codeOf()).toBe("FPS_FINAL_ALREADY");
    expect(await codeOf({ choice: "ceased" })).toBe("FPS_FINAL_ALREADY");
    // A run that is built again must not be refused because of its own earlier indicator.
    expect(await codeOf({ excludeId: run._id })).toBeUndefined();
    await isFinal("no");
    expect(await codeOf()).toBeUndefined();
    // The stored FPS now says "no", so only this EPS can cause the refusal below.
    await mongoose.connection.collection("epssubmissions").insertOne({
      company: company._id,
      taxYearStart: 2026,
      submissionStatus: status,
      content: { final: { forYear: true } },
    });
    expect(await codeOf()).toBe("FPS_FINAL_ALREADY");
  },
);

test("a closed year's correction is never final", async () => {
  expect(await codeOf({ closedYearCorrection: true })).toBe("FPS_FINAL_NOT_ALLOWED");
  expect(await codeOf({ choice: "last" })).toBe("FPS_FINAL_CHOICE_INVALID");
});
