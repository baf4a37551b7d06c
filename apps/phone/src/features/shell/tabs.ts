/** Which tab bar belongs to a path. Paths are as the router reports them: without their group. */
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import { PATHS } from "../../lib/paths";

/**
 * The order is the order on the bar, and `FORMER_EMPLOYEE_TABS` depends on it too.
 */
const EMPLOYEE_TABS = [
  { key: "home", label: "payslips.tabHome", icon: "home", path: PATHS.employee },
  { key: "payslips", label: "payslips.tabPayslips", icon: "receipt", path: PATHS.payslips },
  { key: "documents", label: "payslips.tabDocuments", icon: "doc", path: PATHS.documents },
  { key: "requests", label: "payslips.tabRequests", icon: "tray", path: PATHS.requests },
  { key: "chat", label: "payslips.tabChat", icon: "chat", path: PATHS.chat },
] as const;

const EMPLOYER_TABS = [
  { key: "home", label: "employer.tabHome", icon: "home", path: PATHS.employer },
  { key: "payruns", label: "employer.tabPayruns", icon: "run", path: PATHS.payruns },
  { key: "payments", label: "employer.tabPayments", icon: "bank", path: PATHS.payments },
  { key: "employees", label: "employer.tabEmployees", icon: "users", path: PATHS.employees },
  { key: "more", label: "employer.tabMore", icon: "more", path: PATHS.more },
] as const;

/**
 * The first three: home, payslips and documents. A tab moved or inserted among them changes what
 * former employees can open from the bar.
 */
const FORMER_EMPLOYEE_TABS = EMPLOYEE_TABS.slice(0, 3);

export type Tab = (typeof EMPLOYEE_TABS | typeof EMPLOYER_TABS)[number];

/** Without a group and without a final slash. */
export const norm = (path = ""): string => path.replace("/(app)", "").replace(/(?<=.)\/$/u, "");

/**
 * "/employee/documents" splits into "", "employee" and "documents", so the second part is the
 * area. A path such as "/requests" names no role and takes the stored one, or employee if none is
 * stored.
 */
export function roleFor(pathname: string, storedRole: LinkKind | null): LinkKind {
  const [, area] = pathname.split("/");
  return area === "employee" || area === "employer" ? area : (storedRole ?? "employee");
}

/**
 * `former` matters only to employees; an employer gets the same tabs either way.
 */
export function tabsFor(role: LinkKind, former: boolean): readonly Tab[] {
  if (role === "employer") return EMPLOYER_TABS;
  return former ? FORMER_EMPLOYEE_TABS : EMPLOYEE_TABS;
}

/** Null on every screen that is no tab's root. */
export function activeTabFor(pathname: string, role: LinkKind, former = false): Tab["key"] | null {
  // Compares whole paths, not beginnings: "/employee/" matches home once its slash is gone, but
  // "/employee/payslips/abc" matches nothing. A former employee on "/chat" gets null too, because
  // that tab isn't in their list.
  return tabsFor(role, former).find(({ path }) => norm(path) === norm(pathname))?.key ?? null;
}
