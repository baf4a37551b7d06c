import type { ImportFile } from "@quorvex/contracts/hoursImport";
import { Banner } from "@quorvex/ui/Banner";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** Names the sheets of the workbook whose hours the import leaves out. */
export function OtherSheets({ file }: { file: Pick<ImportFile, "otherSheets"> | undefined }) {
  const t = useT(texts);
  const { otherSheets = [] } = file ?? {};
  if (otherSheets.length === 0) return null;
  const sheets = otherSheets.map((name) => `“${name}”`).join(", ");
  return (
    <Banner tone="warning" title={t("timesheetImport.otherSheets.title", { sheets })}>
      {t("timesheetImport.otherSheets.text")}
    </Banner>
  );
}
