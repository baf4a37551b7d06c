/** The values of the two employee wizards. An empty number is null; any other empty value is "". */
import type { DirectorMethod, Employee } from "@quorvex/contracts/employee";
import type { EmployeeFields, WRITABLE_EMPLOYEE_FIELDS } from "@quorvex/contracts/employeeInput";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { isMarkOver } from "@quorvex/rules/paye/basisMark";
import { dayText, starterFromEmployee } from "../starter/starterValue.ts";

const TEXT_FIELDS = [
  "title",
  "firstName",
  "middleName",
  "lastName",
  "phone",
  "mobilePhone",
  "email",
  "passportNo",
  "fullAddress",
  "city",
  "postcode",
  "foreignCountry",
  "jobTitle",
  "utrNumber",
  "nicNumber",
  "payrollId",
  "taxCode",
  "employmentType",
  "pensionOption",
  "hoursBand",
  "workplacePostcode",
  "studentLoan",
] as const;

const FLAG_FIELDS = [
  "paymentToANonIndividual",
  "addressAbroad",
  "irregularPayment",
  "offPayrollWorker",
  "aggregatedEarnings",
  "pensionPayee",
  "basisNonCumulative",
  "paidOvertime",
  "mayJoinPension",
  "nmwContract",
  "includeExtrasInHoliday",
  "pgLoan",
] as const;

const DATE_FIELDS = ["dateOfBirth", "dateStarted", "apprenticeStart"] as const;

const NUMBER_DEFAULTS = {
  employerRate: null,
  employeeRate: null,
  hourlyPrice: null,
  hoursTotal: null,
  fixedSalary: null,
  weeksNotice: 4,
  sicknessDays: 30,
  retirementAge: 66,
  holidayDays: 28,
  maxCarryOver: 8,
};
const NUMBER_FIELDS = Object.keys(NUMBER_DEFAULTS) as (keyof typeof NUMBER_DEFAULTS)[];

/** What the wizards read of a record. */
export type StoredEmployee = Partial<Omit<Employee, "companyId">>;

function valuesOf<Name extends string, Value>(
  names: readonly Name[],
  read: (name: Name) => Value,
): Record<Name, Value> {
  return Object.fromEntries(names.map((name) => [name, read(name)])) as Record<Name, Value>;
}

interface Choices {
  gender: "male" | "female" | "";
  payrollType: PayFrequency | "";
  directorCode: DirectorMethod;
}

function choicesOf({ gender, payrollType, director }: StoredEmployee): Choices {
  return {
    gender: gender ?? "",
    payrollType: payrollType ?? "",
    directorCode: director?.code ?? "",
  };
}

/** The employee's page and the import set these. The form has the parts of `director`. */
type SetElsewhere =
  | "country"
  | "department"
  | "director"
  | "occPension"
  | "pensionReliefMethod"
  | "salarySacrifice";

/** If the compiler misses a new field of the form, add it to one of the lists above. */
type WizardFields = Record<
  Exclude<(typeof WRITABLE_EMPLOYEE_FIELDS)[number], SetElsewhere>,
  unknown
>;

export function formFromEmployee(employee: StoredEmployee) {
  const { taxRegime, director, studentLoanPlan: plan } = employee;
  return {
    ...valuesOf(TEXT_FIELDS, (name) => employee[name] ?? ""),
    ...valuesOf(FLAG_FIELDS, (name) => employee[name] === true),
    ...valuesOf(DATE_FIELDS, (name) => dayText(employee[name])),
    ...valuesOf(NUMBER_FIELDS, (name) => employee[name] ?? NUMBER_DEFAULTS[name]),
    ...choicesOf(employee),
    // Last year's mark is shown unticked, so that a new notice with W1 or M1 can be ticked.
    basisNonCumulative: employee.basisNonCumulative === true && !isMarkOver(employee, ukToday()),
    role: employee.role ?? "standard",
    nicCategory: employee.nicCategory || "A",
    niLiable: employee.niLiable !== false,
    taxRegime: { country: taxRegime?.country ?? "", regime: taxRegime?.regime ?? "" },
    workplacePension: employee.workplacePension ?? "",
    // The pay run reads a missing type as a fixed salary.
    salaryType: employee.salaryType ?? "fixed",
    overtimeRate: employee.overtimeRate || "1x",
    holidayBasis: employee.holidayBasis ?? "standard",
    // Older records have "00" for a plan that isn't known, for which Plan 5 is collected.
    studentLoanPlan: plan === "00" ? "05" : (plan ?? ""),
    appointedOn: dayText(director?.appointedOn),
    ceasedOn: dayText(director?.ceasedOn),
    starter: starterFromEmployee(employee),
  } satisfies WizardFields & Record<string, unknown>;
}

type Sent = keyof EmployeeFields | "directorCode" | "appointedOn" | "ceasedOn";

/**
 * If a field is "not assignable to type 'never'" here, add it to `WRITABLE_EMPLOYEE_FIELDS`: the server drops every other
 * one without a word.
 */
type Sendable<Form extends { [Name in keyof Form]: Name extends Sent ? unknown : never }> = Form;

export type EmployeeForm = Sendable<ReturnType<typeof formFromEmployee>>;
export type FieldName = keyof EmployeeForm;

/** Values from a phone-app request. */
export type FormOverrides = Partial<EmployeeForm>;

export const initialFormData: EmployeeForm = { ...formFromEmployee({}), salaryType: "hourly" };

export function isFieldName(name: string | undefined): name is FieldName {
  return name !== undefined && Object.hasOwn(initialFormData, name);
}

/** Lays values over a form, skipping those that are undefined or aren't form fields. */
export function withOverrides(form: EmployeeForm, overrides: FormOverrides = {}): EmployeeForm {
  const given = Object.entries<unknown>(overrides).filter(
    ([name, value]) => isFieldName(name) && value !== undefined,
  );
  return { ...form, ...Object.fromEntries(given) };
}

export const DIRECTOR_TITLE = "Director";

export function hasDirectorTitle({ jobTitle }: Pick<EmployeeForm, "jobTitle">): boolean {
  return jobTitle.trim().toLowerCase() === DIRECTOR_TITLE.toLowerCase();
}
