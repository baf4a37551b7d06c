/** Plans the way from a topic to the real screen that it is about. */
import { RECORD_ID } from "@quorvex/rules/phone/payloadParts";
import { fullName, type Named } from "../../shared/formats/names.ts";

interface Target {
  /**
   * May contain a placeholder after a colon, which is what needsCompany looks for.
   */
  route: string;
  /** The label key of the screen's name. */
  screen: string;
  /** The page opens its empty "new" dialog. Nothing is saved. */
  opensNew?: true;
  /** The module that must be switched on. */
  module?: string;
}

/**
 * The base objects are spread into the "new" entries below, so both keep the same route, screen
 * and module.
 */
const notes = { route: "/notes", screen: "notesModule.page.title", module: "note" };
const tasks = { route: "/tasks", screen: "tasks.header.title", module: "task" };
const calendar = { route: "/calendar", screen: "calendar.title", module: "calendar" };

/**
 * Checked with satisfies rather than typed as a Record, so the exact keys survive and GoToKey is a
 * union of them instead of any string.
 */
export const GO_TO = {
  dashboard: { route: "/", screen: "navigation.dashboard" },
  companies: { route: "/companies", screen: "navigation.companies" },
  employees: { route: "/employees/:companyId", screen: "guide.screens.employees" },
  employee: { route: "/employee/:employeeId", screen: "guide.screens.employee" },
  payroll: { route: "/payroll/:companyId", screen: "guide.screens.payroll" },
  settings: { route: "/settings", screen: "navigation.settings" },
  tools: { route: "/tools", screen: "navigation.tools" },
  modules: { route: "/modules", screen: "navigation.modules" },
  notes,
  notesNew: { ...notes, opensNew: true },
  tasks,
  tasksNew: { ...tasks, opensNew: true },
  documents: { route: "/documents", screen: "documentsModule.page.title", module: "document" },
  documentEditor: {
    route: "/document-editor",
    screen: "documentsModule.page.newDocument",
    module: "document",
  },
  files: { route: "/files", screen: "filesModule.pageTitle", module: "files" },
  calendar,
  calendarNew: { ...calendar, opensNew: true },
} satisfies Record<string, Target>;

export type GoToKey = keyof typeof GO_TO;

/**
 * Widens the entry to Target, so that opensNew can be read even from entries that don't have it.
 */
export const targetOf = (key: GoToKey): Target => GO_TO[key];
/**
 * True for "employee" as well, although its route names only :employeeId: the example person is
 * looked up among a company's employees.
 */
export const needsCompany = (key: GoToKey): boolean => GO_TO[key].route.includes(":");

type Reference = string | { _id?: string } | null | undefined;

/**
 * Accepts a bare id or an object with _id. Text that fails RECORD_ID, such as "../settings", gives
 * undefined and so never becomes part of a path.
 */
export function idOf(reference: Reference): string | undefined {
  const id = typeof reference === "string" ? reference : reference?._id;
  return id && RECORD_ID.test(id) ? id : undefined;
}

export interface ExampleEmployee extends Named {
  _id?: string;
  status?: string;
  payrollId?: string | null;
  leavingDetails?: { status?: boolean } | null;
}

export interface CompanyChoice {
  _id: string;
  companyName?: string;
}

export interface GoToPlan {
  path: string;
  screen: string;
  name: string;
  /**
   * Empty when the plan leads to the screen that was asked for with nothing to explain. planGoTo
   * sets the next three; it doesn't set "readFailed" itself.
   */
  note: "" | "pickCompany" | "noEmployee" | "example" | "readFailed";
  /** Set when the user has to choose among several. */
  companies?: CompanyChoice[];
}

/** The only company. With several, the user has to choose. */
export function pickCompanyId(companies: readonly CompanyChoice[]): string | undefined {
  return companies.length === 1 ? idOf(companies[0]) : undefined;
}

/**
 * Numeric comparison puts payroll id "2" before "10"; plain text order would reverse them.
 */
const { compare } = new Intl.Collator("en", { numeric: true });

/**
 * Active people who aren't leavers are sorted with payroll ids first, then by id, then by full
 * name, so the result doesn't hang on the order of the input unless all of these tie. Gives
 * undefined when nobody qualifies.
 */
export function firstActiveEmployee(employees: readonly ExampleEmployee[]) {
  return employees
    .filter((one) => idOf(one) && one.status === "active" && one.leavingDetails?.status !== true)
    .toSorted(
      (a, b) =>
        Number(!a.payrollId) - Number(!b.payrollId) ||
        compare(a.payrollId ?? "", b.payrollId ?? "") ||
        compare(fullName(a), fullName(b)),
    )[0];
}

/**
 * Falls back to a screen that can be opened when an id is missing, so the path never keeps an
 * unfilled placeholder.
 */
export function planGoTo(
  key: GoToKey,
  found: { companyId?: string; companyName?: string; employees?: readonly ExampleEmployee[] } = {},
): GoToPlan {
  const { route, screen, opensNew } = targetOf(key);
  if (!needsCompany(key)) {
    return { path: opensNew ? `${route}?open=new` : route, screen, name: "", note: "" };
  }
  const companyId = idOf(found.companyId);
  // The companies route has no placeholder, so this inner call returns at once. The spread comes
  // first so that the note replaces the empty one.
  if (!companyId) return { ...planGoTo("companies"), note: "pickCompany" };
  if (key !== "employee") {
    const path = route.replace(":companyId", companyId);
    return { path, screen, name: found.companyName ?? "", note: "" };
  }
  const example = firstActiveEmployee(found.employees ?? []);
  // Without an example, the plan becomes the company's employee list. The company id was checked
  // above, so the inner call can't end in pickCompany.
  return example
    ? { path: `/employee/${idOf(example)}`, screen, name: fullName(example), note: "example" }
    : { ...planGoTo("employees", found), note: "noEmployee" };
}
