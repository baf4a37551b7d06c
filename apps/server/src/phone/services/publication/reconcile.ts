/** Publishes what the acceptance hook missed, and releases held payslips on their pay date. It is idempotent. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import type { Types } from "mongoose";
import { WITH_PAYSLIP } from "../../../payRuns/publication/runPayslips.ts";
import { chunksOf } from "../../../platform/chunks.ts";
import { clock } from "../../../platform/clock.ts";
import { codeOf } from "../../../platform/log.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { publishBatch } from "./publish.ts";
import {
  log,
  PAYSLIP_FIELDS,
  type PayslipSource,
  publishPayroll,
  runOfPayroll,
} from "./publishPayroll.ts";
import { payDateOf } from "./summary.ts";

const COMPANIES_AT_ONCE = 50;

/** Runs `work` for each id and counts the successes. One failure doesn't stop the rest. */
async function countDone(
  what: string,
  ids: readonly AnyId[],
  work: (id: AnyId) => Promise<boolean>,
): Promise<number> {
  let done = 0;
  for (const id of ids) {
    try {
      if (await work(id)) done += 1;
    } catch (error) {
      log.error(`reconcile of ${what} ${String(id)} failed: ${codeOf(error)}`);
    }
  }
  return done;
}

async function runsWithUnpublishedPayslips(
  companyIds: readonly Types.ObjectId[],
): Promise<AnyId[]> {
  const company = { $in: companyIds };
  const links = await Payrolls.aggregate<{
    _id: Pick<PayslipSource, "batchId" | "multiPayrollId">;
  }>([
    { $match: { company, publishedAt: null, publishHold: null, ...WITH_PAYSLIP } },
    // Otherwise the database may read the companies' whole history.
    { $sort: { company: 1, publishedAt: 1 } },
    { $group: { _id: { batchId: "$batchId", multiPayrollId: "$multiPayrollId" } } },
  ]).allowDiskUse(true);
  const keys = links.flatMap(({ _id }) => _id.multiPayrollId || []);
  const runIds = [...links.map(({ _id }) => _id.batchId), ...keys].map(String).filter(isRecordId);
  // If the filter said more, the database might read every run of these companies, or every accepted one.
  const runs = await PayrollBatches.find({
    $or: [{ _id: { $in: runIds } }, { batchId: { $in: keys } }],
  })
    .select("submissionStatus")
    .lean();
  return runs.flatMap(({ _id, submissionStatus }) => (submissionStatus === "accepted" ? _id : []));
}

async function publishMissedRuns(): Promise<number> {
  const automatic = await companyReadModel()
    .find({
      "mobileSettings.employeeApp": true,
      "mobileSettings.payslipPublish": { $ne: "manual" },
    })
    .select("_id")
    .lean();
  let publishedRuns = 0;
  for (const companies of chunksOf(automatic, COMPANIES_AT_ONCE)) {
    const runIds = await runsWithUnpublishedPayslips(companies.map(({ _id }) => _id));
    publishedRuns += await countDone(
      "run",
      runIds,
      async (id) => (await publishBatch(id, "auto")).published > 0,
    );
  }
  return publishedRuns;
}

/** A run that still waits for HMRC is released by a later pass; a rejected one never is. */
async function release(payrollId: AnyId): Promise<boolean> {
  const payroll = await Payrolls.findById(payrollId).select(PAYSLIP_FIELDS).lean<PayslipSource>();
  const run = payroll && (await runOfPayroll(payroll));
  if (!payroll || run?.submissionStatus !== "accepted") return false;
  const outcome = await publishPayroll(payroll, { by: "payday", runId: run._id });
  return outcome.published || outcome.skipped === "unchanged";
}

/** Ignores the company's switches: the agent held these payslips back until their pay date, and no longer. */
async function releaseHeldPayslips(today: Day): Promise<number> {
  const held = await Payrolls.find({
    publishHold: { $exists: true, $ne: null },
    publishedAt: null,
    ...WITH_PAYSLIP,
  })
    .select("payment.paymentDate paymentDate")
    .lean<PayslipSource[]>();
  const due = held.filter((payroll) => {
    const payDate = payDateOf(payroll);
    return payDate !== undefined && payDate <= today;
  });
  return countDone(
    "payroll",
    due.map(({ _id }) => _id),
    release,
  );
}

export async function reconcile(
  now?: Date,
): Promise<{ publishedRuns: number; paydayReleased: number }> {
  const publishedRuns = await publishMissedRuns();
  return {
    publishedRuns,
    paydayReleased: await releaseHeldPayslips(now ? ukToday(now) : clock.today()),
  };
}
