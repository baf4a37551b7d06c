/** The rows of an hours file, matched to the employees of a company and added up for each of them. */
import { hoursIn } from "../rows/rowHours.ts";
import type {
  EmployeeTotals,
  ImportCell,
  ImportedRow,
  ImportIssue,
  ImportLayout,
  ImportMatch,
  ImportSummary,
  MappedColumn,
  MatchedRow,
  RowEntry,
} from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { normaliseFreq } from "../../calendar/payPeriods.ts";
import { idText } from "../../rti/fieldText.ts";
import { isSickWithoutPay } from "../../pay/payment/employedDays.ts";
import { groupBy } from "../../holiday/groups.ts";
import { isWholeDay, kindOfAbsence } from "../rows/absenceColumn.ts";
import { sumOf } from "../cells/cellValues.ts";
import { noteAbsenceUnits } from "./absenceUnits.ts";
import type { ImportEmployee } from "../people/checkedHours.ts";
import { settleDaySums } from "./daySums.ts";
import { EmployeeSums } from "../people/employeeSums.ts";
import { type FoundHours, hasLevel, type TotalsFacts, totalsOf } from "./employeeTotals.ts";
import { areExtraHours } from "../words/extraHours.ts";
import { recordRateOf } from "../people/importPay.ts";
import {
  employeeFinder,
  isOtherName,
  isOwnName,
  nameKey,
  ninoKey,
  speaksOf,
} from "../people/matchEmployees.ts";
import { listByName, namesakesSince, personKey } from "../people/namedPeople.ts";
import { atGivenPay } from "../people/overtimeRates.ts";
import { concernsPayOf, isLineTold, quoteLine, settleNotes } from "../beside/rowNotes.ts";
import { RowTotals } from "./rowTotals.ts";
import {
  issuesOfSalaried,
  namesSalary,
  saysOthersAsUsual,
  settleNewSalary,
} from "./salariedRows.ts";
import { settleSalaries } from "./ownSalaries.ts";
import { settlePartsOfPay } from "./partsOfPay.ts";
import { remarksOutside } from "../columns/textsOutside.ts";
import { daysIssue, payDateIssue, titleIssue } from "../period/titleIssue.ts";
import { markTotals } from "./totalColumns.ts";
import { WordsAbove } from "../beside/wordsAbove.ts";
import { findWordyColumns } from "./wordyColumns.ts";

export interface ValidationFacts extends TotalsFacts {
  employees: readonly ImportEmployee[];
  /** In a file without payroll IDs: whom the clerk has chosen, by the `personKey` of the name. */
  people?: ReadonlyMap<string, ImportEmployee> | undefined;
  /** Names of the user's other companies, by the `ninoKey` of people who work there. */
  otherCompanyByNino: ReadonlyMap<string, string>;
  layout?: ImportLayout;
  /** The file has a column with the multipliers, so its rates are basic ones. */
  hasMultipliers?: boolean;
  /** What stands above the headings, and the names of the sheet and the file. The first with a date counts. */
  titles?: readonly ImportCell[];
  /** The same texts, each line as one. */
  linesAbove?: readonly string[];
  companyName?: string;
  payDate?: Day | undefined;
  headers?: readonly string[];
  columns?: readonly MappedColumn[];
}

type SickRow = ImportedRow & Required<Pick<ImportedRow, "saysSick">>;

const saysSick = (row: ImportedRow): row is SickRow => row.saysSick !== undefined;

interface Found extends FoundHours {
  /** The hours of the last row, if they are the sum of the others. */
  lastSum?: number | undefined;
  rowsMatched: number;
  /** Rows that say "Sick", until those of the whole day are known. */
  saySick: SickRow[];
  /** Compared already: most files repeat it in every row. */
  lastName?: string;
  /** How many rows with hours are for each time. */
  times: Map<string, number>;
}

/**
 * Hours outside the period are left out. A total that crosses the period's boundary can't be split. Repaid expenses have the day
 * on which the money was spent, and aren't paid from the file.
 */
function periodIssue(row: ImportedRow, { start, end }: DayRange): ImportIssue[] {
  if (row.entries.length === 0 && row.issues.some(({ params }) => params["areExpenses"])) return [];
  const first = row.date ?? row.periodStart;
  const last = row.date ?? row.periodEnd;
  const from = first ?? last;
  const to = last ?? first;
  if (from === null || to === null || (from >= start && to <= end)) return [];
  const isOutside = to < start || from > end;
  const params = from === to ? { date: from } : { start: from, end: to };
  return [{ code: "OUTSIDE_PERIOD", level: isOutside ? "error" : "warning", params }];
}

