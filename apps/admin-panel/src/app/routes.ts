/** The signed-in pages. No route checks a role: the admin API does, on every request. */
import type { ComponentType } from "react";

export const PAGES = {
  "/dashboard": () => import("../features/dashboard/DashboardPage.tsx"),
  "/support": () => import("../features/support/SupportPage.tsx"),
  "/support/:id": () => import("../features/support/SupportTicketPage.tsx"),
  "/transfers": () => import("../features/transfers/TransfersPage.tsx"),
  "/transfers/:id": () => import("../features/transfers/TransferDetailPage.tsx"),
  "/mobile-access": () => import("../features/mobileAccess/MobileAccessPage.tsx"),
  "/companies": () => import("../features/companies/CompaniesPage.tsx"),
  "/companies/:id": () => import("../features/companies/CompanyDetailPage.tsx"),
  "/live": () => import("../features/live/LivePage.tsx"),
  "/announcements": () => import("../features/announcements/AnnouncementsPage.tsx"),
  "/news": () => import("../features/news/NewsPage.tsx"),
  "/polls": () => import("../features/polls/PollsPage.tsx"),
  "/tax-years": () => import("../features/taxConfig/TaxConfigListPage.tsx"),
  "/tax-years/:id": () => import("../features/taxConfig/TaxConfigEditorPage.tsx"),
  "/fps-validator": () => import("../features/validator/FpsValidatorPage.tsx"),
  "/eps-validator": () => import("../features/validator/EpsValidatorPage.tsx"),
  "/audit": () => import("../features/audit/AuditLogPage.tsx"),
  "/admins": () => import("../features/admins/AdminUsersPage.tsx"),
  "/settings": () => import("../features/settings/SettingsPage.tsx"),
} satisfies Record<string, () => Promise<{ default: ComponentType }>>;

export type PagePath = keyof typeof PAGES | "/login";
