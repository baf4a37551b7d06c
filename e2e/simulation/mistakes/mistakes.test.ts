/** `./dev simulate SEED COUNT` plays other seeds than these. */
import { isDeepStrictEqual } from "node:util";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Fault } from "../judgement.ts";
import { withoutNeedless } from "../shrink.ts";
import { type MishapWorld, playMishaps, startMishapWorld } from "./play.ts";
import type { Plot } from "./plot.ts";
import { plotOf, type PlotOptions } from "./themes.ts";

/** Between them, they have every theme whose faults are mended. */
const FIXED: readonly PlotOptions[] = [
  { seed: 1, themes: ["typingErrors", "wrongStarts", "wrongP45s", "wrongSalaries"] },
  { seed: 2, themes: ["rejections", "newCodes", "wrongPensions", "wrongPaydays", "hourlyStaff"] },
  { seed: 3, themes: ["lateLeavers", "wrongLeavings", "cancelledLeavings", "wrongLeavers"] },
  { seed: 4, themes: ["bonusRuns", "annualPay", "lateAppointments", "pensioners", "comeBack"] },
  { seed: 5, themes: ["forgotten", "typedAnew", "interrupted", "paidAfterLeaving"] },
  { seed: 6, themes: ["weeklyStaff", "secondJobs", "permanentJobs", "directorsComeBack"] },
  { seed: 7, themes: ["wrongOpenings", "wrongOpenings"] },
  // A new tax code comes after a rejected payday. Before the last payday of the year, the old one is put back.
  { seed: 3, themes: ["newCodes"] },
  // The run was to be made again, and is sent instead.
  { seed: 3045 },
];

const asked = process.env["QUORVEX_SEEDS"]?.split(" ").map(Number);
const [first = 1, count = 1] = asked ?? [];
const plots = asked
  ? Array.from({ length: count }, (_, index) => plotOf({ seed: first + index }))
  : FIXED.map(plotOf);

let world: MishapWorld;
beforeAll(async () => {
  world = await startMishapWorld();
});
afterAll(() => world.stop());

/** The first fault, with the shortest story that still has it, and what the clerk read and did in it. */
async function explained({ seed, themes, events }: Plot, fault: Fault): Promise<string> {
  const playAgain = (some: Plot["events"]) => playMishaps(world, { seed, themes, events: some });
  const shortest = await withoutNeedless(events, async (some) =>
    (await playAgain(some)).faults.some((one) => isDeepStrictEqual(one, fault)),
  );
  const { log } = await playAgain(shortest);
  const { who, payday, what, expected, found } = fault;
  return [
    `Seed ${seed} (${themes.join(", ")}): ${what}, employee ${who} on ${payday}`,
    `  expected ${expected}, found ${found}`,
    ...log,
  ].join("\n");
}

test.each(plots)(
  "whoever follows the texts pays everybody once: seed $seed",
  { timeout: 1_800_000 },
  async (plot) => {
    const { payments, faults } = await playMishaps(world, plot);
    if (asked) {
      const themes = plot.themes.join(", ");
      const text = `${payments} payments, ${faults.length} faults`;
      process.stdout.write(`mistakes ${plot.seed} (${themes}): ${text}\n`);
    }
    const [fault] = faults;
    const text = fault ? await explained(plot, fault) : null;
    if (text) process.stdout.write(`${text}\n`);
    expect(text).toBeNull();
  },
);
