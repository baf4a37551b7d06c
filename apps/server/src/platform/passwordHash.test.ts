import { execFileSync } from "node:child_process";
import { closeSync, openSync } from "node:fs";
import { mkdtemp, open, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type * as Bcrypt from "bcrypt";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { startTestMobileApi, type TestMobileApi } from "../../test/mobileApi.ts";
import { makeTeamMember, signedIn } from "../../test/people.ts";
import { LoginAttempts } from "../records/accounts/loginAttempts.ts";
import { RateLimitHits } from "../records/core/rateLimitHits.ts";

const hashes = vi.hoisted(() => ({ heldBy: "", started: 0 }));

/** While they are held, each hash occupies its background thread: it opens a pipe to which nobody writes. */
vi.mock("bcrypt", async (original) => {
  const real = await original<typeof Bcrypt>();
  const afterHold =
    <Values extends unknown[], Result>(run: (...values: Values) => Promise<Result>) =>
    async (...values: Values) => {
      hashes.started += 1;
      if (hashes.heldBy) await (await open(hashes.heldBy)).close();
      return run(...values);
    };
  const compare = (password: string, stored: string) => real.compare(password, stored);
  const hash = (password: string, cost: number) => real.hash(password, cost);
  return { ...real, compare: afterHold(compare), hash: afterHold(hash) };
});

let api: TestMobileApi;
let folder: string;
beforeAll(async () => {
  api = await startTestMobileApi({ MOBILE_RATE_DISABLE: "", DATABASE_TIMEOUT_MS: "30000" });
  folder = await mkdtemp(join(tmpdir(), "hashes-"));
});
afterAll(async () => {
  await api.stop();
  await rm(folder, { recursive: true });
});

async function whileHeld(work: () => Promise<void>): Promise<void> {
  const pipe = join(folder, "pipe");
  execFileSync("mkfifo", [pipe]);
  Object.assign(hashes, { heldBy: pipe, started: 0 });
  try {
    await work();
  } finally {
    hashes.heldBy = "";
    const writer = openSync(pipe, "r+");
    await rm(pipe);
    closeSync(writer);
  }
}

test("a signed-in person is answered while another account's hashes fill the line", async () => {
  const [owner, other] = await Promise.all([signedIn("agent"), signedIn("agent")]);
  const member = await makeTeamMember({ agentId: owner.user._id });
  const { call } = api.main;
  const change = (number: number) =>
    call("PUT", "/team/member/password", {
      token: owner.token,
      body: { memberId: member._id, newPassword: `${number} green envelopes` },
    });
  let changes: ReturnType<typeof change>[] = [];
  await whileHeld(async () => {
    changes = Array.from({ length: 10 }, (_, number) => change(number));
    await expect.poll(() => hashes.started).toBe(2);
    expect((await call("GET", "/auth/me", { token: other.token })).status).toBe(200);
    expect(hashes.started).toBe(2);
  });
  const answers = await Promise.all(changes);
  expect(new Set(answers.map(({ status }) => status))).toEqual(new Set([200]));
});

test("a network that fills the line is turned away, and its sign-ins don't count", async () => {
  const [{ phone }, { phone: elsewhere }] = await Promise.all([api.signedIn(), api.signedIn()]);
  await phone.data("POST /auth/password/forgot", phone.login);
  const token = await phone.mailed(/#t=([\w-]+)/u);
  phone.tokens = undefined;
  // One connection has many addresses.
  const from = (number: number) => ({ "x-forwarded-for": `2001:db8::${number}` });
  const signIn = (headers: Record<string, string>) =>
    phone.ask("POST /auth/login", phone.credentials(), headers);

  const outcomes: string[] = [];
  let resets: Promise<unknown>[] = [];
  let others: Promise<string> | undefined;
  await whileHeld(async () => {
    resets = Array.from({ length: 503 }, async (_, number) => {
      const body = { token, newPassword: "short" };
      outcomes.push(await phone.outcome("POST /auth/password/reset", body, from(number)));
    });
    await expect.poll(() => outcomes).toEqual(["429 MOBILE_RATE_LIMITED"]);
    others = elsewhere.outcome("POST /auth/login", elsewhere.credentials());
    const { status, body } = await signIn(from(1_000));
    expect([status, body]).toMatchObject([429, { code: "MOBILE_RATE_LIMITED", retryAfter: 60 }]);
  });
  expect(await others).toBe("200");
  await Promise.all(resets);
  expect((await LoginAttempts.findById(phone.login.email))?.fails).toBe(0);
  const counted = await RateLimitHits.find({ _id: /^mob:login:.*2001:db8/u });
  expect(counted.map(({ hits }) => hits)).toEqual([0, 0]);
  expect((await signIn(from(1_000))).status).toBe(200);
});
