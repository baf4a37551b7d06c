/*
 * Runs the owner's team endpoints over HTTP and then reads the database and the caught mails to
 * see what really changed. One API and one mail catcher serve the whole run, so tests keep apart
 * by opening an office each: a signed-in agent, its company and a colleague, Tom, who can be added
 * as a member. Requests go through `ask` and `add`, and refusals are usually followed by a check
 * that nothing was written. A few log queries search by action alone, which makes those tests
 * depend on the order in which they run.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { Types } from "mongoose";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { reserveInvitations } from "../../core/mail/invitationLimit.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { startTestMail, type TestMail } from "../../../test/mail.ts";
import {
  makeCompany,
  makeTeamMember,
  makeUser,
  PASSWORD,
  signedIn,
  type SignedInOwner,
} from "../../../test/people.ts";
import { makePayRun } from "../../../test/payRuns.ts";
import { countQueries } from "../../../test/queryCount.ts";
import { beforeNext } from "../../../test/races.ts";

let api: TestApi;
let mail: TestMail;
beforeAll(async () => {
  // The mail catcher starts first because the API is configured with its settings, and it stops
  // last.
  mail = await startTestMail();
  api = await startTestApi(mail.settings);
});
afterAll(async () => {
  await api.stop();
  await mail.stop();
});

/**
 * Numbers the colleagues across all tests. An address can belong to one account only, so two
 * offices with the same Tom would get a 409 in place of the result under test.
 */
let made = 0;
function makeColleague(
  companyId: Types.ObjectId,
  role: Employee["role"] = "accountingManager",
): Promise<EmployeeRecord> {
  made += 1;
  return Employees.create({
    companyId,
    role,
    firstName: "Tom",
    lastName: `Clerk ${made}`,
    email: `tom-${made}@office.test`,
    dateOfBirth: new Date("1990-01-01"),
  });
}

type Office = SignedInOwner & { tom: EmployeeRecord };
async function openOffice(): Promise<Office> {
  const owner = await signedIn("agent", { agentName: "Lee Payroll" });
  return { ...owner, tom: await makeColleague(owner.company._id) };
}

/**
 * `path` is relative to `/team/`. Without a body the key is left out altogether, which the GET
 * calls rely on.
 */
const ask = ({ token }: { token: string }, method: string, path: string, body?: object) =>
  api.call(method, `/team/${path}`, { token, ...(body && { body }) });
/**
 * A valid request by default. `changes` is spread last, so `{ password: undefined }` really
 * removes the default password and doesn't fall back to it.
 */
const add = (office: Office, changes: object = {}) =>
  ask(office, "POST", "member", {
    email: office.tom.email,
    password: PASSWORD,
    employeeId: office.tom.id,
    companyIds: [office.company.id],
    ...changes,
  });

async function signIn(email: string, password = PASSWORD) {
  return (await api.call("POST", "/auth/login", { body: { email, password } })).body;
}

