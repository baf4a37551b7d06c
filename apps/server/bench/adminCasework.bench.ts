/** The account list must not make a query for each row, and the ticket list must grow at most linearly. */
import type { Types } from "mongoose";
import { SupportTickets, type TicketReply } from "../src/records/office/supportTickets.ts";
import { startTestAdminApi, type TestAdmin } from "../test/adminApi.ts";
import { ticketRecord } from "../test/casework.ts";
import { makeCompany, makeTeamMember, makeUser } from "../test/people.ts";
import { countQueries } from "../test/queryCount.ts";
import { compared, type Report, sameReads } from "./report.ts";
import { elapsedMs } from "./timing.ts";

const ROUNDS = 25;
/**
 * The names go into the report and the values are the queries. Results are matched to names by
 * position, so both are read from this one object.
 */
const TICKET_PAGES = {
  "a page": "",
  "a page of the unread": "?unread=1",
  "a search": "?q=payslip",
};

/**
 * An error may be answered faster than a real page, so anything but 200 ends the benchmark instead
 * of being measured.
 */
async function get(admin: TestAdmin, path: string): Promise<void> {
  const { status } = await admin.call("GET", path);
  if (status !== 200) throw new Error(`${path} answered ${status}`);
}

/**
 * Gives each account two companies, one of them its own, and a team member, so that a query for
 * each row would show in the counts.
 */
async function makeAccount(): Promise<Types.ObjectId> {
  const { _id: agentId } = await makeUser();
  await Promise.all([
    makeCompany({ agentId, owner: true }),
    makeCompany({ agentId }),
    makeTeamMember({ agentId }),
  ]);
  return agentId;
}

/**
 * Adds up the queries of all kinds for each page size. The sums can be compared because the number
 * of rows is all that differs, which needs at least 100 accounts to exist.
 */
async function benchAccounts(admin: TestAdmin, report: Report): Promise<void> {
  async function readsOf(size: number): Promise<number> {
    const counts = await countQueries(() => get(admin, `/companies?limit=${size}`));
    return Object.values(counts).reduce((sum, count) => sum + count, 0);
  }
  report("a page of 10 accounts, and of 100", ...sameReads(await readsOf(10), await readsOf(100)));
}

/**
 * Makes the tickets from "from" up to but not including "to". The factor 7,919 shares no divisor
 * with 20,000, so each ticket below 20,000 gets a minute of its own: 1 gives 7,919, 2 gives 15,838
 * and 3 gives 3,757.
 */
async function addTickets(accountIds: Types.ObjectId[], from: number, to: number): Promise<void> {
  const tickets = Array.from({ length: to - from }, (_, index) => {
    // Not in the order of their insertion, which would make sorting them too easy.
    const createdAt = new Date(Date.UTC(2026, 0) + (((from + index) * 7_919) % 20_000) * 60_000);
    const replies = [true, false].map((isStaff) => ({
      isStaff,
      createdAt,
      message: "x".repeat(300),
    }));
    // Deals the tickets out in turn: with 100 accounts, the first 2,000 give each account 20.
    const agentId = accountIds[index % accountIds.length];
    return ticketRecord({ agentId, createdAt, replies: replies as TicketReply[] });
  });
  // Goes past Mongoose to the driver, so no defaults or validation are applied and the records
  // must be complete.
  await SupportTickets.collection.insertMany(tickets);
}

/** The fastest of several rounds, which other load on the machine affects least. */
async function ticketPagesMs(admin: TestAdmin): Promise<number[]> {
  const fastest: number[] = [];
  for (const query of Object.values(TICKET_PAGES)) {
    const times: number[] = [];
    while (times.length < ROUNDS)
      times.push(await elapsedMs(() => get(admin, `/support/tickets${query}`)));
    fastest.push(Math.min(...times));
  }
  return fastest;
}

/**
 * The small set has to be timed before the rest is added. The second call brings the total to
 * 20,000, ten times as many, so linear growth would mean about ten times the time.
 */
async function benchTickets(admin: TestAdmin, accountIds: Types.ObjectId[], report: Report) {
  await addTickets(accountIds, 0, 2_000);
  const small = await ticketPagesMs(admin);
  await addTickets(accountIds, 2_000, 20_000);
  const large = await ticketPagesMs(admin);
  for (const [index, what] of Object.keys(TICKET_PAGES).entries()) {
    const [smallMs = Number.NaN, largeMs = Number.NaN] = [small[index], large[index]];
    report(`${what} among 2,000 tickets, and among 20,000`, ...compared(smallMs, largeMs, 12));
  }
}

export default async function bench(report: Report): Promise<void> {
  // In this process, so that the queries can be counted.
  const api = await startTestAdminApi();
  // Everything after the start is inside, so the API is stopped even when a request or a
  // measurement fails.
  try {
    const admin = await api.addAdmin();
    const accountIds = await Promise.all(Array.from({ length: 100 }, makeAccount));
    await benchAccounts(admin, report);
    await benchTickets(admin, accountIds, report);
  } finally {
    await api.stop();
  }
}
