import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import type { Locale } from "../lib/i18n/locale.ts";
import { Brand } from "./Brand.tsx";

const TONES = {
  accent: "bg-accent-soft text-accent-ink",
  danger: "bg-danger-soft text-danger",
  warning: "bg-warning-soft text-warning",
};

interface CardPageProps {
  locale: Locale;
  brand?: string;
  /** Makes the logo a link. */
  brandUrl?: string;
  icon: LucideIcon;
  tone?: keyof typeof TONES;
  title: string;
  description?: string;
  /** A line under the card. */
  note?: string;
  isWide?: boolean;
  children: ReactNode;
}

/** The layout of every small page: one centred card. */
export function CardPage(props: CardPageProps) {
  const { locale, brand, brandUrl, icon: Icon, tone = "accent", title, description, note } = props;
  const logo = <Brand name={brand} />;
  return (
    <main
      lang={locale}
      className="flex min-h-dvh flex-col items-center justify-center gap-5 px-4 py-8"
    >
      <div
        className={`w-full rounded-xl border bg-surface p-6 shadow-card sm:p-8 ${props.isWide ? "max-w-2xl" : "max-w-md"}`}
      >
        <div className="flex flex-col items-center text-center">
          {brandUrl === undefined ? (
            logo
          ) : (
            <a href={brandUrl} className="flex rounded-md">
              {logo}
            </a>
          )}
          <span className={`mt-7 grid size-14 place-items-center rounded-full ${TONES[tone]}`}>
            <Icon className="size-6" />
          </span>
          <h1 className="mt-4 text-xl font-semibold tracking-tight text-balance">{title}</h1>
          {description && (
            <p className="mt-2 leading-relaxed text-balance text-muted">{description}</p>
          )}
        </div>
        <div className="mt-6 flex flex-col gap-4">{props.children}</div>
      </div>
      {note && <p className="max-w-md text-center text-sm text-balance text-muted">{note}</p>}
    </main>
  );
}
