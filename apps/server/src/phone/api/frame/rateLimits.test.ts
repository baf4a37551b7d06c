/*
 * Checks the phone API's rate limits from both sides: heavy but ordinary use gets through, and the
 * request just past a limit gets a 429. One API, started before the tests, serves them all, so the
 * sign-up and sign-in tests keep their counts apart by sending from different addresses. The tests
 * make people, companies and links, send requests through phones and compare the outcomes, which
 * are a status plus an error code for a refusal. The last two tests write counters into
 * `RateLimitHits` directly instead of sending requests up to the limit.
 */
import type { Request } from "express";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestMobileApi, type TestMobileApi } from "../../../../test/mobileApi.ts";
import { makeCompany, makeUser, PASSWORD } from "../../../../test/people.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { makeLink, switchAppsOn } from "../../../../test/phone.ts";
import { RateLimitHits } from "../../../records/core/rateLimitHits.ts";
import { ChatMessages } from "../../../records/office/chatMessages.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { createInviteGroup } from "../../services/invitations/createInviteGroup.ts";
import { attachSession } from "../access/session.ts";
import { issueAddress } from "../documents/downloads.ts";

let api: TestMobileApi;
beforeAll(async () => {
  api = await startTestMobileApi({ MOBILE_RATE_DISABLE: "", DATABASE_TIMEOUT_MS: "30000" });
});
// The arrow function matters: `api` is still unset when this line runs, and is read only once the
// tests are over.
afterAll(() => api.stop());

const from = (address: string) => ({ "x-forwarded-for": address });
const TEAM = from("203.0.113.30");

/** One after the other in ten rows, because the database stand-in is slow. */
async function each<Result>(times: number, ask: (index: number) => Promise<Result>) {
  const results: Result[] = [];
  for (let first = 0; first < times; first += 10) {
    // The last row may be shorter: for 11 calls the rows hold 10 and 1. Results keep the order of
    // the indexes, although the calls within a row overlap.
    const some = Array.from({ length: Math.min(10, times - first) }, (_, n) => ask(first + n));
    results.push(...(await Promise.all(some)));
  }
  return results;
}

test("two hundred phones behind one address start and renew", async () => {
  const outcomes = await each(200, async () => {
    const { phone } = await api.signedIn();
    phone.headers = TEAM;
    const { refreshToken } = phone.tokens ?? {};
    // The access token is only in memory, so a start has none at first.
    phone.tokens = undefined;
    const withoutToken = await phone.outcome("GET /me");
    await phone.keepTokens("POST /auth/refresh", {
      refreshToken,
      installId: phone.installId,
      renewalId: "start",
    });
    // The items are awaited from top to bottom, so both later requests use the renewed tokens.
    return [
      withoutToken,
      await phone.outcome("GET /me"),
      await phone.outcome("GET /notifications"),
    ];
  });
  // `String` joins a phone's three outcomes with commas, so a set with one text means that all 200
  // phones fared alike.
  expect(new Set(outcomes.map(String))).toEqual(new Set(["401 MOBILE_UNAUTHORIZED,200,200"]));
});

test("fifty people sign up behind one address, and ten with one invitation", async () => {
  const { _id: agentId } = await makeUser();
  const { _id: companyId } = await makeCompany({ agentId });
  // Invitations 0 to 4 take ten sign-ups each, and 5 is kept for the second address. There is no
  // invitation 6, so its token is undefined and its link unknown.
  const invitations = await each(6, () =>
    createInviteGroup({
      agentId,
      kind: "employer",
      email: "invited@example.com",
      targets: [{ companyId, role: "viewer" }],
    }),
  );
  const signUp = (invitation: number, email: string, password = PASSWORD, address = TEAM) => {
    const phone = api.phoneOf({ email });
    const { token } = invitations[invitation] ?? {};
    const body = { ...phone.credentials(), password };
    return phone.outcome(`POST /invites/${token}/register`, body, address);
  };
  const outcomes = await each(50, (n) => signUp(n % 5, `person.${n}@example.com`));
  expect(new Set(outcomes)).toEqual(new Set(["200"]));
  // This is the 51st sign-up from `TEAM` and the eleventh with invitation 0.
  expect(await signUp(0, "one.more@example.com")).toBe("429 MOBILE_RATE_LIMITED");

  // A form that is refused sends no mail.
  const wifi = from("203.0.113.32");
  // Eleven forms of each kind are more than the ten sign-ups one invitation allows. If they
  // counted, the valid form below would be refused.
  const refused = [
    ...(await each(11, () => signUp(5, "typo@example.com", "short", wifi))),
    ...(await each(11, () => signUp(5, "typo@example", PASSWORD, wifi))),
  ];
  expect(new Set(refused)).toEqual(
    new Set(["400 MOBILE_PASSWORD_WEAK", "400 MOBILE_EMAIL_INVALID"]),
  );
  expect(await signUp(5, "typo@example.com", PASSWORD, wifi)).toBe("200");

  // Taken addresses and unknown links are guesses.
  const guesses = [
    ...(await each(5, (n) => signUp(5, `person.${n}@example.com`, PASSWORD, wifi))),
    ...(await each(5, (n) => signUp(6, `guess.${n}@example.com`, PASSWORD, wifi))),
    await signUp(5, "one.more@example.com", PASSWORD, wifi),
  ];
  // The addresses of persons 0 to 4 were taken by the sign-ups above. Five taken addresses and
  // five unknown links make ten guesses, so the eleventh request is refused although its address
  // is free and its invitation valid.
  expect(guesses).toEqual([
    ...Array.from({ length: 5 }, () => "409 MOBILE_EMAIL_TAKEN"),
    ...Array.from({ length: 5 }, () => "404 MOBILE_INVITE_INVALID"),
    "429 MOBILE_RATE_LIMITED",
  ]);
});

