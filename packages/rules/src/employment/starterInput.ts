/** Processes the starter information when an employee is saved. Returns the fields to write, or a refusal. */
import type { Employee, OpeningYtd } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Refusal, StatusRefusal } from "@quorvex/contracts/refusal";
import { addDays } from "../calendar/days.ts";
import { taxYearFromStart, taxYearOf } from "../calendar/taxCalendar.ts";
import { addressMessage, addressProblemFor } from "../rti/address.ts";
import { textOf } from "../rti/fieldText.ts";
import {
  isOffPayroll,
  offPayrollError,
  openStatutoryRecords,
  parseOffPayrollFlag,
} from "./offPayroll.ts";
import { hasEarlierJob } from "./newStarter.ts";
import { sameOpening, validateOpeningYtd } from "./openingInput.ts";
import { secondedProblem } from "./seconded.ts";
import {
  type AnsweredStarter,
  type EmployeeAnswers,
  isBlank,
  previousEmploymentOf,
  sameStarterAnswers,
  starterTypeOf,
} from "./starterAnswers.ts";
import {
  openingLockedRefusal,
  openingRefusal,
  secondedRefusal,
  starterRefusal,
} from "./starterRefusals.ts";
import {
  declarationOf,
  figuresProblem,
  isNewStarterSource,
  type StarterSetup,
  starterSetup,
} from "./starterSetup.ts";
import { type Answers, answersIn, isYes } from "./typedAnswers.ts";

type ChangedField =
  | "offPayrollWorker"
  | "studentLoan"
  | "studentLoanPlan"
  | "pgLoan"
  | "workplacePension"
  | "taxCode"
  | "basisNonCumulative"
  | "previousEmployment"
  | "openingYtd";

/**
 * The fields to write. In `starterType` only the given keys are written, each by its own path (and unset if
 * it has no value), so that the `isSended` flag in the same object is preserved.
 */
export type StarterChanges = Partial<Pick<Employee, ChangedField>> & {
  starterType?: AnsweredStarter;
};

export type StarterSave =
  | { ok: true; changes: StarterChanges }
  | { ok: false; refusal: StatusRefusal };

export interface StarterSaveFacts {
  /** The employee's record as a plain object; null on a create. */
  stored: Partial<Employee> | null;
  today: Day;
  /** The start years of the tax years in which the employee has payrolls here. */
  paidTaxYears: readonly number[];
  /** The allowance of today's tax year. */
  personalAllowance?: number;
}

function refused(refusal: Refusal & Partial<StatusRefusal>): StarterSave {
  return { ok: false, refusal: { status: 400, ...refusal } };
}

/**
 * The day by which the starter rule decides: today, but no later than the end of the tax year in which payrolls used the
 * decision. Otherwise the P45 figures that those payrolls used would be dropped.
 */
export function starterRuleDay(
  stored: Pick<Partial<Employee>, "previousEmployment"> | null,
  today: Day,
  isPaidIn: (taxYear: number) => boolean,
): Day {
  const decidedFor = stored?.previousEmployment?.taxYearStart ?? null;
  if (decidedFor === null || !isPaidIn(decidedFor)) return today;
  const { end } = taxYearFromStart(decidedFor);
  return today < end ? today : end;
}

function setupFor(starter: Answers, saved: EmployeeAnswers, facts: StarterSaveFacts): StarterSetup {
  const p45 = answersIn(starter["p45"]);
  const { payToDate, taxToDate } = p45;
  return starterSetup({
    source: starter["source"],
    declaration: starter["declaration"],
    p45: { ...previousEmploymentOf(p45), payToDate, taxToDate },
    startDate: saved.dateStarted,
    refDate: starterRuleDay(facts.stored, facts.today, (year) => facts.paidTaxYears.includes(year)),
    payFreq: saved.payrollType,
    personalAllowance: facts.personalAllowance,
    pensionBasis: starter["pensionBasis"],
    seconded: starter["seconded"],
  });
}

