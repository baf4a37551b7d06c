/**
 * What the text of each refusal tells a clerk to do, in the text's own words. The clerk of `mistakes` knows nothing else.
 * A text without a step is a dead end, and a story that meets it fails.
 */
import type { LeaverErrorCode } from "@quorvex/rules/employment/leaverErrors";
import type { NoExtraPayment } from "@quorvex/rules/pay/guards/runEligibility";
import type { CalcRefusalCode } from "@quorvex/rules/pay/payment/refused";
import type { FinalCode } from "@quorvex/rules/rti/finalMessages";
import type { LeaveRefusalCode } from "@quorvex/rules/statutory/leaveRefusals";
import type { FpsGateCode } from "@quorvex/server/hmrc/fps/rebuild/gateCodes";
import type { en } from "../../apps/desktop/src/features/payRunWizard/en.ts";

export type Step =
  /** The run is deleted, and opens in the wizard with what was entered. */
  | "make it again"
  /** The clerk leaves the wizard. What was entered is kept. */
  | "close it"
  /** Finishes every run that was closed. */
  | "go on"
  | "check it again"
  | "send it"
  | "say that HMRC has it"
  | "discard it"
  /** What was refused. */
  | "do it now"
  /** The right values, where the clerk has typed others. */
  | "correct the record"
  | "leave the appointment date empty"
  | "choose the annual method"
  | "choose “Not practicable”"
  | "pay it at the old frequency"
  | "enter a new starter"
  /** Another sentence says how to put it right later. */
  | "leave it"
  | "put the old tax code back"
  | "enter the new tax code"
  | "choose “Not a final submission”"
  | "pay it in the next period"
  | "add it to the next run"
  | "take off what was paid"
  | "wait";

/** The text speaks of other runs that HMRC doesn't have: those of the same people, or all. */
type Other = "earlier" | "later" | "other" | "all";

export type Advice = readonly [words: string, step: Step, run?: Other];

/** The ways that a text names, in its order. The clerk takes the first one that fits and wasn't tried yet. */
export interface Way {
  /** It needs such a run, people who have their money already, or nobody of whom HMRC has a payment. */
  if?: "earlier" | "later" | "paid" | "none accepted";
  steps: readonly Advice[];
}

type Blocked = Exclude<keyof (typeof en)["blocked"], `${string}Why`>;

/** Their codes have no type of their own. */
type OtherCode =
  /** What the Payroll page says of a rejected run, and of one that is replaced in part. */
  | "REJECTED"
  | "PARTLY_REPLACED"
  | "blocked.partlyReplaced"
  /** The final payment isn't with HMRC yet. */
  | "LEFT"
  /** It is, and the period can't have a second payment. */
  | "LEFT_AND_PAID"
  /** HMRC's answer never came. */
  | "STUCK"
  | "PAYROLL_EMPLOYEE_CHANGED"
  /** The record that stopped the run is as it was then. */
  | "CHANGED_BACK"
  /** No refusal: the run can be sent, but may pay too little. */
  | "OLD_PAY"
  | "BATCH_LATER_RUN_EXISTS"
  | "BATCH_CONTINUED_AT_HMRC"
  | "BATCH_SUBMITTED_NOT_DELETABLE"
  | "BATCH_WITHOUT_PAYMENT"
  | "PAYMENT_REPEATED"
  | "PAY_PERIOD_TAKEN"
  | "LATER_PAYROLL_EXISTS"
  | "OPENING_PAYDAY_BLOCKED"
  | "FIRST_PERIOD_NOT_REACHED"
  | "NI_LETTER_NOT_ALLOWED"
  | "GENDER_REQUIRED"
  | "NINO_IN_USE"
  | "EMAIL_IN_USE"
  | "REHIRE_DATES_OVERLAP"
  | "OPENING_YTD_LOCKED";

export type RefusalCode =
  | CalcRefusalCode
  | LeaverErrorCode
  | FpsGateCode
  | Extract<FinalCode, `FPS_${string}`>
  | LeaveRefusalCode
  | `blocked.${Blocked}`
  | `extra.${Exclude<NoExtraPayment, "none">}`
  | OtherCode;

