/*
 * Runs the live channel end to end: one real API server is shared by all the tests, and clients
 * connect to it with signed tokens. Most tests open connections, cause a change, and then compare
 * refusal codes, session end codes or counts of received events. Because the server and its limits
 * outlive a single test, tests sign in their own people instead of sharing accounts. Where the
 * clock matters, only `Date` or only `setTimeout` is faked, so that the network traffic goes on
 * while time stands still.
 */
import type { TeamPresence } from "@quorvex/contracts/api/presence";
import { type JWTPayload, SignJWT } from "jose";
import { Types } from "mongoose";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { eventually } from "../../../test/eventually.ts";
import {
  connect,
  disconnectAll,
  type LiveApi,
  type LiveClient,
  startLiveApi,
} from "../../../test/live.ts";
import { makeTeamMember, signedIn } from "../../../test/people.ts";
import { TEST_VALUES } from "../../../test/settings.ts";
import { forgetAccountState } from "../../core/access/accountState.ts";
import { raise } from "../../core/notifications/notify.ts";
import { activityNew } from "../../core/realtime/activityNew.ts";
import { publish } from "../../core/realtime/desktopBridge.ts";
import { R } from "../../core/realtime/rooms.ts";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { type TeamMember, Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { MAX_PER_USER } from "./policy.ts";

let api: LiveApi;
beforeAll(async () => {
  // The handshake table below is judged against revision 13: 12 is refused, while 13 and "13abc"
  // pass.
  api = await startLiveApi({ MIN_CLIENT_REV: "13", REALTIME_DEV_ORIGINS: "" });
});
afterEach(() => {
  // Repeated here because a test that fails halfway never reaches its own `useRealTimers`, and the
  // next one would inherit a frozen clock.
  vi.useRealTimers();
  disconnectAll();
});
afterAll(() => api.stop());

/**
 * Adds no claim of its own, so a token has an expiry or a wrong `userId` only if the test passes
 * one. It uses the server's secret; otherwise each case would end as a bad signature.
 */
const sign = (claims: JWTPayload) =>
  new SignJWT(claims)
    .setProtectedHeader({ alg: "HS256" })
    .sign(new TextEncoder().encode(TEST_VALUES.JWT_SECRET));
/**
 * Token times are whole seconds, and rounding down means that `inSeconds(1)` lies at most one
 * second ahead. It follows a faked `Date`.
 */
const inSeconds = (seconds: number) => Math.floor(Date.now() / 1_000) + seconds;
/**
 * Turns a refusal into a plain string instead of a rejection, so that `Promise.all` over many
 * handshakes yields every result and doesn't stop at the first refusal.
 */
const outcome = (...args: [unknown, Parameters<typeof connect>[2]?]) =>
  connect(api.url, ...args).then(
    () => "connected",
    ({ message }: Error) => message,
  );

/** Sends what the client's types don't allow. */
const sendRaw = ({ socket }: LiveClient, event: string, payload?: unknown): Promise<unknown> =>
  socket.emitWithAck(event as "notification:ack", payload);

/**
 * The codes are read only after the disconnect, when no further one can arrive. An empty list
 * means that the connection was cut without a `session:end` event.
 */
async function endedWith(client: LiveClient): Promise<string[]> {
  await eventually(() => expect(client.socket.connected).toBe(false));
  return client.events("session:end").map(({ code }) => code);
}

/**
 * Four connected people: the owner, two team members of that owner, and an agent who has nothing
 * to do with them. `Promise.all` keeps their order, which is the order of the numbers from
 * `counts`.
 */
async function connectedOffice(ownerType: "agent" | "employer" = "agent") {
  const owner = await signedIn(ownerType);
  const agentId = owner.user._id;
  const people = [
    owner,
    await signedIn("team", { agentId }),
    await signedIn("team", { agentId }),
    await signedIn("agent"),
  ] as const;
  const clients = await Promise.all(people.map(({ token }) => connect(api.url, token)));
  const [, member] = people;
  /** How many of this event the owner, the member, a colleague and a stranger have received. */
  async function counts(event: Parameters<LiveClient["events"]>[0]): Promise<number[]> {
    // Flushing comes before counting, since a zero proves nothing while an event may still be on
    // its way. The counts add up over the whole test and are not reset between calls.
    await Promise.all(clients.map((client) => client.flush()));
    return clients.map((client) => client.events(event).length);
  }
  return { owner, member, ownerClient: clients[0] as LiveClient, counts };
}

// prettier-ignore
const HANDSHAKES: [string, claims: JWTPayload, account: Partial<TeamMember>, rev: unknown, string][] = [
  ["no revision", {}, {}, undefined, "connected"],
  ["a revision with a suffix", {}, {}, "13abc", "connected"],
  ["an old revision", {}, {}, 12, "CLIENT_OUTDATED"],
  ["a revision that is no number", {}, {}, { toString: 1 }, "CLIENT_REV_INVALID"],
  ["an expired token", { exp: 1 }, {}, 13, "TOKEN_EXPIRED"],
  ["a token that is not valid yet", { nbf: 9e9 }, {}, 13, "TOKEN_NOT_ACTIVE"],
  ["a token without a person", { userId: 7 }, {}, 13, "TOKEN_INVALID"],
  ["an unknown account", { userId: "a".repeat(24) }, {}, 13, "USER_NOT_FOUND"],
  ["a removed member", {}, { status: "removed" }, 13, "ACCOUNT_INACTIVE"],
  ["an older token version", {}, { tokenVersion: 1 }, 13, "TOKEN_REVOKED"],
  ["a temporary password", {}, { mustChangePassword: true }, 13, "PASSWORD_CHANGE_REQUIRED"],
];

test.each(HANDSHAKES)("a handshake with %s", async (_name, claims, account, rev, expected) => {
  const { user } = await signedIn("team", account);
  // A row's claims are spread last and so replace the real `userId`, as in the row with 7. The
  // token is sent inside double quotes, and the rows that expect "connected" show that this form
  // is accepted.
  expect(await outcome(`"${await sign({ userId: user.id, ...claims })}"`, { rev })).toBe(expected);
});

test("a missing or forged token gets its code; a bad origin is refused without one", async () => {
  const { token } = await signedIn("agent");
  expect(await outcome('""')).toBe("TOKEN_MISSING");
  expect(await outcome(`${token}x`)).toBe("TOKEN_INVALID");
  // The origin is checked in `allowRequest`, before there is a socket that could carry a code,
  // hence the bare transport error.
  expect(await outcome(token, { headers: { origin: "http://localhost:5173" } })).toBe(
    "websocket error",
  );
});

test("a whole office reconnects from one address at once, and one person only 60 times a minute", async () => {
  // With the clock frozen no allowance refills, so the limits are hit at exact numbers however
  // slowly the handshakes run.
  vi.useFakeTimers({ toFake: ["Date"] });
  const headers = { "x-forwarded-for": "203.0.113.7" };
  const tries = (token: string, count: number) =>
    Promise.all(Array.from({ length: count }, () => outcome(token, { headers })));
  const { token } = await signedIn("agent");
  // The first 100 fail authentication and so use up only the address's allowance, not the
  // person's. Of the next 61, one exceeds the person's 60. Others may be refused for too many open
  // connections, so only the `RATE_LIMITED` answers are counted.
  const outcomes = [...(await tries("", 100)), ...(await tries(token, 61))];
  expect(outcomes.filter((code) => code === "websocket error")).toEqual([]);
  expect(outcomes.filter((code) => code === "RATE_LIMITED")).toHaveLength(1);
  expect(await outcome((await signedIn("agent")).token, { headers })).toBe("connected");
});

test("simultaneous handshakes can't exceed a person's limit, and a closed connection frees its place", async () => {
  const { token, user } = await signedIn("agent");
  const outcomes = await Promise.all(
    Array.from({ length: MAX_PER_USER + 2 }, () => outcome(token)),
  );
  expect(outcomes.filter((code) => code !== "connected")).toEqual([
    "TOO_MANY_CONNECTIONS",
    "TOO_MANY_CONNECTIONS",
  ]);
  disconnectAll();
  // The server frees a place when it sees the transport close, which is later than the client's
  // own disconnect. Connecting again without this wait could still meet the limit.
  await eventually(() => expect(api.live.connectionsOf(user.id)).toBe(0));
  expect(await outcome(token)).toBe("connected");
});

test("a connection ends when its token expires, but not when the expiry overflows a timer", async () => {
  const { user } = await signedIn("agent");
  // Frozen so that the token with one second left can't expire during its own handshake. Real
  // time, restored afterwards, then carries it past its expiry.
  vi.useFakeTimers({ toFake: ["Date"] });
  // 40 days are 3,456,000,000 ms, more than the 2,147,483,647 ms a Node timer can hold. A longer
  // delay is cut to 1 ms, which would end this connection almost at once.
  const lasting = await connect(
    api.url,
    await sign({ userId: user.id, exp: inSeconds(40 * 86_400) }),
  );
  const expiring = await connect(api.url, await sign({ userId: user.id, exp: inSeconds(1) }));
  vi.useRealTimers();
  expect(await endedWith(expiring)).toEqual(["TOKEN_EXPIRED"]);
  // Checked after the other connection has ended, by which time an overflowed timer would have
  // fired.
  expect(lasting.socket.connected).toBe(true);
});

test("client events are checked, and the 21st of a burst ends the connection whatever its name", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const client = await connect(api.url, (await signedIn("agent")).token);
  expect(await sendRaw(client, "notification:ack", { id: "a".repeat(23) })).toEqual({ ok: false });
  expect(await sendRaw(client, "presence:ping", { state: "busy" })).toEqual({ ok: false });
  expect(await sendRaw(client, "chat:typing", null)).toEqual({ ok: false, code: "BAD_REQUEST" });
  // The rejection is swallowed because these calls may never be answered, and an unhandled one
  // would fail the test run.
  const unanswered = (event: string) => void sendRaw(client, event).catch(() => {});
  // Three events came before, and these 16 make 19. The valid one below is the 20th and still gets
  // its answer; the last "join" is the 21st.
  for (let sent = 3; sent < 19; sent += 1) unanswered(sent % 2 ? "join" : "error");
  expect(await sendRaw(client, "notification:ack", { id: "a".repeat(24) })).toEqual({ ok: true });
  unanswered("join");
  expect(await endedWith(client)).toEqual(["RATE_LIMITED"]);
});

