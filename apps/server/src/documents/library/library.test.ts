/*
 * Runs HTTP requests against a started test API and compares the answers with the stored records,
 * the daily counter and the audit log. Before each test an agent and a member of that agent's team
 * sign in; the requests act as the agent unless another person is passed. Most tests create a
 * record, keep its path and append a suffix such as "/share" or "/clone" for the next step. Some
 * write to the database directly, to set up states of earlier data or a counter near its limit.
 * The tests of the preview call its builder without the API.
 */
import type { DocumentView } from "@quorvex/contracts/api/documents";
import { digestOf } from "@quorvex/rules/editing/digest";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { countQueries } from "../../../test/queryCount.ts";
import { signedIn, type SignedInMember, type SignedInOwner } from "../../../test/people.ts";
import { Logs } from "../../records/core/logs.ts";
import { RateLimitHits } from "../../records/core/rateLimitHits.ts";
import { Documents } from "../../records/documents/documents.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { beforeNext } from "../../../test/races.ts";
import { buildPreview } from "./preview.ts";

let api: TestApi;
let agent: SignedInOwner;
let member: SignedInMember;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
// The agent has to sign in first, because the member joins the team by the agent's id. The tests
// expect both to start with empty lists and counters.
beforeEach(async () => {
  agent = await signedIn("agent");
  member = await signedIn("team", { agentId: agent.user._id });
});

type Person = SignedInOwner | SignedInMember;
/**
 * The default is read at the time of the call, so it is the agent of the current test. An
 * undefined person gives the agent too, which lets the helpers below pass on their optional `as`.
 */
const ask = (method: string, path: string, body?: object, { token }: Person = agent) =>
  api.call(method, path, { token, body });
/**
 * Sorted by id, so that a test can compare the rows in the order in which they were written.
 */
const auditRows = () => Logs.find({ agentId: agent.user._id }).sort({ _id: 1 }).lean();
const recipient = ({ user }: Person) => ({
  userId: user.id,
  userType: user.type === "team" ? "team" : "agent",
  userName: "Somebody",
});

/** Returns the new record's path. */
async function create(base: "/documents" | "/folders", fields: object, as?: Person) {
  // Sends a title and a name together, so that one helper serves documents and folders. The given
  // fields come last and replace these defaults.
  const { body } = await ask("POST", base, { title: "Offer", name: "Folder", ...fields }, as);
  return `${base}/${body.data._id}`;
}
/**
 * "/documents/abc" splits into "", "documents" and "abc", so the id is at index 2.
 */
const idIn = (path: string) => path.split("/")[2];

/**
 * Adds the reason for access to each title: "shared direct" for a direct share, or just "own"
 * where there is no reason, since join() writes undefined as nothing. Sorting makes the result
 * independent of the order of the answer.
 */
async function titles(query: string, as?: Person): Promise<string[]> {
  const { data } = (await ask("GET", `/documents?${query}`, undefined, as)).body;
  return (data as DocumentView[])
    .map(({ title, shareSource }) => [title, shareSource].join(" ").trim())
    .toSorted();
}

test("a person can make or copy 500 letters a day, and save them as often as needed", async () => {
  const letter = await create("/documents", { title: "Letter" });
  // Gives the status alone, as in "201", or the status and the code of a refusal, as in "429
  // DOCUMENT_DAILY_LIMIT".
  const outcome = async (method: string, path: string, body?: object, as?: Person) => {
    const answer = await ask(method, path, body, as);
    return [answer.status, answer.body.code].filter(Boolean).join(" ");
  };
  const make = (title: string, as?: Person) => outcome("POST", "/documents", { title }, as);
  const copy = () => outcome("POST", `${letter}/clone`);
  // The key joins the store's name in libraryRoutes.ts with the user's id, so each person has a
  // separate count.
  const counter = { _id: `letters-user:${agent.user.id}` };
  const counted = async () => (await RateLimitHits.findById(counter._id))?.hits;
  // The array is awaited from left to right. The first letter made 1 hit and the copy makes 2; the
  // request with an empty title is refused and adds nothing.
  expect([await make(""), await copy(), await counted()]).toEqual(["400", "201", 2]);

  // Sets the count just below the limit instead of sending hundreds of requests. From 498, the
  // next letter is number 499 and the copy is number 500, as the refused request between them
  // isn't counted.
  await RateLimitHits.updateOne(counter, { hits: 498 });
  expect([await make("499th"), await make(""), await copy()]).toEqual(["201", "400", "201"]);
  const refusal = "429 DOCUMENT_DAILY_LIMIT";
  // Both ways of making a letter are refused now, because they share one counter. The colleague's
  // counter and the saving of an existing letter are unaffected.
  expect([await make("501st"), await copy()]).toEqual([refusal, refusal]);
  expect(await make("A colleague's", member)).toBe("201");
  expect(await outcome("PUT", letter, { html: "<p>Again</p>" })).toBe("200");
});

