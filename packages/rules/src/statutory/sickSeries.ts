/** The terms that apply to a whole series of linked sickness: earnings, eligibility and last payable day. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SickPayWarning } from "@quorvex/contracts/statutoryPay";
import { addDays } from "../calendar/days.ts";
import { type Fraction, isLess, wholePence } from "./fraction.ts";
import { aweFraction, type SickAbsence } from "./sickAbsences.ts";
import type { SickRun, SickSeries } from "./sickPeriods.ts";
import {
  NEW_RULES_FROM,
  OLD_LAST_DAY,
  REG5_EXCLUDE_ON_OR_BEFORE,
  rulesForDay,
} from "./sickRules.ts";

export interface SeriesTerms {
  awe: Fraction | null;
  isBelowLimit: boolean;
  isExcluded: boolean;
  /** The last day for which sick pay can be paid. */
  lastDay: Day;
}

/** The day before the third anniversary of `start`. The anniversary of 29 February is 1 March. */
function threeYearLimit(start: Day): Day {
  return addDays(`${Number(start.slice(0, 4)) + 3}${start.slice(4)}`, -1);
}

function spansTheChange({ start, end }: SickRun): boolean {
  return start <= OLD_LAST_DAY && end >= NEW_RULES_FROM;
}

export function termsOf(
  { start, piws }: SickSeries,
  absences: readonly SickAbsence[],
): SeriesTerms {
  const first = piws[0]?.dates[0];
  const awe = aweFraction(first && absences[first.ai]?.awe);
  const { lelWeeklyPence } = rulesForDay(start);
  const isBelowLimit =
    awe !== null && lelWeeklyPence !== undefined && isLess(awe, wholePence(lelWeeklyPence));
  const spanning = piws.find(spansTheChange);
  const isExcluded =
    isBelowLimit && spanning !== undefined && spanning.start <= REG5_EXCLUDE_ON_OR_BEFORE;
  return { awe, isBelowLimit, isExcluded, lastDay: threeYearLimit(start) };
}

export function warningOf({ awe, isBelowLimit, isExcluded }: SeriesTerms): SickPayWarning | null {
  if (awe === null) return "SSP_AWE_MISSING";
  if (isExcluded) return "SSP_REG5_EXCLUDED";
  return isBelowLimit ? "SSP_LEL_BEFORE_6_APRIL_2026" : null;
}
