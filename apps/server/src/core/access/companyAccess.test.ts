/*
 * Tests who reaches which company and employee, against a test database and a small server that
 * puts the real authentication and guards before its routes. Most checks sign somebody in, request
 * a path with their token and compare the status together with the name or message that comes
 * back. The scope filter and the check of a record's attachments are called directly, without
 * HTTP. The tests share one database, so each makes its own people and companies.
 */
import express from "express";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { type ListeningServer, listen } from "../../platform/requests/httpServer.ts";
import { Refused } from "../../platform/requests/refused.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeCompany, makeUser, signedIn } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { authMiddleware } from "./authMiddleware.ts";
import {
  buildCompanyScopeFilter,
  ensureEmployeeAccess,
  getUserType,
  verifyCompanyAndEmployeeScope,
} from "./companyAccess.ts";
import { checkCompanyAccess, checkEmployeeAccess } from "./companyGuards.ts";
import { companyOf, employeeOf } from "./signedInRequest.ts";

let database: TestDatabase;
let server: ListeningServer;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
  const app = express().use(authMiddleware);
  app.get("/companies/:companyId", checkCompanyAccess, (req, res) => {
    res.json({ name: companyOf(req).companyName });
  });
  // The company guard comes first, so the employee is looked at only once the company in the path
  // is admitted.
  app.get(
    "/companies/:companyId/employees/:employeeId",
    checkCompanyAccess,
    checkEmployeeAccess,
    (req, res) => void res.json({ name: employeeOf(req).firstName }),
  );
  // Has no company in its path, so access has to follow from the employee's own record. The helper
  // returns a Refused instead of sending it, and the handler must do that itself.
  app.get("/employees/:id", async (req, res) => {
    const employee = await ensureEmployeeAccess(req, req.params.id);
    if (employee instanceof Refused) employee.send(res);
    else res.json({ name: employee.firstName ?? "not read" });
  });
  server = await listen(app, 0, "127.0.0.1");
});
// The server stops first, so that no request is still being served when the database goes.
afterAll(async () => {
  await server.stop();
  await database.stop();
});

/**
 * Gives the status with the name on success or the message on refusal, so one comparison covers
 * both.
 */
async function visit(token: string, path: string): Promise<[number, string]> {
  const headers = { authorization: `Bearer ${token}` };
  const answer = await fetch(`http://127.0.0.1:${server.port}${path}`, { headers });
  const { name, message } = (await answer.json()) as { name?: string; message?: string };
  return [answer.status, name ?? message ?? ""];
}

/**
 * Inserts through the driver's collection, which skips Mongoose's validation and defaults, so
 * these two fields are enough.
 */
async function hire(company: CompanyRecord): Promise<string> {
  const { insertedId } = await Employees.collection.insertOne({
    companyId: company._id,
    firstName: "Joan",
  });
  return String(insertedId);
}

const NO_ACCESS = [403, "Bu şirkete erişim yetkiniz yok"];

test("an owner has the companies of the account, a team member those assigned to it", async () => {
  const [agent, employer, member] = [
    await signedIn("agent"),
    await signedIn("employer"),
    await signedIn("team"),
  ];
  // Belongs to the same owner as the member's assigned company, so the refusal below shows that a
  // shared owner isn't enough for a team member.
  const unassigned = await makeCompany({ agentId: member.owner._id, companyName: "Unassigned" });
  for (const { token, company } of [agent, employer, member]) {
    expect(await visit(token, `/companies/${company.id}`)).toEqual([200, company.companyName]);
  }
  expect(await visit(agent.token, `/companies/${employer.company.id}`)).toEqual(NO_ACCESS);
  expect(await visit(member.token, `/companies/${unassigned.id}`)).toEqual(NO_ACCESS);
  // A well-formed id that no company has gives 404, whereas an existing company of somebody else
  // gives 403.
  expect(await visit(agent.token, `/companies/${new Types.ObjectId().toHexString()}`)).toEqual([
    404,
    "Şirket bulunamadı",
  ]);

  // The database also holds the unassigned company and those of the other accounts, so a filter
  // that is too wide would return more than one id.
  const filter = buildCompanyScopeFilter(member.user._id, "team");
  expect((await Companies.find(filter)).map(({ id }) => id)).toEqual([member.company.id]);
  expect((await getUserType(employer.user._id))?.userType).toBe("employer");
});

test("an employee is reached through its company only", async () => {
  const { token, company } = await signedIn("agent");
  const foreign = await signedIn("agent");
  const [own, theirs] = [await hire(company), await hire(foreign.company)];
  const under = (employee: string) => `/companies/${company.id}/employees/${employee}`;
  expect(await visit(token, under(own))).toEqual([200, "Joan"]);
  // Here the company is the caller's own and the employee guard refuses. On the route without a
  // company, the same employee is refused with the company's message.
  expect(await visit(token, under(theirs))).toEqual([403, "Bu çalışana erişim yetkiniz yok"]);
  expect((await visit(token, `/employees/${own}`))[0]).toBe(200);
  expect(await visit(token, `/employees/${theirs}`)).toEqual(NO_ACCESS);
  // One id is malformed and the other matches nobody, and this route answers both alike.
  for (const unknown of ["abc", new Types.ObjectId().toHexString()]) {
    expect(await visit(token, `/employees/${unknown}`)).toEqual([404, "Çalışan bulunamadı"]);
  }
});

test("what a record is attached to has to fit together", async () => {
  const { user, company } = await signedIn("agent");
  // Has the same owner as the first company, so the last case below fails only because the
  // employee works elsewhere.
  const other = await makeCompany({ agentId: user._id });
  const foreign = await makeCompany({ agentId: (await makeUser())._id });
  const employeeId = await hire(company);
  const unknown = new Types.ObjectId();
  const scopeOf = (companyId?: unknown, employee?: unknown) =>
    verifyCompanyAndEmployeeScope({
      companyId,
      employeeId: employee,
      userId: user._id,
      userType: "agent",
    });
  // With neither id there is nothing to check, and the scope is accepted with nulls.
  expect(await scopeOf()).toEqual({ ok: true, company: null, employee: null });
  expect(await scopeOf(company.id, employeeId)).toMatchObject({
    ok: true,
    employee: { firstName: "Joan" },
  });
  // In order: an employee without a company, a company that doesn't exist, somebody else's
  // company, an employee who doesn't exist, and an employee of another company of the same owner.
  // Only the third is a matter of permission, hence its 403.
  const cases: [unknown, unknown, number][] = [
    [undefined, employeeId, 400],
    [unknown, undefined, 404],
    [foreign._id, undefined, 403],
    [company._id, unknown, 404],
    [other._id, employeeId, 400],
  ];
  for (const [companyId, employee, status] of cases) {
    expect(await scopeOf(companyId, employee)).toMatchObject({ ok: false, status });
  }
  // With a list of ids, one allowed company would grant access to all of them.
  await expect(scopeOf([company.id, foreign.id])).rejects.toThrow("Cast to ObjectId");
});

// An id that can't be cast makes the guard's lookup fail. The guard must then answer 500 and not
// let the request through to the handler.
test("a failure of the check is no access", async () => {
  const { token, company } = await signedIn("agent");
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await visit(token, "/companies/abc")).toEqual([
    500,
    "Erişim kontrolü sırasında hata oluştu",
  ]);
  expect(await visit(token, `/companies/${company.id}/employees/abc`)).toEqual([
    500,
    "Erişim kontrolü sırasında hata oluştu",
  ]);
  log.mockRestore();
});