type RowCounts = Omit<ImportSummary, "employees" | "applicable">;

function countWith(
  level: ImportIssue["level"],
  checked: readonly Pick<EmployeeTotals, "issues">[],
): number {
  return checked.filter(({ issues }) => hasLevel(issues, level)).length;
}

/** The minimum wage can be missed, or reached, only at the rates of the file. */
function isReadyAtFileRates({ applicable, issues }: EmployeeTotals): boolean {
  if (issues.some(({ code }) => code === "BELOW_NMW_FILE_RATES")) return false;
  const errors = issues.filter(({ level }) => level === "error");
  const isFixed = errors.every(({ params }) => params["fixedByFileRates"] === true);
  return applicable || (errors.length > 0 && isFixed);
}

/** Error and warning counts include both rows and employees. */
export function importSummary(
  rows: RowCounts,
  employees: readonly EmployeeTotals[],
): ImportSummary {
  const idsOf = (people: readonly EmployeeTotals[]) =>
    people.map(({ employeeId }) => idText(employeeId));
  const salaries = employees.filter(({ hasOnlySalary }) => hasOnlySalary);
  const others = employees.filter(({ hasOnlySalary }) => hasOnlySalary === false);
  const paid = employees.filter(({ applicable }) => applicable);
  return {
    ...rows,
    errors: rows.errors + countWith("error", employees),
    warnings: rows.warnings + countWith("warning", employees),
    employees: employees.length,
    applicable: paid.length,
    applicableAtFileRates: employees.filter(isReadyAtFileRates).length,
    salaries: {
      people: idsOf(salaries),
      colleagues: idsOf(paid),
      ...(others.length > 0 && { others: idsOf(others) }),
    },
  };
}

/** Of so many different decimals, one would be above .59. */
const MOST_BELOW_60 = 10;

/** True if the decimals of all hours may be minutes, such as .15, .30 and .45. */
function areMaybeMinutes(fractions: readonly number[]): boolean {
  const areQuarters = fractions.every((fraction) => fraction % 15 === 0);
  const areMany = fractions.length >= MOST_BELOW_60;
  return fractions.every((fraction) => fraction < 60) && (areQuarters || areMany);
}

const ID_UNREADABLE: ReadonlySet<string> = new Set(["ID_INVALID", "NINO_INVALID"]);

function lacksId({ payrollId, nino, issues }: ImportedRow): boolean {
  return payrollId === null && nino === null && !issues.some(({ code }) => ID_UNREADABLE.has(code));
}

/**
 * A rota keeps the planned hours of whoever was sick. Once the absence is recorded, they aren't work, and what the file pays for them
 * isn't due. True if the row had such hours.
 */
function leaveOutPlanned(row: ImportedRow, employee: ImportEmployee): boolean {
  const { date, isSick, entries, issues } = row;
  const isPlanned = ({ kind }: RowEntry) => kind === "normal" || kind === "overtime";
  const isOff = isSick && date !== null && isSickWithoutPay(date, employee);
  if (!isOff || !entries.some(isPlanned)) return false;
  row.entries = entries
    .filter(({ dropped }) => !dropped)
    .map((entry) => (isPlanned(entry) ? { ...entry, kind: "sick" } : entry));
  row.issues = issues.filter(({ params }) => !params["saysPay"]);
  delete row.gross;
  return true;
}

/** Such a row is for the same time or work as the one before it. */
const CORRECTS = /\b(?:amend|correct|revis)/iu;

/** One row of so many was entered twice by mistake. */
const RARE = 10;

type Match = Pick<MatchedRow, "issues" | "status" | "employeeId" | "matchedBy" | "refusedFor">;

