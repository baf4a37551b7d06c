/** Impatient clerks, bad lines and killed processes: afterwards the books are right, and HMRC's agree with them. */
import { randomInt } from "node:crypto";
import { setTimeout as delay } from "node:timers/promises";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { generateToken } from "../core/access/signInToken.ts";
import { historyFindings, readBooks, recordFindings } from "../../test/faults/audit.ts";
import { clerkOf } from "../../test/faults/clerk.ts";
import { type Dice, diceOf } from "../../test/faults/dice.ts";
import type { Office } from "../../test/faults/staff.ts";
import { tidyUp } from "../../test/faults/tidyUp.ts";
import { makeTrouble } from "../../test/faults/trouble.ts";
import { startTroubledSystem, type TroubledSystem } from "../../test/faults/troubledSystem.ts";
import { reportingCompany } from "../../test/reportableRuns.ts";

/** `./dev test --long` sets the first; the second plays a failed run again, as far as processes let themselves be timed. */
const { QUORVEX_LONG_TESTS: isLong, QUORVEX_TEST_SEED: knownSeed } = process.env;
const SEED = Number(knownSeed) || randomInt(1, 2 ** 31 - 1);
const TROUBLE_MS = isLong ? 15 * 60_000 : 25_000;
const COMPANIES = isLong ? 12 : 6;
const RECOVERY = { timeout: 90_000, interval: 250 };

let system: TroubledSystem;
beforeAll(async () => {
  system = await startTroubledSystem("2027-03-31");
  await system.ready();
});
afterAll(() => system.stop());

async function openOffice(number: number): Promise<Office> {
  const { agent: user, company } = await reportingCompany({ payeReference2: `QV${number}` });
  return { number, user, company, token: await generateToken(user) };
}

async function work(office: Office, dice: Dice): Promise<void> {
  const clerk = clerkOf(office, system, dice);
  const endsAt = Date.now() + TROUBLE_MS;
  while (Date.now() < endsAt) {
    // oxlint-disable-next-line no-await-in-loop
    await clerk.act().catch(() => {});
    // oxlint-disable-next-line no-await-in-loop
    await delay(dice.between(50, 1_000));
  }
}

test(
  `whatever breaks, HMRC gets every run once, and nobody is paid twice (seed ${SEED})`,
  async () => {
    const dice = diceOf(SEED);
    const numbers = Array.from({ length: COMPANIES }, (_, index) => index + 1);
    const offices = await Promise.all(numbers.map(openOffice));
    await Promise.all([
      makeTrouble(system, dice.another(), TROUBLE_MS),
      ...offices.map((office) => work(office, dice.another())),
    ]);

    await system.ready();
    const books = () => readBooks(system.hmrc.received());
    await vi.waitFor(async () => expect(recordFindings(await books())).toEqual([]), RECOVERY);
    const stuck = await Promise.all(offices.map((office) => tidyUp(office, system)));
    expect(stuck.flat()).toEqual([]);
    const end = await books();
    expect([...recordFindings(end), ...historyFindings(end)]).toEqual([]);
    expect(system.processes.flatMap(({ crashes }) => crashes)).toEqual([]);
  },
  TROUBLE_MS + 10 * 60_000,
);
