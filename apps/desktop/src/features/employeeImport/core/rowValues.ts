/** From the cells of a row to what the server creates an employee from. */
import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import { FREQS, normaliseFreq, PERIODS_PER_YEAR } from "@quorvex/rules/calendar/payPeriods";
import { toPenny } from "@quorvex/rules/money/pounds";
import { frequencyInHeading, columnsInPounds, headingsAbove } from "./cellDoubts.ts";
import { type Column, typedValue, valueAt } from "./cellValue.ts";
import { _coerce, type CellValue } from "./coerce.ts";
import { isUsualRate } from "./columnsByCells.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "./fields.ts";
import {
  columnOf,
  fullNames,
  hasOneNameColumn,
  type MatchedTable,
  salariesAYear,
} from "./matchedTable.ts";
import { withAddressLines } from "./readAddress.ts";
import {
  areOfPayPeriod,
  MOST_WEEKLY_HOURS,
  periodInCell,
  periodOfHours,
  periodOfTotal,
  withUsualHours,
} from "./readHours.ts";
import {
  amountIn,
  amountsAYear,
  HIGHEST_RATE,
  LOWEST_HOURLY_PAY,
  salaryUnit,
  unitOfPay,
  withoutPayUnits,
  withPayOfItsType,
} from "./readPay.ts";
import { withTaxBasis } from "./readTaxCode.ts";
import { paidShares } from "./salaryColumns.ts";
import {
  guessNames,
  orderAmong,
  orderOfNames,
  splitName,
  splitTitle,
  type UsualOrder,
  withTitleApart,
} from "./splitName.ts";

export type Payload = NewEmployeeFields & { companyId?: string };

export type Values = Partial<Record<FieldKey | "companyId", CellValue>>;

export interface ReadTable extends MatchedTable {
  headings: ReturnType<typeof headingsAbove>;
  inPounds: ReturnType<typeof columnsInPounds>;
  shareOf: ReturnType<typeof paidShares>;
  usualOrder: UsualOrder;
  hoursFreqOf: ReturnType<typeof periodOfHours>;
  ofPeriod: ReturnType<typeof payOfPeriod>;
}

/** Adds what only the whole file tells of each row. */
export function withWholeFile(table: MatchedTable, columns: readonly Column[]): ReadTable {
  const { headers, rows, matches } = table;
  const { hoursBand = "", payrollType } = matches;
  const cellsOf = (header: string | undefined) => {
    const column = columnOf(headers, header);
    return rows.map((row) => row[column] ?? "");
  };
  const freqs = cellsOf(payrollType).map((cell) => _coerce("payFrequency", cell));
  return {
    ...table,
    headings: headingsAbove(rows),
    inPounds: columnsInPounds(table, columns),
    shareOf: paidShares(table),
    usualOrder: orderOfNames(fullNames(table)),
    hoursFreqOf: periodOfHours(hoursBand, cellsOf(hoursBand), freqs),
    ofPeriod: payOfPeriod(table),
  };
}

/** Whoever has a "Weekly wage" is paid weekly. A salary of a year says nothing. */
function frequencyOf(amounts: number | "own" = 1) {
  return amounts === 1 ? undefined : FREQS.find((freq) => PERIODS_PER_YEAR[freq] === amounts);
}

/**
 * "Monthly pay" beside the salary of a year: people are paid monthly. A file that has "Weekly pay", too, only compares them.
 */
function payOfPeriod({ headers, matches }: MatchedTable) {
  const used = new Set(Object.values(matches));
  const columns = headers.flatMap((header, column) => {
    const amounts = used.has(header) ? 1 : (amountsAYear(header) ?? 1);
    return amounts > 1 ? [{ column, amounts }] : [];
  });
  return columns.length === 1 ? columns[0] : undefined;
}

const ONE_POUND = 1;

/** Undefined if the amount is no part of the salary. */
function frequencyBeside({ rows, ofPeriod }: ReadTable, row: number, salary: number) {
  if (!ofPeriod) return undefined;
  const paid = amountIn(rows[row]?.[ofPeriod.column] ?? "") ?? 0;
  const isPart = Math.abs(paid - salary / ofPeriod.amounts) < ONE_POUND;
  return isPart ? frequencyOf(ofPeriod.amounts) : undefined;
}

