/** `./dev simulate SEED COUNT` plays other seeds than these. */
import { isDeepStrictEqual } from "node:util";
import type { TestApi } from "@quorvex/server/test/api";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startSimulation } from "../life.ts";
import { withoutNeedless } from "../shrink.ts";
import { type Firm, firmOf } from "./firm.ts";
import { type HoursFault, playFirm } from "./play.ts";

const asked = process.env["QUORVEX_SEEDS"]?.split(" ").map(Number);
const [first = 1, count = 1] = asked ?? [];
/** Between them, they have clerks and firms of every kind. The others once failed. */
const FIXED = [75, 104, 120, 187, 195, 206, 270, 396, 5110, 10366, 20034, 40364];
const seeds = asked ? Array.from({ length: count }, (_, index) => first + index) : FIXED;

let api: TestApi;
beforeAll(async () => {
  api = await startSimulation();
});
afterAll(() => api.stop());

/** The shortest life that has the same fault, with what the clerk read and did in it. */
async function explained(firm: Firm, fault: HoursFault): Promise<string> {
  const events = await withoutNeedless(firm.events, async (some) => {
    // Without some events, others can be impossible.
    const played = await playFirm(api, { ...firm, events: some }).catch(() => null);
    return played?.faults.some((one) => isDeepStrictEqual(one, fault)) === true;
  });
  const { log } = await playFirm(api, { ...firm, events });
  return [`Seed ${firm.seed}, a clerk who ${firm.clerk}: ${fault.what}`, ...log].join("\n");
}

test.each(seeds)(
  "hours from the phone are paid once: seed %s",
  { timeout: 900_000 },
  async (seed) => {
    const firm = firmOf(seed);
    const { payments, faults } = await playFirm(api, firm);
    if (asked)
      process.stdout.write(`phone hours ${seed}: ${payments} payments, ${faults.length} faults\n`);
    const [fault] = faults;
    const text = fault ? await explained(firm, fault) : null;
    if (text) process.stdout.write(`${text}\n`);
    expect(text).toBeNull();
  },
);
