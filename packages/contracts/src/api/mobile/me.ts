/** The signed-in person's own account, links and devices. */
import type { LinkKind, LinkRole, LinkStatus, PermissionKey } from "../../phoneAccess.ts";
import type { PhoneNotificationPrefs } from "../../phoneEvents.ts";
import { route, type Success } from "../route.ts";
import type { AccountView, CodeAnswer, PhoneLocale, PhonePlatform } from "./auth.ts";
import type { Done, Items } from "./shared.ts";

export type EmploymentState = "active" | "left";

export interface LinkedEmployee {
  firstName: string;
  lastName: string;
  jobTitle: string;
  payrollId: string;
  start: string | null;
  end: string | null;
  state: EmploymentState;
}

export interface AccountLink {
  linkId: string;
  kind: LinkKind;
  /** Never "revoked". */
  status: LinkStatus;
  company: { id: string; name: string };
  isDefault: boolean;
  /** Employer links only. */
  role?: LinkRole | null;
  /** Viewers only: an Owner holds every key. */
  permissions?: PermissionKey[];
  /** Employee links only; null when the record can't be read. */
  employee?: LinkedEmployee | null;
}

export interface CompanyEntry {
  companyId: string;
  name: string;
  section: "current" | "previous";
  roles: { kind: LinkKind; linkId: string; role?: LinkRole }[];
}

export interface MeView {
  account: AccountView;
  /** Newest first. */
  links: AccountLink[];
  defaultLinkId: string | null;
  companies: CompanyEntry[];
}

export interface DeviceItem {
  id: string;
  platform: PhonePlatform | null;
  model: string | null;
  appVersion: string | null;
  lastUsedAt: string;
  current: boolean;
}

export const mobileMeApi = {
  getMe: route("GET", "/v1/me").typed<{ response: Success<MeView> }>(),
  /** `notificationPrefs` replaces the whole map. `locale` is also the language of this device's pushes. */
  patchMe: route("PATCH", "/v1/me").typed<{
    body: { locale?: PhoneLocale; notificationPrefs?: PhoneNotificationPrefs };
    response: Success<{ account: AccountView }>;
  }>(),
  /** Step-up "email_change". */
  startEmailChange: route("POST", "/v1/me/email-change").typed<{
    body: { newEmail: string };
    response: Success<{ challengeId: string }>;
  }>(),
  /** The open change whose code was mailed last. Both are null without one. */
  getEmailChange: route("GET", "/v1/me/email-change").typed<{
    response: Success<{ challengeId: string | null; email: string | null }>;
  }>(),
  verifyEmailChange: route("POST", "/v1/me/email-change/verify").typed<{
    body: CodeAnswer;
    response: Success<{ account: AccountView }>;
  }>(),
  getDevices: route("GET", "/v1/me/devices").typed<{ response: Items<DeviceItem> }>(),
  removeDevice: route("DELETE", "/v1/me/devices/:id").typed<{ response: Done }>(),
  /** `locale` is the language of this device's pushes. Apps of earlier releases don't send it. */
  setPushToken: route("PUT", "/v1/me/devices/current/push").typed<{
    body: { provider: "apns" | "fcm"; token: string; locale?: PhoneLocale };
    response: Done;
  }>(),
  /** Step-up "export". When the job can't be queued: 503 `MOBILE_EXPORT_UNAVAILABLE`. */
  requestDataExport: route("POST", "/v1/me/export").typed<{
    response: Success<{ status: "queued" }>;
  }>(),
  /** Step-up "delete_account". */
  deleteAccount: route("DELETE", "/v1/me").typed<{ response: Success<{ deleted: true }> }>(),
};