// The rows cover four rules. Entities are decoded once, so "&amp;lt;" becomes "&lt;" and not "<",
// and inline tags add no space. Style rules are skipped, and a ">" in a quoted attribute doesn't
// end its tag. A cut at 200 would split the emoji after 199 letters, so its first half goes too.
// With 997 spaces, the first piece of 1,000 characters ends in "&am", which is left for the next
// piece.
test.each([
  ["<h1>Offer</h1><p>A&nbsp;<b>b</b>ig &amp;lt; £5</p>", "Offer A big &lt; £5"],
  ['<style>p > b {}</style><img alt="a > b">Text', "Text"],
  [`<p>${"x".repeat(199)}😀</p>`, "x".repeat(199)],
  // Long texts are decoded in pieces.
  [`${" ".repeat(997)}&amp;lt; x`, "&lt; x"],
])("the preview of %s", (html, preview) => {
  expect(buildPreview(html)).toBe(preview);
});

test("the preview of a long text decodes only its beginning", () => {
  const replaceAll = vi.spyOn(String.prototype, "replaceAll");
  // The text has 500,000 characters. Its first 200 are 40 times "word ", and trimming the last
  // space leaves 199.
  expect(buildPreview("word ".repeat(100_000))).toHaveLength(199);
  // The spy still runs the real method and records the strings on which it was called. Their total
  // length shows how much text was worked on: a few thousand characters at most, not the whole
  // text.
  const texts = replaceAll.mock.contexts.map(String);
  expect(texts.join("").length).toBeLessThan(10_000);
});

