/*
 * Holds the sidebar's two lists of entries and the rule that decides which one is lit. Paths of
 * company and employee pages are derived from `PAGES` and belong to the companies entry, so a new
 * page with such an id needs no change here.
 */
import {
  ArrowLeftRight,
  Blocks,
  BookOpen,
  Building2,
  Calculator,
  Inbox,
  LayoutDashboard,
  LifeBuoy,
  type LucideIcon,
  MessagesSquare,
  Settings,
  Users,
} from "lucide-react";
import type { MenuKey } from "../../shared/navigation/access.ts";
import type { en } from "../en.ts";
import { PAGES } from "../routes.ts";

export interface MenuEntry {
  path: string;
  title: keyof typeof en.navigation;
  icon: LucideIcon;
  /**
   * Handed to `canAccessMenu`; entries open to every user type simply have none.
   */
  menuKey?: MenuKey;
  /** Pages that belong to this entry but have another path. */
  also?: string[];
}

/** "/payroll/:companyId/new" → "/payroll/" */
const PAGES_OF_A_COMPANY = Object.keys(PAGES)
  .filter((path) => /:(?:company|employee)Id/u.test(path))
  .map((path) => path.slice(0, path.indexOf(":")));

export const WORK_MENU: MenuEntry[] = [
  { path: "/", title: "dashboard", icon: LayoutDashboard },
  {
    path: "/companies",
    title: "companies",
    icon: Building2,
    also: PAGES_OF_A_COMPANY,
  },
  { path: "/requests", title: "requests", icon: Inbox },
  { path: "/transfers", title: "transfers", icon: ArrowLeftRight, menuKey: "transfers" },
  { path: "/my-team", title: "myteam", icon: Users, menuKey: "myTeam" },
  { path: "/team-chat", title: "teamchat", icon: MessagesSquare, menuKey: "teamChat" },
  { path: "/tools", title: "tools", icon: Calculator },
  { path: "/modules", title: "modules", icon: Blocks },
];

export const HELP_MENU: MenuEntry[] = [
  { path: "/guide", title: "guide", icon: BookOpen },
  { path: "/support", title: "support", icon: LifeBuoy },
  { path: "/settings", title: "settings", icon: Settings },
];

/**
 * Every path starts with "/", so the dashboard needs an exact match. The others match by prefix:
 * "/payroll/42/new" starts with "/payroll/" and lights companies. A new path that begins with
 * another entry's path would light both.
 */
export function isActive({ path, also = [] }: Pick<MenuEntry, "path" | "also">, current: string) {
  if (path === "/") return current === "/";
  return [path, ...also].some((start) => current.startsWith(start));
}
