/** What each kind of service request carries, after validation. Days are "YYYY-MM-DD"; money is pounds. */

export const QUERY_CATEGORIES = [
  "hours",
  "overtime",
  "missing_pay",
  "tax_code",
  "ni",
  "pension",
  "deduction",
  "statutory_pay",
  "other",
] as const;
export const REQUESTED_DOCUMENTS = ["employment_letter", "p60_copy", "p45_copy", "other"] as const;
export const REQUEST_PAY_FREQUENCIES = ["W1", "W2", "W4", "M1"] as const;
export const STARTER_GENDERS = ["male", "female"] as const;
export const STARTER_DECLARATIONS = ["A", "B", "C"] as const;
export const STARTER_LOAN_PLANS = [1, 2, 4, 5] as const;
export const LEAVING_REASONS = [
  "resigned",
  "dismissed",
  "redundancy",
  "retired",
  "death",
  "end_of_contract",
  "other",
] as const;

export type QueryCategory = (typeof QUERY_CATEGORIES)[number];
export type RequestPayFrequency = (typeof REQUEST_PAY_FREQUENCIES)[number];
export type LeavingReason = (typeof LEAVING_REASONS)[number];

export type FieldErrorCode = "required" | "invalid" | "too_long" | "unknown_kind";
/** By field path, such as "address.postcode". */
export type FieldErrors = Record<string, FieldErrorCode>;

export interface AddressLines {
  line1: string;
  line2?: string;
  line3?: string;
  line4?: string;
}

export interface UkAddress extends AddressLines {
  postcode: string;
}

export interface ForeignAddress extends AddressLines {
  addressAbroad: true;
  foreignCountry: string;
}

export interface PersonName {
  first?: string;
  middle?: string;
  last?: string;
}

/** `annual` goes with "salary" and `hourly` with "hourly". Both are absent for a Viewer who may not see amounts. */
export interface RequestedPay {
  type: "salary" | "hourly";
  annual?: number;
  hourly?: number;
}

export interface MessagePayload {
  message: string;
}

export interface PayslipQueryPayload extends MessagePayload {
  category: QueryCategory;
}

export interface DocumentRequestPayload {
  docType: (typeof REQUESTED_DOCUMENTS)[number];
  message?: string;
}

export interface DetailsChangePayload {
  fields: { address?: UkAddress; name?: PersonName; phone?: string; email?: string };
}

export interface ChangePayload {
  fields: {
    pay?: RequestedPay & { hours?: number };
    jobTitle?: string;
    payFrequency?: RequestPayFrequency;
    address?: UkAddress;
    name?: PersonName;
  };
  effectiveDate: string;
  note?: string;
}

export interface LeaverPayload {
  lastWorkingDay: string;
  reason: LeavingReason;
  finalPayNotes?: string;
  paymentAfterLeaving?: boolean;
  employeeId?: string;
}

/** Has either a P45 (`p45FileId` and the four fields after it) or a `starterDeclaration`. */
export interface StarterPayload {
  firstName: string;
  middleName?: string;
  lastName: string;
  dateOfBirth: string;
  gender: (typeof STARTER_GENDERS)[number];
  address: UkAddress | ForeignAddress;
  nino?: string;
  startDate: string;
  firstPayDate: string;
  jobTitle: string;
  pay: RequestedPay & { hoursPerWeek?: number };
  payFrequency: RequestPayFrequency;
  p45FileId?: string;
  previousPay?: number;
  previousTax?: number;
  leavingDate?: string;
  taxCode?: string;
  starterDeclaration?: (typeof STARTER_DECLARATIONS)[number];
  studentLoan?: { has: boolean; plan?: (typeof STARTER_LOAN_PLANS)[number] };
  postgradLoan?: boolean;
  isDirector?: boolean;
  /** For an invitation to the phone app. */
  email?: string;
  notes?: string;
}

export interface RequestPayloads {
  payslip_query: PayslipQueryPayload;
  details_change: DetailsChangePayload;
  document_request: DocumentRequestPayload;
  question: MessagePayload;
  correction: MessagePayload;
  support: MessagePayload;
  starter: StarterPayload;
  leaver: LeaverPayload;
  change: ChangePayload;
}

export type RequestPayload = RequestPayloads[keyof RequestPayloads];

/** A payload as a form sends it: any answer may be missing. Null marks one that was asked for and not given. */
export type Unchecked<Payload> = Payload extends object
  ? { [Field in keyof Payload]?: Unchecked<Payload[Field]> | null }
  : Payload;

/** A starter in the field names of the desktop's new-employee form. */
export interface EmployeeDraft extends Pick<
  StarterPayload,
  | "firstName"
  | "middleName"
  | "lastName"
  | "gender"
  | "dateOfBirth"
  | "jobTitle"
  | "firstPayDate"
  | "p45FileId"
  | "previousPay"
  | "previousTax"
  | "taxCode"
  | "starterDeclaration"
  | "notes"
> {
  dateStarted: string;
  payrollType: RequestPayFrequency;
  salaryType: "fixed" | "hourly";
  annualSalary?: number;
  hourlyPrice?: number;
  hoursTotal?: number;
  nicNumber?: string;
  /** The lines, joined by line breaks. */
  address: string;
  postcode?: string;
  addressAbroad?: true;
  foreignCountry?: string;
  studentLoan: boolean;
  studentLoanPlan?: `${(typeof STARTER_LOAN_PLANS)[number]}`;
  pgLoan: boolean;
  director: boolean;
  previousLeavingDate?: string;
  inviteEmail?: string;
}
