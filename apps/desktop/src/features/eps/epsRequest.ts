/** The employer's choices for one EPS. */
import type { DeMinimisSector, EpsInput } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { taxMonth, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";

/** The last tax year in which a claim of the Employment Allowance names its state aid sectors. */
export const DE_MINIMIS_YEAR = 2025;

/** Months are texts, as their selects hold them; "" is no choice. */
export interface EpsForm {
  noPaymentFrom: string;
  noPaymentTo: string;
  inactiveMonths: string;
  empAllce: "" | "yes" | "no";
  sectors: DeMinimisSector[];
  cisSuffered: number | null;
  includeAccount: boolean;
  forYear: boolean;
  schemeCeased: boolean;
  dateCeased: string;
}

export const EMPTY_FORM: EpsForm = {
  noPaymentFrom: "",
  noPaymentTo: "",
  inactiveMonths: "",
  empAllce: "",
  sectors: [],
  cisSuffered: null,
  includeAccount: false,
  forYear: false,
  schemeCeased: false,
  dateCeased: "",
};

/** The month whose EPS is due next: up to the 19th, that is the tax month that ended on the 5th. */
export function defaultMonth(year: number, today: Day): number {
  const dueFor = addDays(today, -14);
  const { startYear } = taxYearOf(dueFor);
  if (startYear === year) return taxMonth(dueFor);
  return startYear > year ? 12 : 1;
}

export function epsRequestOf(form: EpsForm, taxYearStart: number, month: number): EpsInput {
  const {
    noPaymentFrom,
    noPaymentTo,
    inactiveMonths,
    empAllce,
    sectors,
    cisSuffered,
    schemeCeased,
    dateCeased,
  } = form;
  const forYear = form.forYear && month === 12;
  const namesSectors = taxYearStart === DE_MINIMIS_YEAR && empAllce === "yes" && sectors.length > 0;
  return {
    taxYearStart,
    taxMonth: month,
    ...(noPaymentFrom && {
      noPayment: {
        fromMonth: Number(noPaymentFrom),
        toMonth: Number(noPaymentTo || noPaymentFrom),
      },
    }),
    ...(inactiveMonths && { inactivity: { months: Number(inactiveMonths) } }),
    ...(empAllce && { empAllce }),
    ...(namesSectors && { deMinimis: Object.fromEntries(sectors.map((sector) => [sector, true])) }),
    ...(cisSuffered !== null && { cisSuffered }),
    ...(form.includeAccount && { includeAccount: true }),
    ...((forYear || schemeCeased) && {
      final: { forYear, schemeCeased, dateCeased: schemeCeased ? dateCeased : "" },
    }),
  };
}
