/** Maps each refusal of a payment to the HTTP status and the messages of the pay run's response. */
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { BenefitProblem } from "../../benefits/benefitsForPayroll.ts";
import type { BikProblem } from "../../benefits/bikChecks.ts";
import { benefitRefusal, bikRefusal } from "../../benefits/paymentRefusals.ts";
import { type MissingForPay, missingForPayRefusal } from "../../employment/missingForPay.ts";
import { openingLetterConflictRefusal } from "../../employment/openingPrior.ts";
import { type HolidayRefusalCode, holidayRefusal } from "../../holiday/holidayRefusals.ts";
import { type AggregationRefusalCode, aggregationRefusal } from "../../ni/aggregationRefusals.ts";
import { directorYtdRefusal } from "../../ni/directorPayroll.ts";
import { directorMethodRefusal } from "../../ni/directorPeriod.ts";
import { lettersOverMaxRefusal } from "../../ni/letterBlocks.ts";
import { type PensionErrorCode, pensionError } from "../../pensions/pensionErrors.ts";
import { reliefMethodRequiredRefusal } from "../../pensions/pensionRelief.ts";
import { naming } from "../../rti/fieldText.ts";
import { type LeaveRefusalCode, leaveRefusal } from "../../statutory/leaveRefusals.ts";
import {
  ADJ_MESSAGES,
  type AdjustmentCode,
  payTooSmallRefusal,
} from "../adjustments/adjustmentInput.ts";
import { ARREARS_REFUSALS, type ArrearsErrorCode } from "../arrearsRefusals.ts";
import { type BreakdownProblem, hourLinesRefusal } from "../../hours/hourLinesCheck.ts";
import { irregularPeriodRefusal } from "../irregularPeriodRefusal.ts";
import { periodsCoveredRefusal } from "../payment/coveredPeriods.ts";
import { EXTRA_PAYMENT_TEXTS, type ExtraPaymentProblem } from "../payment/extraPayment.ts";
import type { CalcRefusalCode } from "../payment/refused.ts";
import { loanPlanRefusals } from "../payment/loanRepayments.ts";
import { recordRefusals } from "../payment/recordRules.ts";
import {
  loanNotWholePoundsRefusal,
  type SalaryPartProblem,
  salaryPartRefusal,
  salaryValueRefusal,
} from "../salaryInputs.ts";

export interface CalcRefusalFamily {
  /** Each code with its HTTP status. */
  codes: Readonly<Record<string, number>>;
  refusalOf: RefusalOf;
  /** Extra response fields, in addition to the messages and the reason. */
  extrasOf?: (error: CalculationError) => object;
  /** If true, `reason` is also a top-level field of the response, not only part of its details. */
  tellsReason?: boolean;
  /** If true, the Turkish and English messages are sent in separate fields. */
  isApart?: boolean;
}

const historyRefusal: Refusal = {
  code: "PAYROLL_HISTORY_UNAVAILABLE",
  tr: "bordro geçmişi okunamadı; tekrar deneyin.",
  en: "the payroll history could not be read; try again.",
};

type RefusalOf = (error: CalculationError, employeeName: string) => Refusal;

const leaveRule: RefusalOf = ({ code, reason }) =>
  leaveRefusal((reason ?? code) as LeaveRefusalCode);

