/*
 * Runs the saved-draft routes against a real test API, with signed-in people of different
 * accounts. Each test makes its own accounts, so the drafts it lists aren't mixed with another
 * test's. The tests follow a draft from creation to deletion, the refusals of bad input, who may
 * reach which draft, and what the list gives to current and older desktops. They share only the
 * API, which starts before the first test and stops after the last.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { signedIn } from "../../../../test/people.ts";
import { Logs } from "../../../records/core/logs.ts";

const PATH = "/email-templates";
/**
 * The spaces around the title show that it is trimmed. The subject's one variable is what gives an
 * unchanged draft a `variableCount` of 1.
 */
const DRAFT = { title: " Payslip ", subject: "Hi {{employeeName}}", body: "<p>Hello</p>" };

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

async function create(token: string, changes: object = {}): Promise<string> {
  const { body } = await api.call("POST", PATH, { token, body: { ...DRAFT, ...changes } });
  return `${PATH}/${(body as { data: { _id: string } }).data._id}`;
}

test("a draft is stored sanitised with its variables, changed field by field, and deleted", async () => {
  const { token, user } = await signedIn("agent");
  const path = await create(token, { body: `<a href="{{documentLink}}" onclick="x()">Open</a>` });
  // A blank title counts as not given and leaves "Payslip" in place, while the subject is trimmed
  // and replaced.
  const changed = await api.call("PUT", path, { token, body: { title: " ", subject: " New " } });
  expect(changed.body).toMatchObject({
    data: { title: "Payslip", subject: "New", category: "default", ownerType: "agent" },
  });
  expect(changed.body).toHaveProperty("data.body", expect.stringContaining("{{documentLink}}"));
  expect(JSON.stringify(changed.body)).not.toContain("onclick");

  // An emptied body refuses the update as a whole: the title sent with it isn't saved either, so
  // the draft still equals the earlier answer.
  const emptied = await api.call("PUT", path, { token, body: { body: "", title: "Lost" } });
  expect(emptied.body).toMatchObject({ code: "VALIDATION_FAILED", fields: ["body"] });
  expect((await api.call("GET", path, { token })).body).toEqual(changed.body);

  await api.call("DELETE", path, { token });
  expect((await api.call("GET", path, { token })).status).toBe(404);
  // The `_id` order gives the order of writing. There are three entries for four changes, as the
  // refused update logs nothing.
  const logs = await Logs.find({ agentId: user._id }).sort({ _id: 1 }).lean();
  expect(logs.map(({ action }) => action)).toEqual(
    ["created", "updated", "deleted"].map((verb) => `email.template.${verb}`),
  );
});

// The number 7 counts as an empty title, and a body that holds only a style sheet has nothing left
// after sanitising.
test.each([
  [{ title: 7 }, { message: "Taslak başlığı boş olamaz" }],
  [{ subject: "  " }, { message: "E-posta konusu boş olamaz" }],
  [{ body: "<style>p{}</style>" }, { message: "E-posta içeriği boş olamaz" }],
  [{ body: "<div>".repeat(300) }, { code: "HTML_TOO_COMPLEX" }],
  [{ category: "memo" }, { code: "VALIDATION_FAILED" }],
])("refuses a new draft %#", async (changes, body) => {
  const { token } = await signedIn("agent");
  const answer = await api.call("POST", PATH, { token, body: { ...DRAFT, ...changes } });
  expect(answer).toMatchObject({ status: 400, body });
});

test("the owner reaches all of the account's drafts, a team member only their own", async () => {
  const owner = await signedIn("agent");
  const member = await signedIn("team", { agentId: owner.user._id });
  const stranger = await signedIn("agent");
  const owners = await create(owner.token, { title: "Owner's", category: "invoice" });
  const members = await create(member.token, { title: "Member's" });
  const listed = async (token: string, query = "") =>
    (await api.call("GET", PATH + query, { token })).body as unknown;

  // Newest first: the member's draft was created second. The empty object stands for the owner's
  // draft, since the number of items must match too.
  expect(await listed(owner.token)).toMatchObject({ data: [{ title: "Member's" }, {}] });
  expect(await listed(owner.token, "?category=invoice")).toMatchObject({
    data: [{ title: "Owner's" }],
  });
  expect(await listed(member.token)).toMatchObject({ data: [{ title: "Member's" }] });
  // DELETE has to come last, because the owner's call in each round succeeds and the deletion
  // removes the draft that the other rounds need.
  for (const method of ["GET", "PUT", "DELETE"]) {
    expect((await api.call(method, owners, { token: member.token })).status).toBe(404);
    expect((await api.call(method, members, { token: stranger.token })).status).toBe(404);
    expect((await api.call(method, members, { token: owner.token })).status).toBe(200);
  }
});

test("the list carries no bodies, and an older desktop can't lose one", async () => {
  const { token, user } = await signedIn("agent");
  // Over 30,000 characters, so past the 20,000 that an older desktop gets with the list. Subject
  // and body name four variables, but only two different ones, hence a count of 2.
  const long = `<p>${"x".repeat(30_000)}{{companyName}}{{companyName}}{{currentDate}}</p>`;
  const path = await create(token, { title: "Long", subject: "{{companyName}}", body: long });
  await create(token, { title: "Short" });
  const list = async (headers?: Record<string, string>) =>
    (await api.call("GET", PATH, { token, headers })).body.data as { title: string }[];

  const listed = await list();
  expect(listed).toMatchObject([
    { title: "Short", ownerId: user.id, variableCount: 1 },
    { title: "Long", category: "default", variableCount: 2 },
  ]);
  for (const draft of listed) expect(draft).not.toHaveProperty("body");

  // It fills its dialogs from the list, and has no other way to a body.
  const headers = { "x-client-rev": "58" };
  expect(await list(headers)).toMatchObject([{ body: DRAFT.body }, { title: "Long", body: "" }]);
  const retyped = { title: "Retyped", body: "<p>Where is my text?</p>" };
  // The older desktop was shown an empty text for this draft, so saving its dialog would replace a
  // body that the user never saw.
  const refused = await api.call("PUT", path, { token, headers, body: retyped });
  expect(refused).toMatchObject({
    status: 409,
    body: { message: expect.stringContaining("update it") },
  });
  expect((await api.call("GET", path, { token })).body.data).toMatchObject({
    title: "Long",
    body: long,
  });
});
