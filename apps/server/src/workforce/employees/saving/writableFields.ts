/**
 * The fields that create, edit and import may write: those of the forms. Other fields have their own routes,
 * or are written only by the server.
 */
import { WRITABLE_EMPLOYEE_FIELDS } from "@quorvex/contracts/employeeInput";
import type { Answers } from "@quorvex/rules/employment/typedAnswers";
import { Employees } from "../../../records/workforce/employees.ts";
import type { EmployeeInput } from "../input/employeeInput.ts";
import { invalidField } from "../input/storeErrors.ts";
import type { Refused } from "../../../platform/requests/refused.ts";

const WRITABLE: ReadonlySet<string> = new Set(WRITABLE_EMPLOYEE_FIELDS);

/** Fields that hold more than one value. */
const BLOCKS: ReadonlySet<string> = new Set([
  "director",
  "taxRegime",
  "occPension",
  "salarySacrifice",
  "starter",
]);

/** Request keys that aren't record fields to copy. */
const REQUEST_KEYS: ReadonlySet<string> = new Set([
  "companyId",
  "payrollId",
  "payrollIdMode",
  "payrollIdPreview",
]);

/**
 * Older clients and import files send `starterType` as a string. The stored object form is never accepted.
 */
function isWritable(key: string, value: unknown): boolean {
  return (
    WRITABLE.has(key) || key === "starter" || (key === "starterType" && typeof value === "string")
  );
}

/** Empty text in an enum field becomes undefined, unless the enum allows it. */
function withoutEmptyChoice(key: string, value: unknown): unknown {
  if (value !== "") return value;
  const { enumValues = [] } = (Employees.schema.path(key) ?? {}) as { enumValues?: string[] };
  return enumValues.length > 0 && !enumValues.includes("") ? undefined : value;
}

export interface ReadInput {
  input: EmployeeInput;
  /** The request's keys that aren't writable. */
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

/** Refuses an array or object in a scalar field, where it would be treated as empty. */
export function misplacedBlock(input: EmployeeInput): Refused | null {
  const [field] =
    Object.entries(input).find(
      ([key, value]) => typeof value === "object" && value !== null && !BLOCKS.has(key),
    ) ?? [];
  return field === undefined ? null : invalidField(field);
}
