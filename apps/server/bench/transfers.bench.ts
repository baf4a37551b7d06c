/** A move must not get much slower with the company's size, nor the sweep with the number of closed transfers. */
import { Types } from "mongoose";
import { CompanyTransfers } from "../src/records/transfers/companyTransfers.ts";
import { Employees } from "../src/records/workforce/employees.ts";
import { sweep } from "../src/transfers/sweep.ts";
import { startTestApi, type TestApi } from "../test/api.ts";
import { makeEmployee } from "../test/payRuns.ts";
import { inDays, makeParties, moveCompany, stored, TRANSFER_SETTINGS } from "../test/transfers.ts";
import { elapsedMs, inMs, type Report } from "./timing.ts";

const MOVE_ROUNDS = 7;
/** A sweep takes a few milliseconds, so one garbage collection would distort a small sample. */
const SWEEP_ROUNDS = 201;
const CLOSED_STATUSES = ["completed", "rejected", "cancelled", "expired"] as const;

async function medianMs(measure: () => Promise<number>, rounds = MOVE_ROUNDS): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) times.push(await measure());
  return times.toSorted((one, other) => one - other)[rounds >> 1] ?? Number.NaN;
}

async function moveMs(api: TestApi, employeeCount: number): Promise<number> {
  const parties = await makeParties(api);
  const { _id: _first, ...employee } = (await makeEmployee(parties.company)).toObject();
  await Employees.collection.insertMany(
    Array.from({ length: employeeCount - 1 }, () => ({ ...employee })),
  );
  return elapsedMs(() => moveCompany(parties));
}

async function addClosedTransfers(api: TestApi, count: number): Promise<void> {
  const template = await stored(await moveCompany(await makeParties(api)));
  const closed = (_: unknown, index: number) => ({
    ...template,
    _id: new Types.ObjectId(),
    companyId: new Types.ObjectId(),
    ref: `TR-2020-${index}`,
    status: CLOSED_STATUSES[index % CLOSED_STATUSES.length],
    completedAt: inDays(-30),
  });
  await CompanyTransfers.collection.insertMany(Array.from({ length: count }, closed));
}

const compared = (largeMs: number, smallMs: number) =>
  `${inMs(largeMs)} against ${inMs(smallMs)}: ${(largeMs / smallMs).toFixed(1)} times`;

export default async function transfers(report: Report): Promise<void> {
  const api = await startTestApi(TRANSFER_SETTINGS);
  try {
    const smallMs = await medianMs(() => moveMs(api, 10));
    const largeMs = await medianMs(() => moveMs(api, 1_000));
    report("moving 1,000 employees against 10 (at most 3 times)", compared(largeMs, smallMs));

    await CompanyTransfers.deleteMany({});
    const sweepMs = () => medianMs(() => elapsedMs(() => sweep()), SWEEP_ROUNDS);
    await sweepMs();
    const emptyMs = await sweepMs();
    await addClosedTransfers(api, 10_000);
    report(
      "a sweep with 10,000 closed transfers against none (at most 2 times)",
      compared(await sweepMs(), emptyMs),
    );
  } finally {
    await api.stop();
  }
}
