/**
 * The data problems of an employee's record that would stop a pay run, spoil its FPS or deserve a
 * second look. The check blocks nothing: it shows early what the server would refuse later.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import { toYmd } from "../calendar/days.ts";
import { addYearsMonths } from "../calendar/monthSteps.ts";
import { IRREGULAR, normaliseFreq } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { minimumAbove } from "../hours/minimumWage.ts";
import { directorForPayment } from "../ni/directorPeriod.ts";
import {
  ageOn,
  LETTER_FROM_AGE,
  LETTER_FROM_START,
  niLetterOf,
  niLiableOn,
  reachedStatePensionAge,
} from "../ni/niLetters.ts";
import { numberIn } from "../money/typedAmounts.ts";
import {
  NON_STANDARD_CODES,
  normaliseTaxCode,
  regimeLetter,
  regionOfCode,
} from "../paye/taxCode.ts";
import { mustBeEnrolled } from "../pensions/enrolmentDuty.ts";
import { rateValue } from "../pensions/pensionRates.ts";
import { reliefMethodFor } from "../pensions/pensionRelief.ts";
import { addressMessage, addressProblemFor, employeeAddressLines } from "../rti/address.ts";
import { textOf, withoutSpaces } from "../rti/fieldText.ts";
import { hoursBandFor } from "../rti/hoursBand.ts";
import { isValidNino, normaliseNino } from "../rti/nino.ts";
import { needsWorkplacePostcode } from "../rti/postcode.ts";
import { rtiName } from "../rti/rtiText.ts";
import { niCategories } from "../taxYear/niCategories.ts";
import { HEALTH_ISSUES, type HealthCode, type IssueKind, NO_HOURLY_RATE } from "./healthIssues.ts";
import { starterFpsValues } from "./newStarter.ts";

export interface HealthIssue extends IssueKind {
  code: HealthCode;
}

export interface HealthCompany {
  pensionScheme?: { reliefMethod?: unknown } | null;
  companyFullAddress?: string;
  companyPostcode?: string;
}

type RunFacts =
  | "pensionReliefEffective"
  | "hoursBandEffective"
  | "workplacePostcodeNeeded"
  | "recentPayrolls";

/** A stored record, a pay-run row (whose own fields take precedence), or a form's values. */
export type HealthSubject = Partial<
  Omit<Employee, "companyId" | "benefits" | "companyVans"> & Pick<PayrollCreateRow, RunFacts>
> & {
  company?: HealthCompany | null;
  /** In pounds, what the payment that is being made comes to. */
  grossNow?: number | undefined;
};

export interface HealthContext {
  company?: HealthCompany | null;
  /** In a pay run, its payday. */
  today: Day;
  /** A day on which the hours of now were worked, if that isn't `today`: the minimum wage goes by it. */
  workedOn?: Day;
  /** Of every known year. Without them, no hourly rate is checked. */
  minimumWages?: readonly MinimumWageConfig[];
}

type Check = (employee: HealthSubject, context: HealthContext) => (HealthIssue | false)[];

function issue(code: HealthCode, applies: boolean): HealthIssue | false {
  return applies && { code, ...HEALTH_ISSUES[code] };
}

/** `fill` replaces the placeholders of the issue's texts. */
function filled(code: HealthCode, fill: (text: string, locale: string) => string): HealthIssue {
  const kind = HEALTH_ISSUES[code];
  return { ...kind, code, en: fill(kind.en, "en-GB"), tr: fill(kind.tr, "tr-TR") };
}

function isEmpty(value: unknown): boolean {
  return !(value instanceof Date) && textOf(value).trim() === "";
}

/** The FPS has Latin letters only, so a name in another alphabet would be empty there. */
function otherAlphabetIssue(employee: HealthSubject): HealthIssue | false {
  const names = ["firstName", "lastName"] as const;
  const field = names.find((name) => !isEmpty(employee[name]) && rtiName(employee[name]) === "");
  return (
    field !== undefined && { ...HEALTH_ISSUES["name-not-latin"], code: "name-not-latin", field }
  );
}

const LONGEST_NAME = 35;

function longNameIssue(employee: HealthSubject): HealthIssue | false {
  const names = ["firstName", "middleName", "lastName"] as const;
  const field = names.find((name) => rtiName(employee[name]).length > LONGEST_NAME);
  return field !== undefined && { ...HEALTH_ISSUES["name-too-long"], code: "name-too-long", field };
}

const identityIssues: Check = (employee) => {
  const nino = normaliseNino(employee.nicNumber);
  const needsBirthDate = employee.paymentToANonIndividual !== true;
  return [
    issue("first-name-missing", isEmpty(employee.firstName)),
    issue("last-name-missing", isEmpty(employee.lastName)),
    otherAlphabetIssue(employee),
    longNameIssue(employee),
    issue("dob-missing", needsBirthDate && isEmpty(employee.dateOfBirth)),
    issue("gender-invalid", employee.gender !== "male" && employee.gender !== "female"),
    issue("nino-invalid", nino !== "" && !isValidNino(nino)),
  ];
};

