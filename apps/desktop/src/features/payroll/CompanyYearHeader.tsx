import { ukToday } from "@quorvex/rules/calendar/days";
import { SUPPORTED_TAX_YEARS, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { PageHeader } from "@quorvex/ui/Page";
import { useNavigate } from "react-router";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { TaxYearSelect } from "./TaxYearSelect.tsx";
import { texts } from "./texts.ts";

type Props = {
  title: string;
  companyId: string;
  year: number;
  onYearChange: (startYear: number) => void;
};

/** The header of the pages beside the Payroll page, which show one tax year of a company. */
export function CompanyYearHeader({ title, companyId, year, onYearChange }: Props) {
  const t = useT(texts);
  const navigate = useNavigate();
  const company = useLoad(() => companiesAPI.getById(companyId), [companyId]).data?.data;
  const started = SUPPORTED_TAX_YEARS.filter((start) => start <= taxYearOf(ukToday()).startYear);
  return (
    <PageHeader
      title={title}
      description={company?.companyName ?? "\u00A0"}
      back={{ label: t("payroll.title"), onClick: () => void navigate(`/payroll/${companyId}`) }}
      actions={
        <TaxYearSelect
          label={t("payroll.runs.taxYear")}
          years={started}
          value={year}
          onChange={onYearChange}
        />
      }
    />
  );
}
