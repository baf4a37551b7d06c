/** Documents, their HTML sanitiser and the public document site. */
import { atLeast, optional } from "./fields.ts";

export const documentsSettings = {
  HTML_SANITIZE_WORKERS: atLeast(1, 2),
  HTML_SANITIZE_MAX_QUEUE: atLeast(1, 32),
  HTML_SANITIZE_TIMEOUT_MS: atLeast(100, 3_000),

  PUBLIC_DOCUMENT_VIEWER_URL: optional,
};
