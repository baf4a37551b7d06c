/** Validates a payment's adjustments: non-taxable payments, deductions from net pay and payroll giving. */
import type { AdjustmentLine, PaymentAdjustments } from "@quorvex/contracts/payroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { type Answers, answersIn } from "../../employment/typedAnswers.ts";
import { penceOf, poundsOf, sumPounds } from "../../money/pounds.ts";
import { penceTyped } from "../../money/typedAmounts.ts";
import { adjustmentTotals } from "./paymentItems.ts";

/** Items 58A and 58B of the FPS. */
export const ADJ_KINDS = ["nonTaxOrNIC", "fromNetPay"] as const;
/**
 * Counted for each kind separately, so one payment can hold 20 lines. This limit and the next are
 * also written out in the texts of `ADJ_MESSAGES`, which must change with them.
 */
export const ADJ_MAX_ROWS = 10;
export const ADJ_LABEL_MAX = 40;
/** Pounds: the largest amount that the FPS takes. */
export const ADJ_AMOUNT_MAX = 999_999_999.99;

export const ADJ_MESSAGES = {
  ADJ_LABEL_REQUIRED: {
    code: "ADJ_LABEL_REQUIRED",
    tr: "Kalem açıklaması 1–40 karakter olmalı.",
    en: "Item description must be 1–40 characters.",
  },
  ADJ_AMOUNT_INVALID: {
    code: "ADJ_AMOUNT_INVALID",
    tr: "Tutar sıfırdan büyük olmalı ve en çok iki ondalık içermeli.",
    en: "Amount must be greater than zero with at most two decimals.",
  },
  ADJ_TOO_MANY: {
    code: "ADJ_TOO_MANY",
    tr: "Her tür için en çok 10 kalem girilebilir.",
    en: "At most 10 items of each kind are allowed.",
  },
  ADJ_NET_NEGATIVE: {
    code: "ADJ_NET_NEGATIVE",
    tr: "Kesintiler net ücreti sıfırın altına düşürüyor.",
    en: "Deductions would make net pay negative.",
  },
  PAYROLL_GIVING_EXCEEDS_PAY: {
    code: "PAYROLL_GIVING_EXCEEDS_PAY",
    tr: "Bordrodan bağış vergilenebilir ücretten büyük olamaz.",
    en: "Payroll giving cannot exceed taxable pay.",
  },
  ON_STRIKE_INVALID: {
    code: "ON_STRIKE_INVALID",
    tr: "Grev göstergesi yalnız evet / hayır olabilir.",
    en: "The strike indicator must be true or false.",
  },
} as const satisfies Record<string, Refusal>;

/**
 * Taken from the keys, so each key must stay equal to the `code` inside its entry.
 */
export type AdjustmentCode = keyof typeof ADJ_MESSAGES;

/** For a payment that is smaller than its own tax, NICs, loans and pension, so that no entered deduction is at fault. */
export function payTooSmallRefusal(nic: number, shortfall: number): Refusal {
  // Two decimals are always shown: 12.5 becomes 12.50.
  const [ni, short] = [nic.toFixed(2), shortfall.toFixed(2)];
  return {
    code: ADJ_MESSAGES.ADJ_NET_NEGATIVE.code,
    tr: `Ücret, kesintilerinden £${short} az; bu kesintilerin £${ni} tutarı National Insurance. En az £${short} tutarında vergi ve NI dışı bir ödeme (örneğin avans) ekleyin ya da ücreti artırın.`,
    en: `The pay is £${short} less than its deductions, of which £${ni} is National Insurance. Add a payment free of tax and NI of at least £${short}, such as an advance, or raise the pay.`,
  };
}
type AdjustmentKind = (typeof ADJ_KINDS)[number];

/**
 * `ok: false` lets a problem found in a single row be returned unchanged as the result of the
 * whole check.
 */
export interface AdjustmentProblem {
  ok: false;
  code: AdjustmentCode;
  field: "adjustments" | "payrollGiving" | AdjustmentKind;
}

export type AdjustmentCheck = { ok: true; adjustments: PaymentAdjustments } | AdjustmentProblem;

function problem(code: AdjustmentCode, field: AdjustmentProblem["field"]): AdjustmentProblem {
  return { ok: false, code, field };
}

/**
 * Arrays are ruled out explicitly because `typeof []` is "object": an empty list would otherwise
 * pass as adjustments with nothing entered.
 */