test("a client that asks to join again and again loses its connection", async () => {
  const client = await connect(api.url, (await signedIn("agent")).token);
  // Writes raw join packets such as `0/3,`, each for another namespace. The client's own join
  // counts as the first, so the fifth of these is the sixth in all, one over `MOST_JOINS`.
  for (let sent = 0; sent < 5; sent += 1) client.socket.io.engine.write(`0/${sent},`);
  expect(await endedWith(client)).toEqual([]);
});

test.each([
  [{ status: "removed" }, "ACCOUNT_INACTIVE"],
  [{ mustChangePassword: true }, "PASSWORD_CHANGE_REQUIRED"],
  [{ tokenVersion: 1 }, "TOKEN_REVOKED"],
] as const)("after %j elsewhere, the sweep ends the connection with %s", async (change, code) => {
  const { token, user } = await signedIn("team");
  const client = await connect(api.url, token);
  // Written straight to the database, as another process would do it, so that nothing tells this
  // process to drop its cached state.
  await Teams.updateOne({ _id: user._id }, change);
  // Past the minute for which the account's state is cached.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 61_000 });
  await api.live.sweep();
  vi.useRealTimers();
  expect(await endedWith(client)).toEqual([code]);
});

test("an account change in this process drops the person's connections at once, without a code", async () => {
  const { token, user } = await signedIn("agent");
  const client = await connect(api.url, token);
  // Unlike the sweep, this path sends no `session:end`, so the list of codes stays empty.
  forgetAccountState(user._id);
  expect(await endedWith(client)).toEqual([]);
});

