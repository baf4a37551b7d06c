/*
 * Sends real requests to a running test API and checks both the answers and what they leave in the
 * database: the company, its employees, the audit rows and the notifications. A fixed current day
 * makes the date rules repeatable, and a newly signed-in agent for each test keeps rows and counts
 * apart. Most requests go through one helper that acts as this agent unless another caller is
 * given. Failures and races are staged by mocking a model method for a single call, so that the
 * request under test meets them midway.
 */
import mongoose, { type Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEps } from "../../../test/epss.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { type SignedInOwner, signedIn } from "../../../test/people.ts";

let api: TestApi;
let agent: SignedInOwner;
beforeAll(async () => {
  // The date tests below depend on this day: 30 October 2026 is accepted as today and 31 October
  // is refused as the future.
  api = await startTestApi({ QUORVEX_TODAY: "2026-10-30" });
});
afterAll(() => api.stop());
beforeEach(async () => {
  agent = await signedIn("agent");
});

/**
 * The token and the company are separate so that a test can pair one person's token with another's
 * company.
 */
interface Caller {
  token: string;
  company: { id: string };
}
/**
 * The path is relative to the company. The default caller is read at each call, so it is the agent
 * of the current test. Requests other than GET send an empty object if no body is given.
 */
const ask = (method: string, path: string, body?: unknown, who: Caller = agent) =>
  api.call(method, `/companies/${who.company.id}${path}`, {
    token: who.token,
    ...(method !== "GET" && { body: body ?? {} }),
  });
/**
 * Sorted by id to get the rows in the order in which they were written, which the tests rely on
 * when they pick a row by position.
 */
const rowsOf = (id: Types.ObjectId) => Logs.find({ companyId: id }).sort({ _id: 1 }).lean();

describe("removing a company", () => {
  test("removes its employees; those removed earlier keep their removal date and user", async () => {
    const { company, user } = agent;
    const joan = await makeEmployee(company);
    const earlier = { deletedAt: new Date("2026-01-02"), deletedBy: "somebody" };
    // Tom was removed before the company. He still counts towards the two affected employees, but
    // his own removal date and user must survive.
    const tom = await makeEmployee(company, { status: "inactive", ...earlier });
    const { status, body } = await ask("DELETE", "", { reason: "Moved away" });
    expect(status).toBe(200);
    expect(body.data).toMatchObject({
      companyId: company.id,
      status: "inactive",
      affectedEmployees: 2,
    });
    // The date in the answer must equal the one stored on Joan, so the company and its employees
    // share one moment of removal.
    const deletedAt = new Date(body.data.deletedAt);
    expect(await Employees.findById(joan._id).lean()).toMatchObject({
      status: "inactive",
      deletedAt,
      deletedBy: user.id,
    });
    expect(await Employees.findById(tom._id).lean()).toMatchObject(earlier);
    expect(await rowsOf(company._id)).toMatchObject([
      { action: "company.deleted", reason: "Moved away", meta: { affectedEmployees: 2 } },
    ]);
    // Removal is final for these endpoints: the company can't be removed twice, opened or
    // reactivated, although its status is "inactive" just like that of a deactivated one.
    expect((await ask("DELETE", "")).status).toBe(404);
    expect((await ask("GET", "")).status).toBe(404);
    expect((await ask("PUT", "/status", { status: "active" })).status).toBe(404);
  });

  test("is rolled back if removing the employees fails, and can be retried", async () => {
    const { company } = agent;
    await makeEmployee(company);
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    // Fails once, in the middle of the removal. The checks below then show that the change to the
    // company itself was undone too.
    const update = vi.spyOn(Employees, "updateMany").mockImplementationOnce(() => {
      throw new Error("away");
    });
    expect((await ask("DELETE", "")).status).toBe(500);
    update.mockRestore();
    log.mockRestore();
    const back = await Companies.findById(company._id).lean();
    expect(back).toMatchObject({ status: "active" });
    // The field must be absent, not merely null, so that the record is as it was before the
    // attempt.
    expect(back).not.toHaveProperty("deletedAt");
    expect((await ask("DELETE", "")).status).toBe(200);
  });

  test("is for the agent whose client it is", async () => {
    // These two are refused for the company they are signed in with, so access to a company isn't
    // enough to remove it. The stranger is an agent, but for a different company.
    const others = [await signedIn("employer"), await signedIn("team")];
    const stranger = { token: (await signedIn("agent")).token, company: agent.company };
    for (const other of [...others, stranger]) {
      expect(await ask("DELETE", "", {}, other)).toMatchObject({
        status: 403,
        body: { message: "Bu şirketi silme yetkiniz yok" },
      });
    }
  });
});