const RECORD_RULES = {
  DIRECTOR_NIC_METHOD_REQUIRED: () => directorMethodRefusal,
  PENSION_RELIEF_METHOD_REQUIRED: () => reliefMethodRequiredRefusal,
  HOURS_BAND_REQUIRED: () => recordRefusals.HOURS_BAND_REQUIRED,
  WORKPLACE_POSTCODE_REQUIRED: () => recordRefusals.WORKPLACE_POSTCODE_REQUIRED,
  STUDENT_LOAN_PLAN_INVALID: () => loanPlanRefusals.STUDENT_LOAN_PLAN_INVALID,
  STUDENT_LOAN_PLAN_NOT_IN_YEAR: () => loanPlanRefusals.STUDENT_LOAN_PLAN_NOT_IN_YEAR,
  DIRECTOR_YTD_UNKNOWN: () => directorYtdRefusal,
  NI_LETTERS_OVER_MAX: () => lettersOverMaxRefusal,
  OPENING_LETTER_CONFLICT: () => openingLetterConflictRefusal,
  SPBP_NI_DETAILS_REQUIRED: leaveRule,
  STATUTORY_AWE_PENDING: leaveRule,
  STATUTORY_NO_RATE: leaveRule,
  PAYROLL_HISTORY_UNAVAILABLE: () => historyRefusal,
} satisfies Readonly<Record<string, RefusalOf>>;

function codesOf<Code extends string>(texts: Readonly<Record<Code, unknown>>): Code[] {
  return Object.keys(texts) as Code[];
}

function statuses<Code extends string>(
  codes: readonly Code[],
  status: number,
): Record<Code, number> {
  return Object.fromEntries(codes.map((code) => [code, status])) as Record<Code, number>;
}

function salaryRefusal({ field, code, reason }: CalculationError): Refusal {
  if (code === "LOAN_NOT_WHOLE_POUNDS") return loanNotWholePoundsRefusal(field);
  return code === "SALARY_PART_INVALID"
    ? salaryPartRefusal(field, reason as SalaryPartProblem)
    : salaryValueRefusal(field);
}

