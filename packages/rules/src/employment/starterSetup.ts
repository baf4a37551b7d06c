/**
 * What a new starter's answers mean: the tax code to begin with, its basis, what the first FPS declares, and
 * whether the pay on a P45 counts (GOV.UK, "Tell HMRC about a new employee").
 */
import type {
  PensionBasis,
  PreviousEmployment,
  StarterDeclaration,
  StarterSource,
} from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { poundsTyped } from "../money/typedAmounts.ts";
import { normaliseTaxCode } from "../paye/taxCode.ts";
import { secondedProblem, secondedValue } from "./seconded.ts";

/** The code of the standard personal allowance, and the allowance that it stands for. */
export const PERSONAL_ALLOWANCE_CODE = "1257L";
export const PERSONAL_ALLOWANCE_AMOUNT = 12_570;

export const NEW_STARTER_SOURCES = [
  "checklist",
  "p45",
  "none",
  "pension",
  "seconded",
] as const satisfies StarterSource[];
export type NewStarterSource = (typeof NEW_STARTER_SOURCES)[number];

export const STARTER_SOURCES: readonly Exclude<StarterSource, "">[] = [
  "existing",
  ...NEW_STARTER_SOURCES,
];

export const PENSION_BASES = [
  "p45",
  "none",
  "employedHere",
  "oneOffLumpSum",
] as const satisfies PensionBasis[];

export type StarterRule =
  | "pensionNone"
  | "pensionEmployedHere"
  | "pensionOneOffLumpSum"
  | "pensionP45"
  | "secondedCumulative"
  | "secondedW1M1"
  | "oneOff"
  | "none"
  | "checklistA"
  | "checklistB"
  | "checklistC"
  | "p45ThisYear"
  | "p45LastYearNoAllowance"
  | "p45LastYearBefore25May"
  | "p45LastYearFrom25May";

export type StarterProblem =
  | "existing"
  | "badSource"
  | "noStartDate"
  | "noRefDate"
  | "paConfig"
  | "badPensionBasis"
  | "badSeconded"
  | "badDeclaration"
  | "p45NoDate"
  | "p45LeftAfterStart"
  | "p45BadCode"
  | "p45Figures"
  | "p45W1M1Figures"
  | "p45TooOld";

/** A P45 as a record or a form holds it. */
export type P45Answers = { [Field in keyof PreviousEmployment]?: unknown };

export interface StarterAnswers {
  source: unknown;
  declaration?: unknown;
  p45?: P45Answers | null;
  startDate: unknown;
  /** The day of the first payment, or today while that isn't known: its tax year decides. */
  refDate: unknown;
  payFreq?: unknown;
  /** The allowance of the tax year's rates, where the caller has them. */
  personalAllowance?: unknown;
  pensionBasis?: unknown;
  seconded?: unknown;
}

interface Decision {
  rule: StarterRule;
  taxCode: string;
  /** Week1/Month1. */
  basisNonCumulative: boolean;
  /** Null when the FPS declares nothing. */
  startDec: StarterDeclaration | null;
  /** The P45's pay and tax count in the cumulative calculation. */
  usePreviousPay?: boolean;
  /** The P45 says that student loan deductions go on. */
  studentLoan?: boolean;
}

export type StarterSetup =
  | ({ ok: true; taxYearStart: number } & Required<Decision>)
  | { ok: false; reason: StarterProblem };

const WITHOUT_ALLOWANCE: ReadonlySet<string> = new Set(["BR", "0T", "D0", "D1"]);

const STANDARD = { taxCode: PERSONAL_ALLOWANCE_CODE };
const CUMULATIVE = { basisNonCumulative: false };
const WEEK1_MONTH1 = { basisNonCumulative: true };
const UNDECLARED = { startDec: null };

const CHECKLIST: Readonly<Record<StarterDeclaration, Decision>> = {
  A: { rule: "checklistA", ...STANDARD, ...CUMULATIVE, startDec: "A" },
  B: { rule: "checklistB", ...STANDARD, ...WEEK1_MONTH1, startDec: "B" },
  C: { rule: "checklistC", taxCode: "BR", ...CUMULATIVE, startDec: "C" },
};
const NOTHING_HANDED_IN: Decision = { rule: "none", taxCode: "0T", ...WEEK1_MONTH1, startDec: "C" };
const ONE_OFF: Decision = { rule: "oneOff", taxCode: "0T", ...WEEK1_MONTH1, ...UNDECLARED };

const PENSION: Readonly<Record<Exclude<PensionBasis, "p45">, Decision>> = {
  none: { rule: "pensionNone", ...STANDARD, ...WEEK1_MONTH1, ...UNDECLARED },
  employedHere: { rule: "pensionEmployedHere", taxCode: "0T", ...WEEK1_MONTH1, ...UNDECLARED },
  oneOffLumpSum: { rule: "pensionOneOffLumpSum", taxCode: "BR", ...WEEK1_MONTH1, ...UNDECLARED },
};

export function isNewStarterSource(source: unknown): source is NewStarterSource {
  return NEW_STARTER_SOURCES.some((known) => known === source);
}

export function declarationOf(value: unknown): StarterDeclaration | null {
  const letter = typeof value === "string" ? value.toUpperCase() : "";
  return letter === "A" || letter === "B" || letter === "C" ? letter : null;
}

/** BR, 0T, D0 and D1 of any regime: all of the allowance is used elsewhere. */
export function isNoAllowanceCode(taxCode: unknown): boolean {
  const code = normaliseTaxCode(taxCode);
  return code.ok && WITHOUT_ALLOWANCE.has(code.fpsCode);
}

