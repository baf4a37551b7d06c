/** The runs of a tax year with their totals. These are stored on each run: only a waiting leaver FPS needs its payroll. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollBatch, RunOverview } from "@quorvex/contracts/payRun";
import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import { toYmd } from "@quorvex/rules/calendar/days";
import { isLeaverRun } from "@quorvex/rules/employment/leaverFps";
import { runOverview } from "@quorvex/rules/pay/runOverview";
import type { Types } from "mongoose";
import { Refused, refused } from "../../platform/requests/refused.ts";
import { chunksOf } from "../../platform/chunks.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { pick } from "../../platform/database/pick.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { payrollsOfRun } from "../../workforce/payrollHistory/runLink.ts";
import { scopeOfPath } from "../runFrame.ts";
import { asked } from "./listQuery.ts";
import { replacedParts } from "./replacedParts.ts";

/** More than five runs on every day of the year. */
const MOST_RUNS = 2000;
/** Older runs have no stored totals. More queries at once would take every connection to the database. */
const RUNS_AT_ONCE = 5;

const BAD_YEAR = {
  code: "TAX_YEAR_INVALID",
  tr: "Vergi yılı, başladığı yılla verilmeli.",
  en: "Give the tax year as the year in which it starts.",
};

/**
 * Serves as both the projection and the source of the `Run` type, so a field that isn't fetched
 * can't be used by mistake.
 */
const FIELDS = [
  "batchId",
  "company",
  "payDate",
  "submissionStatus",
  "overview",
  "totalEmployees",
  "totalGrossAmount",
  "totalNetAmount",
  "totalEmployerCost",
] as const;

type Run = Pick<PayrollBatch, (typeof FIELDS)[number]> & { _id: Types.ObjectId };

/**
 * Works out the totals of a run that has none and keeps them on the run, so that later reads take
 * them from there.
 */
async function storeOverview(run: Run): Promise<RunOverview> {
  const payrolls = await pick(Payrolls, [
    "employee",
    "deductions",
    "employerNIC",
    "totalEmployerCost",
    "payment.period",
    "payment.paymentDate",
    "payment.payFreq",
    "payment.bik.class1A",
  ])
    .find(payrollsOfRun(run))
    .sort({ createdAt: 1, _id: 1 });
  const overview = runOverview(payrolls);
  // A nil run is stored just before its payroll: don't cache totals while payrolls are missing.
  if (payrolls.length >= run.totalEmployees) {
    // `timestamps: false` leaves the run's time of change alone, since filling in totals while
    // reading is no edit.
    await PayrollBatches.updateOne({ _id: run._id }, { $set: { overview } }, { timestamps: false });
  }
  // The totals are returned even when they weren't stored. With 2 of 3 payrolls present, the
  // answer covers those two, and the next read calculates again.
  return overview;
}

/**
 * The same person is usually in many runs, so repeated ids are removed before the query. An id
 * without an employee is simply not in the map.
 */
async function namesOf(ids: readonly string[]): Promise<Map<string, string>> {
  const people = await pick(Employees, ["firstName", "lastName"]).find({
    _id: { $in: [...new Set(ids)] },
  });
  return new Map(
    people.map(({ _id, firstName, lastName }) => [String(_id), `${firstName} ${lastName}`.trim()]),
  );
}

/**
 * Each group waits for the one before: 12 runs go as 5, 5 and 2. Runs that already have totals
 * cause no query. The result keeps the order of `runs`, which the response relies on.
 */
async function withOverviews(runs: readonly Run[]): Promise<{ run: Run; overview: RunOverview }[]> {
  const complete = [];
  for (const part of chunksOf(runs, RUNS_AT_ONCE)) {
    const found = part.map(async (run) => ({
      run,
      overview: run.overview ?? (await storeOverview(run)),
    }));
    complete.push(...(await Promise.all(found)));
  }
  return complete;
}

/** By the run's key, the leaving date that each waiting leaver FPS reports. */
async function waitingLeavingDays(runs: readonly Run[]): Promise<Map<string, Day | null>> {
  // Once a leaver FPS is accepted it no longer waits, so its payroll isn't read.
  const waiting = runs.filter((run) => isLeaverRun(run) && run.submissionStatus !== "accepted");
  if (waiting.length === 0) return new Map();
  const payrolls = await pick(Payrolls, ["multiPayrollId", "leavingDetails"]).find({
    multiPayrollId: { $in: waiting.map(({ batchId }) => batchId) },
  });
  // The date may be null here; `withTotals` turns that into undefined, which JSON leaves out.
  return new Map(
    payrolls.map(({ multiPayrollId, leavingDetails }) => [
      String(multiPayrollId),
      toYmd(leavingDetails?.dateOfLeaving),
    ]),
  );
}

/**
 * Three independent lookups run side by side, but the names have to wait, because the employees'
 * ids are only known from the overviews.
 */
async function withTotals(company: AnyId, runs: readonly Run[]): Promise<PayRunTotals[]> {
  const [replacedPartOf, complete, leavingDays] = await Promise.all([
    replacedParts(company, runs),
    withOverviews(runs),
    waitingLeavingDays(runs),
  ]);
  const names = await namesOf(complete.flatMap(({ overview }) => overview.employeeIds));
  // A person whose name isn't found is left out of `names`, so that list can be shorter than
  // `count`.
  return complete.map(({ run, overview }) => ({
    _id: String(run._id),
    batchId: run.batchId,
    payDate: run.payDate ?? "",
    status: run.submissionStatus ?? "draft",
    count: run.totalEmployees,
    gross: run.totalGrossAmount,
    net: run.totalNetAmount,
    cost: run.totalEmployerCost,
    hmrc: overview.hmrc,
    employerMissing: overview.employerMissing,
    periods: overview.periods,
    names: overview.employeeIds.flatMap((id) => names.get(id) || []),
    leftOn: leavingDays.get(run.batchId) ?? undefined,
    ...replacedPartOf(run),
  }));
}

export const getRunsOfYear = routeHandler<typeof payrollApi.runsOfYear>(
  "pay runs of a tax year",
  async (req, res) => {
    const scope = await scopeOfPath(req);
    if (scope instanceof Refused) return scope;
    const taxYear = asked(req, "taxYear");
    // Needs exactly four digits: "2026" passes, while "26", "2026/27" and a missing year are
    // refused before any query.
    if (!/^\d{4}$/u.test(taxYear)) return refused(400, BAD_YEAR);
    const company = scope.company._id;
    // The years come from all the company's runs, so the caller can offer other years too. The
    // list of runs covers the given year and leaves out those still marked `unfinished`.
    const [taxYears, runs] = await Promise.all([
      PayrollBatches.distinct("taxYearStart", { company }),
      pick(PayrollBatches, FIELDS)
        .find({
          company,
          taxYearStart: Number(taxYear),
          unfinished: { $exists: false },
        })
        // Without the tax year, the database may go through the runs of all years in this order.
        .sort({ taxYearStart: 1, createdAt: -1, _id: -1 })
        .limit(MOST_RUNS),
    ]);
    // Anything but a whole number among the distinct years, such as null, is dropped.
    return res.json({
      success: true,
      data: { runs: await withTotals(company, runs), taxYears: taxYears.filter(Number.isInteger) },
    });
  },
);