/** Processes a file of any length in chunks and keeps only the sums. */
export class HoursValidation {
  readonly rowCounts: RowCounts = { rows: 0, matched: 0, unmatched: 0, errors: 0, warnings: 0 };
  readonly #facts: ValidationFacts;
  readonly #find: ReturnType<typeof employeeFinder<ImportEmployee>>;
  /** By "Ann Lowe" and by "A Lowe". */
  readonly #names: ReadonlyMap<string, ReadonlySet<ImportEmployee>>;
  readonly #namesakes: ReturnType<typeof namesakesSince<ImportEmployee>>;
  readonly #found = new Map<string, Found>();
  /** An amount of the file was the total of its row. */
  #hasTotalColumn = false;
  /** Rows have hours for days on which somebody was sick. */
  #hasPlannedHours = false;
  /** The last day that a row is for. */
  #lastDay: Day | undefined;
  /** The rows now belong to another table of the sheet. */
  #otherTable: ImportIssue | undefined;
  readonly #above: WordsAbove;
  readonly #totals = new RowTotals();
  /** Whose row was read last. */
  #last: Found | undefined;
  /** How many rows repeat an earlier one. */
  #repeated = 0;
  readonly #hasNormalHours: boolean;
  /** All hours of the file come on top of a salary. */
  readonly #areExtraHours: boolean;
  /** What stands after the points of the hours. */
  readonly #fractions = new Set<number>();