/** How many such amounts make a year. Undefined for somebody without a schedule: only the user knows their salary. */
function amountsOf(told: number | "own" | undefined, payrollType: CellValue | undefined) {
  if (told !== "own") return told ?? 1;
  const freq = normaliseFreq(payrollType);
  // The server asks for a missing pay frequency.
  return freq ? PERIODS_PER_YEAR[freq] : 1;
}

/** True for £13.50 beside 40 hours, which nobody is paid for a whole week or month. */
function isRateBesideHours({ headers, matches, rows }: ReadTable, row: number, pounds: number) {
  const hours = [matches.hoursTotal, matches.hoursBand].map((header) =>
    Number(rows[row]?.[columnOf(headers, header)]),
  );
  return isUsualRate(pounds) && hours.some((count) => pounds < count * LOWEST_HOURLY_PAY);
}

/** Turns an amount of the salary column into the salary of a year. The rates of people paid by the hour may stand there too. */
function withYearlySalary(table: ReadTable, row: number, column: Column, read: Values): Values {
  const { headers, matches, rows, corrections } = table;
  if (corrections?.get(row)?.fixedSalary) return read;
  const header = headers[column.column] ?? "";
  const unit = unitOfPay(rows[row]?.[columnOf(headers, matches.payrollType)] ?? "");
  const values = unit === "hour" ? { salaryType: "hourly", ...read } : read;
  const payrollType =
    corrections?.get(row)?.payrollType ?? values.payrollType ?? table.usualFrequency;
  const told = unit ? (amountsAYear(header) ?? 1) : salariesAYear(table, header);
  const amounts = amountsOf(told, payrollType);
  const { fixedSalary, hourlyPrice, salaryType } = values;
  const isLow = Number(fixedSalary) <= HIGHEST_RATE;
  const isTooLittle =
    amounts === 1 ||
    /hour|saat/iu.test(header) ||
    isRateBesideHours(table, row, Number(fixedSalary));
  // No salary is so low: somebody's hourly rate stands among the salaries.
  if (isTooLittle && isLow && !hourlyPrice)
    return { ...values, salaryType: salaryType ?? "hourly" };
  if (salaryType === "hourly" && isLow) return values;

  const share = table.shareOf(header, row) ?? 1;
  const { fixedSalary: withUnit } = withoutPayUnits({ fixedSalary });
  const isSaid = typeof fixedSalary === "string" && typeof withUnit === "number";
  if (isSaid) return { ...values, fixedSalary: toPenny(withUnit * share) };
  if (typeof fixedSalary !== "number") return values;
  // In quotes, so that the server refuses it.
  if (amounts === undefined) return { ...values, fixedSalary: JSON.stringify(String(fixedSalary)) };
  return amounts * share === 1
    ? values
    : { ...values, fixedSalary: toPenny(fixedSalary * amounts * share) };
}

/** "BAXTER, D.R." in a column of surnames. */
function withoutInitials(values: Values): Values {
  const [, lastName, first] = /^([^,]+),\s*([^,]+)$/u.exec(String(values.lastName)) ?? [];
  if (!lastName || !first || splitTitle(String(values.lastName)).title) return values;
  return { ...values, lastName, firstName: values.firstName ?? first };
}

/** The two names of a person whose file may have them in one column. */
function withNamesApart(table: ReadTable, row: number, values: Values): Values {
  const { firstName, lastName, ...others } = values;
  if (!hasOneNameColumn(table)) return lastName ? withoutInitials(values) : values;
  if (!firstName) return values;
  const name = String(firstName);
  // A remark below the people has neither.
  const isPerson = Boolean(values.dateOfBirth ?? values.nicNumber);
  const order = orderAmong(name, table.usualOrder, table.nameOrder);
  const guessed = () =>
    isPerson ? guessNames(name, table.corrections?.get(row), order) : undefined;
  return { ...others, ...(splitName(name, order) ?? guessed()) };
}

