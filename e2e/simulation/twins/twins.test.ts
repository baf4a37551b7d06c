/** `./dev simulate SEED COUNT` plays other seeds than these. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type MishapWorld, startMishapWorld } from "../mistakes/play.ts";
import { livesOf } from "./lives.ts";
import { playTwins } from "./play.ts";

const asked = process.env["QUORVEX_SEEDS"]?.split(" ").map(Number);
const [first = 1, count = 2] = asked ?? [];

let world: MishapWorld;
beforeAll(async () => {
  world = await startMishapWorld();
});
afterAll(() => world.stop());

test.each(Array.from({ length: count }, (_, index) => first + index))(
  "late news changes nobody's year: seed %s",
  { timeout: 900_000 },
  async (seed) => {
    const { payments, faults, told } = await playTwins(world, livesOf(seed));
    if (asked) process.stdout.write(`twins ${seed}: ${payments} payments, ${faults} faults\n`);
    if (faults > 0) process.stdout.write(`${told.join("\n")}\n`);
    expect(told).toEqual([]);
  },
);
