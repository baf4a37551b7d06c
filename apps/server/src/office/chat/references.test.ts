/*
 * Checks what different people learn from one message that refers to a company and its employee.
 * Before each test a new bureau is made and Ann sends that message to the team conversation. The
 * tests then change records directly in the database and read the message again through the API,
 * so a changed answer comes from resolving at read time and not from the message. The later tests
 * cover transfers, sending and the picker with the same people and records.
 */
import type { ChatRef, NamedRef } from "@quorvex/contracts/chat";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { type Bureau, makeBureau, type Person } from "../../../test/bureau.ts";
import { say, teamChatOf, trySend } from "../../../test/chat.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../test/people.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";

let api: TestApi;
/**
 * The empty object only lets the destructuring declare and type the three people; beforeEach
 * assigns them, so they can't be used while the tests are being declared.
 */
let { owner, ann, ben } = {} as Bureau;
let team: string;
/** Ann's company, and an employee of it. */
let refs: [ChatRef, ChatRef];
let messageId: string;
beforeAll(async () => {
  api = await startTestApi();
});
beforeEach(async () => {
  ({ owner, ann, ben } = await makeBureau(api));
  await ann.company.updateOne({ companyName: "Acme Ltd" });
  const employee = await makeEmployee(ann.company, { firstName: "Eve", lastName: "Ray" });
  refs = [
    { kind: "company", id: ann.company.id },
    { kind: "employee", id: employee.id },
  ];
  team = await teamChatOf(ann);
  // The text is empty on purpose: references alone make a valid message.
  messageId = (await say(ann, team, "", { refs })).id;
});
afterAll(() => api.stop());

/**
 * An employee's `sub` is the employer's name; a company has none.
 */
const NAMED = [{ label: "Acme Ltd" }, { label: "Eve Ray", sub: "Acme Ltd" }];
const LOCKED = { locked: true };
const MISSING = { missing: true };

/**
 * Kind and id are dropped because they come back in each outcome; what is left is just what the
 * viewer learns.
 */
async function seenBy(person: Person): Promise<object[]> {
  const { body } = await person.call("GET", `/chat/messages/${messageId}`);
  return (body.data.message.refs as ChatRef[]).map(({ kind: _kind, id: _id, ...shown }) => shown);
}

/**
 * These return functions because the table below is built before beforeEach has filled `refs`. The
 * ids are read only when a row's change runs.
 */
const company = (fields: object) => () => Companies.updateOne({ _id: refs[0].id }, fields);
const employee = (fields: object) => () => Employees.updateOne({ _id: refs[1].id }, fields);

// Each row gives the change, then the outcome for the owner and Ann, then the one for Ben, as
// [company, employee]. Ben's stays locked while the records exist, so a removal doesn't show.
// Without the company's record nobody's access to the employee can be judged, so that reference is
// locked for all three. Without the employee's record there is no employer to judge by, so it is
// missing even for Ben.
test.each([
  ["nothing changed", company({}), NAMED, [LOCKED, LOCKED]],
  [
    "the company is deactivated",
    company({ status: "inactive", disabledAt: new Date() }),
    NAMED,
    [LOCKED, LOCKED],
  ],
  ["the company is removed", company({ status: "inactive" }), [MISSING, MISSING], [LOCKED, LOCKED]],
  [
    "the employee is removed",
    employee({ deletedAt: new Date() }),
    [NAMED[0], MISSING],
    [LOCKED, LOCKED],
  ],
  [
    "the company's record is gone",
    () => Companies.deleteOne({ _id: refs[0].id }),
    [MISSING, LOCKED],
    [MISSING, LOCKED],
  ],
  [
    "the employee's record is gone",
    () => Employees.deleteOne({ _id: refs[1].id }),
    [NAMED[0], MISSING],
    [LOCKED, MISSING],
  ],
])("when %s", async (_what, change, withAccess, withoutAccess) => {
  await change();
  expect(await seenBy(owner)).toEqual(withAccess);
  expect(await seenBy(ann)).toEqual(withAccess);
  expect(await seenBy(ben)).toEqual(withoutAccess);
});

test("only the former owner learns that a company moved, and only of a completed transfer", async () => {
  const toAgentId = (await makeUser())._id;
  // The new agent and the cleared team take the company away from both the owner and Ann, so both
  // references become locked for them.
  await ann.company.updateOne({ agentId: toAgentId, teamID: null });
  const transfer = await CompanyTransfers.create({
    ref: "TR-2026-000001",
    companyId: ann.company._id,
    fromAgentId: owner.id,
    toAgentId,
    flow: "from_agent",
    status: "completing",
  });
  // The transfer is still "completing", so the owner sees a plain lock.
  expect(await seenBy(owner)).toEqual([LOCKED, LOCKED]);
  await transfer.updateOne({ status: "completed", open: false });
  const moved = { ...LOCKED, moved: true };
  // The employee is marked as moved too, because it is looked up by its employer's id.
  expect(await seenBy(owner)).toEqual([moved, moved]);
  // Ann lost the same company but isn't the owner, so she gets no hint of the transfer.
  expect(await seenBy(ann)).toEqual([LOCKED, LOCKED]);
});

test("nobody sends a reference that they may not see", async () => {
  // The last reference carries a person's id as a company id, so it resolves as missing and not as
  // locked. Sending gives the same code for both, which keeps the two cases apart from nobody's
  // view but the server's.
  for (const ref of [...refs, { kind: "company", id: ben.id }]) {
    expect((await trySend(ben, team, { refs: [ref] })).body.code).toBe("CHAT_REF_FORBIDDEN");
  }
});

test("the picker offers only what the person sees and what isn't removed", async () => {
  const labels = async (person: Person, query: string) => {
    const { body } = await person.call("GET", `/chat/ref-options?${query}`);
    return (body.data.options as NamedRef[]).map(({ label, sub }) =>
      sub ? `${label}, ${sub}` : label,
    );
  };
  // Both companies are inactive; only `disabledAt` separates the dormant one, which is offered,
  // from the removed one, which isn't.
  const closed = { agentId: owner.company.agentId, status: "inactive" } as const;
  await makeCompany({ ...closed, companyName: "Acme Dormant", disabledAt: new Date() });
  await makeEmployee(await makeCompany({ ...closed, companyName: "Acme Removed" }), {
    lastName: "Ray",
  });
  // This employee is removed although the company is visible, so the search for "RAY" must leave
  // it out by its own record.
  await makeEmployee(ann.company, { lastName: "Ray", deletedAt: new Date() });

  // The encoded leading space is trimmed and case is ignored; the result is in name order.
  expect(await labels(owner, "kind=company&q=%20acme")).toEqual(["Acme Dormant", "Acme Ltd"]);
  expect(await labels(ann, "kind=company")).toEqual(["Acme Ltd"]);
  expect(await labels(owner, "kind=employee&q=RAY")).toEqual(["Eve Ray, Acme Ltd"]);
  // The dot must match literally. Taken as a pattern it would match Eve Ray.
  expect(await labels(owner, "kind=employee&q=.")).toEqual([]);
  expect(await labels(ben, "kind=employee")).toEqual([]);
  expect((await ann.call("GET", "/chat/ref-options?kind=task")).body.code).toBe("CHAT_BAD_QUERY");
});
