/** Every route of the admin API, by family. The route sweep test reads this table. */
import { adminsApi } from "./admin/admins.ts";
import { adminAnnouncementsApi } from "./admin/announcements.ts";
import { auditLogsApi } from "./admin/auditLogs.ts";
import { adminAuthApi } from "./admin/auth.ts";
import { adminCompaniesApi } from "./admin/companies.ts";
import { adminMobileAccessApi } from "./admin/mobileAccess.ts";
import { adminSupportApi } from "./admin/support.ts";
import { adminTransfersApi } from "./admin/transfers.ts";
import { adminLiveApi } from "./admin/live.ts";
import { adminNewsApi } from "./admin/news.ts";
import { adminPollsApi } from "./admin/polls.ts";
import { adminSettingsApi } from "./admin/settings.ts";
import { taxYearsApi } from "./admin/taxYears.ts";
import { epsValidatorApi, fpsValidatorApi } from "./admin/validator.ts";
import type { Route } from "./route.ts";

/**
 * Gathers the route tables of the admin API into one object, so that code can walk them by family
 * and then by route name. `satisfies` checks that each family holds nothing but `Route` values,
 * yet keeps the exact keys and the types of each route; an annotation with the same `Record` type
 * would widen them to plain strings and `Route`. A new family has to be added here to be part of
 * the table.
 */
export const ADMIN_API = {
  auth: adminAuthApi,
  taxYears: taxYearsApi,
  admins: adminsApi,
  auditLogs: auditLogsApi,
  fpsValidator: fpsValidatorApi,
  epsValidator: epsValidatorApi,
  settings: adminSettingsApi,
  companies: adminCompaniesApi,
  transfers: adminTransfersApi,
  support: adminSupportApi,
  mobileAccess: adminMobileAccessApi,
  announcements: adminAnnouncementsApi,
  news: adminNewsApi,
  polls: adminPollsApi,
  live: adminLiveApi,
} satisfies Record<string, Record<string, Route>>;
