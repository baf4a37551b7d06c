/** A phone-app request on its way into one of the employee dialogs. */
import type { Employee, LeavingReason } from "@quorvex/contracts/employee";
import { formatDate } from "../../shared/formats/dates.ts";
import { type FormOverrides, hasDirectorTitle } from "../employeeForms/form/employeeForm.ts";
import type { T } from "./texts.ts";

export interface LeavingValues {
  dateOfLeaving?: string;
  reasonForLeaving?: LeavingReason;
}

/** The navigation state `apply` of the employees page. */
export interface ApplyContext {
  reqId: string;
  kind: "starter" | "leaver" | "change";
  companyId?: string;
  employeeId?: string;
  /** A starter's values, under the create form's field names. */
  mapped?: FormOverrides;
  initial?: LeavingValues;
  overrides?: FormOverrides;
  /** The names of the request's fields that no form field takes. */
  unmapped?: string[];
  /** The request's content, for the values of `unmapped`. */
  payload?: object;
}

/**
 * Whoever asked for a director's new title hardly means that the directorship is over. The title is only shown, and the clerk
 * decides.
 */
export function keepingDirector(
  context: ApplyContext,
  { jobTitle = "" }: Pick<Employee, "jobTitle"> = {},
): ApplyContext {
  const { jobTitle: asked = jobTitle, ...overrides } = context.overrides ?? {};
  const isKept = hasDirectorTitle({ jobTitle }) && !hasDirectorTitle({ jobTitle: asked });
  if (!isKept) return context;
  return { ...context, overrides, unmapped: ["jobTitle", ...(context.unmapped ?? [])] };
}

/** "effectiveDate" reads "Effective date". */
function wordsOf(name: string): string {
  const words = name.replaceAll(/[._]|(?=[A-Z])/gu, " ").toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

function valueText(value: unknown, t: T): string {
  if (typeof value === "boolean") return t(value ? "common.yes" : "common.no");
  if (typeof value === "number") return String(value);
  if (typeof value === "string")
    return /^\d{4}-\d\d-\d\d$/u.test(value) ? formatDate(value) : value;
  if (typeof value !== "object" || value === null) return "";
  return Object.entries(value)
    .map(([name, inner]) => `${labelOf(name, t)}: ${valueText(inner, t)}`)
    .join(", ");
}

function labelOf(name: string, t: T): string {
  return t.find(`employees.apply.fields.${name.split(".").at(-1)}`) ?? wordsOf(name);
}

/** The value at a dotted path; a bare name is also looked for one level down. */
function valueAt(payload: unknown, [name, ...rest]: string[]): unknown {
  if (name === undefined) return payload;
  if (typeof payload !== "object" || payload === null) return undefined;
  const fields = new Map<string, unknown>(Object.entries(payload));
  if (fields.has(name)) return valueAt(fields.get(name), rest);
  return [...fields.values()]
    .map((inner) => valueAt(inner, [name, ...rest]))
    .find((found) => found !== undefined);
}

export function unmappedLines({ unmapped = [], payload }: ApplyContext, t: T) {
  return unmapped.map((name) => ({
    label: labelOf(name, t),
    value: valueText(valueAt(payload, name.split(".")), t),
  }));
}
