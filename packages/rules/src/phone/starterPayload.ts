/** The payload of a request to take on a new employee. */
import {
  REQUEST_PAY_FREQUENCIES,
  STARTER_DECLARATIONS,
  STARTER_GENDERS,
  STARTER_LOAN_PLANS,
  type StarterPayload,
} from "@quorvex/contracts/requestPayloads";
import { REQUEST_LIMITS } from "@quorvex/contracts/serviceRequest";
import { NINO_PATTERN, normaliseNino } from "../rti/nino.ts";
import {
  JOB_TITLE_MAX,
  NAME_MAX,
  RECORD_ID,
  validateEmail,
  validatePay,
  validateStarterAddress,
} from "./payloadParts.ts";
import { type PayloadReader, present } from "./payloadReader.ts";

const TAX_CODE_MAX = 10;

/** A P45 wins over a starter declaration. */
function previousEmployment(starter: PayloadReader): Partial<StarterPayload> {
  // Any non-empty id selects the P45 branch, even one that then fails its pattern. The id "x"
  // therefore gives an error for `p45FileId` and none for the declaration.
  if (!starter.text("p45FileId")) {
    const text = starter.text("starterDeclaration").toUpperCase();
    // Upper-casing first lets "a" match "A". A declaration outside the list, such as "D", gets the
    // same "required" code as a missing one.
    return {
      starterDeclaration: starter.choice("starterDeclaration", STARTER_DECLARATIONS, {
        text,
        code: "required",
      }),
    };
  }
  return {
    p45FileId: starter.matching("p45FileId", RECORD_ID),
    previousPay: starter.optionalMoney("previousPay"),
    previousTax: starter.optionalMoney("previousTax"),
    leavingDate: starter.optionalDay("leavingDate"),
    taxCode: starter.optionalText("taxCode", TAX_CODE_MAX)?.toUpperCase(),
  };
}

/**
 * Undefined means that the question wasn't answered, which differs from `{ has: false }`.
 */
function studentLoanOf(starter: PayloadReader): StarterPayload["studentLoan"] {
  if (!starter.has("studentLoan")) return undefined;
  const loan = starter.child("studentLoan");
  // Recording the failure doesn't leave the function. `loan` is still empty on the next line,
  // hence the `?.` there.
  if (!loan) starter.fail("studentLoan", "invalid");
  // Without a loan the plan isn't read, so a leftover plan causes no error.
  if (!loan?.flag("has")) return { has: false };
  const plan = loan.raw("plan");
  // The plan may arrive as 4 or "4"; both are compared as text.
  const text = typeof plan === "number" ? String(plan) : loan.text("plan");
  return { has: true, plan: loan.choice("plan", STARTER_LOAN_PLANS, { text }) };
}

/**
 * Failures collect in the reader, so one pass can report several wrong fields. The returned object
 * counts only if none was recorded.
 */
export function readStarter(starter: PayloadReader): StarterPayload {
  // The number is optional: blank gives undefined without an error. Otherwise it is normalised
  // before the pattern check, so "ab 12 34 56 c" passes as "AB123456C".
  const nino = starter.text("nino");
  return present({
    firstName: starter.requiredText("firstName", NAME_MAX),
    middleName: starter.optionalText("middleName", NAME_MAX),
    lastName: starter.requiredText("lastName", NAME_MAX),
    dateOfBirth: starter.requiredDay("dateOfBirth"),
    gender: starter.choice("gender", STARTER_GENDERS, {
      text: starter.text("gender").toLowerCase(),
    }),
    address: validateStarterAddress(starter),
    nino: nino ? starter.matching("nino", NINO_PATTERN, normaliseNino(nino)) : undefined,
    startDate: starter.requiredDay("startDate"),
    firstPayDate: starter.requiredDay("firstPayDate"),
    jobTitle: starter.requiredText("jobTitle", JOB_TITLE_MAX),
    pay: validatePay(starter, "hoursPerWeek"),
    payFrequency: starter.choice("payFrequency", REQUEST_PAY_FREQUENCIES),
    ...previousEmployment(starter),
    studentLoan: studentLoanOf(starter),
    postgradLoan: starter.flag("postgradLoan"),
    isDirector: starter.flag("isDirector"),
    email: starter.text("email") ? validateEmail(starter) : undefined,
    notes: starter.optionalText("notes", REQUEST_LIMITS.message),
  });
}
