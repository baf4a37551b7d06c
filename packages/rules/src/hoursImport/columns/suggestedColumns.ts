/** Columns whose headings leave no doubt, beside those of `suggestMapping`, which knows only whole names. */
import type { ColumnMapping, ImportCells, ImportTarget } from "@quorvex/contracts/hoursImport";
import {
  addsUpHours,
  areBasicHours,
  areInTotalHours,
  areOtherHours,
  arePounds,
  areTooFewPounds,
  type FirstRows,
  hasHoursBelow,
  hasOnlyWords,
  isBasicSalary,
  isHourlyPay,
  isPaidOnTop,
  isPayFor,
  unitsOfRate,
  withInclusionsOfDays,
  withOvertimeOfClock,
} from "./firstRows.ts";
import { saysAbsence } from "../rows/absenceColumn.ts";
import { numberOr0 } from "../cells/cellValues.ts";
import { isTimeHeading } from "../words/dayHeadings.ts";
import { areAgreedHours, COUNTS_UNITS, paysNothing, saysSalary } from "../words/harmlessColumns.ts";
import { normHeader, saysHours, withoutLetter } from "../cells/headers.ts";
import {
  isExtraPay,
  isKindAlone,
  isPayOf,
  isPayOfOvertime,
  isTotalPay,
  namedKind,
  namedMultiplier,
  namesMoney,
} from "../words/namedKind.ts";
import { isNamedHours, isPlainHours, mayBePaidMore } from "../words/plainHours.ts";
import { hoursOfRate, isRate } from "../rows/rateColumns.ts";
import { timesSaidOf } from "./textsOutside.ts";
import { payCodeKey } from "../cells/vocabulary.ts";
import { BASIC, TOTAL } from "../rows/wholeHours.ts";
import {
  columnOf,
  hasCodes,
  hasOwnPay,
  isKindOpen,
  lacksMultiplier,
  withColumn,
} from "./mappingEdits.ts";

const HOURS_NOT_WORKED =
  /\b(?:accrued|available|balance|banked|budget(?:ed)?|charged|expected|lost|missing|opening|owed|remaining|target|toil|unpaid)\b/iu;

const has = ({ columns }: ColumnMapping, wanted: ImportTarget) =>
  columns.some(({ target }) => target === wanted);
const isFree = ({ columns }: ColumnMapping, heading: string) =>
  columns.every(({ source }) => source !== heading);

/** Adds those of the free columns that are meant. What was added before them may count. */
function withColumns(
  mapping: ColumnMapping,
  headers: readonly string[],
  target: ImportTarget,
  isMeant: (source: string, found: ColumnMapping) => boolean,
): ColumnMapping {
  return headers.reduce(
    (found, source) =>
      isFree(found, source) && isMeant(source, found)
        ? withColumn(found, source, { target })
        : found,
    mapping,
  );
}

const saysTotal = (source: string) => TOTAL.test(normHeader(source));

const arePlainHours = (source: string) =>
  saysHours(source) &&
  isPlainHours(source) &&
  !isRate(source) &&
  namedKind(source) === undefined &&
  !areAgreedHours(normHeader(source));

/** "Yard hours" and "Salon hours", if nothing else in the file can be the hours. */
function hoursOfPlace(headers: readonly string[]): string | undefined {
  const [only = "", ...others] = headers.filter(saysHours);
  const isPlace = /^\p{L}+ (?:hours|hrs)$/iu.test(only) && !HOURS_NOT_WORKED.test(only);
  const isOther =
    namedKind(only) !== undefined || mayBePaidMore(only) || areAgreedHours(normHeader(only));
  return others.length === 0 && isPlace && !isOther ? only : undefined;
}

/** "Actual hours", or "Basic hours" beside other ones. "Day hours" and "Training hours" are paid together. */
function workedHours(file: FirstRows): string[] {
  const { headers } = file;
  // "Mon-Fri" beside "Sat x1.5". A column "Sat" or "Total" may say more.
  const isWeek = (source: string) =>
    /^mon(?:day)? (?:to )?fri(?:day)?$/u.test(normHeader(source)) &&
    !headers.some((other) => isTimeHeading(other) || saysTotal(other));
  const worked = headers.filter(
    (source) => (arePlainHours(source) && !saysTotal(source)) || isWeek(source),
  );
  if (worked.length < 2 || areOtherHours(worked, file)) return worked;
  return worked.filter((source) => BASIC.test(normHeader(source))).slice(0, 1);
}

