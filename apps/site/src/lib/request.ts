/** The request being served. Calling any of these makes a page dynamic. */
import { cookies, headers } from "next/headers";
import { grantCookieName } from "./grant.ts";
import { getTranslations, type Messages } from "./i18n/catalogue.ts";
import { type Locale, parseLocaleFromAcceptLanguage } from "./i18n/locale.ts";
import { getViewerContextFromHeaders, LANGUAGE_HEADER, type ViewerContext } from "./viewer.ts";

export async function getRequestLocale(): Promise<Locale> {
  const all = await headers();
  return parseLocaleFromAcceptLanguage(all.get(LANGUAGE_HEADER) ?? all.get("accept-language"));
}

export async function getRequestTexts(): Promise<{ locale: Locale; messages: Messages }> {
  const locale = await getRequestLocale();
  return { locale, messages: getTranslations(locale) };
}

export async function getViewerContext(): Promise<ViewerContext> {
  return getViewerContextFromHeaders(await headers(), await getRequestLocale());
}

export async function readGrant(token: string): Promise<string | undefined> {
  return (await cookies()).get(grantCookieName(token))?.value;
}
