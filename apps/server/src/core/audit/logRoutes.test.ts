/*
 * Calls the audit log's routes over a test API and checks who may read which rows, in what order
 * and how much of them. Each test signs somebody in, inserts rows straight into the collection
 * with `log`, calls a route with that person's token and compares the answer, often through
 * `actionsIn`. One API and database serve the whole file, and the database is emptied after each
 * test, so a test has to create its own accounts and rows. Lists come newest first, so expected
 * actions stand in the reverse of the order given to `log`.
 */
import type { Types } from "mongoose";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeTeamMember, makeUser, signedIn } from "../../../test/people.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterEach(() => api.database.clear());
afterAll(() => api.stop());

/**
 * Serves for the rows put in and for those in an answer. In an answer `agentId` and `companyId`
 * can hold an object with names, or null, in place of the id.
 */
interface Row {
  action: string;
  agentId?: Types.ObjectId;
  teamId?: Types.ObjectId;
  companyId?: Types.ObjectId;
  category?: "Company" | "Employee";
  before?: object | null;
  after?: object | null;
  meta?: Record<string, unknown>;
}

/** Inserts the rows a minute apart, oldest first. */
async function log(...rows: Row[]): Promise<void> {
  // Months count from 0, so 9 is October: the first row is at 2026-10-01T00:00Z and the 21st at
  // 00:20. The date filter below relies on this.
  const start = Date.UTC(2026, 9, 1);
  // `...row` comes last, so a row's own `category` replaces "Company". The actor is the first id
  // present: a row with only a `companyId` has the company as its actor.
  await Logs.insertMany(
    rows.map((row, minute) => ({
      actorId: row.agentId ?? row.teamId ?? row.companyId,
      actorType: "agent" as const,
      category: "Company" as const,
      createdAt: new Date(start + minute * 60_000),
      ...row,
    })),
  );
}

const actionsIn = ({ body }: { body: { data: { logs: Row[] } } }) =>
  body.data.logs.map(({ action }) => action);

test("a page of an owner's rows, newest first, with the names behind the ids", async () => {
  const { token, user, company } = await signedIn("agent");
  const rows = Array.from({ length: 25 }, (_, row) => ({
    action: `a.n${row + 1}`,
    agentId: user._id,
  }));
  // The 26th row belongs to somebody else, so `totalLogs` must stay 25.
  await log(...rows, { action: "employer.other", agentId: (await makeUser())._id });
  const second = await api.call("GET", "/logs?page=2&limit=10", { token });
  // Page 1 holds a.n25 to a.n16, so page 2 runs from a.n15 down to a.n6: indexes 5 to 14,
  // reversed.
  expect(actionsIn(second)).toEqual(
    rows
      .slice(5, 15)
      .toReversed()
      .map(({ action }) => action),
  );
  expect(second.body.data.pagination).toEqual({
    currentPage: 2,
    totalPages: 3,
    totalLogs: 25,
    hasNext: true,
    hasPrev: true,
  });

  await log({
    action: "company.updated",
    category: "Employee",
    agentId: user._id,
    companyId: company._id,
  });
  // A page of -1 and a limit of 0 are neither refused nor answered with an empty list.
  const found = await api.call(
    "GET",
    "/logs?logType=Employee&logTitle=company.updated&page=-1&limit=0",
    { token },
  );
  expect(found.body.data.logs).toMatchObject([
    {
      agentId: { email: user.email, type: "agent" },
      companyId: { companyName: company.companyName },
    },
  ]);
  // a.n21 was logged at 00:20 and a.n22 at 00:21, so both bounds are inclusive.
  const until = await api.call(
    "GET",
    "/logs?startDate=2026-10-01T00:20:00Z&endDate=2026-10-01T00:21:00Z",
    { token },
  );
  expect(actionsIn(until)).toEqual(["a.n22", "a.n21"]);
  // A date that can't be read is refused; ignoring it would return rows outside the wanted period.
  expect((await api.call("GET", "/logs?startDate=soon", { token })).status).toBe(400);
});

test("a team member reads its own rows and those of its companies", async () => {
  const { token, user, owner, company } = await signedIn("team");
  await log(
    { action: "own.row", agentId: owner._id, teamId: user._id },
    { action: "company.row", agentId: owner._id, companyId: company._id },
    { action: "owner.row", agentId: owner._id },
  );
  // "company.row" has no `teamId`, so it is found through the company alone. "owner.row" names
  // neither the member nor a company and must stay hidden.
  expect(actionsIn(await api.call("GET", "/logs", { token }))).toEqual(["company.row", "own.row"]);
});

