"use client";

import { ErrorCard } from "../components/ErrorCard.tsx";
import { useIsHydrated } from "../components/useIsHydrated.ts";
import { parseLocaleFromAcceptLanguage } from "../lib/i18n/locale.ts";

/** Takes its language from the browser: reading the request here would make every page dynamic. */
export default function NotFoundPage() {
  const language = useIsHydrated() ? navigator.language : null;
  return <ErrorCard slug="not-found" locale={parseLocaleFromAcceptLanguage(language)} />;
}
