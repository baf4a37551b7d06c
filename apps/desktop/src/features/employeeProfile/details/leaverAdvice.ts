/** How a leaving is reported, and how the year of a director who has left is settled. */
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { DirectorToSettle } from "../../../shared/directorToSettle.ts";
import type { ProfileEmployee } from "../profile.ts";
import type { T } from "../texts.ts";

type Leaver = Pick<
  ProfileEmployee,
  "director" | "leavingDetails" | "leaverFpsAvailable" | "palInfo"
>;

/** Only these can have a year that no later payment settles. */
export function mayBeUnsettled(
  { director, leavingDetails, leaverFpsAvailable, palInfo }: Leaver,
  today: string,
): boolean {
  const leftThisYear = (leavingDayOf({ leavingDetails }) ?? "") >= taxYearOf(today).start;
  const isPayable = leaverFpsAvailable === true || palInfo?.finalAccepted === true;
  return director?.code === "AL" && leftThisYear && isPayable;
}

/** What to do about a leaving that HMRC doesn't know. `open` is there for a director whose year isn't settled. */
export function reportAdvice(open: DirectorToSettle | undefined, today: string, t: T): string {
  if (!open) return t("employees.leaver.notReportedText");
  const date = formatDate(taxYearOf(today).end);
  // A final payment would also give back tax, which a new employer may have given back by then.
  return open.tax < 0
    ? t("employees.leaver.settleDirectorAfter", { date })
    : t("employees.leaver.settlesDirector", { date });
}
