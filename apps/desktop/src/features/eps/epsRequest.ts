/** The employer's choices for one EPS. */
import type { DeMinimisSector, EpsInput } from "@quorvex/contracts/eps";
import { namesSectors, STATE_AID_SECTORS } from "@quorvex/rules/rti/stateAid";

/** Months are texts, as their selects hold them; "" is no choice. */
export interface EpsForm {
  noPaymentFrom: string;
  /**
   * If empty while a first month is chosen, the period is that one month.
   */
  noPaymentTo: string;
  inactiveMonths: string;
  empAllce: "" | "yes" | "no";
  sectors: DeMinimisSector[];
  /**
   * Null is no entry; 0 is a figure and is sent.
   */
  cisSuffered: number | null;
  includeAccount: boolean;
  forYear: boolean;
  schemeCeased: boolean;
  /**
   * May outlive an unticked schemeCeased; epsRequestOf blanks it then.
   */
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

/** The chosen sectors after a tick or an untick. "NA" says that there is no sector, so it stands alone. */
export function withSector(
  chosen: readonly DeMinimisSector[],
  sector: DeMinimisSector,
  isTicked: boolean,
): DeMinimisSector[] {
  // Filtering the fixed list, rather than adding to the chosen one, keeps the order stable and
  // rules out duplicates.
  return STATE_AID_SECTORS.filter((one) => {
    if (one === sector) return isTicked;
    // Ticking NA removes Agri and Indust, and ticking Agri removes NA. Unticking rules nothing
    // out.
    const isRuledOut = isTicked && (sector === "NA" || one === "NA");
    return chosen.includes(one) && !isRuledOut;
  });
}

/** The form with an earlier EPS's choices. */
export function formOf(input: EpsInput): EpsForm {
  // Undoes epsRequestOf, so that an earlier EPS can fill the form. Missing parts become the values
  // of EMPTY_FORM.
  const { noPayment, inactivity, cisSuffered, final } = input;
  return {
    noPaymentFrom: String(noPayment?.fromMonth ?? ""),
    noPaymentTo: String(noPayment?.toMonth ?? ""),
    inactiveMonths: String(inactivity?.months ?? ""),
    empAllce: input.empAllce ?? "",
    sectors: STATE_AID_SECTORS.filter((sector) => input.deMinimis?.[sector]),
    cisSuffered: cisSuffered === undefined ? null : Number(cisSuffered),
    includeAccount: input.includeAccount ?? false,
    forYear: final?.forYear ?? false,
    schemeCeased: final?.schemeCeased ?? false,
    dateCeased: final?.dateCeased ?? "",
  };
}

/**
 * Sends only what the form shows for this year and month. Spreading "" or false adds no key, so an
 * unanswered question is absent from the request rather than empty.
 */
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
  // A tick made in month 12 stays in the form when another month is chosen, but doesn't count
  // there.
  const forYear = form.forYear && month === 12;
  const hasSectors = namesSectors(taxYearStart, empAllce) && sectors.length > 0;
  // From "3" with no end gives months 3 to 3, while an end without a start is left out.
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
    ...(hasSectors && { deMinimis: Object.fromEntries(sectors.map((sector) => [sector, true])) }),
    ...(cisSuffered !== null && { cisSuffered }),
    ...(form.includeAccount && { includeAccount: true }),
    ...((forYear || schemeCeased) && {
      final: { forYear, schemeCeased, dateCeased: schemeCeased ? dateCeased : "" },
    }),
  };
}
