/*
 * Exercises announcements through a running test API: refusals, the choice of target, the figures
 * in the list, and cancelling. One admin, signed in before the first test, makes the requests, and
 * `send` lays the fields under test over a valid announcement. The tests share one database, so
 * the list test empties the collections it counts before it builds its own people and
 * announcements. The limits of the end date are tested on `normalise` directly, where the clock
 * can be held still.
 */
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import { Types } from "mongoose";
import { beforeAll, expect, test } from "vitest";
import {
  auditRowsOf,
  outcomeOf,
  startTestAdminApi,
  type TestAdmin,
} from "../../../../test/adminApi.ts";
import { makeCompany, makeTeamMember, makeUser } from "../../../../test/people.ts";
import { countQueries } from "../../../../test/queryCount.ts";
import { AnnouncementReads } from "../../../records/office/announcementReads.ts";
import { Announcements } from "../../../records/office/announcements.ts";
import { Teams } from "../../../records/accounts/teams.ts";
import { Users } from "../../../records/accounts/users.ts";
import { normalise } from "./announcementRules.ts";

let admin: TestAdmin;
// Vitest runs the returned function after the last test, which stops the API.
beforeAll(async () => {
  const api = await startTestAdminApi();
  admin = await api.addAdmin("admin");
  return () => api.stop();
});

const VALID = { title: "Notice", level: "info", target: { kind: "all" } } as const;
/**
 * A field given as undefined replaces the valid one and then drops out of the JSON, which is how
 * the cases below test a missing field.
 */
const send = (fields: object) => admin.call("POST", "/announcements", { ...VALID, ...fields });
const list = async (query = "") => (await admin.call("GET", `/announcements${query}`)).body.data;
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);

// The two long links fail at different steps. The path of 501 characters breaks the length limit
// of the field itself. The address with 200 accented letters has only 220 characters as sent, but
// each of those letters takes six when percent-encoded, which makes 1220, so the link rule refuses
// it.
test.each([
  [{ title: "  " }, "VALIDATION_ERROR", "Title: 1–120 characters"],
  [{ level: undefined }, "VALIDATION_ERROR", "Level: info, important or urgent"],
  [{ target: undefined }, "VALIDATION_ERROR", "Target: all, agent or role"],
  [{ target: { kind: "agent" } }, "VALIDATION_ERROR", "Target: everyone, one account or one role"],
  [{ target: { kind: "role" } }, "VALIDATION_ERROR", "Target: everyone, one account or one role"],
  [{ link: `/${"a".repeat(500)}` }, "VALIDATION_ERROR", "Invalid value"],
  [{ link: "//example.com" }, "INVALID_LINK", "Link: an in-app path"],
  [{ link: `https://example.com/${"é".repeat(200)}` }, "INVALID_LINK", "Link: an in-app path"],
  [{ expiresAt: "2099-02-31" }, "VALIDATION_ERROR", "End date: ISO date"],
  [{ expiresAt: "2020-01-01" }, "INVALID_EXPIRY", "End date: in the future, within 90 days"],
])("refuses %j", async (fields, code, message) => {
  const { status, body } = await send(fields);
  expect([status, body.error.code]).toEqual([400, code]);
  // A failed field rule puts its message in the details, while the other refusals have only the
  // message of the error.
  expect(body.error.details?.[0].message ?? body.error.message).toContain(message);
});

test("an end date lies after now and at most 90 days ahead, to the millisecond", async () => {
  const now = new Date();
  // Both the date and the clock derive from the same `now`. Over HTTP the server would take its
  // own time, and a limit of one millisecond couldn't be hit.
  const accepts = (aheadMs: number) =>
    normalise({ ...VALID, expiresAt: new Date(now.getTime() + aheadMs) }, now).then(
      () => true,
      () => false,
    );
  const accepted = await Promise.all([0, 1, 90 * DAY_MS, 90 * DAY_MS + 1].map(accepts));
  expect(accepted).toEqual([false, true, true, false]);
});