describe("deactivating a company", () => {
  test("it can only be opened and reactivated, and is listed separately", async () => {
    const { company, user, token } = agent;
    const { body } = await ask("PUT", "/status", { status: "inactive" });
    expect(body.data).toMatchObject({ _id: company.id, status: "inactive", disabledBy: user.id });
    // Editing, removing and setting the cessation day need an active company, so each answers 404
    // until it is reactivated.
    expect((await ask("PUT", "", { companyCity: "Leeds" })).status).toBe(404);
    expect((await ask("DELETE", "")).status).toBe(404);
    expect((await ask("PUT", "/scheme-ceased", { date: "2026-10-15" })).status).toBe(404);
    const read = async (path: string) => (await api.call("GET", path, { token })).body.data;
    expect(await read(`/companies/${company.id}`)).toMatchObject({ status: "inactive" });
    // Without a status the list shows active companies, so this one is missing here and appears
    // only when inactive ones are asked for.
    expect(await read("/companies")).toEqual([]);
    expect(await read("/companies?status=inactive")).toHaveLength(1);

    const back = await ask("PUT", "/status", { status: "active" });
    // Both fields go back to null. A leftover disabledAt would matter, because that field tells a
    // deactivated company from a removed one.
    expect(back.body.data).toMatchObject({ status: "active", disabledAt: null, disabledBy: null });
  });

  test("concurrent requests apply once; the owner is notified of a member's change", async () => {
    const member = await signedIn("team");
    const { company, owner, user } = member;
    // All three requests succeed with the same status, but only the one that makes the change may
    // write an audit row and a notification.
    const answers = await Promise.all(
      [1, 2, 3].map(() => ask("PUT", "/status", { status: "inactive" }, member)),
    );
    expect(answers.map(({ status, body }) => [status, body.data.status])).toEqual(
      Array.from({ length: 3 }, () => [200, "inactive"]),
    );
    expect(await rowsOf(company._id)).toHaveLength(1);
    expect(await Notifications.find({ agentId: owner._id }).lean()).toMatchObject([
      {
        audience: "user",
        recipientId: owner._id,
        recipientType: "agent",
        code: "company_disabled_by_team",
        params: { companyName: company.companyName, memberEmail: user.email },
        link: `/company-details/${company.id}`,
      },
    ]);
    // Sent by the agent, who owns the account: a change of one's own gives no notification.
    await ask("PUT", "/status", { status: "inactive" });
    expect(await Notifications.countDocuments({ agentId: agent.user._id })).toBe(0);
  });

  test("every refusal has its code", async () => {
    expect(await ask("PUT", "/status", { status: "pending" })).toMatchObject({
      status: 400,
      body: { code: "INVALID_STATUS" },
    });
    const stranger = { token: (await signedIn("employer")).token, company: agent.company };
    expect(await ask("PUT", "/status", { status: "inactive" }, stranger)).toMatchObject({
      status: 403,
      body: { code: "COMPANY_FORBIDDEN" },
    });
    // A user's id is well formed but belongs to no company, so this reaches the lookup and tests a
    // missing company, not a malformed id.
    const nothing = { token: agent.token, company: { id: agent.user.id } };
    expect(await ask("PUT", "/status", { status: "inactive" }, nothing)).toMatchObject({
      status: 404,
      body: { code: "COMPANY_NOT_FOUND" },
    });
  });
});

