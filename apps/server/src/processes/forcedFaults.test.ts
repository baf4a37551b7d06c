/** Kills and cut connections at known points of a mail, a publication and a move. `faults.test.ts` uses chance. */
import { Types } from "mongoose";
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from "vitest";
import { eventually } from "../../test/eventually.ts";
import { CrashPoint, setCrashPoints, writeTo } from "../../test/faults/crashPoints.ts";
import { logFindings } from "../../test/faults/logs.ts";
import { mailFindings, makeMailSender } from "../../test/faults/mails.ts";
import { expectMovesSettled } from "../../test/faults/moves.ts";
import {
  payslipFindings,
  phoneFindings,
  phoneOf,
  signInWithCode,
} from "../../test/faults/phones.ts";
import { runCaller } from "../../test/faults/runCalls.ts";
import {
  startTroubledSystem,
  type TroubledProcess,
  type TroubledSystem,
} from "../../test/faults/troubledSystem.ts";
import { payReportably, reportableEmployee, reportingCompany } from "../../test/reportableRuns.ts";
import {
  dataOf,
  DECLARED,
  makeParties,
  moveCompany,
  type Parties,
  REASON,
  request,
  stored,
} from "../../test/transfers.ts";
import { generateToken } from "../core/access/signInToken.ts";

vi.setConfig({ testTimeout: 6 * 60_000 });

/** Only the test's own faults may break work off, however busy the machine is. */
const LONG_TIMEOUTS = {
  DATABASE_TIMEOUT_MS: "60000",
  SMTP_TIMEOUT_MS: "60000",
  HMRC_TOKEN_TIMEOUT_MS: "30000",
  HMRC_SUBMIT_TIMEOUT_MS: "30000",
  HMRC_POLL_TIMEOUT_MS: "30000",
  SENDING_MS: "300000",
  RUN_LOCK_MS: "300000",
};

let system: TroubledSystem;
beforeAll(async () => {
  system = await startTroubledSystem("2026-10-26", LONG_TIMEOUTS);
  await system.ready();
});
afterEach(() => system.lines.forEach((line) => line.mend()));
afterAll(() => system.stop());

const times = <T>(count: number, make: (index: number) => Promise<T>) =>
  Promise.all(Array.from({ length: count }, (_, index) => make(index)));

const untilReached = (...points: CrashPoint[]) =>
  eventually(() => expect(points.filter(({ isReached }) => !isReached)).toEqual([]));

async function readyRun() {
  const { agent: user, company } = await reportingCompany({
    mobileSettings: { employeeApp: true },
  });
  const employees = await times(2, () => reportableEmployee(company));
  const people = employees.map((employee) => ({ employee }));
  const { run, payrolls } = await payReportably(company, "2026-10-30", people);
  const ask = runCaller({ user, company, token: await generateToken(user) }, system.apis[0].call);
  return {
    payrollIds: payrolls.map(({ _id }) => _id),
    phones: await Promise.all(employees.map(({ _id }) => phoneOf(company._id, _id))),
    // 409: an earlier try has started the sending.
    send: () =>
      eventually(
        async () => expect([202, 409]).toContain((await ask(run, "POST", "/submit")).status),
        1_000,
      ),
  };
}

/** A transfer that one more request sets in motion. */
interface Prepared {
  parties: Parties;
  id: string;
  start: () => Promise<unknown>;
}

async function prepareMove(): Promise<Prepared> {
  const parties = await makeParties(system.apis[0]);
  const id = await request(parties);
  return { parties, id, start: () => parties.y.post(`/${id}/accept`, DECLARED) };
}

async function prepareRevert(): Promise<Prepared> {
  const parties = await makeParties(system.apis[0]);
  const id = await moveCompany(parties);
  dataOf(await parties.x.post(`/${id}/revert`, REASON));
  return { parties, id, start: () => parties.y.post(`/${id}/revert`, REASON) };
}

function pointOf({ parties, id }: Prepared, passing: number): CrashPoint {
  const collections = ["companies", "companytransfers", "companyarchiveaccess"];
  return new CrashPoint(
    writeTo(collections, [parties.company._id, new Types.ObjectId(id)]),
    passing,
  );
}

/** Counts the writes of one undisturbed transfer, and then stops one transfer before each of them. */
async function stopAtEveryWrite(prepare: () => Promise<Prepared>, api: TroubledProcess) {
  const sample = await prepare();
  const counter = pointOf(sample, Infinity);
  setCrashPoints([api.toDatabase], [counter]);
  await sample.start();
  expect(counter.seen).toBeGreaterThan(2);

  const transfers = await times(counter.seen, prepare);
  return transfers.map((transfer, index) => ({ ...transfer, point: pointOf(transfer, index) }));
}

