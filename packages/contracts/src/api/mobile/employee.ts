/** The employee's side of the phone app. `:linkId` is one of the caller's active employee links. */
import type { Day } from "../../payPeriod.ts";
import { type FileResponse, route, type Success } from "../route.ts";
import type { AccountLink } from "./me.ts";
import type { PayslipDetail, PubSummary } from "./payslips.ts";
import type { Done, DownloadAddress, FileAddress, Items } from "./shared.ts";

/** The company has moved to another payroll team. Either name may be empty. */
export interface TransferNotice {
  id: string;
  completedAt: string;
  fromAgentName: string;
  toAgentName: string;
}

export interface EmployeeHome {
  latestPayslip: PubSummary | null;
  /** The requests that wait for the employee's answer. */
  openRequests: number;
  unreadChat: number;
  /** Present when the P60 of the last ended tax year, such as "2025-26", exists. */
  p60Ready?: { taxYear: string };
  transferNotice: TransferNotice | null;
}

export interface DocumentRef {
  kind: "payslip" | "p60" | "p45";
  /** For a payslip. */
  pubId?: string;
  /** For a P60: the start year, 2025 or "2025". */
  taxYear?: number | string;
}

export interface P60Item {
  /** Such as "2025-26". */
  taxYear: string;
  state: "ready" | "not_ended" | "not_eligible";
  /** Also P60_YEAR_NOT_ENDED in the weeks after the year's end: older apps know no other word for "not yet". */
  reasonCode?: "P60_YEAR_NOT_ENDED" | "P60_LEAVER" | "P60_NO_PAY";
  /** With "not_ended": the day by which the employer has to give it. */
  dueBy?: Day;
}

export interface P45State {
  state: "ready" | "not_given" | "not_left" | "not_ready";
  reasonCode?: "P45_DECEASED";
}

export interface SharedDocument {
  id: string;
  kind: "file";
  name: string;
  mime: string;
  size: number;
  sharedAt: string;
}

export const mobileEmployeeApi = {
  /** `defaultLinkId` is the default among the employee links. */
  getEmployments: route("GET", "/v1/employments").typed<{
    response: Success<{ items: AccountLink[]; defaultLinkId: string | null }>;
  }>(),
  getHome: route("GET", "/v1/employments/:linkId/home").typed<{
    response: Success<EmployeeHome>;
  }>(),
  markNoticeSeen: route("POST", "/v1/employments/:linkId/notice/seen").typed<{
    body: { transferId: string };
    response: Done;
  }>(),
  getPayslips: route("GET", "/v1/employments/:linkId/payslips").typed<{
    /** One of `taxYears`. */
    query: { taxYear?: string };
    response: Success<{ taxYears: string[]; items: PubSummary[] }>;
  }>(),
  getPayslip: route("GET", "/v1/employments/:linkId/payslips/:pubId").typed<{
    response: Success<PayslipDetail>;
  }>(),
  getPayslipHtml: route("GET", "/v1/employments/:linkId/payslips/:pubId/html").typed<{
    query: { version?: number };
    response: Success<{ html: string }>;
  }>(),
  downloadDocument: route("POST", "/v1/employments/:linkId/documents/download").typed<{
    body: DocumentRef;
    response: Success<DownloadAddress>;
  }>(),
  previewDocument: route("POST", "/v1/employments/:linkId/documents/preview").typed<{
    body: DocumentRef;
    response: Success<DownloadAddress>;
  }>(),
  getP60s: route("GET", "/v1/employments/:linkId/p60").typed<{ response: Items<P60Item> }>(),
  getP45: route("GET", "/v1/employments/:linkId/p45").typed<{ response: Success<P45State> }>(),
  getSharedDocuments: route("GET", "/v1/employments/:linkId/documents").typed<{
    response: Items<SharedDocument>;
  }>(),
  getSharedDocumentUrl: route("GET", "/v1/employments/:linkId/documents/:id/url").typed<{
    response: Success<FileAddress>;
  }>(),
};

export const mobileDownloadApi = {
  /** The `url` of a `DownloadAddress`. */
  download: route("GET", "/v1/dl/:token").typed<{ response: FileResponse }>(),
};
