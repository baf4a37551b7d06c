import { ukToday } from "@quorvex/rules/calendar/days";
import { getConfig, listTaxYears, resolveTaxYear } from "@quorvex/rules/taxYear/taxYearConfig";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useTaxRates } from "../../shared/taxConfig/taxConfig.ts";
import { HolidayPayCard } from "./HolidayPayCard.tsx";
import { PayrollCalculatorCard } from "./PayrollCalculatorCard.tsx";
import { StudentLoanCard } from "./StudentLoanCard.tsx";
import { texts } from "./texts.ts";
import { VATCalculatorCard } from "./VATCalculatorCard.tsx";

export default function ToolsPage() {
  const t = useT(texts);
  const rates = useTaxRates();
  const active = resolveTaxYear(ukToday());
  // Until a new year's rates are published, the latest known ones serve; the header names their year.
  const label = active in rates ? active : (listTaxYears(rates).at(-1) ?? active);
  const config = getConfig(label, rates);
  const year = formatTaxYear(label);
  return (
    <Page>
      <PageHeader title={t("tools.title")} description={t("tools.description", { year })} />
      <PayrollCalculatorCard config={config} year={year} />
      <VATCalculatorCard />
      <HolidayPayCard />
      <StudentLoanCard config={config} />
    </Page>
  );
}