describe("adding a member", () => {
  test("it signs in with a password that it has to change, and has its companies", async () => {
    const office = await openOffice();
    const { status, body } = await add(office);
    expect(status).toBe(201);
    expect(body.data).toMatchObject({
      email: office.tom.email,
      status: "active",
      employee: { firstName: "Tom" },
      companyCount: 1,
      companies: [{ _id: office.company.id }],
      payrollCount: 0,
    });
    const { user } = await signIn(office.tom.email ?? "");
    expect(user).toMatchObject({ type: "team", mustChangePassword: true });
    const week = 7 * 24 * 60 * 60_000;
    const member = await Teams.findById(user._id).orFail();
    // The expiry was set before this line reads the clock, so it lies slightly under a full week
    // from now. The minute of slack (60,000 of 604,800,000 ms) absorbs that delay.
    expect(member.tempPasswordExpiresAt?.getTime()).toBeGreaterThan(Date.now() + week - 60_000);

    const list = await ask(office, "GET", "list");
    expect(list.headers.get("cache-control")).toBe("no-store");
    expect(list.body.data).toMatchObject([{ _id: user._id, companyCount: 1 }]);
    // The list takes this date from the newest log row with the member's `teamId`. The row for the
    // assigned company, checked below, is enough to give a new member a date.
    expect(list.body.data[0].lastActivityAt).toEqual(expect.any(String));
    expect(await Logs.findOne({ teamId: member._id }).lean()).toMatchObject({
      action: "team.company.assigned",
      agentId: office.user._id,
      meta: { companyNames: [office.company.companyName], direction: "incoming" },
    });
  });

  test("nobody learns a generated password: the member gets a link to choose its own", async () => {
    const office = await openOffice();
    const answer = await add(office, { password: undefined, generatePassword: true });
    // Without its first letter the word matches both "password" and a camel-case key such as
    // "newPassword", so neither a value's key nor a hint in the message gets through.
    expect(JSON.stringify(answer.body)).not.toContain("assword");
    const email = office.tom.email ?? "";
    const { text, links } = await mail.next(email);
    expect(text).toContain("Lee Payroll has added you to its team in Quorvex.");
    expect(text).toContain("within 7 days");
    expect(text).not.toContain("ignore this email");
    // Anybody can ask for a link to the address. The first one works on, until a password is chosen.
    await api.call("POST", "/auth/password/forgot", { body: { email } });
    const newer = (await mail.next(email)).links[0] ?? "";
    const [link = ""] = links;
    // The token is what follows "#t=" in the link.
    const body = { token: link.split("#t=")[1], newPassword: PASSWORD };
    expect((await api.call("POST", "/auth/password/reset", { body })).status).toBe(200);
    const { user } = await signIn(office.tom.email ?? "");
    expect(user.mustChangePassword).toBe(false);
    // This link was never used itself. It has to fail because the reset through the first link
    // ended it too.
    const other = { token: newer.split("#t=")[1], newPassword: "another green sentence" };
    expect((await api.call("POST", "/auth/password/reset", { body: other })).status).toBe(400);

    // Only the mails are limited.
    const second = await openOffice();
    // Uses up the owner's allowance in one step, so that a single further invitation is refused.
    await reserveInvitations(second.user._id, 500);
    const refused = await add(second, { password: undefined, generatePassword: true });
    expect([refused.status, refused.body.code]).toEqual([429, "MAIL_DAILY_LIMIT"]);
    // Same employee and address as the refused request. The 201 shows that a given password needs
    // no invitation, and also that the refusal left no half-made member, which would have caused a
    // conflict.
    expect((await add(second)).status).toBe(201);
  });

  test("what is wrong is refused before anything is written", async () => {
    const office = await openOffice();
    const stranger = await signedIn("agent");
    const standard = await makeColleague(office.company._id, "standard");
    const elsewhere = await makeColleague(stranger.company._id);
    const { id } = office.company;
    const unknown = new Types.ObjectId().toHexString();
    // Each case changes one field of a request that is otherwise valid, so the refusal can only
    // come from that field. Company ids may also arrive as an object: in `{ a: id, b: … }` the
    // values are checked, and the stranger's company under `b` is enough to refuse the whole
    // request.
    const cases: [object, number, string][] = [
      [{ employeeId: undefined }, 400, "employeeId zorunludur"],
      [{ employeeId: unknown }, 404, "Çalışan bulunamadı"],
      [{ employeeId: "tom" }, 400, "Geçersiz kimlik"],
      [{ employeeId: standard.id }, 400, 'Sadece "Muhasebe Yöneticisi" rolündeki'],
      [{ employeeId: elsewhere.id }, 403, "Bu çalışan size ait bir şirkette kayıtlı değil"],
      [{ companyIds: [" "] }, 400, "En az bir şirket seçilmelidir"],
      [{ companyIds: [id, id] }, 404, "Bazı şirketler bulunamadı"],
      [
        { companyIds: { a: id, b: stranger.company.id } },
        403,
        `Bu şirkete erişim yetkiniz yok: ${stranger.company.id}`,
      ],
      [{ password: "Tom" }, 400, "Şifre en az 12"],
      [{ email: "" }, 400, "E-posta adresi"],
      [{ email: stranger.user.email }, 409, "Bu e-posta adresiyle"],
    ];
    for (const [changes, status, message] of cases) {
      const answer = await add(office, changes);
      expect(answer).toMatchObject({ status, body: { success: false } });
      expect(answer.body.message).toContain(message);
    }
    expect(await Teams.countDocuments({ agentId: office.user._id })).toBe(0);
    await add(office);
    // The address is new here, so the conflict comes from the employee, who may be a member only
    // once.
    expect((await add(office, { email: "other@office.test" })).body.code).toBe(
      "TEAM_EMPLOYEE_IS_MEMBER",
    );
  });

  test("the member is rolled back if its companies can't be assigned", async () => {
    const office = await openOffice();
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    // Throws inside the `try` of `addMember`, after the member has been created. That is the one
    // moment at which there is something to roll back. Only the first call fails.
    const update = vi.spyOn(Companies, "updateMany").mockImplementationOnce(() => {
      throw new Error("away");
    });
    expect((await add(office)).status).toBe(500);
    update.mockRestore();
    log.mockRestore();
    // Succeeds only if the first attempt's member is gone, since its address and employee would
    // otherwise be taken.
    expect((await add(office)).status).toBe(201);
  });
});

