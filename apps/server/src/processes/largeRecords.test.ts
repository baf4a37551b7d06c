/** Lists must stay small whatever an office has stored: the API's process has little memory, and everybody shares it. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type ApiProcess, startApiProcess } from "../../test/apiProcess.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { signedIn, type SignedInOwner } from "../../test/people.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { EmailOutbox } from "../records/core/emailOutbox.ts";
import { Logs } from "../records/core/logs.ts";
import { Documents } from "../records/documents/documents.ts";
import { EmailTemplates } from "../records/documents/emailTemplates.ts";
import { Events } from "../records/office/events.ts";
import { SupportTickets } from "../records/office/supportTickets.ts";
import { Tasks } from "../records/office/tasks.ts";

const TOTAL_BYTES = 160 * 1024 * 1024;
const MAX_RESPONSE_BYTES = 5 * 1024 * 1024;

let database: TestDatabase;
let api: ApiProcess;
let agent: SignedInOwner;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
  agent = await signedIn("agent");
  // The database stand-in is slower than a real one, and the machine may be busy.
  api = await startApiProcess(database.uri, { DATABASE_TIMEOUT_MS: "60000" });
});
afterAll(async () => {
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

test.each(LISTS)("%s", async (path, model, fieldsOf, count) => {
  const text = "ş".repeat(TOTAL_BYTES / 2 / count);
  const own = { agentId: agent.user._id, ownerId: agent.user._id, ownerType: "agent" };
  const record = { ...own, createdAt: new Date(), updatedAt: new Date(), ...fieldsOf(text) };
  let lastId: unknown;
  for (let index = 0; index < count; index += 1) {
    // One at a time, and not through the model: the copies would fill this process's memory.
    const { insertedId } = await model.collection.insertOne({ ...record });
    lastId = insertedId;
  }
  const { status, body } = await api.call("GET", path, { token: agent.token });
  await model.collection.deleteMany({});
  expect(status).toBe(200);
  const response = JSON.stringify(body);
  expect(response.length).toBeLessThan(MAX_RESPONSE_BYTES);
  expect(response).toContain(String(lastId));
});
