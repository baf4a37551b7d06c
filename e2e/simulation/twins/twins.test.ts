/** `./dev simulate SEED COUNT` plays other seeds than these. */
import { startTestHmrc } from "@quorvex/server/test/hmrc";
import { afterAll, beforeAll, expect, test } from "vitest";
import { diceOf } from "../dice.ts";
import { startSimulation } from "../life.ts";
import type { Bureau } from "../mistakes/desk.ts";
import { LIVES } from "./lives.ts";
import { playTwins } from "./play.ts";

const asked = process.env["QUORVEX_SEEDS"]?.split(" ").map(Number);
const [first = 1, count = 2] = asked ?? [];

let bureau: Pick<Bureau, "api" | "hmrc">;
beforeAll(async () => {
  const [api, hmrc] = await Promise.all([startSimulation(), startTestHmrc()]);
  bureau = { api, hmrc };
});
afterAll(() => Promise.all([bureau.api.stop(), bureau.hmrc.stop()]));

test.each(Array.from({ length: count }, (_, index) => first + index))(
  "late news changes nobody's year: seed %s",
  { timeout: 900_000 },
  async (seed) => {
    const dice = diceOf(seed + 5_000_000_000);
    const lives = Object.fromEntries(
      Object.entries(LIVES).map(([name, draw]) => [name, draw(dice)] as const),
    );
    const { payments, faults, log } = await playTwins(bureau, lives);
    const text = `twins ${seed}: ${payments} payments, ${faults.length} faults\n`;
    if (asked) process.stdout.write(text);
    const names = Object.keys(lives).filter((name) => faults.some((one) => one.startsWith(name)));
    const ofThem = log.filter((line) => names.some((name) => line.startsWith(`  ${name}`)));
    if (faults.length > 0) process.stdout.write(`${[...faults, ...ofThem].join("\n")}\n`);
    expect(faults).toEqual([]);
  },
);
