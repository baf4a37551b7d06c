"use client";

import { useEffect, useMemo, useRef } from "react";
import { sanitizeHtml } from "../../lib/sanitize.ts";
import type { DocumentType } from "../../types/document.ts";
import { keepFitted, shrinkToFit } from "./fitToWidth.ts";
import { IsolatedHtml } from "./IsolatedHtml.tsx";
import { Watermark } from "./Watermark.tsx";

const LANDSCAPE_PAGE = "@page { size: A4 landscape; margin: 0 }";

interface HtmlRendererProps {
  content: string;
  /** The rules of the utility classes in `content`. */
  utilityCss: string;
  watermark?: string | null;
  docType: DocumentType;
}

/**
 * A transform leaves the layout height unchanged, so the frame is given the scaled height. Paper
 * of 1123 by 794 px in a 375 px frame gets a scale of about 0.334 and a frame height of about 265
 * px. When the paper fits, the inline height is cleared.
 */
function fitPayslip(paper: HTMLElement, frame: HTMLElement): void {
  const scale = shrinkToFit(paper, frame);
  frame.style.height = scale === null ? "" : `${paper.offsetHeight * scale}px`;
}

/** Starts afresh when the content changes, because the new content has another height. */
export function HtmlRenderer({ content, ...paper }: HtmlRendererProps) {
  const cleanHtml = useMemo(() => sanitizeHtml(content), [content]);
  return <Paper key={cleanHtml} content={cleanHtml} {...paper} />;
}

function Paper({ content, utilityCss, watermark, docType }: HtmlRendererProps) {
  const frameRef = useRef<HTMLDivElement>(null);
  const paperRef = useRef<HTMLElement>(null);
  const isPayslip = docType === "payslip";

  // Only payslips are scaled. The function that `keepFitted` returns serves as the effect's
  // cleanup. The content can be left out of the dependencies because its change remounts `Paper`
  // through the key, which fits it again.
  useEffect(() => {
    const [paper, frame] = [paperRef.current, frameRef.current];
    return isPayslip && paper && frame ? keepFitted(() => fitPayslip(paper, frame)) : undefined;
  }, [isPayslip]);

  return (
    <div
      ref={frameRef}
      className={`relative mx-auto ${isPayslip ? "max-w-[1123px] overflow-hidden rounded-sm shadow-popup" : "max-w-[210mm]"}`}
    >
      {isPayslip && <style>{LANDSCAPE_PAGE}</style>}
      {/* Not the visitor's language: in Turkish, capitals by CSS would turn "i" into "İ". */}
      <article
        ref={paperRef}
        lang="en"
        className={`paper ${isPayslip ? "paper-landscape" : "paper-portrait"}`}
      >
        <IsolatedHtml cleanHtml={content} css={utilityCss} />
      </article>
      {watermark && <Watermark text={watermark} />}
    </div>
  );
}
