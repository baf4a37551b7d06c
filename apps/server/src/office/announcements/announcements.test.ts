/*
 * Writes announcements straight to the database and checks what different accounts then get
 * through the API: the list, the live event and the read mark. The API is started once for all
 * tests, while the announcements are deleted before each, so a list holds only what its own test
 * created.
 */
import type { AnnouncementView } from "@quorvex/contracts/api/announcements";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { connect, type LiveApi, startLiveApi } from "../../../test/live.ts";
import { signedIn } from "../../../test/people.ts";
import { AnnouncementReads } from "../../records/office/announcementReads.ts";
import { type Announcement, Announcements } from "../../records/office/announcements.ts";
import { publish } from "./announcements.ts";

let api: LiveApi;
beforeAll(async () => {
  api = await startLiveApi();
});
beforeEach(() => Announcements.deleteMany());
afterAll(() => api.stop());

const inDays = (days: number) => new Date(Date.now() + days * 86_400_000);
/**
 * Only stores the record. The live event needs a separate `publish`, and without a target in
 * `fields` the announcement goes to everybody.
 */
const announce = (title: string, fields: Partial<Announcement> = {}) =>
  Announcements.create({ title, target: { kind: "all" }, ...fields });
const markRead = (token: string, id: string) =>
  api.call("POST", `/announcements/${id}/read`, { token });

async function listed(token: string): Promise<AnnouncementView[]> {
  const { body } = await api.call("GET", "/announcements", { token });
  return (body as { data: { items: AnnouncementView[] } }).data.items;
}

test("the list, the live event and the read mark all follow the audience", async () => {
  const agent = await signedIn("agent");
  const people = [
    agent,
    await signedIn("team", { agentId: agent.user._id }),
    await signedIn("employer"),
  ];
  // The sockets connect before anything is published, because an event reaches only those who are
  // in its rooms at that moment.
  const clients = await Promise.all(people.map(({ token }) => connect(api.url, token)));
  const records = [
    await announce("agents", { target: { kind: "role", role: "agent" } }),
    await announce("office", { target: { kind: "agent", agentId: agent.user._id } }),
    await announce("nobody", { target: { kind: "agent" } }),
    await announce("cancelled", { cancelledAt: new Date() }),
    await announce("ended", { expiresAt: inDays(-1) }),
    await announce("all"),
  ];
  await Promise.all(records.map(publish));
  // Added after publishing: `publish` looks at the cancellation and the end but not at the
  // creation time, so it would send these two, which the list leaves out.
  records.push(
    await announce("old", { createdAt: inDays(-90.01) }),
    await announce("future", { createdAt: inDays(1) }),
  );

  // Newest first, in the order of `people`. The team member shares the agent's tenant but not the
  // role, so "agents" is missing there. "nobody" names no agent and reaches none of them.
  const expected = [["all", "office", "agents"], ["all", "office"], ["all"]];
  for (const [index, { token }] of people.entries()) {
    const items = await listed(token);
    const ids = items.map(({ id }) => id).toReversed();
    expect(items.map(({ title }) => title)).toEqual(expected[index]);
    await clients[index]?.flush();
    expect(clients[index]?.events("announcement:new").map(({ id }) => id)).toEqual(ids);
    for (const { id } of records)
      expect((await markRead(token, id)).status).toBe(ids.includes(id) ? 200 : 404);
  }
});

test("a read mark is one person's, and the first one stays", async () => {
  const [reader, other] = [await signedIn("agent"), await signedIn("agent")];
  const { id } = await announce("news");
  // Two marks at once compete to insert the same record. The comparison below fails if both were
  // stored, and also if the third mark moved the time of the first.
  await Promise.all([markRead(reader.token, id), markRead(reader.token, id)]);
  const marks = await AnnouncementReads.find({ announcementId: id }).lean();
  expect((await markRead(reader.token, id)).status).toBe(200);
  expect(await AnnouncementReads.find({ announcementId: id }).lean()).toEqual([marks[0]]);
  expect([await listed(reader.token), await listed(other.token)]).toMatchObject([
    [{ read: true }],
    [{ read: false }],
  ]);
});

test("an urgent announcement stays behind 60 newer ones, and invalid stored values are neutralised", async () => {
  await announce("urgent", { level: "urgent", createdAt: inDays(-2) });
  const invalid = {
    title: "t",
    level: "loud",
    link: "javascript:alert(1)",
    target: { kind: "all" },
    createdAt: inDays(-1),
  };
  // Goes past the model, which would have a say about these values. Each entry is a copy, because
  // the driver writes an `_id` into the object it is given, and 60 references to one object would
  // collide.
  await Announcements.collection.insertMany(Array.from({ length: 60 }, () => ({ ...invalid })));
  const items = await listed((await signedIn("agent")).token);
  // The 50 newest plus the urgent one. That one is a day older than the other 60, so it comes from
  // the second query and ends up last, at index 50.
  expect(items).toHaveLength(51);
  expect([items[0], items[50]]).toMatchObject([
    { level: "info", link: null, body: "" },
    { title: "urgent" },
  ]);
});
