import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { type Bureau, makeBureau, type Person } from "../../../test/bureau.ts";
import { failNext } from "../../../test/failPoint.ts";
import { type LiveApi, startLiveApi } from "../../../test/live.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { PASSWORD } from "../../../test/people.ts";
import { makeRequest } from "../../../test/phone.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { Tasks } from "../../records/office/tasks.ts";
import { ServiceRequests } from "../../records/phone/serviceRequests.ts";
import { passOnLeftWork } from "./leftWork.ts";

let api: LiveApi;
let { owner, ann, ben } = {} as Bureau;
beforeAll(async () => {
  api = await startLiveApi();
});
beforeEach(async () => {
  ({ owner, ann, ben } = await makeBureau(api));
});
afterAll(() => api.stop());

async function giveAnnWork() {
  const give = (title: string, fields: object = {}) =>
    owner.call("POST", "/tasks", { title, assignee: { userId: ann.id }, ...fields });
  await give("Ann's company", { template: "company", company: ann.company.id });
  await give("Ben's company", { template: "company", company: ben.company.id });
  await give("No company");
  await give("Done", { status: "done" });
  const open = await makeRequest(ann.company, { kind: "support" });
  const closed = await makeRequest(ann.company, { kind: "support", status: "resolved" });
  for (const { _id } of [open, closed])
    await owner.call("PATCH", `/requests/${String(_id)}`, { assignedTo: ann.id });
  return ServiceRequests.findById(open._id).orFail().lean();
}

const remove = (person: Person, body: object = {}) =>
  owner.call("DELETE", `/team/member/${person.id}`, body);

async function assignees() {
  const tasks = await Tasks.find({ agentId: owner.id }).lean();
  return Object.fromEntries(tasks.map(({ title, assignee }) => [title, assignee?.userName]));
}

test("a removed member's open work goes to whoever has its company, else to the owner", async () => {
  const request = await giveAnnWork();
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The companies have moved by then, and the owner tries again.
  await failNext(Tasks, "findAndModify", { errorCode: 8_000 });
  expect((await remove(ann, { transferTo: ben.id })).status).toBe(500);
  expect((await remove(ann, { transferTo: ben.id })).status).toBe(200);
  expect(await assignees()).toEqual({
    "Ann's company": "Ben Clerk",
    "Ben's company": "Ben Clerk",
    "No company": "Olive Owner",
    Done: "Ann Clerk",
  });
  const told = () => Notifications.find({ code: "taskAssigned", recipientId: ben.id }).lean();
  await expect.poll(async () => (await told()).length).toBe(2);

  expect((await owner.call("GET", "/requests/counts")).body.data).toMatchObject({ unassigned: 1 });
  const stored = await ServiceRequests.findById(request._id).orFail().lean();
  expect(stored).toMatchObject({ updatedAt: request.updatedAt });
  expect(await ServiceRequests.countDocuments({ assignedTo: ann.id })).toBe(1);
});

test("without a successor everything goes to the owner, also what earlier removals left", async () => {
  await giveAnnWork();
  expect((await remove(ann)).status).toBe(200);
  const expected = {
    "Ann's company": "Olive Owner",
    "Ben's company": "Ben Clerk",
    "No company": "Olive Owner",
    Done: "Ann Clerk",
  };
  expect(await assignees()).toEqual(expected);

  await Tasks.deleteMany({ agentId: owner.id });
  await Teams.updateOne({ _id: ann.id }, { status: "active" });
  await giveAnnWork();
  await Teams.updateOne({ _id: ann.id }, { status: "removed" });
  await passOnLeftWork();
  expect(await assignees()).toEqual(expected);
  expect(await ServiceRequests.countDocuments({ assignedTo: ann.id, status: "open" })).toBe(0);
});

test.each(["a colleague", "a new member"])(
  "companies that move to %s take the work about them along",
  async (to) => {
    const request = await giveAnnWork();
    const companyIds = [ann.company.id];
    const person = { role: "accountingManager", firstName: "Cara", lastName: "New" } as const;
    const employee = await makeEmployee(owner.company, person);
    const moved = await (to === "a colleague"
      ? owner.call("PUT", "/team/companies/move", {
          fromMemberId: ann.id,
          moves: [{ toMemberId: ben.id, companyIds }],
        })
      : owner.call("POST", "/team/member", {
          employeeId: employee.id,
          email: `cara-${ann.id}@office.test`,
          password: PASSWORD,
          companyIds,
        }));
    expect(moved.body).toMatchObject({ success: true });
    expect(await assignees()).toEqual({
      "Ann's company": to === "a colleague" ? "Ben Clerk" : "Cara New",
      "Ben's company": "Ann Clerk",
      "No company": "Ann Clerk",
      Done: "Ann Clerk",
    });
    const stored = await ServiceRequests.findById(request._id).orFail().lean();
    expect(stored.assignedTo).toBeUndefined();
  },
);
