/** Edits a stored payroll's notes, its only editable field. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { toYmd } from "@quorvex/rules/calendar/days";
import { quotable } from "@quorvex/rules/rti/fieldText";
import { isOvertaken } from "../../hmrc/fps/rebuild/runChecks.ts";
import { claimForEdit } from "../../workforce/payrollHistory/claimForEdit.ts";
import type { LinkedRun } from "../../workforce/payrollHistory/runLink.ts";
import { VALIDATION_FAILED } from "../../platform/requests/answers.ts";
import { Refused, refused } from "../../platform/requests/refused.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { LONGEST_NOTES, payrollOfPath, type StoredPayroll } from "../runFrame.ts";
import { type PayrollEditPlan, payrollEditPlan, withoutIgnored } from "./payrollEditPlan.ts";
import { blockedKeys, type LockState, MESSAGES, payrollLockState } from "./payrollLock.ts";

const OPERATORS: Refusal = {
  code: "UPDATE_OPERATORS_NOT_ALLOWED",
  tr: "Güncelleme operatörleri kullanılamaz.",
  en: "Update operators are not allowed.",
};
const RECREATE: Refusal = {
  code: "PAYMENT_DATE_RECREATE",
  tr: "Ödeme tarihi burada değiştirilemez. Bordro sayfasında bu bordro için “Yeniden yap”ı seçip yeni tarihi girin: girdikleriniz korunur.",
  en: "The payment date can't be changed here. Choose “Make again” for this pay run on the Payroll page, and enter the new date there: what you entered is kept.",
};
const RUN_TAKEN: Refusal = {
  code: "PAYROLL_RUN_CHANGED",
  tr: "Bordronun durumu bu sırada değişti (gönderiliyor ya da siliniyor); değişiklik kaydedilmedi.",
  en: "The payroll's state changed meanwhile (it is being sent or discarded); nothing was saved.",
};

/**
 * The caller deals with `undefined` first, so this decides between null, which is stored as it is
 * and clears the notes, and text. The limit is inclusive: a text of exactly `LONGEST_NOTES`
 * characters passes, one more fails.
 */
function areNotes(notes: unknown): notes is string | null {
  return notes === null || (typeof notes === "string" && notes.length <= LONGEST_NOTES);
}

/**
 * 400 is for a body that is wrong in itself, 409 for one that conflicts with the payroll's stored
 * state. `extra` gives clients the refused paths as a list, so that they needn't parse the
 * message.
 */
interface Objection {
  status: 400 | 409;
  refusal: Refusal;
  extra?: { fields: string[] };
}

/**
 * The early return also narrows the type: after it, `plan` is the variant that has `fields`. For
 * `{ grossSalary: 1, "payment.taxablePay": 1 }` the message names "grossSalary,
 * payment.taxablePay".
 */
function objectionOf(plan: Extract<PayrollEditPlan, { ok: false }>): Objection {
  if (plan.code === "UPDATE_OPERATORS_NOT_ALLOWED") return { status: 400, refusal: OPERATORS };
  const { code, fields } = plan;
  // The names are keys chosen by the client, so they go through `quotable` before they appear in a
  // sentence. `extra.fields` keeps them as they came.
  const names = quotable(fields.join(", "));
  const refusal = {
    code,
    tr: `Bu bordro alanı düzenlenemez: ${names}. Tutarları değiştirmek için Bordro sayfasında bu bordro için “Yeniden yap”ı seçin: girdikleriniz korunur.`,
    en: `This payroll field cannot be edited: ${names}. To change amounts, choose “Make again” for this pay run on the Payroll page: what you entered is kept.`,
  };
  return { status: 400, refusal, extra: { fields } };
}

/** `asked` is the raw body: sanitising removes some keys that must be refused. */
function objectionTo(asked: object, lock: LockState, payroll: StoredPayroll): Objection | null {
  // The lock comes before the plan, so a locked payroll answers 409 even for a body that would get
  // 400 in a draft. `{ notes: "new", payment: {} }` is refused here because of its `payment` key,
  // although the plan accepts an empty `payment`.
  if (lock.locked) {
    const isAllowed = blockedKeys(asked).length === 0;
    return isAllowed ? null : { status: 409, refusal: MESSAGES[lock.code] };
  }
  // Without this step, `year` or `grossPay`, which arrive with every edit, would be refused as not
  // editable.
  const plan = payrollEditPlan(withoutIgnored(asked));
  if (!plan.ok) return objectionOf(plan);
  const { paymentDate } = plan;
  // A client may send the stored date back unchanged. Both sides are reduced to a calendar day, so
  // a different time or notation of the same day is no change.
  const isSameDay =
    paymentDate === undefined || toYmd(paymentDate) === toYmd(payroll.payment.paymentDate);
  return isSameDay ? null : { status: 409, refusal: RECREATE };
}

/**
 * A rejected run that another run has replaced stays rejected: as a draft it would occupy its pay period
 * again and block the replacement. It needs no claim, because it can't be sent without revalidation.
 */
async function claimRun(run: LinkedRun | null, company: CompanyRecord): Promise<boolean> {
  // The order matters: a rejected run that was overtaken returns true before `claimForEdit` can
  // run. Every other run, and a null one, goes through the claim, whose false result becomes
  // `RUN_TAKEN`.
  const stays = run?.submissionStatus === "rejected" && (await isOvertaken(run, company));
  return stays || claimForEdit(run, company._id);
}

export const updatePayroll = routeHandler<typeof payrollApi.updatePayroll>(
  "payrollController updatePayroll",
  async (req, res) => {
    const scope = await payrollOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company, payroll } = scope;
    const lock = await payrollLockState(payroll, company._id);
    // The raw body is only inspected. The value that gets written is read from `req.body` below.
    const objection = objectionTo(req.unsanitizedBody as object, lock, payroll);
    if (objection) return refused(objection.status, objection.refusal, objection.extra);

    const { notes } = req.body;
    // A body without notes, such as one that repeats the stored payment date, succeeds without a
    // claim, so the run keeps its status.
    if (notes === undefined) return res.json({ success: true, data: { payroll } });
    // This must precede the claim: a claim can turn a ready run back into a draft, which invalid
    // notes must not cause.
    if (!areNotes(notes)) return refused(400, VALIDATION_FAILED, { fields: ["notes"] });
    // A locked payroll skips the claim, because its run must stay accepted or in flight while the
    // notes change.
    if (!lock.locked && !(await claimRun(lock.batch, company))) return refused(409, RUN_TAKEN);
    const changed = await Payrolls.findOneAndUpdate(
      { _id: payroll._id, company: company._id },
      { $set: { notes } },
      { returnDocument: "after" },
    ).lean<StoredPayroll>();
    // No match means that the payroll disappeared between the first read and this write.
    if (!changed) return refused(409, RUN_TAKEN);
    return res.json({ success: true, data: { payroll: changed } });
  },
);
