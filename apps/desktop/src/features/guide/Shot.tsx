import { Dialog } from "@quorvex/ui/Dialog";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { useTheme } from "../../shared/theme/theme.tsx";
import { screenshotUrl } from "./screenshots.ts";
import { texts } from "./texts.ts";

/** A step's screenshot in the current theme. A click enlarges it. */
export function Shot({ name, alt }: { name: string; alt: string }) {
  const t = useT(texts);
  const url = screenshotUrl(name, useTheme().theme);
  const [isZoomed, setZoomed] = useState(false);
  if (!url) return null;
  return (
    <>
      <button
        type="button"
        title={t("guide.zoom")}
        onClick={() => setZoomed(true)}
        className="max-w-full cursor-zoom-in self-start overflow-clip rounded-lg border border-line-strong"
      >
        <img src={url} alt={alt} loading="lazy" className="max-h-130 max-w-full object-contain" />
      </button>
      {isZoomed && (
        <Dialog size="full" title={alt} onClose={() => setZoomed(false)}>
          <img src={url} alt={alt} className="mx-auto max-w-full rounded-lg border" />
        </Dialog>
      )}
    </>
  );
}
