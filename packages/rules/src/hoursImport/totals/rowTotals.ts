/** Totals below the rows that they add up: of a person, of a department, or of the whole file. */
import { hoursIn } from "../rows/rowHours.ts";
import type { ImportedRow } from "@quorvex/contracts/hoursImport";
import type { EmployeeSums } from "../people/employeeSums.ts";
import { amountsPence } from "../people/importPay.ts";

/** The file has rounded each row. */
const TOLERANCE = 0.05;

type Row = Pick<ImportedRow, "entries" | "gross" | "salary" | "hoursBelow" | "payrollId" | "nino">;

/** In pounds: the total pay of a row, or what else it has for a sheet without hours. */
function payIn({ entries, gross, salary }: Row): number {
  return (gross?.pence ?? salary?.pence ?? amountsPence(entries)) / 100;
}

/** What some of the rows add up to. */
class Rows {
  sum = 0;
  count = 0;

  add(sum: number): void {
    this.sum += sum;
    if (sum > 0) this.count += 1;
  }

  isTotal(sum: number, fewest = 2): boolean {
    const tolerance = TOLERANCE + this.count / 100;
    return this.count >= fewest && Math.abs(this.sum - sum) <= tolerance;
  }
}

export class RowTotals {
  readonly #all = new Rows();
  readonly #pay = new Rows();
  #sinceTotal = new Rows();
  /** Of the last person. */
  #own = new Rows();
  #ownPay = new Rows();
  #person: EmployeeSums | undefined;
  #people = 0;
  #totals = 0;

  /** True for a row without anything but the sum of rows above it. One row alone may be followed by another with as many hours. */
  isTotal(row: Row): boolean {
    const hours = hoursIn(row);
    if (hours === 0) return this.#pay.isTotal(payIn(row));
    const isTotal =
      row.entries.every(({ code }) => code === null) &&
      [this.#all, this.#own, this.#sinceTotal].some((rows) => rows.isTotal(hours));
    if (isTotal) {
      this.#totals += 1;
      this.#sinceTotal = new Rows();
    }
    return isTotal;
  }

  /** True for the sum of the person's rows right above it. */
  isOfPerson(row: Row, person: EmployeeSums, fewest: number): boolean {
    const hours = hoursIn(row);
    const [sum, rows] = hours > 0 ? [hours, this.#own] : [payIn(row), this.#ownPay];
    return sum > 0 && person === this.#person && rows.isTotal(sum, fewest);
  }

  /** `person` is undefined if no employee is known for the row. */
  add(row: Row, person: EmployeeSums | undefined): void {
    const hours = hoursIn(row);
    const isUnknown = person === undefined && (row.payrollId ?? row.nino) !== null;
    if (isUnknown || (person !== undefined && person !== this.#person)) {
      this.#people += 1;
      this.#own = new Rows();
      this.#ownPay = new Rows();
      this.#person = person;
    }
    for (const rows of [this.#all, this.#own, this.#sinceTotal]) rows.add(hours);
    for (const rows of [this.#pay, this.#ownPay]) rows.add(payIn(row));
    if (row.hoursBelow !== undefined) this.#compare(row.hoursBelow);
  }

  #compare(other: number): void {
    // Below several people without totals of their own, it is everybody's.
    const isOfPerson = this.#totals + 1 === this.#people;
    const isKnown = [this.#all, this.#own].some((rows) => rows.isTotal(other, 1));
    // Columns that aren't imported are named instead.
    if (isOfPerson && other > 0 && !isKnown && this.#person?.unreadColumns.size === 0) {
      const { sum: hours } = this.#own;
      this.#person.differences.set(`total ${this.#totals}`, { hours, other, isTotal: true });
    }
    this.#totals += 1;
  }
}