describe("the day on which the PAYE scheme ceased", () => {
  const cease = (body: object) => ask("PUT", "/scheme-ceased", body);

  test("can be set, changed and cleared", async () => {
    const { company } = agent;
    // The current day is the latest one allowed. A reason that isn't sent comes back as null.
    expect((await cease({ date: "2026-10-30" })).body.data).toEqual({
      _id: company.id,
      schemeCeased: { status: true, date: "2026-10-30", reason: null },
    });
    await cease({ date: "2026-10-15", reason: "merger" });
    const { schemeCeased } = await Companies.findById(company._id).orFail().lean();
    // Stored as a date at midnight UTC, but answered as a plain day, as the next check shows.
    expect(schemeCeased).toEqual({ status: true, date: new Date("2026-10-15"), reason: "merger" });
    expect((await ask("GET", "")).body.data.schemeCeased.date).toBe("2026-10-15");
    expect((await ask("DELETE", "/scheme-ceased")).body.data.schemeCeased).toEqual({
      status: false,
      date: null,
      reason: null,
    });
    const rows = await rowsOf(company._id);
    expect(rows.map(({ action }) => action)).toEqual([
      "company.scheme-ceased.updated",
      "company.scheme-ceased.updated",
      "company.scheme-ceased.reset",
    ]);
    // The second change must record the values it replaced, with the days as text in the audit row
    // too.
    expect(rows[1]).toMatchObject({
      before: { schemeCeased: { date: "2026-10-30", reason: null } },
      after: { schemeCeased: { date: "2026-10-15", reason: "merger" } },
    });
  });

  // Each row breaks one rule. 31 October is one day after the fixed today, and 5 April 2025 is the
  // last day of the 2024-25 tax year. "15/10/2026" is a real day in the wrong format.
  test.each([
    [{}, "SCHEME_CEASED_DATE_REQUIRED", "date"],
    [{ date: "15/10/2026" }, "SCHEME_CEASED_DATE_INVALID", "date"],
    [{ date: "2026-10-31" }, "SCHEME_CEASED_DATE_FUTURE", "date"],
    [{ date: "2025-04-05" }, "SCHEME_CEASED_DATE_YEAR", "date"],
    [{ date: "2026-10-15", reason: "sold" }, "SCHEME_CEASED_REASON_INVALID", "reason"],
  ])("%j is refused with %s", async (body, code, field) => {
    expect(await cease(body)).toMatchObject({ status: 400, body: { success: false, code, field } });
  });

  test("can't change once an FPS or EPS has reported it", async () => {
    const locked = { status: 409, body: { code: "SCHEME_CEASED_ALREADY_SENT" } };
    const fpsJSON = { finalSubmission: { becauseSchemeCeased: "yes" } } as never;
    const run = { payDate: "2026-10-30", payrolls: [], fpsJSON };
    // A rejected FPS has reported nothing, so the day can still change. Once the same run is
    // pending, both changing and clearing are refused.
    const { run: fps } = await makePayRun(agent.company, { ...run, submissionStatus: "rejected" });
    expect((await cease({ date: "2026-10-15" })).status).toBe(200);
    fps.submissionStatus = "pending";
    await fps.save();
    expect(await cease({ date: "2026-10-16" })).toMatchObject(locked);
    expect(await ask("DELETE", "/scheme-ceased")).toMatchObject(locked);

    const other = await signedIn("agent");
    // Inserted directly into the collection. It reports the end without a dateCeased, and the lock
    // holds although this company has no day recorded.
    await mongoose.connection.collection("epssubmissions").insertOne({
      company: other.company._id,
      submissionStatus: "accepted",
      content: { final: { forYear: false, schemeCeased: true } },
    });
    expect(await ask("DELETE", "/scheme-ceased", {}, other)).toMatchObject(locked);
  });

  test("can be recorded after an EPS has reported it, and a typing error can be corrected", async () => {
    const reported = async () => (await ask("GET", "")).body.data.isEndReported;
    const final = { forYear: false, schemeCeased: true, dateCeased: "2026-10-15" };
    await makeEps(agent.company, { content: { final } });
    // The EPS alone isn't enough: the company has no cessation day yet, so there is nothing to
    // look up.
    expect(await reported()).toBe(false);
    // 5 October differs from the reported 15 October, so it can still be corrected. Once the
    // recorded day equals the reported one, it is locked and going back to the 5th answers 409.
    expect((await cease({ date: "2026-10-05" })).status).toBe(200);
    expect((await cease({ date: "2026-10-15" })).status).toBe(200);
    expect(await reported()).toBe(true);
    expect((await cease({ date: "2026-10-05" })).status).toBe(409);
  });

  test("can be withdrawn again once people are paid in a later month", async () => {
    const final = { forYear: false, schemeCeased: true, dateCeased: "2026-07-15" };
    await makeEps(agent.company, { content: { final } });
    await cease({ date: "2026-07-15" });
    const payrolls = [{ employee: await makeEmployee(agent.company), salary: 500 }];
    // Pay on 31 July is in the same month as the cessation on 15 July and doesn't unlock it. Pay
    // on 28 October shows that the scheme carried on, so the day can be cleared.
    await makePayRun(agent.company, { payDate: "2026-07-31", payrolls });
    expect((await ask("DELETE", "/scheme-ceased")).status).toBe(409);
    await makePayRun(agent.company, { payDate: "2026-10-28", payrolls });
    expect((await ask("DELETE", "/scheme-ceased")).status).toBe(200);
  });
});

