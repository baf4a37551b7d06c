/** Every route of the admin API, by family. The route sweep test reads this table. */
import { adminsApi } from "./admin/admins.ts";
import { auditLogsApi } from "./admin/auditLogs.ts";
import { adminAuthApi } from "./admin/auth.ts";
import { adminSettingsApi } from "./admin/settings.ts";
import { taxYearsApi } from "./admin/taxYears.ts";
import { epsValidatorApi, fpsValidatorApi } from "./admin/validator.ts";
import type { Route } from "./route.ts";

export const ADMIN_API = {
  auth: adminAuthApi,
  taxYears: taxYearsApi,
  admins: adminsApi,
  auditLogs: auditLogsApi,
  fpsValidator: fpsValidatorApi,
  epsValidator: epsValidatorApi,
  settings: adminSettingsApi,
} satisfies Record<string, Record<string, Route>>;
