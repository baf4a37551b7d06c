/** Columns that aren't imported, but whose numbers are what is paid: "Basic pay" beside the basic hours, or "To pay". */
import type { EmployeeEntry, MappedColumn } from "@quorvex/contracts/hoursImport";
import { foldText } from "../../text/search.ts";
import { sumOf } from "../cells/cellValues.ts";
import { normHeader } from "../cells/headers.ts";
import { linePence, roundingPence } from "../people/importPay.ts";
import { namedKind } from "../words/namedKind.ts";
import { isPlainHours } from "../words/plainHours.ts";

const PAY = new Set(
  "amount amt basic cost due earned earnings gross pay payable payment salary sum to total value wage wages tutar ucret".split(
    " ",
  ),
);

/** True for "To pay", "Basic pay" and "Nights £" beside "Nights". A bonus can be as much as somebody's pay by chance. */
export function saysPay(header: string, columns: readonly MappedColumn[]): boolean {
  const heading = normHeader(foldText(header)).replace(/\b(?:after|before) tax\b/u, "");
  const words = heading.split(" ").filter(Boolean);
  const others = words.filter((word) => !PAY.has(word));
  if (others.length === words.length && !header.includes("£")) return false;
  const rest = others.join(" ");
  const kind = namedKind(rest);
  return (
    isPlainHours(rest) ||
    kind === "overtime" ||
    kind === "holiday" ||
    columns.some(({ source, target }) => {
      // "Lesson pay" is that of "Lessons".
      const named = normHeader(source).split(" ");
      const isNamed = (word: string) => named.includes(word) || named.includes(`${word}s`);
      return target === "hours" && others.every(isNamed);
    })
  );
}

const HOURS_KINDS: readonly EmployeeEntry["kind"][] = ["normal", "overtime", "holiday"];

/** Sums of the lines of a payment that a file can have a column for, in pence. The file's numbers come from its own rates. */
function paysOf(
  entries: readonly EmployeeEntry[],
  recordRate: number | null,
  salaryPence: number,
): number[] {
  const lines = entries.map(({ kind, amountPence, ...entry }) => {
    const pay = linePence({ ...entry, kind }, recordRate, true);
    return { kind, isAmount: pay === 0, pence: (amountPence ?? 0) + pay };
  });
  const ofHours = lines.filter(({ isAmount }) => !isAmount);
  const penceOf = (some: readonly { pence: number }[]) => sumOf(some, ({ pence }) => pence);
  return [
    ...ofHours.map(({ pence }) => pence),
    ...HOURS_KINDS.map((wanted) => penceOf(ofHours.filter(({ kind }) => kind === wanted))),
    penceOf(ofHours),
    // Of two bonuses, each can be £50.
    ...(ofHours.length > 0 || lines.length > 1 ? [penceOf(lines)] : []),
    ...(salaryPence > 0 ? [penceOf(lines) + salaryPence] : []),
  ].filter((pence) => pence > 0);
}

/** `columns` are the sums of each column, in pounds. "Pay after meals" is without what "Less staff meals" has. */
export function paidAgain(
  columns: ReadonlyMap<unknown, number>,
  entries: readonly EmployeeEntry[],
  paid: { recordRate: number | null; salaryPence: number; rows: number; takenOff: number },
): Set<unknown> {
  const { recordRate, salaryPence, rows, takenOff } = paid;
  const pays = paysOf(entries, recordRate, salaryPence);
  const tolerance = roundingPence(rows, recordRate);
  const isPaid = (pounds: number) =>
    [pounds, pounds + takenOff].some((sum) =>
      pays.some((pence) => Math.abs(pence - sum * 100) <= tolerance),
    );
  const poundsIn = (some: readonly (readonly [unknown, number])[]) =>
    sumOf(some, ([, pounds]) => pounds);
  const [again = [], others = []] = [true, false].map((wanted) =>
    [...columns].filter(([, pounds]) => isPaid(pounds) === wanted),
  );
  // "Days £" and "Nights £" are the pay of one line together.
  const found = isPaid(poundsIn(others)) || isPaid(poundsIn([...columns])) ? [...columns] : again;
  return new Set(found.map(([header]) => header));
}
