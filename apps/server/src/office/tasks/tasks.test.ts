/*
 * Calls the task endpoints of a running API and checks the answers together with the stored
 * records, audit rows, inbox items and live events. One API serves the whole run, while each test
 * gets a new bureau: an owner and two team members, Ann and Ben, each with a company. Tests mostly
 * start from `create`, whose `path` the later calls use. Effects that follow the answer, such as
 * events and assignment notices, are polled for; audit rows are read at once, since the handlers
 * wait for them. Races are staged with `beforeNext`, which slips another change in before a chosen
 * database call.
 */
import type { TaskView } from "@quorvex/contracts/task";
import { digestOf } from "@quorvex/rules/editing/digest";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { auditRowsOf, type Bureau, makeBureau, type Person } from "../../../test/bureau.ts";
import { connect, type LiveApi, startLiveApi } from "../../../test/live.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { makeUser } from "../../../test/people.ts";
import { beforeNext } from "../../../test/races.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { Tasks } from "../../records/office/tasks.ts";

let api: LiveApi;
/**
 * The cast only supplies types. The three are undefined until `beforeEach` has run, so the tables
 * of `test.each` can't use them.
 */
let { owner, ann, ben } = {} as Bureau;
beforeAll(async () => {
  api = await startLiveApi();
});
beforeEach(async () => {
  ({ owner, ann, ben } = await makeBureau(api));
});
afterAll(() => api.stop());

/**
 * An upper bound for slow runs; a poll ends as soon as its expectation holds.
 */
const WAIT = { timeout: 30_000 };
/**
 * The id is enough: the server fills in the type and the name.
 */
const ref = ({ id }: Person) => ({ userId: id });
/**
 * The template has to go along, because a company sent without it is dropped.
 */
const about = ({ company }: Person) => ({ template: "company", company: company.id });

/**
 * Checks the 201 here, so a failed setup shows up as such and not as a puzzling error later in the
 * test.
 */
async function create(person: Person, fields: object = {}) {
  const { status, body } = await person.call("POST", "/tasks", { title: "Send P60s", ...fields });
  expect(status).toBe(201);
  const task = body.data as TaskView;
  return { task, id: task._id, path: `/tasks/${task._id}` };
}

/**
 * Keeps the order of the answer, so comparisons with `toEqual` also check that the newest task
 * comes first.
 */
async function titles(person: Person, query = "") {
  const { body } = await person.call("GET", `/tasks?${query}`);
  return (body.data as TaskView[]).map(({ title }) => title);
}

const descriptionOf = async (person: Person, path: string) =>
  (await person.call("GET", path)).body.data.description as string;

const inboxOf = ({ id }: Person, code: string) =>
  Notifications.find({ recipientId: id, code }).lean();

