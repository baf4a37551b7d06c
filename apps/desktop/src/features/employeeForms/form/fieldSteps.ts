import type { FieldName } from "./employeeForm.ts";

export type Step = "role" | "info" | "accounting" | "starter" | "terms";

/** In the order of the form, which decides the step that is shown for several problems. */
export const IDENTITY_FIELD_STEP = {
  title: "info",
  firstName: "info",
  middleName: "info",
  lastName: "info",
  gender: "info",
  dateOfBirth: "info",
  paymentToANonIndividual: "info",
  passportNo: "info",
  email: "info",
  fullAddress: "info",
  city: "info",
  postcode: "info",
  addressAbroad: "info",
  foreignCountry: "info",
  nicNumber: "accounting",
} as const satisfies Partial<Record<FieldName, Step>>;

const TERMS_FIELDS = [
  "salaryType",
  "fixedSalary",
  "hourlyPrice",
  "hoursTotal",
  "hoursBand",
  "workplacePostcode",
  "apprenticeStart",
  "nmwContract",
  "paidOvertime",
  "overtimeRate",
  "holidayDays",
  "maxCarryOver",
  "holidayBasis",
  "includeExtrasInHoliday",
  "weeksNotice",
  "sicknessDays",
  "retirementAge",
  "mayJoinPension",
  "studentLoan",
  "studentLoanPlan",
  "pgLoan",
] as const satisfies FieldName[];

const FIELD_STEP: Partial<Record<string, Step>> = {
  ...IDENTITY_FIELD_STEP,
  ...Object.fromEntries(TERMS_FIELDS.map((name) => [name, "terms"])),
  role: "role",
  phone: "info",
  mobilePhone: "info",
};

export function stepOfField(name: string): Step {
  return FIELD_STEP[name] ?? "accounting";
}

/** The earliest step that holds one of the fields. */
export function firstStepOf(names: string[]): Step | undefined {
  const steps = new Set(names.map(stepOfField));
  return (["role", "info", "accounting", "terms"] as const).find((step) => steps.has(step));
}