test("a whole team signs in behind one address, where guesses at strangers' accounts stop", async () => {
  const address = from("203.0.113.31");
  const team = await each(30, async () => (await api.signedIn()).account.email);
  const signIn = (email: string | undefined, password = PASSWORD) => {
    const phone = api.phoneOf({ email });
    return phone.outcome("POST /auth/login", { ...phone.credentials(), password }, address);
  };
  // Thirty different accounts sign in from one address, once each, and none is refused.
  expect(new Set(await each(30, (n) => signIn(team[n])))).toEqual(new Set(["200"]));
  const [ann] = team;
  const outcomes = [
    ...(await each(9, () => signIn(ann, "a typo"))),
    await signIn(ann),
    ...(await each(10, (n) => signIn(`stranger.${n}@example.com`))),
    await signIn("one.more@example.com"),
  ];
  const isRefused = outcomes.map((outcome) => outcome === "429 MOBILE_RATE_LIMITED");
  // Index 9 is the first member's correct password, refused after one success and nine typos.
  // Indexes 10 to 19 are ten strangers' accounts, which still get an answer other than 429. Index
  // 20 is the eleventh stranger and is refused.
  expect(isRefused).toEqual([...isRefused.keys()].map((n) => n === 9 || n === 20));
});

test("an account's ten requests an hour don't include refused forms, nor repeats with the same id", async () => {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  await switchAppsOn(company);
  const { account, phone } = await api.signedIn();
  const link = await makeLink({
    accountId: account._id,
    companyId: company._id,
    kind: "employer",
    role: "owner",
  });
  const ask = (payload: object, clientId?: string) =>
    phone.outcome("POST /requests", {
      linkId: String(link._id),
      kind: "question",
      payload,
      clientId,
    });
  const question = { message: "When is the next payday?" };
  // Twelve is more than the hourly ten, so these forms would use up the limit if they counted.
  expect(new Set(await each(12, () => ask({})))).toEqual(new Set(["400 MOBILE_VALIDATION"]));
  expect(await ask(question, "first")).toBe("200");
  expect(new Set(await each(12, () => ask(question, "first")))).toEqual(new Set(["200"]));
  const outcomes = await each(11, () => ask(question));
  // The request "first" took one of the ten places and its repeats none, which leaves nine for
  // these eleven. Sorting is needed because the calls overlap, so which two are refused isn't
  // fixed.
  expect(outcomes.toSorted()).toEqual([
    ...Array.from({ length: 9 }, () => "200"),
    "429 MOBILE_RATE_LIMITED",
    "429 MOBILE_RATE_LIMITED",
  ]);
  // Its answer may have been lost before the limit was reached.
  expect(await ask(question, "first")).toBe("200");
  // One record for "first" and nine for the questions without an id: neither repeats nor refused
  // requests were stored.
  expect(await ServiceRequests.countDocuments({ accountId: account._id })).toBe(10);
});

/** An owner with hourly staff. */
async function employer(staff: number) {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  await switchAppsOn(company);
  const { account, device, phone } = await api.signedIn();
  const { _id } = await makeLink({
    accountId: account._id,
    companyId: company._id,
    kind: "employer",
    role: "owner",
  });
  const linkId = String(_id);
  const hourly = { salaryType: "hourly", payrollType: "M1" } as const;
  // With a staff of 0 this makes nobody and gives an empty list.
  const employees = await each(staff, () => makeEmployee(company, hourly));
  return { account, device, phone, linkId, company, employees };
}

const STARTER = {
  firstName: "Ada",
  lastName: "Lee",
  dateOfBirth: "1990-05-01",
  gender: "female",
  address: { line1: "1 High Street", city: "Leeds", postcode: "LS1 1AA" },
  startDate: "2026-10-12",
  firstPayDate: "2026-10-30",
  jobTitle: "Waiter",
  pay: { type: "hourly", hourly: 12.5, hoursPerWeek: 20 },
  payFrequency: "M1",
  starterDeclaration: "A",
};