describe("moving companies", () => {
  async function openTeam() {
    const office = await openOffice();
    const agentId = office.user._id;
    const [from, to] = [await makeTeamMember({ agentId }), await makeTeamMember({ agentId })];
    // A function, so that each call makes a separate company. Both start with `from`; the office's
    // own company isn't assigned to either member.
    const company = () => makeCompany({ agentId, teamID: from._id });
    return { office, from, to, companies: [await company(), await company()] as const };
  }

  test("each company goes to its target, and appears in both members' timelines", async () => {
    const { office, from, to, companies } = await openTeam();
    const [stays, goes] = companies;
    const body = {
      fromMemberId: from.id,
      moves: [{ toMemberId: to.id, companyIds: [goes.id] }],
    };
    expect((await ask(office, "PUT", "companies/move", body)).status).toBe(200);
    expect((await Companies.findById(goes._id))?.teamID).toEqual(to._id);
    expect((await Companies.findById(stays._id))?.teamID).toEqual(from._id);
    // One move writes two log rows, one for each member, with the same companies and opposite
    // directions.
    for (const [member, direction] of [
      [from, "outgoing"],
      [to, "incoming"],
    ] as const) {
      const row = await Logs.findOne({ teamId: member._id }).lean();
      expect(row?.meta).toMatchObject({ direction, companyIds: [goes.id], source: "team-move" });
    }
    // Sent again, it would take the company from its new member.
    expect(await ask(office, "PUT", "companies/move", body)).toMatchObject({
      status: 409,
      body: { code: "TEAM_COMPANY_REASSIGNED" },
    });
  });

  test("a null source moves unassigned companies only, and an absent source is refused", async () => {
    const { office, from, to, companies } = await openTeam();
    const [free, held] = companies;
    // Removes the field rather than setting null. `moveBetween` then filters on `teamID: null`,
    // which in MongoDB matches a missing field as well.
    await Companies.updateOne({ _id: free._id }, { $unset: { teamID: 1 } });
    const move = async (source: object, companyId: string) => {
      const moves = [{ toMemberId: to.id, companyIds: [companyId] }];
      return (await ask(office, "PUT", "companies/move", { ...source, moves })).status;
    };
    // The three calls differ in what the source claims. `{}` doesn't say where the company is now,
    // null says that nobody has it, and that is false for `held`, which `from` still has.
    expect(await move({}, free.id)).toBe(400);
    expect(await move({ fromMemberId: null }, held.id)).toBe(409);
    expect(await move({ fromMemberId: null }, free.id)).toBe(200);
    expect((await Companies.findById(free._id))?.teamID).toEqual(to._id);
    expect((await Companies.findById(held._id))?.teamID).toEqual(from._id);
    // One row for three requests: the two refused ones logged nothing.
    expect(await Logs.countDocuments({ teamId: to._id })).toBe(1);
  });

  test("a company that is reassigned during the move stays with its new member", async () => {
    const { office, from, to, companies } = await openTeam();
    const [taken] = companies;
    const third = await makeTeamMember({ agentId: office.user._id });
    // Puts a competing assignment between the checks of the request and its write. `moveBetween`
    // repeats `teamID: from` in the filter of its update, so the update matches nothing once
    // `third` has the company. With a filter on the id alone it would overwrite the newer
    // assignment. The callback uses `updateMany`, which isn't the method being intercepted.
    beforeNext(Companies, "updateOne", () =>
      Companies.updateMany({ _id: taken._id }, { teamID: third._id }),
    );
    const moves = [{ toMemberId: to.id, companyIds: [taken.id] }];
    await ask(office, "PUT", "companies/move", { fromMemberId: from.id, moves });
    expect((await Companies.findById(taken._id))?.teamID).toEqual(third._id);
  });

  test("nothing moves unless all of it can", async () => {
    const { office, from, to, companies } = await openTeam();
    const stranger = await makeTeamMember({ agentId: (await makeUser())._id });
    // Wraps each id in an array, ready for use as `companyIds`.
    const [one, other] = companies.map(({ id }) => [id]);
    const good = { toMemberId: to.id, companyIds: one };
    // Several cases put a good move before the bad one, so a request that wrote its moves one by
    // one would be caught by the count below. Two equal moves name the same company twice and give
    // 409. With 501 of them the answer is 400, so the number of moves is checked before duplicates
    // are.
    const cases: [object[], number][] = [
      [[], 400],
      [[good, { toMemberId: from.id, companyIds: other }], 400],
      [[good, { toMemberId: stranger.id, companyIds: other }], 404],
      [[good, { toMemberId: to.id, companyIds: [] }], 400],
      [[good, good], 409],
      [Array.from({ length: 501 }, () => good), 400],
    ];
    for (const [moves, status] of cases) {
      const body = { fromMemberId: from.id, moves };
      expect((await ask(office, "PUT", "companies/move", body)).status).toBe(status);
    }
    expect(await Companies.countDocuments({ teamID: from._id })).toBe(2);
  });
});

