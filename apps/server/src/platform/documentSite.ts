/** The public document site: the pages that links in mails open. */
import { settings } from "./settings.ts";

const ON_THIS_MACHINE = "http://127.0.0.1:3000";

/** The site's base URL, without a trailing slash. */
export function getBaseUrl(): string {
  return (settings().PUBLIC_DOCUMENT_VIEWER_URL || ON_THIS_MACHINE).replace(/\/+$/u, "");
}
