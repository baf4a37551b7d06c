/** `./dev simulate SEED COUNT` plays other seeds than these. */
import { isDeepStrictEqual } from "node:util";
import type { TestApi } from "@quorvex/server/test/api";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Outcome, play, startSimulation } from "./life.ts";
import { shrunk, told } from "./shrink.ts";
import { type Story, storyOf, type ThemeName } from "./story.ts";

const FIXED = [1, 2, 3];

const asked = process.env["QUORVEX_SEEDS"]?.split(" ").map(Number);
const [first = 1, count = 1] = asked ?? [];
const seeds = asked ? Array.from({ length: count }, (_, index) => first + index) : FIXED;
const themes = (process.env["QUORVEX_THEMES"] || undefined)?.split(",") as ThemeName[] | undefined;

let api: TestApi;
beforeAll(async () => {
  api = await startSimulation();
});
afterAll(() => api.stop());

/** The first fault, with the shortest story that still has it. */
async function explained(story: Story, { faults: [fault] }: Outcome): Promise<string | null> {
  if (!fault) return null;
  const stillFails = async (shorter: Story) => {
    const { faults } = await play(api, shorter);
    return faults.some((one) => isDeepStrictEqual(one, fault));
  };
  return told(await shrunk(story, fault, stillFails), fault);
}

function report({ seed, themes: played }: Story, { payments, warnings, faults }: Outcome): void {
  const counts = [...warnings].map(([name, times]) => `${name} ${times}`).join(", ");
  const text = `${payments} payments, ${faults.length} faults; warnings: ${counts || "none"}`;
  process.stdout.write(`seed ${seed} (${played.join(", ")}): ${text}\n`);
}

test.each(seeds)(
  "everybody is paid once and rightly: seed %i",
  { timeout: 600_000 },
  async (seed) => {
    const story = storyOf({ seed, ...(themes && { themes }) });
    const outcome = await play(api, story);
    if (asked) report(story, outcome);
    const fault = await explained(story, outcome);
    if (fault) process.stdout.write(`${fault}\n`);
    expect(fault).toBeNull();
  },
);
