/** Why payments are reported to HMRC after their payday (RTI data item 154), payroll by payroll. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Refusal } from "@quorvex/contracts/refusal";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { isLateReasonCode, isLateReported } from "@quorvex/rules/rti/lateReason";
import type { AnyBulkWriteOperation } from "mongoose";
import { withShortFailure } from "../../workforce/employees/shortFailure.ts";
import { payrollsOfRun } from "../../workforce/payrollHistory/runLink.ts";
import { Refused, refused, refusedInWords } from "../../platform/requests/refused.ts";
import { clock } from "../../platform/clock.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { pick, type Picked } from "../../platform/database/pick.ts";
import { EDITABLE, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import {
  BOTH_LANGUAGES,
  isAtHmrc,
  refusedAsUnfinished,
  runOfPath,
  type StoredRun,
} from "../runFrame.ts";

const MOST_REASONS = 1_000;

const INVALID: Refusal = {
  code: "LATE_REASON_INVALID",
  tr: "Geç bildirim nedeni geçersiz.",
  en: "The late reporting reason is not valid.",
};
const NOT_LATE: Refusal = {
  code: "LATE_REASON_NOT_LATE",
  tr: "Bu ödeme geç bildirilmiyor; neden yalnız ödeme günü geçmiş ödemeler için girilir.",
  en: "This payment is not reported late; only a payment whose payday has passed has a reason.",
};
const TAKEN: Refusal = {
  code: "LATE_REASON_LOCKED",
  tr: "Bu bordro HMRC'ye gönderildi ya da gönderiliyor; geç bildirim nedeni değiştirilemez.",
  en: "This pay run has gone or is going to HMRC; its late reporting reasons can no longer be changed.",
};
const NOT_IN_RUN = "Bordro bu çalıştırmada bulunamadı / Payroll not found in this run";
const FAILURE = "Geç bildirim nedeni kaydedilemedi / The late reporting reason could not be saved";

interface Entry {
  payrollId: string;
  lateReason: unknown;
}

type Dated = Picked<Payroll, "payment.paymentDate">;

/** Null if any entry has no valid payroll id. */
function entriesOf(reasons: readonly unknown[]): Entry[] | null {
  const entries = reasons.map((reason) => Object(reason) as Partial<Entry>);
  const named = entries.flatMap(({ payrollId, lateReason }) =>
    isRecordId(payrollId) ? [{ payrollId: payrollId.toLowerCase(), lateReason }] : [],
  );
  return named.length === entries.length ? named : null;
}

/** An empty reason removes the existing one. */
function objectionTo({ lateReason }: Entry, { payment }: Dated, today: Day): Refusal | null {
  const payday = toYmd(payment.paymentDate);
  const isGiven = lateReason !== undefined && lateReason !== null && lateReason !== "";
  if (isGiven) {
    const isKnown = payday !== null && isLateReasonCode(lateReason, taxYearOf(payday).startYear);
    if (!isKnown) return INVALID;
  }
  return isLateReported(payday, today) ? null : NOT_LATE;
}

function writeOf({ lateReason }: Entry, { _id }: Dated): AnyBulkWriteOperation<Payroll> {
  const field = "payment.lateReason";
  const update = lateReason ? { $set: { [field]: lateReason } } : { $unset: { [field]: 1 } };
  return { updateOne: { filter: { _id }, update } };
}

const NOT_READY = EDITABLE.filter((status) => status !== "ready");

/**
 * Writes data that the FPS reports, while the run can't be sent. A ready run is set to draft during the
 * write, and stays a draft after a crash or a concurrent change. Returns false, writing nothing, if the run
 * is being sent.
 */
async function writeUnsent(
  { _id, company }: StoredRun,
  writes: AnyBulkWriteOperation<Payroll>[],
): Promise<boolean> {
  const run = { _id, company, unfinished: null };
  const taken = await PayrollBatches.findOneAndUpdate(
    { ...run, submissionStatus: "ready" },
    { $set: { submissionStatus: "draft" } },
    { returnDocument: "after" },
  )
    .select("updatedAt")
    .lean();
  if (!taken) {
    const { matchedCount } = await PayrollBatches.updateOne(
      { ...run, submissionStatus: { $in: NOT_READY } },
      { $set: { updatedAt: new Date() } },
    );
    if (matchedCount === 0) return false;
  }
  await Payrolls.bulkWrite(writes);
  if (taken) {
    await PayrollBatches.updateOne(
      { ...run, submissionStatus: "draft", updatedAt: taken.updatedAt },
      { $set: { submissionStatus: "ready" } },
    );
  }
  return true;
}

function entryRefused(refusal: Refusal, { payrollId }: Entry): Refused {
  return refused(400, refusal, { field: "lateReason", data: { payrollId } });
}

function notInRun(entry?: Entry): Refused {
  const data = entry && { payrollId: entry.payrollId };
  return refusedInWords(404, NOT_IN_RUN, { field: "payrollId", data });
}

export const setBatchLateReasons = withShortFailure<typeof payrollApi.setLateReasons>(
  "payrollController setBatchLateReasons",
  async (req, res) => {
    if (!isRecordId(req.params.batchId)) return refusedInWords(404, BOTH_LANGUAGES.noRun);
    const scope = await runOfPath(req, BOTH_LANGUAGES);
    if (scope instanceof Refused) return scope;
    const { run } = scope;
    if (isAtHmrc(run)) return refused(409, TAKEN);
    const unfinished = refusedAsUnfinished(run);
    if (unfinished) return unfinished;
    const { reasons } = req.body;
    if (!Array.isArray(reasons) || reasons.length === 0 || reasons.length > MOST_REASONS) {
      return refused(400, INVALID, { field: "reasons" });
    }
    const entries = entriesOf(reasons);
    if (!entries) return notInRun();

    const payrolls = await pick(Payrolls, ["payment.paymentDate"]).find({
      ...payrollsOfRun(run),
      _id: { $in: entries.map(({ payrollId }) => payrollId) },
    });
    const byId = new Map(payrolls.map((payroll) => [String(payroll._id), payroll]));
    const today = clock.today();
    const writes: AnyBulkWriteOperation<Payroll>[] = [];
    for (const entry of entries) {
      const payroll = byId.get(entry.payrollId);
      if (!payroll) return notInRun(entry);
      const objection = objectionTo(entry, payroll, today);
      if (objection) return entryRefused(objection, entry);
      writes.push(writeOf(entry, payroll));
    }
    if (!(await writeUnsent(run, writes))) return refused(409, TAKEN);
    return res.json({ success: true, data: { updated: entries.length } });
  },
  { success: false, message: FAILURE },
);
