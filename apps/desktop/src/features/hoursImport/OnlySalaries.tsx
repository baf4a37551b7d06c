import { Banner } from "@quorvex/ui/Banner";
import { useT } from "../../shared/i18n/language.tsx";
import { hasPay } from "./mappingEdits.ts";
import type { UploadedFile } from "./stageTypes.ts";
import { texts } from "./texts.ts";

/** Says that a sheet of salaries changes none. */
export function OnlySalaries({ uploaded }: { uploaded: UploadedFile | null | undefined }) {
  const t = useT(texts);
  if (!uploaded || hasPay(uploaded.input.mapping)) return null;
  return (
    <Banner tone="info" title={t("timesheetImport.onlySalaries.title")}>
      {t("timesheetImport.onlySalaries.text")}
    </Banner>
  );
}
