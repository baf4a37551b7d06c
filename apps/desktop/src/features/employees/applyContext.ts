/** A phone-app request on its way into one of the employee dialogs. */
import type { Employee, LeavingReason } from "@quorvex/contracts/employee";
import { ukToday } from "@quorvex/rules/calendar/days";
import { omit } from "@quorvex/rules/phone/permissionFilter";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatMoney } from "../../shared/formats/money.ts";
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
  /** The names of the request's fields that aren't filled in. */
  unmapped?: string[];
  /** The request's content, for the values of `unmapped`. */
  payload?: object;
}

type StoredJob = Pick<Employee, "jobTitle" | "salaryType">;

/** What the form of this employee can't show, or would get wrong, is listed instead, and the clerk decides. */
export function fittedTo(context: ApplyContext, employee: StoredJob = {}): ApplyContext {
  const { jobTitle = "", salaryType } = employee;
  const { overrides = {} } = context;
  // Whoever asked for a director's new title hardly means that the directorship is over.
  const keepsTitle =
    hasDirectorTitle({ jobTitle }) && !hasDirectorTitle({ jobTitle, ...overrides });
  const isSalaried = salaryType !== "hourly";
  const unfit = (
    [
      ["jobTitle", "jobTitle", keepsTitle],
      ["hourlyPrice", "pay.hourly", isSalaried],
      ["hoursTotal", "pay.hours", isSalaried],
    ] as const
  ).filter(([field, , isUnfit]) => isUnfit && overrides[field] !== undefined);
  return {
    ...context,
    overrides: omit(
      overrides,
      unfit.map(([field]) => field),
    ),
    unmapped: [...unfit.map(([, asked]) => asked), ...(context.unmapped ?? [])],
  };
}

/** "firstPayDate" reads "First pay date". */
function wordsOf(name: string): string {
  const words = name.replaceAll(/[._]|(?=[A-Z])/gu, " ").toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

const AMOUNTS = new Set(["annual", "hourly"]);

function valueText(name: string, value: unknown, t: T): string {
  if (typeof value === "boolean") return t(value ? "common.yes" : "common.no");
  if (typeof value === "number") return AMOUNTS.has(name) ? formatMoney(value) : String(value);
  if (typeof value !== "string") return "";
  if (name === "type") return t.find(`employees.apply.payTypes.${value}`) ?? value;
  const isDay = /^\d{4}-\d\d-\d\d$/u.test(value);
  const text = isDay ? formatDate(value) : value;
  const isLater = name === "effectiveDate" && value > ukToday();
  return isLater ? `${text}. ${t("employees.apply.countsAtOnce")}` : text;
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
  return unmapped.map((path) => {
    const steps = path.split(".");
    const name = steps.at(-1) ?? path;
    return {
      label: t.find(`employees.apply.fields.${name}`) ?? wordsOf(name),
      value: valueText(name, valueAt(payload, steps), t),
    };
  });
}
