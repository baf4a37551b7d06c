/** Turns a starter, leaver or change request into the values with which an employee dialog opens. */
import type { LeavingReason } from "@quorvex/contracts/employee";
import type {
  ChangePayload,
  EmployeeDraft,
  LeaverPayload,
  RequestPayFrequency,
} from "@quorvex/contracts/requestPayloads";
import type { StaffRequestDetail } from "@quorvex/contracts/serviceRequest";
import { toEmployeeDraft } from "@quorvex/rules/phone/employeeDraft";
import { payloadOf } from "@quorvex/rules/phone/mobilePolicy";
import { present } from "@quorvex/rules/phone/payloadReader";
import {
  DIRECTOR_TITLE,
  type FormOverrides,
  hasDirectorTitle,
} from "../employeeForms/form/employeeForm.ts";
import { EMPTY_STARTER, type StarterValue } from "../employeeForms/starter/starterValue.ts";
import type { ApplyContext } from "../employees/applyContext.ts";

/** The draft's keys whose values the create form takes unchanged, with the form's field names. */
const CREATE_MAP = {
  firstName: "firstName",
  middleName: "middleName",
  lastName: "lastName",
  gender: "gender",
  dateOfBirth: "dateOfBirth",
  jobTitle: "jobTitle",
  dateStarted: "dateStarted",
  payrollType: "payrollType",
  salaryType: "salaryType",
  annualSalary: "fixedSalary",
  hourlyPrice: "hourlyPrice",
  nicNumber: "nicNumber",
  address: "fullAddress",
  postcode: "postcode",
  addressAbroad: "addressAbroad",
  foreignCountry: "foreignCountry",
  pgLoan: "pgLoan",
  inviteEmail: "email",
} satisfies Partial<Record<keyof EmployeeDraft, keyof FormOverrides>>;

/** The draft's keys that `derivedFields` converts. */
const CREATE_DERIVED = new Set<string>([
  "hoursTotal",
  "studentLoan",
  "studentLoanPlan",
  "director",
  "p45FileId",
  // Only the P45's field: the starter rule decides about the code in use, which may be another one.
  "taxCode",
  "previousPay",
  "previousTax",
  "previousLeavingDate",
  "starterDeclaration",
] satisfies (keyof EmployeeDraft)[]);

const WEEKS_PER_PERIOD: Record<RequestPayFrequency, number> = { W1: 1, W2: 2, W4: 4, M1: 52 / 12 };

const LEAVER_REASON: Record<LeaverPayload["reason"], LeavingReason> = {
  resigned: "RES",
  dismissed: "DISM",
  redundancy: "RED",
  retired: "RET",
  death: "DTH",
  end_of_contract: "END",
  other: "OTH",
};

/** The names of the fields that say something. */
function givenNames(fields: Record<string, unknown>): string[] {
  return Object.keys(fields).filter((name) => fields[name]);
}

function starterOf(draft: EmployeeDraft): StarterValue {
  if (!draft.p45FileId)
    return { ...EMPTY_STARTER, source: "checklist", declaration: draft.starterDeclaration ?? "" };
  const p45 = {
    ...EMPTY_STARTER.p45,
    leavingDate: draft.previousLeavingDate ?? "",
    taxCode: draft.taxCode ?? "",
    payToDate: String(draft.previousPay ?? ""),
    taxToDate: String(draft.previousTax ?? ""),
    studentLoanContinue: draft.studentLoan,
  };
  return { ...EMPTY_STARTER, source: "p45", p45 };
}

function derivedFields(draft: EmployeeDraft): FormOverrides {
  const { hoursTotal: weeklyHours, studentLoanPlan: plan } = draft;
  return present({
    // The request gives a week's hours; the record holds a pay period's.
    hoursTotal:
      weeklyHours && Math.round(weeklyHours * WEEKS_PER_PERIOD[draft.payrollType] * 100) / 100,
    studentLoan: draft.studentLoan ? "yes" : "no",
    studentLoanPlan: plan && (`0${plan}` as const),
    jobTitle: draft.director ? DIRECTOR_TITLE : undefined,
    starter: starterOf(draft),
  });
}

const isMapped = (key: string): key is keyof typeof CREATE_MAP => Object.hasOwn(CREATE_MAP, key);

/** Throws `BadDraftError` if the payload is not a valid starter. */
export function buildStarterApply(payload: unknown): { mapped: FormOverrides; unmapped: string[] } {
  const draft = toEmployeeDraft(payload);
  const keys = Object.keys(draft);
  const copied = Object.fromEntries(
    keys.filter(isMapped).map((key) => [CREATE_MAP[key], draft[key]]),
  );
  const unmapped = keys.filter((key) => !isMapped(key) && !CREATE_DERIVED.has(key));
  if (draft.director && !hasDirectorTitle(draft)) unmapped.push("jobTitle");
  // The client has asked for an invitation, and saving the record sends none.
  if (draft.inviteEmail) unmapped.push("email");
  return { mapped: { ...copied, ...derivedFields(draft) }, unmapped };
}

export function buildLeaverApply({
  lastWorkingDay,
  reason,
  paymentAfterLeaving,
  finalPayNotes,
}: LeaverPayload) {
  return {
    initial: {
      dateOfLeaving: lastWorkingDay.slice(0, 10),
      reasonForLeaving: LEAVER_REASON[reason],
    },
    unmapped: givenNames({ paymentAfterLeaving, finalPayNotes }),
  };
}

export function buildChangeApply({ fields, effectiveDate, note }: ChangePayload) {
  const { name, address, pay } = fields;
  const overrides: FormOverrides = present({
    firstName: name?.first || undefined,
    middleName: name?.middle || undefined,
    lastName: name?.last || undefined,
    jobTitle: fields.jobTitle,
    payrollType: fields.payFrequency,
    fullAddress:
      address &&
      [address.line1, address.line2, address.line3, address.line4].filter(Boolean).join("\n"),
    postcode: address?.postcode,
    // The request's lines are a whole UK address. The old town would go to HMRC as one more line.
    ...(address && { city: "", addressAbroad: false }),
    hourlyPrice: pay?.hourly,
    hoursTotal: pay?.hours,
  });
  return {
    overrides,
    unmapped: givenNames({ "pay.annual": pay?.annual, "pay.type": pay?.type, effectiveDate, note }),
  };
}

/** Null for a request that has nothing to apply. */
export function applyContextOf(request: StaffRequestDetail): ApplyContext | null {
  const { id: reqId, kind, companyId } = request;
  const payload = request.payload ?? undefined;
  if (kind === "starter") return { reqId, kind, companyId, payload, ...buildStarterApply(payload) };
  const about = { reqId, employeeId: request.employeeId ?? undefined, payload };
  const leaver = payloadOf(request, "leaver");
  if (leaver) return { ...about, kind: "leaver", ...buildLeaverApply(leaver) };
  const change = payloadOf(request, "change");
  return change && { ...about, kind: "change", ...buildChangeApply(change) };
}
