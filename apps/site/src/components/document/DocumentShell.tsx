/*
 * Puts the header, the footer, a skip link and the download and print actions around a document
 * passed in as children. The action settings are worked out once from the document and handed to
 * both places that show the buttons. Styles at the `sm` breakpoint then leave only one of the two
 * visible.
 */
import type { ReactNode } from "react";
import { canDownloadDocument, externalDownloadUrlOf, safeBasename } from "../../lib/downloads.ts";
import { getTranslations } from "../../lib/i18n/catalogue.ts";
import type { Locale } from "../../lib/i18n/locale.ts";
import type { DocumentType, PublicDocument } from "../../types/document.ts";
import { ActionBar } from "./ActionBar.tsx";
import { Footer } from "./Footer.tsx";
import { Header } from "./Header.tsx";

interface DocumentShellProps {
  doc: PublicDocument;
  locale: Locale;
  docType: DocumentType;
  token: string;
  children: ReactNode;
}

/** The frame around every opened document. */
export function DocumentShell({ doc, locale, docType, token, children }: DocumentShellProps) {
  // Header and bottom bar must offer the same downloads, so both spread this one object.
  const actions = {
    locale,
    docType,
    token,
    baseFilename: safeBasename(doc.title),
    showDownload: canDownloadDocument(doc),
    externalDownloadUrl: externalDownloadUrlOf(doc),
  };
  // Payslips are laid out in landscape and need the wider column.
  const maxWidth = docType === "payslip" ? "max-w-300" : "max-w-225";
  // `isolate` on `main` keeps z-indexes inside the document from rising above the header. The skip
  // link jumps to the id on `main`, so the two must match.
  return (
    <div lang={locale} className="flex min-h-dvh flex-col">
      <a
        href="#document"
        className="no-print fixed top-2 left-2 z-30 rounded-md bg-accent px-4 py-2 font-medium text-white not-focus:sr-only"
      >
        {getTranslations(locale).skipToContent}
      </a>
      <Header doc={doc} {...actions} />
      <main
        id="document"
        className={`isolate mx-auto w-full flex-1 scroll-mt-24 py-4 sm:px-4 ${maxWidth}`}
      >
        <div className="lg:px-4">{children}</div>
      </main>
      <div className="no-print h-20 sm:hidden">
        <ActionBar {...actions} sticky />
      </div>
      <Footer doc={doc} locale={locale} />
    </div>
  );
}
