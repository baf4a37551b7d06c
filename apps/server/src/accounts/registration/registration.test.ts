/*
 * Exercises registration over HTTP, with a test mail server that receives what the API sends, and
 * reads the database directly for what an answer doesn't show. Each request is the `AGENT` body
 * with a few changes, sent through `register` and `post`; `tokenFrom` then turns the mailed link
 * into the token that the verification calls need. Tests share one API, one database and one
 * mailbox, so most of them use an address of their own, and record counts are compared with a
 * count taken just before.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { Companies } from "../../records/workforce/companies.ts";
import { EmailOutbox } from "../../records/core/emailOutbox.ts";
import { EmailVerifyTokens } from "../../records/accounts/emailVerifyTokens.ts";
import { Logs } from "../../records/core/logs.ts";
import { Users } from "../../records/accounts/users.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { startTestMail, type TestMail } from "../../../test/mail.ts";
import { makeTeamMember, makeUser, PASSWORD as OTHER_PASSWORD } from "../../../test/people.ts";
import { registerAgain } from "./takenAddress.ts";

let api: TestApi;
let mail: TestMail;
// The mail server starts first because the API takes its settings from it. Stopping goes the other
// way round, so the API is gone before the server it sends to.
beforeAll(async () => {
  mail = await startTestMail();
  api = await startTestApi(mail.settings);
});
afterAll(async () => {
  await api.stop();
  await mail.stop();
});

const PASSWORD = "tea at four, twice";
const post = (path: string, body: object, headers = {}) =>
  api.call("POST", `/auth/${path}`, { body, headers });
/**
 * `changes` overrides single fields of the agent's body. `AGENT` has only a `companyEmail`, so a
 * test that passes `email` picks the sign-in address, because the controller prefers that field.
 */
const register = (changes: object, headers = {}) =>
  post("register", { ...AGENT, ...changes }, headers);

/**
 * Takes the next mail to the address and cuts the token out of its first link. The pattern accepts
 * only a confirmation link, so a password link fails here, as does a mail without links, which
 * falls back to an empty string.
 */