/** Coaches can be paid by the session, and "Clinic hours" at that rate. "Overtime" and "Extra hours" say themselves that they aren't the normal ones. */
function withUnits(mapping: ColumnMapping, file: FirstRows): ColumnMapping {
  const rate = mapping.columns.find(({ target }) => target === "rate");
  const units = rate && unitsOfRate(rate.source, file);
  if (units === undefined || !isFree(mapping, units)) return mapping;
  const found = withColumn(mapping, units, { target: "hours" });
  if (mayBePaidMore(units)) return withColumn(found, units, { kind: "overtime", multiplier: 1 });
  if (lacksMultiplier(found, columnOf(found, units)))
    return withColumn(found, units, { multiplier: 1 });
  return namedKind(units) === undefined ? withColumn(found, units, { kind: "normal" }) : found;
}

/** Undefined if only the clerk knows whether "Basic" has them. */
function withNormalHours(mapping: ColumnMapping, file: FirstRows): ColumnMapping | undefined {
  const { headers } = file;
  const areTotals = mapping.columns.every(
    ({ source, target }) => target !== "hours" || saysTotal(source),
  );
  const basic = headers.filter((source) => {
    const heading = normHeader(source);
    const isBasic = BASIC.test(heading) && !areAgreedHours(heading) && isPlainHours(source);
    return isBasic && isFree(mapping, source);
  });
  // "Basic pay" beside "Basic" is what these hours come to.
  const counted = basic.filter((source) => !namesMoney(source));
  const [only = "", ...others] = counted.length > 0 ? counted : basic;
  const areHours = others.length === 0 && areBasicHours(only, file);
  const [total, ...otherTotals] = headers.filter((one) => arePlainHours(one) && saysTotal(one));
  // "Total hours worked" counts if nothing else can be the normal hours.
  const all = basic.length + otherTotals.length === 0 ? total : undefined;
  const isSummed = headers.some((source) => saysTotal(source) && addsUpHours(source, file));
  const named = workedHours(file);
  const worked = named.length > 0 ? named : [areHours ? only : all];
  const found = withColumns(
    mapping,
    headers,
    "hours",
    (source) => (areTotals || isSummed) && worked.includes(source),
  );
  if (has(found, "hours")) return found;
  if (basic.length > 0) {
    // Beside a salary, overtime is paid by itself if the file says how much it is.
    const isPriced = has(found, "rate") || headers.some(isPayOfOvertime);
    return isPriced && basic.every((source) => isBasicSalary(source, file)) ? found : undefined;
  }
  // Days can have times and remarks. Behind a rate, "Total" is the pay.
  const isTotalAlone = (source: string) => normHeader(source) === "total";
  const addsUp = headers.some((source) => isTotalAlone(source) && addsUpHours(source, file));
  const areHoursBeside =
    (addsUp || headers.some(isNamedHours)) &&
    !headers.some((source) => namesMoney(source) || saysSalary(normHeader(source)));
  const haveTotal =
    (headers.some(isTimeHeading) || areHoursBeside) &&
    !has(found, "rate") &&
    headers.some(isTotalAlone);
  const timed = withColumns(found, headers, "hours", haveTotal ? isTotalAlone : isTimeHeading);
  if (has(timed, "hours")) return timed;
  const byUnit = withUnits(timed, file);
  const place = has(byUnit, "hours") ? undefined : hoursOfPlace(headers);
  return place === undefined
    ? byUnit
    : withColumn(withColumn(byUnit, place, { target: "hours" }), place, { kind: "normal" });
}

/** "OT2" alone may be the second column of overtime. Beside "OT1.5", it is double time. */
function withDoubleTime(mapping: ColumnMapping): ColumnMapping {
  const overtime = mapping.columns.filter(({ kind }) => kind === "overtime");
  const double = overtime.find(({ source, multiplier }) => !multiplier && /[ te]2$/iu.test(source));
  const isBeside = overtime.some(({ multiplier }) => multiplier === 1.5);
  return double && isBeside ? withColumn(mapping, double.source, { multiplier: 2 }) : mapping;
}

