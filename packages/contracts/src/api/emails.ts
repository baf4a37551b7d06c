/** The outbox, and sharing by e-mail. */
import type {
  MailContext,
  OutboxMail,
  OutboxSummary,
  OutboxMetadata,
  OutboxStatus,
  RecipientsInput,
  SendResult,
  SmtpErrorCode,
} from "../mail.ts";
import type { EmployeeMethod, LinkProtection } from "../publicLink.ts";
import { type ErrorBody, route, wholePage } from "./route.ts";

export type Delivery = "link" | "attachment";

export interface Addressed {
  to?: RecipientsInput;
  cc?: RecipientsInput;
  bcc?: RecipientsInput;
}

/** The fields that all six shares have. */
export interface ShareMailRequest extends Addressed {
  /** At most 500 characters. Required, as are `body` and `to`, except for a P45 or P60. Both may hold `{{variables}}`. */
  subject?: string;
  body?: string;
  /** The saved draft that the user started from. */
  templateId?: string;
  templateTitle?: string;
  /** A protected link (the default) or an encrypted PDF. */
  delivery?: Delivery;
  /** For an employee's document sent as an attachment: which detail is the PDF's password. */
  passwordMethod?: EmployeeMethod;
  /** For a company's document: which detail opens the link or the PDF. */
  protection?: LinkProtection;
  /** Fill the variables from this company and employee instead of the shared item's own. */
  companyId?: string;
  employeeId?: string;
  /** Send through Quorvex this time, after the account's own server failed. */
  transportOverride?: "system";
  /** Ignored: the fixed parts of every mail are English. */
  lang?: "en" | "tr";
}

export interface SendResponse extends SendResult {
  success: true;
}

export interface ShareResponse extends SendResponse {
  delivery: Delivery;
}

/** A 502 also names the failed outbox row, which can be retried. */
export interface MailErrorBody extends ErrorBody {
  outboxId?: string;
  smtpCode?: SmtpErrorCode;
}

export interface OutboxPage {
  success: true;
  items: OutboxSummary[];
  total: number;
  limit: number;
  skip: number;
}

export interface Share<Fields> {
  body: ShareMailRequest & Fields;
  response: ShareResponse;
}

export const emailsApi = {
  list: route("GET", "/emails").typed<{
    query: {
      status?: OutboxStatus;
      source?: string;
      templateId?: string;
      limit?: number;
      skip?: number;
    };
    response: OutboxPage;
  }>(),
  get: route("GET", "/emails/:id").typed<{ response: { success: true; item: OutboxMail } }>(),
  retry: route("POST", "/emails/:id/retry").typed<{
    body: { transportOverride?: "system" };
    response: SendResponse;
  }>(),
  /** Sends a saved draft to the sender's own address, and to no other. */
  sendFromTemplate: route("POST", "/emails/template/:templateId").typed<{
    body: Addressed & { context?: MailContext; metadata?: OutboxMetadata; source?: string };
    response: SendResponse;
  }>(),
  /** `html` is the editor's current content for the PDF; without it the stored HTML is printed. */
  sendDocumentShare: route("POST", "/emails/document-share", wholePage("body", "html")).typed<
    Share<{ documentId: string; html?: string }>
  >(),
  sendPayRunShare: route("POST", "/emails/payrun-share", wholePage("body")).typed<
    Share<{ payRunDocId: string }>
  >(),
  sendPayslipShare: route("POST", "/emails/payslip-share", wholePage("body", "payslipHtml")).typed<
    Share<{ payrollId: string; payslipHtml: string }>
  >(),
  sendP45Share: route("POST", "/emails/p45-share", wholePage("body")).typed<
    Share<{ employeeId: string }>
  >(),
  /** `taxYear` is the year in which the tax year starts. */
  sendP60Share: route("POST", "/emails/p60-share", wholePage("body")).typed<
    Share<{ employeeId: string; taxYear: number }>
  >(),
  sendFileShare: route("POST", "/emails/file-share", wholePage("body")).typed<
    Share<{ fileId: string }>
  >(),
};
