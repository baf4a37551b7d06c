import type { Day, PeriodIdentity } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import {
  buildPeriodIdentity,
  normaliseFreq,
  periodRange,
} from "@quorvex/rules/calendar/payPeriods";
import { formatPeriodLabel, formatPeriodRange } from "@quorvex/rules/calendar/periodLabels";
import type { Language } from "../../../shared/i18n/dictionary.ts";
import { texts } from "../texts.ts";

/** How many tax weeks or tax months one pay period spans. */
const SPANS: Partial<Record<string, number>> = { W2: 2, W4: 4, M3: 3, M6: 6, MA: 12 };

export function periodText(
  period: Pick<PeriodIdentity, "number" | "basis" | "start" | "end"> | null | undefined,
  freq: string | null | undefined,
  language: Language,
  periodsCovered = 1,
): string {
  if (!period?.number) return "";
  const span = Math.max(SPANS[freq ?? ""] ?? 1, periodsCovered || 1);
  if (span === 1) return formatPeriodLabel(period, language);
  const t = texts[language];
  let { start } = period;
  for (let earlier = 1; earlier < periodsCovered; earlier += 1)
    start = periodRange(addDays(start, -1), freq).start;
  const numbers = { from: Math.max(1, period.number - span + 1), to: period.number };
  return [
    t(`createPayrollPage.period.${period.basis === "month" ? "months" : "weeks"}`, numbers),
    t.find(`createPayrollPage.period.freq.${freq ?? ""}`),
    formatPeriodRange({ ...period, start }, language),
  ]
    .filter(Boolean)
    .join(" · ");
}

/** The text of the pay period that contains a day; empty if there is none. */
export function dayPeriodText(
  day: Day | null | undefined,
  freq: string | null | undefined,
  language: Language,
  periodsCovered = 1,
): string {
  if (toYmd(day) === null || normaliseFreq(freq) === null) return "";
  return periodText(buildPeriodIdentity(day, freq), freq, language, periodsCovered);
}
