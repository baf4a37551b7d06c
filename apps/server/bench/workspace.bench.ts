/** A page of messages must not get slower as a conversation grows, and the task board must not make a query for each task. */
import mongoose from "mongoose";
import { Tasks } from "../src/records/office/tasks.ts";
import { startTestApi } from "../test/api.ts";
import { type Bureau, makeBureau, type Person } from "../test/bureau.ts";
import { numbersUpTo, openDirect, seedMessages } from "../test/chat.ts";
import { makeEmployee } from "../test/payRuns.ts";
import { makeCompany } from "../test/people.ts";
import { compared, inMs, median, type Report, sameReads } from "./report.ts";
import { elapsedMs } from "./timing.ts";

const SEED_BATCH = 5_000;
const ROUNDS = 60;

async function get(person: Person, path: string): Promise<void> {
  const { status } = await person.call("GET", path);
  if (status !== 200) throw new Error(`${path} answered ${status}`);
}

async function conversationOf(owner: Person, peer: Person, size: number): Promise<string> {
  const id = await openDirect(owner, peer);
  const seqs = numbersUpTo(size);
  for (let start = 0; start < size; start += SEED_BATCH) {
    await seedMessages(peer, id, seqs.slice(start, start + SEED_BATCH));
  }
  return `/chat/conversations/${id}/messages`;
}

async function benchMessagePages({ owner, ann, ben }: Bureau, report: Report): Promise<void> {
  const small = await conversationOf(owner, ann, 100);
  const large = await conversationOf(owner, ben, 100_000);
  const pages = [
    ["the newest page", small, large],
    ["a page in the middle", `${small}?around=50`, `${large}?around=50000`],
  ] as const;
  for (const [what, smallPage, largePage] of pages) {
    const [smallMs, largeMs]: [number[], number[]] = [[], []];
    // Alternating, so that other load on the machine affects both alike.
    for (let round = 0; round < ROUNDS; round += 1) {
      smallMs.push(await elapsedMs(() => get(owner, smallPage)));
      largeMs.push(await elapsedMs(() => get(owner, largePage)));
    }
    report(
      `${what} of 100 messages, and of 100,000`,
      ...compared(median(smallMs), median(largeMs), 2),
    );
  }
}

/** Each task is about a company and an employee of its own. */
async function addTasks({ id, company: { agentId } }: Person, count: number): Promise<void> {
  for (let made = 0; made < count; made += 1) {
    const company = await makeCompany({ agentId });
    const employee = await makeEmployee(company);
    const about = { template: "company", company: company._id, employee: employee._id } as const;
    await Tasks.create({ ownerId: id, ownerType: "agent", agentId, title: "Task", ...about });
  }
}

async function openBoard(owner: Person): Promise<{ ms: number; reads: number }> {
  // The first request also fills the cache of the sign-in check.
  await get(owner, "/tasks?limit=500");
  let reads = 0;
  mongoose.set("debug", () => {
    reads += 1;
  });
  const ms = await elapsedMs(() => get(owner, "/tasks?limit=500"));
  mongoose.set("debug", false);
  return { ms, reads };
}

async function benchBoard({ owner }: Bureau, report: Report): Promise<void> {
  await addTasks(owner, 5);
  const few = await openBoard(owner);
  await addTasks(owner, 495);
  const many = await openBoard(owner);
  report("the board of 5 tasks, and of 500", ...sameReads(few.reads, many.reads));
  report("its time", `${inMs(few.ms)}, ${inMs(many.ms)}`);
}

export default async function bench(report: Report): Promise<void> {
  // In this process, so that the queries can be counted.
  const api = await startTestApi();
  try {
    await benchBoard(await makeBureau(api), report);
    await benchMessagePages(await makeBureau(api), report);
  } finally {
    await api.stop();
  }
}
