/** The public document site: the pages that links in mails open. */
import { settings } from "./settings.ts";

const ON_THIS_MACHINE = "http://127.0.0.1:3000";

/** Its base address, without a slash at the end. */
export function getBaseUrl(): string {
  return (settings().PUBLIC_DOCUMENT_VIEWER_URL || ON_THIS_MACHINE).replace(/\/+$/u, "");
}
