/**
 * Whether a stored payroll may still change. Data reported to HMRC is corrected by another FPS, never by
 * editing the record (RTI data item 154, reason H).
 */
import type { RecordId } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Refusal } from "@quorvex/contracts/refusal";
import { type LinkedRun, runsOf } from "../../workforce/payrollHistory/runLink.ts";
import { IN_FLIGHT } from "../../records/payRuns/payrollBatches.ts";
import { IGNORED_FIELDS } from "./payrollEditPlan.ts";

/**
 * The keys are the lock codes, and `LockCode` is derived from them, so a new kind of lock starts
 * with an entry here. Each entry repeats its key as `code`, because `editPayroll.ts` sends the
 * entry itself as the refusal.
 */
export const MESSAGES = {
  PAYROLL_SUBMITTED_LOCKED: {
    code: "PAYROLL_SUBMITTED_LOCKED",
    tr: `Bu bordro HMRC'ye gönderildi ve kabul edildi; tutarları değiştirilemez (HMRC: gönderilmiş bir FPS düzeltilmez, yeni bir FPS ile düzeltme yapılır). Eksik ödenen bir tutarı aynı dönem için "Ek ödeme" olarak kesebilirsiniz; fazla ödeme ya da kesinti düzeltmesi uygulamada henüz desteklenmiyor. Yalnız not alanı değiştirilebilir.`,
    en: `This payroll was accepted by HMRC; its figures cannot be changed (HMRC: a sent FPS is corrected with a new FPS). Pay an underpaid amount as an "Extra payment" for the same period; overpayment or deduction corrections are not supported yet. Only the notes can be changed.`,
  },
  PAYROLL_IN_FLIGHT_LOCKED: {
    code: "PAYROLL_IN_FLIGHT_LOCKED",
    tr: "Bu bordro HMRC'ye gönderiliyor ya da HMRC yanıtı bekleniyor; şu an değiştirilemez. HMRC reddederse düzenleyip yeniden gönderebilirsiniz.",
    en: "This payroll is being sent to HMRC or is awaiting HMRC's response; it cannot be changed now. If HMRC rejects it you can edit and resend.",
  },
} as const satisfies Record<string, Refusal>;

export type LockCode = keyof typeof MESSAGES;

/**
 * `status` and `batch` are there in both cases, since an edit of an unlocked payroll still has to
 * claim its run. `code` can be read only once `locked` is known to be true.
 */
export type LockState = { status: SubmissionStatus | null; batch: LinkedRun | null } & (
  | { locked: false }
  | { locked: true; code: LockCode }
);

type LinkedPayroll = Pick<Payroll, "multiPayrollId" | "batchId" | "hmrc">;

export async function payrollLockState(
  payroll: LinkedPayroll | null,
  companyId: RecordId,
): Promise<LockState> {
  if (!payroll) return { locked: false, status: null, batch: null };
  // `runsOf` takes a list and resolves to a lookup function, which is called here for the single
  // payroll.
  const batch = (await runsOf([payroll], companyId))(payroll) ?? null;
  const status = batch?.submissionStatus ?? null;
  // Either sign is enough. A payroll flagged as submitted stays locked even if its run says
  // "rejected", and that status is then reported unchanged.
  if (payroll.hmrc?.submitted === true || status === "accepted") {
    const code = "PAYROLL_SUBMITTED_LOCKED";
    return { locked: true, code, status: status ?? "accepted", batch };
  }
  const isInFlight = status !== null && IN_FLIGHT.includes(status);
  return isInFlight
    ? { locked: true, code: "PAYROLL_IN_FLIGHT_LOCKED", status, batch }
    : { locked: false, status, batch };
}

/** The top-level keys of an update that a locked payroll refuses. */
export function blockedKeys(update: object): string[] {
  // Compares whole top-level keys: `{ notes: "x", year: 2026 }` gives an empty list, `{
  // "payment.taxablePay": 1 }` gives that dotted key. An empty update blocks nothing.
  return Object.keys(update).filter((key) => key !== "notes" && !IGNORED_FIELDS.includes(key));
}
