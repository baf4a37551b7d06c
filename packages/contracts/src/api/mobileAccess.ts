/** The desktop decides who may use the phone app: switches, invitations, contacts and links. */
import type {
  BulkSkipCode,
  CompanyPhoneAccess,
  ContactCandidate,
  EmployeePhoneAccess,
  InviteLetter,
  LinkRole,
  PermissionKey,
  PhoneSwitches,
  RelatedEmployee,
  SentGroup,
  ViewerPermissions,
} from "../phoneAccess.ts";
import { type FileResponse, route, type Success } from "./route.ts";

export const mobileAccessApi = {
  getEmployeeAccess: route("GET", "/mobile-access/employees/:employeeId").typed<{
    response: Success<EmployeePhoneAccess>;
  }>(),
  relatedEmployees: route("GET", "/mobile-access/employees/:employeeId/related").typed<{
    response: Success<{ items: RelatedEmployee[] }>;
  }>(),
  inviteEmployee: route("POST", "/mobile-access/employees/:employeeId/invite").typed<{
    body: { channel?: "email" | "letter"; includeEmployeeIds?: string[] };
    response: Success<{ group: SentGroup; letter?: InviteLetter }>;
  }>(),
  inviteEmployees: route("POST", "/mobile-access/companies/:companyId/invite-employees").typed<{
    body: { employeeIds: string[] };
    response: Success<{ sent: number; skipped: { employeeId: string; code: BulkSkipCode }[] }>;
  }>(),
  getCompany: route("GET", "/mobile-access/companies/:companyId").typed<{
    response: Success<CompanyPhoneAccess>;
  }>(),
  /** This and the next three routes are for the account owner only. */
  putSettings: route("PUT", "/mobile-access/companies/:companyId/settings").typed<{
    body: Partial<PhoneSwitches>;
    response: Success<{ settings: PhoneSwitches }>;
  }>(),
  relatedContacts: route("GET", "/mobile-access/companies/:companyId/contacts/related").typed<{
    query: { email: string; fromEmployeeId?: string };
    response: Success<{ items: ContactCandidate[] }>;
  }>(),
  /** `needsAdmin` warns that the Owner's link will wait for the platform's administrators. */
  inviteContact: route("POST", "/mobile-access/companies/:companyId/contacts/invite").typed<{
    body: {
      email: string;
      role: LinkRole;
      permissions?: PermissionKey[];
      includeCompanyIds?: string[];
    };
    response: Success<{ group: SentGroup; items: { companyId: string; needsAdmin: boolean }[] }>;
  }>(),
  /** A stale `expectedVersion` is refused with 409 and the stored `permissionsVersion`. */
  putLinkPermissions: route("PUT", "/mobile-access/links/:linkId/permissions").typed<{
    body: { permissions: PermissionKey[]; expectedVersion?: number };
    response: Success<ViewerPermissions>;
  }>(),
  /** `linkId` can also be the `inviteId` of a contact, whose invitation is then taken back. */
  deleteLink: route("DELETE", "/mobile-access/links/:linkId").typed<{
    response: Success<Record<string, never>>;
  }>(),
  /** The letter is always in both languages, whatever `lang` says. */
  inviteLetterPdf: route("POST", "/mobile-access/invite-letter/pdf").reading<{
    body: Omit<InviteLetter, "companies"> & {
      companies?: string[];
      name?: string;
      lang?: "en" | "tr";
    };
    response: FileResponse;
  }>(),
};
