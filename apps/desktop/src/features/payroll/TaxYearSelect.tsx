import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";

type Props = {
  label: string;
  years: readonly number[];
  value: number;
  onChange: (startYear: number) => void;
};

/** Offers the given start years and the current one, newest first. */
export function TaxYearSelect({ label, years, value, onChange }: Props) {
  const offered = [...new Set([taxYearOf(ukToday()).startYear, value, ...years])].toSorted(
    (a, b) => b - a,
  );
  return (
    <CustomSelect
      hideLabel
      label={label}
      className="w-30"
      value={String(value)}
      onChange={(year) => onChange(Number(year))}
      options={offered.map((year) => ({ value: String(year), label: formatTaxYear(year) }))}
    />
  );
}
