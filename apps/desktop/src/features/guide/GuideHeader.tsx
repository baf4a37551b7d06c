import { IconTile } from "@quorvex/ui/IconTile";
import { BookOpen } from "lucide-react";
import type { ReactNode } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

type Props = { onHome: () => void; below?: ReactNode; children?: ReactNode };

export function GuideHeader({ onHome, below, children }: Props) {
  const t = useT(texts);
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-3">
        <h1>
          <button
            type="button"
            title={t("guide.home")}
            onClick={onHome}
            className="flex items-center gap-3 rounded-lg text-left"
          >
            <IconTile icon={BookOpen} className="size-11" />
            <span>
              <span className="block text-xl font-bold tracking-tight">{t("guide.title")}</span>
              <span className="block text-muted">{t("guide.subtitle")}</span>
            </span>
          </button>
        </h1>
        {children}
      </div>
      {below}
    </div>
  );
}