async function tokenFrom(address: string): Promise<string> {
  const [link = ""] = (await mail.next(address)).links;
  expect(link).toMatch(/\/verify-email#t=[\w-]{43}$/u);
  return link.split("#t=")[1] ?? "";
}

/** The desktop's request body: the sign-in address is the company's, and empty fields are empty strings. */
const AGENT = {
  type: "agent",
  userType: "agent",
  title: "Mrs",
  firstName: "Ann",
  lastName: "Lee",
  companyEmail: "Ann@Office.test",
  password: PASSWORD,
  confirmPassword: PASSWORD,
  agentName: "Lee Payroll",
  payeAgentIdCode: "AG-1234",
  agentGatewayIdentifier: "GATE1",
  agentGatewayPassword: "gateway secret",
  companyName: "",
  establishmentDate: "",
  companyPostcode: "",
};
/**
 * `AGENT`'s own fields stay in the body. The employer branch of the form doesn't know `agentName`
 * and the gateway fields, and drops them.
 */
const EMPLOYER = {
  ...AGENT,
  type: "employer",
  companyName: "Lee Bakery Ltd",
  companyRegistrationNumber: "01234567",
  establishmentDate: "2019-02-28",
};

test("a bureau registers, confirms its address and signs in", async () => {
  const registered = await register({});
  expect(registered.status).toBe(201);
  expect(registered.body).toEqual({ status: "verify_email", email: "ann@office.test" });
  const token = await tokenFrom("ann@office.test");

  const signIn = () => post("login", { email: " ANN@office.test", password: PASSWORD });
  expect(await signIn()).toMatchObject({
    status: 200,
    body: { status: "error", code: "EMAIL_NOT_VERIFIED" },
  });
  // The link's page checks the token first, without consuming it.
  expect((await post("email/verify/check", { token })).body).toEqual({
    success: true,
    valid: true,
  });
  expect((await post("email/verify", { token })).status).toBe(200);
  // The first use consumed the token, so the same link is refused the second time.
  const again = await post("email/verify", { token });
  expect(again).toMatchObject({ status: 400, body: { code: "EMAIL_VERIFY_TOKEN_INVALID" } });
  expect((await mail.next("ann@office.test")).subject).toBe("Welcome to Quorvex");

  const signedIn = await signIn();
  expect(signedIn.body).toMatchObject({
    status: "success",
    user: { type: "agent", email: "ann@office.test", agentGatewayPasswordSet: true },
  });
  // The profile must equal the user in the sign-in answer exactly. The loop below then names the
  // fields that neither may contain.
  const me = await api.call("GET", "/auth/me", { token: signedIn.body.token });
  expect(me.body).toEqual(signedIn.body.user);
  for (const secret of ["password", "tokenVersion", "passwordChangedAt", "agentGatewayPassword"]) {
    expect(me.body).not.toHaveProperty(secret);
  }

  // An agent's company is named after `agentName`. The empty `companyName` in the request is
  // dropped by the form and can't overwrite it.
  const company = await Companies.findOne({ agentId: me.body._id }).lean();
  expect(company).toMatchObject({ owner: true, registryType: "agent", companyName: "Lee Payroll" });
  // Both collections are searched as one text, so the token would be found in any field. Finding
  // the logged action first shows that there are rows to search; otherwise the check for the token
  // could pass on nothing.
  const stored = JSON.stringify([await EmailOutbox.find().lean(), await Logs.find().lean()]);
  expect(stored).toContain("auth.email.verified");
  expect(stored).not.toContain(token);
});

// Both references are sent as people write them: "123/a246" is split into "123" and "A246", and
// "635pa 00045678" loses its space and gets capitals. The tax reference isn't sent at all and is
// stored as empty text. The account and its company each hold a copy, so both are checked.
test("an employer's company keeps the HMRC references in their stored form", async () => {
  const references = { payeReference1: "123/a246", accountOfficeReference: "635pa 00045678" };
  const email = "employer@office.test";
  expect((await register({ ...EMPLOYER, email, ...references })).status).toBe(201);
  const account = await Users.findOne({ email }).lean();
  const company = await Companies.findOne({ agentId: account?._id }).lean();
  for (const record of [account, company]) {
    expect(record).toMatchObject({
      payeReference1: "123",
      payeReference2: "A246",
      accountOfficeReference: "635PA00045678",
      utrNumber: "",
      establishmentDate: new Date("2019-02-28"),
    });
  }
  expect(company).toMatchObject({ companyName: "Lee Bakery Ltd", companyNo: "01234567" });
});

// The four addresses cover the ways an address can be taken: a confirmed owner, a team member, an
// account still waiting for confirmation, and a disabled one. All four get the answer of a new
// account.
test("a taken address is answered like a new one, and its owner gets a mail instead of an account", async () => {
  const owner = await makeUser();
  const member = await makeTeamMember({ agentId: owner._id });
  const waiting = await makeUser({ emailVerifiedAt: null });
  const disabled = await makeUser({ status: "inactive" });
  // Counted after the four accounts are made, so only the registrations below could change it. The
  // member's address is in another collection, and must not lead to a second account here.
  const before = await Users.countDocuments();
  for (const { email } of [owner, member, waiting, disabled]) {
    const answer = await register({ email, password: OTHER_PASSWORD });
    expect(answer).toMatchObject({ status: 201, body: { status: "verify_email", email } });
  }
  // The waiting account was registered again with the password it already has, so the password
  // stays and the mail holds a confirmation link. A different password leads to a reset link, as
  // the next test shows.
  await tokenFrom(waiting.email ?? "");
  expect(await Users.countDocuments()).toBe(before);
  expect(await EmailVerifyTokens.distinct("userId")).toContainEqual(waiting._id);

  for (const { email = "" } of [owner, member]) {
    const { subject, text, links } = await mail.next(email);
    expect(subject).toBe("You already have a Quorvex account");
    expect(text).toContain("This address has a Quorvex account already. Sign in, or use this link");
    // Whoever registers the address again doesn't end the link, and sends no second one.
    await registerAgain(email, PASSWORD, {});
    // This token comes from the first mail, so it also proves that the repeated registration above
    // left that link usable.
    const body = { token: links[0]?.split("#t=")[1], newPassword: "chosen by the owner" };
    expect((await post("password/reset", body)).status).toBe(200);
    const signedIn = await post("login", { email, password: "chosen by the owner" });
    expect(signedIn.body.status).toBe("success");
  }
  // Two mails for four addresses: the disabled account gets none, the waiting one gets a different
  // mail, and the repeated registrations added nothing.
  const told = mail.messages().filter(({ subject }) => subject.includes("already have"));
  expect(told).toHaveLength(2);
  expect(new Set(told.flatMap(({ to }) => to))).toEqual(new Set([owner.email, member.email]));
});

test("only the mailbox's owner gets into an address that was registered twice", async () => {
  const email = "boss@office.test";
  const signIn = async (password: string) =>
    (await post("login", { email, password })).body as { status: string; code?: string };
  // The two registrations differ only in their password: this one sends `OTHER_PASSWORD`, the next
  // one `PASSWORD` from `AGENT`. That difference makes `registerAgain` remove the stored password.
  await register({ email, password: OTHER_PASSWORD });
  const older = await tokenFrom(email);
  const answer = await register({ email });
  expect(answer).toMatchObject({ status: 201, body: { status: "verify_email", email } });

  // Neither registrant has proven access to the mailbox: both passwords fail, and the link asks for a new
  // one.
  const [link = ""] = (await mail.next(email)).links;
  expect(link).toContain("/reset-password#t=");
  expect((await post("email/verify", { token: older })).status).toBe(400);
  expect((await signIn(OTHER_PASSWORD)).code).toBe("LOGIN_FAILED");
  expect((await signIn(PASSWORD)).code).toBe("LOGIN_FAILED");
  // A link requested again must also lead to choosing a password, since the account still has
  // none. Using it confirms the address too: the sign-in below succeeds without a call to
  // `email/verify`.
  await post("email/resend", { email });
  const [newest = ""] = (await mail.next(email)).links;
  const body = { token: newest.split("#t=")[1], newPassword: "chosen by the owner" };
  expect((await post("password/reset", body)).status).toBe(200);
  expect((await signIn("chosen by the owner")).status).toBe("success");
});

test("an old desktop that would treat success as a sign-in gets instructions instead", async () => {
  for (const [rev, email] of [
    ["52", "older@office.test"],
    ["", "oldest@office.test"],
  ]) {
    // An empty header stands for a desktop that states no revision, which the controller counts as
    // 0.
    const answer = await register({ email }, { "x-client-rev": rev });
    expect(answer.status).toBe(409);
    expect(answer.body.message).toContain(" / Your account has been created. Confirm your email");
    // The 409 is only for the desktop's display. The account exists and its link is mailed all the
    // same.
    await tokenFrom(email ?? "");
  }
});

// Each row changes the valid agent's body just enough to fail one check. The long address has 243
// + 12 = 255 characters: it passes the form's limit of 500 and is refused by the e-mail rule. 30
// February has the right format but isn't a day. The blank first name is empty once trimmed.
describe("a registration is refused", () => {
  test.each([
    [{ email: { $ne: "" } }, "INVALID_INPUT"],
    [{ email: "two@at@office.test" }, "EMAIL_INVALID"],
    [{ email: `${"x".repeat(243)}@office.test` }, "EMAIL_INVALID"],
    [{ companyEmail: "" }, "VALIDATION_FAILED"],
    [{ type: "team" }, "VALIDATION_FAILED"],
    [{ firstName: " " }, "VALIDATION_FAILED"],
    [{ password: "ann@office.test" }, "PASSWORD_MATCHES_IDENTITY"],
    [{ payeAgentIdCode: "AG_123" }, "AGENT_ID_INVALID"],
    [{ ...EMPLOYER, utrNumber: "2234567891" }, "COMPANY_UTR_INVALID"],
    [{ ...EMPLOYER, establishmentDate: "2019-02-30" }, "VALIDATION_FAILED"],
  ])("%j: %s", async (changes, code) => {
    const before = await Users.countDocuments();
    expect(await register(changes)).toMatchObject({ status: 400, body: { success: false, code } });
    expect(await Users.countDocuments()).toBe(before);
  });
});

test("the account is rolled back if its company can't be stored", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // Only the first call fails. The second registration below reaches the real `create` through the
  // same spy.
  const create = vi.spyOn(Companies, "create").mockRejectedValueOnce(new Error("disk full"));
  const email = "unlucky@office.test";
  expect((await register({ email })).status).toBe(500);
  // This line proves the rollback. The 201 that follows couldn't do so alone, because a taken
  // address is answered with 201 as well.
  expect(await Users.exists({ email })).toBeNull();
  expect((await register({ email })).status).toBe(201);
  create.mockRestore();
  log.mockRestore();
});
