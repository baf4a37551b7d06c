/**
 * What an import file leaves out because the rest of the row says it. The server works it out when it stores the row, so that
 * every release of the desktop gains; the desktop shows it before.
 */
import { toPenny } from "../money/pounds.ts";
import { numberIn } from "../money/typedAmounts.ts";
import { textOf } from "../rti/fieldText.ts";
import type { Answers } from "./typedAnswers.ts";

const isBlank = (value: unknown) => textOf(value).trim() === "";

/** "Yes (Plan 2)" names a plan as "Plan 2" does. */
const YES_BEFORE = /^y(?:es)?[\s:(–-]+(?=\S)|\)$/giu;

/** Without a pay type, a rate would pay nothing. */
function withPayType(payload: Answers): Answers {
  const { salaryType, hourlyPrice, fixedSalary } = payload;
  const [hasRate, hasSalary] = [numberIn(hourlyPrice) > 0, numberIn(fixedSalary) > 0];
  if (!isBlank(salaryType) || hasRate === hasSalary) return payload;
  return { ...payload, salaryType: hasRate ? "hourly" : "fixed" };
}

const PENSION_RATE = /^(\d+(?:[.,]\d+)?)\s*%?$/u;

/** "8%", "5" and "Yes (8%)" in the column for the answer are the employee's rate. */
function withRateInAnswer(payload: Answers): Answers {
  const answer = textOf(payload["workplacePension"]).trim().replace(YES_BEFORE, "");
  const rate = PENSION_RATE.exec(answer)?.[1]?.replace(",", ".");
  return rate !== undefined && isBlank(payload["employeeRate"])
    ? { ...payload, workplacePension: "", employeeRate: Number(rate) }
    : payload;
}

const OPTED_OUT = /^(?:opt(?:ed)?[\s-]?out|not (?:in|enrolled|eligible).*)$/iu;

/** Whoever has a contribution rate is in the pension, unless the file says no. Some files say it in place of the rate. */
function withPension(payload: Answers): Answers {
  const { workplacePension, employeeRate, employerRate } = payload;
  if (isBlank(workplacePension) && OPTED_OUT.test(textOf(employeeRate).trim())) {
    return { ...payload, workplacePension: "opt-out", employeeRate: "" };
  }
  const hasRate = [employeeRate, employerRate].some((rate) => numberIn(rate) > 0);
  return hasRate && isBlank(workplacePension)
    ? { ...payload, workplacePension: "opt-in" }
    : payload;
}

const PLAN = /^(?:student loan|(?:student loan\s*)?(?:plan|type|p))?[\s_-]*0?([1-9])$/iu;
const POSTGRADUATE = /^(?:pgl?|post\s?-?grad(?:uate)?)(?:\s+(?:student\s+)?loan)?$/iu;
const NO_PLAN = /^(?:no|none|n\/?a?|0*|-)$/iu;

/** "Plan 2 + PG" gives "02" and "PG". Empty for a text that says anything else. */
function loansIn(text: string): string[] {
  const loans = text
    .replace(YES_BEFORE, "")
    .split(/[+&,/]|\band\b/iu)
    .map((part) => {
      const plan = PLAN.exec(part.trim())?.[1];
      return plan ? `0${plan}` : POSTGRADUATE.test(part.trim()) && "PG";
    });
  return loans.every((loan) => loan !== false) ? loans : [];
}

/** Files name a loan in the column for the answer, or for the plan. Without a "yes" no student loan is deducted. */
function withLoans(payload: Answers): Answers {
  const loan = textOf(payload["studentLoan"]).trim();
  const plan = textOf(payload["studentLoanPlan"]).trim();
  const inAnswer = loansIn(loan);
  const named = new Set([...inAnswer, ...loansIn(plan)]);
  const isPostgraduate = named.delete("PG");
  const [studentLoanPlan = "", another] = named;
  const isClear = !another && !(isPostgraduate && payload["pgLoan"] === false);
  if (!isClear || (!isPostgraduate && !studentLoanPlan)) {
    return loan || NO_PLAN.test(plan) ? payload : { ...payload, studentLoan: "yes" };
  }
  const answer = inAnswer.length > 0 ? "" : loan;
  const isOpen = answer === "" || answer === "yes";
  return {
    ...payload,
    studentLoan: isOpen ? (studentLoanPlan ? "yes" : "no") : answer,
    studentLoanPlan,
    ...(isPostgraduate && { pgLoan: true }),
  };
}

/** The cells of a spreadsheet often have more decimals than they show. */
function withWholePence(payload: Answers): Answers {
  const { fixedSalary } = payload;
  return typeof fixedSalary === "number"
    ? { ...payload, fixedSalary: toPenny(fixedSalary) }
    : payload;
}

export function withImpliedAnswers(payload: Answers): Answers {
  return withLoans(withPension(withRateInAnswer(withPayType(withWholePence(payload)))));
}
