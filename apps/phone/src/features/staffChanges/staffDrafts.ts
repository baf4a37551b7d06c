/** The answers of the starter and change forms, and what is sent for them. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type {
  ChangePayload,
  RequestedPay,
  RequestPayFrequency,
  STARTER_LOAN_PLANS,
  StarterPayload,
  Unchecked,
} from "@quorvex/contracts/requestPayloads";
import { parseMoneyInput } from "@quorvex/rules/money/moneyInput";
import { typed } from "../requests/requestDraft";

/** The answers that both forms have. */
export interface EmploymentDraft {
  firstName: string;
  lastName: string;
  line1: string;
  line2: string;
  postcode: string;
  jobTitle: string;
  payType: RequestedPay["type"];
  annual: string;
  hourly: string;
  payFrequency: RequestPayFrequency | null;
}

export interface StarterDraft extends EmploymentDraft {
  dateOfBirth: Day | null;
  gender: StarterPayload["gender"] | null;
  nino: string;
  isNinoUnknown: boolean;
  email: string;
  invitesToApp: boolean;
  addressAbroad: boolean;
  foreignCountry: string;
  startDate: Day | null;
  firstPayDate: Day | null;
  hoursPerWeek: string;
  isDirector: boolean;
  hasP45: boolean;
  starterDeclaration: NonNullable<StarterPayload["starterDeclaration"]> | null;
  hasStudentLoan: boolean;
  plan: (typeof STARTER_LOAN_PLANS)[number] | null;
  postgradLoan: boolean;
  notes: string;
}

export type Change = keyof ChangePayload["fields"];

export interface ChangeDraft extends EmploymentDraft {
  ticked: readonly Change[];
  effectiveDate: Day | null;
  note: string;
}

const EMPTY_EMPLOYMENT: EmploymentDraft = {
  firstName: "",
  lastName: "",
  line1: "",
  line2: "",
  postcode: "",
  jobTitle: "",
  payType: "salary",
  annual: "",
  hourly: "",
  payFrequency: null,
};

export const EMPTY_STARTER: StarterDraft = {
  ...EMPTY_EMPLOYMENT,
  dateOfBirth: null,
  gender: null,
  nino: "",
  isNinoUnknown: false,
  email: "",
  invitesToApp: false,
  addressAbroad: false,
  foreignCountry: "",
  startDate: null,
  firstPayDate: null,
  hoursPerWeek: "",
  isDirector: false,
  hasP45: false,
  starterDeclaration: null,
  hasStudentLoan: false,
  plan: null,
  postgradLoan: false,
  notes: "",
};

export const EMPTY_CHANGE: ChangeDraft = {
  ...EMPTY_EMPLOYMENT,
  ticked: [],
  effectiveDate: null,
  note: "",
};

/** Commas and spaces only between thousands, and at most two decimals: "12,5" and "30.000" are not guessed at. */
const BRITISH_NUMBER = /^(?:\d+|[1-9]\d{0,2}(?:[,\s]\d{3})+)(?:\.\d{0,2})?$/u;
const HOURS_IN_A_WEEK = 168;

/** Null for an empty or unclear text, which the service then refuses. It would accept 0 as pay. */
export function amountOf(text: string): number | null {
  const number = text.replace(/^\s*£/u, "").trim();
  const parsed = BRITISH_NUMBER.test(number) && parseMoneyInput(number.replaceAll(/[,\s]/gu, ""));
  return parsed && parsed.ok ? parsed.value : null;
}

/** The service drops unreadable hours without an error, so the form has to refuse them. */
export function hasUnreadableHours({ payType, hoursPerWeek }: StarterDraft): boolean {
  if (payType !== "hourly" || !typed(hoursPerWeek)) return false;
  const hours = amountOf(hoursPerWeek);
  return hours === null || hours > HOURS_IN_A_WEEK;
}

function payOf({ payType: type, annual, hourly }: EmploymentDraft): Unchecked<RequestedPay> {
  return type === "salary"
    ? { type, annual: amountOf(annual) }
    : { type, hourly: amountOf(hourly) };
}

const linesOf = ({ line1, line2 }: EmploymentDraft) => ({
  line1: line1.trim(),
  line2: typed(line2),
});
const ukAddressOf = (draft: EmploymentDraft) => ({
  ...linesOf(draft),
  postcode: draft.postcode.trim(),
});

/** An answer that a later choice has hidden stays in the draft, and is left out here. */
export function starterPayload(draft: StarterDraft, p45FileId?: string): Unchecked<StarterPayload> {
  const { dateOfBirth, gender, startDate, firstPayDate, payFrequency, postgradLoan, isDirector } =
    draft;
  const hours = draft.payType === "hourly" ? amountOf(draft.hoursPerWeek) : null;
  return {
    firstName: draft.firstName.trim(),
    lastName: draft.lastName.trim(),
    dateOfBirth,
    gender,
    nino: draft.isNinoUnknown ? undefined : typed(draft.nino),
    email: draft.invitesToApp ? typed(draft.email) : undefined,
    address: draft.addressAbroad
      ? {
          addressAbroad: true,
          foreignCountry: draft.foreignCountry.trim(),
          ...linesOf(draft),
        }
      : ukAddressOf(draft),
    startDate,
    firstPayDate,
    jobTitle: draft.jobTitle.trim(),
    pay: { ...payOf(draft), hoursPerWeek: hours ?? undefined },
    payFrequency,
    isDirector,
    ...(draft.hasP45 ? { p45FileId } : { starterDeclaration: draft.starterDeclaration }),
    studentLoan: draft.hasStudentLoan ? { has: true, plan: draft.plan } : { has: false },
    postgradLoan,
    notes: typed(draft.notes),
  };
}

/** A ticked change is sent even if it is empty, so that the service refuses it rather than missing it. */
export function changePayload(draft: ChangeDraft): Unchecked<ChangePayload> {
  const entries = {
    pay: payOf(draft),
    jobTitle: draft.jobTitle.trim(),
    payFrequency: draft.payFrequency,
    address: ukAddressOf(draft),
    name: { first: typed(draft.firstName), last: typed(draft.lastName) },
  };
  return {
    fields: Object.fromEntries(draft.ticked.map((change) => [change, entries[change]])),
    effectiveDate: draft.effectiveDate,
    note: typed(draft.note),
  };
}

export const UK_ADDRESS_FIELDS = ["address.line1", "address.line2", "address.postcode"];

/** The field paths of the starter form's four steps. */
export const STEP_FIELDS = [
  ["firstName", "lastName", "dateOfBirth", "gender", "nino", "email"],
  [...UK_ADDRESS_FIELDS, "address.foreignCountry"],
  [
    "startDate",
    "firstPayDate",
    "jobTitle",
    "pay.annual",
    "pay.hourly",
    "pay.hoursPerWeek",
    "payFrequency",
  ],
  ["starterDeclaration", "studentLoan.plan", "notes"],
];

/** The first step, from 1, that has one of the wrong fields; the last step if none has. */
export function stepOfErrors(wrongFields: readonly string[]): number {
  const index = STEP_FIELDS.findIndex((fields) =>
    fields.some((field) => wrongFields.includes(field)),
  );
  return index < 0 ? STEP_FIELDS.length : index + 1;
}
