/** The site's view of a shared document. What crosses to the main API is in `@quorvex/contracts`. */
import type { LinkRefusal } from "@quorvex/contracts/api/documentSite";
import type { PublicDocument as SentDocument, ViewType } from "@quorvex/contracts/publicLink";

export type DocumentType = Exclude<ViewType, "file">;
export type DocumentFormat = "html" | "pdf" | "p45-data" | "p60-data" | "file";

export type ApiErrorCode =
  | "NOT_FOUND"
  | "EXPIRED"
  | "REVOKED"
  | "TYPE_MISMATCH"
  | "RATE_LIMITED"
  | "SERVER_ERROR";

export interface PublicDocumentCompany {
  name: string;
  logoUrl?: string | null;
}

/** What the document frame shows. Every document that the main API sends fits it. */
export interface PublicDocument {
  id: string;
  type: ViewType;
  title: string;
  format: DocumentFormat;
  content: string | null;
  pdfUrl: string | null;
  /** One address from which the document downloads in any format. */
  downloadUrl?: string | null;
  company: PublicDocumentCompany;
  sharedAt: string;
  sharedByName: string;
  expiresAt: string | null;
  viewCount: number;
  watermark?: string | null;
}

export interface VerifySuccessResponse {
  success: true;
  doc: SentDocument;
}
export type VerifyErrorResponse = LinkRefusal | { success: false; code: ApiErrorCode };
export type VerifyResponse = VerifySuccessResponse | VerifyErrorResponse;

/** The grant never reaches the page's scripts. */
export interface UnlockSuccessResponse {
  success: true;
}
export interface UnlockErrorResponse {
  success: false;
  code: LinkRefusal["code"];
  remaining?: number;
  lockedUntil?: string | null;
}
export type UnlockResponse = UnlockSuccessResponse | UnlockErrorResponse;
