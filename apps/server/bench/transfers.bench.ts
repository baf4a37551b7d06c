/** A move must not get much slower with the company's size, nor the sweep with the number of closed transfers. */
import { Types } from "mongoose";
import { CompanyTransfers } from "../src/records/transfers/companyTransfers.ts";
import { Employees } from "../src/records/workforce/employees.ts";
import { sweep } from "../src/transfers/sweep.ts";
import { startTestApi, type TestApi } from "../test/api.ts";
import { makeEmployee } from "../test/payRuns.ts";
import { inDays, makeParties, moveCompany, stored, TRANSFER_SETTINGS } from "../test/transfers.ts";
import { compared, median, type Report } from "./report.ts";
import { elapsedMs } from "./timing.ts";

const MOVE_ROUNDS = 7;
/** A sweep takes a few milliseconds, so one garbage collection would distort a small sample. */
const SWEEP_ROUNDS = 201;
const CLOSED_STATUSES = ["completed", "rejected", "cancelled", "expired"] as const;

async function medianMs(measure: () => Promise<number>, rounds = MOVE_ROUNDS): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) times.push(await measure());
  return median(times);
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

export default async function transfers(report: Report): Promise<void> {
  const api = await startTestApi(TRANSFER_SETTINGS);
  try {
    const smallMs = await medianMs(() => moveMs(api, 10));
    const largeMs = await medianMs(() => moveMs(api, 1_000));
    report("moving 10 employees, and 1,000", ...compared(smallMs, largeMs, 3));

    await CompanyTransfers.deleteMany({});
    const sweepMs = () => medianMs(() => elapsedMs(() => sweep()), SWEEP_ROUNDS);
    await sweepMs();
    const emptyMs = await sweepMs();
    await addClosedTransfers(api, 10_000);
    report(
      "a sweep with no closed transfer, and with 10,000",
      ...compared(emptyMs, await sweepMs(), 2),
    );
  } finally {
    await api.stop();
  }
}
