/** The employer's side of the phone app. `:linkId` is one of the caller's active employer links. */
import type { PermissionKey, ViewerPermissions } from "../../phoneAccess.ts";
import type { UploadedFile } from "../mobileInternal.ts";
import { type MaybeRepeated, route, type SentOnce, type Success } from "../route.ts";
import type {
  ContactList,
  EmployerHome,
  EmployerLink,
  FileBrowser,
  HoursOptions,
  HoursPeriodKey,
  LinkPermissions,
  PaymentMonthDetail,
  PaymentYear,
  PayRunDetail,
  PayRunRow,
  SavedHours,
  StaffCard,
  StaffRow,
} from "./employerViews.ts";
import type { EmploymentState } from "./me.ts";
import type { PayslipDetail } from "./payslips.ts";
import type {
  Done,
  DownloadAddress,
  FileAddress,
  Items,
  UploadAddress,
  UploadRequest,
} from "./shared.ts";

/**
 * Declares what an employer can read and change in a company from the phone. `getCompanies` comes
 * first: it gives the `linkId` with which the other paths start. Lists then lead to details,
 * through the `batchId` of a pay run, the `employeeId` of a staff row and the `pubId` of a
 * payslip. Payslips and pay runs are downloaded in two steps, as these routes answer only with an
 * address to fetch. An upload takes the opposite way: `presignFile` gives the address, and
 * `completeFile` follows once the file is there.
 */
export const mobileEmployerApi = {
  getCompanies: route("GET", "/v1/companies").typed<{ response: Items<EmployerLink> }>(),
  getHome: route("GET", "/v1/companies/:linkId/home").typed<{ response: Success<EmployerHome> }>(),
  getPayruns: route("GET", "/v1/companies/:linkId/payruns").typed<{
    /** The start year; every year by default. */
    query: { taxYear?: number | string };
    response: Items<PayRunRow>;
  }>(),
  getPayrun: route("GET", "/v1/companies/:linkId/payruns/:batchId").typed<{
    /**
     * `rows` is absent without view.personPay while `totals` still comes, so a total must not be
     * worked out by adding up the rows.
     */
    response: Success<PayRunDetail>;
  }>(),
  downloadPayrun: route("POST", "/v1/companies/:linkId/payruns/:batchId/download").typed<{
    response: Success<DownloadAddress>;
  }>(),
  getPayments: route("GET", "/v1/companies/:linkId/payments").typed<{
    /** 2026 or "26-27"; anything else means the current tax year. */
    query: { taxYear?: number | string };
    /**
     * `dueNext` need not be among `items`: in the first month of 2026-27 it can be the last
     * payment of 2025-26, so its own `taxYear` counts.
     */
    response: Success<PaymentYear>;
  }>(),
  getPaymentMonth: route("GET", "/v1/companies/:linkId/payments/:taxYear/:month").typed<{
    /**
     * An example of `credit`: with an `hmrc.amount` of 900 and breakdown lines that come to 1,000
     * it is -100, a credit of 100 that has been used.
     */
    response: Success<PaymentMonthDetail>;
  }>(),
  getEmployees: route("GET", "/v1/companies/:linkId/employees").typed<{
    query: { status?: EmploymentState; q?: string };
    /**
     * In a row, an absent `lastNet` means that the caller may not see it; null doesn't mean a
     * refusal.
     */
    response: Success<{ items: StaffRow[]; counts: { active: number; left: number } }>;
  }>(),
  getEmployee: route("GET", "/v1/companies/:linkId/employees/:employeeId").typed<{
    /**
     * `recentPayslips` supplies the `pubId` for the three payslip routes below. It is absent
     * without view.personPay, which is not the same as an empty list.
     */
    response: Success<StaffCard>;
  }>(),
  getEmployeePayslip: route(
    "GET",
    "/v1/companies/:linkId/employees/:employeeId/payslips/:pubId",
  ).typed<{ response: Success<PayslipDetail> }>(),
  previewEmployeePayslip: route(
    "POST",
    "/v1/companies/:linkId/employees/:employeeId/payslips/:pubId/preview",
  ).typed<{ response: Success<DownloadAddress> }>(),
  downloadEmployeePayslip: route(
    "POST",
    "/v1/companies/:linkId/employees/:employeeId/payslips/:pubId/download",
  ).typed<{ response: Success<DownloadAddress> }>(),
  getEmployeeHours: route("GET", "/v1/companies/:linkId/employees/:employeeId/hours").typed<{
    /**
     * Two things can rule out entering hours: a `salaryType` other than "hourly", and a null
     * `periodType`.
     */
    response: Success<HoursOptions>;
  }>(),
  saveEmployeeHours: route("POST", "/v1/companies/:linkId/employees/:employeeId/hours").typed<{
    /** `periodStart` counts before `periodKey`, which means another period once midnight has ended one. */
    body: SentOnce & { periodKey: HoursPeriodKey; periodStart?: string; hours: number | string };
    /**
     * `period` gives the dates that the hours belong to. The key alone is ambiguous: "this",
     * chosen just before midnight on a period's last day, means the next period when it is sent
     * just after.
     */
    response: Success<SavedHours & MaybeRepeated>;
  }>(),
  getFiles: route("GET", "/v1/companies/:linkId/files").typed<{
    query: { folderId?: string };
    response: Success<FileBrowser>;
  }>(),
  getFileUrl: route("GET", "/v1/companies/:linkId/files/:id/url").typed<{
    response: Success<FileAddress & { mime: string }>;
  }>(),
  presignFile: route("POST", "/v1/companies/:linkId/files/presign").typed<{
    body: UploadRequest;
    response: Success<UploadAddress>;
  }>(),
  completeFile: route("POST", "/v1/companies/:linkId/files/:fileId/complete").typed<{
    /**
     * There is no body: the `fileId` in the path alone says which upload has finished.
     */
    response: Success<{ file: UploadedFile }>;
  }>(),
  getContacts: route("GET", "/v1/companies/:linkId/contacts").typed<{
    /**
     * The two lists carry different ids, `linkId` in `items` and `inviteId` in `invited`;
     * `removeContact` takes either.
     */
    response: Success<ContactList>;
  }>(),
  /** Owners only. Step-up "contact_invite". */
  inviteViewer: route("POST", "/v1/companies/:linkId/contacts").typed<{
    body: { email: string; permissions: PermissionKey[] };
    /**
     * With a null `inviteId` the caller has no id by which `removeContact` could take the
     * invitation back.
     */
    response: Success<{ inviteId: string | null; groupId: string }>;
  }>(),
  /** Owners only. Step-up "permissions". */
  setContactPermissions: route("PUT", "/v1/companies/:linkId/contacts/:id/permissions").typed<{
    /**
     * `expectedVersion` lets the server notice a change made in between, as when two Owners both
     * start from version 4. A call without it gives nothing to compare.
     */
    body: { permissions: PermissionKey[]; expectedVersion?: number };
    response: Success<ViewerPermissions>;
  }>(),
  /** Owners only. `id` is a Viewer's `linkId`, or an `inviteId`, whose invitation is then taken back. */
  removeContact: route("DELETE", "/v1/companies/:linkId/contacts/:id").typed<{ response: Done }>(),
  getMyPermissions: route("GET", "/v1/companies/:linkId/me/permissions").typed<{
    /**
     * An Owner's list holds all keys, so a screen can test for a key without looking at `role`
     * first.
     */
    response: Success<LinkPermissions>;
  }>(),
};