/** Undefined for a row without any value. */
export function valuesOf(table: ReadTable, row: number, columns: Column[]): Values | undefined {
  let values: Values | undefined;
  let salary: Column | undefined;
  const howOften = frequencyInHeading(table.headings[row]);
  for (const column of columns) {
    const { key, otherwise } = column;
    const own = valueAt(table, row, column);
    const isOther = otherwise !== undefined && !own;
    const used = isOther ? { ...column, column: otherwise } : column;
    const value = isOther ? valueAt(table, row, used) : own;
    if (value === undefined) continue;
    values ??= {};
    values[key] = value;
    if (key === "fixedSalary") salary = used;
  }
  if (values && howOften) {
    values = { payrollType: _coerce("payFrequency", howOften), ...values };
  }
  const ofSalary = salary ? table.headers[salary.column] : table.matches.fixedSalary;
  const howPaid = frequencyOf(salaryUnit(ofSalary ?? ""));
  // Where even salaries are paid weekly, everybody is. Beside "Monthly salary", hourly staff may be paid weekly.
  if (values && howPaid && (salary || howPaid === "W1")) {
    values = { payrollType: howPaid, ...values };
  }
  if (values?.fixedSalary && salary) values = withYearlySalary(table, row, salary, values);
  if (values?.fixedSalary && !values.payrollType) {
    const payrollType = frequencyBeside(table, row, Number(values.fixedSalary));
    values = { ...values, ...(payrollType && { payrollType }) };
  }
  if (values) values = withNamesApart(table, row, values);
  const corrected = table.corrections?.get(row);
  if (!corrected) return values;
  const read = EMPLOYEE_IMPORT_FIELDS.filter(
    ({ key }) => key !== "payrollId" && corrected[key] !== undefined,
  ).map(({ key, type }) => [key, typedValue(type, corrected[key])]);
  return { ...values, ...Object.fromEntries(read) } as Values;
}

/** Adds the hours of a pay period, and the band of the weekly hours. */
function withHours(table: ReadTable, row: number, paid: Values): Values {
  const { headers, matches, corrections, rows, textRows = rows } = table;
  const { hoursBand, hoursTotal } = corrections?.get(row) ?? {};
  const cellOf = (header: string | undefined) => rows[row]?.[columnOf(headers, header)];
  const textOf = (header = "") => textRows[row]?.[columnOf(headers, header)] ?? "";
  // Chosen as the hours of a pay period, those of a week would pay one week of a month.
  const hours = hoursTotal === undefined ? Number(paid.hoursTotal ?? 0) : 0;
  const { hoursTotal: header = "" } = matches;
  const period = hours > 0 ? periodOfTotal(header, textOf(header), hours) : undefined;
  const pay = period
    ? withUsualHours({ ...paid, hoursTotal: undefined }, cellOf(header), period)
    : withUsualHours(
        paid,
        hoursBand ?? cellOf(matches.hoursBand),
        hoursBand === undefined
          ? (periodInCell(textOf(matches.hoursBand)) ?? table.hoursFreqOf(paid.payrollType))
          : "W1",
      );
  // The server takes the band from these hours only for people paid by the hour.
  const freq = !pay.hoursBand && areOfPayPeriod(header) && normaliseFreq(pay.payrollType);
  const inPeriod = Number(pay.hoursTotal ?? 0);
  // 37.5 in a month are rather those of a week.
  const isClear = freq === "W1" || freq === "W2" || inPeriod > MOST_WEEKLY_HOURS;
  return freq && isClear ? withUsualHours(pay, String(inPeriod), freq) : pay;
}

export function payloadOf(table: ReadTable, row: number, read: Values): Payload {
  const paid = withHours(table, row, withPayOfItsType(withoutPayUnits(read)));
  const { leavingDate: _, ...values } = withAddressLines(withTitleApart(withTaxBasis(paid)));
  if (values.starterType?.toString().toUpperCase() === "OFFPAYROLL") {
    delete values.starterType;
    values.offPayrollWorker = true;
  }
  if (values.foreignCountry) values.addressAbroad ??= true;
  if (table.companyId) values.companyId = table.companyId;
  // Unchecked on purpose: the server checks each value, and refuses the row with the field's name.
  return values as Payload;
}
