/*
 * Shows a text in a scrolling monospace box, under a heading when a title is given. Only the first
 * 50,000 characters reach the page, so 60,000 characters lose their last 10,000 and a note below
 * names the limit. Exactly 50,000 appear whole, without the note.
 */
import { Scroller } from "@quorvex/ui/Scroller";
import { formatNumber } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** Laying out megabytes of text would freeze the page. */
const MAX_SHOWN = 50_000;

export function TextView({ title, text }: { title?: string; text: string }) {
  const t = useT(texts);
  return (
    <div className="flex flex-col gap-1.5">
      {title && <h3 className="text-sm font-semibold">{title}</h3>}
      <Scroller className="max-h-80 rounded-lg border bg-sunken">
        <pre className="p-3 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
          {text.slice(0, MAX_SHOWN)}
        </pre>
      </Scroller>
      {text.length > MAX_SHOWN && (
        <p className="text-xs text-muted">
          {t("backup.truncated", { count: formatNumber(MAX_SHOWN, 0) })}
        </p>
      )}
    </div>
  );
}
