/** The signed-in pages. No route checks a role: the admin API does, on every request. */
import type { ComponentType } from "react";

export const PAGES = {
  "/dashboard": () => import("../features/dashboard/DashboardPage.tsx"),
  "/tax-years": () => import("../features/taxConfig/TaxConfigListPage.tsx"),
  "/tax-years/:id": () => import("../features/taxConfig/TaxConfigEditorPage.tsx"),
  "/fps-validator": () => import("../features/validator/FpsValidatorPage.tsx"),
  "/eps-validator": () => import("../features/validator/EpsValidatorPage.tsx"),
  "/audit": () => import("../features/audit/AuditLogPage.tsx"),
  "/admins": () => import("../features/admins/AdminUsersPage.tsx"),
  "/settings": () => import("../features/settings/SettingsPage.tsx"),
} satisfies Record<string, () => Promise<{ default: ComponentType }>>;

export type PagePath = keyof typeof PAGES | "/login";
