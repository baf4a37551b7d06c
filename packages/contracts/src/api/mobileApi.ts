/** Every route of the mobile API, by family. The route sweep test reads this table. */
import { mobileAuthApi, mobileMetaApi } from "./mobile/auth.ts";
import { mobileChatApi } from "./mobile/chat.ts";
import { mobileDownloadApi, mobileEmployeeApi } from "./mobile/employee.ts";
import { mobileEmployerApi } from "./mobile/employer.ts";
import { mobileInvitesApi, mobileLinksApi } from "./mobile/invites.ts";
import { mobileMeApi } from "./mobile/me.ts";
import { mobileNotificationsApi } from "./mobile/notifications.ts";
import { mobileRequestsApi } from "./mobile/requests.ts";
import { mobileTransfersApi } from "./mobile/transfers.ts";
import type { Route } from "./route.ts";

export const MOBILE_API = {
  meta: mobileMetaApi,
  auth: mobileAuthApi,
  invites: mobileInvitesApi,
  links: mobileLinksApi,
  me: mobileMeApi,
  employee: mobileEmployeeApi,
  employer: mobileEmployerApi,
  requests: mobileRequestsApi,
  notifications: mobileNotificationsApi,
  transfers: mobileTransfersApi,
  chat: mobileChatApi,
  downloads: mobileDownloadApi,
} satisfies Record<string, Record<string, Route>>;
