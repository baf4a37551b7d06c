/**
 * What the document site asks the main API on a visitor's behalf. Every call carries
 * `Authorization: Bearer <PUBLIC_VIEWER_SECRET>`, `X-Viewer-IP` and `X-Viewer-UA`.
 */
import type {
  DownloadFormat,
  FactorType,
  PublicDocument,
  RenderDocument,
  UnlockMethod,
  ViewType,
} from "../publicLink.ts";
import { type FileResponse, route } from "./route.ts";

export interface LinkRequest {
  token: string;
  expectedType: ViewType;
}

/** The refusals of the four link routes. A download's UNLOCK_REQUIRED has the code only. */
export type LinkRefusal = { success: false } & (
  | {
      code: "UNLOCK_REQUIRED";
      factor?: FactorType;
      methods?: UnlockMethod[];
      lockedUntil?: string | null;
    }
  | { code: "INVALID_ANSWER"; remaining: number }
  | { code: "LOCKED"; lockedUntil: string | null }
  | {
      code:
        | "NOT_FOUND"
        | "BAD_REQUEST"
        | "RATE_LIMITED"
        | "HTML_SANITIZE_BUSY"
        | "SERVER_ERROR"
        | "UNAUTHORIZED"
        | "SERVER_MISCONFIGURED";
    }
);

/** What a file link's download gives in place of bytes: a short-lived address in the object store. */
export interface FileAddress {
  success: true;
  url: string;
}

interface TokenCheck {
  body: { token: string };
  response: { success: true; valid: true };
}

interface Done {
  success: true;
  message: string;
}

export const documentSiteApi = {
  view: route("POST", "/internal/public-links/view").typed<{
    body: LinkRequest & { grant?: string };
    response: { success: true; doc: PublicDocument };
  }>(),
  unlock: route("POST", "/internal/public-links/unlock").typed<{
    body: LinkRequest & { method: UnlockMethod; value: string };
    response: { success: true; grant: string; grantTtlSec: number };
  }>(),
  download: route("POST", "/internal/public-links/download").typed<{
    body: LinkRequest & { grant?: string; format?: DownloadFormat };
    response: FileResponse | FileAddress;
  }>(),
  render: route("POST", "/internal/public-links/render").typed<{
    body: { renderGrant: string; resourceId: string };
    response: { success: true; doc: RenderDocument };
  }>(),
  checkResetToken: route("POST", "/internal/public-links/password-reset/check").typed<TokenCheck>(),
  resetPassword: route("POST", "/internal/public-links/password-reset/reset").typed<{
    body: { token: string; newPassword: string };
    response: Done;
  }>(),
  checkEmailToken: route("POST", "/internal/public-links/email-verify/check").typed<TokenCheck>(),
  verifyEmail: route("POST", "/internal/public-links/email-verify").typed<{
    body: { token: string };
    response: Done;
  }>(),
};
