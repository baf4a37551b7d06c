/**
 * What people are owed, and what they had. The office pays the payslips of every run on its payday, whether HMRC has the run
 * or not, and pays nobody twice for the same days. Amounts are pence.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";

export interface Slip {
  who: number;
  payday: Day;
  isExtra: boolean;
  isAfterLeaving: boolean;
  gross: number;
  tax: number;
  ni: number;
  pension: number;
}

interface Owed {
  who: number;
  payday: Day;
  pence: number;
}

interface Difference {
  what: string;
  expected: number;
  found: number;
}

export class Books {
  readonly #owed: Owed[] = [];
  readonly #paid = new Map<string, Slip>();
  /** By how much somebody had too much or too little, as far as it was reported. */
  readonly #reported = new Map<string, number>();

  owe(owed: Owed): void {
    this.#owed.push(owed);
  }

  /** Pays what is on a payslip by today, and wasn't paid yet. A run that is made again has the same payday. */
  payOut(slips: readonly Slip[], today: Day): void {
    for (const slip of slips) {
      const key = `${slip.who} ${slip.payday} ${slip.isExtra}`;
      if (slip.payday <= today && !this.#paid.has(key)) this.#paid.set(key, slip);
    }
  }

  /** The money of this payday comes off a later payment, which has the gross pay again. */
  takeOff(payday: Day, people: readonly number[]): void {
    for (const [key, slip] of this.#paid)
      if (slip.payday === payday && people.includes(slip.who)) this.#paid.delete(key);
  }

  #owedUntil = (who: number, day: Day) =>
    this.#owed
      .filter((one) => one.who === who && one.payday <= day)
      .reduce((sum, { pence }) => sum + pence, 0);

  paidIn = (who: number, year: number): Slip[] =>
    [...this.#paid.values()].filter(
      (slip) => slip.who === who && taxYearOf(slip.payday).startYear === year,
    );

  /** Each difference once. `before` is the last payday whose pay everybody must have by now. */
  judge(who: number, { before, today }: { before: Day; today: Day }): Difference[] {
    const had = [...this.#paid.values()]
      .filter((slip) => slip.who === who && slip.payday <= today)
      .reduce((sum, { gross }) => sum + gross, 0);
    const [least, most] = [this.#owedUntil(who, before), this.#owedUntil(who, today)];
    const found = [
      { what: "pay that is still owed", expected: least, found: Math.min(had, least) },
      { what: "pay that nobody was owed", expected: most, found: Math.max(had, most) },
    ];
    return found.filter(({ what, expected, found: sum }) => {
      const key = `${who} ${what}`;
      const known = this.#reported.get(key) ?? 0;
      this.#reported.set(key, sum - expected);
      return Math.abs(sum - expected) > Math.abs(known) + 1;
    });
  }
}
