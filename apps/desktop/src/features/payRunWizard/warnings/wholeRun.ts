/** What the review says of the pay run as a whole, whoever is paid. */
import type { RtiSettings } from "@quorvex/contracts/company";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { taxMonth, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { config as builtIn } from "@quorvex/rules/taxYear/taxYearConfig";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";

interface Run {
  paymentDate: Day;
  today: Day;
  data: { rates: TaxYearRates; company: { rtiSettings?: Pick<RtiSettings, "annualScheme"> } };
  worked: readonly { row: Pick<WorkedRow["row"], "pal" | "supplementary"> }[];
}

/** Before the tax year, its figures may still change. Later, none of last year's may be left as they were. */
function figuresNote({ paymentDate, today, data }: Run, t: T): string | null {
  const { label, start } = taxYearOf(paymentDate);
  const provisional = data.rates[label]?.provisional?.length ?? 0;
  if (provisional === 0) return null;
  const taxYear = `20${label}`;
  if (start > today) return t("provisionalFigures", { taxYear });
  const isUntouched = provisional === builtIn[label]?.provisional?.length;
  return isUntouched ? t("lastYearsFigures", { taxYear }) : null;
}

/** Extra payments and those after somebody has left come at any time, also where all are paid once a year. */
function annualSchemeNote({ paymentDate, data, worked }: Run, t: T): string | null {
  const month = data.company.rtiSettings?.annualScheme?.payMonth;
  const isPayday = worked.some(({ row }) => !row.pal && !row.supplementary);
  if (!month || month === taxMonth(paymentDate) || !isPayday) return null;
  return t("annualScheme", { month });
}

export function wholeRunNotes(run: Run, t: T): string[] {
  return [figuresNote(run, t), annualSchemeNote(run, t)].filter((note) => note !== null);
}
