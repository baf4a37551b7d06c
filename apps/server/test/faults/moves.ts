/** Companies that move between agents, and the check that each ends with one owner and no lock. */
import { randomUUID } from "node:crypto";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Queue } from "bullmq";
import { Redis } from "ioredis";
import { expect } from "vitest";
import { SCHEDULE_QUEUE } from "../../src/office/schedule/schedule.ts";
import { CompanyArchiveAccess } from "../../src/records/transfers/companyArchiveAccess.ts";
import { CompanyTransfers } from "../../src/records/transfers/companyTransfers.ts";
import { Companies } from "../../src/records/workforce/companies.ts";
import { STUCK_MS } from "../../src/transfers/completion/reconcile.ts";
import { eventually } from "../eventually.ts";
import type { Caller } from "../httpCaller.ts";
import { holderOf, type Parties } from "../transfers.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

/** Backdates the transfers' last progress, so that the sweep takes an unfinished one as crashed. */
async function backdateMoves(): Promise<void> {
  const longAgo = new Date(Date.now() - 2 * STUCK_MS);
  const marked = { transferState: { $ne: null } };
  await Companies.collection.updateMany(marked, { $set: { updatedAt: longAgo } });
  for (const field of ["updatedAt", "revertApplyingAt"]) {
    const filter = { [field]: { $ne: null } };
    await CompanyTransfers.collection.updateMany(filter, { $set: { [field]: longAgo } });
  }
}

/** Lets the worker run the sweep that it would run some minutes later, and waits for it. */
export async function sweepLater({ redisUrl }: Pick<TroubledSystem, "redisUrl">): Promise<void> {
  await backdateMoves();
  const connection = new Redis(redisUrl);
  const queue = new Queue(SCHEDULE_QUEUE, { connection });
  try {
    // By then the lock of a worker that was killed during a sweep has expired.
    await connection.del("notif:lock:transfers-sweep");
    const options = { jobId: randomUUID(), removeOnComplete: true, removeOnFail: true };
    await queue.add("transfers-sweep", {}, options);
    await eventually(async () => expect(await queue.getJob(options.jobId)).toBeUndefined(), 100);
  } finally {
    await queue.close();
    connection.disconnect();
  }
}

async function findingsOf(parties: Parties, call: Caller): Promise<string[]> {
  const { x, y, company } = parties;
  const transfers = await CompanyTransfers.find({ companyId: company._id }).lean();
  const hasMoved = transfers.some(({ status }) => status === "completed");
  const write = async ({ token }: Parties["x"]) => {
    const body = { companyName: company.companyName };
    return (await call("PUT", `/companies/${company.id}`, { token, body })).status;
  };
  const [owner, other] = hasMoved ? [y, x] : [x, y];
  const { agent, marker } = await holderOf(parties);
  const archives = { companyId: company._id, revokedAt: null };
  const facts: readonly (readonly [what: string, found: unknown, expected: unknown])[] = [
    ["the owner", agent, owner.id],
    // Only a request that the new agent hasn't accepted may stay open.
    ["the marker", marker, transfers.some(({ open }) => open) ? "requested" : null],
    ["a running revert", transfers.some(({ revertApplyingAt }) => revertApplyingAt), false],
    ["archives", await CompanyArchiveAccess.countDocuments(archives), hasMoved ? 1 : 0],
    ["the owner's write", await write(owner), 200],
    ["the other agent's write", await write(other), 403],
  ];
  const name = `${idText(company._id)} (${transfers.map(({ status }) => status).join(", ")})`;
  return facts
    .filter(([, found, expected]) => found !== expected)
    .map(
      ([what, found, expected]) => `${name}: ${what} is ${String(found)}, not ${String(expected)}`,
    );
}

/** Sweeps until every company has the owner that its transfer names, and only that owner can write to it. */
export function expectMovesSettled(
  system: TroubledSystem,
  moves: readonly Parties[],
): Promise<void> {
  return eventually(async () => {
    await sweepLater(system);
    const findings = await Promise.all(moves.map((one) => findingsOf(one, system.apis[0].call)));
    expect(findings.flat()).toEqual([]);
  }, 1_000);
}
