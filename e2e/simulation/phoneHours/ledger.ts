/** What was worked and what was paid, by person and by the first day of the pay period. Knows none of the product's rules. */
import type { Day } from "@quorvex/contracts/payPeriod";

/** The hours of one payment, by the first day of the period in which they were worked. */
export type HoursByPeriod = Map<Day, number>;

const rounded = (hours: number) => Math.round(hours * 100) / 100;

export const totalOf = (hours: HoursByPeriod) =>
  rounded([...hours.values()].reduce((sum, one) => sum + one, 0));

export const addHours = (to: HoursByPeriod, start: Day, hours: number) =>
  to.set(start, rounded((to.get(start) ?? 0) + hours));

export class HoursLedger {
  readonly #entered = new Map<number, HoursByPeriod>();
  /** Whose employer has entered something else than was worked. */
  readonly #mistyped = new Set<string>();
  readonly #paid = new Map<number, HoursByPeriod>();

  /** `total` is what was worked in the period, and `hours` what the phone says of it. */
  enter(who: number, start: Day, { hours, total }: { hours: number; total: number }): void {
    if (hours === total) this.#mistyped.delete(`${who} ${start}`);
    else this.#mistyped.add(`${who} ${start}`);
    const own = this.#entered.get(who) ?? new Map<Day, number>();
    this.#entered.set(who, own.set(start, total));
  }

  pay(who: number, payment: HoursByPeriod): void {
    const own = this.#paid.get(who) ?? new Map<Day, number>();
    for (const [start, hours] of payment) addHours(own, start, hours);
    this.#paid.set(who, own);
  }

  isSettled = (who: number, start: Day): boolean =>
    this.#paid.get(who)?.has(start) === true &&
    this.hasEntered(who, start) &&
    this.owed(who, start) === 0;

  isMistyped = (who: number, start: Day): boolean => this.#mistyped.has(`${who} ${start}`);

  hasEntered = (who: number, start: Day): boolean => this.#entered.get(who)?.has(start) === true;

  /** What a payment still has to add for the period. Less than 0 was paid too much. Nothing before the employer has entered hours. */
  owed(who: number, start: Day, payment: HoursByPeriod = new Map()): number {
    const entered = this.#entered.get(who)?.get(start);
    const paid = (this.#paid.get(who)?.get(start) ?? 0) + (payment.get(start) ?? 0);
    return entered === undefined ? 0 : rounded(entered - paid);
  }

  periodsOf = (who: number): Day[] => [...(this.#entered.get(who)?.keys() ?? [])].toSorted();
}