describe("removing a member", () => {
  test("its companies are passed on, its sessions end and its address is free", async () => {
    const office = await openOffice();
    const target = await makeTeamMember({ agentId: office.user._id });
    // `add` assigns the office's company to the member, which is the one company counted in the
    // answer below.
    const member = (await add(office)).body.data;
    // This session has to exist before the removal, to show that an issued token stops working.
    const { token } = await signIn(office.tom.email ?? "");
    const body = { transferTo: target.id, reason: "Left the office" };
    const answer = await ask(office, "DELETE", `member/${member._id}`, body);
    expect(answer.body).toEqual({
      success: true,
      message: "Team üyesi kaldırıldı ve şirketler aktarıldı",
      data: { memberId: member._id, transferTo: target.id, affectedCompanyCount: 1 },
    });
    expect((await Companies.findById(office.company._id))?.teamID).toEqual(target._id);
    expect((await api.call("GET", "/auth/me", { token })).body.code).toBe("ACCOUNT_INACTIVE");

    const removed = await Teams.findById(member._id).lean();
    // The suffix is the time of removal in milliseconds, which has 13 digits. It makes the stored
    // address differ from the original, so the original can be used again.
    expect(removed?.email).toMatch(new RegExp(`^${office.tom.email}::removed::\\d{13}$`, "u"));
    expect(removed).toMatchObject({ removedReason: "transferred", removedBy: office.user._id });
    // `findMember` skips removed members, so a second removal finds nobody.
    expect((await ask(office, "DELETE", `member/${member._id}`)).status).toBe(404);

    // Searches by action alone. A test that removes a member with a transfer must therefore not
    // run before this one.
    const row = await Logs.findOne({ action: "team.removed-with-transfer" }).lean();
    expect(row).toMatchObject({
      reason: "Left the office",
      entity: { name: office.tom.email },
      before: { email: office.tom.email, status: "active" },
      meta: { transferToName: target.email, affectedCompanyNames: [office.company.companyName] },
    });
    // The earlier state is copied into the log, which outlives the account, so the password hash
    // must be left out.
    expect(row?.before).not.toHaveProperty("password");
    expect(await Logs.findOne({ teamId: target._id }).lean()).toMatchObject({
      meta: { source: "team-removal", fromName: office.tom.email, companyCount: 1 },
    });
    // The same employee and address can be added again: the removed record blocks neither.
    expect((await add(office)).status).toBe(201);
  });

  test("without a target the companies become unassigned", async () => {
    const office = await openOffice();
    const member = (await add(office)).body.data;
    const path = `member/${member._id}`;
    // A member can't inherit its own companies, and a list isn't a target. Both must be refused
    // before any company is released, or the real removal below would count 0 companies and not 1.
    for (const transferTo of [member._id, [member._id, member._id]]) {
      expect((await ask(office, "DELETE", path, { transferTo })).status).toBe(400);
    }
    expect((await ask(office, "DELETE", "member")).body.message).toBe("memberId zorunludur");
    expect((await ask(office, "DELETE", path)).body.data).toMatchObject({
      transferTo: null,
      affectedCompanyCount: 1,
    });
    const company = await Companies.findById(office.company._id).lean();
    // A lean read shows the document as stored. `releaseCompanies` unsets the field, so it must be
    // absent and not merely null.
    expect(company).not.toHaveProperty("teamID");
  });

  test("of two concurrent requests, one removes the member", async () => {
    const office = await openOffice();
    const member = (await add(office)).body.data;
    const remove = () => ask(office, "DELETE", `member/${member._id}`);
    // Both requests may find the member still active. The update in `markRemoved` decides, as its
    // filter requires a status other than "removed": it matches for one request, and the other
    // gets false.
    const answers = await Promise.all([remove(), remove()]);
    // Either request may win, so the statuses are sorted before they are compared.
    expect(answers.map(({ status }) => status).toSorted((a, b) => a - b)).toEqual([200, 404]);
    const rows = { action: "team.removed", "entity.id": member._id };
    expect(await Logs.countDocuments(rows)).toBe(1);
  });
});

