/*
 * Tests the notes API through real requests to a running server. The server is shared by the whole
 * file, but a new bureau is made before each test, so a list starts empty and holds only what the
 * test wrote. Most tests create notes with `write`, change or read them as the owner or as `ann`,
 * and then check the answer, the list or the audit rows.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { auditRowsOf, type Bureau, makeBureau, type Person } from "../../../test/bureau.ts";
import { type LiveApi, startLiveApi } from "../../../test/live.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { beforeNext } from "../../../test/races.ts";
import { Notes } from "../../records/office/notes.ts";

let api: LiveApi;
/**
 * The empty object only gives the two their types. Both are undefined until `beforeEach` fills
 * them.
 */
let { owner, ann } = {} as Bureau;
beforeAll(async () => {
  api = await startLiveApi();
});
beforeEach(async () => {
  ({ owner, ann } = await makeBureau(api));
});
afterAll(() => api.stop());

const REMINDER = { enabled: true, date: "2099-07-01T12:00", offset: "2h", repeat: 3 };

/**
 * Checks the status itself, so a set-up that fails stops the test here and not at a later,
 * misleading expectation. `fields` can replace the default title.
 */
async function write(person: Person, fields: object = {}) {
  const { status, body } = await person.call("POST", "/notes", { title: "Call HMRC", ...fields });
  expect(status).toBe(201);
  return body.data as { _id: string };
}

/**
 * Keeps the order of the list, newest first, so the expectations below also check the sorting.
 */
async function titles(person: Person, query = "") {
  const { body } = await person.call("GET", `/notes?${query}`);
  return (body.data as { title: string }[]).map(({ title }) => title);
}

test("a note is stored trimmed, with names, and a reminder without a zone is London time", async () => {
  const employee = await makeEmployee(owner.company, { firstName: "Eve", lastName: "Ray" });
  const note = await write(owner, {
    title: " P45 ",
    description: " by Friday ",
    type: "company",
    status: "urgent",
    company: owner.company.id,
    employee: employee.id,
    reminder: { ...REMINDER, repeat: "2" },
  });
  // `toEqual` fails on additional keys, so this also checks that the owner's id and type stay out
  // of the answer. The unknown status "urgent" became "normal" and the repeat "2" a number. London
  // is an hour ahead of UTC in July, so 12:00 is stored as 11:00Z.
  expect(note).toEqual({
    _id: expect.any(String),
    type: "company",
    title: "P45",
    description: "by Friday",
    status: "normal",
    company: { _id: owner.company.id, companyName: owner.company.companyName },
    employee: { _id: employee.id, firstName: "Eve", lastName: "Ray" },
    reminder: { enabled: true, date: "2099-07-01T11:00:00.000Z", offset: "2h", repeat: 2 },
    createdAt: expect.any(String),
    updatedAt: expect.any(String),
  });
  const read = await owner.call("GET", `/notes/${note._id}`);
  expect(read.body.data).toEqual(note);
  expect(read.headers.get("cache-control")).toBe("no-store");
  expect((await auditRowsOf(note._id))[0]?.meta).toMatchObject({
    noteType: "company",
    employeeName: "Eve Ray",
    reminderEnabled: true,
  });
});

test("not even the account owner reaches a team member's note, or its text in the audit log", async () => {
  const { _id } = await write(ann, { description: "first secret" });
  const path = `/notes/${_id}`;
  expect(await titles(owner)).toEqual([]);
  expect((await owner.call("GET", path)).status).toBe(404);
  expect((await owner.call("PATCH", path, { title: "Mine" })).status).toBe(404);
  expect((await owner.call("DELETE", path)).status).toBe(404);

  // Both texts contain "secret", so one search through the rows below covers the creation, the
  // update and the deletion.
  await ann.call("PATCH", path, { description: "second secret" });
  await ann.call("DELETE", path, { reason: "done" });
  const rows = await auditRowsOf(_id);
  expect(rows.map(({ action, reason }) => [action, reason])).toEqual([
    ["note.created", undefined],
    ["note.updated", undefined],
    ["note.deleted", "done"],
  ]);
  // The title is expected in the log. Without this line, the next one would also pass if the rows
  // held nothing about the note.
  expect(JSON.stringify(rows)).toContain("Call HMRC");
  expect(JSON.stringify(rows)).not.toContain("secret");
});

