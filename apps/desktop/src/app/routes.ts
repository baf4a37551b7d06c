/** Every page of the client. A page loads when it is first opened. */
import type { ComponentType } from "react";
import type { LoaderFunction } from "react-router";

/** A page file exports its component as default. A `loader` runs before the page renders. */
export type LoadPage = () => Promise<{ default: ComponentType; loader?: LoaderFunction }>;

/** For people who are signed out. */
export const PUBLIC_PAGES = {
  "/login": () => import("../features/auth/Login.tsx"),
  "/register": () => import("../features/auth/Register.tsx"),
} satisfies Record<string, LoadPage>;

/** For people who are signed in. These stand in the layout. */
export const PAGES = {
  "/": () => import("../features/dashboard/Dashboard.tsx"),
  "/companies": () => import("../features/companies/CompaniesPage.tsx"),
  "/company-details/:companyId": () => import("../features/companyDetails/CompanyDetailsPage.tsx"),
  "/employees/:companyId": () => import("../features/employees/EmployeesPage.tsx"),
  "/employee/:employeeId": () => import("../features/employeeProfile/EmployeeProfilePage.tsx"),
  "/payroll/:companyId": () => import("../features/payroll/Payroll.tsx"),
  "/payroll/:companyId/new": () => import("../features/payroll/NewPayRunPage.tsx"),
  "/payroll/:companyId/run/:batchId": () => import("../features/payroll/storedRun/PayRunPage.tsx"),
  "/eps/:companyId": () => import("../features/eps/Eps.tsx"),
  "/pension-contributions/:companyId": () =>
    import("../features/pensionContributions/PensionContributions.tsx"),
  "/requests": () => import("../features/requests/RequestsPage.tsx"),
  "/transfers": () => import("../features/transfers/Transfers.tsx"),
  "/my-team": () => import("../features/team/MyTeam.tsx"),
  "/team-chat": () => import("../features/chat/TeamChat.tsx"),
  "/tools": () => import("../features/tools/ToolsPage.tsx"),
  "/modules": () => import("../features/modules/ModulesPage.tsx"),
  "/notes": () => import("../features/notes/NotesPage.tsx"),
  "/tasks": () => import("../features/tasks/TasksPage.tsx"),
  "/documents": () => import("../features/documents/DocumentsPage.tsx"),
  "/document-editor": () => import("../features/documentEditor/DocumentEditorPage.tsx"),
  "/calendar": () => import("../features/calendar/CalendarPage.tsx"),
  "/files": () => import("../features/files/FilesPage.tsx"),
  "/settings": () => import("../features/settings/SettingsPage.tsx"),
  "/departments": () => import("../features/samplePages/Departments.tsx"),
  "/projects": () => import("../features/samplePages/Projects.tsx"),
  "/guide/:topicId?": () => import("./GuidePage.tsx"),
  "/support": () => import("../features/support/Support.tsx"),
} satisfies Record<string, LoadPage>;

export type PagePath = keyof typeof PAGES | keyof typeof PUBLIC_PAGES;

/** The pages that open only while their module is switched on. */
export const MODULE_OF_PAGE: Partial<Record<string, string>> = {
  "/notes": "note",
  "/tasks": "task",
  "/documents": "document",
  "/calendar": "calendar",
  "/files": "files",
} satisfies Partial<Record<PagePath, string>>;