/** True for a sheet with the pay for the hours, too. "Total" alone is that of the hours, unless they have a rate. */
function hasPayForHours(others: readonly string[], hasRate: boolean): boolean {
  return others.some((source) => {
    const isTotal = isTotalPay(source) && (hasRate || normHeader(source) !== "total");
    return isTotal || (namesMoney(source) && !isExtraPay(source));
  });
}

const DAYTIME = /^(?:day(?:time)?|weekdays?) (?:hours|hrs)$/u;

/** Adds overtime, holidays and sick leave. */
function withOtherHours(mapping: ColumnMapping, file: FirstRows): ColumnMapping {
  const { headers } = file;
  const hasPay = headers.some(isPayOfOvertime);
  const hasRate = headers.some((source) => isRate(source) && namedKind(source) === "overtime");
  // "Hours" may have those of Saturdays, too, but "Day hours" don't have those of nights.
  const areApart = mapping.columns.some(({ source, target }) => {
    const heading = normHeader(source);
    return target === "hours" && [TOTAL, BASIC, DAYTIME].some((words) => words.test(heading));
  });
  const named = withDoubleTime(
    withColumns(mapping, headers, "hours", (source) => {
      const mayBeOvertime = isKindAlone(source) && namedKind(source) === "overtime";
      const isOvertime = mayBeOvertime && (hasPay || (hasRate && !arePounds(source, file)));
      const isOther = areApart && mayBePaidMore(source) && hasHoursBelow(source, file);
      return isOther || ((isOvertime || isNamedHours(source)) && !hasOnlyWords(source, file));
    }),
  );
  if (!has(named, "hours")) return named;
  // "Overtime" and "Holiday" may be pounds, too.
  const others = headers.filter((source) => {
    return !["hours", "rate"].includes(columnOf(named, source).target);
  });
  const counted = named.columns.filter(({ target }) => target === "hours");
  const mayBePounds =
    hasPayForHours(others, has(named, "rate")) &&
    !areInTotalHours(
      headers.filter(isKindAlone),
      counted.map(({ source }) => source),
      file,
    );
  return withColumns(named, headers, "hours", (source, { columns }) => {
    // "Double overtime" isn't the overtime.
    const isSaid = columns.some(
      ({ kind, multiplier }) =>
        kind === namedKind(source) && multiplier === namedMultiplier(source),
    );
    const next = headers[headers.indexOf(source) + 1] ?? "";
    const areHours =
      !mayBePounds ||
      isRate(withoutLetter(next)) ||
      (namedKind(source) !== "overtime" && areTooFewPounds(source, file));
    return isKindAlone(source) && !isSaid && areHours && !hasOnlyWords(source, file);
  });
}

/** Beside "Overtime hours", "Overtime pay" says what these come to: a salary has no rate that "x1.5" could multiply. */
function withPayOfOvertime(mapping: ColumnMapping, file: FirstRows): ColumnMapping {
  const overtime = mapping.columns.find(
    ({ target, kind }) => target === "hours" && kind === "overtime",
  );
  if (!overtime) return mapping;
  const isPay = (source: string) => isPayOfOvertime(source) || isPayOf(overtime.source, source);
  const pay = file.headers.find((source) => isFree(mapping, source) && isPay(source));
  if (pay === undefined || !isPayFor(overtime.source, pay, file)) return mapping;
  const found = withColumn(mapping, pay, { target: "amount" });
  // Beside two columns of overtime, it would be paid on top of them.
  return hasOwnPay(found, overtime) ? found : mapping;
}

/** "Extra hours" beside "Extra hours pay" are overtime, and "Weekend hours" beside "Weekend rate" are paid at that. */
function withExtraHours(mapping: ColumnMapping, headers: readonly string[]): ColumnMapping {
  const priced = headers.map((source) => hoursOfRate(source, headers));
  const kindOf = (source: string) => {
    if (priced.includes(source)) return "normal";
    return headers.some((other) => isPayOf(source, other)) ? "overtime" : undefined;
  };
  return headers
    .filter((source) => isFree(mapping, source) && mayBePaidMore(source) && kindOf(source))
    .reduce(
      (found, source) =>
        withColumn(withColumn(found, source, { target: "hours" }), source, {
          kind: kindOf(source),
        }),
      mapping,
    );
}

