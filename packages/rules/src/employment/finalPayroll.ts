/** The payroll that a P45 or a P60 is made from, and what both forms read of it. */
import type { Employee, RecordId, StoredDate } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayAndTax } from "@quorvex/contracts/p60";
import type { Payroll } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { toPenny } from "../money/pounds.ts";
import { normaliseTaxCode } from "../paye/taxCode.ts";
import { idText } from "../rti/fieldText.ts";

/** The name in the footer of HMRC's substitute forms. */
export const FORM_IDENTIFIER = "Quorvex";

type YearFields = "payment" | "figuresToDate" | "NIlettersAndValues" | "niLetterBlocks";

export interface YearPayroll extends Pick<Payroll, YearFields> {
  _id: RecordId;
  createdAt?: StoredDate | null;
  /** On older payrolls. */
  paymentDate?: StoredDate | null;
}

export function paidOn({ payment, paymentDate }: YearPayroll): Day | null {
  return toYmd(payment.paymentDate || paymentDate);
}

/** Falls back to the timestamp in the ObjectId, whose first four bytes are its creation time in seconds. */
function madeAt({ _id, createdAt }: YearPayroll): number {
  if (createdAt) return new Date(createdAt).getTime();
  const seconds = Number.parseInt(idText(_id).slice(0, 8), 16);
  return Number.isNaN(seconds) ? 0 : seconds * 1000;
}

function isLater(a: YearPayroll, b: YearPayroll): boolean {
  const dayA = paidOn(a) ?? toYmd(madeAt(a)) ?? "";
  const dayB = paidOn(b) ?? toYmd(madeAt(b)) ?? "";
  if (dayA !== dayB) return dayA > dayB;
  return madeAt(a) === madeAt(b) ? idText(a._id) > idText(b._id) : madeAt(a) > madeAt(b);
}

/**
 * The last payroll that paid something, whether or not it reported the leaving. No second P45 follows a payment after
 * leaving.
 */
export function selectFinalPayroll<T extends YearPayroll>(
  payrolls: readonly T[] | null | undefined,
): T | null {
  const paying = (payrolls ?? []).filter(
    ({ payment }) => payment.pmtAfterLeaving !== true && payment.leaverOnly !== true,
  );
  return paying.reduce<T | null>(
    (final, next) => (final === null || isLater(next, final) ? next : final),
    null,
  );
}

/** Undefined if the stored value is missing or not a number. */
export function figureOf(stored: unknown): number | undefined {
  const figure = typeof stored === "string" ? Number(stored) : stored;
  return typeof figure === "number" && Number.isFinite(figure) ? figure : undefined;
}

/** The earlier employment's figures that the PAYE calculation used; null for none. */
export function previousPayOf({ payment }: YearPayroll): PayAndTax | null {
  const pay = toPenny(figureOf(payment.previousPayUsed?.pay));
  const tax = toPenny(figureOf(payment.previousPayUsed?.tax));
  return pay === 0 && tax === 0 ? null : { pay, tax };
}

/** The last payment's tax code, normalised for the forms. An invalid code is returned as stored. */
export function finalTaxCode(employee: Pick<Employee, "taxCode">, payroll: YearPayroll): string {
  const stored = payroll.payment.taxCode || employee.taxCode || "";
  const code = normaliseTaxCode(stored);
  return code.ok ? code.code : stored;
}

/** Drops empty address lines. */
export function filledLines(...lines: (string | null | undefined)[]): string[] {
  return lines.flatMap((line) => line || []);
}
