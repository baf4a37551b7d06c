/*
 * Runs computeEpsFigures against a test database that holds pay runs, company settings and earlier
 * EPSs, and checks the figures for a chosen tax month. Each test gets a new company with two
 * employees, Joan and Ann, so records of other tests don't count although the database is shared.
 * The helpers store runs for that company and ask for the figures, by default for month 7 of
 * 2026-27. Many cases turn on which record wins, so the order in which runs and EPSs are stored is
 * part of the test.
 */
import type { RtiSettings } from "@quorvex/contracts/company";
import type { PayrollBatch, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { NiLettersAndValues } from "@quorvex/contracts/payroll";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { makeEps } from "../../../../test/epss.ts";
import { makeEmployee, makePayRun, type TestPayroll } from "../../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../../test/people.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { computeEpsFigures } from "./epsFigures.ts";

let database: TestDatabase;
let company: CompanyRecord;
let joan: EmployeeRecord;
let ann: EmployeeRecord;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
beforeEach(async () => {
  company = await makeCompany({ agentId: (await makeUser())._id });
  [joan, ann] = await Promise.all([makeEmployee(company), makeEmployee(company)]);
});

/** Tax months 5 to 8 of 2026-27. */
const [AUGUST, SEPTEMBER, OCTOBER, NOVEMBER] = ["08-28", "09-30", "10-30", "11-30"].map(
  (day) => `2026-${day}`,
) as [string, string, string, string];

/**
 * The cast lets a case give only the values it is about; the others are really missing, not 0.
 */
function ni(fields: Partial<NiLettersAndValues>): NiLettersAndValues {
  return { niLetter: "A", ...fields } as NiLettersAndValues;
}

/**
 * Runs count as accepted by HMRC unless a case says otherwise. A second call with the same payDate
 * adds another run and doesn't replace the first.
 */
function pay(
  payDate: string,
  payrolls: TestPayroll[],
  submissionStatus: SubmissionStatus = "accepted",
) {
  return makePayRun(company, { payDate, payrolls, submissionStatus });
}

function declare(rtiSettings: RtiSettings) {
  return Companies.updateOne({ _id: company._id }, { rtiSettings });
}

/**
 * Loads the company again, because declare changes only the stored record and the variable company
 * would still have the old settings.
 */
async function figures(taxMonth = 7, y = 2026) {
  return computeEpsFigures({
    company: await Companies.findById(company._id).orFail(),
    y,
    taxMonth,
  });
}

describe("statutory pay and pay bill", () => {
  test("are each employee's year to date as HMRC last accepted it, up to the month", async () => {
    await pay(AUGUST, [
      {
        employee: ann,
        payment: { sppYTD: 184.03 },
        NIlettersAndValues: ni({ grossEarningsForNICsYTD: 900 }),
      },
      { employee: joan, figuresToDate: { smpYTD: 200 } },
    ]);
    await pay(OCTOBER, [{ employee: joan, figuresToDate: { smpYTD: 700 } }]);
    // A correction of the same payday, with an earlier letter's earnings in its total.
    await pay(OCTOBER, [
      {
        employee: joan,
        figuresToDate: { smpYTD: 600.1, spbpNIREYTD: 100 },
        NIlettersAndValues: ni({ niLetter: "C", grossEarningsForNICsYTD: 2000.2 }),
      },
    ]);
    // A run that only marks Ann as a leaver must not wipe out her August figures, so her 184.03
    // and 900 still count.
    await pay(OCTOBER, [{ employee: ann, payment: { leaverOnly: true } }]);
    // Neither 9999 may show up: the first run isn't accepted yet, and the second falls in month 8,
    // after the month asked for.
    await pay(OCTOBER, [{ employee: joan, figuresToDate: { smpYTD: 9999 } }], "pending");
    await pay(NOVEMBER, [{ employee: joan, figuresToDate: { smpYTD: 9999 } }]);

    // The correction's 600.10 replaces 700. The pay bill is Ann's 900 plus Joan's 2,000.20.
    // Recovery is 92%: 600.10 gives 552.09, 184.03 gives 169.31 and 100 gives 92. The levy is null
    // because the company hasn't declared itself liable.
    expect(await figures()).toMatchObject({
      paidYTD: { smp: 600.1, spp: 184.03, sap: 0, spbp: 0, spbpNI: 100 },
      payBillYTD: 2900.2,
      recoverable: {
        recovered: { smp: 552.09, spp: 169.31, spbpNI: 92 },
        included: ["smp", "spp", "spbpNI"],
      },
      levy: null,
      spbpNorthernIreland: true,
    });
    expect((await figures(5)).paidYTD.smp).toBe(200);
  });

  test("include what earlier software paid; a small employer gets all of it and compensation", async () => {
    await pay(AUGUST, [
      { employee: joan, figuresToDate: { smpYTD: 200 } },
      {
        employee: ann,
        payment: {
          smpPeriod: 5,
          statutoryPaid: {
            smp: { leaveStart: "2026-03-30", from: AUGUST, to: AUGUST, pence: 500, childKey: null },
          },
        },
      },
    ]);
    // The brought-forward amounts stand for pay that has no run here, and a null among them counts
    // as nothing.
    await declare({
      serByYear: { 2026: { eligible: true }, 2025: { eligible: false } },
      levy: { liable: true },
      epsBroughtForward: { 2026: { paid: { smp: 50.5, spp: null }, payBill: 3_600_000 } },
    });
    // SMP is 200 plus 50.50 brought forward, recovered in full, with 9% compensation: 22.545,
    // rounded to 22.55. The levy is 0.5% of 3,600,000, so 18,000, less seven months of the 15,000
    // allowance, 8,750, which leaves 9,250. The leave began on 30 March 2026, in the tax year for
    // which the employer is declared not eligible, hence serEarlierCase.
    expect(await figures()).toMatchObject({
      recoverable: { recovered: { smp: 250.5 }, compensation: { smp: 22.55 }, included: ["smp"] },
      levy: { levyDueYTD: 9_250, annualAllowance: 15_000 },
      statutoryMonths: [5],
      serEarlierCase: true,
    });
  });
});

test("with several paydays in a month, the last gives the year to date and each gives its leave", async () => {
  await declare({ serByYear: { 2026: { eligible: true } } });
  const smp = { from: AUGUST, to: AUGUST, pence: 500, childKey: null, leaveStart: "2026-03-30" };
  // The run of the 14th is stored before that of the 7th, so the pay date has to decide which is
  // last, not the order of storing.
  await pay("2026-08-14", [{ employee: joan, figuresToDate: { smpYTD: 300 } }]);
  await pay("2026-08-07", [
    { employee: joan, figuresToDate: { smpYTD: 200 }, payment: { statutoryPaid: { smp } } },
  ]);
  await pay("2026-09-04", [{ employee: joan, figuresToDate: { smpYTD: 350 } }]);
  await pay("2026-09-11", [{ employee: joan, figuresToDate: { smpYTD: 400 } }]);
  // Month 5 runs from 6 August to 5 September, so it takes the 350 of 4 September, while the 400
  // of 11 September belongs to month 6. The leave is known only from the run of 7 August, and
  // still counts although later runs don't repeat it.
  expect(await figures(4)).toMatchObject({ paidYTD: { smp: 0 }, serEarlierCase: false });
  expect(await figures(5)).toMatchObject({ paidYTD: { smp: 350 }, serEarlierCase: true });
  expect(await figures(6)).toMatchObject({ paidYTD: { smp: 400 } });
});

test("list the months with payments and the months with unaccepted runs", async () => {
  await pay(AUGUST, [{ employee: joan }], "rejected");
  await pay(SEPTEMBER, [{ employee: joan }]);
  await pay(OCTOBER, [{ employee: joan, payment: { leaverOnly: true } }], "ready");
  await pay(NOVEMBER, [{ employee: joan }], "submitting");
  await pay("2027-04-30", [{ employee: joan }], "draft");
  // October is missing from payrollMonths because a leaver-only run pays nobody, yet it is unsent.
  // The first unsent list stops at month 7, the one for the year goes on to November, and a run
  // being submitted counts as not accepted. The April 2027 payday is month 1 of the next year.
  expect(await figures()).toMatchObject({
    payrollMonths: [5, 6, 8],
    payrollMonthsNextYear: [1],
    unsentPayrollMonths: [5, 7],
    unsentPayrollMonthsYear: [5, 7, 8],
  });
});

test("there is no allowance when a director is the only one above the threshold", async () => {
  const director = { payment: { directorYtd: { method: "AN" } } } as const;
  // The director's own contributions haven't begun yet. A month's threshold is 417.
  const paid = (grossEarningsForNICsInPd: number) => ({
    NIlettersAndValues: ni({ grossEarningsForNICsInPd }),
  });
  // Each call adds another August run, and the one stored last counts, so the two calls below must
  // run one after the other.
  const single = async (month: number, annsPay: number) => {
    await pay(AUGUST, [
      { employee: joan, ...director, ...paid(1_000) },
      { employee: ann, ...paid(annsPay) },
    ]);
    return (await figures(month)).eaSingleDirector;
  };
  // Ann's 417 is at the threshold and not above it, so the director is still alone; 418 ends that.
  expect([await single(5, 417), await single(5, 418)]).toEqual([true, false]);

  // Ann's newest record shows 300 for the year, so her August pay of 418 no longer decides and the
  // director counts as alone again.
  await pay(SEPTEMBER, [
    { employee: joan, ...director, NIlettersAndValues: ni({ totalEmpNICYTD: 150 }) },
    { employee: ann, NIlettersAndValues: ni({ grossEarningsForNICsYTD: 300 }) },
  ]);
  expect((await figures()).eaSingleDirector).toBe(true);
  await pay(OCTOBER, [
    // Under 21, so that the employer pays nothing.
    { employee: ann, NIlettersAndValues: ni({ niLetter: "M", PTtoUELYTD: 100 }) },
  ]);
  // Ann's earnings of 100 above the primary threshold are enough to end it, even without any
  // employer contributions.
  expect((await figures()).eaSingleDirector).toBe(false);
});

test("the previous year, once complete, shows whether the employer is small", async () => {
  const lastYear = (day: string, totalEmpNICYTD: number) =>
    pay(day, [
      { employee: joan, NIlettersAndValues: ni({ totalEmpNICYTD, empeeContribnsYTD: 0.1 }) },
    ]);
  // Employer and employee contributions are added: 44,000.20 plus 0.10 gives 44,000.30. The March
  // run alone doesn't make the year complete.
  await lastYear("2026-03-27", 44_000.2);
  expect(await figures()).toMatchObject({ prevYearNics: 44_000.3, prevYearComplete: false });
  // The April 2025 run covers the first tax month and completes the year. Its 4,000 isn't added,
  // since the March figure is already a year to date, and storing it later doesn't make it the
  // latest.
  await lastYear("2025-04-25", 4_000);
  expect(await figures()).toMatchObject({ prevYearNics: 44_000.3, prevYearComplete: true });
});

describe("the year's EPSs", () => {
  const at = (day: string) => ({ submittedAt: new Date(day) });

  test("count once accepted or being sent; the latest claim decides the allowance", async () => {
    const recoverable = { recovered: { spp: 1 }, compensation: {}, included: ["spp" as const] };
    await makeEps(company, { content: { empAllce: "yes" }, submissionStatus: "rejected" });
    expect((await figures()).history.eaClaimed).toBe(false);
    // Still pending, but it counts, unlike a pending pay run in the statutory pay figures.
    const claim = await makeEps(company, {
      content: { empAllce: "yes", recoverable, levy: { levyDueYTD: 5, annualAllowance: 0 } },
      submissionStatus: "pending",
      hmrc: at("2026-08-01"),
    });
    // Nothing was paid and no levy is declared, yet both were reported before. They stay in the
    // figures with 0, so that the next EPS can correct the earlier amounts.
    expect(await figures()).toMatchObject({
      history: { eaClaimed: true, statutoryTypes: ["spp"], levyReported: true },
      recoverable: { recovered: { spp: 0 }, included: ["spp"] },
      levy: { levyDueYTD: 0, annualAllowance: 15_000 },
    });
    // Leaving out the EPS that is itself being worked on keeps its own claim from counting as
    // history.
    const excludeEpsId = claim._id;
    expect(
      (await computeEpsFigures({ company, y: 2026, taxMonth: 7, excludeEpsId })).history,
    ).toMatchObject({ eaClaimed: false, statutoryTypes: [] });

    // Stored after the claim but submitted a month before it, so the claim stands; the one of 1
    // September is later and withdraws it.
    await makeEps(company, { content: { empAllce: "no" }, hmrc: at("2026-07-01") });
    expect((await figures()).history.eaClaimed).toBe(true);
    await makeEps(company, { content: { empAllce: "no" }, hmrc: at("2026-09-01") });
    expect((await figures()).history.eaClaimed).toBe(false);
  });

  test("carry forward the last CIS amount and final submissions", async () => {
    await makeEps(company, { taxMonth: 6, content: { cisSuffered: 500 }, hmrc: at("2026-10-02") });
    await makeEps(company, { taxMonth: 6, content: { cisSuffered: 450 }, hmrc: at("2026-10-01") });
    await makeEps(company, { taxMonth: 5, content: { cisSuffered: 400 }, hmrc: at("2026-10-03") });
    const lastOf = async (month: number) => (await figures(month)).history.cisLast;
    // The later tax month wins over the later submission: month 6 beats month 5, although month 5
    // was sent last. Within month 6 the submission of 2 October wins, so 500 and not 450. Month 4
    // has nothing before it and gives null.
    expect([await lastOf(7), await lastOf(5), await lastOf(4)]).toEqual([500, 400, null]);

    // The EPS reports only the ceased scheme and the FPS only the end of the year, so a mix-up of
    // the two reasons or the two sources would show. The FPS counts although it is still pending.
    await makeEps(company, { content: { final: { forYear: false, schemeCeased: true } } });
    await makePayRun(company, {
      payDate: OCTOBER,
      payrolls: [],
      submissionStatus: "pending",
      fpsJSON: { finalSubmission: { forYear: "yes" } } as PayrollBatch["fpsJSON"],
    });
    expect(await figures()).toMatchObject({
      finalFpsSent: true,
      ceasedFpsSent: false,
      history: { finalEpsSent: false, ceasedEpsSent: true },
    });
  });
});
