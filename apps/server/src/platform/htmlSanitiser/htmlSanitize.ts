/** The server's entry to the HTML sanitiser in `@quorvex/rules/html`. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { tooComplex } from "@quorvex/rules/html/complexity";
import { MAIL, MAIL_DRAFT, RICH } from "@quorvex/rules/html/profiles";
import { rebuildWith } from "@quorvex/rules/html/rebuild";
import { CodedError } from "../codedError.ts";

/** The 400 refusal of a route that was asked to store such input. */
export const HTML_TOO_COMPLEX: Refusal = {
  code: "HTML_TOO_COMPLEX",
  tr: "İçerik çok büyük veya çok iç içe",
  en: "The content is too large or too deeply nested",
};

export type SanitizeKind = "rich" | "mail";
export interface SanitizeOptions {
  /** For mail drafts: a URL may be a single `{{variable}}`, which is filled in later. */
  allowPlaceholderUrls?: boolean;
}

/** Sanitises input that passed `tooComplex`. Throws `HTML_TOO_COMPLEX` if that estimate was wrong. */
export function rebuildHtml(
  kind: SanitizeKind,
  html: string,
  { allowPlaceholderUrls = false }: SanitizeOptions = {},
): string {
  const mail = allowPlaceholderUrls ? MAIL_DRAFT : MAIL;
  const clean = rebuildWith(kind === "mail" ? mail : RICH, html);
  if (clean === null) throw new CodedError(HTML_TOO_COMPLEX.code, HTML_TOO_COMPLEX.en);
  return clean;
}

/**
 * This and `sanitizeMailHtml` run on the calling thread, so use them only for small input. Input that
 * is too complex gives an empty string: check `tooComplex` first if the result is stored.
 */
export function sanitizeRichHtml(html: string | null | undefined): string {
  return !html || tooComplex(html) ? "" : rebuildHtml("rich", html);
}

export function sanitizeMailHtml(
  html: string | null | undefined,
  options?: SanitizeOptions,
): string {
  return !html || tooComplex(html) ? "" : rebuildHtml("mail", html, options);
}
