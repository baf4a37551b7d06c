/**
 * Notifies a company's users of a submission's outcome: in the inbox, and by a live event that makes open
 * screens reload. Never throws. Call it only after a write that really changed the record.
 */
import type { NotificationSeverity } from "@quorvex/contracts/notification";
import type { HmrcError, PayrollBatch } from "@quorvex/contracts/payRun";
import { isLeaverRun } from "@quorvex/rules/employment/leaverFps";
import { idText } from "@quorvex/rules/rti/fieldText";
import { raise, resolve } from "../../core/notifications/notify.ts";
import { logFor } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { pick } from "../../platform/database/pick.ts";
import { companyPeopleRooms } from "../../core/realtime/rooms.ts";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { acceptanceListeners } from "./acceptanceListeners.ts";
import { tellingFirst } from "./hmrcErrors.ts";
import { recordsOf, type Submission, type SubmissionType } from "./lifecycle/submissionRecords.ts";
import { notifyEmployers } from "../../core/notifications/notifyLinks.ts";

export const KIND = {
  accepted: { severity: "info", stage: 1 },
  rejected: { severity: "critical", stage: 3 },
  uncertain: { severity: "critical", stage: 3 },
  /** The message rebuilt for sending differs from the one that was validated. */
  changed: { severity: "warning", stage: 2 },
  sendError: { severity: "warning", stage: 2 },
} as const satisfies Record<string, { severity: NotificationSeverity; stage: number }>;

export type OutcomeKind = keyof typeof KIND;

/** The fields that identify a pay run or an EPS in a notification. */
export type Notified = Submission & {
  /** These two are a pay run's. */
  batchId?: string;
  closedYearCorrection?: PayrollBatch["closedYearCorrection"];
  payDate?: string | Date;
  taxYear?: string;
  taxMonth?: number;
};

export interface OutcomeExtra {
  errors?: readonly HmrcError[];
  /** Who caused the submission. */
  actorId?: AnyId;
}

const ACCEPTED_TTL_DAYS = 30;
const MOST_ERRORS = 5;
const LONGEST_ERROR = 160;

/** Emits the event that makes the desktop reload a submission, with the current database status. */
export async function submissionChanged(
  type: SubmissionType,
  { _id, company }: Pick<Submission, "_id" | "company">,
): Promise<boolean> {
  try {
    const [record, people] = await Promise.all([
      pick(recordsOf(type), ["submissionStatus"]).findById(_id),
      pick(Companies, ["agentId", "teamID"]).findById(company),
    ]);
    return await toRooms(companyPeopleRooms(people), "submission:update", {
      type,
      id: String(_id),
      companyId: String(company),
      status: record?.submissionStatus ?? null,
    });
  } catch (error) {
    logFor("hmrcNotify.submissionChanged").error(`${type}:`, error);
    return false;
  }
}

function errorParams(errors: readonly HmrcError[] | undefined) {
  if (!errors) return {};
  const shown = tellingFirst(errors).slice(0, MOST_ERRORS);
  const [first] = shown;
  const text = [first?.employeeName, first?.text].filter(Boolean).join(": ");
  return {
    errors: shown.flatMap(({ number }) => number || []),
    errorText: text.slice(0, LONGEST_ERROR),
  };
}

async function paramsOf(type: SubmissionType, record: Notified, { errors }: OutcomeExtra) {
  const company = await pick(Companies, ["companyName"]).findById(record.company);
  const { payDate = "", taxYear = "", taxMonth = "" } = record;
  const day = (payDate instanceof Date ? payDate.toISOString() : payDate).slice(0, 10);
  return {
    company: company?.companyName ?? "",
    ...(type === "fps" ? { payDate: day } : { taxYear, taxMonth }),
    ...errorParams(errors),
  };
}

/** The deduplication key: one notification per kind of problem and attempt. */
function keyOf(type: SubmissionType, { _id, hmrc }: Notified, kind: OutcomeKind): string {
  if (kind === "accepted") return `${type}.accepted:${idText(_id)}`;
  const attempt = hmrc?.submittedAt ? new Date(hmrc.submittedAt).getTime() : 0;
  return `${type}.problem:${idText(_id)}:${kind}:${attempt}`;
}

/** "fpsAccepted" */
function codeOf(type: SubmissionType, kind: OutcomeKind) {
  const name = `${kind.charAt(0).toUpperCase()}${kind.slice(1)}` as Capitalize<OutcomeKind>;
  return `${type}${name}` as const;
}

async function tell(
  type: SubmissionType,
  record: Notified,
  kind: OutcomeKind,
  extra: OutcomeExtra,
): Promise<void> {
  const { _id, company: companyId } = record;
  const params = await paramsOf(type, record, extra);
  if (kind === "accepted") await resolve({ companyId, prefix: `${type}.problem:${idText(_id)}:` });
  await raise({
    companyId,
    ...KIND[kind],
    channel: `hmrc.${type}.${kind}`,
    code: codeOf(type, kind),
    params,
    link: `/${type === "fps" ? "payroll" : "eps"}/${idText(companyId)}`,
    dedupeKey: keyOf(type, record, kind),
    actorId: extra.actorId,
    ...(kind === "accepted" && { ttlDays: ACCEPTED_TTL_DAYS }),
  });
}

/** Tells the company's employers in the phone app of HMRC's answer to a run that pays somebody. */
function tellPhones(type: SubmissionType, record: Notified, kind: OutcomeKind): void {
  if (isLeaverRun(record) || record.closedYearCorrection?.sourceBatchId) return;
  if (type !== "fps" || (kind !== "accepted" && kind !== "rejected")) return;
  void notifyEmployers(record.company, {
    type: kind === "accepted" ? "payrun_submitted" : "payrun_rejected",
    refKind: "payrun",
    refId: record._id,
    dedupeKey: keyOf(type, record, kind),
  });
}

export async function hmrcOutcome(
  type: SubmissionType,
  record: Notified,
  kind: OutcomeKind,
  extra: OutcomeExtra = {},
): Promise<void> {
  void submissionChanged(type, record);
  tellPhones(type, record, kind);
  try {
    await tell(type, record, kind, extra);
    if (kind === "accepted") await acceptanceListeners.tell(type, record);
  } catch (error) {
    logFor("hmrcNotify").error(`${type} ${kind}:`, error);
  }
}