/** True if a tax code and its basis are those that the starter rule gives. Any other code should come from HMRC. */
export function isCodeOfRule(
  rule: Pick<Decision, "taxCode" | "basisNonCumulative">,
  { taxCode, basisNonCumulative = false }: { taxCode?: string; basisNonCumulative?: boolean },
): boolean {
  const code = normaliseTaxCode(taxCode);
  return code.ok && code.code === rule.taxCode && basisNonCumulative === rule.basisNonCumulative;
}

function pensionDecision({ pensionBasis, p45 }: StarterAnswers): Decision | StarterProblem {
  const basis = PENSION_BASES.find((known) => known === pensionBasis);
  if (basis === undefined) return "badPensionBasis";
  if (basis !== "p45") return PENSION[basis];
  const code = normaliseTaxCode(p45?.taxCode);
  if (!code.ok) return "p45BadCode";
  return { rule: "pensionP45", taxCode: code.code, ...WEEK1_MONTH1, ...UNDECLARED };
}

function secondedDecision({ seconded }: StarterAnswers): Decision | StarterProblem {
  if (secondedProblem(seconded) !== null) return "badSeconded";
  const { stay, eea } = secondedValue(seconded);
  return stay === "183plus" || eea === true
    ? { rule: "secondedCumulative", ...STANDARD, ...CUMULATIVE, ...UNDECLARED }
    : { rule: "secondedW1M1", ...STANDARD, ...WEEK1_MONTH1, ...UNDECLARED };
}

/** A Week1/Month1 P45 has no figures to date; with some on it, only HMRC can say what is right. */
export function figuresProblem(p45: P45Answers, isWeek1Month1 = false): StarterProblem | null {
  const [pay, tax] = [poundsTyped(p45.payToDate), poundsTyped(p45.taxToDate)];
  if (!Number.isFinite(pay) || !Number.isFinite(tax)) return "p45Figures";
  if (isWeek1Month1 && (pay !== 0 || tax !== 0)) return "p45W1M1Figures";
  return pay < 0 || tax < 0 || tax > pay ? "p45Figures" : null;
}

/** Neither the Week1/Month1 mark nor the figures of a P45 outlast its tax year. */
function lastYearsP45(taxCode: string, startDay: Day, taxYearStart: number): Decision {
  if (isNoAllowanceCode(taxCode)) {
    return { rule: "p45LastYearNoAllowance", taxCode, ...CUMULATIVE, startDec: "C" };
  }
  return startDay < `${taxYearStart}-05-25`
    ? { rule: "p45LastYearBefore25May", taxCode, ...CUMULATIVE, startDec: "B" }
    : { rule: "p45LastYearFrom25May", ...STANDARD, ...WEEK1_MONTH1, startDec: "B" };
}

function p45Decision(
  p45: P45Answers,
  startDay: Day,
  taxYearStart: number,
): Decision | StarterProblem {
  const leftOn = toYmd(p45.leavingDate);
  if (leftOn === null) return "p45NoDate";
  if (leftOn > startDay) return "p45LeftAfterStart";
  const code = normaliseTaxCode(p45.taxCode);
  if (!code.ok) return "p45BadCode";
  const isWeek1Month1 = p45.week1Month1 === true || code.basisNonCumulative;
  const problem = figuresProblem(p45, isWeek1Month1);
  if (problem !== null) return problem;

  const studentLoan = p45.studentLoanContinue === true;
  const leftIn = taxYearOf(leftOn).startYear;
  if (leftIn === taxYearStart - 1) {
    return { ...lastYearsP45(code.code, startDay, taxYearStart), studentLoan };
  }
  if (leftIn !== taxYearStart) return "p45TooOld";
  return {
    rule: "p45ThisYear",
    taxCode: code.code,
    basisNonCumulative: isWeek1Month1,
    startDec: isNoAllowanceCode(code.code) ? "C" : "B",
    usePreviousPay: !isWeek1Month1,
    studentLoan,
  };
}

function decide(
  source: NewStarterSource,
  answers: StarterAnswers,
  startDay: Day,
  taxYearStart: number,
): Decision | StarterProblem {
  if (source === "pension") return pensionDecision(answers);
  if (source === "seconded") return secondedDecision(answers);
  if (normaliseFreq(answers.payFreq) === "IO") return ONE_OFF;
  if (source === "none") return NOTHING_HANDED_IN;
  if (source === "p45") return p45Decision(answers.p45 ?? {}, startDay, taxYearStart);
  const statement = declarationOf(answers.declaration);
  return statement === null ? "badDeclaration" : CHECKLIST[statement];
}

function refused(reason: StarterProblem): StarterSetup {
  return { ok: false, reason };
}

/** Decides a new starter's tax code, basis and declaration, or returns the reason why it can't. */
export function starterSetup(answers: StarterAnswers): StarterSetup {
  const { source, personalAllowance = PERSONAL_ALLOWANCE_AMOUNT } = answers;
  if (source === "existing") return refused("existing");
  if (!isNewStarterSource(source)) return refused("badSource");
  const startDay = toYmd(answers.startDate);
  if (startDay === null) return refused("noStartDate");
  const refDay = toYmd(answers.refDate);
  if (refDay === null) return refused("noRefDate");
  // A different allowance would need a different standard code, and these rules haven't been checked for one.
  if (Number(personalAllowance) !== PERSONAL_ALLOWANCE_AMOUNT) return refused("paConfig");
  const taxYearStart = taxYearOf(refDay).startYear;
  const decision = decide(source, answers, startDay, taxYearStart);
  if (typeof decision === "string") return refused(decision);
  return { ok: true, usePreviousPay: false, studentLoan: false, ...decision, taxYearStart };
}