describe("the board", () => {
  test("a new task is its creator's, with no status dates whatever its column", async () => {
    // An object with index keys is read as a list in index order. The blank tag, the number and
    // the entry under `other` drop out, which leaves " a " and "b".
    const tags = { 1: "b", 0: " a ", 2: " ", 3: 7, other: "c" };
    // The company comes without the "company" template, so null is expected.
    const { task } = await create(ann, { status: "done", tags, company: ben.company.id });
    expect(task).toMatchObject({
      template: "default",
      description: "",
      status: "done",
      priority: "medium",
      assignee: { userId: ann.id, userType: "team", userName: "Ann Clerk" },
      dueDate: null,
      completedAt: null,
      company: null,
      tags: [" a ", "b"],
    });
    expect(task).not.toHaveProperty("agentId");
  });

  test("a team member sees what it created, what is assigned to it and its companies' tasks", async () => {
    // Each of these is there for Ann on a different ground: creator, assignee, company. The fourth
    // has none of them and must stay hidden.
    await create(ann, { title: "own task", assignee: ref(ben) });
    await create(owner, { title: "assigned task", assignee: ref(ann), status: "done" });
    await create(owner, { title: "company task", ...about(ann) });
    const hidden = await create(owner, { title: "hidden task", ...about(ben) });

    expect(await titles(ann)).toEqual(["company task", "assigned task", "own task"]);
    // Search ignores case, and the hidden task also contains "task": the search must not replace
    // the visibility filter.
    expect(await titles(ann, "search=TASK")).toEqual(await titles(ann));
    // Filtering by a company that isn't hers shows Ann nothing.
    expect(await titles(ann, `companyId=${ben.company.id}`)).toEqual([]);
    // The unknown template is ignored, so only the assignee filters.
    expect(await titles(owner, `assigneeId=${ben.id}&template=odd`)).toEqual(["own task"]);
    expect(await titles(owner, "status=done")).toEqual(["assigned task"]);
    // A dot is searched for literally; as a pattern it would match every title.
    expect(await titles(owner, "search=.")).toEqual([]);
    expect((await ann.call("GET", hidden.path)).status).toBe(404);
    // The limit of 1000 becomes 500, so the four tasks fit on one page and page 2 is empty.
    expect((await owner.call("GET", "/tasks?limit=1000&page=2")).body).toMatchObject({
      data: [],
      pagination: { page: 2, limit: 500, total: 4, totalPages: 1 },
    });
  });

  test("cuts long texts in the list, and an older desktop that edits the cut text keeps the rest", async () => {
    // Exactly 2,000 characters, but 2,001 bytes in UTF-8 because of the "Ğ". A cut that counted
    // bytes would end one character early.
    const start = `Ğ${"x".repeat(1_999)}`;
    const description = `${start} and ${"y".repeat(2_000)}`;
    const { path, id } = await create(owner, { title: "Long", description });
    for (let index = 1; index <= 12; index += 1) {
      const text = index === 12 ? "z".repeat(600) : `Comment ${index}`;
      await owner.call("POST", `${path}/comments`, { text, mentions: [ref(ann)] });
    }
    await create(owner, { title: "Short", description: "As it is" });

    // The newest comes first, so the short task leads.
    const [short, long] = (await owner.call("GET", "/tasks")).body.data as TaskView[];
    expect(short).toMatchObject({ description: "As it is", cancelReason: null, comments: [] });
    expect(long).toMatchObject({ description: `${start} […]`, commentCount: 12, tags: [] });
    // Of twelve comments the last ten remain, oldest first: numbers 3 to 9 have 9 characters, 10
    // and 11 have 10, and the 600 of the last are cut to 500 plus the mark of 4.
    expect(long?.comments.map(({ text }) => text.length)).toEqual([
      9, 9, 9, 9, 9, 9, 9, 10, 10, 504,
    ]);
    expect(long?.comments[0]).toMatchObject({
      authorName: "Olive Owner",
      mentions: [{ userId: ann.id, userName: "Ann Clerk" }],
    });

    // The header tells the server which desktop is calling: 58 stands for an older one that gets
    // shortened lists, 59 for one that reads whole texts.
    const patchAs = (rev: string, changes: object) =>
      api.call("PATCH", path, {
        token: owner.token,
        headers: { "x-client-rev": rev },
        body: { title: "Long", ...changes },
      });
    // Sends the shortened text back untouched, as an edit of another field would; the stored
    // description must survive.
    await patchAs("58", { description: long?.description, priority: "high" });
    expect(await descriptionOf(owner, path)).toBe(description);
    // Typing on both sides of the mark keeps both additions, and the rest of the stored text takes
    // the place of the mark.
    await patchAs("58", { description: `New: ${long?.description} End` });
    expect(await descriptionOf(owner, path)).toBe(`New: ${description} End`);
    // A current desktop has read the whole text, so what it sends is meant.
    await patchAs("59", { description: "Quote […] end" });
    expect(await descriptionOf(owner, path)).toBe("Quote […] end");
    // Shows that the first of these edits was really saved and not just ignored.
    expect(await Tasks.countDocuments({ _id: id, priority: "high" })).toBe(1);
  });

  test("a list of tags is refused from somebody who hasn't seen the latest one", async () => {
    const { task, path } = await create(owner, { tags: ["tax"] });
    // `loaded` is the list that the sender last saw, which may differ from the stored one.
    const save = (tags: string[], loaded: string[]) =>
      owner.call("PATCH", path, { tags, loadedDigest: digestOf(loaded) });
    expect((await save(["tax", "new"], task.tags)).status).toBe(200);
    // The digest still describes ["tax"], but the save before made it ["tax", "new"]. Accepting
    // this one would silently remove "new".
    expect(await save(["tax", "old"], task.tags)).toMatchObject({
      status: 409,
      body: { code: "CHANGED_MEANWHILE" },
    });
    // With the digest of the latest list the same kind of change is accepted.
    expect((await save(["old"], ["tax", "new"])).body.data).toMatchObject({ tags: ["old"] });
  });

  test("a description is refused from somebody who hasn't seen the latest one", async () => {
    const { path } = await create(owner, { description: "Ring", tags: ["tax"] });
    const save = (changes: object, loaded: string) =>
      owner.call("PATCH", path, { ...changes, descriptionDigest: digestOf(loaded) });
    expect((await save({ description: "Rang" }, "Ring")).status).toBe(200);
    const tags = { tags: ["new"], loadedDigest: digestOf(["tax"]) };
    // The digest of the tags is current and that of the description is outdated; one outdated
    // field refuses the whole request.
    expect(await save({ description: "Wrote", ...tags }, "Ring")).toMatchObject({
      status: 409,
      body: { code: "CHANGED_MEANWHILE", field: "description" },
    });
    // The old description digest does no harm when no description is sent. That `loadedDigest`
    // still fits ["tax"] also shows that the refused request saved no tags.
    expect((await save(tags, "Ring")).body.data).toMatchObject({
      description: "Rang",
      tags: ["new"],
    });
  });

  test("refuses texts over their limits, but an old longer one doesn't block a change", async () => {
    const tooLong = { status: 400, body: { code: "TEXT_TOO_LONG", field: "description" } };
    const description = "x".repeat(20_001);
    expect(await owner.call("POST", "/tasks", { title: "New", description })).toMatchObject(
      tooLong,
    );
    const { id, path } = await create(owner);
    // Written straight to the database, because the API would refuse to create such a task.
    await Tasks.updateOne({ _id: id }, { description, tags: ["t".repeat(101)] });
    const unchanged = { title: "Renamed", description, tags: ["t".repeat(101)] };
    expect((await owner.call("PATCH", path, unchanged)).status).toBe(200);
    // The old text passes only unchanged: one more character makes it a new text, which is
    // measured.
    expect(await owner.call("PATCH", path, { description: `${description}x` })).toMatchObject(
      tooLong,
    );
    const comment = "x".repeat(5_001);
    const refusals = await Promise.all([
      owner.call("PATCH", path, { tags: ["u".repeat(101)] }),
      owner.call("PATCH", `${path}/status`, { status: "canceled", cancelReason: comment }),
      owner.call("POST", `${path}/comments`, { text: comment }),
    ]);
    // Each refusal names the text that was too long, not the field of the request: "reason" stands
    // for `cancelReason`, "comment" for `text`.
    expect(refusals.map(({ body }) => body.field)).toEqual(["tag", "reason", "comment"]);
    // The refused calls must leave no trace, neither a new status nor a comment.
    expect(await Tasks.findById(id).lean()).toMatchObject({ status: "todo", comments: [] });
  });

  // Values of a wrong type or form must end in a 400 and not in a server error. A title inside an
  // array counts as no title.
  test.each([
    [{ title: ["Title"] }, { message: "Başlık zorunludur / A title is required" }],
    [{ dueDate: "next week" }, { code: "VALIDATION_FAILED", fields: ["dueDate"] }],
    [{ projectId: "abc" }, { code: "VALIDATION_FAILED", fields: ["projectId"] }],
    [{ dependencies: ["abc"] }, { code: "VALIDATION_FAILED" }],
    [{ template: "company", company: "abc" }, { code: "INVALID_ID" }],
    [{ assignee: { userId: ["abc"] } }, { code: "ASSIGNEE_INVALID" }],
  ])("%j is refused", async (fields, refusal) => {
    const answer = await owner.call("POST", "/tasks", { title: "Task", ...fields });
    expect(answer).toMatchObject({ status: 400, body: refusal });
    // A refusal must come before anything is stored.
    expect(await titles(owner)).toEqual([]);
  });

  test("company and employee change as a pair, and the audit log shows only real changes", async () => {
    const employee = await makeEmployee(ann.company, { firstName: "Eve" });
    const { id, path } = await create(owner, { ...about(ann), employee: employee.id });
    const update = async (changes: object) => (await owner.call("PATCH", path, changes)).body;

    expect((await update({ priority: "high", status: "done" })).data).toMatchObject({
      status: "todo",
      employee: { firstName: "Eve" },
    });
    // Row 0 is the creation and row 1 this update. `updatedAt` is left out because it changes with
    // each save.
    const changed = (await auditRowsOf(id))[1]?.diff?.changed ?? {};
    expect(Object.keys(changed).filter((key) => key !== "updatedAt")).toEqual(["priority"]);

    // Removing the company alone would leave Eve without one, and Ben's company isn't hers; both
    // halves are checked against what is stored.
    expect((await update({ company: null })).message).toContain("only with a company");
    expect((await update({ company: ben.company.id })).message).toContain("does not belong");
    // The "default" template clears company and employee, although the request names a company.
    const plain = await update({ ...about(ben), template: "default" });
    expect(plain.data).toMatchObject({ company: null, employee: null });
  });

  test("a team member deletes only the tasks that it created", async () => {
    const assigned = await create(owner, { assignee: ref(ann) });
    const [own, other] = [await create(ann), await create(ann)];
    // Being the assignee lets Ann see the task, so she gets the specific refusal and not a 404.
    expect((await ann.call("DELETE", assigned.path)).body.code).toBe("TASK_DELETE_FORBIDDEN");
    expect((await ann.call("DELETE", own.path, { reason: "twice" })).status).toBe(200);
    expect((await owner.call("DELETE", other.path)).status).toBe(200);
    // What remains is the task that Ann wasn't allowed to delete.
    expect(await titles(owner)).toHaveLength(1);
    expect((await auditRowsOf(own.id))[1]).toMatchObject({
      action: "task.deleted",
      reason: "twice",
    });
  });

  test("task:update reaches those who see the task and those who just lost it, nobody else", async () => {
    // Both connect before the task exists, so that the event of its creation can be received too.
    const [annLive, benLive] = [
      await connect(api.url, ann.token),
      await connect(api.url, ben.token),
    ];
    const { id, path } = await create(owner, { assignee: ref(ann) });
    // Takes the task from Ann and brings it into Ben's view in a single change.
    await owner.call("PATCH", path, { assignee: null, ...about(ben) });
    await owner.call("PATCH", `${path}/status`, { status: "done" });
    await owner.call("DELETE", path);
    // Ben gets the edit, the move and the deletion, but not the creation, when he couldn't see the
    // task yet.
    await expect
      .poll(() => benLive.events("task:update"), WAIT)
      .toEqual([{ id }, { id }, { id, deleted: true }]);
    await annLive.flush();
    // Ann gets the creation and the edit that took the task away, then nothing more. This is read
    // after Ben's last event has arrived, so later events have had their chance to show up.
    expect(annLive.events("task:update")).toEqual([{ id }, { id }]);
  });
});