  constructor(facts: ValidationFacts) {
    this.#facts = facts;
    this.#hasNormalHours = (facts.columns ?? []).some(
      ({ target, kind = "normal" }) => target === "hours" && kind === "normal",
    );
    const { columns = [], linesAbove = [], companyName } = facts;
    this.#areExtraHours =
      columns.every(({ target, kind }) => target !== "payCode" && kind !== "overtime") &&
      linesAbove.some((line) => areExtraHours(line, companyName));
    this.#find = employeeFinder(facts.employees);
    this.#names = listByName(facts.employees, ({ firstName, lastName }) =>
      [firstName, firstName.charAt(0)].map((first) => `${first} ${lastName}`),
    );
    this.#namesakes = namesakesSince(facts.people ? facts.employees : [], facts.period.start);
    this.#above = new WordsAbove(facts.period);
  }

  /** Mutates the records in place: copying 150,000 of them would cost more than the rest of the work. */
  validateRecords(records: readonly ImportedRow[]): MatchedRow[] {
    const rows = records.flatMap((record) => {
      const match = this.#match(record);
      return match ? Object.assign(record, match) : [];
    });
    this.rowCounts.rows += rows.length;
    this.rowCounts.matched += rows.filter(({ status }) => status === "matched").length;
    this.rowCounts.unmatched += rows.filter(({ status }) => status === "unmatched").length;
    this.rowCounts.errors += countWith("error", rows);
    // Those of a matched row count with its employee, if anything is left of them.
    const others = rows.filter(({ status }) => status !== "matched");
    this.rowCounts.warnings += countWith("warning", others);
    return rows;
  }

  /** A generator, so that the caller can yield to the event loop while processing a large company. */
  *employeeTotals(): Generator<EmployeeTotals> {
    const codeColumn = this.#facts.columns?.find(({ target }) => target === "payCode")?.source;
    for (const own of this.#found.values()) this.#addSickRows(own);
    const everybody = [...this.#found.values()].map(({ sums }) => sums);
    if (this.#repeated * RARE <= this.rowCounts.matched)
      for (const sums of everybody) sums.countShortRepeats();
    const { titles = [], linesAbove = [], headers = [], columns = [], period } = this.#facts;
    if (this.#facts.layout === "summary") noteAbsenceUnits(everybody, columns, period);
    settleDaySums(everybody, columns);
    settlePartsOfPay(everybody);
    settleSalaries([...this.#found.values()], period);
    for (const { sums, employee } of this.#found.values()) {
      // A salary is paid during holidays, too.
      const isSalaried = employee.salaryType !== "hourly";
      for (const [key, sources] of sums.unreadTexts) {
        const text = String(key);
        // "Unpaid leave" as a pay code has no hours that anybody could pay.
        const isKnown = isSalaried
          ? kindOfAbsence(text) === "holiday"
          : kindOfAbsence(text) === "ignore" && [...sources].every((one) => one === codeColumn);
        if (isKnown || isOwnName(text, employee)) sums.unreadTexts.delete(key);
      }
      settleNotes(sums, isSalaried);
    }
    const file = {
      hasMultipliers: this.#facts.hasMultipliers,
      hasTotalColumn: this.#hasTotalColumn,
      isFileOfSalaries: [...this.#found.values()].every(
        ({ employee }) => employee.salaryType !== "hourly",
      ),
      wordyColumns: findWordyColumns(everybody),
      mayBeMinutes: areMaybeMinutes([...this.#fractions]),
      hasGivenHours: everybody.some((sums) => sums.hasGivenHours),
      hasWork:
        this.#hasPlannedHours ||
        everybody.some((sums) => sums.hasGivenHours || sums.hoursFromClock > 0),
    };
    // Beside the hours or the pay of others with a salary, an empty cell says that there is none.
    const hasSalaries = [...this.#found.values()].some(
      ({ employee, sums }) =>
        employee.salaryType !== "hourly" &&
        (sums.salaries.size > 0 ||
          sums
            .entries()
            .some(({ kind, centi, dropped }) => dropped || (kind === "normal" && centi))),
    );
    for (const sums of everybody) sums.isSalaryNamed ||= sums.isListedAlone && !hasSalaries;
    const { payDate } = this.#facts;
    const isPaid = everybody.some((sums) => sums.entries().length > 0);
    const ofTitle = isPaid ? titleIssue(titles, period, everybody) : undefined;
    const older = this.#lastDay ? daysIssue(this.#lastDay, payDate) : ofTitle;
    const titled = older ?? (payDate && payDateIssue(linesAbove, payDate));
    const { below } = this.#above;
    if ([...linesAbove, ...below].some(saysOthersAsUsual)) this.#addOtherSalaries();
    const told = below.filter((text) => this.#isTold(text));
    for (const text of below)
      if (!told.includes(text)) quoteLine(text, this.#onlyPersonIn(text)?.sums);
    const outside = remarksOutside([...linesAbove, ...below], {
      headers,
      columns,
      companyName: this.#facts.companyName,
      ofPeople: told,
    });
    for (const found of this.#found.values()) {
      const { lastSum } = found;
      found.sums.areExtraHours = this.#areExtraHours;
      if (lastSum !== undefined)
        found.sums.note({ code: "ROWS_ADDED", level: "warning", params: { hours: lastSum } });
      for (const issue of [titled, outside]) if (issue) found.sums.note(issue);
      for (const issue of this.#above.of(found.employee)) found.sums.note(issue);
      if (found.rowsMatched > 0) yield totalsOf(found, this.#facts, file);
    }
  }

  /** Of the people who aren't in the file. */
  #addOtherSalaries(): void {
    const { employees, period } = this.#facts;
    for (const employee of employees) {
      const isDue =
        employee.salaryType !== "hourly" &&
        normaliseFreq(employee.payrollType) === period.freq &&
        leavingDayOf(employee) === null;
      const isNamed = this.#above.below.some((line) => speaksOf(line, employee));
      if (!isDue || isNamed || this.#found.has(idText(employee._id))) continue;
      const own = this.#of(employee, "payrollId");
      own.sums.isSalaryNamed = true;
      own.rowsMatched = 1;
    }
  }

  /** The only one of the file's people whom a line names. */
  #onlyPersonIn(line: string): Found | undefined {
    const found = [...this.#found.values()].filter(({ employee }) => speaksOf(line, employee));
    return found.length === 1 ? found[0] : undefined;
  }

  /** What stands below the table of one of its people is read like a note beside them. */
  #isTold(text: string): boolean {
    const only = this.#onlyPersonIn(text);
    return only
      ? isLineTold(text, only.sums, only.employee.salaryType !== "hourly")
      : concernsPayOf(text, this.#facts.employees);
  }

  /** Null for a row that says nothing. */
  #match(record: ImportedRow): Match | null {
    const begins = record.issues.find(({ code }) => code === "OTHER_TABLE");
    this.#otherTable = begins ?? this.#otherTable;
    if (!begins && this.#otherTable && record.entries.length > 0)
      record.issues.push(this.#otherTable);
    const chosen = this.#facts.people?.get(personKey(record.displayName ?? ""));
    const found = chosen
      ? { employee: chosen, matchedBy: "payrollId" as const }
      : this.#find(record);
    const isNobodys = lacksId(record) && record.displayName === null && record.date === null;
    if (isNobodys && record.hasOnlyNumbers && this.#totals.isTotal(record)) return null;
    if (!found.employee) return this.#withoutEmployee(record, found.issue);
    const { employee, matchedBy } = found;
    const isSalaried = employee.salaryType !== "hourly";
    const isSalaryNamed = isSalaried && namesSalary(record);
    if (isSalaried) record.issues = issuesOfSalaried(record.issues);
    settleNewSalary(record, isSalaried);
    const day = record.date ?? record.periodEnd ?? record.periodStart;
    const isDated = day !== null;
    if (day !== null && day > (this.#lastDay ?? "")) this.#lastDay = day;
    const issues = [...record.issues, ...periodIssue(record, this.#facts.period)];
    const own = this.#of(employee, matchedBy);
    if (record.saysTotal && this.#totals.isOfPerson(record, own.sums, 1)) return null;
    this.#last = own;
    if (hasLevel(issues, "error")) {
      this.#totals.add(record, own.sums);
      own.rowsLeftOut += 1;
      const errors = issues.filter(({ level }) => level === "error");
      if (day !== null && errors.every(({ code }) => code === "OUTSIDE_PERIOD"))
        own.sums.otherDays.push(day);
      return {
        issues,
        status: "error",
        employeeId: null,
        matchedBy: null,
        refusedFor: employee._id,
      };
    }
    own.rowsMatched += 1;
    if (chosen) this.#compareChosen(own, record);
    else this.#compareName(own, record);
    const priced = record.entries.flatMap((entry) =>
      atGivenPay(entry, recordRateOf(employee), !this.#hasNormalHours),
    );
    record.entries = markTotals(priced, employee, this.#facts.period.freq);
    // Without a word such as "Total", only the hours show that the last row may add up the others.
    const hours = hoursIn(record);
    const isSum = !isDated && this.#totals.isOfPerson(record, own.sums, 2);
    if (hours > 0) own.lastSum = isSum ? hours : undefined;
    if (saysSick(record)) own.saySick.push(record);
    else this.#add(record, own);
    own.sums.isSalaryNamed ||= isSalaryNamed;
    own.sums.isListedAlone ||= record.isListedAlone === true;
    delete record.isListedAlone;
    this.#totals.add(record, own.sums);
    if (record.entries.length > 0) this.#above.add(employee, isDated);
    // The next period's file may have the same days again.
    const goesOn = issues.find(({ code, params }) => {
      return code === "OUTSIDE_PERIOD" && String(params["end"]) > this.#facts.period.end;
    });
    if (goesOn && record.entries.length > 0) {
      own.sums.note({ ...goesOn, params: { ...goesOn.params, isPaid: true } });
    }
    const isShift = record.date !== null && record.start !== null;
    if (this.#facts.layout === "summary" && record.entries.length > 0 && !isShift) {
      // Another name is named by itself.
      const name = chosen ? nameKey(record.displayName ?? "") : "";
      const time = `${record.periodStart} ${record.periodEnd} ${record.place} ${name}`;
      const corrected = CORRECTS.test(record.place ?? "")
        ? [...own.times.keys()].at(-1)
        : undefined;
      this.#countRow(own, corrected ?? time);
      if (chosen) own.isByName = true;
    }
    if (issues.some(({ code }) => code === "SHIFT_REPEATED")) this.#repeated += 1;
    return { issues, status: "matched", employeeId: employee._id, matchedBy };
  }

  #add(record: ImportedRow, { employee, sums }: Found): void {
    const isSalaried = employee.salaryType !== "hourly";
    if (!isSalaried && leaveOutPlanned(record, employee)) this.#hasPlannedHours = true;
    for (const entry of record.entries) {
      if (entry.kind !== "normal") continue;
      // Whoever is paid by the hour gets these like the others.
      if (!isSalaried) delete entry.isExtra;
      else if (this.#areExtraHours) entry.isExtra = true;
    }
    // What is no salary can be due on top of it.
    this.#hasTotalColumn ||= !isSalaried && record.entries.some(({ dropped }) => dropped);
    for (const { centi } of record.entries)
      if (centi !== undefined) this.#fractions.add(centi % 100);
    sums.add(record);
  }

  /** A day was a sick day if all its hours stand beside "Sick", and are as many as those of a day. Others may have been worked. */
  #addSickRows(own: Found): void {
    const days = groupBy(own.saySick, ({ date }) => date ?? "");
    own.saySick = [];
    for (const rows of days.values()) {
      const isSick =
        isWholeDay(sumOf(rows, hoursIn)) &&
        rows.every(({ date }) => date !== null && !own.sums.hasWorkOn(date));
      for (const { saysSick: issue, ...row } of rows) {
        const issues = isSick
          ? row.issues.filter(({ code }) => code !== "SHIFT_REPEATED")
          : [...row.issues, issue];
        this.#add({ ...row, issues, ...(isSick && { isSick }) }, own);
      }
    }
  }

  /** A row of somebody who isn't in the company, or of nobody. */
  #withoutEmployee(record: ImportedRow, unmatched: ImportIssue): Match | null {
    this.#totals.add(record, undefined);
    if (record.words !== undefined) {
      // Somebody without hours can stand among the others. Other words are told with what they are about.
      if (!this.#names.has(nameKey(record.words))) {
        this.#above.begin(record.words);
        return null;
      }
      if (record.payrollId === null) record.displayName ??= record.words;
      // Words aren't a payroll ID or hours that can't be read.
      return { issues: [], status: "unmatched", employeeId: null, matchedBy: null };
    }
    const company = this.#facts.otherCompanyByNino.get(ninoKey(record.nino) ?? "");
    const isElsewhere = unmatched.code === "UNMATCHED" && company !== undefined;
    const hasNoId = lacksId(record);
    // Many sheets name a person only in the first of their rows.
    const { displayName } = record;
    const isNamed = displayName !== null && displayName === this.#last?.lastName;
    const isOfLast = hasNoId && (displayName === null || isNamed);
    if (!isOfLast) this.#last = undefined;
    else if (this.#last && (isNamed || record.date !== null) && record.entries.length > 0)
      this.#last.rowsLeftOut += 1;
    const hasOnlyName = this.#facts.people !== undefined && displayName !== null;
    const withoutId = { hasNoId, ...(hasOnlyName && { hasOnlyName }) };
    const params = isElsewhere ? { company } : hasNoId ? withoutId : unmatched.params;
    const issue = { ...unmatched, params };
    const issues = [...record.issues, issue];
    const status = hasLevel(issues, "error") ? "error" : "unmatched";
    return { issues, status, employeeId: null, matchedBy: null };
  }

  #countRow(own: Found, time: string): void {
    const count = (own.times.get(time) ?? 0) + 1;
    own.times.set(time, count);
    // The first of them counts, too.
    if (count > 1) own.rowsAdded = (own.rowsAdded ?? 0) + (count === 2 ? 2 : 1);
  }

  /** The clerk has chosen whom each name means, but not in view of this file if the mapping was saved. */
  #compareChosen(own: Found, { displayName: name }: ImportedRow): void {
    if (name === null || name === own.lastName) return;
    own.lastName ??= name;
    const doubt = (params: ImportIssue["params"]) =>
      own.sums.note({ code: "NAME_DIFFERS", level: "warning", params: { name, ...params } });
    const namesakes = [...(this.#namesakes.get(nameKey(name)) ?? [])];
    if (namesakes.some((one) => one !== own.employee)) doubt({ isShared: true });
    if (nameKey(name) !== nameKey(own.lastName)) doubt({ other: own.lastName });
  }

  #compareName(own: Found, { displayName, nino }: ImportedRow): void {
    // An NI number leaves no doubt who it is.
    if (displayName === null || nino !== null || displayName === own.lastName) return;
    own.lastName = displayName;
    const isOther =
      isOtherName(displayName, own.employee) || this.#isOfColleague(displayName, own.employee);
    if (isOther) own.otherName ??= displayName;
  }

  /** Of two people with one surname, the payroll ID can be the other's: "T Lowe" isn't Ann Lowe if there is a Tom Lowe. */
  #isOfColleague(displayName: string, employee: ImportEmployee): boolean {
    const namesakes = this.#names.get(nameKey(displayName));
    return namesakes !== undefined && !namesakes.has(employee);
  }

  #of(employee: ImportEmployee, matchedBy: ImportMatch): Found {
    const id = idText(employee._id);
    const known = this.#found.get(id);
    if (known) return known;
    const sums = new EmployeeSums();
    const times = new Map<string, number>();
    const none = { saySick: [], rowsMatched: 0, rowsLeftOut: 0 };
    const found: Found = { employee, matchedBy, sums, times, ...none };
    this.#found.set(id, found);
    return found;
  }
}
