import { afterAll, beforeAll, expect, test } from "vitest";
import { EmailVerifyTokens } from "../../records/accounts/emailVerifyTokens.ts";
import { type UserRecord, Users } from "../../records/accounts/users.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { startTestMail, type TestMail } from "../../../test/mail.ts";
import { makeUser } from "../../../test/people.ts";
import { resendLink } from "./confirmationLinks.ts";

let api: TestApi;
let mail: TestMail;
beforeAll(async () => {
  mail = await startTestMail();
  api = await startTestApi(mail.settings);
});
afterAll(async () => {
  await api.stop();
  await mail.stop();
});

const post = (path: string, body: object) => api.call("POST", `/auth/email/${path}`, { body });
const resend = ({ email }: UserRecord) => post("resend", { email });
const mailsTo = ({ email = "" }: UserRecord) =>
  mail.messages().filter(({ to }) => to.includes(email)).length;

async function nextToken({ email = "" }: UserRecord): Promise<string> {
  const [link = ""] = (await mail.next(email)).links;
  return link.split("#t=")[1] ?? "";
}

const INVALID = { status: 400, body: { success: false, code: "EMAIL_VERIFY_TOKEN_INVALID" } };

test("a new link invalidates the older one, with at most three an hour", async () => {
  const user = await makeUser({ emailVerifiedAt: null });
  const tokens: string[] = [];
  for (let count = 0; count < 3; count += 1) {
    expect((await resend(user)).body.success).toBe(true);
    tokens.push(await nextToken(user));
  }
  expect(await post("verify", { token: tokens[1] })).toMatchObject(INVALID);
  await resendLink(user.email ?? "", {});
  expect(mailsTo(user)).toBe(3);
  // A mail that failed doesn't count.
  const [newest] = await EmailVerifyTokens.find({ userId: user._id }).sort({ createdAt: -1 });
  await EmailVerifyTokens.updateOne({ _id: newest?._id }, { mailFailed: true });
  await resend(user);
  expect((await post("verify", { token: await nextToken(user) })).body.success).toBe(true);
});

test("other addresses get no mail, and the same response", async () => {
  const confirmed = await makeUser({ emailVerifiedAt: new Date() });
  const neverAsked = await makeUser();
  const disabled = await makeUser({ emailVerifiedAt: null, status: "inactive" });
  const nobody = await post("resend", { email: "nobody@office.test" });
  for (const user of [confirmed, neverAsked, disabled]) {
    expect((await resend(user)).body).toEqual(nobody.body);
    await resendLink(user.email ?? "", {});
    expect(mailsTo(user)).toBe(0);
  }
});

test("concurrent uses of a link confirm once; an expired link confirms nothing", async () => {
  const user = await makeUser({ emailVerifiedAt: null });
  await resend(user);
  const token = await nextToken(user);
  const expiresAt = new Date(Date.now() - 1);
  await EmailVerifyTokens.updateOne({ userId: user._id }, { expiresAt });
  expect(await post("verify", { token })).toMatchObject(INVALID);
  expect(await post("verify/check", { token })).toMatchObject(INVALID);

  await EmailVerifyTokens.updateOne(
    { userId: user._id },
    { expiresAt: new Date(Date.now() + 60_000) },
  );
  const answers = await Promise.all([1, 2, 3].map(() => post("verify", { token })));
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(1);
  expect((await Users.findById(user._id))?.emailVerifiedAt).toBeInstanceOf(Date);
  expect((await mail.next(user.email ?? "")).subject).toBe("Welcome to Quorvex");
});
