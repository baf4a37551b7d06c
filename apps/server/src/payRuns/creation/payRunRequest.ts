/** Validates the request to create a pay run, before anything is locked or read. */
import type { HoursWait } from "@quorvex/contracts/company";
import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { ratesMissingError } from "@quorvex/rules/calendar/companyTaxYear";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { quotable, textOf } from "@quorvex/rules/rti/fieldText";
import { FINAL_TEXTS } from "@quorvex/rules/rti/finalMessages";
import { normaliseFinalChoice } from "@quorvex/rules/rti/finalSubmission";
import { z } from "zod";
import { type Refused, refused } from "../../platform/requests/refused.ts";
import { hoursWaitInput } from "../../workforce/payrollHistory/hoursWaitInput.ts";
import { historyStart } from "../../workforce/payrollHistory/recentPayrolls.ts";
import { VALIDATION_FAILED } from "../../platform/requests/answers.ts";
import { clock } from "../../platform/clock.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { LONGEST_NOTES } from "../runFrame.ts";

export interface PayRunRequest {
  payDay: Day;
  /** Each entry has its own payday; all are in one tax year. */
  entries: readonly SentPayRunEntry[];
  notes?: string;
  /** Made for several employees at once. */
  multi: boolean;
  finalSubmissionChoice: FinalChoice;
  /** The discarded run that this one replaces. */
  madeAgainFrom?: string;
  hoursWait?: HoursWait;
}

/** More than a year has. */
const MOST_HOURS = 10_000;
const MOST_WEEKS = 60;

const text = z.string().nullish();
const group = z.looseObject({}).nullish();
const hours = z.number().min(-MOST_HOURS).max(MOST_HOURS);
const advice = z.object({
  about: z.string().max(100),
  salary: z.number().optional(),
  workingHours: hours.optional(),
  isTyped: z.literal(true).optional(),
});
const paidHours = z
  .object({
    start: z.string().refine(isDay),
    end: z.string().refine(isDay),
    hours,
    entered: hours.min(0).optional(),
    isTyped: z.literal(true).optional(),
  })
  .refine(({ start, end }) => start <= end);

/** Values that the user entered in a row are parsed by the calculation. */
const row = z.looseObject({
  employeeId: z.string().refine(isRecordId).toLowerCase(),
  employeeName: z.unknown().optional(),
  paymentDate: text,
  salaryDetails: group,
  additionalFields: group,
  irregularPeriod: group,
  paymentAfterLeaving: group,
  closedYearArrears: group,
  deductionDetails: group,
  calculatedValues: group,
  // These never keep anybody from being paid.
  advice: z.array(advice).nullish().catch(null),
  paidHours: z.array(paidHours).max(MOST_WEEKS).nullish().catch(null),
});

const payRun = z.object({
  employees: z.array(row).min(1),
  paymentDate: text,
  notes: z.string().max(LONGEST_NOTES).nullish(),
  multi: z.boolean().nullish(),
  finalSubmission: z.unknown().optional(),
  madeAgainFrom: z.string().refine(isRecordId).nullish(),
  hoursWait: hoursWaitInput.nullish().catch(null),
});

type Row = z.infer<typeof row>;

function tooMany(maxEmployees: number): Refused {
  const refusal = {
    code: "TOO_MANY_EMPLOYEES",
    field: "employees",
    tr: `Bir bordroda en çok ${maxEmployees} çalışan ödenebilir; kalanlar için ayrı bordro oluşturun.`,
    en: `One pay run can pay at most ${maxEmployees} employees; pay the others in another run.`,
  };
  return refused(400, refusal, { maxEmployees });
}

/** Refuses duplicate employees: both payments would continue the same year to date and ignore each other. */
function paidTwice(rows: readonly Row[]): Refused | null {
  const seen = new Set<string>();
  const again = rows.find(({ employeeId }) => seen.size === seen.add(employeeId).size);
  if (!again) return null;
  const { employeeId, employeeName } = again;
  const name = quotable(textOf(employeeName)) || employeeId;
  const refusal = {
    code: "EMPLOYEE_TWICE",
    field: "employees",
    tr: `${name} bu bordroda iki kez var; ikinci ödeme için ayrı bordro oluşturun.`,
    en: `${name} is in this pay run twice; make another run for the second payment.`,
  };
  return refused(400, refusal, { data: { employeeId } });
}