test("an owner's new password for a member is temporary, and the member is told", async () => {
  const office = await openOffice();
  const member = (await add(office)).body.data;
  const email = office.tom.email ?? "";
  const change = (newPassword: unknown, as: { token: string } = office) =>
    ask(as, "PUT", "member/password", { memberId: member._id, newPassword });
  const { token } = await signIn(email);
  // The refusals come first and must leave the session and the password as they are. The last one
  // sends a usable password, so its 404 comes from asking as another owner.
  expect((await change(123)).body).toMatchObject({ code: "INVALID_INPUT" });
  expect((await change(email)).body).toMatchObject({ code: "PASSWORD_MATCHES_IDENTITY" });
  expect((await change(PASSWORD, await signedIn("agent"))).status).toBe(404);

  expect((await change("nine green envelopes")).status).toBe(200);
  // The token was issued before the change. A new password has to end sessions that were opened
  // with the old one.
  expect((await api.call("GET", "/auth/me", { token })).body.code).toBe("TOKEN_REVOKED");
  expect((await signIn(email, "nine green envelopes")).user.mustChangePassword).toBe(true);
  expect((await mail.next(email)).text).toContain("Lee Payroll set a new password for you");
  // Finds the row by action alone, so tests that change a member's password have to come after
  // this one.
  const row = await Logs.findOne({ action: "team.password.changed-by-agent" }).lean();
  expect(row?.meta).toMatchObject({ teamEmail: email, changedByAgentId: office.user.id });
});