describe("assignees", () => {
  test("exactly the listed people are accepted, with the type and name of our records", async () => {
    // An inactive member can still be assigned a task; a removed one can't.
    await Teams.updateOne({ _id: ann.id }, { status: "inactive" });
    await Teams.updateOne({ _id: ben.id }, { status: "removed" });
    expect((await owner.call("GET", "/tasks/assignable-users")).body.data).toMatchObject([
      { userId: owner.id, userType: "agent", userName: "Olive Owner" },
      { userId: ann.id, userType: "team", userName: "Ann Clerk" },
    ]);
    // The id is right apart from its case, while type and name are false. The stored assignee must
    // come from the records and not from the request.
    const assignee = { userId: ann.id.toUpperCase(), userType: "agent", userName: "The boss" };
    const { task, path } = await create(owner, { assignee });
    expect(task.assignee).toEqual({ userId: ann.id, userType: "team", userName: "Ann Clerk" });
    // One is a removed member of the bureau, the other a user from outside it.
    for (const userId of [ben.id, (await makeUser()).id]) {
      const { body } = await owner.call("PATCH", path, { assignee: { userId } });
      expect(body.code).toBe("ASSIGNEE_INVALID");
    }
  });

  test("each new assignment to somebody else is one inbox item", async () => {
    const { path } = await create(owner, { assignee: ref(ann) });
    // Ann has the task from its creation, so the first round raises nothing, and neither does the
    // second, where the owner takes it herself. Then Ann gets it back, and Ben gets it last: two
    // items for Ann and one for Ben. The random description makes each request a real change.
    for (const person of [ann, owner, ann, ben]) {
      await owner.call("PATCH", path, {
        assignee: ref(person),
        description: String(Math.random()),
      });
    }
    // Ben's item is waited for first, since it belongs to the last assignment.
    await expect.poll(() => inboxOf(ben, "taskAssigned"), WAIT).toHaveLength(1);
    await expect.poll(() => inboxOf(ann, "taskAssigned"), WAIT).toHaveLength(2);
    expect(await inboxOf(owner, "taskAssigned")).toEqual([]);
    expect(await inboxOf(ben, "taskAssigned")).toMatchObject([
      { link: "/tasks", params: { title: "Send P60s", author: "Olive Owner" } },
    ]);
  });
});

