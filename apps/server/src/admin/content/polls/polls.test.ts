/*
 * Exercises the poll endpoints through a test admin API with a real database behind it, and the
 * key maker directly. One admin is shared by all the tests, and the polls are deleted before each
 * of them. Votes are inserted straight into their collection, because the admin API has no route
 * that casts one.
 */
import { Types } from "mongoose";
import { beforeAll, beforeEach, expect, test } from "vitest";
import {
  auditRowsOf,
  outcomeOf,
  startTestAdminApi,
  type TestAdmin,
} from "../../../../test/adminApi.ts";
import { DashboardPolls } from "../../../records/office/dashboardPolls.ts";
import { DashboardPollVotes } from "../../../records/office/dashboardPollVotes.ts";
import { keyFromLabel } from "./pollRules.ts";

let admin: TestAdmin;
beforeAll(async () => {
  const api = await startTestAdminApi();
  admin = await api.addAdmin("admin");
  // Vitest runs the returned function as the teardown.
  return () => api.stop();
});
// Leftover polls would change `closedOthers` and the lists that are compared as a whole. Old votes
// may stay, since they point to poll ids that are gone.
beforeEach(() => DashboardPolls.deleteMany());

const labelled = (...labels: string[]) => ({ options: labels.map((label) => ({ label })) });
const open = (fields: object = {}) =>
  admin.call("POST", "/polls", { question: "Which?", ...labelled("A", "B"), ...fields });
const list = async () => (await admin.call("GET", "/polls")).body.data;
/**
 * Each inner array is one voter's choice, under a fresh voter id.
 */
const addVotes = (pollId: string, ...votes: string[][]) =>
  DashboardPollVotes.insertMany(
    votes.map((optionKeys) => ({ pollId, voterId: new Types.ObjectId(), optionKeys })),
  );

test.each([
  [" Very good! ", "very-good"],
  ["Kararsızım", "kararsizim"],
  ["ÇOK İYİ", "cok-iyi"],
  ["?!", "opt3"],
  [`${"a".repeat(47)} b`, `${"a".repeat(47)}-`],
])("the label %j gives the key %s", (label, key) => {
  // The index is fixed at 2, which is why a label without usable characters gives "opt3".
  expect(keyFromLabel(label, 2)).toBe(key);
});

test.each([
  [labelled("A"), "VALIDATION_ERROR", "Options: between 2 and 10"],
  [labelled(..."abcdefghijk".split("")), "VALIDATION_ERROR", "Options: between 2 and 10"],
  [labelled("A", " "), "VALIDATION_ERROR", "Option: 1–160 characters"],
  [
    { options: [{ label: "Yes" }, { label: "Other", key: " yes " }] },
    "DUPLICATE_OPTION",
    'Two options share the key "yes"',
  ],
  [{ expiresAt: "2020-01-01" }, "INVALID_EXPIRY", "End date: in the future"],
  [{ expiresAt: "2999-01-01" }, "INVALID_EXPIRY", "End date: within 365 days"],
])("refusal %#", async (fields, code, message) => {
  const { status, body } = await open(fields);
  expect([status, body.error.code]).toEqual([400, code]);
  // A validation error has its text in the first detail; the other refusals have it on the error
  // itself.
  expect(body.error.details?.[0].message ?? body.error.message).toBe(message);
});

test("each poll's results are its own, rounded plainly and out of its voters", async () => {
  // "Constructor" becomes the key "constructor", which a lookup in a plain object would find as an
  // inherited member. It has to count 0 votes.
  const single = (await open(labelled("A", "B", "C", "Constructor"))).body.data;
  const multi = (await open({ multi: "true" })).body.data;
  await addVotes(single._id, ["a"], ["b"], ["c"]);
  // Two voters, of whom both chose "a" and one chose "b", give 100% and 50%, so the percentages
  // may add up to more than 100. "withdrawn" matches no option and appears nowhere.
  await addVotes(multi._id, ["a", "b"], ["a", "withdrawn"]);
  const result = (count: number, percent: number) => ({ count, percent });
  // The newest poll comes first, so the multiple-choice one leads.
  expect(await list()).toMatchObject([
    { multi: true, totalVotes: 2, options: [result(2, 100), result(1, 50)] },
    { totalVotes: 3, options: [result(1, 33), result(1, 33), result(1, 33), result(0, 0)] },
  ]);
});

test("a new poll closes an ended one too, and closing twice leaves one audit row", async () => {
  expect((await open()).body.data.closedOthers).toBe(0);
  // Written directly, because the API refuses an end in the past. `active` stays true, so the
  // state is "ended" and not "closed", and the next poll still has one to close.
  await DashboardPolls.updateMany({}, { expiresAt: new Date(0) });
  expect(await list()).toMatchObject([{ state: "ended", totalVotes: 0 }]);
  const { _id, closedOthers } = (await open()).body.data;
  expect(closedOthers).toBe(1);
  expect(await list()).toMatchObject([{ state: "active" }, { state: "closed" }]);

  const close = (id = _id) => admin.call("POST", `/polls/${id}/close`);
  expect((await close()).body).toEqual((await close()).body);
  expect(await auditRowsOf(_id)).toMatchObject([
    { action: "create", entity: "DashboardPoll", after: { options: ["a", "b"], closedOthers: 1 } },
    { action: "cancel", before: { active: true }, after: { active: false } },
  ]);
  // A well-formed id that belongs to no poll passes validation and fails at the lookup.
  expect(outcomeOf(await close("a".repeat(24)))).toBe("404 NOT_FOUND");
});
