import { Banner } from "@quorvex/ui/Banner";
import { FileDrop } from "@quorvex/ui/FileDrop";
import { Progress } from "@quorvex/ui/Progress";
import { FileCheck } from "lucide-react";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { extensionsOf, type FileFormat } from "./readFile.ts";
import { texts } from "./texts.ts";
import type { ChosenFile } from "./useChosenFile.ts";

/** The rows of a sheet light up one after another. */
function SheetAnimation() {
  return (
    <svg viewBox="0 0 96 72" aria-hidden className="mx-auto h-20">
      <rect x="1" y="1" width="94" height="70" rx="8" fill="var(--sunken)" stroke="var(--line)" />
      {[0, 1, 2, 3].map((row) => (
        <g
          key={row}
          fill="var(--accent)"
          className="motion-safe:animate-pulse"
          style={{ animationDuration: "4s", animationDelay: `${row / 2}s` }}
        >
          <circle cx="16" cy={15 + row * 14} r="4" />
          <rect
            x="26"
            y={12 + row * 14}
            width={56 - (row % 2) * 16}
            height="6"
            rx="3"
            opacity="0.4"
          />
        </g>
      ))}
    </svg>
  );
}

type Props = { format?: FileFormat; chosen: ChosenFile; label?: string; hint?: string };

export function FileStep({ format, chosen, label, hint }: Props) {
  const t = useT(texts);
  const { file, error, progress } = chosen;
  if (progress !== undefined) {
    return (
      <div className="mx-auto flex w-full max-w-sm flex-col gap-5 py-8">
        <SheetAnimation />
        <Progress label={t("importWizard.reading", { name: file?.name ?? "" })} value={progress} />
      </div>
    );
  }
  return (
    <>
      <FileDrop
        label={label ?? t("importWizard.chooseFile")}
        accept={extensionsOf(format)}
        error={error}
        onFiles={([first]) => chosen.choose(first)}
      >
        {hint ?? t("importWizard.fileHint")}
      </FileDrop>
      {file && (
        <Banner
          icon={FileCheck}
          tone="info"
        >{`${file.name} · ${formatFileSize(file.size)}`}</Banner>
      )}
    </>
  );
}
