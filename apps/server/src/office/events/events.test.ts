/*
 * Exercises the calendar over live HTTP requests, from creation and listing to moves, notes and
 * attendee conflicts. One server serves all tests, while each test gets a fresh bureau of an owner
 * and two team members, Ann and Ben. Events are mostly planned through the API; rows that the API
 * would refuse or fill in are written straight to the collection. Races are staged by running a
 * second request just before a chosen database call of the first.
 */
import type { Attendee } from "@quorvex/contracts/calendarEvent";
import { digestOf } from "@quorvex/rules/editing/digest";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { auditRowsOf, type Bureau, makeBureau, type Person } from "../../../test/bureau.ts";
import { type LiveApi, startLiveApi } from "../../../test/live.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { beforeNext } from "../../../test/races.ts";
import { Events } from "../../records/office/events.ts";

let api: LiveApi;
/**
 * Destructuring an empty object gives the three variables their types; they are undefined until
 * `beforeEach` assigns them.
 */
let { owner, ann, ben } = {} as Bureau;
beforeAll(async () => {
  api = await startLiveApi();
});
// Several tests compare the complete list of events, so they need a bureau without events from
// earlier tests.
beforeEach(async () => {
  ({ owner, ann, ben } = await makeBureau(api));
});
afterAll(() => api.stop());

const EVENT = { title: "Year end", startDate: "2099-03-01T09:00:00.000Z" };

/**
 * Checks the status itself, so a failed set-up shows up here and not as a puzzling mismatch later
 * in the test.
 */
async function plan(person: Person, fields: object = {}) {
  const { status, body } = await person.call("POST", "/events", { ...EVENT, ...fields });
  expect(status).toBe(201);
  const { _id: id } = body.data as { _id: string };
  return { id, path: `/events/${id}`, event: body.data as unknown };
}

/**
 * Keeps the order of the answer, so the expectations below check sorting as well as filtering.
 */
async function titles(person: Person, query = "") {
  const { body } = await person.call("GET", `/events?${query}`);
  return (body.data as { title: string }[]).map(({ title }) => title);
}

test("a new event gets its defaults, and a company only under the company template", async () => {
  // Three inputs are changed on the way in: the unknown type "party" becomes "meeting", the
  // company is dropped because the template is "default", and the plain string "Jo" becomes an
  // object with `userName`.
  const { event } = await plan(ann, { type: "party", company: ann.company.id, attendees: ["Jo"] });
  expect(event).toEqual({
    ...EVENT,
    _id: expect.any(String),
    type: "meeting",
    priority: "medium",
    template: "default",
    description: "",
    endDate: null,
    allDay: false,
    company: null,
    employee: null,
    attendees: [{ userName: "Jo" }],
    recurrence: { enabled: false },
    reminder: { enabled: false },
    notes: [],
    ownerId: ann.id,
    ownerType: "team",
    ownerName: "Ann Clerk",
    createdAt: expect.any(String),
    updatedAt: expect.any(String),
  });
  // The company is looked at once the template is "company", and one that belongs to Ben is
  // refused to Ann.
  const foreign = { ...EVENT, template: "company", company: ben.company.id };
  expect((await ann.call("POST", "/events", foreign)).status).toBe(403);
});

test("an event without its lists opens, and takes 500 notes", async () => {
  const { id, path } = await plan(ann);
  const _id = new Types.ObjectId(id);
  // Goes through the raw collection, so that Mongoose doesn't put the defaults back. The later
  // requests show that reading fills in both lists and that the first note creates its array.
  await Events.collection.updateOne({ _id }, { $unset: { notes: 1, attendees: 1 } });
  const whole = { title: EVENT.title, notes: [], attendees: [] };
  expect((await ann.call("GET", path)).body.data).toMatchObject(whole);
  expect((await ann.call("GET", "/events")).body.data).toMatchObject([whole]);
  const added = await ann.call("POST", `${path}/notes`, { note: "First" });
  expect(added).toMatchObject({ status: 201, body: { data: { notes: [{ note: "First" }] } } });

  const [note] = (await Events.findById(id).orFail().lean()).notes;
  // Copies one stored note 500 times to reach the limit without 500 requests; the next note is
  // then the 501st and is refused.
  await Events.updateOne({ _id }, { $set: { notes: Array.from({ length: 500 }, () => note) } });
  expect((await ann.call("POST", `${path}/notes`, { note: "Last" })).status).toBe(400);
});