// The first case has three faults but names only the company: the subject is checked before the
// record is saved, so the long title and the incomplete reminder are never reached.
test.each([
  [{ type: "company", title: "x".repeat(201), reminder: { enabled: true } }, ["company"]],
  [{ reminder: { enabled: true } }, ["reminder.date"]],
  [{ reminder: { ...REMINDER, date: "2099-02-30T09:00" } }, ["reminder.date"]],
  [{ reminder: { enabled: true, date: REMINDER.date } }, ["reminder.offset", "reminder.repeat"]],
  [{ reminder: { ...REMINDER, offset: "3h" } }, ["reminder.offset"]],
  [{ reminder: { ...REMINDER, offset: ["2h"] } }, ["reminder.offset"]],
  [{ reminder: { ...REMINDER, repeat: 4 } }, ["reminder.repeat"]],
  [{ title: "x".repeat(201) }, ["title"]],
  [{ description: { text: "x" } }, ["description"]],
])("the record refuses %j and names %j", async (fields, named) => {
  const { status, body } = await owner.call("POST", "/notes", { title: "Note", ...fields });
  expect([status, body.code, body.fields]).toEqual([400, "VALIDATION_FAILED", named]);
  // A refused note must not be stored in part either.
  expect(await titles(owner)).toEqual([]);
});

test("an update changes only what it names, and the audit log shows only that", async () => {
  const company = owner.company.id;
  const { _id } = await write(owner, { type: "company", company, reminder: REMINDER });
  const update = async (changes: object) =>
    (await owner.call("PATCH", `/notes/${_id}`, changes)).body;

  // A title that isn't text counts as not sent, so only the status may change.
  await update({ status: "important", title: ["ignored"] });
  const changed = (await auditRowsOf(_id))[1]?.diff?.changed ?? {};
  // `updatedAt` is left out because it moves with every saved change.
  expect(Object.keys(changed).filter((key) => key !== "updatedAt")).toEqual(["status"]);

  expect((await update({ title: " " })).message).toContain("The title cannot be empty");
  // The type "default" wins over the company sent with it, and the reminder, which isn't named,
  // stays.
  expect((await update({ type: "default", company })).data).toMatchObject({
    company: null,
    reminder: { enabled: true, repeat: 3 },
  });
  // The step before cleared the company, so there is no stored one to fall back on.
  expect((await update({ type: "company" })).fields).toEqual(["company"]);
  const off = await update({ reminder: { ...REMINDER, enabled: false } });
  expect(off.data.reminder).toEqual({ enabled: false });
  // Switching off dropped the stored date, so switching on alone is refused.
  expect((await update({ reminder: { enabled: true } })).fields).toEqual(["reminder.date"]);
});

test("a note that is deleted during an update is not found", async () => {
  const { _id } = await write(owner);
  // The deletion runs after the handler has read the note and before it writes, which a plain
  // sequence of requests can't bring about.
  beforeNext(Notes, "updateOne", () => Notes.deleteOne({ _id }));
  expect((await owner.call("PATCH", `/notes/${_id}`, { title: "Late" })).status).toBe(404);
});

test("the list is paged and filtered, and a company filter needs access to the company", async () => {
  const employee = await makeEmployee(ann.company);
  const about = { type: "company", company: ann.company.id };
  await write(ann, { title: "a.b", status: "important" });
  await write(ann, { title: "axb", ...about });
  await write(ann, { title: "third", description: "A.B", ...about, employee: employee.id });

  // The dot is literal, or "axb" would match too. "third" is found through its description "A.B",
  // so the search also covers that field and ignores case.
  expect(await titles(ann, "search=a.b")).toEqual(["third", "a.b"]);
  expect(await titles(ann, "status=important&type=nonsense")).toEqual(["a.b"]);
  expect(await titles(ann, `companyId=${about.company}`)).toEqual(["third", "axb"]);
  expect(await titles(ann, `companyId=${about.company}&employeeId=${employee.id}`)).toEqual([
    "third",
  ]);
  // Three notes at two a page make two pages, and the second holds the oldest note.
  expect((await ann.call("GET", "/notes?limit=2&page=2")).body).toMatchObject({
    data: [{ title: "a.b" }],
    pagination: { page: 2, limit: 2, total: 3, totalPages: 2 },
  });
  // The three refusals differ: a company without access gives 403, an employee without a company
  // 400, and a malformed id its own code.
  expect((await ann.call("GET", `/notes?companyId=${owner.company.id}`)).status).toBe(403);
  expect((await ann.call("GET", `/notes?employeeId=${employee.id}`)).status).toBe(400);
  expect((await ann.call("GET", "/notes?companyId=abc")).body.code).toBe("INVALID_ID");
});
