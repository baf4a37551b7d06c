/** Keeps the basic pay of the rows in step with the employees' records. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { usualPayOn } from "@quorvex/rules/pay/payment/usualPayOn";
import type { UsualPay } from "@quorvex/rules/pay/usualPay";
import { usualOf } from "./advice.ts";
import {
  adviceBeside,
  afterLeavingOf,
  type Facts,
  NO_BASIC_PAY,
  type RunRow,
  salaryTypeOf,
} from "./runRow.ts";

const BASIC_PAY: Record<RunRow["salaryType"], readonly (keyof UsualPay)[]> = {
  fixed: ["salary"],
  hourly: ["workingHours", "hourlyPrice"],
};

export interface RowWithUsual {
  row: RunRow;
  /** What the row would pay if nobody had typed anything. */
  usual: UsualPay;
}

/** An hourly row with imported lines takes its hours and rates from them. */
function isImported({ salaryType, hourLines }: RunRow): boolean {
  return salaryType === "hourly" && Boolean(hourLines);
}

/** The parts of the row's basic pay that don't come from the record. */
export function typedPay({ row, usual }: RowWithUsual): (keyof UsualPay)[] {
  return BASIC_PAY[row.salaryType].filter(
    (field) => isImported(row) || row[field] !== usual[field],
  );
}

/** Hours that were reduced for days off are usual too: nobody typed them. */
export function hasUsualPay({ row, usual }: RowWithUsual): boolean {
  return row.salaryType === "fixed"
    ? row.salary === usual.salary
    : !row.hourLines && (row.hoursBeforeReduce ?? row.workingHours) === usual.workingHours;
}

const AMOUNTS: readonly (keyof UsualPay)[] = ["salary", "workingHours"];

/** An extra payment, or one after leaving, has basic pay only if somebody types it. */
const isWithoutBasicPay = ({ supplementary, pal, salaryType, ...row }: RunRow) =>
  (supplementary || pal !== null) && !(salaryType === "hourly" ? row.workingHours : row.salary);

interface RecordOn {
  facts: Facts | undefined;
  paymentDate: Day;
}

/** The kind of a payment after leaving follows too, unless somebody chose another. */
export function followLeaving(row: RunRow, before: RecordOn, now: RecordOn): RunRow {
  if (!before.facts || !now.facts || row.supplementary) return row;
  const was = afterLeavingOf(before.facts, before.paymentDate);
  const is = afterLeavingOf(now.facts, now.paymentDate);
  const isFollowing = was && is && was.type !== is.type && row.pal?.type === was.type;
  return isFollowing ? { ...row, pal: is } : row;
}

/** For another kind of pay than the row's. What a button had added to that one is open again. */
function withRecordPay(row: RunRow, facts: Facts, paymentDate: Day): RunRow {
  const usual = usualPayOn(facts, paymentDate, row.periodsCovered);
  const advice = adviceBeside(row, AMOUNTS);
  return { ...row, salaryType: salaryTypeOf(facts), ...usual, advice };
}

/**
 * After an employee's record or the payday has changed, the basic pay that came from the record follows. Amounts that were
 * typed or imported stay, and after a change of the record the row is marked so that the user checks them.
 */
export function followRecord(row: RunRow, before: RecordOn, now: RecordOn): RunRow {
  if (!before.facts || !now.facts) return row;
  const was = usualOf(row, before.facts, before.paymentDate);
  const is = usualOf(row, now.facts, now.paymentDate);
  if (isWithoutBasicPay(row)) {
    // Hours that are typed later are paid at the rate of now.
    const isNewRate = row.hourlyPrice === was.hourlyPrice && is.hourlyPrice !== was.hourlyPrice;
    return isNewRate ? { ...row, hourlyPrice: is.hourlyPrice } : row;
  }
  const typed = row.supplementary ? AMOUNTS : typedPay({ row, usual: was });
  const [typeBefore, salaryType] = [salaryTypeOf(before.facts), salaryTypeOf(now.facts)];
  if (typeBefore !== salaryType) {
    const isFromRecord = typed.length === 0 && row.salaryType === typeBefore;
    // Imported lines of a salary have no hours. What they add to the pay stays.
    return isFromRecord
      ? { ...withRecordPay(row, now.facts, now.paymentDate), hourLines: undefined }
      : { ...row, recordChanged: true };
  }
  const changed = BASIC_PAY[row.salaryType].filter((field) => was[field] !== is[field]);
  const followed = changed.filter((field) => !typed.includes(field));
  const kept = changed.filter(
    (field) => typed.includes(field) && !(isImported(row) && field === "workingHours"),
  );
  // The pay of a holiday was worked out from the old record.
  const isToCheck =
    before.facts !== now.facts &&
    (kept.length > 0 || (followed.length > 0 && Boolean(row.holidayPay)));
  if (followed.length === 0 && !isToCheck) return row;
  return {
    ...row,
    ...Object.fromEntries(followed.map((field) => [field, is[field]])),
    ...(isToCheck && { recordChanged: true }),
  };
}

/** Before new hours from a file: a row may have kept its pay by the hour, or its salary, although the record has the other. */
export function withRecordType(row: RunRow, facts: Facts, paymentDate: Day): RunRow {
  const salaryType = salaryTypeOf(facts);
  return row.supplementary || row.salaryType === salaryType
    ? row
    : {
        ...withRecordPay(row, facts, paymentDate),
        ...(row.pal && NO_BASIC_PAY),
      };
}
