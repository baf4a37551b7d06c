import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { auditRowsOf, outcomeOf, type TestAdmin } from "../../../test/adminApi.ts";
import { type AdminWithMainApi, startAdminWithMainApi } from "../../../test/adminWithMainApi.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeTeamMember, makeUser, PASSWORD, signedIn } from "../../../test/people.ts";
import { countQueries } from "../../../test/queryCount.ts";
import { isLocked, recordFail } from "../../accounts/signIn/loginGuard.ts";
import { PasswordResetTokens } from "../../records/accounts/passwordResetTokens.ts";
import { type User, Users } from "../../records/accounts/users.ts";
import { EmailOutbox } from "../../records/core/emailOutbox.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { generateTempPassword } from "./tempPassword.ts";

let api: AdminWithMainApi;
let admin: TestAdmin;
beforeAll(async () => {
  api = await startAdminWithMainApi();
  admin = await api.addAdmin();
  return () => api.stop();
});
beforeEach(async () => {
  await Companies.deleteMany({});
});

const read = async (path: string) => (await admin.call("GET", `/companies${path}`)).body;
const setStatus = (id: string, status: unknown) =>
  admin.call("PATCH", `/companies/${id}/status`, { status });
const reset = (id: string) => admin.call("POST", `/companies/${id}/reset-password`);
const signIn = async (email: string | undefined, password: string) =>
  (await api.main.call("POST", "/auth/login", { body: { email, password } })).body.status;

async function makeAccount(company: Partial<Company> = {}, fields: Partial<User> = {}) {
  const user = await makeUser(fields);
  const self = await makeCompany({
    agentId: user._id,
    owner: true,
    registryType: user.type,
    ...company,
  });
  return { user, self, agentId: user._id };
}

test("the list and the detail count an agent's clients, team, employees and payrolls", async () => {
  const { self, agentId } = await makeAccount({}, { status: "inactive", lastName: "Hill" });
  const director = await makeEmployee(self, { lastName: "Reed", jobTitle: "Director" });
  const member = await makeTeamMember({ agentId, employeeId: director._id });
  await makeTeamMember({ agentId });
  await makeTeamMember({ agentId, status: "removed" });
  const client = await makeCompany({ agentId, teamID: member._id });
  const removed = await makeCompany({ agentId, teamID: member._id, status: "inactive" });
  const employee = await makeEmployee(client);
  await makeEmployee(client, { status: "inactive" });
  await makePayRun(client, { payDate: "2026-09-28", payrolls: [{ employee }] });
  await makeAccount({}, { type: "employer" });

  expect((await read("")).data).toMatchObject([
    { registryType: "employer", managedCompanies: null, managers: null, status: "active" },
    {
      _id: self.id,
      agentId: String(agentId),
      managedCompanies: 1,
      managers: 2,
      status: "inactive",
    },
  ]);
  const { data } = await read(`/${client.id}`);
  expect(data).toMatchObject({
    account: { name: "Ada Hill", status: "inactive" },
    company: { _id: client.id },
    stats: { managedCompanies: 1, managers: 2, employees: 2, payrolls: 1 },
    companies: [
      { _id: client.id, employees: 1 },
      { _id: removed.id, employees: 0, status: "inactive" },
    ],
    managers: [
      { name: "Joan Reed", isDirector: true, companies: 2 },
      { name: null, role: null, isDirector: false, companies: 0 },
    ],
  });
  expect(JSON.stringify(data)).not.toContain("$2b$");
});

test.each([
  ["search=A.B+(", { total: 1, limit: 20 }],
  ["registryType=employer&limit=500&page=-3", { total: 1, limit: 100, page: 1 }],
  ["registryType=bureau", { total: 0, pages: 1 }],
  ["limit=1&page=2", { total: 2, pages: 2, page: 2 }],
])("the list with %s", async (query, meta) => {
  await makeAccount({ companyName: "a.b (north)" });
  await makeAccount({ companyName: "axb (south)" }, { type: "employer" });
  expect((await read(`?${query}`)).meta).toMatchObject(meta);
});

test("a longer page takes no more queries", async () => {
  await Promise.all([1, 2, 3, 4].map(() => makeAccount()));
  expect(await countQueries(() => read("?limit=4"))).toEqual(
    await countQueries(() => read("?limit=1")),
  );
});