function isRecord(value: unknown): value is Answers {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/**
 * Converts pounds to pence. Null for a non-number, a fraction of a penny or an amount outside the FPS range.
 */
function penceSent(amount: unknown): number | null {
  // Numbers only: the string "12.50" gives null and is refused.
  const pence = typeof amount === "number" ? penceTyped(amount) : null;
  // Zero is let through because payroll giving may be 0; `readRow` refuses it for a line. The
  // limit is compared in whole pence.
  return pence !== null && pence >= 0 && pence <= penceOf(ADJ_AMOUNT_MAX) ? pence : null;
}

function readRow(row: unknown, kind: AdjustmentKind): AdjustmentLine | AdjustmentProblem {
  const { label, amount } = answersIn(row);
  // The trimmed text is both measured and stored, so spaces around a 40-character label don't
  // count against it.
  const text = typeof label === "string" ? label.trim() : "";
  if (text === "" || text.length > ADJ_LABEL_MAX) return problem("ADJ_LABEL_REQUIRED", kind);
  const pence = penceSent(amount);
  return pence === null || pence === 0
    ? problem("ADJ_AMOUNT_INVALID", kind)
    : { label: text, amount: poundsOf(pence) };
}

/**
 * A problem is told apart by its `code` property alone. Lines and adjustments must therefore never
 * get a property of that name, or good input would be taken for a refusal.
 */
function isProblem(read: object): read is AdjustmentProblem {
  return "code" in read;
}

/**
 * Stops at the first bad row. The problem names the kind of adjustment but not the row.
 */
function readRows(rows: unknown, kind: AdjustmentKind): AdjustmentLine[] | AdjustmentProblem {
  // A kind that wasn't sent is an empty list, not a mistake.
  if (rows === undefined || rows === null) return [];
  if (!Array.isArray(rows)) return problem("ADJ_AMOUNT_INVALID", kind);
  if (rows.length > ADJ_MAX_ROWS) return problem("ADJ_TOO_MANY", kind);
  const lines: AdjustmentLine[] = [];
  for (const row of rows) {
    const read = readRow(row, kind);
    if (isProblem(read)) return read;
    lines.push(read);
  }
  return lines;
}

function readAdjustments(sent: unknown): PaymentAdjustments | AdjustmentProblem {
  if (!isRecord(sent)) return problem("ADJ_AMOUNT_INVALID", "adjustments");
  const nonTaxOrNIC = readRows(sent["nonTaxOrNIC"], "nonTaxOrNIC");
  if (isProblem(nonTaxOrNIC)) return nonTaxOrNIC;
  const fromNetPay = readRows(sent["fromNetPay"], "fromNetPay");
  if (isProblem(fromNetPay)) return fromNetPay;
  // Missing or null giving counts as 0, so the stored adjustments always hold an amount.
  const givingPence = penceSent(sent["payrollGiving"] ?? 0);
  return givingPence === null
    ? problem("ADJ_AMOUNT_INVALID", "payrollGiving")
    : { nonTaxOrNIC, fromNetPay, payrollGiving: poundsOf(givingPence) };
}

export interface PayBefore {
  /** Before the giving is taken off. */
  taxablePay?: number;
  /** After tax, NIC, loans and pension, before any adjustment. */
  netBefore?: number;
}

/**
 * Validates and normalises adjustments for storage. Limits that depend on pay are checked only if it is
 * given.
 */
export function validateAdjustments(
  sent: unknown,
  { taxablePay, netBefore }: PayBefore = {},
): AdjustmentCheck {
  // Nothing sent at all is read as an empty record and passes with two empty lists and no giving.
  const adjustments = readAdjustments(sent ?? {});
  if (isProblem(adjustments)) return adjustments;
  const { nonTaxOrNIC, fromNetPay, payrollGiving } = adjustmentTotals(adjustments);
  // Negative taxable pay counts as 0. With pay of -50, giving of 0 still passes, while a bare
  // comparison would refuse it; any giving above 0 is refused.
  if (taxablePay !== undefined && penceOf(payrollGiving) > Math.max(0, penceOf(taxablePay))) {
    return problem("PAYROLL_GIVING_EXCEEDS_PAY", "payrollGiving");
  }
  // With 100 before adjustments, 20 non-taxable, 110 deducted and 15 given, net is -5 and is
  // refused. A net of exactly 0 passes.
  const net = sumPounds([netBefore, nonTaxOrNIC, -fromNetPay, -payrollGiving]);
  // Without `netBefore` the sum means nothing, and `Number.isFinite(undefined)` is false, so the
  // limit is skipped. A `netBefore` already below zero is refused even with no deductions entered;
  // `payTooSmallRefusal` words that case under the same code.
  return Number.isFinite(netBefore) && net < 0
    ? problem("ADJ_NET_NEGATIVE", "fromNetPay")
    : { ok: true, adjustments };
}

/** The strike indicator of a payment: yes, no, or not sent. */
export function isStrikeIndicator(sent: unknown): sent is boolean | undefined {
  // Null is not accepted here, unlike for the rows and the giving, where it means nothing was
  // entered.
  return sent === undefined || typeof sent === "boolean";
}
