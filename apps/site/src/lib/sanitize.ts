import { tooComplex } from "@quorvex/rules/html/complexity";
import { SHARED_DOCUMENT } from "@quorvex/rules/html/profiles";
import { rebuildWith } from "@quorvex/rules/html/rebuild";

/** Gives the same markup on the server and in the browser. Input that is too complex gives nothing. */
export function sanitizeHtml(html: string): string {
  return tooComplex(html) ? "" : (rebuildWith(SHARED_DOCUMENT, html) ?? "");
}
