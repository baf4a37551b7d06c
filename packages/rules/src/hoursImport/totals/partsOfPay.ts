/** Columns that aren't imported, but explain the extra pay beside them for everybody: their sums aren't owed as well. */
import { isNear, sumOf } from "../cells/cellValues.ts";
import type { EmployeeSums } from "../people/employeeSums.ts";
import { amountsPence } from "../people/importPay.ts";
import { EXPENSES, LOWEST_RATE, namesDuty, TAKEN_OFF } from "../words/namedKind.ts";

/** These are owed, or taken off, whatever they come to. */
function isApart(header: unknown): boolean {
  const heading = String(header);
  return [TAKEN_OFF, EXPENSES, /\b(?:allowance|bonus|pension)/iu].some((words) =>
    words.test(heading),
  );
}

/** "New business" and "Renewals" are parts of "Commission due", and of "Let fee: £540" everybody has a tenth as commission. */
export function settlePartsOfPay(everybody: readonly EmployeeSums[]): void {
  const people = everybody.map((sums) => {
    const entries = sums.entries();
    const [bonus = 0, commission = 0] = ["bonus", "commission"].map(
      (wanted) => amountsPence(entries.filter(({ kind }) => kind === wanted)) / 100,
    );
    const numbers = sums.unreadNumbers;
    return { bonus, commission, numbers, parts: [...numbers.values()].filter(Boolean) };
  });
  const headers = [...new Set(people.flatMap(({ numbers }) => [...numbers.keys()]))];
  const areParts =
    !headers.some(isApart) &&
    people.some(({ parts }) => parts.length > 1) &&
    (["bonus", "commission"] as const).some((kind) =>
      people.every((person) => isNear(person[kind], sumOf(person.parts))),
    );
  const isShared = (header: unknown) => {
    // "On-call weekends: 2" beside "On-call pay: £150", if everybody has £75 for each. "On-call: 50" beside "Bonus: 100" is due, too.
    const isCount = namesDuty(String(header));
    const wholes = people.flatMap(({ bonus, commission, numbers }) => {
      const whole = numbers.get(header);
      return whole ? { whole, share: (isCount ? bonus : commission) / whole } : [];
    });
    const [{ share } = { share: 0 }] = wholes;
    const isSame = wholes.every((one) => Math.abs(one.share - share) < 0.0005);
    // By chance, two people can have the same commission and the same allowance.
    const areSeveral = new Set(wholes.map(({ whole }) => whole)).size > 1;
    const isLikely = isCount ? share >= LOWEST_RATE : share > 0 && share <= 0.5;
    return isLikely && areSeveral && isSame && !isApart(header);
  };
  const shared = headers.filter(isShared);
  for (const sums of everybody)
    for (const header of areParts ? sums.unreadNumbers.keys() : shared) sums.settle(header);
}
