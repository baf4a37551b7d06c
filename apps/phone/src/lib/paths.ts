/** The routes that the app's core opens. */
export const PATHS = {
  appearanceSetup: "/appearance-setup",
  lock: "/lock",
  /** Asks for the current PIN first if there is one. */
  setupLock: "/setup-lock",
  login: "/(auth)/login",
  sessionEnded: "/(auth)/login?reason=expired",
  deviceCode: "/(auth)/device-code",
  totp: "/(auth)/totp",
  forgot: "/(auth)/forgot",
  updateRequired: "/(auth)/update-required",
  inviteCode: "/(auth)/invite/code",
  createAccount: "/(auth)/create-account",
  chooseStart: "/(app)/choose-start",
  companies: "/(app)/companies",
  notifications: "/(app)/notifications",
  totpSetup: "/(app)/employer/totp-setup",
  employee: "/(app)/employee",
  payslips: "/(app)/employee/payslips",
  newJob: "/(app)/employee/discovered",
  documents: "/(app)/employee/documents",
  requests: "/(app)/requests",
  chat: "/(app)/chat",
  employer: "/(app)/employer",
  payruns: "/(app)/employer/payruns",
  payments: "/(app)/employer/payments",
  employees: "/(app)/employer/employees",
  more: "/(app)/employer/more",
  staff: "/(app)/employer/staff",
  companyFiles: "/(app)/employer/files",
  team: "/(app)/employer/team",
  viewerAccess: "/(app)/employer/viewer-access",
  staffPayslip: "/(app)/employer/payslip",
  transfers: "/(app)/employer/transfers",
  profile: "/(app)/profile",
  changeEmail: "/(app)/profile/email",
  appearance: "/(app)/profile/appearance",
  notificationPrefs: "/(app)/profile/notifications",
  changePassword: "/(app)/profile/password",
  devices: "/(app)/profile/devices",
  security: "/(app)/profile/security",
  myData: "/(app)/profile/data",
} as const;

/**
 * Shared by the two functions below, so that a path which `invitePath` builds is one that
 * `isInvitePath` recognises.
 */
const INVITE_PREFIX = "/(auth)/invite/";

/**
 * The token is encoded to stay a single path segment: "a/b" gives "/(auth)/invite/a%2Fb".
 * Unencoded, its slash would begin another segment, and a "?" would begin the query.
 */
export const invitePath = (token: string): string => INVITE_PREFIX + encodeURIComponent(token);
/**
 * Compares the beginning only, so it is true for `PATHS.inviteCode` as well as for a path with a
 * token. The group is part of the prefix: "/invite/abc" gives false, and so does null.
 */
export const isInvitePath = (path: string | null): boolean =>
  path?.startsWith(INVITE_PREFIX) ?? false;
