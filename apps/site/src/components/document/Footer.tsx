/*
 * Renders the small print under a document: who shared it and when, how often it was viewed, when
 * it expires and a notice with the current year.
 */
import { ukToday } from "@quorvex/rules/calendar/days";
import { formatDate, joinParts } from "../../lib/formats.ts";
import { getTranslations } from "../../lib/i18n/catalogue.ts";
import { type Locale, t } from "../../lib/i18n/locale.ts";
import type { PublicDocument } from "../../types/document.ts";

export function Footer({ doc, locale }: { doc: PublicDocument; locale: Locale }) {
  const messages = getTranslations(locale);
  // The name is that of the document's company: its office has shared it. Some documents have no company.
  const company = doc.sharedByName && t(messages.company, { name: doc.sharedByName });
  const sharedOn = t(messages.sharedOn, { date: formatDate(doc.sharedAt, locale) });
  // Without an expiry date this stays falsy, as `company` does without a name, and `joinParts`
  // receives it like that.
  const expiry =
    doc.expiresAt && t(messages.expiresOn, { date: formatDate(doc.expiresAt, locale) });
  // The larger bottom padding on narrow screens lets the text scroll clear of the fixed action
  // bar.
  return (
    <footer className="no-print mx-auto max-w-225 space-y-1 px-4 pt-2 pb-22 text-center text-xs text-muted sm:pb-8">
      <p>{joinParts(" · ", company, sharedOn)}</p>
      <p>{joinParts(" · ", t(messages.viewCount, { count: doc.viewCount }), expiry)}</p>
      <p>{t(messages.footerNotice, { year: ukToday().slice(0, 4) })}</p>
    </footer>
  );
}
