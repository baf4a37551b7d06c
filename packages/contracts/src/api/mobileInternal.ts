/** What the mobile API asks of the main API. Loopback only, with `MOBILE_INTERNAL_SECRET` as the bearer token. */
import { type FileResponse, route, type Success } from "./route.ts";

export const MAX_UPLOAD = 10 * 1024 * 1024;

/** The types that a phone may upload, each with the extension that the stored file gets. */
export const ALLOWED: ReadonlyMap<string, string> = new Map([
  ["application/pdf", "pdf"],
  ["image/jpeg", "jpg"],
  ["image/png", "png"],
  ["image/heic", "heic"],
  ["application/vnd.openxmlformats-officedocument.wordprocessingml.document", "docx"],
  ["application/vnd.openxmlformats-officedocument.spreadsheetml.sheet", "xlsx"],
]);

export type PhoneDocumentKind = "payslip" | "p60" | "p45" | "payrun";
export type PhoneUploadKind = "employer_file" | "request_attachment";

export type DirectorAction =
  | "list"
  | "get"
  | "start"
  | "createCode"
  | "lookupAgent"
  | "revokeCode"
  | "approve"
  | "reject"
  | "cancel"
  | "revokeArchive";

export interface DocumentAddress<Kind> {
  kind: Kind;
  /** For a payslip, the id of its publication. */
  resourceId: string;
  companyId: string;
  employeeId?: string;
}

export interface FileAddress {
  fileId: string;
  companyId: string;
}

export interface UploadedFile {
  id: string;
  name: string;
  mime: string;
  size: number;
  extension: string;
}

export const mobileInternalApi = {
  documentPdf: route("POST", "/internal/mobile/document-pdf").typed<{
    body: DocumentAddress<PhoneDocumentKind> & { version?: number };
    response: FileResponse;
  }>(),
  /** `grant` is the render cookie of the page at `base` + `path`. It lasts `ttl` seconds. */
  renderGrant: route("POST", "/internal/mobile/document-render-grant").typed<{
    body: DocumentAddress<"p60" | "p45">;
    response: { success: true; grant: string; base: string; path: string; ttl: number };
  }>(),
  filePresign: route("POST", "/internal/mobile/file-presign").typed<{
    body: {
      companyId: string;
      employeeId?: string;
      kind: PhoneUploadKind;
      originalName: string;
      mime: string;
      size: number;
      ownerAccountId: string;
    };
    response: Success<{ fileId: string; uploadUrl: string; expiresAt: string }>;
  }>(),
  /** Only the account that began the upload can complete it. */
  fileComplete: route("POST", "/internal/mobile/file-complete").typed<{
    body: FileAddress & { ownerAccountId: string };
    response: Success<{ file: UploadedFile }>;
  }>(),
  /** Checks only the company: the caller must have checked that the link may see the file. */
  fileDownload: route("POST", "/internal/mobile/file-download").typed<{
    body: FileAddress;
    response: Success<{ url: string; filename: string; mime: string; expiresAt: string }>;
  }>(),
  /** Prints a letter, and gives the address of the PDF. Checks what `fileDownload` does. */
  letterDownload: route("POST", "/internal/mobile/letter-download").typed<{
    body: { letterId: string; companyId: string };
    response: Success<{ url: string; filename: string; mime: string; expiresAt: string }>;
  }>(),
  /** A director's part in a company transfer. The shape of `data` depends on the action. */
  transfer: route("POST", "/internal/mobile/transfer").typed<{
    body: {
      action: DirectorAction;
      dir: { accountId: string; linkId: string };
      body?: { id?: string; agentCode?: string; note?: string; reason?: string; code?: string };
      opts?: { stepUp?: boolean; ip?: string; device?: string | null };
    };
    response: Success<object>;
  }>(),
};
