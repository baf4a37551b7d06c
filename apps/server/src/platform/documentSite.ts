/** The public document site: the pages that links in mails open. */
import { settings } from "./settings.ts";

const ON_THIS_MACHINE = "http://127.0.0.1:3000";

const withoutTrailingSlash = (url: string): string => url.replace(/\/+$/u, "");

/** The site's base URL, without a trailing slash. */
export function getBaseUrl(): string {
  return withoutTrailingSlash(settings().PUBLIC_DOCUMENT_VIEWER_URL || ON_THIS_MACHINE);
}

/** Where the PDF printer opens the site: never for a link that somebody else follows. */
export function getPrintBaseUrl(): string {
  return withoutTrailingSlash(settings().PRINT_DOCUMENT_VIEWER_URL || getBaseUrl());
}