describe("status", () => {
  const move = async (path: string, status: string, cancelReason?: string) =>
    (await owner.call("PATCH", `${path}/status`, { status, cancelReason })).body.data as TaskView;

  test.each([
    [
      ["inProgress", "done"],
      ["startedAt", "completedAt"],
    ],
    [
      ["done", "inProgress"],
      ["startedAt", "completedAt"],
    ],
    [
      ["inProgress", "canceled"],
      ["startedAt", "canceledAt", "cancelReason"],
    ],
    [["canceled", "done"], ["completedAt"]],
    [["inProgress", "done", "canceled", "todo"], []],
  ])("after the moves %j a task has %j", async (moves, set) => {
    const { path } = await create(owner);
    let task: TaskView | undefined;
    // The reason goes along with every move, which shows that only a cancellation stores it.
    for (const status of moves) task = await move(path, status, " Not needed ");
    const fields = ["startedAt", "completedAt", "canceledAt", "cancelReason"] as const;
    expect(fields.filter((field) => task?.[field])).toEqual(set);
  });

  test("a move to the same column writes nothing; cancelling again replaces the reason", async () => {
    const { id, path, task } = await create(owner);
    // The whole task is compared, so a changed `updatedAt` would show as well.
    expect(await move(path, "todo")).toEqual(task);
    expect((await owner.call("PATCH", `${path}/status`, { status: "open" })).status).toBe(400);
    await owner.call("PATCH", `${path}/cancel`, { reason: " " });
    await owner.call("PATCH", `${path}/cancel`, { reason: " Duplicate " });
    // Without the creation row just the two cancellations remain: neither the move to the same
    // column nor the invalid status has left one. The blank reason became "Cancelled".
    expect((await auditRowsOf(id)).slice(1)).toMatchObject([
      { action: "task.canceled", reason: "Cancelled", meta: { previousStatus: "todo" } },
      { action: "task.canceled", reason: "Duplicate", meta: { previousStatus: "canceled" } },
    ]);
  });

  test("a move that loses a race starts again from the other person's move", async () => {
    const { id, path } = await create(owner);
    const startedAt = new Date("2026-01-05T09:00:00Z");
    beforeNext(Tasks, "findOneAndUpdate", () =>
      Tasks.updateOne({ _id: id }, { status: "done", startedAt }),
    );
    // The start date of the other person is kept, which proves that the second attempt worked from
    // the fresh task.
    expect((await move(path, "inProgress")).startedAt).toBe(startedAt.toISOString());
    expect((await auditRowsOf(id))[1]?.meta).toMatchObject({ previousStatus: "done" });
  });
});

