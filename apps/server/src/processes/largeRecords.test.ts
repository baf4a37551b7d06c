/**
 * The desktop's lists stay small whatever an office has stored, and another program gets all of it. Neither may fill the
 * API's process, which everybody shares.
 */
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type ApiProcess, startApiProcess } from "../../test/apiProcess.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { signedIn, type SignedInOwner } from "../../test/people.ts";
import { ALL_ROUTES, loadTestSettings } from "../../test/settings.ts";
import { EmailOutbox } from "../records/core/emailOutbox.ts";
import { Logs } from "../records/core/logs.ts";
import { Documents } from "../records/documents/documents.ts";
import { EmailTemplates } from "../records/documents/emailTemplates.ts";
import { Events } from "../records/office/events.ts";
import { SupportTickets } from "../records/office/supportTickets.ts";
import { Tasks } from "../records/office/tasks.ts";
import { Employees } from "../records/workforce/employees.ts";

/**
 * Large against the 5 MiB ceiling below, so a list that let the long texts through would overshoot
 * it about 32 times. The full answers are measured against the same total.
 */
const TOTAL_BYTES = 160 * 1024 * 1024;
const MAX_RESPONSE_BYTES = 5 * 1024 * 1024;
/** Above this, the process manager restarts the API. */
const MOST_MEMORY = 500 * 1024 * 1024;

let database: TestDatabase;
let api: ApiProcess;
let agent: SignedInOwner;
// The database comes first because the sign-in and the API process both need it. The API runs as a
// process of its own, so its peak memory excludes the texts that this process builds.
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
  agent = await signedIn("agent");
  // The database stand-in is slower than a real one, and the machine may be busy.
  api = await startApiProcess(database.uri, { DATABASE_TIMEOUT_MS: "60000", ...ALL_ROUTES });
});
afterAll(async () => {
  // The API goes before its database, so it is never left running against one that has stopped.
  await api.kill();
  await database.stop();
});

const mail = { to: [{ email: "a@example.com" }], subject: "Letter", source: "documents.share" };

const logRow = { actorType: "agent", category: "Company", action: "company.updated" };

const startDate = new Date("2026-10-26");

/** Columns: the list, its records, their large texts, and how many there are. */
const LISTS = [
  ["/documents", Documents, (html: string) => ({ title: "Letter", html }), 40],
  ["/tasks", Tasks, (description: string) => ({ title: "Task", description }), 200],
  ["/events", Events, (description: string) => ({ title: "Call", startDate, description }), 40],
  [
    "/support/tickets",
    SupportTickets,
    (message: string) => ({ subject: "Help", description: "", replies: [{ message }] }),
    40,
  ],
  ["/email-templates", EmailTemplates, (body: string) => ({ title: "A", subject: "B", body }), 40],
  ["/emails?limit=200", EmailOutbox, (body: string) => ({ ...mail, body }), 100],
  [
    "/logs?limit=100",
    Logs,
    (body: string) => ({ ...logRow, before: { body }, after: { body: "Short" } }),
    100,
  ],
  ["/logs/stats", Logs, (body: string) => ({ ...logRow, after: { body } }), 20],
  [
    "/dashboard/activity?limit=50",
    Logs,
    (body: string) => ({ ...logRow, diff: { changed: { body: { from: body, to: "" } } } }),
    50,
  ],
] as const;

/** Stores an office's records with these long texts, and returns the id of the last one. */
async function fill([, model, fieldsOf, count]: (typeof LISTS)[number]): Promise<string> {
  // "ş" takes two bytes in UTF-8, so half as many characters are needed. For 40 documents that is
  // 167,772,160 / 2 / 40 = 2,097,152 characters, or 4 MiB each. For 200 tasks `repeat` drops the
  // fraction of 419,430.4, which leaves the texts 160 bytes short in all; the records' other
  // fields more than make up for it.
  const text = "ş".repeat(TOTAL_BYTES / 2 / count);
  // The records belong to the signed-in agent, whose token later reads them back.
  const own = { agentId: agent.user._id, ownerId: agent.user._id, ownerType: "agent" };
  // The timestamps are set by hand because a direct insert into the collection skips what the
  // model would add.
  const record = { ...own, createdAt: new Date(), updatedAt: new Date(), ...fieldsOf(text) };
  let lastId: unknown;
  // Each insert gets a fresh copy because the driver writes the new `_id` into the object it is
  // given. Reusing `record` itself would make the second insert fail on a duplicate id.
  for (let index = 0; index < count; index += 1) {
    // One at a time, and not through the model: the copies would fill this process's memory.
    const { insertedId } = await model.collection.insertOne({ ...record });
    lastId = insertedId;
  }
  return String(lastId);
}