test("the sweep moves a member into and out of company rooms", async () => {
  const { owner, member, counts } = await connectedOffice();
  await owner.company.set({ teamID: member.user._id }).save();
  await member.company.set({ teamID: undefined }).save();
  // Rooms are worked out at the handshake, so the open connections keep their old ones until the
  // sweep.
  await api.live.sweep();
  const signal = (companyId: string) =>
    toRooms([R.company(companyId), null], "company:transferring", { companyId });
  await signal(owner.company.id);
  expect(await counts("company:transferring")).toEqual([1, 1, 0, 0]);
  await signal(member.company.id);
  expect(await toRooms(["", null], "company:transferring", { companyId: "" })).toBe(false);
  // Totals of both signals: the member got the first, for the company just joined, but not the
  // second, for the company just left. The owner got both.
  expect(await counts("company:transferring")).toEqual([2, 1, 0, 0]);
});

test("an inbox item is signalled to exactly the people who see it, also over the phone's bridge", async () => {
  const { owner, member, ownerClient, counts } = await connectedOffice();
  const item = { code: "p60Due", channel: "deadline.eps", agentId: owner.user._id } as const;
  const ownerHas = (count: number) =>
    eventually(() => expect(ownerClient.events("notification:new")).toHaveLength(count));
  await raise({ ...item, dedupeKey: "personal", audience: "user", recipientId: owner.user._id });
  await ownerHas(1);
  await raise({ ...item, dedupeKey: "company", companyId: member.company._id });
  // The same `dedupeKey` again, which must not signal a second time: the owner's count below is 2,
  // not 3.
  await raise({ ...item, dedupeKey: "company", companyId: member.company._id });
  await ownerHas(2);
  publish({ type: "notification", agentId: owner.user.id, dedupeKey: "company" });
  await ownerHas(3);
  // The owner has the personal item, the company item and the bridged signal. The member lacks
  // only the personal one.
  expect(await counts("notification:new")).toEqual([3, 2, 0, 0]);
});

