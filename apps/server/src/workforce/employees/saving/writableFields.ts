/**
 * What creating, editing and importing may write: the fields of the forms. Everything else of a record has routes of
 * its own, or is only ever written here.
 */
import { WRITABLE_EMPLOYEE_FIELDS } from "@quorvex/contracts/employeeInput";
import type { Answers } from "@quorvex/rules/employment/typedAnswers";
import { Employees } from "../../../records/workforce/employees.ts";
import type { EmployeeInput } from "../input/employeeInput.ts";
import { invalidField } from "../input/storeErrors.ts";
import type { RefusalAnswer } from "../refusalAnswer.ts";

const WRITABLE: ReadonlySet<string> = new Set(WRITABLE_EMPLOYEE_FIELDS);

/** Fields that hold more than one value. */
const BLOCKS: ReadonlySet<string> = new Set([
  "director",
  "taxRegime",
  "occPension",
  "salarySacrifice",
  "starter",
]);

/** What a request says beside the record's fields. */
const REQUEST_KEYS: ReadonlySet<string> = new Set([
  "companyId",
  "payrollId",
  "payrollIdMode",
  "payrollIdPreview",
]);

/** The declaration of older clients and import files is a text; the stored record is never taken from a request. */
function isWritable(key: string, value: unknown): boolean {
  return (
    WRITABLE.has(key) || key === "starter" || (key === "starterType" && typeof value === "string")
  );
}

/** Empty text in a field with a fixed list of values is no value, unless it is on the list. */
function withoutEmptyChoice(key: string, value: unknown): unknown {
  if (value !== "") return value;
  const { enumValues = [] } = (Employees.schema.path(key) ?? {}) as { enumValues?: string[] };
  return enumValues.length > 0 && !enumValues.includes("") ? undefined : value;
}

export interface ReadInput {
  input: EmployeeInput;
  /** What the request had no business to write. */
  ignoredKeys: string[];
}

/** A copy of what the request may write. */
export function readInput(body: Answers): ReadInput {
  const entries = Object.entries(structuredClone(body));
  const written = entries.filter(([key, value]) => isWritable(key, value));
  return {
    input: Object.fromEntries(written.map(([key, value]) => [key, withoutEmptyChoice(key, value)])),
    ignoredKeys: entries
      .filter(([key, value]) => !isWritable(key, value) && !REQUEST_KEYS.has(key))
      .map(([key]) => key),
  };
}

/** A list or an object where one value belongs would pass for an empty one. */
export function misplacedBlock(input: EmployeeInput): RefusalAnswer | null {
  const [field] =
    Object.entries(input).find(
      ([key, value]) => typeof value === "object" && value !== null && !BLOCKS.has(key),
    ) ?? [];
  return field === undefined ? null : invalidField(field);
}