test("a team member reaches only its own events, the owner all of the tenant", async () => {
  const { path } = await plan(owner, { title: "owner's", startDate: "2099-03-03" });
  await plan(ann, { title: "Ann's", startDate: "2099-03-02", type: "client" });
  await plan(ben, { title: "Ben's", startDate: "2099-03-01", description: "a.b" });

  // All three titles contain an "s", so a single result proves that the search stays within Ann's
  // own events.
  expect(await titles(ann, "search=s")).toEqual(["Ann's"]);
  expect(await titles(owner)).toEqual(["Ben's", "Ann's", "owner's"]);
  expect(await titles(owner, "onlyMine=true")).toEqual(["owner's"]);
  // Both ends of a range are inclusive by day: `from` keeps the event of 2 March, and so does `to`
  // in the next line.
  expect(await titles(owner, "from=2099-03-02")).toEqual(["Ann's", "owner's"]);
  expect(await titles(owner, "from=2099-03-01&to=2099-03-02")).toEqual(["Ben's", "Ann's"]);
  // An unknown priority is ignored. If it were used as a filter, nothing would match.
  expect(await titles(owner, "type=client&priority=odd")).toEqual(["Ann's"]);
  // The dot is matched literally and finds "a.b" in Ben's description. As a regular expression it
  // would match all three events.
  expect(await titles(owner, "search=.")).toEqual(["Ben's"]);
  expect((await owner.call("GET", "/events?from=soon")).body.code).toBe("INVALID_ID");

  // Another person's event answers 404 on every route tried here, the same as one that doesn't
  // exist, so the answer doesn't reveal that it is there.
  const refused = await Promise.all([
    ann.call("GET", path),
    ann.call("PATCH", path, { title: "Mine" }),
    ann.call("PATCH", `${path}/move`, EVENT),
    ann.call("POST", `${path}/notes`, { note: "Hello" }),
    ann.call("DELETE", path),
  ]);
  expect(refused.map(({ status }) => status)).toEqual([404, 404, 404, 404, 404]);
});

test("a list without days is bounded, and starts with the earliest event", async () => {
  const event = { agentId: owner.company.agentId, title: "later", notes: [] };
  const startDate = new Date(EVENT.startDate);
  // Inserted directly, because 5,000 requests would be slow. The event planned afterwards makes
  // 5,001, and it was inserted last.
  await Events.collection.insertMany(
    Array.from({ length: 5_000 }, () => ({ ...event, startDate }) as never),
  );
  await plan(owner, { title: "earliest", startDate: "2099-02-28" });
  const listed = await titles(owner);
  // Finding the last inserted event first shows that sorting happens before the limit; the row
  // left out is one of the later ones.
  expect([listed.length, listed[0]]).toEqual([5_000, "earliest"]);
});

