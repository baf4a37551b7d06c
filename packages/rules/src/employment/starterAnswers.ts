/** The starter answers of a request in the form in which the record keeps them. */
import type { Employee, PreviousEmployment, StarterRecord } from "@quorvex/contracts/employee";
import { toYmd } from "../calendar/days.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { toPenny } from "../money/pounds.ts";
import { poundsTyped } from "../money/typedAmounts.ts";
import { isoDateInput } from "../rti/dateInput.ts";
import { textOf } from "../rti/fieldText.ts";
import { secondedValue } from "./seconded.ts";
import { declarationOf, PENSION_BASES, STARTER_SOURCES } from "./starterSetup.ts";
import { type Answers, answersIn, isYes } from "./typedAnswers.ts";

/** `isSended` isn't among them: only an FPS that HMRC accepted sets it. */
export type AnsweredStarter = Omit<StarterRecord, "isSended">;

/** Fields of an employee's record, stored or as a request brings them. */
export type EmployeeAnswers = Answers & Partial<Record<keyof Employee, unknown>>;

export function isBlank(value: unknown): boolean {
  return value === undefined || value === null || value === "";
}

function typedAmount(value: unknown): number | null {
  const pounds = poundsTyped(value);
  return isBlank(value) || !Number.isFinite(pounds) ? null : toPenny(pounds);
}

export function previousEmploymentOf(p45: Answers): PreviousEmployment {
  return {
    leavingDate: isoDateInput(p45["leavingDate"]),
    taxCode: textOf(p45["taxCode"]).trim(),
    week1Month1: isYes(p45["week1Month1"]),
    payToDate: typedAmount(p45["payToDate"]),
    taxToDate: typedAmount(p45["taxToDate"]),
    studentLoanContinue: isYes(p45["studentLoanContinue"]),
  };
}

/** Drops the answers that don't belong to the selected source. */
export function starterTypeOf(starter: Answers): AnsweredStarter {
  const source = STARTER_SOURCES.find((known) => known === starter["source"]);
  const declaration = source === "checklist" ? declarationOf(starter["declaration"]) : null;
  const isPension = source === "pension";
  return {
    source,
    declaration: declaration ?? "",
    letter: "",
    pensionBasis: PENSION_BASES.find((basis) => isPension && basis === starter["pensionBasis"]),
    seconded: source === "seconded" ? secondedValue(starter["seconded"]) : undefined,
  };
}

/** Serialises every input of the starter decision, for comparison. */
function decisive(employee: EmployeeAnswers): string {
  const { source, declaration, pensionBasis, seconded } = starterTypeOf(
    answersIn(employee.starterType),
  );
  return JSON.stringify([
    { source, declaration, pensionBasis, stay: seconded?.stay, eea: seconded?.eea },
    previousEmploymentOf(answersIn(employee.previousEmployment)),
    toYmd(employee.dateStarted),
    normaliseFreq(employee.payrollType),
  ]);
}

/** True if no input of the starter decision has changed. */
export function sameStarterAnswers(a: EmployeeAnswers, b: EmployeeAnswers): boolean {
  return decisive(a) === decisive(b);
}