describe("a document", () => {
  test("is listed without its content, which is read by its id", async () => {
    // The image makes the content far longer than the limit of 2,000 characters checked below, so
    // a list that included it would fail.
    const html = `<p>Terms</p><img src="data:image/png;base64,${"A".repeat(200_000)}">`;
    const path = await create("/documents", { html, editorMeta: { cardType: "basic" } });
    const { body } = await ask("GET", "/documents");
    expect(body.data).toMatchObject([{ title: "Offer", preview: "Terms", sharedWith: [] }]);
    expect(JSON.stringify(body).length).toBeLessThan(2_000);
    expect((await ask("GET", path)).body.data).toMatchObject({
      html: expect.stringContaining("AAAA"),
      editorMeta: { cardType: "basic" },
    });
    // The editor's state can't serve as a second place for the whole content.
    const { status } = await ask("PUT", path, { editorMeta: { html } });
    expect(status).toBe(400);

    // A record from elsewhere may lack its list of recipients.
    const _id = new Types.ObjectId(idIn(path));
    // Goes to the driver's collection, past the model and its casting, which is why the id must be
    // a real ObjectId.
    await Documents.collection.updateOne({ _id }, { $unset: { sharedWith: 1 } });
    expect((await ask("GET", path)).body.data).toMatchObject({ sharedWith: [] });
    expect((await ask("GET", "/documents")).body.data).toMatchObject([{ sharedWith: [] }]);
  });

  test("is stored clean, with names from the records, and its content stays out of the log", async () => {
    const employee = await makeEmployee(agent.company, { lastName: "Low" });
    const html = '<p onclick="x()">Secret terms</p>';
    // The false company name shows that the answer takes the name from the company's record and
    // not from the request.
    const subject = { company: agent.company.id, employee: employee.id, companyName: "Fake" };
    const { status, body } = await ask("POST", "/documents", {
      title: " Offer ",
      html,
      ...subject,
    });
    expect(status).toBe(201);
    // Type, status and editorMeta weren't sent, so these are the defaults. The title has lost its
    // outer spaces, and the paragraph its event handler.
    expect(body.data).toMatchObject({
      title: "Offer",
      type: "offer",
      status: "draft",
      html: "<p>Secret terms</p>",
      preview: "Secret terms",
      company: { _id: agent.company.id },
      companyName: agent.company.companyName,
      employeeName: "Joan Low",
      editorMeta: {},
    });
    const path = `/documents/${body.data._id}`;
    // The empty title doesn't replace the old one: the row for this step still says "Offer".
    await ask("PUT", path, { status: "finalized", html: "<p>Secret salary</p>", title: "" });
    await ask("PUT", path, { title: "Renamed" });
    await ask("DELETE", path, { reason: "done" });
    const rows = await auditRows();
    // A change of status to "finalized" has an action of its own; the later change of the title is
    // a plain update.
    expect(rows).toMatchObject([
      { action: "document.created", after: { title: "Offer" } },
      { action: "document.finalized", meta: { previousStatus: "draft", title: "Offer" } },
      { action: "document.updated" },
      { action: "document.deleted", reason: "done" },
    ]);
    // Both texts, the one created and the one saved later, contain "Secret", so this covers the
    // rows of creation, update and deletion.
    expect(JSON.stringify(rows)).not.toContain("Secret");
    expect((await ask("GET", path)).status).toBe(404);
  });

  test("isn't saved over a text that the writer hasn't seen", async () => {
    const path = await create("/documents", { html: "<p>First</p>" });
    const loadedDigest = digestOf("<p>First</p>");
    // Passing other fields replaces the digest instead of adding to it: `{}` sends none.
    const save = (html: string, fields: object = { loadedDigest }) =>
      ask("PUT", path, { html, ...fields });
    const isRefused = { status: 409, body: { code: "CHANGED_MEANWHILE" } };
    // Sharing and filing change the document too, but not its text.
    await ask("POST", `${path}/share`, { targets: [recipient(member)] });
    // The other text is saved just before the write of "Mine", after that request has already
    // compared its digest. So the check must also hold at the moment of the write, not just when
    // the record is read.
    beforeNext(Documents, "updateOne", () => save("<p>Theirs</p>"));
    expect(await save("<p>Mine</p>")).toMatchObject(isRefused);
    // Sent again with the outdated digest, the text is refused at once, and the title in the same
    // request is dropped with it. The record below therefore still has the title "Offer".
    expect(await save("<p>Mine</p>", { loadedDigest, title: "Renamed" })).toMatchObject(isRefused);
    expect((await ask("GET", path)).body.data).toMatchObject({
      title: "Offer",
      html: "<p>Theirs</p>",
    });

    // Nor is a new title that comes during a save. The write's filter can't hold the text: it may be too long.
    const update = vi.spyOn(Documents.collection, "updateOne");
    // A title that changes in between is no conflict. The save must succeed and write just its own
    // fields, or it would bring back the old title.
    beforeNext(Documents, "updateOne", () => ask("PUT", path, { title: "Retitled" }));
    const seen = { loadedDigest: digestOf("<p>Theirs</p>") };
    expect((await save("<p>Mine after theirs</p>", seen)).status).toBe(200);
    // Looks at the filters that reached the driver: the previous text must not be in them,
    // whatever they use to recognise it.
    expect(JSON.stringify(update.mock.calls.map(([filter]) => filter))).not.toContain("Theirs");
    expect((await ask("GET", path)).body.data).toMatchObject({
      title: "Retitled",
      html: "<p>Mine after theirs</p>",
    });

    // An outdated digest doesn't matter when no text is sent, as nothing unseen is overwritten. A
    // client that sends no digest may still save.
    expect((await ask("PUT", path, { title: "Renamed", loadedDigest })).status).toBe(200);
    expect((await save("<p>Older client</p>", {})).status).toBe(200);
    expect((await ask("GET", path)).body.data).toMatchObject({
      title: "Renamed",
      html: "<p>Older client</p>",
    });
  });

  test("keeps its employee only while it keeps the company", async () => {
    const company = agent.company.id;
    const { id: employee } = await makeEmployee(agent.company);
    const path = await create("/documents", { company, employee });
    // Sending the same company again isn't a change, so the employee stays.
    expect((await ask("PUT", path, { company })).body.data.employee._id).toBe(employee);
    expect((await ask("PUT", path, { company: null, employee })).status).toBe(400);
    // Another company without a new employee removes the old one, along with the copied name.
    const { data } = (await ask("PUT", path, { company: member.company.id })).body;
    expect([data.employee, data.employeeName]).toEqual([undefined, ""]);
    expect((await ask("POST", "/documents", { title: "A", company }, member)).status).toBe(403);
  });

  test.each([
    [{ type: "poem" }, "VALIDATION_FAILED"],
    [{ status: { a: 1 } }, "VALIDATION_FAILED"],
    [{ company: "x" }, "INVALID_ID"],
    [{ html: "<div>".repeat(5_000) }, "HTML_TOO_COMPLEX"],
  ])("is unchanged by a refused update (%#)", async (fields, code) => {
    const path = await create("/documents", { html: "<p>Kept</p>" });
    // The title and the empty text would be valid by themselves. They must not be saved when
    // another field of the request is refused, so all checks have to come before the write.
    const refused = await ask("PUT", path, { title: "New", html: "", ...fields });
    expect(refused).toMatchObject({ status: 400, body: { code } });
    expect((await ask("GET", path)).body.data).toMatchObject({ title: "Offer", preview: "Kept" });
  });

  test("is copied as a private draft, without a company that the caller may not work on", async () => {
    const fields = { company: agent.company.id, status: "finalized", html: "<p>A</p>" };
    const path = await create("/documents", fields);
    // Copying needs the right to read: before the share below, the member gets the answer for a
    // missing document.
    expect((await ask("POST", `${path}/clone`, {}, member)).status).toBe(404);
    await ask("POST", `${path}/share`, { targets: [recipient(member)] });
    const copy = { title: "Offer (copy)", status: "draft", html: "<p>A</p>", sharedWith: [] };
    // The copy belongs to the person who made it and starts with no recipients, although its
    // source has one. The company is left out because this member may not use it.
    const { data } = (await ask("POST", `${path}/clone`, {}, member)).body;
    expect(data).toMatchObject({ ...copy, ownerId: member.user.id, companyName: "" });
    expect(data).not.toHaveProperty("company");
    // For the agent, who may work on the company, the copy keeps it.
    const own = (await ask("POST", `${path}/clone`)).body.data;
    expect(own).toMatchObject({ ...copy, company: { _id: agent.company.id } });
  });

  test("takes only a small state of the editor; a larger one from earlier stays", async () => {
    // The notes alone hold 100 times 200, so 20,000 characters.
    const editorMeta = {
      cardType: "basic",
      notes: Array.from({ length: 100 }, () => "x".repeat(200)),
    };
    const refused = { status: 400, body: { code: "VALUE_TOO_LARGE", field: "editorMeta" } };
    expect(await ask("POST", "/documents", { title: "Offer", editorMeta })).toMatchObject(refused);
    const path = await create("/documents", {});
    expect(await ask("PUT", path, { editorMeta })).toMatchObject(refused);

    // Stores the large state through the model, because the API refuses it.
    await Documents.updateOne({ _id: idIn(path) }, { $set: { editorMeta } });
    expect((await ask("GET", path)).body.data).toMatchObject({ editorMeta });
    // An editor sends its whole state back with each save. An unchanged large state must pass, or
    // such a document could no longer be renamed; the copy below starts with an empty state
    // instead.
    const { data } = (await ask("PUT", path, { title: "Renamed", editorMeta })).body;
    expect(data).toMatchObject({ title: "Renamed", editorMeta });
    expect((await ask("POST", `${path}/clone`)).body.data).toMatchObject({ editorMeta: {} });
  });

  test("is marked for the phone app only where somebody there could see it", async () => {
    const path = `${await create("/documents", {})}/client-visibility`;
    // These can run at once because all of them are refused and leave the document as it was. With
    // both marks set, the missing employee is reported before the missing company.
    const answers = await Promise.all([
      ask("PUT", path, { employerScope: "some" }),
      ask("PUT", path, { employee: true, employer: true }),
      ask("PUT", path, { employer: true }),
      ask("PUT", path, { employee: false }, member),
      ask("PUT", "/documents/x/client-visibility", { employee: false }),
    ]);
    expect(answers.map(({ status, body }) => `${status} ${body.code}`)).toEqual([
      "400 INVALID_VISIBILITY",
      "409 NO_EMPLOYEE",
      "409 NO_COMPANY",
      "404 DOCUMENT_NOT_FOUND",
      "400 INVALID_ID",
    ]);
    // Removing a mark needs no employee. The answer holds all three settings, also those that
    // weren't sent.
    expect((await ask("PUT", path, { employee: false })).body.document.clientVisibility).toEqual({
      employer: false,
      employee: false,
      employerScope: "all",
    });
  });
});

