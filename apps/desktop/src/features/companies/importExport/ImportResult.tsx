import { Banner } from "@quorvex/ui/Banner";
import { Card } from "@quorvex/ui/Card";
import { Scroller } from "@quorvex/ui/Scroller";
import { CircleCheck, CircleX } from "lucide-react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import { type CompanyImportResult, type FailedRow, NOT_SENT } from "./runCompanyImport.ts";

const OUTCOMES = {
  success: { tone: "success", icon: CircleCheck, title: "importWizard.done" },
  partial: { tone: "warning", icon: CircleX, title: "importWizard.companyResult.partialTitle" },
  error: { tone: "danger", icon: CircleX, title: "importWizard.errorTitle" },
} as const;

function outcomeOf({ created, total }: CompanyImportResult) {
  if (created === 0) return OUTCOMES.error;
  return created === total ? OUTCOMES.success : OUTCOMES.partial;
}

function failureLine(row: FailedRow, t: T): string {
  const n = row.rowNumber;
  const which = [t("importWizard.companyResult.row", { n }), row.name !== `#${n}` && row.name];
  if (row.field === "companyType") {
    return `${which.filter(Boolean).join(", ")}: ${t("importWizard.companyTypeWords")}`;
  }
  const why = [
    t.find(`importWizard.companyFields.${row.field}`),
    row.code === NOT_SENT ? t("importWizard.companyResult.notSent") : serverErrorText(row, t),
  ];
  return `${which.filter(Boolean).join(", ")}: ${why.filter(Boolean).join(" — ")}`;
}

export function ImportResult({ result }: { result: CompanyImportResult }) {
  const t = useT(texts);
  const { created, total, failed } = result;
  const { title, ...look } = outcomeOf(result);
  return (
    <>
      <Banner {...look} title={t(title)}>
        {total === 0
          ? t("importWizard.companyResult.noRows")
          : t("importWizard.companyResult.summary", { created, total, failed: failed.length })}
      </Banner>
      {failed.length > 0 && (
        <Card
          flush
          title={t("importWizard.companyResult.notAdded")}
          description={created > 0 && t("importWizard.companyResult.onlyFailedAgain")}
        >
          <Scroller className="max-h-64">
            <ul className="divide-y text-sm">
              {failed.map((row) => (
                <li key={row.index} className="px-5 py-2">
                  {failureLine(row, t)}
                </li>
              ))}
            </ul>
          </Scroller>
        </Card>
      )}
    </>
  );
}
