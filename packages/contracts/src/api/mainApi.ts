/** Every route of the main API that a client calls, by feature. The route sweep test reads this table. */
import { benefitsApi } from "./benefits.ts";
import { documentsApi, libraryFoldersApi, pdfApi } from "./documents.ts";
import { fileFoldersApi, filesApi } from "./files.ts";
import { publicLinksApi } from "./publicLinks.ts";
import { taxFormsApi } from "./taxForms.ts";
import { epsApi } from "./eps.ts";
import { hmrcPaymentsApi } from "./hmrcPayments.ts";
import { holidayApi } from "./holiday.ts";
import { emailsApi } from "./emails.ts";
import { emailTemplatesApi } from "./emailTemplates.ts";
import { mailSettingsApi } from "./mailSettings.ts";
import { chatApi, clientChatApi } from "./chat.ts";
import { eventsApi } from "./events.ts";
import { notesApi } from "./notes.ts";
import { supportApi } from "./support.ts";
import { tasksApi } from "./tasks.ts";
import { modulesApi } from "./modules.ts";
import { authApi } from "./auth.ts";
import { payrollApi } from "./payroll.ts";
import { pensionContributionsApi } from "./pensionContributions.ts";
import { taxConfigApi } from "./taxConfig.ts";
import { teamApi } from "./team.ts";
import { logsApi } from "./logs.ts";
import { companyArchiveApi } from "./companyArchive.ts";
import { companyTransfersApi } from "./companyTransfers.ts";
import { companiesApi } from "./companies.ts";
import { payrollIdsApi } from "./payrollIds.ts";
import { employeesApi } from "./employees.ts";
import { statutoryPayApi } from "./statutoryPay.ts";
import { vehiclesApi } from "./vehicles.ts";
import { employeePensionsApi } from "./employeePensions.ts";
import { announcementsApi } from "./announcements.ts";
import { dashboardApi } from "./dashboard.ts";
import { notificationsApi } from "./notifications.ts";
import { presenceApi } from "./presence.ts";
import type { Route } from "./route.ts";
import { timesheetImportsApi } from "./timesheetImports.ts";
import { mobileAccessApi } from "./mobileAccess.ts";
import { requestsApi } from "./requests.ts";

/**
 * Gathers the route tables of the features into one object with exactly two levels: the feature,
 * then the route's name. The values are the imported tables themselves, not copies, so a route is
 * changed in its own feature's module and shows up here. `satisfies` checks that each entry holds
 * nothing but routes, yet keeps the exact type of each one; an annotation with the same `Record`
 * would widen the keys to plain strings and lose each route's own body and response types. A new
 * table has to be imported and added by hand, or code that walks this object won't see it. The
 * phone's `/v1` tables aren't in it.
 */
export const MAIN_API = {
  emails: emailsApi,
  emailTemplates: emailTemplatesApi,
  mailSettings: mailSettingsApi,
  modules: modulesApi,
  chat: chatApi,
  clientChat: clientChatApi,
  mobileAccess: mobileAccessApi,
  requests: requestsApi,
  tasks: tasksApi,
  events: eventsApi,
  notes: notesApi,
  support: supportApi,
  auth: authApi,
  taxConfig: taxConfigApi,
  team: teamApi,
  logs: logsApi,
  benefits: benefitsApi,
  eps: epsApi,
  hmrcPayments: hmrcPaymentsApi,
  holiday: holidayApi,
  payroll: payrollApi,
  pensionContributions: pensionContributionsApi,
  timesheetImports: timesheetImportsApi,
  documents: documentsApi,
  libraryFolders: libraryFoldersApi,
  files: filesApi,
  fileFolders: fileFoldersApi,
  pdf: pdfApi,
  publicLinks: publicLinksApi,
  taxForms: taxFormsApi,
  companies: companiesApi,
  companyTransfers: companyTransfersApi,
  companyArchive: companyArchiveApi,
  payrollIds: payrollIdsApi,
  employees: employeesApi,
  statutoryPay: statutoryPayApi,
  vehicles: vehiclesApi,
  employeePensions: employeePensionsApi,
  notifications: notificationsApi,
  announcements: announcementsApi,
  presence: presenceApi,
  dashboard: dashboardApi,
} satisfies Record<string, Record<string, Route>>;
