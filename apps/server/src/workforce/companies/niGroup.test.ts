/*
 * Tests the linking rules through the HTTP API, with a database behind it. Each test starts with a
 * newly signed-in agent, whose own company is a, and three more companies on the same account.
 * Most changes go through link and are read back with linkedWith, so the tests see what a client
 * sees. Where the view can't tell the stored state, as with a dissolved group, they read the
 * company record itself.
 */
import mongoose, { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeCompany, type SignedInOwner, signedIn } from "../../../test/people.ts";
import { MAX_GROUP } from "./niGroup.ts";

let api: TestApi;
let agent: SignedInOwner;
let a: CompanyRecord;
let b: CompanyRecord;
let c: CompanyRecord;
let d: CompanyRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  agent = await signedIn("agent");
  a = agent.company;
  [b, c, d] = [await another("B"), await another("C"), await another("D")];
});

const another = (companyName: string) => makeCompany({ agentId: agent.user._id, companyName });
const path = ({ id }: CompanyRecord) => `/companies/${id}/ni-association`;

/**
 * Takes anything with an id, so a test can also send a malformed one. The owner's token is used
 * unless another is given.
 */
function link(company: CompanyRecord, others: readonly { id: string }[], token = agent.token) {
  const companyIds = others.map(({ id }) => id);
  return api.call("PUT", path(company), { token, body: { companyIds } });
}

/** The companies in association with one, by name. */
async function linkedWith(company: CompanyRecord): Promise<string[]> {
  const { body } = await api.call("GET", path(company), { token: agent.token });
  // Sorted here because viewOf doesn't sort the linked companies.
  return body.data.linked.map((one: { companyName: string }) => one.companyName).toSorted();
}

test("companies are linked with each other; the owner sees which others there are", async () => {
  // The repeated B and the company's own id are dropped, which leaves one linked company.
  const { body } = await link(a, [b, b, a]);
  expect(body.data).toMatchObject({
    linked: [{ _id: b.id, companyName: "B" }],
    linkedCount: 1,
    candidates: [{ companyName: "C" }, { companyName: "D" }],
    canEdit: true,
  });
  expect(await linkedWith(b)).toEqual([a.companyName]);
  const row = await Logs.findOne({ companyId: a._id }).lean();
  expect(row).toMatchObject({ before: { linked: [] }, after: { linked: [b._id] } });
});

test("removing one company keeps the rest of its group linked", async () => {
  await link(a, [b, c, d]);
  await link(a, [b]);
  expect(await linkedWith(a)).toEqual(["B"]);
  // Two companies, C and D, were left out, so they keep the old group id while A and B get a new
  // one.
  expect(await linkedWith(c)).toEqual(["D"]);
  // Only C remains, and a group of one is dissolved.
  await link(d, []);
  expect((await Companies.findById(c._id).lean())?.niAssociation).toBeUndefined();
  await link(a, [b, c]);
  // C is now the only one left out, so its link is unset although A and B stay linked.
  await link(a, [b]);
  expect((await Companies.findById(c._id).lean())?.niAssociation).toBeUndefined();
});

test("a company brings its group, except members transferred away and back since", async () => {
  await link(c, [d]);
  const group = [await another("E"), await another("F")] as const;
  await link(group[0], [group[1]]);
  // One second ahead, so that the transfer surely completes after the link made above.
  const move = { companyId: d._id, status: "reverted", completedAt: new Date(Date.now() + 1_000) };
  await mongoose.connection.collection("companytransfers").insertOne(move);
  expect(await linkedWith(c)).toEqual([]);
  expect(await linkedWith(d)).toEqual([]);
  // C comes without D, which has moved since, while E brings F from its group.
  await link(a, [c, group[0]]);
  expect(await linkedWith(a)).toEqual(["C", "E", "F"]);
});

test("a link made by another agent is ignored", async () => {
  await link(a, [b]);
  const groupId = (await Companies.findById(a._id).orFail()).niAssociation?.groupId;
  // Same account and same group id as A, so it is the foreign setBy that has to keep the company
  // out.
  const niAssociation = { groupId, setAt: new Date(), setBy: new Types.ObjectId() };
  await makeCompany({ agentId: agent.user._id, companyName: "Arrived", niAssociation });
  expect(await linkedWith(a)).toEqual(["B"]);
});

test("an invalid list is refused, and nothing changes", async () => {
  await link(a, [b]);
  const foreign = (await signedIn("agent")).company;
  const inactive = await makeCompany({ agentId: agent.user._id, status: "inactive" });
  const transferState = { id: new Types.ObjectId(), status: "requested" };
  const moving = await makeCompany({ agentId: agent.user._id, transferState });
  // Twenty copies of one valid id: the length is checked before duplicates are removed, and must
  // be below MAX_GROUP.
  const many = Array.from({ length: MAX_GROUP }, () => c);
  // C is valid in the first three lists, which shows that one bad company refuses the whole list.
  for (const list of [[c, foreign], [c, inactive], [c, moving], [{ id: "c" }], many]) {
    expect(await link(a, list)).toMatchObject({
      status: 400,
      body: { code: "NI_ASSOCIATION_INVALID" },
    });
  }
  // A bare string instead of an array, which link can't send.
  const body = { companyIds: c.id };
  expect((await api.call("PUT", path(a), { token: agent.token, body })).status).toBe(400);
  expect(await linkedWith(a)).toEqual(["B"]);
});

test("a group has its limit, also when two are joined", async () => {
  const groupOf = async (size: number) => {
    const [first = a, ...others] = await Promise.all(
      Array.from({ length: size }, () => another("Member")),
    );
    await link(first, others);
    return { first, others };
  };
  // The list has only 11 ids and passes the length check. With the company itself and the 9 others
  // of the second group it makes 21, one over the limit.
  const [one, other] = [await groupOf(11), await groupOf(10)];
  expect(await link(one.first, [...one.others, other.first])).toMatchObject({
    status: 400,
    body: { code: "NI_ASSOCIATION_TOO_MANY" },
  });
  expect(await linkedWith(one.first)).toHaveLength(10);
});

test("a team member sees only the count, and can't change anything", async () => {
  const member = await signedIn("team", { agentId: agent.user._id });
  // Linked with the owner's token, since the member couldn't do it.
  await link(member.company, [a]);
  const { body } = await api.call("GET", path(member.company), { token: member.token });
  expect(body.data).toEqual({ linked: [], linkedCount: 1, candidates: [], canEdit: false });
  // An empty list is valid when the owner sends it, so the refusal is due to the caller.
  expect(await link(member.company, [], member.token)).toMatchObject({
    status: 403,
    body: { code: "SETTINGS_NOT_ALLOWED" },
  });
});
