/*
 * Runs the document site's internal routes against a started API and checks how many calls each
 * rate limit lets through, which status follows, and that separate visitors have separate counts.
 * `statusCounts` fires calls at once and tallies their statuses, while `makeLinks` stores one
 * document and creates several links to it for the tests that unlock. Counts stay in the server's
 * memory between tests, so each test takes fresh visitors and works out its numbers from zero.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Answer, startTestApi, type TestApi } from "../../../test/api.ts";
import { signedIn } from "../../../test/people.ts";
import { linkFields, newVisitor } from "../../../test/visitor.ts";
import { Documents } from "../../records/documents/documents.ts";
import { createLink } from "../publicLinks/publicLinkService.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

/**
 * The calls run together and only the totals are kept. A result such as `{ 401: 30, 429: 1 }` says
 * that one call was refused, not which one.
 */
async function statusCounts(times: number, call: (index: number) => Promise<Answer>) {
  const counts: Record<number, number> = {};
  const answers = await Promise.all(Array.from({ length: times }, (_, index) => call(index)));
  for (const { status } of answers) counts[status] = (counts[status] ?? 0) + 1;
  return counts;
}

test("guessing the secret is limited, and the site's own calls go on", async () => {
  const guess = () => api.call("POST", "/internal/public-links/view", { token: "guess", body: {} });
  // `withoutSecretLimit` allows 30 calls, so 30 of the 31 get as far as the secret check and one
  // is stopped before it.
  expect(await statusCounts(31, guess)).toEqual({ 401: 30, 429: 1 });
  const { body, headers } = await guess();
  expect(body).toEqual({ success: false, code: "RATE_LIMITED" });
  expect([...headers.keys()].filter((name) => /ratelimit|retry/u.test(name))).toEqual([]);
  // The limit is already used up here, yet a caller with the secret skips it. The 404 shows that
  // the call reached the link lookup, which finds nothing for an empty body.
  expect((await newVisitor(api.url).ask("view", {})).status).toBe(404);
});

test.each([
  [["view", "unlock", "download"], 300, 404],
  [["password-reset/check", "password-reset/reset"], 20, 400],
  [["email-verify/check", "email-verify"], 20, 400],
])("%j share %i calls for each visitor", async (routes, limit, status) => {
  const visitor = newVisitor(api.url);
  // Takes the routes in turn. With three routes and 301 calls, `view` gets 101 and the other two
  // 100 each, so a refusal can only come from a count that the routes share.
  const call = (index: number) => visitor.ask(routes[index % routes.length] ?? "", {});
  expect(await statusCounts(limit + 1, call)).toEqual({ [status]: limit, 429: 1 });
  expect((await newVisitor(api.url).ask(routes[0] ?? "", {})).status).toBe(status);
});

const RIGHT = { method: "utr", value: "1234567890" };
const WRONG = { method: "utr", value: "1234567891" };

async function makeLinks(count: number): Promise<object[]> {
  const { company, user } = await signedIn("agent");
  // The links ask for the company's `utr`, so the number has to be stored before anybody can
  // answer with `RIGHT`.
  await company.set({ utrNumber: RIGHT.value }).save();
  const { _id: resourceId } = await Documents.create({
    agentId: user._id,
    ownerId: user._id,
    ownerType: "agent",
    company: company._id,
    title: "Payslip",
    html: "<p>Net pay £900</p>",
  });
  const share = () =>
    createLink({
      kind: "document",
      viewType: "offer",
      resourceId,
      agentId: user._id,
      companyId: company._id,
      company,
      protection: { type: "utr" },
    });
  const links = await Promise.all(Array.from({ length: count }, share));
  return links.map(({ url }) => linkFields(url));
}

test("75 people of a firm open and save their payslips, and an opened link has a count of its own", async () => {
  const links = await makeLinks(76);
  const wifi = newVisitor(api.url);
  // `readLimit` counts this call first, and `countAnswer` takes it back for a wrong answer, so a
  // typo costs no read in the end.
  const typo = async (link: object) => (await wifi.ask("unlock", { ...link, ...WRONG })).status;
  const visit = async (link: object) => {
    // The document's page sends them to the page that asks for the answer.
    const asked = [await wifi.ask("view", link), await wifi.ask("view", link)];
    const unlocked = await wifi.ask("unlock", { ...link, ...RIGHT });
    const opened = { ...link, grant: unlocked.body.grant as unknown, format: "html" };
    const read = [await wifi.ask("view", opened), await wifi.ask("view", opened)];
    const saved = await wifi.ask("download", opened);
    const statuses = [...asked, unlocked, ...read, saved].map(({ status }) => status);
    return { opened, statuses: statuses.join() };
  };
  // 29 wrong answers stay one below the 30 at which `guessLimit` would refuse the right answers
  // that follow.
  expect(new Set(await Promise.all(links.slice(0, 29).map(typo)))).toEqual(new Set([401]));
  // Each visit costs four reads: two views before unlocking, the unlock and the download. 75
  // visits make exactly the 300 allowed. The two opened views count under their own link instead.
  const visits = await Promise.all(links.slice(0, 75).map(visit));
  expect(new Set(visits.map(({ statuses }) => statuses))).toEqual(
    new Set(["401,401,200,200,200,200"]),
  );
  const [first, second] = visits.map(({ opened }) => opened);
  const grantOfAnother = { ...second, grant: first?.grant };
  // The connection has no reads left. The first link still opens, because its grant fits its
  // token. A grant that belongs to another link, or none at all, falls back to the shared count
  // and gets 429.
  const views = [first, grantOfAnother, links[75]].map((link) => wifi.ask("view", link ?? {}));
  expect((await Promise.all(views)).map(({ status }) => status)).toEqual([200, 429, 429]);
});

test("31 right answers of a connection pass, and the 31st wrong one is refused", async () => {
  const links = await makeLinks(31);
  const wifi = newVisitor(api.url);
  const answers = (answer: object, visitor = wifi) =>
    statusCounts(31, (n) => visitor.ask("unlock", { ...links[n], ...answer }));
  // 31 is one more than the wrong answers allowed, which shows that right ones don't add to that
  // count.
  expect(await answers(RIGHT)).toEqual({ 200: 31 });
  // All come at once, so none is refused before it is checked.
  expect(await answers(WRONG)).toEqual({ 401: 30, 429: 1 });
  // With 31 wrong answers counted, `guessLimit` refuses before an answer is even looked at, so
  // right ones fail too.
  expect(await answers(RIGHT)).toEqual({ 429: 31 });
  // Another connection still opens the same links: one wrong answer each has not locked them.
  expect(await answers(RIGHT, newVisitor(api.url))).toEqual({ 200: 31 });
});

// A string token that matches nothing answers with the code of its own flow. A missing field, or
// an object where a string belongs, answers `INVALID_INPUT`.
test.each([
  ["password-reset/check", { token: "t" }, "RESET_TOKEN_INVALID"],
  ["password-reset/reset", { token: "t", newPassword: "p" }, "RESET_TOKEN_INVALID"],
  ["password-reset/reset", { token: "t" }, "INVALID_INPUT"],
  ["email-verify/check", { token: "t" }, "EMAIL_VERIFY_TOKEN_INVALID"],
  ["email-verify", { token: "t" }, "EMAIL_VERIFY_TOKEN_INVALID"],
  ["email-verify", { token: { a: 1 } }, "INVALID_INPUT"],
])("%s with %j answers %s", async (route, body, code) => {
  expect(await newVisitor(api.url).ask(route, body)).toMatchObject({ status: 400, body: { code } });
});
