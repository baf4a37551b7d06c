/** Holiday pay that an hourly employee gets with all pay for work, and not when they are away. */
import type { HourLine } from "@quorvex/contracts/hourLine";
import { rolledUpHolidayPence, rolledUpPenceOf } from "@quorvex/rules/holiday/rolledUpPay";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { centiHours, plainHoursPence } from "@quorvex/rules/hours/hourLinesPence";
import { penceOf, poundsOf } from "@quorvex/rules/money/pounds";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { carriedFields, type Facts, type RunRow, setExtra } from "./runRow.ts";

function rolledUpHoliday({ workingHours, hourlyPrice, overtimePay, commission }: RunRow): number {
  const basicPence = plainHoursPence(centiHours(workingHours ?? 0) ?? 0, penceOf(hourlyPrice));
  return poundsOf(rolledUpHolidayPence(basicPence + penceOf(overtimePay) + penceOf(commission)));
}

/** Imported lines have the holiday pay of what they pay. Overtime and commission typed beside them add to it. */
function withTypedWork(row: RunRow, lines: readonly HourLine[]): RunRow {
  const carried = carriedFields(lines);
  const typedPence = (["overtimePay", "commission"] as const)
    .filter((field) => !carried.includes(field))
    .reduce((sum, field) => sum + penceOf(row[field]), 0);
  const own = rolledUpPenceOf(lines);
  const isOwn = ({ kind, amount }: HourLine) =>
    kind === "rolledUpHoliday" && penceOf(amount) === own;
  if (typedPence === 0 || !lines.some(isOwn)) return row;
  const amount = poundsOf(own + rolledUpHolidayPence(typedPence));
  const hourLines = lines.map((line) => (isOwn(line) ? { ...line, amount } : line));
  const { holidayPayPence } = linesTotals(hourLines);
  return { ...row, hourLines, ...setExtra(row, "holidayPay", poundsOf(holidayPayPence)) };
}

/** The row with this pay, which follows the hours until somebody types the holiday pay. */
export function withRolledUpHoliday(row: RunRow, facts: Facts | undefined): RunRow {
  const isRolledUp =
    row.salaryType === "hourly" && facts?.holidayBasis === "rolledUp" && !isPensionPayee(facts);
  if (isRolledUp && row.hourLines) return withTypedWork(row, row.hourLines);
  if (!isRolledUp || row.holidayPay !== null) return row;
  const amount = rolledUpHoliday(row);
  return amount > 0 ? { ...row, ...setExtra(row, "holidayPay", amount) } : row;
}

/** Imported lines after one of them was edited. */
export function withRolledUpLine(lines: readonly HourLine[]): HourLine[] {
  const amount = poundsOf(rolledUpPenceOf(lines));
  return lines.map((line) => (line.kind === "rolledUpHoliday" ? { ...line, amount } : line));
}
