/** `/auth`: registration, sign-in, the own profile, passwords and e-mail confirmation. */
import type { User } from "../account.ts";
import { route, type Success, type SuccessMessage } from "./route.ts";

export type Title = NonNullable<User["title"]>;
export type Gender = NonNullable<User["gender"]>;

/** An account owner's own record. It never contains a password, only whether one is stored. */
export interface OwnerProfile extends User {
  agentGatewayPasswordSet: boolean;
}

/** A team member's own identity. The details come from the linked employee; "" where there are none. */
export interface MemberProfile {
  _id: string;
  id: string;
  type: "team";
  email?: string;
  agentId?: string;
  firstName: string;
  lastName: string;
  title: string;
  gender: string;
  /** The password is a temporary one that the owner set. */
  mustChangePassword: boolean;
}

/** The signed-in person; `type` tells the two apart. */
export type OwnProfile = OwnerProfile | MemberProfile;

export interface SignInRefusal {
  status: "error";
  /** A key of the desktop's texts, such as "auth.login_failed". */
  message: string;
  code:
    | "LOGIN_FAILED"
    | "LOGIN_LOCKED"
    | "ACCOUNT_INACTIVE"
    | "TEMP_PASSWORD_EXPIRED"
    | "EMAIL_NOT_VERIFIED";
}

/** A refused sign-in is sent with HTTP 200 too. */
export type SignInResult = SignInRefusal | { status: "success"; token: string; user: OwnProfile };

/** An empty string counts as not given. */
interface RegistrationBase {
  /** The sign-in address. Without it, `companyEmail` is used. */
  email?: string;
  password: string;
  firstName: string;
  lastName: string;
  title?: Title | "";
  gender?: Gender | "";
  companyTelephone?: string;
  companyEmail?: string;
  companyCity?: string;
  companyPostcode?: string;
  companyFullAddress?: string;
}

export interface AgentRegistration extends RegistrationBase {
  type: "agent";
  agentName: string;
  payeAgentIdCode?: string;
  agentGatewayIdentifier?: string;
  agentGatewayPassword?: string;
}

export interface EmployerRegistration extends RegistrationBase {
  type: "employer";
  companyName: string;
  companyRegistrationNumber?: string;
  establishmentDate?: string | null;
  payeReference1?: string;
  payeReference2?: string;
  accountOfficeReference?: string;
  utrNumber?: string;
  taxYear?: string;
  taxNumber?: string;
}

/** A field that is left out keeps its value. */
export interface ProfileInput {
  firstName?: string;
  lastName?: string;
  title?: Title;
  gender?: Gender;
  agentName?: string;
  payeAgentIdCode?: string;
  agentGatewayIdentifier?: string;
  /** An empty string keeps the stored password. */
  agentGatewayPassword?: string;
  agentGatewayPasswordClear?: boolean;
  /** Agents only. */
  companyFullAddress?: string;
  companyPostcode?: string;
}

export interface ValidLink {
  success: true;
  valid: true;
}

export const authApi = {
  register: route("POST", "/auth/register").typed<{
    body: AgentRegistration | EmployerRegistration;
    response: { status: "verify_email"; email: string };
  }>(),
  login: route("POST", "/auth/login").reading<{
    body: { email: string; password: string };
    response: SignInResult;
  }>(),
  me: route("GET", "/auth/me").typed<{ response: OwnProfile }>(),
  updateProfile: route("PUT", "/auth/profile").typed<{
    body: ProfileInput;
    response: Success<OwnerProfile> & SuccessMessage;
  }>(),
  checkToken: route("GET", "/auth/authcontrol").typed<{
    response: { status: "success"; message: string; valid: true; userId: string };
  }>(),
  logout: route("POST", "/auth/logout").typed<{
    response: { status: "success"; message: string };
  }>(),
  /** Ends every session; the caller continues with the returned token. */
  changePassword: route("PUT", "/auth/password").typed<{
    body: { currentPassword: string; newPassword: string };
    response: SuccessMessage & { token: string };
  }>(),
  forgotPassword: route("POST", "/auth/password/forgot").typed<{
    body: { email: string };
    response: SuccessMessage;
  }>(),
  checkResetLink: route("POST", "/auth/password/reset/check").reading<{
    body: { token: string };
    response: ValidLink;
  }>(),
  resetPassword: route("POST", "/auth/password/reset").typed<{
    body: { token: string; newPassword: string };
    response: SuccessMessage;
  }>(),
  checkEmailLink: route("POST", "/auth/email/verify/check").reading<{
    body: { token: string };
    response: ValidLink;
  }>(),
  verifyEmail: route("POST", "/auth/email/verify").typed<{
    body: { token: string };
    response: SuccessMessage;
  }>(),
  resendEmailLink: route("POST", "/auth/email/resend").typed<{
    body: { email: string };
    response: SuccessMessage;
  }>(),
};