const DATE_INVALID: Refusal = {
  code: "PAYMENT_DATE_INVALID",
  field: "paymentDate",
  tr: "Ödeme tarihi YYYY-AA-GG biçiminde gerçek bir tarih olmalı.",
  en: "The payment date must be a real date written YYYY-MM-DD.",
};

/** A run is reported on one FPS, which covers one tax year. */
const OTHER_TAX_YEAR: Refusal = {
  code: "PAYMENT_DATE_OTHER_YEAR",
  field: "paymentDate",
  tr: "Bir bordronun bütün ödemeleri aynı vergi yılında olmalı (6 Nisan - 5 Nisan).",
  en: "All payments of a pay run must be in one tax year (6 April to 5 April).",
};

/** Payrolls before `historyFrom` aren't loaded, so the year to date would wrongly restart. */
function tooEarly(historyFrom: Day): Refusal {
  return {
    code: "PAYMENT_DATE_TOO_EARLY",
    field: "paymentDate",
    tr: `Ödeme tarihi ${historyFrom} gününden önce olamaz: daha eski vergi yıllarında yeni bordro oluşturulamaz.`,
    en: `The payment date cannot be before ${historyFrom}: no new payrolls can be made in earlier tax years.`,
  };
}

/** The wizard offers only paydays that pass: `paydayRange` in its `run/paydays.ts`. */
function dateProblem(paydays: readonly (Day | null)[], rates: TaxYearRates): Refused | null {
  const years = new Set(paydays.map((payday) => payday && taxYearOf(payday).startYear));
  const [startYear] = years;
  if (years.has(null) || !startYear) return refused(400, DATE_INVALID);
  if (years.size > 1) return refused(400, OTHER_TAX_YEAR);
  const { label, start } = taxYearFromStart(startYear);
  if (!Object.hasOwn(rates, label)) {
    const { data, ...refusal } = ratesMissingError(startYear);
    const texts = { cat: "data", tr: refusal.tr, en: refusal.en, data };
    return refused(422, refusal, texts);
  }
  const historyFrom = historyStart(clock.today());
  return start < historyFrom ? refused(400, tooEarly(historyFrom)) : null;
}

const FINAL_CHOICE_INVALID: Refusal = {
  code: "FPS_FINAL_CHOICE_INVALID",
  field: "finalSubmission",
  ...FINAL_TEXTS.FPS_FINAL_CHOICE_INVALID,
};

export function readPayRunRequest(body: unknown, rates: TaxYearRates): PayRunRequest | Refused {
  const { MAX_MULTI_EMPLOYEES: maxEmployees } = settings();
  const { employees: sent } = answersIn(body);
  if (Array.isArray(sent) && sent.length > maxEmployees) return tooMany(maxEmployees);
  const read = payRun.safeParse(body);
  if (!read.success) {
    const fields = [...new Set(read.error.issues.map(({ path }) => String(path[0] ?? "body")))];
    return refused(400, VALIDATION_FAILED, { fields });
  }
  const { employees, notes, multi, finalSubmission, madeAgainFrom } = read.data;
  const finalSubmissionChoice = normaliseFinalChoice(finalSubmission);
  if (finalSubmissionChoice === null) return refused(400, FINAL_CHOICE_INVALID);
  const twice = paidTwice(employees);
  if (twice) return twice;

  const paydays = employees.map(({ paymentDate }) => toYmd(paymentDate || read.data.paymentDate));
  const payDay = toYmd(read.data.paymentDate || employees[0]?.paymentDate);
  const problem = dateProblem([payDay, ...paydays], rates);
  if (problem || payDay === null) return problem ?? refused(400, DATE_INVALID);
  return {
    payDay,
    entries: employees.map((entry, index) => ({ ...entry, paymentDate: paydays[index] ?? payDay })),
    ...(notes && { notes }),
    multi: multi === true,
    finalSubmissionChoice,
    ...(madeAgainFrom && { madeAgainFrom }),
    ...(read.data.hoursWait && { hoursWait: read.data.hoursWait }),
  };
}