const FAMILIES = [
  {
    codes: { PENSION_PAYEE_ITEM_NOT_ALLOWED: 409 },
    refusalOf: ({ field }) => pensionError("PENSION_PAYEE_ITEM_NOT_ALLOWED", field),
    extrasOf: ({ field }) => ({ detail: field }),
    isApart: true,
  },
  {
    codes: { SALARY_VALUE_INVALID: 400, SALARY_PART_INVALID: 400, LOAN_NOT_WHOLE_POUNDS: 422 },
    refusalOf: salaryRefusal,
    extrasOf: ({ field }) => ({ field }),
    tellsReason: true,
    isApart: true,
  },
  {
    codes: statuses(
      [
        "AGG_IRREGULAR",
        "AGG_PERIODS_COVERED",
        "AGG_OTHER_MULTI_PERIOD",
        "AGG_NO_BASIS",
        "AGG_OTHER_OPEN_RUN",
        "AGG_LETTER_ORDER",
        "AGG_SUPPLEMENTARY_PERIOD",
        "AGG_DIRECTOR_AL",
        "AGG_LINKED_DIRECTOR_METHOD",
        "AGG_OPENING_YTD",
        "AGG_DIRECTOR_LETTERS",
      ] satisfies AggregationRefusalCode[],
      409,
    ),
    refusalOf: ({ code, reason }, name) =>
      naming(name, aggregationRefusal(code as AggregationRefusalCode, reason)),
  },
  {
    codes: { HOUR_LINES_INVALID: 422 },
    refusalOf: ({ reason }) => hourLinesRefusal(reason as BreakdownProblem),
    tellsReason: true,
  },
  {
    codes: statuses(
      [
        "HOLIDAY_INVALID",
        "HOLIDAY_DATES",
        "HOLIDAY_NUMBERS",
        "HOLIDAY_EMPTY",
        "HOURS_BY_WEEK_INVALID",
        "HOURS_BY_WEEK_WEEKS",
        "HOURS_BY_WEEK_SUM",
      ] satisfies HolidayRefusalCode[],
      422,
    ),
    refusalOf: ({ code }, name) => naming(name, holidayRefusal(code as HolidayRefusalCode)),
    extrasOf: ({ field }) => ({ field }),
  },
  {
    codes: statuses(codesOf(ADJ_MESSAGES), 400),
    refusalOf: ({ code, nic = 0, shortfall }) =>
      shortfall === undefined
        ? ADJ_MESSAGES[code as AdjustmentCode]
        : payTooSmallRefusal(nic, shortfall),
  },
  {
    codes: { ...statuses(codesOf(RECORD_RULES), 409), PAYROLL_HISTORY_UNAVAILABLE: 503 },
    refusalOf: (error, name) =>
      naming(name, RECORD_RULES[error.code as keyof typeof RECORD_RULES](error, name)),
    tellsReason: true,
  },
  {
    codes: statuses(
      [
        "TCP_DUPLICATE_TYPE",
        "FLEX_DUPLICATE",
        "PENSION_PAYEE_REQUIRED",
        "FLEX_TYPE_NOT_IN_YEAR",
      ] satisfies PensionErrorCode[],
      409,
    ),
    refusalOf: ({ code }) => pensionError(code as PensionErrorCode),
    isApart: true,
  },
  {
    codes: statuses(["PAY_FREQUENCY_MISSING", "TAX_CODE_REQUIRED"] satisfies MissingForPay[], 409),
    refusalOf: ({ code }, name) => missingForPayRefusal(code as MissingForPay, name),
    isApart: true,
  },
  {
    codes: { IRREGULAR_PERIOD_INVALID: 422 },
    refusalOf: ({ reason }, name) => irregularPeriodRefusal(name, reason),
    tellsReason: true,
  },
  {
    codes: { ...statuses(codesOf(ARREARS_REFUSALS), 409), ARREARS_BAD_AMOUNT: 400 },
    refusalOf: ({ code }, name) => naming(name, ARREARS_REFUSALS[code as ArrearsErrorCode]),
    tellsReason: true,
  },
  {
    codes: statuses(
      [
        "BIK_CAR_INCOMPLETE",
        "BIK_CAR_UNSUPPORTED",
        "BIK_CARS_TOO_MANY",
        "BIK_VAN_INCOMPLETE",
      ] satisfies BikProblem["error"][],
      409,
    ),
    refusalOf: ({ code, reason, car = "", count }, name) =>
      bikRefusal(name, { error: code, reason, car, count } as BikProblem),
    extrasOf: ({ car = "", count }) => ({ car, ...(count !== undefined && { count }) }),
    tellsReason: true,
  },
  {
    codes: statuses(["BENEFIT_RECORD_INVALID"] satisfies BenefitProblem["error"][], 409),
    refusalOf: ({ code, id = "", category = "", reason = "", recordField: field }, name) =>
      benefitRefusal(name, { error: code, id, category, reason, field } as BenefitProblem),
    extrasOf: ({ id, category }) => ({ benefit: { id, category } }),
    tellsReason: true,
  },
  {
    codes: statuses(codesOf(EXTRA_PAYMENT_TEXTS), 409),
    refusalOf: ({ code = "" }, name) =>
      naming(name, { code, ...EXTRA_PAYMENT_TEXTS[code as ExtraPaymentProblem] }),
  },
  {
    codes: { INVALID_PERIODS_COVERED: 422 },
    refusalOf: (_error, name) => naming(name, periodsCoveredRefusal),
  },
] as const satisfies readonly CalcRefusalFamily[];

/** In priority order: if several rules refuse a payment, the first matching family is reported. */
export const CALC_REFUSALS: readonly CalcRefusalFamily[] = FAMILIES;

type KeyOf<Table> = Table extends unknown ? keyof Table : never;
type Answered = KeyOf<(typeof FAMILIES)[number]["codes"]>;

/**
 * Every refusal code that takes priority over `CALC_MISMATCH`, with its HTTP status. If a code is "missing" here, no family
 * above has its text, and the clerk would read that the figures differ.
 */
export const CALC_REFUSAL_CODES: Readonly<Record<CalcRefusalCode, number>> = Object.freeze(
  Object.assign({}, ...CALC_REFUSALS.map(({ codes }) => codes)) as Record<Answered, number>,
);