test("the phone app's mark ends with the reader, and one of an earlier release doesn't count", async () => {
  const company = agent.company.id;
  const { id: employee } = await makeEmployee(agent.company);
  const path = await create("/documents", { company, employee, html: "<p>Salary</p>" });
  const mark = (marks: object) => ask("PUT", `${path}/client-visibility`, marks);
  const shown = async () => (await ask("GET", path)).body.data.clientVisibility;
  const onlyEmployee = { employer: false, employee: true, employerScope: "all" };

  // Sets a mark without `inPhoneApp`, which isMarkedForPhones() requires as well.
  await Documents.updateOne({ _id: idIn(path) }, { clientVisibility: { employer: true } });
  expect(await shown()).toBeUndefined();
  await mark({ employee: true });
  // The employer's old mark doesn't come back to life when a new mark is set for the employee.
  expect(await shown()).toEqual(onlyEmployee);
  // With `asksAboutReader`, the client says that it can ask its user, so the server refuses with
  // HAS_READER while somebody can read the letter.
  const text = { html: "<p>Another salary</p>", asksAboutReader: true };
  expect((await ask("PUT", path, text)).body.code).toBe("HAS_READER");
  // Company and employee are sent but unchanged, so the reader is the same and the mark stays.
  await ask("PUT", path, { title: "Renamed", company, employee });
  expect(await shown()).toEqual(onlyEmployee);
  // Without the employee, the letter has a different reader. The mark ends, and the text refused
  // above can be saved.
  await ask("PUT", path, { employee: null });
  expect(await shown()).toBeUndefined();
  expect((await ask("PUT", path, text)).status).toBe(200);

  // After a move, the former office may still withdraw the letter, but not rewrite it.
  await mark({ employer: true });
  const next = await signedIn("agent");
  // Gives the company to another office directly in the database, while the letter stays with its
  // author.
  await Companies.updateOne({ _id: company }, { agentId: next.user._id });
  expect((await ask("PUT", path, { html: "<p>Rewritten</p>" })).body.code).toBe("COMPANY_MOVED");
  expect((await ask("PUT", path, { status: "archived" })).status).toBe(200);
  expect((await mark({ employer: false })).status).toBe(200);
  expect((await ask("PUT", path, { html: "<p>Rewritten</p>", company })).status).toBe(200);
});

