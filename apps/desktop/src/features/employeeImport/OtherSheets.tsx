import { Banner } from "@quorvex/ui/Banner";
import { useT } from "../../shared/i18n/language.tsx";
import type { ImportTable } from "./core/table.ts";
import { texts } from "./texts.ts";

/** Names the lists of the workbook that the import leaves out. */
export function OtherSheets({ sheets }: { sheets: ImportTable["otherSheets"] }) {
  const t = useT(texts);
  if (!sheets) return null;
  const names = sheets.map(({ name, rows }) =>
    t("importWizard.otherSheets.sheet", { name, count: rows }),
  );
  return (
    <Banner
      tone="warning"
      title={t("importWizard.otherSheets.title", { sheets: names.join(", ") })}
    >
      {t("importWizard.otherSheets.text")}
    </Banner>
  );
}