test("an owner sends the hours of 70 employees, 15 starters and 10 questions, and only the 11th question is refused", async () => {
  const { phone, linkId, employees } = await employer(70);
  const save = (employee: number, hours: number) =>
    phone.outcome(`POST /companies/${linkId}/employees/${employees[employee]?.id}/hours`, {
      periodKey: "this",
      hours,
    });
  expect(new Set(await each(70, (n) => save(n, 37.5)))).toEqual(new Set(["200"]));
  const ask = (kind: string, payload: object) =>
    phone.outcome("POST /requests", { linkId, kind, payload });
  // Fifteen starters pass, and ten questions still pass after them, so starters don't use up the
  // places for questions.
  expect(new Set(await each(15, () => ask("starter", STARTER)))).toEqual(new Set(["200"]));
  const questions = await each(11, () => ask("question", { message: "When is payday?" }));
  expect(questions.toSorted()).toEqual([
    ...Array.from({ length: 10 }, () => "200"),
    "429 MOBILE_RATE_LIMITED",
  ]);

  const again = await each(60, () => save(0, 38));
  // Employee 0 was already saved once above, so these are saves 2 to 61, and just one of them is
  // over the limit.
  expect(again.filter((outcome) => outcome !== "200")).toEqual(["429 MOBILE_RATE_LIMITED"]);
  // The limit counts for each employee: another one's hours can still be saved by the same owner.
  expect(await save(1, 38)).toBe("200");
});

test("PDFs count for each employee, and an address that a limit refuses can still be used", async () => {
  const { account, device, phone, company } = await employer(0);
  const req = { protocol: "http", headers: { host: "phone.example" } } as Request;
  // `issueAddress` is called here without going through the API, so the hand-made request needs
  // the session that the phone signed in with.
  attachSession(req, {
    accountId: String(account._id),
    deviceId: String(device._id),
    totpEnabled: false,
    mfaAt: null,
  });
  // The forms don't exist, so nothing is printed.
  const addressFor = async (employeeId: string) => {
    const form = { kind: "p60", resourceId: employeeId, employeeId } as const;
    const companyId = String(company._id);
    const { url } = await issueAddress(req, { ...form, companyId, filename: "P60.pdf" });
    // Keeps what follows "/v1", because `outcome` takes paths without that prefix.
    return `GET ${url.split("/v1").at(-1)}`;
  };
  // A 404 for the missing form shows that the request got past the limits.
  const passes = "404 MOBILE_DOC_UNAVAILABLE";
  const [ann, ben] = ["a".repeat(24), "b".repeat(24)];
  const key = `acc:${String(account._id)}`;
  // Sets a counter to an exact number of hits in a window that ends in an hour. The upsert creates
  // the counter if no request has done so yet.
  const counter = (id: string, hits: number) =>
    RateLimitHits.updateOne(
      { _id: id },
      { hits, resetAt: new Date(Date.now() + 3_600_000) },
      { upsert: true },
    );
  // Fills the counter of one employee only, so the other employee's address still passes.
  await counter(`mob:download:${String(account._id)}:${ann}`, 30);
  const refused = await addressFor(ann);
  expect(await phone.outcome(refused)).toBe("429 MOBILE_RATE_LIMITED");
  expect(await phone.outcome(await addressFor(ben))).toBe(passes);
  await counter(`mob:download:${String(account._id)}:${ann}`, 0);
  // The employee's own counter is back at 0, so the refusal that follows comes from the account's
  // counter for PDFs.
  await counter(`mob:pdfs:${key}`, 20);
  expect(await phone.outcome(refused)).toBe("429 MOBILE_RATE_LIMITED");
  await counter(`mob:pdfs:${key}`, 0);
  // The same address was refused twice above and still works once. That request uses it up, hence
  // the 410 for the next.
  expect([await phone.outcome(refused), await phone.outcome(refused)]).toEqual([
    passes,
    "410 MOBILE_DL_USED",
  ]);
});

test("a chat message whose answer was lost is answered again, also when new messages are too fast", async () => {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  await switchAppsOn(company);
  const { account, phone } = await api.signedIn();
  const link = await makeLink({ accountId: account._id, companyId: company._id });
  const { conversation } = await phone.data<{ conversation: { id: string } }>(
    "POST /conversations/open",
    { linkId: String(link._id) },
  );
  const send = (clientId: string) =>
    phone.outcome(`POST /conversations/${conversation.id}/messages`, { text: "Hello", clientId });
  // The update below has no upsert, so it relies on this message having created the counter.
  expect(await send("first")).toBe("200");
  // A window that doesn't end during the test.
  await RateLimitHits.updateOne(
    { _id: `mob:chat:acc:${String(account._id)}` },
    { hits: 8, resetAt: new Date(Date.now() + 3_600_000) },
  );
  // With 8 hits on the counter a new id is refused, while the id that was already stored still
  // gets its answer.
  expect([await send("second"), await send("first")]).toEqual(["429 MOBILE_RATE_LIMITED", "200"]);
  // Neither the refused message nor the repeat added a record.
  expect(await ChatMessages.countDocuments({ senderId: account._id })).toBe(1);
});
