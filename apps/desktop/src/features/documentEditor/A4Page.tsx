import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { listenToDrags } from "./page/dragVariable.ts";
import { caretAtStart } from "./page/dom.ts";
import {
  A4_HEIGHT_MM,
  MARGIN_MM,
  pageCountOf,
  TEXT_HEIGHT_PX,
  TEXT_WIDTH_PX,
} from "./page/geometry.ts";
import { listenToPage } from "./page/listeners.ts";
import { LOOK_CSS } from "./page/look.ts";
import type { PageEditor } from "./page/pageEditor.ts";
import { BORDER_CSS } from "./page/tables.ts";
import { MISSING_VALUES } from "./companies.ts";
import "./page/page.css";
import { texts } from "./texts.ts";

const RECOUNT_DELAY_MS = 300;
/** A style sheet, so that the mark is never stored with the letter. */
const WITHOUT_VALUE = [...MISSING_VALUES].map((value) => `[data-value=${JSON.stringify(value)}]`);
const MISSING_CSS = `.page-content .variable-highlight:is(${WITHOUT_VALUE.join()}) { background: var(--warning-soft); box-shadow: 0 0 0 1px var(--warning); }`;
const PAGE_CSS = `.page-content { min-height: ${TEXT_HEIGHT_PX}px; }\n${LOOK_CSS}\n${BORDER_CSS}\n${MISSING_CSS}`;

interface Props {
  editor: PageEditor;
  pageCount: number;
  onPageCount: (count: number) => void;
  onTableSettings: (table: HTMLTableElement) => void;
}

/** The paper: one long sheet, as wide as the printed text, with a marker where each page ends. */
export function A4Page({ editor, pageCount, ...props }: Props) {
  const host = useRef<HTMLDivElement>(null);
  const indicator = useRef<HTMLDivElement>(null);
  const onTableSettings = useEffectEvent(props.onTableSettings);
  const checkPageBreaks = useEffectEvent(() =>
    props.onPageCount(pageCountOf(editor.page.offsetHeight)),
  );

  useLayoutEffect(() => {
    const { page } = editor;
    host.current?.append(page);
    page.focus({ preventScroll: true });
    caretAtStart(page.querySelector(":scope > :not(.company-card, table)") ?? page);
    return () => page.remove();
  }, [editor]);

  useEffect(() => {
    const listening = new AbortController();
    listenToPage(editor, (table) => onTableSettings(table), listening.signal);
    if (indicator.current) listenToDrags(editor, indicator.current, listening.signal);
    let timer: number | undefined;
    const observer = new ResizeObserver(() => {
      clearTimeout(timer);
      timer = window.setTimeout(() => checkPageBreaks(), RECOUNT_DELAY_MS);
    });
    observer.observe(editor.page);
    checkPageBreaks();
    return () => {
      listening.abort();
      observer.disconnect();
      clearTimeout(timer);
    };
  }, [editor]);

  return (
    // `contain` keeps even a fixed element of a stored document on the paper.
    <div className="light mx-auto w-fit rounded-sm bg-white px-5 py-10 text-ink shadow-popup ring-1 ring-black/8 contain-paint @4xl:px-22 @4xl:py-24">
      <style>{PAGE_CSS}</style>
      <div className="relative" style={{ width: TEXT_WIDTH_PX }}>
        <div ref={host} />
        {Array.from({ length: pageCount - 1 }, (_, index) => (
          <PageBreak key={index} page={index + 2} />
        ))}
        <div
          ref={indicator}
          hidden
          className="pointer-events-none absolute top-0 left-0 w-0.5 bg-accent"
        />
      </div>
    </div>
  );
}

function PageBreak({ page }: { page: number }) {
  const t = useT(texts);
  const band = "page-transition-area absolute inset-x-0 bg-danger/4";
  const height = `${MARGIN_MM}mm`;
  return (
    <div
      className="pointer-events-none absolute -inset-x-3 select-none @4xl:-inset-x-19"
      style={{ top: `${(page - 1) * A4_HEIGHT_MM}mm` }}
    >
      <div className={`${band} top-transition bottom-0`} style={{ height }} />
      <div className={`${band} bottom-transition top-0`} style={{ height }} />
      <div className="page-break absolute inset-x-0 h-px bg-danger/60" />
      <div
        data-page={page}
        className="page-number group pointer-events-auto absolute right-0 -translate-y-1/2 cursor-help rounded-sm border border-danger/60 bg-white px-1.5 text-2xs font-medium text-danger"
      >
        {t("documentEditor.page.label", { n: page })}
        <span className="page-number-tooltip absolute top-full right-0 mt-1 hidden w-max rounded-md bg-ink px-2 py-1 text-xs text-white group-hover:block">
          {t("documentEditor.page.breakTooltip")}
        </span>
      </div>
    </div>
  );
}
