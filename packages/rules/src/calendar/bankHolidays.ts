/** The bank holidays of England and Wales, without the single ones that a year can bring. https://www.gov.uk/bank-holidays */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "./days.ts";
import { weekdayOf } from "./weeks.ts";

/** Easter Sunday of the Gregorian calendar, by the method of Meeus, Jones and Butcher. */
function easterSunday(year: number): Day {
  const golden = year % 19;
  const century = Math.floor(year / 100);
  const ofCentury = year % 100;
  const correction = Math.floor((8 * century + 13) / 25);
  const epact = (19 * golden + century - Math.floor(century / 4) - correction + 15) % 30;
  const toSunday =
    (32 + 2 * (century % 4) + 2 * Math.floor(ofCentury / 4) - epact - (ofCentury % 4)) % 7;
  const late = Math.floor((golden + 11 * epact + 22 * toSunday) / 451);
  return addDays(`${year}-03-22`, epact + toSunday - 7 * late);
}

export const isWeekend = (day: Day) => [0, 6].includes(weekdayOf(day));
const firstMonday = (from: Day) => addDays(from, (8 - weekdayOf(from)) % 7);

/** The first day from `day` on that is no weekend and isn't taken. */
function substitute(day: Day, taken?: Day): Day {
  return isWeekend(day) || day === taken ? substitute(addDays(day, 1), taken) : day;
}

/** A cache: usual paydays ask for the same few years again and again. */
const known = new Map<number, readonly Day[]>();

function bankHolidays(year: number): readonly Day[] {
  const found = known.get(year);
  if (found) return found;
  const easter = easterSunday(year);
  const christmas = substitute(`${year}-12-25`);
  const days = [
    substitute(`${year}-01-01`),
    addDays(easter, -2),
    addDays(easter, 1),
    firstMonday(`${year}-05-01`),
    firstMonday(`${year}-05-25`),
    firstMonday(`${year}-08-25`),
    christmas,
    substitute(`${year}-12-26`, christmas),
  ];
  if (known.size < 200) known.set(year, days);
  return days;
}

/** From Monday to Friday, and no bank holiday. */
export function isBankingDay(day: Day): boolean {
  return !isWeekend(day) && !bankHolidays(Number(day.slice(0, 4))).includes(day);
}

/** The day itself, or else the last banking day before it. */
export function lastBankingDay(day: Day): Day {
  return isBankingDay(day) ? day : lastBankingDay(addDays(day, -1));
}

/** The day by which people have to be paid. Once that has passed, only the payday itself can still be kept. */
export function payByDay(payday: Day, today: Day): Day {
  const payBy = lastBankingDay(payday);
  return payBy >= today ? payBy : payday;
}
