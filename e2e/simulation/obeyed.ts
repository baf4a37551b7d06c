/** Advice that names a sum. Whoever has entered it must not be asked again: the next reader would pay it twice. */
import type { RunRow } from "../../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import {
  type RunSurroundings,
  workedRowsOf,
} from "../../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import * as wizard from "../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { saidOf } from "./said.ts";

type Obey = (row: RunRow, pounds: number) => Partial<RunRow>;

/** More salary, or hours that are worth as much. */
export const withBasicPay: Obey = ({ salaryType, salary, workingHours, hourlyPrice }, pounds) => {
  const rounded = (amount: number) => Math.max(0, Math.round(amount * 100) / 100);
  return salaryType === "fixed"
    ? { salary: rounded((salary ?? 0) + pounds) }
    : { workingHours: rounded((workingHours ?? 0) + pounds / (hourlyPrice || 1)) };
};

/** Sums without a button: the words around each, and what the clerk does with it. */
export const SUMS: readonly (readonly [RegExp, Obey])[] = [
  [/\badd £([\d,.]+\d)/u, withBasicPay],
  [/has paid £([\d,.]+\d) .* off the basic pay/u, (row, pounds) => withBasicPay(row, -pounds)],
  [
    /SSP of £([\d,.]+\d) .* company sick pay/u,
    (row, pounds) => ({ ...withBasicPay(row, -pounds), sickPay: (row.sickPay ?? 0) + pounds }),
  ],
];

/** Other sentences only tell of a change, like "Usual pay: £2,000.00 before, £2,500.00 now." */
const ASKS = /\b(add|check|correct|enter|lower|set|settle|take)\b/iu;

/** True if the clerk has to find out the right pay: the sentence asks for it without a sum, or not with all of it. */
export const isQuestion = (text: string) =>
  text.includes("usual pay for") || (ASKS.test(text) && !SUMS.some(([words]) => words.test(text)));

/** The run after the clerk has done what its review says, and the sentences that are still there. */
export function obeyed(state: wizard.RunState, basis: RunSurroundings) {
  let next = state;
  const left: { id: string; text: string }[] = [];
  for (const worked of workedRowsOf(state, basis)) {
    const { id } = worked.row;
    for (const { name, text, advice } of saidOf(worked, "review")) {
      const [change] = advice?.changes ?? [];
      const [words, obey] = SUMS.find((one) => one[0].test(text)) ?? [];
      const pounds = Number(words?.exec(text)?.[1]?.replaceAll(",", ""));
      if (!change && !obey) continue;
      if (!change && obey) next = wizard.typed(next, id, (row) => obey(row, pounds));
      if (advice) next = wizard.adviceSettled(next, id, { about: advice.about, ...change });
      const rows = next.rows.filter((row) => row.id === id);
      const [now] = workedRowsOf({ ...next, rows }, basis);
      const said = now ? saidOf(now, "review") : [];
      const isSame = (one: { text: string }) => words?.test(one.text) ?? one.text === text;
      if (said.some((one) => one.name === name && isSame(one))) left.push({ id, text });
    }
  }
  return { state: next, left };
}
