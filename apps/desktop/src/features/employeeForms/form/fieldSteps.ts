/*
 * Assigns each form field to the wizard step that has its input, so that errors can be shown where
 * they can be corrected. The table is a Record over every field name, so a new form field without
 * a step doesn't compile. One lookup serves a single name and the other maps a whole list through
 * it; `showErrors` uses the latter to change step, and `errorsOfStep` the former to filter errors.
 */
import { type FieldName, isFieldName } from "./employeeForm.ts";

export type Step = "role" | "info" | "accounting" | "starter" | "terms";

/** The step that has the field's input, and so shows its error. */
const FIELD_STEP: Record<FieldName, Exclude<Step, "starter">> = {
  role: "role",

  title: "info",
  firstName: "info",
  middleName: "info",
  lastName: "info",
  gender: "info",
  dateOfBirth: "info",
  paymentToANonIndividual: "info",
  passportNo: "info",
  email: "info",
  phone: "info",
  mobilePhone: "info",
  fullAddress: "info",
  city: "info",
  postcode: "info",
  addressAbroad: "info",
  foreignCountry: "info",

  jobTitle: "accounting",
  dateStarted: "accounting",
  payrollId: "accounting",
  payrollType: "accounting",
  irregularPayment: "accounting",
  directorCode: "accounting",
  appointedOn: "accounting",
  ceasedOn: "accounting",
  nicNumber: "accounting",
  nicCategory: "accounting",
  niLiable: "accounting",
  aggregatedEarnings: "accounting",
  taxCode: "accounting",
  basisNonCumulative: "accounting",
  taxRegime: "accounting",
  utrNumber: "accounting",
  employmentType: "accounting",
  workplacePension: "accounting",
  pensionOption: "accounting",
  employeeRate: "accounting",
  employerRate: "accounting",
  starter: "accounting",
  offPayrollWorker: "accounting",
  pensionPayee: "accounting",

  salaryType: "terms",
  fixedSalary: "terms",
  hourlyPrice: "terms",
  hoursTotal: "terms",
  hoursBand: "terms",
  workplacePostcode: "terms",
  apprenticeStart: "terms",
  nmwContract: "terms",
  paidOvertime: "terms",
  overtimeRate: "terms",
  holidayDays: "terms",
  maxCarryOver: "terms",
  holidayBasis: "terms",
  includeExtrasInHoliday: "terms",
  weeksNotice: "terms",
  sicknessDays: "terms",
  retirementAge: "terms",
  mayJoinPension: "terms",
  studentLoan: "terms",
  studentLoanPlan: "terms",
  pgLoan: "terms",
};

export function stepOfField(name: string): Step {
  // A name that isn't a form field, such as a server path like "director.code", falls back to
  // "accounting" instead of giving undefined.
  return isFieldName(name) ? FIELD_STEP[name] : "accounting";
}

/** The earliest step that holds one of the fields. */
export function firstStepOf(names: string[]): Step | undefined {
  const steps = new Set(names.map(stepOfField));
  // The order of this list decides, not that of the names: ["pgLoan", "email"] gives the steps
  // "terms" and "info", and "info" is returned. No names give undefined, which `showErrors` reads
  // as no errors.
  return (["role", "info", "accounting", "terms"] as const).find((step) => steps.has(step));
}