// Each row has the bad fields and the one path that the error must name. Nested values use dotted
// paths, with the index for lists, as in `attendees.0.userId`. The reminder is 527,041 minutes,
// one more than 366 days.
test.each([
  [{ startDate: "soon" }, "startDate"],
  [{ endDate: ["2099-03-01"] }, "endDate"],
  [{ recurrence: { enabled: true, interval: 1_001 } }, "recurrence.interval"],
  [{ recurrence: { enabled: true, endType: "onDate", endDate: "x" } }, "recurrence.endDate"],
  [{ reminder: { enabled: true, offsetMinutes: 366 * 1_440 + 1 } }, "reminder.offsetMinutes"],
  [{ attendees: [{ userName: "Jo", userId: "nobody" }] }, "attendees.0.userId"],
  [{ attendees: Array.from({ length: 501 }, () => "Jo") }, "attendees"],
])("%j is refused as %s, on creation and on update", async (fields, field) => {
  const { path, event } = await plan(owner);
  // The update also sends a valid title. The bad field must stop the whole request, not just its
  // own part.
  const refused = await Promise.all([
    owner.call("POST", "/events", { ...EVENT, ...fields }),
    owner.call("PATCH", path, { title: "Changed", ...fields }),
  ]);
  for (const { status, body } of refused) {
    expect([status, body.code, body.fields]).toEqual([400, "VALIDATION_FAILED", [field]]);
  }
  // Covers both requests at once: the refused creation added no event, and the refused update left
  // the existing one as it was, title included.
  expect((await owner.call("GET", "/events")).body.data).toEqual([event]);
});

test("an update replaces whole values, keeps the owner, and never empties the start", async () => {
  const { id, path } = await plan(ann, {
    template: "company",
    company: ann.company.id,
    attendees: ["Jo"],
    recurrence: { enabled: true, endType: "afterCount", count: 4 },
    reminder: { enabled: true },
  });
  const update = async (changes: object) => (await owner.call("PATCH", path, changes)).body;

  await update({ priority: "high" });
  // Row 0 is the creation and row 1 this update. `updatedAt` changes with every save, so it is
  // left out before checking that only the priority changed.
  const changed = (await auditRowsOf(id))[1]?.diff?.changed ?? {};
  expect(Object.keys(changed).filter((key) => key !== "updatedAt")).toEqual(["priority"]);

  expect((await update({ startDate: null })).message).toContain("A start date is required");
  // Null empties the attendees and switches the reminder off, and leaving the company template
  // clears the company. The new recurrence has no `count`, which must therefore not survive from
  // the stored one.
  await update({
    template: "default",
    attendees: null,
    reminder: null,
    recurrence: { enabled: true },
  });
  const { data } = (await ann.call("GET", path)).body;
  // The owner made these changes to Ann's event, yet Ann remains its `ownerId`.
  expect(data).toMatchObject({ ownerId: ann.id, company: null, attendees: [], priority: "high" });
  expect(data.reminder).toEqual({ enabled: false });
  expect(data.recurrence).not.toHaveProperty("count");
});

