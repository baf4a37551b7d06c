/** What the employee forms and the import send to create or edit an employee. */
import type {
  Employee,
  OpeningNicBlock,
  OpeningYtd,
  PensionBasis,
  SecondedStay,
  StarterDeclaration,
  StarterSource,
} from "./employee.ts";
import type { Day } from "./payPeriod.ts";

/** The record's fields that the forms may write. Every other field has a route of its own, or none. */
export const WRITABLE_EMPLOYEE_FIELDS = [
  "role",
  "title",
  "firstName",
  "middleName",
  "lastName",
  "gender",
  "dateOfBirth",
  "paymentToANonIndividual",
  "nicNumber",
  "passportNo",
  "email",
  "phone",
  "mobilePhone",
  "jobTitle",
  "department",
  "fullAddress",
  "city",
  "postcode",
  "country",
  "addressAbroad",
  "foreignCountry",
  "workplacePostcode",
  "payrollType",
  "salaryType",
  "fixedSalary",
  "hourlyPrice",
  "hoursTotal",
  "hoursBand",
  "dateStarted",
  "irregularPayment",
  "nmwContract",
  "apprenticeStart",
  "holidayBasis",
  "includeExtrasInHoliday",
  "holidayDays",
  "taxCode",
  "basisNonCumulative",
  "taxRegime",
  "nicCategory",
  "niLiable",
  "aggregatedEarnings",
  "studentLoan",
  "studentLoanPlan",
  "pgLoan",
  "offPayrollWorker",
  "director",
  "workplacePension",
  "employeeRate",
  "employerRate",
  "pensionReliefMethod",
  "pensionPayee",
  "occPension",
  "salarySacrifice",
  "paidOvertime",
  "mayJoinPension",
  "overtimeRate",
  "weeksNotice",
  "sicknessDays",
  "retirementAge",
  "maxCarryOver",
  "employmentType",
  "pensionOption",
  "utrNumber",
] as const satisfies readonly (keyof Employee)[];

/** A number, or its text as it was typed. */
export type TypedNumber = number | string;

/** The fields of `T` as a form sends them: all optional, numbers possibly as text, "" for none. */
export type FormFields<T> = {
  [Key in keyof T]?: NonNullable<T[Key]> extends number
    ? TypedNumber | null
    : Exclude<T[Key], Date> | (NonNullable<T[Key]> extends string ? "" : never);
};

/** Year-to-date figures from earlier payroll software. */
export interface OpeningInput extends FormFields<Omit<OpeningYtd, "nic" | "nicEarlier">> {
  nic?: FormFields<OpeningNicBlock>;
  nicEarlier?: FormFields<OpeningNicBlock>[];
}

/** The starter questions. The server derives `starterType`, `previousEmployment` and `openingYtd` from them. */
export interface StarterInput {
  source: StarterSource;
  declaration?: StarterDeclaration | "";
  p45?: {
    leavingDate?: Day | null;
    taxCode?: string;
    week1Month1?: boolean;
    payToDate?: TypedNumber | null;
    taxToDate?: TypedNumber | null;
    studentLoanContinue?: boolean;
  };
  pensionBasis?: PensionBasis;
  seconded?: { stay?: SecondedStay; eea?: boolean };
  /** Null removes the stored figures. */
  opening?: OpeningInput | null;
  /** Null removes the stored answer. */
  noEarlierPayIn?: number | null;
}

export interface EmployeeFields extends FormFields<
  Pick<Employee, (typeof WRITABLE_EMPLOYEE_FIELDS)[number]>
> {
  starter?: StarterInput;
  /** The declaration alone, as import files give it. */
  starterType?: StarterDeclaration | "OFFPAYROLL" | "";
  payrollId?: string;
}

export interface NewEmployeeFields extends EmployeeFields {
  /** With "auto" and no `payrollId`, the server assigns the next free ID. */
  payrollIdMode?: "auto" | "manual";
  /** The ID that the form showed, so that the response can say whether another one was assigned. */
  payrollIdPreview?: string;
}
