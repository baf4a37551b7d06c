/** The employee fields that a file can hold. */
import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";

export type FieldType =
  | "number"
  /** Any text but a yes counts as no. */
  | "boolean"
  /** A yes or a no; any other text is refused. */
  | "flag"
  | "taxBasis"
  | "percent"
  | "date"
  | "yesNo"
  | "pension"
  | "title"
  | "gender"
  | "hoursBand"
  | "niLetter"
  | "slPlan"
  | "salaryType"
  | "reliefMethod"
  | "payFrequency"
  | "starterLetter"
  | "nino"
  /** Text that may say that there is none: "N/A". */
  | "optional";

export const CATEGORIES = ["personal", "address", "employment", "tax", "pension"] as const;
export type Category = (typeof CATEGORIES)[number];

const FIELDS = [
  { key: "payrollId", category: "employment" },
  { key: "firstName", category: "personal" },
  { key: "middleName", category: "personal" },
  { key: "lastName", category: "personal" },
  { key: "title", category: "personal", type: "title" },
  { key: "gender", category: "personal", type: "gender" },
  { key: "dateOfBirth", category: "personal", type: "date" },
  { key: "email", category: "personal", type: "optional" },
  { key: "phone", category: "personal", type: "optional" },
  { key: "mobilePhone", category: "personal", type: "optional" },
  { key: "nicNumber", category: "personal", type: "nino" },
  { key: "passportNo", category: "personal", type: "optional" },
  { key: "fullAddress", category: "address" },
  { key: "city", category: "address" },
  { key: "postcode", category: "address" },
  { key: "foreignCountry", category: "address" },
  { key: "addressAbroad", category: "address", type: "boolean" },
  { key: "workplacePostcode", category: "address" },
  { key: "jobTitle", category: "employment" },
  { key: "dateStarted", category: "employment", type: "date" },
  { key: "leavingDate", category: "employment", type: "date" },
  { key: "payrollType", category: "employment", type: "payFrequency" },
  { key: "salaryType", category: "employment", type: "salaryType" },
  { key: "fixedSalary", category: "employment", type: "number" },
  { key: "hourlyPrice", category: "employment", type: "number" },
  { key: "hoursTotal", category: "employment", type: "number" },
  { key: "hoursBand", category: "employment", type: "hoursBand" },
  { key: "irregularPayment", category: "employment", type: "boolean" },
  { key: "offPayrollWorker", category: "employment", type: "boolean" },
  { key: "starterType", category: "tax", type: "starterLetter" },
  { key: "taxCode", category: "tax" },
  { key: "basisNonCumulative", category: "tax", type: "taxBasis" },
  { key: "nicCategory", category: "tax", type: "niLetter" },
  { key: "studentLoan", category: "tax", type: "yesNo" },
  { key: "studentLoanPlan", category: "tax", type: "slPlan" },
  { key: "pgLoan", category: "tax", type: "flag" },
  { key: "workplacePension", category: "pension", type: "pension" },
  { key: "employeeRate", category: "pension", type: "percent" },
  { key: "employerRate", category: "pension", type: "percent" },
  { key: "pensionReliefMethod", category: "pension", type: "reliefMethod" },
] as const satisfies {
  key: keyof NewEmployeeFields | "leavingDate";
  category: Category;
  type?: FieldType;
}[];

export type FieldKey = (typeof FIELDS)[number]["key"];

export interface ImportField {
  key: FieldKey;
  category: Category;
  /** Without a type the trimmed text is sent. */
  type?: FieldType;
}

/** In the order of the export's columns. When two fields match one header, the earlier one gets it. */
export const EMPLOYEE_IMPORT_FIELDS: readonly ImportField[] = FIELDS;

export const NO_COLUMN = "no_column";

/** The header chosen for each field, or `NO_COLUMN`. */
export type Matches = Partial<Record<FieldKey, string>>;