test.each(["/documents", "/folders"] as const)(
  "%s: a recipient is stored once, and a list gives the first 20 and their number",
  async (base) => {
    const path = await create(base, {});
    const others = Array.from({ length: 24 }, () => ({
      ...recipient(agent),
      userId: String(new Types.ObjectId()),
    }));
    await ask("POST", `${path}/share`, { targets: others });
    const same = { targets: [recipient(member)] };
    // The five requests may read the list before any of them has written. One that loses the race
    // reads the list again, finds the member there and succeeds without adding anybody, so 24 and
    // 1 make 25.
    const answers = await Promise.all(
      [1, 2, 3, 4, 5].map(() => ask("POST", `${path}/share`, same)),
    );
    expect(answers.map(({ status }) => status)).toEqual([200, 200, 200, 200, 200]);
    const { data } = (await ask("GET", path)).body;
    expect([data.sharedWith.length, data.sharedWithCount]).toEqual([25, 25]);

    // The member is the last of them, and still learns who has shared it.
    const [listed] = (await ask("GET", base, undefined, member)).body.data;
    expect(listed).toMatchObject({ sharedWithCount: 25, sharedBy: agent.user.id });
    expect(listed.sharedWith).toHaveLength(20);
    expect(listed).not.toHaveProperty("ownShares");

    // Two requests can't exceed the limit together.
    const many = () =>
      Array.from({ length: 100 }, () => ({ ...others[0], userId: String(new Types.ObjectId()) }));
    // One crowd fits, as 25 and 100 make 125. The second would make 225, so it has to be refused
    // even if both requests read the same 25 entries at first.
    const crowds = await Promise.all(
      [many(), many()].map((targets) => ask("POST", `${path}/share`, { targets })),
    );
    expect(crowds.map(({ body }) => String(body.code ?? "")).toSorted()).toEqual([
      "",
      "TOO_MANY_RECIPIENTS",
    ]);
  },
);

