/** Keeps the basic pay of the rows in step with the employees' records. */
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { type Facts, type RunRow, salaryTypeOf } from "./runRow.ts";

type PayField = keyof ReturnType<typeof usualPay>;

const BASIC_PAY: Record<RunRow["salaryType"], readonly PayField[]> = {
  fixed: ["salary"],
  hourly: ["workingHours", "hourlyPrice"],
};

function recordPay(facts: Facts, { periodsCovered }: RunRow) {
  return { salaryType: salaryTypeOf(facts), ...usualPay(facts, periodsCovered) };
}

/** An hourly row with imported lines takes its hours and rates from them. */
function isImported({ salaryType, hourLines }: RunRow): boolean {
  return salaryType === "hourly" && Boolean(hourLines);
}

/** The parts of the row's basic pay that don't come from the record. */
export function typedPay(row: RunRow, facts: Facts): PayField[] {
  const record = recordPay(facts, row);
  return BASIC_PAY[row.salaryType].filter(
    (field) => isImported(row) || row[field] !== record[field],
  );
}

/**
 * After an employee's record has changed, the basic pay that came from it follows. Amounts that were typed or
 * imported stay, and the row is marked so that the user checks them.
 */
export function followRecord(
  row: RunRow,
  before: Facts | undefined,
  now: Facts | undefined,
): RunRow {
  if (!before || !now || before === now || row.supplementary) return row;
  const [was, is] = [recordPay(before, row), recordPay(now, row)];
  const typed = typedPay(row, before);
  if (was.salaryType !== is.salaryType) {
    const isFromRecord = typed.length === 0 && row.salaryType === was.salaryType;
    return isFromRecord ? { ...row, ...is } : { ...row, recordChanged: true };
  }
  const changed = BASIC_PAY[row.salaryType].filter((field) => was[field] !== is[field]);
  const followed = changed.filter((field) => !typed.includes(field));
  const kept = changed.filter(
    (field) => typed.includes(field) && !(isImported(row) && field === "workingHours"),
  );
  // The pay of a holiday was worked out from the old record.
  const isToCheck = kept.length > 0 || (followed.length > 0 && Boolean(row.holidayPay));
  if (followed.length === 0 && !isToCheck) return row;
  return {
    ...row,
    ...Object.fromEntries(followed.map((field) => [field, is[field]])),
    ...(isToCheck && { recordChanged: true }),
  };
}