/** "Overtime is time and a half" below the table answers how often the hours of "O/T" count. */
export function withSaidRates(mapping: ColumnMapping, remarks: readonly string[]): ColumnMapping {
  return mapping.columns.reduce((found, column) => {
    const isAsked = isKindOpen(found, column) || lacksMultiplier(found, column);
    const multiplier = isAsked ? timesSaidOf(column.source, remarks) : undefined;
    if (multiplier === undefined) return found;
    return withColumn(found, column.source, { kind: "overtime", multiplier });
  }, mapping);
}

/** "Overtime, 6 hours at £29.54, £177.24": the rate is the whole one, if each row of that pay code says so. */
export function withWholeRates(
  mapping: ColumnMapping,
  { headers, rows }: Pick<FirstRows, "headers" | "rows">,
): ColumnMapping {
  const placeOf = (wanted: ImportTarget) =>
    headers.indexOf(mapping.columns.find(({ target }) => target === wanted)?.source ?? "");
  const [codeAt, hoursAt, rateAt, amountAt] = [
    placeOf("payCode"),
    placeOf("hours"),
    placeOf("rate"),
    placeOf("amount"),
  ];
  const isWhole = (cells: ImportCells) => {
    const pay = numberOr0(cells[hoursAt]) * numberOr0(cells[rateAt]);
    return pay > 0 && Math.abs(pay - numberOr0(cells[amountAt])) < 0.01;
  };
  const payCodes = mapping.payCodes.map((code) => {
    const own = rows.filter(
      (cells) => payCodeKey(String(cells[codeAt] ?? "")) === payCodeKey(code.source),
    );
    const isSaid = code.kind !== "overtime" || code.multiplier !== undefined;
    return isSaid || own.length === 0 || !own.every(isWhole) ? code : { ...code, multiplier: 1 };
  });
  return { ...mapping, payCodes };
}

/** Each step may need what the ones before it have found. The first rows count where a heading leaves something open. */
export function withNamedColumns(
  mapping: ColumnMapping,
  headers: readonly string[],
  sample: Omit<FirstRows, "headers"> = { rows: [], days: 0 },
): ColumnMapping {
  const file = { headers, ...sample };
  const paid = withColumns(mapping, headers, "amount", (source) => isPaidOnTop(source, file));
  const priced = withColumns(paid, headers, "rate", (source) => {
    if (isRate(withoutLetter(source)) || isHourlyPay(source, file)) return true;
    if (hoursOfRate(source, headers) !== undefined) return true;
    // "Lesson rate" beside "Lessons" and "Lesson pay".
    const heading = normHeader(source);
    const mayBeOfUnits = /\brate\b/u.test(heading) && !saysHours(source) && !paysNothing(heading);
    return mayBeOfUnits && unitsOfRate(source, file) !== undefined;
  });
  // Of "Basic pay, 40 units" and "Bonus, 1 unit", the pay codes say which ones are hours. "Absence" says it only of some rows.
  const areAbsences = priced.columns.some(
    ({ source, target }) => target === "payCode" && saysAbsence(source),
  );
  if (hasCodes(priced) && !areAbsences)
    return has(priced, "hours")
      ? priced
      : withColumns(priced, headers, "hours", (source) => COUNTS_UNITS.test(normHeader(source)));
  // Between a start and an end, overtime may be among the hours, unless the others stand beside it.
  if (has(priced, "start") && !has(priced, "hours") && workedHours(file).length === 0)
    return priced;
  // With the overtime alone, nobody's usual hours would be paid.
  const normal = withNormalHours(priced, file);
  if (!normal) return priced;
  const extra = withExtraHours(normal, headers);
  const found = withPayOfOvertime(withOtherHours(extra, file), file);
  return has(found, "start") ? withOvertimeOfClock(found, file) : withInclusionsOfDays(found, file);
}