test("whoever takes a company over doesn't read the earlier owner's rows, who isn't told its name now", async () => {
  const { token, user, company } = await signedIn("agent");
  const member = await signedIn("team", { agentId: user._id });
  await company.set({ teamID: member.user._id }).save();
  const earlier = await signedIn("agent");
  // All three rows name the same company, so only `agentId` can tell them apart. A row without one
  // is still shown to the present owner.
  await log(
    { action: "earlier.owner", agentId: earlier.user._id, companyId: company._id },
    { action: "no.owner", companyId: company._id },
    { action: "present.owner", agentId: user._id, companyId: company._id },
  );
  const path = `/logs/company/${company.id}`;
  const answer = await api.call("GET", path, { token });
  expect(actionsIn(answer)).toEqual(["present.owner", "no.owner"]);
  const own = await api.call("GET", "/logs", { token: earlier.token });
  // The earlier owner keeps the row, but its company is null instead of an object with the name.
  expect(own.body.data.logs).toMatchObject([{ action: "earlier.owner", companyId: null }]);
  // `toEqual` allows no further field of the company in the answer.
  expect(answer.body.data.company).toEqual({
    _id: company.id,
    companyName: company.companyName,
    companyType: "private_limited",
    status: "active",
  });
  // These rows have no `teamId`: the member sees them because the company was assigned to it
  // above.
  const ofMember = await api.call("GET", "/logs", { token: member.token });
  expect(actionsIn(ofMember)).toEqual(["present.owner", "no.owner"]);

  // The whole body is compared, so neither rows nor the company's name can come with the refusal.
  expect((await api.call("GET", path, { token: earlier.token })).body).toEqual({
    success: false,
    message: "Bu şirkete ait loglara erişim yetkiniz yok",
  });
  // A user's id is well formed but belongs to no company, hence 404; "nonsense" isn't an id at all
  // and gets a code of its own.
  expect((await api.call("GET", `/logs/company/${user.id}`, { token })).status).toBe(404);
  expect((await api.call("GET", "/logs/company/nonsense", { token })).body.code).toBe("INVALID_ID");
});

test("somebody who was removed and added again has one timeline", async () => {
  const { token, user } = await signedIn("agent");
  // The shared `employeeId` links the two team records. Any id would do here, so the owner's is
  // used.
  const employeeId = user._id;
  const before = await makeTeamMember({ agentId: user._id, employeeId, status: "removed" });
  const now = await signedIn("team", { agentId: user._id, employeeId });
  const colleague = await signedIn("team", { agentId: user._id });
  await log(
    { action: "before.removal", teamId: before._id },
    { action: "since.then", teamId: now.user._id },
    { action: "of.colleague", teamId: colleague.user._id },
  );
  // The path names the removed record, yet the answer includes the row of the present one.
  const path = `/logs/team/${before.id}`;
  expect(actionsIn(await api.call("GET", path, { token }))).toEqual([
    "since.then",
    "before.removal",
  ]);
  const own = await api.call("GET", `/logs/team/${now.user.id}?action=since.then`, {
    token: now.token,
  });
  expect(actionsIn(own)).toEqual(["since.then"]);
  // Having the same owner isn't enough: a colleague is refused just like another owner.
  expect((await api.call("GET", path, { token: colleague.token })).status).toBe(403);
  expect((await api.call("GET", path, { token: (await signedIn("agent")).token })).status).toBe(
    403,
  );
});

test("a list leaves out the details of a large change, and says so", async () => {
  const { token, user } = await signedIn("agent");
  const agentId = user._id;
  // About 40 kB, far below the 256 KB at which `areTooLarge` applies, so this tests a smaller
  // limit that belongs to the list.
  const letter = { text: "x".repeat(40_000) };
  const small = { name: "New" };
  await log(
    { action: "large.change", agentId, before: null, after: letter, meta: small },
    { action: "large.meta", agentId, after: small, meta: letter },
    { action: "small.change", agentId, after: small, meta: small },
  );
  const { data } = (await api.call("GET", "/logs", { token })).body;
  // Only the large part is emptied, `after` to null and `meta` to an empty object; the small part
  // of the same row stays.
  expect(data.logs).toMatchObject([
    { after: small, meta: small },
    { after: small, meta: {}, detailsOmitted: true },
    { after: null, meta: small, detailsOmitted: true },
  ]);
  // `toMatchObject` ignores additional fields, so the missing flag needs a check of its own.
  expect(data.logs[0]).not.toHaveProperty("detailsOmitted");
});

test("the figures count by category and action", async () => {
  const { token, user } = await signedIn("employer");
  const row = { action: "company.updated", agentId: user._id };
  await log(row, row, { action: "employee.updated", category: "Employee", agentId: user._id });
  const { data } = (await api.call("GET", "/logs/stats", { token })).body;
  // Both lists are compared in order, so the larger count must come first.
  expect(data).toMatchObject({
    totalLogs: 3,
    logsByType: [
      { _id: "Company", count: 2 },
      { _id: "Employee", count: 1 },
    ],
    logsByTitle: [
      { _id: "company.updated", count: 2 },
      { _id: "employee.updated", count: 1 },
    ],
  });
  expect(data.recentLogs).toHaveLength(3);
});