function addressKey(address: unknown, postcode: unknown): string | null {
  const [street] = textOf(address).split(/[,\n]/u);
  if (isEmpty(street) || isEmpty(postcode)) return null;
  return withoutSpaces(`${street}|${textOf(postcode)}`).toUpperCase();
}

const addressIssues: Check = (employee, { company }) => {
  const hasNino = normaliseNino(employee.nicNumber) !== "";
  const starting = starterFpsValues(employee) !== null && employee.starterType?.isSended !== true;
  const problem = addressProblemFor(employee, { hasNino, starting });
  if (problem) {
    const [tr, en] = addressMessage(problem.code, problem.params).split(" / ");
    const general = HEALTH_ISSUES["address-invalid"];
    const texts = { en: `${general.en} ${en}.`, tr: `${general.tr} ${tr}.` };
    return [{ ...general, ...texts, code: "address-invalid", field: problem.field }];
  }
  const { lines } = employeeAddressLines(employee.fullAddress, employee.city);
  const home = addressKey(employee.fullAddress, employee.postcode);
  const office = addressKey(company?.companyFullAddress, company?.companyPostcode);
  return [
    issue("address-one-line", lines.length === 1),
    issue("address-is-company", home !== null && home === office),
  ];
};

const taxIssues: Check = (employee) => {
  const code = normaliseTaxCode(employee.taxCode);
  // An inactive employee can only get a payment after leaving, which has a code of its own.
  const needsCode = !code.ok && employee.status !== "inactive";
  const hasRegion = code.ok && code.code !== "NT" && !isEmpty(employee.taxRegime?.country);
  const region = { S: "scotland", C: "wales", none: "england" }[
    regimeLetter(employee.taxRegime) ?? "none"
  ];
  // Starter statement C: another job uses the allowance, so BR stays right.
  const isSecondJob = code.ok && code.fpsCode === "BR" && employee.starterType?.letter === "C";
  // A pay run asks once: many people have such a code for years.
  const lastPaid = normaliseTaxCode(employee.recentPayrolls?.at(-1)?.taxCode);
  const isKnown = isSecondJob || (lastPaid.ok && code.ok && lastPaid.code === code.code);
  const unusual = code.ok && !isKnown && NON_STANDARD_CODES.has(code.code) ? code.code : undefined;
  // No allowance is so high: a digit was typed twice.
  const isTooHigh = code.ok && !isKnown && /^[SC]?\d{5}/u.test(code.code);
  return [
    issue("pay-frequency-missing", normaliseFreq(employee.payrollType) === null),
    issue("tax-code-missing", needsCode),
    issue("tax-region-mismatch", hasRegion && regionOfCode(employee.taxCode) !== region),
    issue("tax-code-no-tax", unusual === "NT" || isTooHigh),
    issue("tax-code-non-standard", unusual !== undefined && unusual !== "NT"),
  ];
};

/** The letter that spares the employer NICs for somebody so young. H is only for apprentices. */
function youngLetter({ dateOfBirth, apprenticeStart }: HealthSubject, held: string, today: Day) {
  const age = ageOn(dateOfBirth, today);
  const found = [...LETTER_FROM_AGE].find(
    ([letter, { age: end, next }]) =>
      next === held && age !== null && age < end && (letter !== "H" || !isEmpty(apprenticeStart)),
  );
  return found?.[0];
}

/** A letter for the first months of a job, after them. */
function letterOverIssue(letter: string, { status, dateStarted }: HealthSubject, today: Day) {
  const limit = LETTER_FROM_START.get(letter);
  const started = toYmd(dateStarted);
  const isOver = limit && started && addYearsMonths(started, 0, limit.months) <= today;
  if (!isOver || status === "inactive") return false;
  return filled("ni-letter-over", (text) =>
    text
      .replace("{letter}", letter)
      .replace("{months}", String(limit.months))
      .replace("{next}", limit.next),
  );
}

/** Whether a director may have been appointed in this tax year. */
function needsAppointment({ status, dateStarted, director }: HealthSubject, today: Day): boolean {
  const started = toYmd(dateStarted);
  const startedThisYear = started !== null && started >= taxYearOf(today).start;
  return status !== "inactive" && startedThisYear && isEmpty(director?.appointedOn);
}

const niIssues: Check = (employee, { today }) => {
  const letter = niLetterOf(textOf(employee.nicCategory));
  const isLiable = employee.niLiable !== false && employee.pensionPayee !== true;
  const paysNics = isLiable && niCategories[letter]?.employee.PTtoUEL !== 0;
  const isPensioner = reachedStatePensionAge(employee.dateOfBirth, today);
  const young =
    isLiable && niLiableOn({ ...employee, payDate: today })
      ? youngLetter(employee, letter, today)
      : undefined;
  const needsPostcode = employee.workplacePostcodeNeeded ?? needsWorkplacePostcode([letter]);
  const director = directorForPayment(employee, today);
  const hasMethod = employee.director?.code === "AN" || employee.director?.code === "AL";
  return [
    issue("ni-letter-state-pension", paysNics && isPensioner),
    issue(
      "ni-letter-too-early",
      isLiable && !paysNics && !isPensioner && ageOn(employee.dateOfBirth, today) !== null,
    ),
    (young === "M" || young === "Z") &&
      filled("ni-letter-under-21", (text) => text.replace("{letter}", young)),
    issue("ni-letter-apprentice", young === "H"),
    isLiable && letterOverIssue(letter, employee, today),
    issue("workplace-postcode-missing", needsPostcode && isEmpty(employee.workplacePostcode)),
    issue("director-method-missing", director !== null && !hasMethod),
    issue("director-appointment-missing", hasMethod && needsAppointment(employee, today)),
  ];
};