test("an owner's new passwords send an address at most three mails an hour", async () => {
  const office = await openOffice();
  const member = (await add(office)).body.data;
  const email = office.tom.email ?? "";
  const passwords = ["one", "two", "three", "four", "five"].map(
    (word) => `${word} green envelopes`,
  );
  // All five changes must succeed. The limit holds back the mails, not the passwords, so the last
  // password is the one that signs in.
  for (const newPassword of passwords) {
    const body = { memberId: member._id, newPassword };
    expect((await ask(office, "PUT", "member/password", body)).status).toBe(200);
  }
  expect((await signIn(email, passwords.at(-1))).status).toBe("success");
  // Marks the end of the notices. If a fourth one had been sent, it would arrive before this mail
  // and take the fourth place in `subjects`. This also shows that the notices don't use up the
  // mails for a forgotten password.
  await api.call("POST", "/auth/password/forgot", { body: { email } });
  const subjects: string[] = [];
  while (subjects.length < 4) subjects.push((await mail.next(email)).subject);
  expect(subjects).toEqual([
    ...Array.from({ length: 3 }, () => "Your Quorvex password was changed"),
    "Choose your Quorvex password",
  ]);
});

test("a member's employee record is shown while its company is the owner's", async () => {
  const office = await openOffice();
  await add(office);
  const { user } = await signedIn("agent");
  // The company goes to another agent and loses its member. Tom's employee record still points to
  // it, so the owner may no longer see his details, while the membership itself stays in the list.
  await office.company.set({ agentId: user._id, teamID: null }).save();
  const { body } = await ask(office, "GET", "list");
  expect(body.data).toMatchObject([{ email: office.tom.email, employee: null, companyCount: 0 }]);
});

test("the list takes as many queries for a large team as for one member", async () => {
  const office = await openOffice();
  await add(office);
  // The baseline, taken with one member. A query per member or per company would raise the later
  // count.
  const few = await countQueries(() => ask(office, "GET", "list"));
  for (const name of ["Ann", "Ben"]) {
    // Each new member gets a row in every collection that the list reads, so no query is skipped
    // for lack of data.
    const member = await makeTeamMember({
      agentId: office.user._id,
      employeeId: (await makeColleague(office.company._id))._id,
    });
    const company = await makeCompany({
      agentId: office.user._id,
      teamID: member._id,
      companyName: name,
    });
    // Both payrolls are Tom's, but they belong to this member's company. The list counts payrolls
    // by company, so the new member gets 2 and Tom gets 0.
    await makePayRun(company, {
      payDate: "2026-09-30",
      payrolls: [{ employee: office.tom }, { employee: office.tom }],
    });
    // Two dates, the older one first, so that the list has to pick the newest: 1 October and not 1
    // September.
    await Logs.insertMany(
      ["2026-09-01", "2026-10-01"].map((day) => ({
        actorId: member._id,
        actorType: "team",
        teamId: member._id,
        category: "Other",
        action: "test.done",
        createdAt: new Date(day),
      })),
    );
  }
  expect(await countQueries(() => ask(office, "GET", "list"))).toEqual(few);
  // Newest member first: Ben, Ann, then Tom.
  expect((await ask(office, "GET", "list")).body.data).toMatchObject([
    {
      companies: [{ companyName: "Ben" }],
      payrollCount: 2,
      lastActivityAt: "2026-10-01T00:00:00.000Z",
    },
    { companies: [{ companyName: "Ann" }], payrollCount: 2 },
    { email: office.tom.email, payrollCount: 0 },
  ]);
});

test("a team member manages no team", async () => {
  const member = await signedIn("team");
  const calls = [
    ["GET", "list"],
    ["POST", "member"],
    ["PUT", "companies/move"],
    ["PUT", "member/password"],
    ["DELETE", `member/${member.user.id}`],
  ] as const;
  // The empty body lacks required fields, as in a POST without `employeeId`, which gives an owner
  // a 400. Getting 403 shows that the role is checked before the input. GET can't carry a body.
  for (const [method, path] of calls) {
    expect((await ask(member, method, path, method === "GET" ? undefined : {})).status).toBe(403);
  }
});
