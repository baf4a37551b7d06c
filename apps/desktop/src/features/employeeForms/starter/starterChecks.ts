import type { StoredDate } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, ukToday } from "@quorvex/rules/calendar/days";
import { type TaxYear, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { OpeningProblem } from "@quorvex/rules/employment/openingFields";
import { validateOpeningYtd } from "@quorvex/rules/employment/openingInput";
import { secondedProblem } from "@quorvex/rules/employment/seconded";
import { starterRuleDay } from "@quorvex/rules/employment/starterInput";
import {
  figuresProblem,
  type StarterProblem,
  type StarterSetup,
  starterSetup,
} from "@quorvex/rules/employment/starterSetup";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { dayOfInstant } from "@quorvex/rules/paye/basisMark";
import { occPensionAmountOk } from "@quorvex/rules/pensions/pensionPayee";
import type { StoredEmployee } from "../form/employeeForm.ts";
import type { T } from "../texts.ts";
import type { StarterValue } from "./starterValue.ts";

export type StarterDecision = Extract<StarterSetup, { ok: true }>;

/** What the opening figures are checked against. */
export interface OpeningHolder {
  /** Missing before the record is stored. */
  createdAt?: StoredDate;
  nicCategory?: string;
  dateStarted?: string;
  gender?: string;
}

/** Once the start was reported, it stays decided for the tax year of that payday, as it does on the server. */
export function ruleDayOf(employee: StoredEmployee): Day {
  return starterRuleDay(employee, ukToday(), () => employee.starterType?.isSended === true);
}

/** What the starter rule gives on a day, by default today. The server decides again on the first payday. */
export function starterResult(
  value: StarterValue,
  startDate: string,
  payFreq: string,
  refDate = ukToday(),
): StarterSetup | null {
  if (value.source === "" || value.source === "existing") return null;
  return starterSetup({ ...value, startDate, payFreq, refDate });
}

/** True if the starter rule only waits for an answer. Nobody has made a mistake yet. */
export function isUnanswered(problem: StarterProblem, { p45 }: StarterValue): boolean {
  if (problem === "p45BadCode") return p45.taxCode.trim() === "";
  return ["p45NoDate", "badDeclaration", "badPensionBasis", "badSeconded"].includes(problem);
}

/**
 * The tax year that an answer about earlier pay is for. In its first 30 days, older records are still asked about the last one:
 * some payments of March are only made then.
 */
export function yearOfEarlierPay({ createdAt }: OpeningHolder): TaxYear {
  const today = ukToday();
  const year = taxYearOf(today);
  const isOlder = (dayOfInstant(createdAt) ?? today) < year.start;
  return isOlder ? taxYearOf(addDays(today, -30)) : year;
}

export function openingProblem(value: StarterValue, holder: OpeningHolder): OpeningProblem | null {
  if (value.source !== "existing" || !value.opening) return null;
  const { nicCategory, dateStarted, gender } = holder;
  const context = { nicCategory, dateStarted, gender, today: ukToday() };
  const check = validateOpeningYtd(value.opening, context);
  return check.ok ? null : check;
}

export function pensionProblem({ source, pensionBasis, occPension, p45 }: StarterValue) {
  if (source !== "pension") return null;
  if (pensionBasis === "") return "badPensionBasis";
  if (!occPensionAmountOk(occPension.amount)) return "pensionAmount";
  return pensionBasis === "p45" && !normaliseTaxCode(p45.taxCode).ok ? "p45BadCode" : null;
}

export function secondedFormProblem({ source, seconded }: StarterValue) {
  return source === "seconded" && secondedProblem(seconded) !== null ? "badSeconded" : null;
}

function earlierJobProblem({ source, earlierJob }: StarterValue) {
  return source === "existing" ? figuresProblem(earlierJob) : null;
}

/** The text of the first problem with the pension, the secondment or the pay of an earlier job. */
export function answersProblemText(value: StarterValue, t: T): string | null {
  const reason = pensionProblem(value) ?? secondedFormProblem(value) ?? earlierJobProblem(value);
  return reason && t(`starterInfo.reasons.${reason}`);
}

/** The text of the first problem with the opening figures or the answers. */
export function starterProblemText(value: StarterValue, holder: OpeningHolder, t: T) {
  const opening = openingProblem(value, holder);
  return opening ? t(`starterInfo.opening.errors.${opening.reason}`) : answersProblemText(value, t);
}
