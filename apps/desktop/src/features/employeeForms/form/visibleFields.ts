import { type EmployeeForm, type FieldName, hasDirectorTitle } from "./employeeForm.ts";

const never = () => false;
const isMember = ({ workplacePension }: EmployeeForm) => workplacePension === "opt-in";
const isHourly = ({ salaryType }: EmployeeForm) => salaryType === "hourly";

const SHOWN_IF: Partial<Record<FieldName, (form: EmployeeForm) => boolean>> = {
  // These are part of the starter editor, which has no place for an error.
  starter: never,
  offPayrollWorker: never,
  pensionPayee: never,
  role: never,
  postcode: ({ addressAbroad }) => !addressAbroad,
  foreignCountry: ({ addressAbroad }) => addressAbroad,
  employeeRate: isMember,
  employerRate: isMember,
  pensionOption: isMember,
  fixedSalary: (form) => !isHourly(form),
  hourlyPrice: isHourly,
  overtimeRate: ({ paidOvertime }) => paidOvertime,
  studentLoanPlan: ({ studentLoan }) => studentLoan === "yes",
  nmwContract: (form) => hasDirectorTitle(form) || form.directorCode !== "",
  directorCode: hasDirectorTitle,
  appointedOn: hasDirectorTitle,
};

/** Whether the form has an input for the field, given its other values. */
export function isFieldShown(name: FieldName, form: EmployeeForm): boolean {
  return SHOWN_IF[name]?.(form) ?? true;
}
