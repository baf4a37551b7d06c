import { Badge } from "@quorvex/ui/Badge";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

/** The first cell of a totals row. It says so when refused payments are missing from the totals. */
export function TotalLabel({ refused }: { refused: number }) {
  const t = useT(texts);
  return (
    <span className="flex items-center gap-2">
      {t("createPayrollPage.table.total")}
      {refused > 0 && (
        <Badge tone="danger">{t("createPayrollPage.table.incomplete", { count: refused })}</Badge>
      )}
    </span>
  );
}
