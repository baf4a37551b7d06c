/*
 * Renders the bar that stays at the top while a document scrolls. It names the company and the
 * document, links to the brand's site and holds the theme switch. The action settings pass through
 * untouched to `ActionBar`, which is hidden here on narrow screens because `DocumentShell` shows
 * its bottom bar there.
 */
import { getTranslations } from "../../lib/i18n/catalogue.ts";
import { BRAND_URL } from "../../lib/settings.ts";
import type { PublicDocument } from "../../types/document.ts";
import { ThemeToggle } from "../theme/ThemeToggle.tsx";
import { ActionBar, type ActionBarProps } from "./ActionBar.tsx";

/**
 * Whatever is not `doc` lands in `actions`, so a new `ActionBar` prop needs no change here.
 */
export function Header({ doc, ...actions }: ActionBarProps & { doc: PublicDocument }) {
  const { brand, themeLight, themeDark, themeSystem } = getTranslations(actions.locale);
  // `||` rather than `??` makes an empty logo URL fall back to the site's logo too. The logo's
  // `alt` is empty because the company name stands beside it.
  return (
    <header className="no-print sticky top-0 z-20 border-b bg-surface">
      <div className="mx-auto flex max-w-225 items-center gap-2 px-4 pt-3 pb-1.5">
        <div className="min-w-0 flex-1">
          <div className="flex items-center gap-3">
            <img
              src={doc.company.logoUrl || "/logo.svg"}
              alt=""
              className="size-9 shrink-0 object-contain"
            />
            <div className="min-w-0">
              <p className="truncate font-semibold">{doc.company.name}</p>
              <h1 className="truncate text-sm text-muted">{doc.title}</h1>
            </div>
          </div>
          <a
            href={BRAND_URL}
            target="_blank"
            rel="noopener noreferrer"
            className="ml-12 flex h-6 w-fit items-center gap-1.5 text-xs text-muted hover:text-ink"
          >
            <img src="/logo.svg" alt="" width={12} height={12} />
            {brand}
          </a>
        </div>
        <div className="max-sm:hidden">
          <ActionBar {...actions} />
        </div>
        <ThemeToggle labels={{ light: themeLight, dark: themeDark, system: themeSystem }} />
      </div>
    </header>
  );
}
