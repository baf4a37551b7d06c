import { Clock, FileX, Hourglass, ServerCrash, ShieldOff, TriangleAlert } from "lucide-react";
import type { ErrorSlug } from "../lib/errors.ts";
import { getTranslations } from "../lib/i18n/catalogue.ts";
import type { Locale } from "../lib/i18n/locale.ts";
import { BRAND_URL, SUPPORT_EMAIL } from "../lib/settings.ts";
import { CardPage } from "./CardPage.tsx";
import { PRIMARY_BUTTON, SECONDARY_BUTTON } from "./styles.ts";

const LOOKS = {
  "not-found": { icon: FileX, tone: "accent" },
  "rate-limited": { icon: Hourglass, tone: "warning" },
  "server-error": { icon: ServerCrash, tone: "danger" },
  expired: { icon: Clock, tone: "warning" },
  revoked: { icon: ShieldOff, tone: "danger" },
  "type-mismatch": { icon: TriangleAlert, tone: "warning" },
} as const;

export function ErrorCard({ slug, locale }: { slug: ErrorSlug; locale: Locale }) {
  const { brand, errors, backToHome, getHelp } = getTranslations(locale);
  return (
    <CardPage locale={locale} brand={brand} brandUrl={BRAND_URL} {...LOOKS[slug]} {...errors[slug]}>
      <div className="flex flex-col gap-2">
        <a href={BRAND_URL} className={PRIMARY_BUTTON}>
          {backToHome}
        </a>
        <a href={`mailto:${SUPPORT_EMAIL}`} className={SECONDARY_BUTTON}>
          {getHelp}
        </a>
      </div>
    </CardPage>
  );
}