test("each scope lists what the caller may read, and says why", async () => {
  const outsider = await signedIn("agent");
  await create("/documents", { title: "private", type: "invoice" });
  const own = await create("/documents", { title: "own" }, member);
  const shared = await create("/documents", { title: "shared" });
  await ask("POST", `${shared}/share`, { targets: [recipient(member), recipient(outsider)] });
  const filed = await create("/documents", { title: "filed" });
  const folderId = idIn(await create("/folders", {}));
  await ask("PATCH", `${filed}/folder`, { folderId });
  // The member's own document goes into the agent's folder too, which separates the filter by
  // folder from the one by owner.
  await ask("PATCH", `${own}/folder`, { folderId }, member);

  const cases: [Person, string, string[]][] = [
    [member, "", ["filed folder", "own", "shared direct"]],
    [member, "scope=personal", ["own", "shared direct"]],
    [member, "scope=own", ["own"]],
    [member, "type=invoice", []],
    [member, `ownerId=${agent.user.id}&onlyMine=true`, ["own"]],
    [agent, "scope=shared", ["filed", "own", "private", "shared"]],
    [agent, `ownerId=${member.user.id}`, ["own"]],
    [agent, `scope=personal&folderId=${folderId}`, ["filed"]],
    [outsider, "scope=personal", ["shared direct"]],
    [outsider, "scope=tenant-all", []],
  ];
  // The expected titles are in alphabetical order, because titles() sorts them. `onlyMine` wins
  // over a foreign `ownerId`, and the agent's lists give no reason for access to the office's
  // documents.
  const found = await Promise.all(cases.map(([person, query]) => titles(query, person)));
  expect(found).toEqual(cases.map(([, , expected]) => expected));
  const foreignFolder = idIn(await create("/folders", {}, outsider));
  const refused = await Promise.all([
    ask("GET", "/documents?scope=tenant-all", undefined, member),
    ask("GET", shared, undefined, outsider),
    ask("PUT", shared, { title: "Mine" }, member),
    ask("DELETE", filed, undefined, member),
    ask("PATCH", `${shared}/folder`, { folderId: foreignFolder }),
  ]);
  // The member can read `shared` and `filed`, but reading gives no right to rename or delete them.
  // The answer is 404 there, as it is for a folder of another office.
  expect(refused.map(({ status }) => status)).toEqual([403, 404, 404, 404, 404]);
});

