/*
 * Builds the download and print buttons of a document and works out which formats its menu offers
 * and where each leads. Each format becomes one entry with a translated label, a file extension
 * and a link, and `DownloadMenu` displays them. The same component serves the header and the fixed
 * bottom bar; `sticky` changes its position and makes the menu open upwards.
 */
import { DOWNLOAD_FORMATS } from "@quorvex/contracts/publicLink";
import { downloadRouteFor } from "../../lib/documentTypes.ts";
import { EXTENSIONS } from "../../lib/downloads.ts";
import { getTranslations } from "../../lib/i18n/catalogue.ts";
import type { Locale } from "../../lib/i18n/locale.ts";
import type { DocumentType } from "../../types/document.ts";
import { BAR_BUTTONS } from "../styles.ts";
import { DownloadMenu } from "./DownloadMenu.tsx";
import { PrintButton } from "./PrintButton.tsx";

/**
 * The values are keys of the message catalogue. `as const` keeps them literal, so that
 * `messages[LABELS[format]]` type-checks.
 */
const LABELS = { pdf: "downloadPdf", docx: "downloadDocx", html: "downloadHtml" } as const;
const BOTTOM_BAR =
  "fixed inset-x-0 bottom-0 z-20 justify-center border-t bg-surface/90 p-3 backdrop-blur";

export interface ActionBarProps {
  locale: Locale;
  docType: DocumentType;
  token: string;
  baseFilename: string;
  showDownload: boolean;
  externalDownloadUrl: string | null;
  /** The bottom bar of narrow screens, instead of the buttons in the header. */
  sticky?: boolean;
}

export function ActionBar(props: ActionBarProps) {
  const { docType, token, sticky = false } = props;
  const messages = getTranslations(props.locale);
  // P45 and P60 are offered as PDF only.
  const formats = docType === "p45" || docType === "p60" ? (["pdf"] as const) : DOWNLOAD_FORMATS;
  // An external URL takes the place of the site's own download route, whatever the format.
  const entries = formats.map((format) => ({
    label: messages[LABELS[format]],
    extension: EXTENSIONS[format],
    href: props.externalDownloadUrl ?? downloadRouteFor(docType, token, format),
  }));
  return (
    <div className={`no-print flex gap-2 ${sticky ? BOTTOM_BAR : ""}`}>
      {props.showDownload && (
        <DownloadMenu
          label={messages.download}
          entries={entries}
          baseFilename={props.baseFilename}
          opensUpwards={sticky}
          buttonClass={BAR_BUTTONS.primary}
        />
      )}
      <PrintButton label={messages.print} className={BAR_BUTTONS.secondary} />
    </div>
  );
}