test("a company that is removed concurrently is not changed", async () => {
  const { company } = agent;
  // The request calls this after loading the company and before saving it, so the update here
  // lands between the two. The save then matches no active company, and neither the cessation day
  // nor an audit row may remain.
  const read = vi.spyOn(PayrollBatches, "exists").mockImplementationOnce((async () => {
    await Companies.updateOne({ _id: company._id }, { status: "inactive" });
    return null;
  }) as never);
  expect(await ask("PUT", "/scheme-ceased", { date: "2026-10-15" })).toMatchObject({
    status: 404,
    body: { message: "Aktif şirket bulunamadı" },
  });
  read.mockRestore();
  expect((await Companies.findById(company._id).lean())?.schemeCeased).toBeUndefined();
  expect(await rowsOf(company._id)).toEqual([]);
});

test("the pension scheme's tax relief is the account owner's to set", async () => {
  const member = await signedIn("team");
  const read = async (who: Caller) =>
    (await ask("GET", "/pension-scheme", undefined, who)).body.data;
  expect(await read(agent)).toEqual({ reliefMethod: null, canEdit: true });
  // A team member may read the setting but not change it; canEdit tells the client so in advance.
  expect(await read(member)).toEqual({ reliefMethod: null, canEdit: false });
  const put = (reliefMethod: unknown, who: Caller = agent) =>
    ask("PUT", "/pension-scheme", { reliefMethod }, who);
  expect(await put("net_pay", member)).toMatchObject({
    status: 403,
    body: { code: "SETTINGS_NOT_ALLOWED" },
  });
  // The first value differs from the valid "net_pay" only by its hyphen. The last is dropped from
  // the JSON, so the body arrives without the field.
  for (const wrong of ["net-pay", "", undefined]) {
    expect((await put(wrong)).body.code).toBe("PENSION_RELIEF_METHOD_INVALID");
  }
  expect((await put("net_pay")).body.data).toEqual({ reliefMethod: "net_pay", canEdit: true });
  await put("relief_at_source");
  expect(await read(agent)).toEqual({ reliefMethod: "relief_at_source", canEdit: true });
  const { company, user } = agent;
  const stored = await Companies.findById(company._id).orFail().lean();
  expect(stored.pensionScheme?.setBy).toEqual(user._id);
  // The last row belongs to the second successful change, so its before value is the method set by
  // the first.
  expect((await rowsOf(company._id)).at(-1)).toMatchObject({
    action: "company.pension-scheme.updated",
    before: { reliefMethod: "net_pay" },
    after: { reliefMethod: "relief_at_source" },
  });
});
