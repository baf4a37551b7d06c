import type { AdminRole } from "@quorvex/contracts/api/admin/shared";
import {
  Activity,
  ArrowLeftRight,
  Building2,
  CalendarRange,
  ChartColumn,
  FileCheck2,
  LayoutDashboard,
  LifeBuoy,
  type LucideIcon,
  Megaphone,
  Newspaper,
  ReceiptText,
  ScrollText,
  Settings,
  Smartphone,
  Users,
} from "lucide-react";

export const BADGE_TITLES = {
  support: "Unread tickets",
  transfers: "Need an admin decision or stuck",
  owners: "Owners waiting for verification",
};

export type BadgeCounts = Record<keyof typeof BADGE_TITLES, number>;

export interface MenuEntry {
  path: string;
  label: string;
  icon: LucideIcon;
  badge?: keyof BadgeCounts;
  /** Every role by default. This only hides the link. */
  roles?: readonly AdminRole[];
}

const ADMIN_OR_ABOVE = ["super_admin", "admin"] as const;

const MENU: readonly MenuEntry[] = [
  { path: "/dashboard", label: "Dashboard", icon: LayoutDashboard },
  { path: "/live", label: "Live", icon: Activity },
  { path: "/announcements", label: "Announcements", icon: Megaphone },
  { path: "/news", label: "News", icon: Newspaper },
  { path: "/polls", label: "Polls", icon: ChartColumn },
  { path: "/support", label: "Support", icon: LifeBuoy, badge: "support" },
  { path: "/transfers", label: "Transfers", icon: ArrowLeftRight, badge: "transfers" },
  { path: "/mobile-access", label: "Mobile access", icon: Smartphone, badge: "owners" },
  { path: "/tax-years", label: "Tax Year Config", icon: CalendarRange },
  { path: "/companies", label: "Companies", icon: Building2 },
  { path: "/fps-validator", label: "FPS Validator", icon: FileCheck2, roles: ADMIN_OR_ABOVE },
  { path: "/eps-validator", label: "EPS Validator", icon: ReceiptText, roles: ADMIN_OR_ABOVE },
  { path: "/audit", label: "Audit Log", icon: ScrollText },
  { path: "/admins", label: "Admin Users", icon: Users, roles: ["super_admin"] },
  { path: "/settings", label: "Settings", icon: Settings, roles: ["super_admin"] },
];

export function menuFor(role: AdminRole | undefined): MenuEntry[] {
  return MENU.filter(({ roles }) => !roles || (role && roles.includes(role)));
}