describe("comments", () => {
  const comment = (person: Person, path: string, text: string, mentions?: unknown) =>
    person.call("POST", `${path}/comments`, { text, mentions });

  test("a mention notifies once, and only somebody who sees the task, whatever type is claimed", async () => {
    const { path } = await create(owner, about(ann));
    // Ann is named twice, the owner is the writer, Ben can't see the task whatever type he is
    // given, and the empty entry names nobody.
    const mentions = [ref(ann), ref(ann), ref(owner), { ...ref(ben), userType: "agent" }, {}];
    const { status, body } = await comment(owner, path, ` ${"x".repeat(200)}`, mentions);
    expect(status).toBe(201);
    const [stored] = (body.data as TaskView).comments;
    // The comment itself keeps the repeated mention; only the notices are reduced to one per
    // person.
    expect(stored?.mentions.map(({ userId }) => userId)).toEqual([
      ann.id,
      ann.id,
      owner.id,
      ben.id,
    ]);
    expect(stored).toMatchObject({ authorName: "Olive Owner", createdAt: expect.any(String) });
    expect(stored).not.toHaveProperty("authorEmail");
    // Exactly one item, with the text trimmed first and then cut to 140 characters.
    expect(await inboxOf(ann, "taskMention")).toMatchObject([
      { params: { text: "x".repeat(140) } },
    ]);
    expect(await inboxOf(owner, "taskMention")).toEqual([]);
    expect(await inboxOf(ben, "taskMention")).toEqual([]);

    const stranger = [{ userId: (await makeUser()).id }];
    // One unknown person refuses the whole comment, so the task still has just the first.
    expect((await comment(owner, path, "Hello", stranger)).body.code).toBe("ASSIGNEE_INVALID");
    expect((await owner.call("GET", path)).body.data.comments).toHaveLength(1);
  });

  test("a task takes 500 of them", async () => {
    const { id, path } = await create(ann);
    await comment(ann, path, "First");
    const [first] = (await Tasks.findById(id).orFail().lean()).comments;
    // Copies one real comment into the record 500 times, which saves as many requests. The next
    // one, the 501st, must be refused.
    const comments = Array.from({ length: 500 }, () => first);
    await Tasks.updateOne({ _id: id }, { $set: { comments } });
    expect((await comment(ann, path, "Last")).status).toBe(400);
  });

  test("a comment is deleted by its writer or the owner, and simultaneous changes lose nothing", async () => {
    const { path } = await create(ann);
    await comment(owner, path, "by the owner");
    // Ann's first comment arrives while her second is being saved. Both must be there afterwards,
    // in the order in which they were stored.
    beforeNext(Tasks, "findOneAndUpdate", () => comment(ann, path, "first by Ann"));
    const added = await comment(ann, path, "second by Ann");
    const [byOwner, first, second] = (added.body.data as TaskView).comments.map(
      ({ _id }) => `${path}/comments/${_id}`,
    ) as [string, string, string];

    // Having created the task doesn't let Ann delete what somebody else wrote on it.
    expect((await ann.call("DELETE", byOwner)).status).toBe(403);
    // A malformed comment id is answered like an unknown one.
    expect((await ann.call("DELETE", `${path}/comments/abc`)).status).toBe(404);
    // The owner removes one comment during Ann's removal of another. Neither deletion may bring
    // the other comment back.
    beforeNext(Tasks, "findOneAndUpdate", () => owner.call("DELETE", first));
    expect((await ann.call("DELETE", second)).body.data.comments).toMatchObject([
      { text: "by the owner" },
    ]);
  });
});
