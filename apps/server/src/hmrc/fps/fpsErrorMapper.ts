/**
 * HMRC's schema and rule errors refer to XML elements and positions. This maps each error to the employee and
 * the field that a clerk knows.
 */
import type { FpsEntry } from "@quorvex/contracts/fps";
import type { HmrcError } from "@quorvex/contracts/payRun";
import type {
  ErrorSubject,
  FpsCheck,
  MessageCheck,
  PlacedRuleError,
  PlacedXsdError,
  RuleError,
  XsdError,
  XsdErrorKind,
} from "@quorvex/contracts/rtiCheck";
import { listedNames } from "@quorvex/rules/text/listedNames";
import { labelOf, shownField } from "./fieldLabels.ts";
import { type EmployeeGroup, fpsEmployeeGroups } from "./fpsXml.ts";

/**
 * Entries and IDs share the order of the run, while groups follow the Employee elements of the
 * message. The indexes inside a group are 0-based positions in `entries`, which ties the two
 * orders together.
 */
interface Employees {
  entries: readonly FpsEntry[];
  /** Of the entries' records. */
  ids: readonly string[];
  /** One for each Employee element. */
  groups: readonly EmployeeGroup[];
}

/**
 * Captures the position of the Employee and, if the path goes that deep, of the Employment.
 * "/r:Employee[5]/r:Employment[1]" gives 5 and 1. The namespace prefix is optional.
 */
const EMPLOYEE_STEP = /(?:^|[/:])Employee\[(\d+)\](?:.*?[/:]Employment\[(\d+)\])?/u;
/**
 * Takes the last element's name without prefix or position: "/r:COTAXRef[1]" gives "COTAXRef".
 */
const LAST_STEP = /(?:^|[/:])([A-Za-z][\w.-]*)(?:\[\d+\])?$/u;

/**
 * Required elements whose absence the schema reports on the next element, each with a test for whether an
 * entry lacks it.
 */
const REQUIRED: Readonly<Record<string, (entry: FpsEntry | undefined) => boolean>> = {
  // An empty code counts as lacking, and so does an absent entry.
  TaxCode: (entry) => !entry?.payment.taxCode,
};

/** The 1-based index of the entry that a location in the message belongs to. */
function employeeIndexFromLocation(
  location: string | undefined,
  { groups }: Employees,
): number | null {
  const [, employee, employment] = EMPLOYEE_STEP.exec(location ?? "") ?? [];
  if (employee === undefined) return null;
  const group = groups[Number(employee) - 1];
  // With no such group the number from the message is kept, so that the clerk still sees which
  // employee it named.
  if (!group) return Number(employee);
  // An error on the person has no Employment, so the lookup finds nothing and the group's primary
  // entry stands for it. Adding 1 turns the array position into the clerk's number: if
  // Employment[1] is the entry at position 2, the result is 3.
  return (group.employments[Number(employment) - 1] ?? group.primary) + 1;
}

/**
 * What is known of an error before the employee's details are added. The index is 1-based, and
 * null outside any employee.
 */
interface Finding {
  index: number | null;
  field: string | null;
  message: string;
  /** HMRC's rule number. */
  rule?: string;
}

function buildSummary(finding: Finding, person: Omit<ErrorSubject, "summary">): string {
  const ids = [person.nino && `NINO ${person.nino}`, person.payId && `Payroll ${person.payId}`];
  const known = ids.filter(Boolean).join(", ");
  const name = person.employeeName && ` — ${person.employeeName}${known && ` (${known})`}`;
  const head = [
    finding.index === null ? "" : `Employee ${finding.index}${name ?? ""}`,
    person.fieldLabel === null ? "" : `'${person.fieldLabel}'`,
  ];
  const tail = `${finding.message}${finding.rule ? ` (rule ${finding.rule})` : ""}`.trim();
  // Empty parts are dropped together with their separators, so an error with neither employee nor
  // field is only its message.
  return [head.filter(Boolean).join(" · "), tail].filter(Boolean).join(": ");
}

function nameOn(entry: FpsEntry | undefined): string {
  return [entry?.forename, entry?.surname].filter(Boolean).join(" ").trim();
}

/**
 * An index beyond the entries is kept, but the scope becomes general and the personal details
 * null. The employeeId key is absent if `ids` has nothing at that position.
 */
function subjectOf(finding: Finding, { entries, ids }: Employees): ErrorSubject {
  const { index, field } = finding;
  const entry = index === null ? undefined : entries[index - 1];
  const employeeId = index === null ? undefined : ids[index - 1];
  const person = {
    scope: entry ? ("employee" as const) : ("general" as const),
    employeeIndex: index,
    employeeName: nameOn(entry) || null,
    ...(employeeId && { employeeId }),
    nino: entry?.nino || null,
    payId: entry?.payId || null,
    field,
    fieldLabel: field === null ? null : labelOf(field),
  };
  return { ...person, summary: buildSummary(finding, person) };
}