test("the list cuts long texts, which an older desktop's save doesn't lose, and an old long event still moves", async () => {
  const { id, path } = await plan(ann, { attendees: ["Jo"] });
  // The text contains the cut mark itself, near its end. Restoring the rest must tell this one
  // from the mark that the list adds after 1,000 characters.
  const description = `${"ş".repeat(9_000)} […] the end`;
  const attendees = Array.from({ length: 60 }, (_, index) => ({ userName: `Guest ${index}` }));
  const note = { authorId: ann.id, authorType: "team", note: "n".repeat(6_000) };
  // Written directly, because notes of 6,000 characters are over the limit of 5,000 and the API
  // would refuse them.
  await Events.collection.updateOne(
    { _id: new Types.ObjectId(id) },
    { $set: { description, attendees, notes: Array.from({ length: 9 }, () => note) } },
  );
  const [listed] = (await ann.call("GET", "/events")).body.data;
  expect(listed.description).toBe(`${"ş".repeat(1_000)} […]`);
  expect([listed.attendees.length, listed.notes.length]).toEqual([50, 5]);
  // The cut texts come to about 1,000 characters of description and 5 × 300 of notes, which leaves
  // ample room for 50 short attendees and the field names.
  expect(JSON.stringify(listed).length).toBeLessThan(6_000);

  // This header makes the server treat the caller as an older desktop, one that edits from the
  // shortened list.
  const headers = { "x-client-rev": "58" };
  const save = (body: object) => api.call("PATCH", path, { token: ann.token, headers, body });
  // The user typed "Now: " before the cut text and kept the mark at its end. The server has to
  // swap that mark for the remaining 8,000 letters and the ending, and add the 10 guests that the
  // list left out.
  const edited = { description: `Now: ${listed.description}`, attendees: listed.attendees };
  const answer = await save(edited);
  // The answer has the whole event, and that desktop's next save sends it back.
  expect(await save((answer.body as { data: object }).data)).toMatchObject({ status: 200 });
  const startDate = "2099-04-01T09:00:00.000Z";
  // A move sends no texts, so the stored ones that are over today's limits must not block it.
  expect((await ann.call("PATCH", `${path}/move`, { startDate })).status).toBe(200);
  const { data } = (await ann.call("GET", path)).body;
  // Checked after both saves and the move. Neither the second, complete save nor the move may
  // repeat or lose any text or guest.
  expect(data).toMatchObject({ startDate, description: `Now: ${description}`, attendees });

  const tooLong = { status: 400, body: { code: "TEXT_TOO_LONG" } };
  expect(await ann.call("PATCH", path, { title: "x".repeat(501) })).toMatchObject(tooLong);
  // The same 321 characters are tried as a plain name and as the email of a guest, as both forms
  // of an attendee have a length limit.
  const [userName, long] = ["Guest 1", "x".repeat(321)];
  for (const one of [long, { userName, email: long }]) {
    expect(await ann.call("PATCH", path, { attendees: [one] })).toMatchObject(tooLong);
  }
});

test("the list has few attendees with very long names, and an older desktop can still remove one", async () => {
  // Each name has just over 300 characters, so 30 of them take more than 9,000 bytes. That is over
  // the 8,192 allowed, and the list falls back to 3 attendees.
  const names = Array.from({ length: 30 }, (_, index) => `${index} ${"x".repeat(300)}`);
  const { path } = await plan(ann, { attendees: names });
  const [{ attendees }] = (await ann.call("GET", "/events")).body.data;
  expect(attendees).toHaveLength(3);
  // Leaves out the first of the three listed names. The two that are sent plus the 27 unlisted
  // ones make the 29 expected at the end.
  const body = { attendees: attendees.slice(1) };
  const old = { token: ann.token, headers: { "x-client-rev": "58" } };
  expect((await api.call("PATCH", path, { ...old, body })).status).toBe(200);
  const { data } = (await ann.call("GET", path)).body;
  expect(data.attendees.map(({ userName }: Attendee) => userName)).toEqual(names.slice(1));
});

test("a list of attendees is refused from somebody who hasn't seen the latest one", async () => {
  const { path, event } = await plan(ann, { attendees: ["Jo"] });
  const { attendees: loaded } = event as { attendees: Attendee[] };
  // By default a save carries the digest of the list as first loaded, only "Jo". Passing `{}`
  // sends no digest at all.
  const save = (names: string[], fields: object = { loadedDigest: digestOf(loaded) }) =>
    ann.call("PATCH", path, { attendees: names, ...fields });
  const isRefused = { status: 409, body: { code: "CHANGED_MEANWHILE" } };
  const addNote = () => owner.call("POST", `${path}/notes`, { note: "Hello" });
  const addAl = () => owner.call("PATCH", path, { attendees: ["Jo", "Al"] });

  // Between the read and the write of the same request.
  beforeNext(Events, "updateOne", addAl);
  // At the first attempt the digest still fits when the event is read, and Al is added just before
  // the write, so the write has to check too. At the second attempt the stored list already
  // differs when it is read.
  expect(await save(["Jo", "Bo"])).toMatchObject(isRefused);
  expect(await save(["Jo", "Bo"])).toMatchObject(isRefused);
  const readNames = async () => {
    const { data } = (await ann.call("GET", path)).body;
    return data.attendees.map(({ userName }: Attendee) => userName);
  };
  expect(await readNames()).toEqual(["Jo", "Al"]);
  // The same save again, because its answer was lost.
  expect((await save(["Jo", "Al"])).status).toBe(200);

  // This digest fits the list after Al was added. The note that arrives before the write changes
  // the event but not its attendees, so the save goes through.
  const newer = { loadedDigest: digestOf([{ userName: "Jo" }, { userName: "Al" }]) };
  beforeNext(Events, "updateOne", addNote);
  expect((await save(["Jo", "Al", "Bo"], newer)).status).toBe(200);
  // An older desktop sends no digest.
  expect((await save(["Ed"], {})).status).toBe(200);
  expect(await readNames()).toEqual(["Ed"]);
  // The digest is out of date by now, as the list is just "Ed". It doesn't matter, because this
  // update sends no attendees.
  expect((await ann.call("PATCH", path, { title: "Renamed", ...newer })).status).toBe(200);
});