test("a company without an account shares nothing with others that have none", async () => {
  const orphan = await makeCompany({ agentId: undefined as never, owner: true });
  await makeCompany({ agentId: undefined as never });
  await makeTeamMember({ agentId: undefined as never });
  const { user } = await makeAccount({ owner: false });

  expect((await read("")).data).toMatchObject([
    { agentId: null, managedCompanies: 0, managers: 0 },
  ]);
  expect((await read(`/${orphan.id}`)).data).toMatchObject({
    account: null,
    companies: [],
    managers: [],
  });
  expect(outcomeOf(await reset(orphan.id))).toBe("400 NO_OWNER");
  await setStatus(orphan.id, "inactive");
  expect(await auditRowsOf(orphan.id)).toHaveLength(1);
  expect(await signIn(user.email, PASSWORD)).toBe("success");
});

test("switching off stops sign-in, and switching on doesn't bring a removed client back", async () => {
  const { user, self, agentId } = await makeAccount();
  const removed = await makeCompany({ agentId, status: "inactive" });
  expect((await setStatus(self.id, "Inactive")).body.data).toEqual({ status: "inactive" });
  expect(await signIn(user.email, PASSWORD)).toBe("error");
  expect((await read(`/${self.id}`)).data.company.status).toBe("inactive");

  await setStatus(self.id, "active");
  expect(await signIn(user.email, PASSWORD)).toBe("success");
  expect((await read(`/${removed.id}`)).data.company.status).toBe("inactive");
  expect((await auditRowsOf(user.id)).map(({ after }) => after)).toEqual([
    { status: "inactive" },
    { status: "active" },
  ]);
});

test("a reset ends sessions, reset links and the sign-in lock, and keeps the password nowhere", async () => {
  const log = vi.spyOn(console, "log");
  const { user, company, token } = await signedIn("employer");
  const { email = "" } = user;
  const link = await PasswordResetTokens.create({
    accountModel: "Users",
    accountId: user._id,
    tokenHash: "intruder",
    expiresAt: new Date("2100-01-01"),
  });
  for (let tries = 0; tries < 10; tries += 1) await recordFail(email);
  expect(await isLocked(email)).toBe(true);

  const { tempPassword } = (await reset(company.id)).body.data;
  expect(tempPassword).toMatch(/^[A-HJ-NP-Za-km-z2-9]{16}$/u);
  const mailed = { "to.email": email, templateKey: "password-changed" };
  await expect.poll(() => EmailOutbox.countDocuments(mailed)).toBe(1);
  expect(await signIn(email, tempPassword)).toBe("success");
  expect(await signIn(email, PASSWORD)).toBe("error");
  expect((await api.main.call("GET", "/auth/me", { token })).body.code).toBe("TOKEN_REVOKED");
  expect((await PasswordResetTokens.findById(link._id))?.invalidatedAt).toBeInstanceOf(Date);
  const rows = await auditRowsOf(user.id);
  expect(rows).toMatchObject([{ entity: "Account", after: { passwordReset: true } }]);
  expect(JSON.stringify([rows, log.mock.calls])).not.toContain(tempPassword);
});

test("refusals", async () => {
  const { self, user } = await makeAccount();
  await Users.deleteOne({ _id: user._id });
  const [plain, viewer] = [await api.addAdmin("admin"), await api.addAdmin("viewer")];
  const answers = await Promise.all([
    setStatus("x", "pending"),
    setStatus(self.id, "pending"),
    setStatus("a".repeat(24), "active"),
    reset(self.id),
    plain.call("PATCH", `/companies/${self.id}/status`, { status: "inactive" }),
    plain.call("POST", `/companies/${self.id}/reset-password`),
    viewer.call("GET", "/companies"),
    viewer.call("GET", `/companies/${self.id}`),
  ]);
  expect(answers.map(outcomeOf)).toEqual([
    "400 BAD_ID",
    "400 BAD_STATUS",
    "404 COMPANY_NOT_FOUND",
    "404 USER_NOT_FOUND",
    ...Array.from({ length: 4 }, () => "403 FORBIDDEN_ROLE"),
  ]);
});

test("a temporary password drops the bytes that would favour some characters", () => {
  const draw = () => Uint8Array.of(228, 0, 255, 56, 57, 227);
  expect(generateTempPassword(draw)).toBe("A9".repeat(8));
});