function enrichSchematron(error: RuleError, employees: Employees): PlacedRuleError {
  const finding = {
    index: employeeIndexFromLocation(error.location, employees),
    field: shownField(LAST_STEP.exec(error.location ?? "")?.[1]),
    message: error.message,
    rule: error.number,
  };
  return { ...error, ...subjectOf(finding, employees) };
}

/**
 * The first match wins, and a text that fits none of the tests is "invalid".
 */
function xsdKind(message: string): XsdErrorKind {
  if (message.includes("is not expected")) return "notExpected";
  if (message.includes("Missing child element")) return "missing";
  if (message.includes("[facet 'pattern']")) return "pattern";
  return /\[facet '(?:length|minLength|maxLength)'\]|length of/u.test(message)
    ? "length"
    : "invalid";
}

/** The element names that the schema expected. */
function expectedFromMessage(message: string): string[] {
  // "Expected is one of ( {ns}A, {ns}B )" gives A and B. Without such a list the result is empty.
  const [, list = ""] = /Expected is (?:one of )?\(([^)]*)\)/u.exec(message) ?? [];
  return list.split(",").flatMap((each) => /(\w+)\s*$/u.exec(each)?.[1] ?? []);
}

function enrichXsd(error: XsdError, employees: Employees): PlacedXsdError {
  const { message } = error;
  const index = employeeIndexFromLocation(error.location, employees);
  const kind = xsdKind(message);
  const entry = index === null ? undefined : employees.entries[index - 1];
  // An unexpected element often only shows that the one before it is absent. The error is changed
  // only if the schema expected an element listed in REQUIRED and this entry lacks it. Otherwise
  // it stays an error about the element it names.
  const missing =
    kind === "notExpected" && index !== null
      ? expectedFromMessage(message).find((element) => REQUIRED[element]?.(entry))
      : undefined;
  if (missing !== undefined) {
    const finding = { index, field: missing, message: `${missing} is required but missing` };
    // The new kind and value come after the spreads, so that they replace what the original error
    // says.
    return { ...error, ...subjectOf(finding, employees), kind: "missing", value: null };
  }
  const field = shownField(/Element '(?:\{[^}]*\})?([^']+)'/u.exec(message)?.[1]);
  // `[^]` also matches line breaks, and the greedy match runs to the last closing quote, so a
  // value that contains quotes is kept whole.
  const value = /The value '([^]*)' is not accepted/u.exec(message)?.[1] ?? null;
  return { ...error, ...subjectOf({ index, field, message }, employees), kind, value };
}

/** `employeeData` must be the data that the validated message was built from; `ids` are its employees'. */
export function enrichFpsValidation(
  validation: MessageCheck,
  employeeData: readonly FpsEntry[],
  ids: readonly string[] = [],
): FpsCheck {
  if (!validation.validated) return validation;
  // The groups are computed again from the data, by the function of the module that builds the
  // XML. With other data, or the same in another order, errors would land on the wrong person
  // without any failure.
  const employees = { entries: employeeData, ids, groups: fpsEmployeeGroups(employeeData) };
  return {
    ...validation,
    xsdErrors: validation.xsdErrors.map((error) => enrichXsd(error, employees)),
    schematronErrors: validation.schematronErrors.map((error) =>
      enrichSchematron(error, employees),
    ),
  };
}

/** Adds the employee to each of HMRC's errors that is in one. `employeeData` must be the data that was sent. */
export function nameEmployees(
  errors: readonly HmrcError[],
  employeeData: readonly FpsEntry[],
  ids: readonly string[],
): HmrcError[] {
  const groups = fpsEmployeeGroups(employeeData);
  // The names stay in the order of the entries, since they are looked up by position below. An
  // entry without an ID uses its array position as one.
  const names = listedNames(
    employeeData.map((entry, index) => {
      return { id: ids[index] ?? String(index), name: nameOn(entry), payrollId: entry.payId };
    }),
  );
  return errors.map((error) => {
    const place = error.location ?? undefined;
    const index = employeeIndexFromLocation(place, { entries: employeeData, ids, groups });
    const employeeName = index === null ? undefined : names[index - 1];
    const employeeId = index === null ? undefined : ids[index - 1];
    // Each error is copied, not changed. One outside any employee, or with a number beyond the
    // entries, gets neither a name nor an ID.
    return { ...error, ...(employeeName && { employeeName }), ...(employeeId && { employeeId }) };
  });
}
