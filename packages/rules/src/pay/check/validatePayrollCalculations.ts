/**
 * Checks a pay-run row: recalculates the payment and compares each of the desktop's figures with the result.
 */
import type { PeriodCoverage } from "@quorvex/contracts/payment";
import type {
  CalculatedPayment,
  CalculationError,
  DeductionFigures,
  PaymentValues,
} from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { settledDays } from "../../statutory/settledSickDays.ts";
import { PERIOD_FIELDS } from "../../statutory/leaveTypes.ts";
import { calculatePayment } from "../calculatePayment.ts";
import { compareMoney } from "../compareMoney.ts";
import { refused } from "../payment/refused.ts";
import { isWholePounds } from "../salaryInputs.ts";

export interface PayrollCheck {
  isValid: boolean;
  errors: readonly CalculationError[];
  /** The periods that the payment may cover. Set if the requested coverage isn't allowed. */
  coverage?: PeriodCoverage;
  /** The server's result, which is the one that gets stored. */
  payment?: CalculatedPayment;
  /** The exception, if the calculation threw. For the log only; never sent to a client. */
  thrown?: unknown;
}

/** The result for a row whose payroll history can't be read. Nothing is calculated from a partial history. */
export const HISTORY_UNAVAILABLE: PayrollCheck = {
  isValid: false,
  errors: refused("recentPayrolls", "PAYROLL_HISTORY_UNAVAILABLE"),
};

const DEDUCTIONS = [
  "incomeTax",
  "nino",
  "pension",
  "studentLoan",
  "pgLoan",
] as const satisfies readonly (keyof DeductionFigures)[];

const PAYMENT_ITEMS = [
  "itemsSubjectToClass1NIC",
  "nonTaxOrNICPmt",
  "dednsFromNetPay",
  "payAfterStatDedns",
] as const satisfies readonly (keyof PaymentValues)[];

const BENEFIT_TOTALS = [
  "benefitsTotalForTaxAndNIC",
  "benefitsTotalForNetSalary",
  "benefitsTotalForClass1NIC",
] as const;

type Comparison = [field: string, frontend: unknown, backend: number];

/** In the order in which mismatches are reported. */
function comparisons(sent: SentPayRunEntry, { figures, payroll }: CalculatedPayment): Comparison[] {
  const { deductionDetails, calculatedValues: values } = figures;
  const deductions = sent.deductionDetails ?? {};
  const sentValues = sent.calculatedValues ?? {};
  const valueOf = (field: keyof PaymentValues): Comparison => [
    field,
    sentValues[field],
    values[field],
  ];
  const { arrearsTax } = deductionDetails;
  const hasArrears = arrearsTax !== undefined || deductions.arrearsTax !== undefined;
  return [
    ...DEDUCTIONS.map((field): Comparison => [field, deductions[field], deductionDetails[field]]),
    ...(hasArrears
      ? [["arrearsTax", deductions.arrearsTax, arrearsTax ?? 0] satisfies Comparison]
      : []),
    valueOf("employerNIC"),
    valueOf("netSalary"),
    ["ssp", sentValues.sspPeriod, values.sspPeriod],
    valueOf("grossSalary"),
    // Older desktops omit statutory payments that are zero.
    ...PERIOD_FIELDS.map((field): Comparison => {
      const frontend = sentValues[field];
      return [field, frontend === undefined ? 0 : frontend, values[field]];
    }),
    ...(payroll.payment.bik ? [valueOf("bikMedicalPeriod")] : []),
    ...PAYMENT_ITEMS.map(valueOf),
    ...BENEFIT_TOTALS.map((field): Comparison => [field, sent[field], figures[field]]),
  ];
}

function differenceOf([field, frontend, backend]: Comparison): CalculationError[] {
  const compared = compareMoney(frontend, backend);
  if (compared.ok) return [];
  const { ok: _, ...why } = compared;
  return [{ field, frontend, backend, ...why }];
}

function loansNotWhole({ deductionDetails }: SentPayRunEntry): CalculationError[] {
  return (["studentLoan", "pgLoan"] as const).flatMap((field) => {
    const amount = deductionDetails?.[field];
    const isNumber = typeof amount === "number" && Number.isFinite(amount);
    return isNumber && !isWholePounds(amount) ? refused(field, "LOAN_NOT_WHOLE_POUNDS") : [];
  });
}

function check(facts: PayrollCreateRow, sent: SentPayRunEntry, rates: TaxYearRates): PayrollCheck {
  const result = calculatePayment(facts, sent, rates);
  const loanErrors = loansNotWhole(sent);
  if (!result.ok) {
    const { coverage } = result;
    const errors = [...result.errors, ...loanErrors];
    return { isValid: false, errors, ...(coverage && { coverage }) };
  }
  const errors = [...loanErrors, ...comparisons(sent, result).flatMap(differenceOf)];
  return { isValid: errors.length === 0, errors, payment: result };
}

/** Without these, a payment leaves sick days of earlier periods alone. */
function withoutSickHistory(facts: PayrollCreateRow): PayrollCreateRow {
  const recentPayrolls = facts.recentPayrolls.map((payroll) => ({
    ...payroll,
    sickDays: undefined,
    olderSickPay: undefined,
  }));
  return { ...facts, recentPayrolls };
}

/** True if the payment pays a sick day a second time, as two payments in one week may. */
function paysSettledDay({ recentPayrolls }: PayrollCreateRow, { payment }: PayrollCheck): boolean {
  const { settled } = settledDays(recentPayrolls);
  return payment?.payroll.payment.sickPay?.paidDays.some((day) => settled.has(day)) ?? false;
}

/** The facts as older desktops read them. */
function olderFacts(facts: PayrollCreateRow): PayrollCreateRow[] {
  const { noEarlierPayIn, ...onMonth1 } = facts;
  const readings = noEarlierPayIn ? [facts, onMonth1] : [facts];
  const isSick = Boolean(facts.statutorySickPay?.absences?.length);
  if (isSick) readings.push(...readings.map(withoutSickHistory));
  const byOlderRules = ([69, 67, 66] as const).flatMap((rulesOf) =>
    readings.map((reading) => ({ ...reading, rulesOf })),
  );
  return [...readings.slice(1), ...byOlderRules];
}

/**
 * Accepts a payment as an older desktop has shown it. A later payment, made by a newer desktop, settles the rest:
 * - desktops that don't know `sickDays` leave sick days of earlier periods unpaid, and the days stay open;
 * - those that don't know `noEarlierPayIn` tax it on the Week1/Month1 basis;
 * - those of revisions 66, 67 and 69 have other rules where the calculation asks for `rulesOf`.
 */
function checkForAnyDesktop(
  facts: PayrollCreateRow,
  sent: SentPayRunEntry,
  rates: TaxYearRates,
): PayrollCheck {
  const found = check(facts, sent, rates);
  if (found.isValid) return found;
  for (const reading of olderFacts(facts)) {
    const older = check(reading, sent, rates);
    if (older.isValid && !paysSettledDay(facts, older)) return older;
  }
  return found;
}

/** Never throws: an exception in the calculation is returned as a failed check. */
export function validatePayrollCalculations(
  facts: PayrollCreateRow,
  sent: SentPayRunEntry,
  rates: TaxYearRates,
): PayrollCheck {
  try {
    return checkForAnyDesktop(facts, sent, rates);
  } catch (thrown) {
    const why = thrown instanceof Error ? thrown.message : String(thrown);
    const message = `Hesaplama doğrulaması sırasında hata oluştu: ${why}`;
    return { isValid: false, errors: [{ field: "calculation_error", message }], thrown };
  }
}