function isZeroRate(rate: unknown): boolean {
  const read = rateValue(rate);
  return read.given && !read.invalid && read.value === 0;
}

const pensionIssues: Check = (employee, { company, today }) => {
  if (!employee.workplacePension) {
    const { status, leavingDetails, occupationalPension } = employee;
    const isOpen = status !== "inactive" && !leavingDetails?.status && !occupationalPension?.status;
    return [issue("pension-undecided", isOpen && mustBeEnrolled(employee, today))];
  }
  if (employee.workplacePension !== "opt-in") return [];
  const { pensionReliefEffective: relief = reliefMethodFor(employee, company) } = employee;
  return [
    issue("pension-rate-zero", [employee.employeeRate, employee.employerRate].every(isZeroRate)),
    issue("pension-relief-missing", !relief),
  ];
};

/** Only "hourly" is paid by the hour: a rate without that pay type pays nothing. */
function payIssue(employee: HealthSubject): HealthIssue | false {
  const { status, salaryType, fixedSalary, hourlyPrice, payrollType } = employee;
  const hasRate = numberIn(hourlyPrice) > 0;
  const isHourly = salaryType === "hourly";
  const isPaid = isHourly ? hasRate : numberIn(fixedSalary) > 0;
  // Casual work has no usual pay: each payment's is entered.
  const isCasual = IRREGULAR.includes(normaliseFreq(payrollType) ?? "M1") && !isHourly && !hasRate;
  if (isPaid || isCasual || status === "inactive") return false;
  const missing = { ...HEALTH_ISSUES["pay-missing"], code: "pay-missing" } as const;
  return isHourly
    ? { ...missing, ...NO_HOURLY_RATE, field: "hourlyPrice" }
    : { ...missing, field: hasRate ? "salaryType" : "fixedSalary" };
}

const LONG_DATE = { dateStyle: "long", timeZone: "UTC" } as const;

function lowRateIssue(
  employee: HealthSubject,
  { minimumWages = [], today, workedOn = today }: HealthContext,
): HealthIssue | false {
  const minimum = employee.status !== "inactive" && minimumAbove(employee, minimumWages, workedOn);
  if (!minimum) return false;
  return filled("below-minimum-wage", (text, locale) =>
    text
      .replace("{rate}", `£${minimum.rate.toFixed(2)}`)
      .replace("{since}", new Date(minimum.since).toLocaleDateString(locale, LONG_DATE)),
  );
}

const termsIssues: Check = (employee, context) => {
  const { hoursBandEffective: band = hoursBandFor(employee) } = employee;
  const { source, letter } = employee.starterType ?? {};
  return [
    payIssue(employee),
    lowRateIssue(employee, context),
    issue("hours-band-missing", band === null),
    issue("loan-plan-missing", employee.studentLoan === "yes" && isEmpty(employee.studentLoanPlan)),
    issue(letter ? "starter-source-open" : "starter-source-missing", !source),
  ];
};

const CHECKS = [identityIssues, addressIssues, taxIssues, niIssues, pensionIssues, termsIssues];

/** Empty for a sound record. Accepts incomplete and old records. */
export function checkEmployeeHealth(
  employee: HealthSubject,
  { company, ...rest }: HealthContext,
): HealthIssue[] {
  const context = { ...rest, company: company ?? employee.company };
  return CHECKS.flatMap((check) => check(employee, context)).filter((found) => found !== false);
}

const SEVERITY_RANK: Readonly<Record<string, number>> = { error: 0, warning: 1, info: 2 };

/** Errors, warnings, notes, then anything else. Stable. */
export function sortBySeverity<Issue extends { severity: string }>(
  issues: readonly Issue[],
): Issue[] {
  const rank = ({ severity }: Issue) => SEVERITY_RANK[severity] ?? 3;
  return issues.toSorted((a, b) => rank(a) - rank(b));
}

/** The dialog that fixes an issue. */
export type EditTarget = "employee" | "director" | "company";

export function editTargetOf({ code, field }: Partial<HealthIssue>): EditTarget | null {
  if (code === "director-method-missing" || code === "director-appointment-missing") {
    return "director";
  }
  if (code === "pension-relief-missing") return "company";
  return field === undefined ? null : "employee";
}

/** The edit wizard can't save while any of these issues is present. */
export const SAVE_BLOCKING: ReadonlySet<HealthCode> = new Set([
  "first-name-missing",
  "last-name-missing",
  "gender-invalid",
  "dob-missing",
  "nino-invalid",
] as const);
