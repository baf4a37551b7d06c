/** Turns a starter request into the values with which the desktop's new-employee form opens. */
import type {
  EmployeeDraft,
  FieldErrors,
  StarterPayload,
} from "@quorvex/contracts/requestPayloads";
import { validate } from "./mobileRequestSchemas.ts";
import { present } from "./payloadReader.ts";

export class BadDraftError extends Error {
  readonly code = "MOBILE_BAD_DRAFT";
  readonly fields: FieldErrors;

  constructor(fields: FieldErrors) {
    super("MOBILE_BAD_DRAFT: starter payload invalid");
    this.fields = fields;
  }
}

function addressFields({ line1, line2, line3, line4, ...place }: StarterPayload["address"]) {
  return { address: [line1, line2, line3, line4].filter(Boolean).join("\n"), ...place };
}

/** Throws `BadDraftError` when the payload is no valid starter. */
export function toEmployeeDraft(starterPayload: unknown): EmployeeDraft {
  const result = validate("starter", starterPayload);
  if (!result.ok) throw new BadDraftError(result.fields);
  const {
    startDate,
    payFrequency,
    pay,
    nino,
    address,
    studentLoan,
    postgradLoan,
    isDirector,
    leavingDate,
    email,
    ...sameName
  } = result.value;
  return present({
    ...sameName,
    dateStarted: startDate,
    payrollType: payFrequency,
    salaryType: pay.type === "salary" ? "fixed" : "hourly",
    annualSalary: pay.annual,
    hourlyPrice: pay.hourly,
    hoursTotal: pay.hoursPerWeek,
    nicNumber: nino,
    ...addressFields(address),
    studentLoan: studentLoan?.has === true,
    studentLoanPlan: studentLoan?.plan && `${studentLoan.plan}`,
    pgLoan: postgradLoan === true,
    director: isDirector === true,
    previousLeavingDate: leavingDate,
    inviteEmail: email,
  });
}
