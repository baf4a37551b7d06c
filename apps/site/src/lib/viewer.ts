/** What the site knows about the visitor of a request. */
import type { Locale } from "./i18n/locale.ts";
import { isBehindCdn } from "./settings.ts";

export const LANGUAGE_HEADER = "x-viewer-accept-language";
const CDN_ADDRESS_HEADER = "x-viewer-cf-ip";

export interface ViewerContext {
  ip?: string;
  userAgent?: string;
  locale?: Locale;
}

/** Replaces any `x-viewer-*` header that the visitor sent, because the address keys the rate limits. */
export function withViewerHeaders(incoming: Headers): Headers {
  const headers = new Headers([...incoming].filter(([name]) => !name.startsWith("x-viewer-")));
  const language = incoming.get("accept-language");
  const cdnAddress = incoming.get("cf-connecting-ip");
  if (language) headers.set(LANGUAGE_HEADER, language);
  if (cdnAddress && isBehindCdn()) headers.set(CDN_ADDRESS_HEADER, cdnAddress);
  return headers;
}

export function getViewerContextFromHeaders(
  headers: Pick<Headers, "get">,
  locale: Locale,
): ViewerContext {
  const fromCdn = isBehindCdn() ? headers.get(CDN_ADDRESS_HEADER) : null;
  // Our reverse proxy appends the last entry. The visitor can write all the others.
  const fromProxy = headers.get("x-forwarded-for")?.split(",").at(-1)?.trim();
  return {
    ip: fromCdn || fromProxy || undefined,
    userAgent: headers.get("user-agent") ?? undefined,
    locale,
  };
}
