/*
 * Times the reading of a tax year's payrolls for an employer's EPS figures at a size of 1,000
 * people paid weekly for 30 weeks. The setup writes one accepted batch a week and 1,000 payrolls
 * under it, 30,000 in all. Two rounds then time the liability input, the EPS figures and the plain
 * year read against that same data, so the share of the read in the other two can be judged.
 * Durations are printed in milliseconds and nothing is asserted.
 */
import { beforeAll, afterAll, test } from "vitest";
import { startTestDatabase, type TestDatabase } from "../testing/database.ts";
import { useTestSettings } from "../testing/settings.ts";
import { reportingCompany } from "../testing/reportableRuns.ts";
import { makeEmployee } from "../testing/payRuns.ts";
import { Payrolls } from "../records/payrolls.ts";
import { PayrollBatches } from "../records/payrollBatches.ts";
import { addDays } from "@quorvex/rules/calendar/days";
import { buildPeriodIdentity } from "@quorvex/rules/calendar/payPeriods";
import { buildLiabilityInput } from "./payments/liabilityInput.ts";
import { computeEpsFigures } from "./figures/epsFigures.ts";
import { readPayrollYear } from "./figures/payrollYear.ts";
let db: TestDatabase;
beforeAll(async () => {
  // The settings are put in place before the database starts.
  useTestSettings();
  db = await startTestDatabase();
});
afterAll(() => db.stop());
test("bench", async () => {
  const { company } = await reportingCompany();
  // The employees are made in parallel, and their order in the array doesn't matter, as each
  // payroll takes its id from the person it is made for.
  const people = await Promise.all(Array.from({ length: 1000 }, () => makeEmployee(company)));
  for (let w = 0; w < 30; w++) {
    // Paydays run from 2026-04-10 in steps of seven days; the last, w = 29, is 203 days later, on
    // 2026-10-30. All of them fall in the tax year that starts on 2026-04-06.
    const day = addDays("2026-04-10", w * 7);
    const batchId = `B${w}`;
    // The accepted status is what lets `readPayrollYear` put these payrolls into `accepted`; with
    // another status they would count towards the unsent months instead.
    await PayrollBatches.create({
      batchId,
      company: company._id,
      month: 1,
      year: 2026,
      payDate: day,
      taxYearStart: 2026,
      createdBy: company._id,
      submissionStatus: "accepted",
    });
    // The raw driver insert skips Mongoose's defaults and validation, so whatever the readers need
    // must be spelled out here, `createdAt` and the period included. `multiPayrollId` carries the
    // id of the batch made just above.
    await Payrolls.collection.insertMany(
      people.map((e) => ({
        company: company._id,
        employee: e._id,
        multiPayrollId: batchId,
        createdAt: new Date(),
        grossSalary: 1,
        payment: {
          paymentDate: day,
          payFreq: "W1",
          period: buildPeriodIdentity(day, "W1"),
          smpYTD: 1,
          taxablePay: 3,
          taxDeducted: 4,
          payAfterStatDedns: 3,
        },
        figuresToDate: {
          totalTax: 100,
          taxablePay: 100,
          smpYTD: 2,
          sppYTD: 0,
          sapYTD: 0,
          shPPYTD: 0,
          spbpYTD: 0,
          sncpYTD: 0,
          studentLoansTD: 1,
          postgradLoansTD: 2,
        },
        NIlettersAndValues: {
          niLetter: "A",
          grossEarningsForNICsYTD: 1,
          atLELYTD: 1,
          LELtoPTYTD: 1,
          PTtoUELYTD: 1,
          totalEmpNICYTD: 1,
          empeeContribnsYTD: 1,
        },
      })),
    );
  }
  // The result of the work is dropped; the time alone is of interest.
  const timed = async (name: string, f: () => Promise<unknown>) => {
    const t = performance.now();
    await f();
    console.log("T", name, Math.round(performance.now() - t));
  };
  const c = Payrolls.collection;
  const q = {
    company: company._id,
    "payment.paymentDate": { $gte: "2026-04-06", $lte: "2027-04-05" },
  };
  const ids = people.map((e) => e._id);
  // The second round repeats the same reads with warm caches, so the two can be compared.
  for (let i = 0; i < 2; i++) {
    await timed("liability", () => buildLiabilityInput({ company, taxYearStart: 2026 }));
    // Tax month 7 ends on 5 November, so the figures to date take in all 30 paydays.
    await timed("figures", () => computeEpsFigures({ company, y: 2026, taxMonth: 7 }));
    await timed("read", () => readPayrollYear(company._id, 2026));
  }
}, 120000);