/** HMRC needs a full address for every new starter that is reported. */
function starterAddressRefusal(saved: EmployeeAnswers): Refusal | null {
  const problem = addressProblemFor(saved, { starting: true });
  if (problem === null) return null;
  const { code, field, params } = problem;
  const [tr = code, en = code] = addressMessage(code, params).split(" / ");
  return { code, field, tr, en };
}

/**
 * True if payrolls have continued from the opening figures, which apply only while the source is unchanged.
 */
function goesOnFromOpening({ stored, paidTaxYears }: StarterSaveFacts): boolean {
  const opening = isNewStarterSource(stored?.starterType?.source) ? null : stored?.openingYtd;
  return Boolean(opening && paidTaxYears.includes(opening.taxYearStart));
}

function newStarterSave(
  starter: Answers,
  saved: EmployeeAnswers,
  facts: StarterSaveFacts,
): StarterSave {
  const { stored } = facts;
  const starterType = starterTypeOf(starter);
  const previousEmployment = previousEmploymentOf(answersIn(starter["p45"]));
  const answered = { ...saved, starterType, previousEmployment };
  if (stored && starterType.source && sameStarterAnswers(answered, { ...stored })) {
    return { ok: true, changes: {} };
  }
  const setup = setupFor(starter, saved, facts);
  if (!setup.ok) {
    const problem = setup.reason === "badSeconded" ? secondedProblem(starter["seconded"]) : null;
    return refused(problem ? secondedRefusal(problem) : starterRefusal(setup.reason));
  }
  if (goesOnFromOpening(facts)) return refused(openingLockedRefusal());
  if (starterType.source === "seconded" && isYes(saved.pensionPayee)) {
    return refused(secondedRefusal("SECONDED_PENSIONER"));
  }
  const isReported = stored?.starterType?.isSended === true;
  const addressRefusal = isReported ? null : starterAddressRefusal(saved);
  if (addressRefusal) return refused(addressRefusal);

  const { startDec, usePreviousPay, taxYearStart, taxCode, basisNonCumulative } = setup;
  // A pensioner's code follows from the basis alone; others may have had a code from HMRC by now.
  const isNewPensioner = stored === null && starterType.source === "pension";
  const changes: StarterChanges = {
    starterType: { ...starterType, letter: startDec ?? "" },
    previousEmployment: { ...previousEmployment, usePreviousPay, taxYearStart },
    ...(isNewPensioner && { taxCode, basisNonCumulative }),
    ...(setup.studentLoan && isBlank(saved.studentLoan) && { studentLoan: "yes" }),
  };
  return { ok: true, changes };
}

/** Without the answer in the request, the stored one stays: older desktops don't send it. */
function noEarlierPayOf({
  noEarlierPayIn: year,
}: Answers): Pick<AnsweredStarter, "noEarlierPayIn"> {
  if (year === undefined) return {};
  return { noEarlierPayIn: typeof year === "number" && Number.isInteger(year) ? year : undefined };
}

/** In April, HMRC's last notices still have last year's figures. They would take half of the new year's first pay. */
function yearOfEarlierJob({ today, paidTaxYears }: StarterSaveFacts): number {
  const { startYear } = taxYearOf(today);
  const isYearBegun = !paidTaxYears.includes(startYear - 1) || paidTaxYears.includes(startYear);
  return isYearBegun ? startYear : taxYearOf(addDays(today, -30)).startYear;
}

/**
 * The pay and tax of an earlier job, which count in the tax year in which they were entered. Null for none, which also replaces the
 * P45 of somebody who was taken for a new starter.
 */
function earlierJobOf(p45: unknown, facts: StarterSaveFacts): Employee["previousEmployment"] {
  const { stored } = facts;
  const before = stored && hasEarlierJob(stored) ? stored.previousEmployment : null;
  // Programs that don't know these figures leave them out.
  if (p45 === undefined) return before ?? null;
  const { payToDate, taxToDate } = previousEmploymentOf(answersIn(p45));
  if (!payToDate && !taxToDate) return null;
  const isSame = before?.payToDate === payToDate && before?.taxToDate === taxToDate;
  const taxYearStart = (isSame && before?.taxYearStart) || yearOfEarlierJob(facts);
  return { payToDate, taxToDate, usePreviousPay: true, taxYearStart };
}