test("a burst of log rows sends the first at once and the newest at the window's end", async () => {
  const { owner, member, ownerClient, counts } = await connectedOffice();
  const row = { agentId: owner.user._id, companyId: member.company._id, createdAt: new Date() };
  // Faked only now, because connecting needs real timers; they return before `counts`, which waits
  // for the network.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  for (const _id of ["first", "second", "newest"])
    await activityNew({ ...row, _id, category: "Payroll" });
  // Sent last on purpose: had this category been let through, its id would have taken the place of
  // "newest" at the window's end.
  expect(await activityNew({ ...row, _id: new Types.ObjectId(), category: "Auth" })).toBe(false);
  vi.advanceTimersByTime(1_000);
  vi.useRealTimers();
  expect(await counts("activity:new")).toEqual([2, 2, 0, 0]);
  expect(ownerClient.events("activity:new").map(({ id }) => id)).toEqual(["first", "newest"]);
});

async function presenceSeenBy(token: string): Promise<TeamPresence> {
  return ((await api.call("GET", "/presence/team", { token })).body as { data: TeamPresence }).data;
}

test("an agent's office sees each person's combined state, live and on request", async () => {
  const owner = await signedIn("agent");
  const member = await signedIn("team", { agentId: owner.user._id });
  await makeTeamMember({ agentId: owner.user._id, status: "removed" });
  const watcher = await connect(api.url, member.token);
  const [desk, laptop] = [await connect(api.url, owner.token), await connect(api.url, owner.token)];
  // Looks at the latest update about the owner, since earlier states stay in the client's list.
  const ownerIs = (state: string) =>
    eventually(() =>
      expect(
        watcher.events("presence:update").findLast(({ id }) => id === owner.user.id)?.state,
      ).toBe(state),
    );

  await ownerIs("online");
  await sendRaw(laptop, "presence:ping", { state: "away" });
  // `toMatchObject` also compares the length of an array, so the removed member would make this
  // fail. The owner is still online because one active connection outweighs the one that is away.
  expect((await presenceSeenBy(member.token)).people).toMatchObject([
    { id: owner.user.id, role: "agent", name: `Ada ${owner.user.lastName}`, state: "online" },
    { id: member.user.id, role: "team", name: member.user.email, state: "online" },
  ]);
  // Only the laptop remains, so its "away" becomes the owner's state.
  desk.socket.disconnect();
  await ownerIs("away");
  laptop.socket.disconnect();
  await ownerIs("offline");
  expect((await Users.findById(owner.user._id).lean())?.lastSeenAt).toBeInstanceOf(Date);
});

test("an employer's people see only themselves and get no presence updates", async () => {
  const { member, counts } = await connectedOffice("employer");
  const { canSeeTeam, people } = await presenceSeenBy(member.token);
  expect([canSeeTeam, people.map(({ id }) => id)]).toEqual([false, [member.user.id]]);
  // The fourth client is the unrelated agent, who isn't one of the employer's people, so that
  // count is left out.
  expect((await counts("presence:update")).slice(0, 3)).toEqual([0, 0, 0]);
});
