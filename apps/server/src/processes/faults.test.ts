/**
 * Impatient users, bad lines and killed processes, all by chance. Afterwards the records are right, and HMRC, the
 * phones and the mail server agree with them. `forcedFaults.test.ts` has the faults at known points.
 */
import { randomInt } from "node:crypto";
import { setTimeout as delay } from "node:timers/promises";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { generateToken } from "../core/access/signInToken.ts";
import { Employees } from "../records/workforce/employees.ts";
import { historyFindings, readBooks, recordFindings } from "../../test/faults/audit.ts";
import { impatientCaller } from "../../test/faults/callers.ts";
import { clerkOf } from "../../test/faults/clerk.ts";
import { type Dice, diceOf } from "../../test/faults/dice.ts";
import { logFindings } from "../../test/faults/logs.ts";
import { mailFindings, type MailSender, makeMailSender } from "../../test/faults/mails.ts";
import { expectMovesSettled } from "../../test/faults/moves.ts";
import {
  payslipFindings,
  type Phone,
  phoneFindings,
  phoneOf,
  signInWithCode,
} from "../../test/faults/phones.ts";
import type { Office } from "../../test/faults/staff.ts";
import { tidyUp } from "../../test/faults/tidyUp.ts";
import { makeTrouble } from "../../test/faults/trouble.ts";
import { startTroubledSystem, type TroubledSystem } from "../../test/faults/troubledSystem.ts";
import { PASSWORD, makeUser } from "../../test/people.ts";
import { reportingCompany } from "../../test/reportableRuns.ts";
import { makeParties, moveCompany, type Parties, REASON } from "../../test/transfers.ts";

/** `./dev test --long` sets the first; the second plays a failed run again, as far as processes let themselves be timed. */
const { QUORVEX_LONG_TESTS: isLong, QUORVEX_TEST_SEED: knownSeed } = process.env;
const SEED = Number(knownSeed) || randomInt(1, 2 ** 31 - 1);
const TROUBLE_MS = isLong ? 15 * 60_000 : 45_000;
const COMPANIES = isLong ? 12 : 6;
const RECOVERY = { timeout: 90_000, interval: 250 };

let system: TroubledSystem;
beforeAll(async () => {
  system = await startTroubledSystem("2027-03-31");
  await system.ready();
});
afterAll(() => system.stop());

async function openOffice(number: number): Promise<Office> {
  const { agent: user, company } = await reportingCompany({
    payeReference2: `QV${number}`,
    mobileSettings: { employeeApp: true },
  });
  return { number, user, company, token: await generateToken(user) };
}

/** One attempt at something. It fails whenever an answer gets lost. */
type Action = () => Promise<unknown>;

async function keepDoing(act: Action, dice: Dice): Promise<void> {
  const endsAt = Date.now() + TROUBLE_MS;
  while (Date.now() < endsAt) {
    await act().catch(() => {});
    await delay(dice.between(50, 1_000));
  }
}

/** Gives a phone to each employee who has none yet. */
async function handOutPhones(phones: Phone[]): Promise<void> {
  const _id = { $nin: phones.map(({ employeeId }) => employeeId) };
  const newcomers = await Employees.find({ _id }).select("companyId");
  phones.push(
    ...(await Promise.all(
      newcomers.map((one) => phoneOf(new Types.ObjectId(idText(one.companyId)), one._id)),
    )),
  );
}

function usePhones(phones: Phone[], dice: Dice): Action {
  const call = impatientCaller([system.mobileApi], dice);
  return async () => {
    await handOutPhones(phones);
    const phone = phones[dice.between(0, phones.length - 1)];
    return phone && dice.chance(0.5) ? phone.listedNetPay(call) : signInWithCode(call, system);
  };
}

function sendMails(sender: MailSender, dice: Dice): Action {
  const call = impatientCaller(system.apis, dice);
  async function signInOrForget(): Promise<unknown> {
    const { email } = await makeUser();
    return dice.chance(0.5)
      ? call("POST", "/auth/login", { body: { email, password: PASSWORD } })
      : call("POST", "/auth/password/forgot", { body: { email } });
  }
  return () => {
    if (dice.chance(0.3)) return signInOrForget();
    return dice.chance(0.3) ? sender.retryUnsent(call) : sender.send(call);
  };
}

function moveCompanies(moves: Parties[], dice: Dice): Action {
  const call = impatientCaller(system.apis, dice);
  return async () => {
    const parties = await makeParties({ call });
    moves.push(parties);
    const id = await moveCompany(parties);
    if (dice.chance(0.5)) return;
    await parties.x.post(`/${id}/revert`, REASON);
    await parties.y.post(`/${id}/revert`, REASON);
  };
}

const untilNone = (findings: () => Promise<string[]>) =>
  vi.waitFor(async () => expect(await findings()).toEqual([]), RECOVERY);

test(
  `whatever breaks, every run is reported and published once, moves end, and sent mails arrive (seed ${SEED})`,
  async () => {
    const dice = diceOf(SEED);
    const numbers = Array.from({ length: COMPANIES }, (_, index) => index + 1);
    const offices = await Promise.all(numbers.map(openOffice));
    const sender = await makeMailSender();
    const phones: Phone[] = [];
    const moves: Parties[] = [];
    const actions = [
      ...offices.map((office) => clerkOf(office, system, dice.another()).act),
      usePhones(phones, dice.another()),
      sendMails(sender, dice.another()),
      moveCompanies(moves, dice.another()),
    ];
    await Promise.all([
      makeTrouble(system, dice.another(), TROUBLE_MS),
      ...actions.map((act) => keepDoing(act, dice.another())),
    ]);

    await system.ready();
    const books = () => readBooks(system.hmrc.received());
    await untilNone(async () => recordFindings(await books()));
    const stuck = await Promise.all(offices.map((office) => tidyUp(office, system)));
    expect(stuck.flat()).toEqual([]);
    const end = await books();
    expect([...recordFindings(end), ...historyFindings(end)]).toEqual([]);

    await untilNone(payslipFindings);
    await untilNone(() => phoneFindings(phones, system.mobileApi.call));
    await expectMovesSettled(system, moves);

    // The trouble may have stopped every mail and sign-in, and the checks below need one of each.
    const [{ call }] = system.apis;
    await vi.waitFor(async () => {
      expect((await sender.send(call)).status).toBe(200);
      expect((await signInWithCode(system.mobileApi.call, system)).status).toBe(200);
    }, RECOVERY);
    await sender.sendTheRest(call);
    expect(await mailFindings(system, sender)).toEqual([]);

    expect(system.processes.flatMap(({ crashes }) => crashes)).toEqual([]);
    expect(await logFindings(system)).toEqual([]);
  },
  TROUBLE_MS + 10 * 60_000,
);
