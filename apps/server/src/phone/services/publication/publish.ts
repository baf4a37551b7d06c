/** Makes payslips visible in the phone app. The callers check that HMRC has accepted the run. */
import type { MobileSettings } from "@quorvex/contracts/company";
import type { PublishTrigger } from "@quorvex/contracts/phoneEvents";
import { idText } from "@quorvex/rules/rti/fieldText";
import { payslipsOf } from "../../../payRuns/publication/runPayslips.ts";
import { chunksOf } from "../../../platform/chunks.ts";
import { codeOf, logged } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { PayslipPublications } from "../../../records/phone/payslipPublications.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { readCompanyOnce } from "./drawPayslip.ts";
import {
  log,
  markPayroll,
  PAYSLIP_FIELDS,
  type PayslipSource,
  type PublishOutcome,
  publishPayroll,
} from "./publishPayroll.ts";

/** Each payroll carries its payslip's page, so a large run is never in memory at once. */
const PAYROLLS_AT_ONCE = 100;

/**
 * `published` and `skipped` add up to the length of `results`. `companyId` is left out when the
 * run wasn't found.
 */
export interface BatchOutcome {
  published: number;
  skipped: number;
  results: PublishOutcome[];
  companyId?: string;
}

/** Empty when the company can't be read. */
export async function companyMobileSettings(companyId: AnyId): Promise<MobileSettings> {
  // A failed read is logged and becomes null, hence empty settings. `onFpsAccepted` then takes the
  // app to be off and publishes nothing.
  const company = await companyReadModel()
    .findById(companyId)
    .select("mobileSettings")
    .lean()
    .catch(logged("mobile publish", "company settings not read:", null));
  return company?.mobileSettings ?? {};
}

/**
 * Looks at neither the company's switches nor the run's status, so callers must have decided that
 * already. Payslips that were published before come back as skipped.
 */
export async function publishBatch(
  batchId: AnyId | null | undefined,
  by: PublishTrigger = "auto",
): Promise<BatchOutcome> {
  if (!batchId) return { published: 0, skipped: 0, results: [] };
  const run = await PayrollBatches.findById(batchId).select("company batchId").lean();
  // Only the ids are read for the whole run. The full payrolls, with their pages, follow in
  // chunks: 250 payrolls are read as 100, 100 and 50.
  const payrollIds = await Payrolls.distinct("_id", payslipsOf(run ?? { _id: batchId }));
  const results: PublishOutcome[] = [];
  const companyOf = readCompanyOnce();
  for (const ids of chunksOf(payrollIds, PAYROLLS_AT_ONCE)) {
    const payrolls = await Payrolls.find({ _id: { $in: ids } })
      .select(PAYSLIP_FIELDS)
      .lean<PayslipSource[]>();
    // One payroll at a time. An error ends the batch, but payslips already published stay so, and
    // the next call finds them unchanged.
    for (const payroll of payrolls)
      results.push(await publishPayroll(payroll, { by, runId: batchId, companyOf }));
  }
  const published = results.filter((result) => result.published).length;
  return {
    published,
    skipped: results.length - published,
    results,
    ...(run && { companyId: idText(run.company) }),
  };
}

/** Never throws: the reconciler publishes what a failure leaves. */
export async function onFpsAccepted(
  run: { _id?: AnyId; company?: AnyId } | null | undefined,
): Promise<BatchOutcome | { skipped: "no_batch" | "app_off" | "manual" | "error" }> {
  if (!run?._id || !run.company) return { skipped: "no_batch" };
  try {
    // A company that never chose gets "auto", while the app itself must be switched on explicitly.
    const { employeeApp, payslipPublish = "auto" } = await companyMobileSettings(run.company);
    if (employeeApp !== true) return { skipped: "app_off" };
    // The `await` keeps a failure of `publishBatch` inside this `try`; without it the caller would
    // get the rejection.
    return payslipPublish === "auto" ? await publishBatch(run._id, "auto") : { skipped: "manual" };
  } catch (error) {
    log.error(`onFpsAccepted failed: ${codeOf(error)}`);
    return { skipped: "error" };
  }
}

/** With `withdraw`, hides every version instead, so that no earlier one takes the latest one's place. */
export async function republishPayroll(
  payrollId: AnyId,
  by: PublishTrigger = "auto",
  html?: string,
  withdraw = false,
): Promise<PublishOutcome | { skipped: "not_found" } | { withdrawn: true }> {
  const payroll = await Payrolls.findById(payrollId).select(PAYSLIP_FIELDS).lean<PayslipSource>();
  if (!payroll) return { skipped: "not_found" };
  // No run id is passed, so `publishPayroll` takes it from the payroll or looks it up.
  if (!withdraw) return publishPayroll(payroll, { by, html });
  // Versions withdrawn earlier keep their first time. The versions are hidden before the payroll's
  // mark goes, because an unmarked payroll with a visible version looks unfinished to the
  // reconciler, which would mark it again.
  await PayslipPublications.updateMany(
    { payrollId, withdrawnAt: null },
    { $set: { withdrawnAt: new Date() } },
  );
  await markPayroll(payrollId, { $unset: { publishedAt: 1 } });
  return { withdrawn: true };
}

/** Records when the employee first opened this version. Later calls change nothing. */
export async function markViewed({
  publicationId,
  employeeId,
}: {
  publicationId: AnyId;
  employeeId: AnyId;
}): Promise<void> {
  // The conditions sit in the update itself, so two openings at the same moment keep the first
  // time. Another employee's id or a withdrawn version matches nothing and raises no error.
  await PayslipPublications.updateOne(
    { _id: publicationId, employeeId, withdrawnAt: null, viewedAt: null },
    { $set: { viewedAt: new Date() } },
  );
}