test("only an owner who isn't inactive can be the target", async () => {
  const pending = await makeUser({ type: "employer", status: "pending" });
  const inactive = await makeUser({ status: "inactive" });
  const member = await makeTeamMember({ agentId: pending._id });
  // Each request also carries a role, a blank link and an empty end date. The accepted one shows
  // that the role is dropped for an account target and that both blanks are stored as null.
  const answers = await Promise.all(
    [pending, inactive, member].map(({ id }) =>
      send({ target: { kind: "agent", agentId: id, role: "team" }, link: " ", expiresAt: "" }),
    ),
  );
  expect(answers.map(outcomeOf)).toEqual(["201", "400 TARGET_NOT_FOUND", "400 TARGET_NOT_FOUND"]);
  expect(answers[0]?.body.data).toMatchObject({
    target: { kind: "agent", agentId: pending.id, role: null },
    link: null,
    expiresAt: null,
    createdBy: admin.id,
    // This API has no Redis.
    live: false,
  });
});

test("the list has each target's audience, read rate and state, in a fixed number of reads", async () => {
  // Accounts left by earlier tests would raise the audience sizes, and their announcements would
  // lengthen the list.
  await Promise.all([Announcements.deleteMany(), Users.deleteMany(), Teams.deleteMany()]);
  const [agent, employer, closed] = await Promise.all([
    makeUser(),
    makeUser({ type: "employer" }),
    makeUser({ status: "inactive" }),
  ]);
  // The target's name must come from the company marked as owner, so the list has to show the
  // second one and not the client.
  await makeCompany({ agentId: agent._id, companyName: "A client" });
  await makeCompany({ agentId: agent._id, companyName: "The bureau", owner: true });
  // Of these four only the active and the pending member count, so the agent's account has an
  // audience of three: the owner and two members.
  for (const status of ["active", "pending", "inactive", "removed"] as const) {
    await makeTeamMember({ agentId: agent._id, status });
  }
  const add = async (target: object, days: number, reads: number, fields = {}) => {
    const { _id } = await Announcements.create({
      ...VALID,
      target,
      createdAt: daysAgo(days),
      ...fields,
    });
    // Every read gets a new user id that belongs to nobody in the audience, so reads can outnumber
    // the people aimed at.
    const read = () => ({ announcementId: _id, userId: new Types.ObjectId() });
    await AnnouncementReads.insertMany(Array.from({ length: reads }, read));
  };
  await add({ kind: "all" }, 1, 1);
  // The number of queries for a single announcement is the yardstick for the full list further
  // down.
  const readsForOne = await countQueries(list);
  await add({ kind: "agent", agentId: agent._id }, 2, 3, { expiresAt: daysAgo(1) });
  await add({ kind: "agent", agentId: employer._id }, 3, 2, { cancelledAt: daysAgo(1) });
  await add({ kind: "agent", agentId: closed._id }, 4, 1);
  await add({ kind: "role", role: "team" }, 89, 1);
  await add({ kind: "role", role: "agent" }, 91, 0);

  // Newest first. Everyone is one agent, one employer and two members, so one read gives 1/4. The
  // employer's two reads against an audience of one are capped at 1, and the closed account's
  // audience of zero gives 0 instead of a division by zero. The last two lie on either side of the
  // 90-day window: 89 days old is still open, 91 days has ended without an end date.
  expect(await list()).toMatchObject([
    { audience: 4, read: 1, readRate: 0.25, state: "open", targetName: null },
    { audience: 3, read: 3, readRate: 1, state: "ended", targetName: "The bureau" },
    { audience: 1, read: 2, readRate: 1, state: "cancelled", targetName: null },
    { audience: 0, read: 1, readRate: 0, state: "open" },
    { audience: 2, readRate: 0.5, state: "open" },
    { audience: 1, readRate: 0, state: "ended" },
  ]);
  expect(await countQueries(list)).toEqual(readsForOne);
  // A negative limit is raised to one instead of being refused.
  expect(await list("?limit=-5")).toHaveLength(1);
});

test("two cancels at once answer the same record and leave one audit row", async () => {
  const { _id } = (await send({})).body.data;
  const cancel = (id = _id) => admin.call("POST", `/announcements/${id}/cancel`);
  // Only one of the two updates can still find the record uncancelled. The other changes nothing
  // and reads back the same time of cancelling.
  const [first, second] = await Promise.all([cancel(), cancel()]);
  expect(first.body).toEqual(second.body);
  expect(await auditRowsOf(_id)).toMatchObject([
    { action: "create", entity: "Announcement", after: { title: "Notice", live: false } },
    { action: "cancel", after: { cancelledAt: new Date(first.body.data.cancelledAt) } },
  ]);
  // The id is well formed, so it passes validation and fails only at the look-up, with 404 instead
  // of 400.
  expect(outcomeOf(await cancel("a".repeat(24)))).toBe("404 NOT_FOUND");
});
