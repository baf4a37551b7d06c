/** Publishes one payroll's payslip as a new version, unless the latest version already shows the same. */
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PublishTrigger } from "@quorvex/contracts/phoneEvents";
import type { Types } from "mongoose";
import { notifyEmployee } from "../../../core/notifications/notifyLinks.ts";
import { retryDuplicate } from "../../../platform/database/connection.ts";
import { logFor } from "../../../platform/log.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import {
  type PayslipPublication,
  PayslipPublications,
} from "../../../records/phone/payslipPublications.ts";
import { drawPayslip, type ReadCompany } from "./drawPayslip.ts";
import {
  isNilCopy,
  isSameSummary,
  SUMMARY_FIELDS,
  summaryFromPayroll,
  type SummarySource,
} from "./summary.ts";

export const log = logFor("mobile publish");

export interface PayslipSource
  extends
    SummarySource,
    Pick<Payroll, "multiPayrollId" | "payslipHtml" | "publishHold" | "publishedAt"> {
  _id: Types.ObjectId;
  employee?: Types.ObjectId;
  company?: Types.ObjectId;
  batchId?: Types.ObjectId;
}

export const PAYSLIP_FIELDS = `${SUMMARY_FIELDS} employee company batchId multiPayrollId payslipHtml publishHold publishedAt`;

interface Published {
  published: true;
  pubId: string;
  version: number;
  corrected: boolean;
  employeeId: string;
  companyId: string;
}

interface Skipped {
  published: false;
  skipped: "no_employee" | "no_run" | "nil_copy" | "held" | "withdrawn" | "unchanged";
  pubId?: string;
  version?: number;
  corrected?: undefined;
}

export type PublishOutcome = Published | Skipped;

export interface PublishOptions {
  by: PublishTrigger;
  /** The record id of the payroll's run; looked up when it isn't given. */
  runId?: AnyId;
  /** A sanitised payslip page to store instead of the payroll's own. */
  html?: string;
  /** Given when the payslips of a whole run are published. */
  companyOf?: ReadCompany;
}

/** Older payrolls name their run only by `multiPayrollId`: the run's text key, or its id as text. */
export function runOfPayroll({ company, batchId, multiPayrollId }: PayslipSource) {
  const ids = [batchId, multiPayrollId].filter((id) => isRecordId(String(id)));
  const byKey = multiPayrollId ? [{ batchId: multiPayrollId }] : [];
  return PayrollBatches.findOne({ company, $or: [{ _id: { $in: ids } }, ...byKey] })
    .select("submissionStatus")
    .lean();
}

/** Leaves `updatedAt` alone: a previous agent's archive shows only payrolls unchanged since the transfer. */
export async function markPayroll(
  payrollId: AnyId,
  change: { $set?: object; $unset?: object },
): Promise<void> {
  await Payrolls.updateOne({ _id: payrollId }, change, { timestamps: false });
}

async function markPublished(
  { _id }: PayslipSource,
  by: PublishTrigger,
  publishedAt: Payroll["publishedAt"],
): Promise<void> {
  await markPayroll(_id, {
    $set: { publishedAt },
    ...(by !== "auto" && { $unset: { publishHold: 1 } }),
  });
}

/** `dedupeKey` names the version, so a repeated notice tells nobody twice. */
async function tellEmployee({ _id, employeeId, version }: PayslipPublication): Promise<void> {
  const type = version > 1 ? "payslip_corrected" : "payslip_published";
  const dedupeKey = `${type}:${String(_id)}:${version}`;
  await notifyEmployee(employeeId, { type, refKind: "publication", refId: _id, dedupeKey }, log);
}

/** The payroll is marked last, so an older mark means that a crash came between the version and its notice. */
function isUnfinished({ publishedAt: marked }: PayslipSource, latest: PayslipPublication): boolean {
  return !marked || new Date(marked) < new Date(latest.publishedAt ?? 0);
}

async function writeVersion(
  payroll: PayslipSource,
  { by, runId, html: givenHtml, companyOf }: PublishOptions,
): Promise<PublishOutcome> {
  const { _id: payrollId, employee: employeeId, company: companyId } = payroll;
  if (!employeeId || !companyId) return { published: false, skipped: "no_employee" };
  if (isNilCopy(payroll)) return { published: false, skipped: "nil_copy" };
  if (by === "auto" && payroll.publishHold) return { published: false, skipped: "held" };

  const latest = await PayslipPublications.findOne({ payrollId }).sort({ version: -1 }).lean();
  // Only the agent's own publication brings a withdrawn payslip back.
  if (latest?.withdrawnAt && by !== "user")
    return { published: false, skipped: "withdrawn", pubId: String(latest._id) };
  const figures = summaryFromPayroll(payroll);
  const now = new Date();
  if (
    latest &&
    !latest.withdrawnAt &&
    // A page that reached the payroll after the publication is no correction: readers fall back to it.
    (!givenHtml || givenHtml === latest.html) &&
    isSameSummary(latest.summary, figures.summary)
  ) {
    const unfinished = isUnfinished(payroll, latest);
    if (unfinished) await tellEmployee(latest);
    await markPublished(payroll, by, unfinished ? now : payroll.publishedAt);
    return {
      published: false,
      skipped: "unchanged",
      pubId: String(latest._id),
      version: latest.version,
    };
  }

  const batchId = runId ?? payroll.batchId ?? (await runOfPayroll(payroll))?._id;
  if (!batchId) return { published: false, skipped: "no_run" };
  const version = (latest?.version ?? 0) + 1;
  const ids = { payrollId, employeeId, companyId, batchId };
  const html =
    givenHtml || latest?.html || payroll.payslipHtml || (await drawPayslip(ids, companyOf));
  const created = await PayslipPublications.create({
    ...ids,
    ...figures,
    version,
    html,
    publishedAt: now,
    publishedBy: by,
  });
  await tellEmployee(created);
  await markPublished(payroll, by, now);
  return {
    published: true,
    pubId: created.id,
    version,
    corrected: version > 1,
    employeeId: String(employeeId),
    companyId: String(companyId),
  };
}

/** The loser of a race for one version reads again, and finds the payslip unchanged. */
export function publishPayroll(
  payroll: PayslipSource,
  options: PublishOptions,
): Promise<PublishOutcome> {
  return retryDuplicate(() => writeVersion(payroll, options));
}
