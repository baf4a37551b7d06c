/** Documents, their HTML sanitiser, the object store, the PDF printer and the public document site. */
import { address, atLeast, count, optional } from "./fields.ts";

export const documentsSettings = {
  HTML_SANITIZE_WORKERS: atLeast(1, 2),
  HTML_SANITIZE_MAX_QUEUE: atLeast(1, 32),
  HTML_SANITIZE_TIMEOUT_MS: atLeast(100, 3_000),

  R2_ACCOUNT_ID: optional,
  R2_ACCESS_KEY_ID: optional,
  R2_SECRET_ACCESS_KEY: optional,
  R2_BUCKET: optional,
  R2_REGION: optional,
  /** Another S3-compatible store, addressed path-style. Replaces the account id and the region. */
  R2_ENDPOINT: address,
  /** The region for which requests to `R2_ENDPOINT` are signed. */
  R2_SIGNING_REGION: optional,
  /** "0" leaves an upload's size unsigned. */
  R2_SIGN_CONTENT_LENGTH: optional,
  R2_TIMEOUT_MS: count(60_000),

  /** Only needed where Chromium is not in one of the usual places. */
  CHROMIUM_PATH: optional,
  /** Prints at once. One account takes all but one of these places, so that others never wait for it. */
  PDF_MAX_CONCURRENT: atLeast(1, 3),
  PDF_MAX_QUEUE: atLeast(1, 32),
  /** For one print, from opening its page to the finished PDF. */
  PDF_PRINT_TIMEOUT_MS: count(60_000),

  PUBLIC_DOCUMENT_VIEWER_URL: optional,
  /** Where this process finds the site to print a P45 or a P60, if it can't reach the public address. */
  PRINT_DOCUMENT_VIEWER_URL: address,
};