/** An employee migrated from other software: no start to report, but there may be opening figures. */
function existingSave(
  starter: Answers,
  saved: EmployeeAnswers,
  facts: StarterSaveFacts,
): StarterSave {
  const { stored, today, paidTaxYears } = facts;
  const starterType = { ...starterTypeOf(starter), ...noEarlierPayOf(starter) };
  // Older desktops still send the P45 of somebody who was changed to an existing employee.
  const isP45 = !isBlank(answersIn(starter["p45"])["leavingDate"]);
  const earlierJob = isP45 ? {} : starter["p45"];
  const problem = figuresProblem(answersIn(earlierJob));
  if (problem) return refused(starterRefusal(problem));
  const previousEmployment = earlierJobOf(earlierJob, facts);
  const changes: StarterChanges = { starterType, previousEmployment };
  const sent = starter["opening"];
  if (sent === undefined) return { ok: true, changes };
  let openingYtd: OpeningYtd | null = null;
  if (sent !== null) {
    const check = validateOpeningYtd(sent, {
      nicCategory: textOf(saved.nicCategory) || "A",
      dateStarted: saved.dateStarted,
      today,
      gender: textOf(saved.gender),
    });
    if (!check.ok) return refused(openingRefusal(check));
    openingYtd = check.value;
  }
  const before = stored?.openingYtd;
  if (sameOpening(before, openingYtd)) return { ok: true, changes };
  const isPaidOn = [before, openingYtd].some(
    (figures) => figures && paidTaxYears.includes(figures.taxYearStart),
  );
  return isPaidOn
    ? refused(openingLockedRefusal(!before))
    : { ok: true, changes: { ...changes, openingYtd } };
}

/** Older clients and import files send the letter alone; where it came from is never guessed. */
function legacySave(sent: unknown, { stored }: StarterSaveFacts): StarterSave {
  if (typeof sent !== "string" || sent === "OFFPAYROLL") return { ok: true, changes: {} };
  const letter = declarationOf(sent) ?? "";
  if (letter === "" && sent !== "") return refused(starterRefusal("badDeclaration"));
  // On a record with a source the letter is worked out.
  return { ok: true, changes: stored?.starterType?.source ? {} : { starterType: { letter } } };
}

function starterSave(body: Answers, saved: EmployeeAnswers, facts: StarterSaveFacts): StarterSave {
  const { starter } = body;
  if (starter === undefined || starter === null) return legacySave(body["starterType"], facts);
  const answers = answersIn(starter);
  return answers["source"] === "existing"
    ? existingSave(answers, saved, facts)
    : newStarterSave(answers, saved, facts);
}

/**
 * The starter and off-payroll answers of a create or an update. What follows from them is worked out here and
 * never taken from a client; a refusal leaves the whole record as it was.
 */
export function applyStarterInput(body: Answers, facts: StarterSaveFacts): StarterSave {
  const { stored } = facts;
  const flag = parseOffPayrollFlag(body["offPayrollWorker"]);
  if (!flag.ok) return refused(offPayrollError(flag.code, "offPayrollWorker"));
  const sentFlag = flag.value ?? (body["starterType"] === "OFFPAYROLL" ? true : undefined);
  const offPayrollWorker = sentFlag ?? isOffPayroll(stored);
  const open = offPayrollWorker && !isOffPayroll(stored) ? openStatutoryRecords(stored) : [];
  if (open.length > 0) {
    return refused(offPayrollError("OFF_PAYROLL_STATUTORY_OPEN", open.join(", ")));
  }
  const save = starterSave(body, { ...stored, ...body }, facts);
  if (!save.ok) return save;
  const changes: StarterChanges = {
    ...save.changes,
    ...(sentFlag !== undefined && { offPayrollWorker }),
    ...(offPayrollWorker && {
      studentLoan: "no",
      studentLoanPlan: "",
      pgLoan: false,
      workplacePension: "opt-out",
    }),
  };
  return { ok: true, changes };
}