test("a move keeps the end unless it names one, and is audited with both times", async () => {
  const employee = await makeEmployee(owner.company);
  const about = { template: "company", company: owner.company.id, employee: employee.id };
  const endDate = "2099-03-01T10:00:00.000Z";
  const { id, path } = await plan(owner, { ...about, endDate });
  const move = async (to: object) => (await owner.call("PATCH", `${path}/move`, to)).body;
  const startDate = "2099-04-01T09:00:00.000Z";

  // A move must name the start; an end alone is not enough.
  expect((await move({ endDate })).message).toContain("A start date is required");
  // Only the start was sent, so the stored end stays. The company comes back expanded with its
  // name, while the employee remains an id.
  expect((await move({ startDate })).data).toMatchObject({
    startDate,
    endDate,
    company: { companyName: owner.company.companyName },
    employee: employee.id,
  });
  expect((await move({ startDate, endDate: "" })).data.endDate).toBeNull();
  // Row 1 follows the creation, so the refused move before it left no audit row. It holds the
  // first successful move, with the old and the new start.
  expect((await auditRowsOf(id))[1]).toMatchObject({
    action: "event.moved",
    companyId: owner.company._id,
    meta: { previousStart: new Date(EVENT.startDate), newStart: new Date(startDate) },
  });
});

test("a note is deleted by its author or the owner, and simultaneous changes lose nothing", async () => {
  const { path } = await plan(ann);
  const add = (person: Person, note: string) => person.call("POST", `${path}/notes`, { note });
  // A note of one space is empty after trimming; the next one is a single character over the
  // limit.
  expect((await add(ann, " ")).status).toBe(400);
  expect((await add(ann, "x".repeat(5_001))).body.code).toBe("TEXT_TOO_LONG");
  await add(owner, "by the owner");
  // The owner's note comes first because notes are kept in the order they were added. Ann's loses
  // its outer spaces.
  const [byOwner, byAnn] = (await add(ann, " by Ann ")).body.data.notes;
  expect(byAnn).toMatchObject({ note: "by Ann", authorName: "Ann Clerk" });
  expect(byAnn).not.toHaveProperty("authorEmail");

  // Ann owns the event, but that doesn't let her delete a note the owner wrote on it.
  expect((await ann.call("DELETE", `${path}/notes/${byOwner._id}`)).status).toBe(403);
  expect((await ann.call("DELETE", `${path}/notes/abc`)).status).toBe(404);
  // Adds a note after the deletion has read the event and before it writes. Writing back the list
  // it had read would lose "meanwhile"; removing a single element keeps it.
  beforeNext(Events, "findOneAndUpdate", () => add(ann, "meanwhile"));
  const { body } = await owner.call("DELETE", `${path}/notes/${byAnn._id}`);
  expect(body.data.notes).toMatchObject([{ note: "by the owner" }, { note: "meanwhile" }]);
});