test.each(["/documents", "/folders"] as const)("the share list of %s", async (base) => {
  const path = await create(base, {});
  const outsider = await signedIn("agent");
  // The targets are `unknown`, so that the test can send malformed lists.
  const share = (targets: unknown, as?: Person) => ask("POST", `${path}/share`, { targets }, as);
  const unshare = (id: string, as?: Person) => ask("DELETE", `${path}/share/${id}`, undefined, as);

  expect((await share([])).status).toBe(400);
  expect((await share([{ ...recipient(member), userType: "cat" }])).body.code).toBe(
    "VALIDATION_FAILED",
  );
  const people = Array.from({ length: 201 }, () => ({
    ...recipient(member),
    userId: String(new Types.ObjectId()),
  }));
  expect((await share(people)).body.code).toBe("TOO_MANY_RECIPIENTS");
  // One character more than the 200 that userShares.ts allows for a name.
  const longName = { ...recipient(member), userName: "x".repeat(201) };
  expect((await share([longName])).body.code).toBe("TEXT_TOO_LONG");
  // The null and the repeated member are skipped, which leaves two recipients of four entries.
  const { body } = await share([recipient(member), null, recipient(member), recipient(outsider)]);
  expect(body.data.sharedWith).toHaveLength(2);
  // The member is already in the list, and the other entry lacks a type and a name. Nothing is
  // added, and that is a success with its own message, not an error.
  const again = await share([recipient(member), { userId: agent.user.id }]);
  expect(again.body.message).toContain("Yeni paylaşım yok");
  expect((await share([recipient(agent)], member)).status).toBe(404);
  expect((await ask("GET", path, undefined, member)).body.data.sharedBy).toBe(agent.user.id);

  // A recipient can't remove somebody else, but needs no further right to remove itself, as the
  // call for the member's own id shows.
  expect((await unshare(outsider.user.id, member)).status).toBe(404);
  expect((await unshare("x")).body.message).toContain("Paylaşım kaydı yok");
  const left = await unshare(member.user.id, member);
  expect(left.body.data.sharedWith).toMatchObject([{ userId: outsider.user.id }]);
  // Without the row of the creation, two remain: refused requests and those that changed nothing
  // leave no trace in the log.
  expect((await auditRows()).slice(1)).toMatchObject([
    { meta: { recipientCount: 2, targetIds: [member.user.id, outsider.user.id] } },
    { meta: { targetId: member.user.id, selfRemoved: true } },
  ]);
});

test("a shared folder opens its documents to another tenant's member until it is deleted", async () => {
  const guest = await signedIn("team");
  const [folder, document] = [await create("/folders", {}), await create("/documents", {})];
  await ask("PATCH", `${document}/folder`, { folderId: idIn(folder) });
  await ask("POST", `${folder}/share`, { targets: [recipient(guest)] });
  const folders = async (scope: string, as: Person) =>
    (await ask("GET", `/folders?scope=${scope}`, undefined, as)).body.data as unknown;
  expect(await folders("shared", guest)).toMatchObject([{ documentCount: 1, color: "blue" }]);
  // For folders, "own" covers the office: the member gets the agent's folder, and the guest from
  // another office gets none.
  expect([await folders("own", guest), await folders("own", member)]).toMatchObject([[], [{}]]);
  // The document itself was never shared with the guest, so the reason is the folder.
  expect(await titles("", guest)).toEqual(["Offer folder"]);

  await create("/folders", {});
  const counted = { data: [] as unknown };
  // Two folders are listed now. Their documents must be counted with one query together, not with
  // one for each folder.
  const queries = await countQueries(async () => (counted.data = await folders("own", agent)));
  expect(counted.data).toMatchObject([{ documentCount: 0 }, { documentCount: 1 }]);
  expect(queries["documents"]).toBe(1);

  expect((await ask("PUT", folder, { name: "Ours" }, member)).status).toBe(404);
  // A blank name leaves the old one, while the colour in the same request is saved.
  const renamed = await ask("PUT", folder, { name: " ", color: "rose" });
  expect(renamed.body.data).toMatchObject({ name: "Folder", color: "rose" });
  // Deleting the folder detaches its document and doesn't delete it: the guest loses access, and
  // the agent still reads the document, now without a folder.
  expect((await ask("DELETE", folder)).body.detachedDocuments).toBe(1);
  expect(await titles("", guest)).toEqual([]);
  expect((await ask("GET", document)).body.data).not.toHaveProperty("folderId");
});