/** Reads as another program does, which sends no revision. Returns the answer's length. */
async function lengthOf(path: string, token: string): Promise<number> {
  const response = await fetch(api.url + path, { headers: { authorization: `Bearer ${token}` } });
  expect(response.status).toBe(200);
  // The pieces are counted in bytes and dropped at once, so this process doesn't hold a 160 MiB
  // answer either.
  let length = 0;
  for await (const piece of response.body ?? []) length += piece.length;
  return length;
}

/**
 * The first six rows of `LISTS`, so the order of that table matters. The three that read `Logs`
 * come after them and only have to answer with something.
 */
const GIVES_WHOLE_RECORDS = LISTS.slice(0, 6).map(([path]) => path as string);

// Each row is wrapped as a path and the whole list, since `test.each` would otherwise spread the
// row's four values into separate arguments.
test.each(LISTS.map((list) => [list[0], list] as const))("%s", async (path, list) => {
  const lastId = await fill(list);
  const { status, body } = await api.call("GET", path, { token: agent.token });
  expect(status).toBe(200);
  const response = JSON.stringify(body);
  expect(response.length).toBeLessThan(MAX_RESPONSE_BYTES);
  // The last record's id must be there, so an answer can't pass as small by being empty.
  expect(response).toContain(lastId);
  // The same path is read again by `lengthOf`, and now the six lists must exceed the full 160 MiB.
  // For the others any non-empty answer will do.
  const whole = GIVES_WHOLE_RECORDS.includes(path) ? TOTAL_BYTES : 0;
  expect(await lengthOf(path, agent.token)).toBeGreaterThan(whole);
  // Three of the rows share the `Logs` collection, so what is left behind would be counted in the
  // next row's answer.
  await list[1].collection.deleteMany({});
  expect(api.peakMemory() ?? 0).toBeLessThan(MOST_MEMORY);
});

test("ten lists of a company of 5,000 people with the longest names, at once", async () => {
  // Six characters in eight bytes, 83 times over, make 498 characters in 664 bytes. With nine such
  // fields a person takes about 5,976 bytes, and 5,000 people nearly 30 MB, which is why
  // 25,000,000 is a fair lower bound below.
  const name = "Şişli ".repeat(83);
  const person = new Employees({ companyId: agent.company._id, firstName: name, lastName: name });
  const names = ["title", "middleName", "jobTitle", "department", "fullAddress", "city", "country"];
  person.set(Object.fromEntries(names.map((field) => [field, name])));
  // Fifty rounds of a hundred make the 5,000 people. They are copies of one model object, so only
  // their ids differ, and no more than a hundred copies are built for each insert.
  for (let hundred = 0; hundred < 50; hundred += 1) {
    const people = Array.from({ length: 100 }, () => ({
      ...person.toObject(),
      _id: new Types.ObjectId(),
    }));
    await Employees.collection.insertMany(people);
  }
  const path = `/employees/company/${agent.company.id}?limit=5000`;
  // All ten reads are started before the first is awaited, so the API has to serve some 300 MB at
  // the same time. Checking the shortest length proves that none of the ten was cut off.
  const lengths = await Promise.all(Array.from({ length: 10 }, () => lengthOf(path, agent.token)));
  expect(Math.min(...lengths)).toBeGreaterThan(25_000_000);
  expect(api.peakMemory() ?? 0).toBeLessThan(MOST_MEMORY);
});

test("fifty letters of 9 MB, read by five offices at once", async () => {
  const offices = await Promise.all(Array.from({ length: 5 }, () => signedIn("agent")));
  // The reads are kept as functions so that none starts until every office's letter is stored.
  // Calling `lengthOf` here would spread them out over the inserts.
  const reads: (() => Promise<number>)[] = [];
  for (const { user, token } of offices) {
    const own = { agentId: user._id, ownerId: user._id, ownerType: "agent" };
    // 4,500,000 characters of two bytes are 9 MB. Five offices reading their letter ten times each
    // ask for 450 MB at once.
    const html = "ş".repeat(4_500_000);
    const { insertedId } = await Documents.collection.insertOne({ ...own, title: "Letter", html });
    for (let read = 0; read < 10; read += 1) {
      reads.push(() => lengthOf(`/documents/${String(insertedId)}`, token));
    }
  }
  const lengths = await Promise.all(reads.map((read) => read()));
  expect(Math.min(...lengths)).toBeGreaterThan(9_000_000);
  expect(api.peakMemory() ?? 0).toBeLessThan(MOST_MEMORY);
});
