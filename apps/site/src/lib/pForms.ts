/** How the P45 and the P60 write amounts and dates. The figures themselves come from the main API. */
import type { StoredDate } from "@quorvex/contracts/employee";
import { toYmd } from "@quorvex/rules/calendar/days";

/** The new employer's entries on the third sheet of a P45. */
export interface P45Part3Extra {
  newEmployerPayeRef: { office: string; reference: string };
  startDate: string;
  worksNumber: string;
  department: string;
  notPaidBeforeApril5: boolean;
  taxCodeInUse: string;
  taxCodeWeekMonth1?: boolean;
  taxFigureDiffers: number | null;
  jobTitle: string;
  newEmployer: { name: string; addressLines: string[]; postcode: string };
  declarationDate: string;
}

export function buildEmptyPart3(): P45Part3Extra {
  return {
    newEmployerPayeRef: { office: "", reference: "" },
    startDate: "",
    worksNumber: "",
    department: "",
    notPaidBeforeApril5: false,
    taxCodeInUse: "",
    taxCodeWeekMonth1: false,
    taxFigureDiffers: null,
    jobTitle: "",
    newEmployer: { name: "", addressLines: [], postcode: "" },
    declarationDate: "",
  };
}

const WITH_PENCE = new Intl.NumberFormat("en-GB", {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});
const WHOLE = new Intl.NumberFormat("en-GB");

/** "1,234.56"; empty for an absent amount, which is not the same as 0. */
export function gbp(pounds: number | null | undefined): string {
  return typeof pounds === "number" ? WITH_PENCE.format(pounds) : "";
}

export function gbpWhole(pounds: number): string {
  return WHOLE.format(Math.floor(pounds));
}

export function moneyCells(amount: string): { pounds: string; pence: string } {
  const [pounds = "", pence = amount ? "00" : ""] = amount.split(".");
  return { pounds, pence };
}

const HAS_TIME_ZONE = /T.*(?:Z|[+-]\d{2}:?\d{2})$/u;

/** An instant gives London's day. UTC midnight, which is how dates are stored, keeps its day. */
export function dateCells(date: StoredDate | undefined) {
  const isInstant = typeof date === "string" && HAS_TIME_ZONE.test(date);
  const [year = "", month = "", day = ""] =
    toYmd(isInstant ? new Date(date) : date)?.split("-") ?? [];
  return { day, month, year };
}
