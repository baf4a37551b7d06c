/** Holiday pay that an hourly employee gets with all pay for work, and not when they are away. */
import { rolledUpHolidayPence, rolledUpPenceOf } from "@quorvex/rules/holiday/rolledUpPay";
import type { HoursLineDraft } from "@quorvex/rules/hours/hourLines";
import { centiHours, plainHoursPence } from "@quorvex/rules/hours/hourLinesPence";
import { penceOf, poundsOf } from "@quorvex/rules/money/pounds";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { type Facts, type RunRow, setExtra } from "./runRow.ts";

function rolledUpHoliday({ workingHours, hourlyPrice, overtimePay, commission }: RunRow): number {
  const basicPence = plainHoursPence(centiHours(workingHours ?? 0) ?? 0, penceOf(hourlyPrice));
  return poundsOf(rolledUpHolidayPence(basicPence + penceOf(overtimePay) + penceOf(commission)));
}

/** The row with this pay, which follows the hours until somebody types the holiday pay. Imported lines have their own. */
export function withRolledUpHoliday(row: RunRow, facts: Facts | undefined): RunRow {
  const isRolledUp =
    row.salaryType === "hourly" && facts?.holidayBasis === "rolledUp" && !isPensionPayee(facts);
  if (!isRolledUp || row.hourLines || row.holidayPay !== null) return row;
  const amount = rolledUpHoliday(row);
  return amount > 0 ? { ...row, ...setExtra(row, "holidayPay", amount) } : row;
}

/** Imported lines after one of them was edited. */
export function withRolledUpLine(lines: readonly HoursLineDraft[]): HoursLineDraft[] {
  const amount = poundsOf(rolledUpPenceOf(lines));
  return lines.map((line) => (line.kind === "rolledUpHoliday" ? { ...line, amount } : line));
}
