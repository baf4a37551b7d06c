/** A company's Employer Payment Summaries, and the settings that all of them share. */
import type { Company, RtiSettings } from "../company.ts";
import type { RecordId } from "../employee.ts";
import type {
  EpsCheck,
  EpsContent,
  EpsFigures,
  EpsInput,
  EpsSubmission,
  EpsValidation,
} from "../eps.ts";
import type { QueuedSubmission, StuckResolution } from "./payroll.ts";
import { route, type Success } from "./route.ts";

/**
 * The views built on this type, such as `EpsStatus`, lack `responseXML` too.
 */
export type EpsView = Omit<EpsSubmission, "responseXML"> & { _id: RecordId };

export interface EpsPreview {
  ok: boolean;
  check: EpsCheck;
  /** Both are missing if the tax year or the tax month is invalid. */
  content?: EpsContent;
  /**
   * Optional, like `content`: check for it even when the request itself succeeded.
   */
  figures?: EpsFigures;
  /** Missing if `check` has errors: no message is built then. */
  epsValidation?: EpsValidation;
  status: "ready" | "draft";
}

export interface EpsSettingsView {
  rtiSettings: RtiSettings;
  companyName?: string;
  companyType?: Company["companyType"];
  limitedCompany: boolean;
  utrValid: boolean;
}

/** Each key that is sent replaces the stored one whole. */
export type EpsSettingsChanges = Pick<
  RtiSettings,
  | "serByYear"
  | "levy"
  | "annualScheme"
  | "payePaymentFrequency"
  | "bankAccount"
  | "epsBroughtForward"
>;

/**
 * Just the fields that `pollStatus` answers with, so the caller has to merge them into the
 * `EpsView` it already holds.
 */
export type EpsStatus = Pick<
  EpsView,
  "_id" | "submissionStatus" | "hmrc" | "taxYear" | "taxMonth" | "updatedAt"
>;

const COMPANY = "/eps/company/:companyId";
/**
 * `as const` keeps the literal type "/eps/company/:companyId/:epsId"; without it the constant
 * would be a plain `string`.
 */
const EPS = `${COMPANY}/:epsId` as const;

/**
 * "/settings" stands where `EPS` has `:epsId`, so a GET of it fits the pattern of `get` as well. A
 * router that takes the first match must know `getSettings` before `get`.
 */
export const epsApi = {
  getSettings: route("GET", `${COMPANY}/settings`).typed<{ response: Success<EpsSettingsView> }>(),
  putSettings: route("PUT", `${COMPANY}/settings`).typed<{
    body: EpsSettingsChanges;
    response: Success<{ rtiSettings: RtiSettings }>;
  }>(),
  preview: route("POST", `${COMPANY}/preview`).reading<{
    body: EpsInput;
    response: Success<EpsPreview>;
  }>(),
  list: route("GET", COMPANY).typed<{
    query: { taxYearStart?: number };
    /**
     * Rows lack `epsJSON` on top of `responseXML`; `get` answers with an `EpsView`, which still
     * has it.
     */
    response: Success<Omit<EpsView, "epsJSON">[]>;
  }>(),
  create: route("POST", COMPANY).typed<{ body: EpsInput; response: Success<EpsView> }>(),
  get: route("GET", EPS).typed<{ response: Success<EpsView> }>(),
  remove: route("DELETE", EPS).typed<{ response: { success: true } }>(),
  revalidate: route("POST", `${EPS}/revalidate`).typed<{
    response: Success<EpsView> & { check: EpsCheck };
  }>(),
  submit: route("POST", `${EPS}/submit`).typed<{ response: QueuedSubmission }>(),
  pollStatus: route("POST", `${EPS}/poll-status`).typed<{ response: Success<EpsStatus> }>(),
  resolveStuck: route("POST", `${EPS}/resolve-stuck`).typed<{
    /**
     * "received" is excluded, so this route's type offers only the other actions of
     * `StuckResolution`. `confirmNotReceived` must be sent with each of them.
     */
    body: { action: Exclude<StuckResolution["action"], "received">; confirmNotReceived: boolean };
    response: Success<{ submissionStatus: "ready" | "draft" }>;
  }>(),
};