describe.each(["killed", "cut off"] as const)("processes that are %s", (fault) => {
  /** Mending a line on which something was lost cuts its connections. */
  async function strike(
    victims: TroubledProcess[],
    requests: Promise<unknown>[] = [],
  ): Promise<void> {
    if (fault === "killed") await Promise.all(victims.map((victim) => victim.kill()));
    for (const { toDatabase, toMailServer } of victims) {
      toDatabase.mend();
      toMailServer.mend();
    }
    await Promise.all(requests);
    await system.ready();
  }

  test("report no mail as sent that didn't leave, and the user can send the rest", async () => {
    const [api] = system.apis;
    const { mobileApi } = system;
    const sender = await makeMailSender();
    const inTransit = new CrashPoint((data) => data.includes("Subject: In transit"));
    const beforeSent = new CrashPoint(writeTo(["emailoutbox"], ["providerMessageId"]));
    const beforeSending = new CrashPoint(writeTo(["emailoutbox"], ["lastAttemptAt"]));
    const codeInTransit = new CrashPoint((data) => data.includes("Subject: "));
    const requests: Promise<unknown>[] = [];
    const stopAt = (point: CrashPoint, started: Promise<unknown>) => {
      requests.push(started.catch(() => {}));
      return untilReached(point);
    };

    setCrashPoints([api.toMailServer], [inTransit]);
    await stopAt(inTransit, sender.send(api.call, `In transit, ${fault}`));
    setCrashPoints([api.toDatabase], [beforeSent]);
    await stopAt(beforeSent, sender.send(api.call));
    setCrashPoints([api.toDatabase], [beforeSending]);
    await stopAt(beforeSending, sender.send(api.call));
    setCrashPoints([mobileApi.toMailServer], [codeInTransit]);
    await stopAt(codeInTransit, signInWithCode(mobileApi.call, system));
    await strike([api, mobileApi], requests);

    system.mail.refuse("Not this time.");
    const refused = await sender.send(api.call);
    system.mail.refuse();
    expect(refused.status).toBe(502);
    await sender.sendTheRest(api.call);
    expect(await mailFindings(system, sender)).toEqual([]);
    expect((await signInWithCode(mobileApi.call, system)).status).toBe(200);
  });

  test("publish every payslip of an accepted run once", async () => {
    const publishers = [system.worker, system.mobileWorker];
    // Each of a run's two payslips takes two writes: its version, and the mark on its payroll.
    const runs = await times(4, readyRun);
    const points = runs.map(({ payrollIds }, index) => {
      const isOfRun = writeTo(["payslip_publications", "payrolls"], payrollIds);
      return new CrashPoint((data) => isOfRun(data) && data.includes("publishedAt"), index);
    });
    setCrashPoints(
      publishers.map(({ toDatabase }) => toDatabase),
      points,
    );
    await Promise.all(runs.map((run) => run.send()));
    await untilReached(...points);
    expect(await payslipFindings()).not.toEqual([]);
    await strike(publishers);

    await eventually(async () => expect(await payslipFindings()).toEqual([]), 250);
    const phones = runs.flatMap((run) => run.phones);
    expect(await phoneFindings(phones, system.mobileApi.call)).toEqual([]);
  });

  test("leave a moving company with one owner and no lock, wherever its move or revert stops", async () => {
    const [api] = system.apis;
    const moves = await stopAtEveryWrite(prepareMove, api);
    const reverts = await stopAtEveryWrite(prepareRevert, api);
    const all = [...moves, ...reverts];
    setCrashPoints(
      [api.toDatabase],
      all.map(({ point }) => point),
    );
    // The worker's own sweep may take a transfer over, and then its request ends before the point.
    const waiting = new Set(all.map(({ point }) => point));
    const requests = all.map(async ({ start, point }) => {
      await start().catch(() => {});
      waiting.delete(point);
    });
    await eventually(() => expect([...waiting].filter(({ isReached }) => !isReached)).toEqual([]));
    await strike([api], requests);

    const companies = all.map(({ parties }) => parties);
    await expectMovesSettled(system, companies);
    // The agent repeats a request that was lost. The others are refused, because their work is done.
    await Promise.all(all.map((one) => one.start()));
    await expectMovesSettled(system, companies);
    const statuses = await Promise.all(all.map(async ({ id }) => (await stored(id)).status));
    expect(statuses).toEqual([...moves.map(() => "completed"), ...reverts.map(() => "reverted")]);
  });
});

test("no process ended by itself, and no log holds a password, token, code or NI number", async () => {
  expect(system.processes.flatMap(({ crashes }) => crashes)).toEqual([]);
  expect(await logFindings(system)).toEqual([]);
});
