/**
 * Another program than our desktop sends no revision. It may save what a list gave it, so lists give it whole records.
 */
import { Types } from "mongoose";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../test/api.ts";
import { signedIn, type SignedInOwner } from "../../test/people.ts";
import { EmailOutbox } from "../records/core/emailOutbox.ts";
import { DocumentFolders } from "../records/documents/documentFolders.ts";
import { Documents } from "../records/documents/documents.ts";
import { EmailTemplates } from "../records/documents/emailTemplates.ts";
import { Events } from "../records/office/events.ts";
import { SupportTickets } from "../records/office/supportTickets.ts";
import { Tasks } from "../records/office/tasks.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
  office = await signedIn("agent");
});
afterAll(() => api.stop());

async function call(method: string, path: string, body?: unknown, revision?: string) {
  const response = await fetch(api.url + path, {
    method,
    headers: {
      authorization: `Bearer ${office.token}`,
      "content-type": "application/json",
      ...(revision && { "x-client-rev": revision }),
    },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });
  expect(response.ok).toBe(true);
  return (await response.json()) as any;
}

const long = (length: number) => `Ğ${"text ".repeat(length / 5)}end`;
const person = (index: number) => ({
  userId: new Types.ObjectId(),
  userType: "team" as const,
  userName: `Clerk ${index}`,
});
const written = (text: object) =>
  Array.from({ length: 12 }, () => ({
    authorId: office.user._id,
    authorType: "agent",
    authorName: "Ada",
    ...text,
  }));
const people = Array.from({ length: 60 }, (_, index) => person(index));

/** Each kind of record with more of everything than the desktop's list shows, and how its changes are saved. */
const LISTS = [
  {
    path: "/documents",
    model: Documents,
    fields: () => ({
      title: "Offer",
      html: `<p>${long(300_000)}</p>`,
      editorMeta: { cardType: "a" },
      sharedWith: people,
    }),
    save: "PUT",
  },
  {
    path: "/folders",
    model: DocumentFolders,
    fields: () => ({ name: "Year end", sharedWith: people }),
    save: "PUT",
    isWholeForOlderDesktops: true,
  },
  {
    path: "/email-templates",
    model: EmailTemplates,
    fields: () => ({ title: "Reminder", subject: "Pay day", body: `<p>${long(50_000)}</p>` }),
    save: "PUT",
  },
  {
    path: "/tasks",
    model: Tasks,
    fields: () => ({
      title: "Call",
      description: long(5_000),
      comments: written({ text: long(2_000), mentions: people.slice(0, 8) }),
    }),
    save: "PATCH",
  },
  {
    path: "/events",
    model: Events,
    fields: () => ({
      title: "Year end",
      startDate: new Date("2026-11-02"),
      description: long(5_000),
      attendees: people,
      notes: written({ note: long(2_000) }),
    }),
    save: "PATCH",
  },
  {
    path: "/emails",
    model: EmailOutbox,
    fields: () => ({
      to: [{ email: "a@example.com" }],
      subject: "Letter",
      source: "documents.share",
      body: long(300_000),
      bodyText: long(300_000),
      metadata: { documentId: "1" },
    }),
    isWholeForOlderDesktops: true,
  },
  {
    path: "/support/tickets",
    model: SupportTickets,
    fields: () => ({
      ticketNo: "TKT-2026-0001",
      subject: "Help",
      description: long(5_000),
      replies: written({ message: long(2_000), isStaff: false }),
    }),
  },
] as const;

/** Lists have their rows under different names. */
const rowsIn = ({ data, items }: any): any[] => items ?? data.tickets ?? data;
const recordIn = ({ data, item }: any) => item ?? data;

describe.each(LISTS)("$path", ({ path, model, fields, ...options }) => {
  test("lists whole records, and nothing is lost when one is saved as it was listed", async () => {
    const { _id: ownerId } = office.user;
    const own = { ownerId, agentId: ownerId, ownerType: "agent", ownerName: "Ada" };
    const { id } = await new model({ ...own, ...fields() }).save();
    const one = `${path}/${id}`;

    const [listed] = rowsIn(await call("GET", path));
    const stored = recordIn(await call("GET", one));
    expect(listed).toEqual(stored);
    const isWhole = "isWholeForOlderDesktops" in options;
    const forOlder = isWhole ? rowsIn(await call("GET", path, undefined, "58")) : [listed];
    expect(forOlder).toContainEqual(stored);
    if (!("save" in options)) return;
    await call(options.save, one, listed);
    // The server makes the preview of what was saved.
    const { updatedAt: _at, preview: _text, ...content } = stored;
    expect(recordIn(await call("GET", one))).toMatchObject(content);
  });
});
