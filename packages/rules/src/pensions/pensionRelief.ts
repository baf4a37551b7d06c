/** How tax relief is given on workplace pension contributions, and what that does to the pay and the FPS. */
import type { Employee } from "@quorvex/contracts/employee";
import type { FiguresToDate } from "@quorvex/contracts/payroll";
import type { PensionRelief, ReliefMethod } from "@quorvex/contracts/pensionContribution";
import type { Refusal } from "@quorvex/contracts/refusal";
import { addPounds, poundsOf } from "../money/pounds.ts";

export const RELIEF_METHODS = [
  "net_pay",
  "relief_at_source",
] as const satisfies readonly ReliefMethod[];
/** The basic rate, which the scheme claims from HMRC; the same for Scottish taxpayers (Finance Act 2004 s. 192). */
export const RAS_RELIEF_RATE = 0.2;

export const reliefMethodInvalidRefusal: Refusal = {
  code: "PENSION_RELIEF_METHOD_INVALID",
  tr: 'Emeklilik vergi indirimi yöntemi geçersiz ("", "net_pay", "relief_at_source")',
  en: 'Invalid pension tax relief method ("", "net_pay", "relief_at_source")',
};

/** Returned for a payment to a scheme member with no relief method: HMRC defines no default. */
export const reliefMethodRequiredRefusal: Refusal = {
  code: "PENSION_RELIEF_METHOD_REQUIRED",
  tr: "İş yeri emeklilik planı için vergi indirimi yöntemi yok. Şirketin emeklilik ayarında seçin.",
  en: "The workplace pension has no tax relief method. Choose one in the company's pension setting.",
};

export function isReliefMethod(method: unknown): method is ReliefMethod {
  return RELIEF_METHODS.some((known) => known === method);
}

/** Valid values on an employee record: a relief method, or empty to use the company's. */
export function isValidChoice(method: unknown): boolean {
  return (method ?? "") === "" || isReliefMethod(method);
}

/** The employee's own method, else the company's. */
export function reliefMethodFor(
  employee: Pick<Employee, "pensionReliefMethod"> | null | undefined,
  company: { pensionScheme?: { reliefMethod?: unknown } | null } | null | undefined,
): ReliefMethod | null {
  const choices = [employee?.pensionReliefMethod, company?.pensionScheme?.reliefMethod];
  return choices.find(isReliefMethod) ?? null;
}

/**
 * A contribution in whole pence, with half a penny rounded up. The 1e-9 corrects halves that floating point
 * stores slightly too low (80.30 x 5 % is 4.015).
 */
export function contributionPence(pounds: number | null | undefined): number {
  const pence = Math.floor((pounds ?? 0) * 100 + 0.5 + 1e-9);
  return Number.isFinite(pence) ? pence : 0;
}

export interface PensionDeduction extends PensionRelief {
  /** The FPS items EmpeePenContribnsPaid and EmpeePenContribnsNotPaid. */
  paid: number;
  notPaid: number;
  /** Taken off the taxable pay. */
  taxRelief: number;
}

/** The employee's contribution of one payment in pounds; null without a method. */
export function pensionDeduction({
  grossContribution,
  method,
}: {
  grossContribution?: number | null;
  method: unknown;
}): PensionDeduction | null {
  if (!isReliefMethod(method)) return null;
  const grossPence = Math.max(0, contributionPence(grossContribution));
  const gross = poundsOf(grossPence);
  if (method === "net_pay") {
    return { method, gross, deducted: gross, paid: gross, notPaid: 0, taxRelief: gross };
  }
  // Four fifths of whole pence never end in half a penny.
  const deducted = poundsOf(Math.round(grossPence * (1 - RAS_RELIEF_RATE)));
  return { method, gross, deducted, paid: 0, notPaid: deducted, taxRelief: 0 };
}

export interface PensionYtd {
  paidYTD?: number;
  notPaidYTD?: number;
}

type PensionFigures = Pick<
  FiguresToDate,
  "empeePenContribnsPaidYTD" | "empeePenContribnsNotPaidYTD"
>;

/** The year to date after a payment. An item that the FPS carried once stays on it for the rest of the year. */
export function pensionYtd({
  prior = null,
  paid = 0,
  notPaid = 0,
}: {
  prior?: { figuresToDate?: PensionFigures | null } | null;
  paid?: number;
  notPaid?: number;
}): PensionYtd {
  const figures = prior?.figuresToDate;
  const paidBefore = figures?.empeePenContribnsPaidYTD ?? null;
  const notPaidBefore = figures?.empeePenContribnsNotPaidYTD ?? null;
  const paidYTD = addPounds(paidBefore, paid);
  const notPaidYTD = addPounds(notPaidBefore, notPaid);
  return {
    ...((paidYTD > 0 || paidBefore !== null) && { paidYTD }),
    ...((notPaidYTD > 0 || notPaidBefore !== null) && { notPaidYTD }),
  };
}