const steps = (...all: readonly Advice[]): readonly Way[] => [{ steps: all }];
const enter = (words: string) => steps([words, "correct the record"]);
const nextPeriod = (words: string) => steps([words, "pay it in the next period"]);
const makeAgain = steps(["Make it again", "make it again"]);
const tryAgain = steps(["try again", "wait"]);
const notPracticable = steps(["choose “Not practicable”", "choose “Not practicable”"]);
const secondPension = steps(
  ["choose “Make again” for that run", "make it again", "other"],
  ["close it", "close it"],
  ["delete the one that isn't due", "correct the record"],
);
const NO_STEP: readonly Way[] = [];

/** For a run that HMRC can't get any more. */
const PAY_IN_NEXT: Way = {
  steps: [
    ["add this gross pay to the next pay run", "add it to the next run"],
    ["take off from net pay what was already paid", "take off what was paid"],
    ["then discard this run", "discard it"],
  ],
};

const IN_NEXT_PERIOD = "pay this in the next period";

const LEAVER_AGAIN: readonly Advice[] = [
  ["“Make again” for that run", "make it again", "other"],
  ["close it", "close it"],
];

export const ADVICE: Readonly<Record<RefusalCode, readonly Way[]>> = {
  REJECTED: steps(
    ["Correct the records", "correct the record"],
    ["check the run again", "check it again"],
    ["send it", "send it"],
  ),
  STUCK: steps(["HMRC has it", "say that HMRC has it"]),
  PARTLY_REPLACED: steps(["Make it again for the others", "make it again"]),
  PAYROLL_EMPLOYEE_CHANGED: [
    {
      if: "paid",
      steps: [
        ["put the old code back", "put the old tax code back"],
        ["send this run", "send it"],
        ["then enter the new one", "enter the new tax code"],
      ],
    },
    ...makeAgain,
  ],
  CHANGED_BACK: steps(["Choose “Check again”", "check it again"], ["then send it", "send it"]),
  OLD_PAY: steps(["choose “Make again”", "make it again"]),
  BATCH_LATER_RUN_EXISTS: [
    {
      if: "later",
      steps: [
        ["“Make again” for it first", "make it again", "later"],
        ["close it", "close it"],
      ],
    },
    PAY_IN_NEXT,
  ],
  BATCH_CONTINUED_AT_HMRC: steps(
    ["“Check again” for this one", "check it again"],
    ["send it", "send it"],
  ),
  BATCH_SUBMITTED_NOT_DELETABLE: NO_STEP,
  BATCH_WITHOUT_PAYMENT: steps(["discard it", "discard it"]),

  LEFT: steps(["HMRC must accept the final payment", "send it", "other"]),
  LEFT_AND_PAID: nextPeriod("From the next pay period on"),
  "blocked.opening": nextPeriod("Choose a later payment date"),
  "blocked.firstPeriod": NO_STEP,
  "blocked.laterPayroll": NO_STEP,
  "blocked.kept": steps(["Choose “Go on”", "go on"]),
  "blocked.paid": NO_STEP,
  "blocked.atHmrc": steps(["The Payroll page shows the answer", "send it", "other"]),
  "blocked.unsent": steps(["Send it on the Payroll page", "send it", "other"]),
  "blocked.rejected": [
    { steps: [["First choose “Check again”", "check it again", "other"]] },
    { steps: [["Discard it", "discard it", "other"]] },
  ],
  "blocked.partlyReplaced": steps(["Make it again for the others", "make it again", "other"]),
  "extra.laterPayroll": NO_STEP,
  "extra.beforeEarlier": NO_STEP,
  "extra.openRun": steps(["until HMRC has accepted", "send it", "other"]),
  "extra.notNeeded": steps(["Make an ordinary payment instead", "do it now"]),
  "extra.freqChanged": NO_STEP,
  "extra.changeBack": steps([
    "change the frequency back, pay, and change it again",
    "pay it at the old frequency",
  ]),
  "extra.wasOneOff": steps([
    "change the frequency to “Irregular”, pay, and change it again",
    "pay it at the old frequency",
  ]),
  "extra.multiPeriod": NO_STEP,
  "extra.noBasis": NO_STEP,
  "extra.statutory": nextPeriod("Pay it in the next one"),
  "extra.director": nextPeriod("Pay it in the next period"),
  "extra.basisChanged": NO_STEP,
  "extra.letters": NO_STEP,
  "extra.linkedLetter": notPracticable,
  PAYMENT_REPEATED: steps(["Send that run first", "send it", "other"]),
  PAY_PERIOD_TAKEN: NO_STEP,
  LATER_PAYROLL_EXISTS: NO_STEP,
  OPENING_PAYDAY_BLOCKED: NO_STEP,
  FIRST_PERIOD_NOT_REACHED: NO_STEP,

  LEAVING_DATE_INVALID: enter("must be a real date"),
  LEAVING_DATE_BEFORE_START: enter("cannot be before the start date"),
  DEATH_DATE_FUTURE: enter("is the date of death"),
  LEAVING_DATE_TOO_FAR: steps(["mark the employee as a leaver later", "wait"]),
  FINAL_PAYMENT_LEAVING_TOO_FAR: NO_STEP,
  LEAVER_NOT_MARKED: NO_STEP,
  LEAVER_PAYROLL_RECREATE: steps(
    ...LEAVER_AGAIN,
    ["mark the leaver", "do it now"],
    ["choose “Go on”", "go on"],
  ),
  LEAVER_PAYROLL_PENDING: steps(["Try again once it has come", "wait"]),
  LEAVER_ALREADY_REPORTED: steps(["is a new starter", "enter a new starter"]),
  LEAVER_FINAL_DRAFT: steps(
    ...LEAVER_AGAIN,
    ["cancel the leaving", "do it now"],
    ["choose “Go on”", "go on"],
  ),
  LEAVER_FPS_TOO_EARLY: steps(["at most 30 days before", "wait"]),
  LEAVER_FPS_PREV_NOT_ACCEPTED: steps(["after that", "send it", "other"]),
  LEAVER_FPS_NOT_NEEDED: NO_STEP,
  LEAVER_FPS_NO_PAYROLL: NO_STEP,
  P45_NOT_FOR_DECEASED: NO_STEP,
  PAL_NOT_LEAVER: NO_STEP,
  PAL_NO_FINAL: steps(["make this payment the final one", "do it now"]),
  PAL_FINAL_NOT_ACCEPTED: steps(["make the payment after that", "send it", "other"]),
  PAL_BEFORE_FINAL: NO_STEP,
  PAL_SAME_PERIOD: nextPeriod("in the next one"),
  PAL_REQUIRED: NO_STEP,

  PERIOD_ALREADY_PAID: [
    { steps: [["make it again for them", "make it again"]] },
    { steps: [["discard it", "discard it"]] },
  ],
  YEAR_TO_DATE_MOVED: [
    {
      if: "earlier",
      steps: [
        ["choose “Check again” for that one first", "check it again", "earlier"],
        ["then for this one", "check it again"],
      ],
    },
    ...makeAgain,
  ],
  YEAR_TO_DATE_SKIPPED: [
    {
      if: "later",
      steps: [
        ["choose “Make again” for it", "make it again", "later"],
        ["close it", "close it"],
        ["send this one", "send it"],
        ["then choose “Go on”", "go on"],
      ],
    },
    PAY_IN_NEXT,
  ],
  NI_AGGREGATION_CHANGED: makeAgain,
  STARTER_EARLIER_UNSENT: steps(
    ["Send that one first", "send it", "earlier"],
    ["check this one again", "check it again"],
  ),
  STARTER_PENDING: steps(
    ["Wait until HMRC accepts it", "wait"],
    ["check this one again", "check it again"],
  ),
  STARTER_CHANGED: makeAgain,
  STARTER_P45_CHANGED: makeAgain,
  STARTER_TOO_FAR_AHEAD: steps(["Check this payroll again", "wait"]),
  FINAL_CHECK_FAILED: tryAgain,
  STARTER_CHECK_FAILED: tryAgain,
  PAY_ID_CHECK_FAILED: tryAgain,
  PAY_ID_PLAN_MISMATCH: tryAgain,
  PAY_ID_UNKNOWN_OLD_MONTH1: enter("Find the previous software's ID"),
  PAY_ID_SHARED: enter("Change the ID"),
  PAY_ID_INVALID: enter("HMRC's form"),
  DUPLICATE_EMPLOYMENT_NINO: enter("correct it"),
  EMPLOYMENT_LIMIT: NO_STEP,
  FPS_BUILD_FAILED: NO_STEP,

  FPS_FINAL_CHOICE_INVALID: enter("must be"),
  FPS_FINAL_NOT_ALLOWED: NO_STEP,
  FPS_FINAL_ALREADY: steps(["choose “Not a final submission”", "choose “Not a final submission”"]),
  FPS_CEASED_NOT_SET: enter("enter it in the company settings"),
  FPS_CEASED_DATE_FUTURE: steps(["before that day", "wait"]),
  FPS_CEASED_DATE_YEAR: NO_STEP,
  FPS_CEASED_LEAVER_MISSING: enter("needs a leaving date"),
  FPS_FINAL_TOO_EARLY: steps(["from 6 March to 5 April", "wait"]),
  FPS_FINAL_UNSENT: steps(["send them first", "send it", "all"]),
  FPS_CEASED_NOT_MARKED: NO_STEP,
  FPS_FINAL_LOCKED: NO_STEP,

  STATUTORY_RELEVANT_DATE_REQUIRED: enter("needs its HMRC date"),
  STATUTORY_AWE_NEEDED: enter("enter the average weekly earnings"),
  STATUTORY_BELOW_LEL: NO_STEP,
  STATUTORY_INPUT_INVALID: NO_STEP,
  STATUTORY_START_LOCKED: steps(
    ["choose “Make again” for it", "make it again", "other"],
    ["close it", "close it"],
    ["change the date here", "do it now"],
    ["choose “Go on”", "go on"],
  ),
  STATUTORY_AWE_PENDING: enter("open the leave record and complete it"),
  STATUTORY_NO_RATE: NO_STEP,
  SPBP_NI_DETAILS_REQUIRED: enter("needs the miscarriage answer"),
  WORKPLACE_POSTCODE_NI_INVALID: enter("must be a Northern Ireland postcode"),

  AGG_IRREGULAR: notPracticable,
  AGG_PERIODS_COVERED: enter("Pay each period with its own date"),
  AGG_OTHER_MULTI_PERIOD: notPracticable,
  AGG_NO_BASIS: notPracticable,
  AGG_OTHER_OPEN_RUN: steps(["send that one first", "send it", "other"]),
  AGG_LETTER_ORDER: notPracticable,
  AGG_SUPPLEMENTARY_PERIOD: notPracticable,
  AGG_DIRECTOR_AL: steps([
    "Choose the annual method for this director in every job",
    "choose the annual method",
  ]),
  AGG_LINKED_DIRECTOR_METHOD: enter("Choose one there"),
  AGG_OPENING_YTD: notPracticable,
  AGG_DIRECTOR_LETTERS: notPracticable,

  EXTRA_PAYMENT_NOT_NEEDED: steps(["make an ordinary payment", "do it now"]),
  EXTRA_PAYMENT_FREQUENCY_CHANGED: nextPeriod(IN_NEXT_PERIOD),
  EXTRA_PAYMENT_SEVERAL_PERIODS: nextPeriod(IN_NEXT_PERIOD),
  EXTRA_PAYMENT_NO_BASIS: nextPeriod(IN_NEXT_PERIOD),
  EXTRA_PAYMENT_STATUTORY: nextPeriod(IN_NEXT_PERIOD),
  EXTRA_PAYMENT_DIRECTOR: nextPeriod(IN_NEXT_PERIOD),
  EXTRA_PAYMENT_BASIS_CHANGED: nextPeriod(IN_NEXT_PERIOD),
  EXTRA_PAYMENT_LETTERS: nextPeriod(IN_NEXT_PERIOD),

  PAY_FREQUENCY_MISSING: enter("choose it on the employee record"),
  TAX_CODE_REQUIRED: enter("Enter the code HMRC gave"),
  HOURS_BAND_REQUIRED: enter("choose it on the employee record"),
  WORKPLACE_POSTCODE_REQUIRED: enter("enter it on the employee record"),
  PENSION_RELIEF_METHOD_REQUIRED: enter("choose one in the company's pension setting"),
  DIRECTOR_NIC_METHOD_REQUIRED: enter("choose the annual or the alternative one"),
  DIRECTOR_YTD_UNKNOWN: steps([
    "Leave “Appointed on” empty until 5 April",
    "leave the appointment date empty",
  ]),
  STUDENT_LOAN_PLAN_INVALID: enter("choose Plan 1, 2, 4 or 5"),
  STUDENT_LOAN_PLAN_NOT_IN_YEAR: NO_STEP,
  OPENING_LETTER_CONFLICT: enter("correct those figures"),
  NI_LETTERS_OVER_MAX: NO_STEP,
  NI_LETTER_NOT_ALLOWED: NO_STEP,
  GENDER_REQUIRED: enter("choose it on the employee record"),
  NINO_IN_USE: NO_STEP,
  EMAIL_IN_USE: NO_STEP,
  REHIRE_DATES_OVERLAP: NO_STEP,
  OPENING_YTD_LOCKED: [
    {
      if: "none accepted",
      steps: [
        ["choose “Make again” on the Payroll page", "make it again", "other"],
        ["close that run", "close it"],
        ["correct the figures", "do it now"],
        ["choose “Go on”", "go on"],
      ],
    },
    { steps: [["Otherwise they stay", "leave it"]] },
  ],

  PENSION_PAYEE_ITEM_NOT_ALLOWED: NO_STEP,
  PENSION_PAYEE_REQUIRED: NO_STEP,
  TCP_DUPLICATE_TYPE: secondPension,
  FLEX_DUPLICATE: secondPension,
  FLEX_TYPE_NOT_IN_YEAR: NO_STEP,
  BIK_CAR_INCOMPLETE: NO_STEP,
  BIK_CAR_UNSUPPORTED: NO_STEP,
  BIK_CARS_TOO_MANY: NO_STEP,
  BIK_VAN_INCOMPLETE: NO_STEP,
  BENEFIT_RECORD_INVALID: NO_STEP,

  PAYROLL_HISTORY_UNAVAILABLE: tryAgain,
  SALARY_VALUE_INVALID: enter("must be a valid number"),
  SALARY_PART_INVALID: NO_STEP,
  LOAN_NOT_WHOLE_POUNDS: enter("must be whole pounds"),
  HOUR_LINES_INVALID: NO_STEP,
  HOLIDAY_INVALID: NO_STEP,
  HOLIDAY_DATES: enter("give the first and the last day"),
  HOLIDAY_NUMBERS: NO_STEP,
  HOLIDAY_EMPTY: NO_STEP,
  HOURS_BY_WEEK_INVALID: enter("6 weeks at most"),
  HOURS_BY_WEEK_WEEKS: NO_STEP,
  HOURS_BY_WEEK_SUM: NO_STEP,
  ADJ_LABEL_REQUIRED: enter("must be 1–40 characters"),
  ADJ_AMOUNT_INVALID: enter("must be greater than zero"),
  ADJ_TOO_MANY: enter("At most 10 items"),
  ADJ_NET_NEGATIVE: NO_STEP,
  PAYROLL_GIVING_EXCEEDS_PAY: NO_STEP,
  ON_STRIKE_INVALID: enter("must be true or false"),
  IRREGULAR_PERIOD_INVALID: NO_STEP,
  INVALID_PERIODS_COVERED: enter("covers its own period alone or every missed one"),
  ARREARS_BAD_AMOUNT: enter("must be above zero"),
  ARREARS_COMBINATION: NO_STEP,
  ARREARS_YEAR_OPEN: NO_STEP,
  ARREARS_NO_CODE: NO_STEP,
  ARREARS_NO_YEAR: NO_STEP,
  ARREARS_NO_CONFIG: NO_STEP,
};

/**
 * Sentences that say how to put right what a person had, or what HMRC knows, after it can't be changed here any more. Each with the
 * totals that it is about.
 */
export const PUTS_RIGHT: Readonly<Record<string, readonly ("pay" | "tax" | "ni" | "pension")[]>> = {
  "see “Correct a mistake” in the guide": ["ni"],
  "settle the difference in the next pay run": ["tax", "ni", "pension"],
  "send HMRC the right totals with other RTI software": ["pay", "tax", "ni"],
};
