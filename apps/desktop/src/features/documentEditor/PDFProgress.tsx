/*
 * Turns one boolean into the whole life of a bar: hidden, counting up, full for half a second,
 * then hidden again.
 */
import { Progress } from "@quorvex/ui/Progress";
import { useEffect, useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/**
 * The bar gains one percent per step. The first tick shows 0, so 95 is reached on tick 96, after
 * about 4.8 seconds.
 */
const STEP_MS = 50;
const WAITING_PERCENT = 95;
const DONE_SHOWN_MS = 500;

/** The printer reports no progress, so the bar advances with time and waits near its end. */
export function PDFProgress({ isGenerating }: { isGenerating: boolean }) {
  const t = useT(texts);
  const [percent, setPercent] = useState<number | null>(null);

  useEffect(() => {
    if (!isGenerating) {
      const hiding = setTimeout(() => setPercent(null), DONE_SHOWN_MS);
      return () => clearTimeout(hiding);
    }
    let steps = 0;
    const stepping = setInterval(() => setPercent(Math.min(steps++, WAITING_PERCENT)), STEP_MS);
    return () => clearInterval(stepping);
  }, [isGenerating]);

  if (percent === null) return null;
  // The counter stops short of the end, so 100 is put in its place until the timer above clears
  // it.
  const value = isGenerating ? percent : 100;
  return (
    <div className="absolute bottom-4 left-1/2 w-64 -translate-x-1/2 rounded-lg border bg-raised p-3 shadow-popup">
      <Progress label={t("documentEditor.pdf.generating")} value={value} detail={`${value}%`} />
    </div>
  );
}
