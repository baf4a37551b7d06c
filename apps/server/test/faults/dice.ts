/** Chance that is the same in every run of one seed. */
import { numbersFrom } from "@quorvex/rules/test/numbersFrom";

export interface Dice {
  /** True so often of one time. */
  chance(share: number): boolean;
  /** A whole number, both ends included. */
  between(least: number, most: number): number;
  oneOf<T>(choices: readonly [T, ...T[]]): T;
  /** Dice of somebody's own: who throws when doesn't matter then. */
  another(): Dice;
}

export function diceOf(seed: number): Dice {
  const next = numbersFrom(seed);
  // Seeds that lie close together begin with numbers that do too.
  for (let skipped = 0; skipped < 5; skipped += 1) next();
  const between = (least: number, most: number) => least + Math.floor(next() * (most - least + 1));
  return {
    chance: (share) => next() < share,
    between,
    oneOf: (choices) => choices[between(0, choices.length - 1)] ?? choices[0],
    another: () => diceOf(between(1, 2_147_483_646)),
  };
}
