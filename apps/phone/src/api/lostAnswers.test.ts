/** A bad line loses answers, not only requests. The person presses again, against the real mobile API. */
import * as authRoutes from "@quorvex/contracts/api/mobile/auth";
import * as chatRoutes from "@quorvex/contracts/api/mobile/chat";
import * as employeeRoutes from "@quorvex/contracts/api/mobile/employee";
import * as employerRoutes from "@quorvex/contracts/api/mobile/employer";
import * as joiningRoutes from "@quorvex/contracts/api/mobile/invites";
import * as meRoutes from "@quorvex/contracts/api/mobile/me";
import * as notificationRoutes from "@quorvex/contracts/api/mobile/notifications";
import * as requestRoutes from "@quorvex/contracts/api/mobile/requests";
import * as transferRoutes from "@quorvex/contracts/api/mobile/transfers";
import type { Route } from "@quorvex/contracts/api/route";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { TRANSLATORS } from "../i18n/translate";
import { errorText } from "../lib/errorText";
import { storeFile } from "../lib/uploadFile";
import { endSession } from "../session/endSession";
import { clearAccessToken, setAccessToken } from "../session/session";
import { signOutReason } from "../session/signOutReason";
import { getInstallId, markSignedIn, refreshToken } from "../session/store";
import { errorOf } from "./apiError";
import {
  changePassword,
  forgotPassword,
  login,
  regenerateBackupCodes,
  resetPassword,
  stepUpStart,
  stepUpVerify,
  totpDisable,
  totpEnable,
  totpSetup,
  verifyDeviceCode,
  verifyTotp,
} from "./auth";
import { authEvents } from "./authEvents";
import { deleteMessage, editMessage, markRead, openConversation, sendMessage } from "./chat";
import { markNoticeSeen } from "./employee";
import {
  completeFile,
  inviteViewer,
  presignFile,
  removeContact,
  saveEmployeeHours,
  setContactPermissions,
} from "./employer";
import { acceptInviteItem, registerFromInvite, resolveInvite } from "./invites";
import { confirmDiscovered, getDiscovered, leaveLink } from "./links";
import {
  deleteAccount,
  getMe,
  patchMe,
  removeDevice,
  requestDataExport,
  setPushToken,
  startEmailChange,
  verifyEmailChange,
} from "./me";
import { markRead as markNotificationsRead } from "./notifications";
import {
  completeAttachment,
  createRequest,
  presignAttachment,
  reopenRequest,
  replyRequest,
  withdrawRequest,
} from "./requests";
import {
  approveTransfer,
  cancelTransfer,
  createTransferCode,
  endArchiveAccess,
  listTransfers,
  rejectTransfer,
  revokeTransferCode,
  startTransfer,
} from "./transfers";
import { type ConfirmedWrite, type End, findArrived, sendWrite } from "./writes";

/**
 * Made by `vi.hoisted` so that the mock factories can use it. `apiUrl` is filled in once the
 * server runs.
 */
const device = vi.hoisted(() => ({ stored: new Map<string, string>(), apiUrl: "" }));

vi.mock("react-native", () => ({}));
vi.mock("expo-crypto", async () => ({ randomUUID: (await import("node:crypto")).randomUUID }));
vi.mock("./buildConfig", () => ({
  // A getter, because the address isn't known yet when the factory runs. A plain property would
  // keep the value from before the server's start.
  get API_ORIGIN() {
    return device.apiUrl;
  },
  APP_VERSION: "1.0.0",
}));
// The id comes from the app's own store, where it outlasts a sign-out. To the server, all sign-ins
// here come from one device.
vi.mock("../device/deviceInfo", () => ({
  deviceInfo: async () => ({ installId: await getInstallId() }),
}));
vi.mock("../device/localFiles", () => ({
  localFiles: {
    // Sends the string it is given as the content itself, so the test files hold their content in
    // `uri`: "%PDF" is 4 bytes, as their `size` says.
    put: async (url: string, bytes: string, headers: Record<string, string>) =>
      (await fetch(url, { method: "PUT", body: bytes, headers })).status,
  },
}));
vi.mock("../device/secrets", () => ({
  secrets: {
    read: async (key: string) => device.stored.get(key) ?? null,
    write: async (key: string, value: string) => device.stored.set(key, value),
    remove: async (key: string) => device.stored.delete(key),
  },
}));
vi.mock("@react-native-async-storage/async-storage", () => ({
  default: {
    getItem: async (key: string) => device.stored.get(key) ?? null,
    setItem: async (key: string, value: string) => device.stored.set(key, value),
    removeItem: async (key: string) => device.stored.delete(key),
  },
}));

/**
 * An employer who is signed in on this phone. The functions bring about a situation on the server
 * when a test asks for it, so that an owner starts without them.
 */
interface Owner {
  accountId: string;
  companyId: string;
  email: string;
  tokens: authRoutes.TokenTriple;
  linkId: string;
  viewerLinkId: string;
  employeeId: string;
  nextAgentCode: string;
  offerTransfer: () => Promise<string>;
  moveCompany: () => Promise<string>;
  employeeLink: () => Promise<string>;
  newJob: () => Promise<void>;
  otherDevice: () => Promise<string>;
  notification: () => Promise<string>;
}

/**
 * Written by hand to match the server's test helper. The import below is cast to it, so the
 * compiler won't notice if the two drift apart.
 */
interface PhoneOwners {
  url: string;
  password: string;
  stop: () => Promise<void>;
  mailedCode: (email: string) => Promise<string>;
  mailedText: (email: string) => Promise<string>;
  newOwner: () => Promise<{ email: string; linkId: string; viewerLinkId: string }>;
  signedInOwner: (installId: string) => Promise<Owner>;
  everythingOf: (owner: Owner) => Promise<object>;
  newInvitation: () => Promise<{ email: string; token: string; answers: { dob: string } }>;
  stored: (email: string) => Promise<object>;
  resolveRequest: (id: string) => Promise<void>;
  /**
   * The tests use `ahead` 0 to turn the authenticator on and 1 where a further code of the same
   * secret is needed.
   */
  authenticatorCode: (otpauthUrl: string, ahead: 0 | 1) => string;
}

// Not a static import, which would check the server's sources with the types of React Native.
const SERVER = "@quorvex/server/test/phoneOwners";

/** The import compiles the server's sources. */
const COMPILE_TIMEOUT_MS = 600_000;

let server: PhoneOwners;
let signOuts = 0;
beforeAll(async () => {
  const { startPhoneOwners } = (await import(SERVER)) as {
    startPhoneOwners: () => Promise<PhoneOwners>;
  };
  server = await startPhoneOwners();
  // Has to be set before the first request, because the mocked build config reads the address from
  // here.
  device.apiUrl = server.url;
  authEvents.on("signedOut", () => signOuts++);
}, COMPILE_TIMEOUT_MS);
beforeEach(async () => {
  await endSession();
  signOuts = 0;
});
afterAll(() => server.stop());

/**
 * `sendWrite` and `findArrived` get the same key, so a second press is treated as the continuation
 * of the first.
 */
const FORM = "form";

/** The person presses again as long as no answer comes. */
async function press<Data>(send: (clientId: string) => Promise<Data>): Promise<Data> {
  const result = await sendWrite(FORM, send);
  if (result.end === "done") return result.data;
  if (result.end === "over") throw new Error("signed out");
  // A status without `sessionUnknown` is a real answer from the server, and pressing again
  // wouldn't change it. No status, or a 401 after a renewal of unknown outcome, leads to another
  // press. This ends only when an answer comes, so a test may lose just a limited number of them.
  const { status, sessionUnknown } = errorOf(result.error);
  if (status && !sessionUnknown) throw result.error;
  return press(send);
}

/** The server sees every request. The phone never sees the answers to those with the numbers in `lost`. */
function loseAnswers(...lost: number[]): string[] {
  // Returned at once and filled as requests go out, so the caller can read it afterwards.
  const calls: string[] = [];
  // Taken before the spy is in place; looked up later, it would be the spy, which would then call
  // itself.
  const realFetch = globalThis.fetch;
  vi.spyOn(globalThis, "fetch").mockImplementation(async (url, init) => {
    // The request is awaited before its answer is dropped, so the server has done its work by
    // then.
    const answer = await realFetch(url, init);
    // What follows the server's address, such as "/v1/me". Requests to another address have no
    // such part and pass uncounted.
    const path = new Request(url).url.split(server.url)[1];
    if (!path) return answer;
    calls.push(`${init?.method} ${path}`);
    // The call has just been added, so the numbers start at 1.
    if (!lost.includes(calls.length)) return answer;
    // The error that React Native's `fetch` gives when the network fails.
    throw new TypeError("Network request failed");
  });
  return calls;
}

async function enterMailedCode(email: string, challengeId: string): Promise<void> {
  // Takes one mail at a time. A refused code has a status, and the next mail is tried; a lost
  // answer has none, and a new sign-in then has to go through without a code.
  const code = await server.mailedCode(email);
  try {
    await verifyDeviceCode(challengeId, code);
  } catch (error) {
    // The mail of a sign-in whose answer was lost can come first.
    if (errorOf(error).status) return enterMailedCode(email, challengeId);
    // The code is spent. The device is trusted now.
    expect(await login(email, server.password)).toMatchObject({ step: "done" });
  }
}

async function signIn(email: string, password = server.password): Promise<void> {
  // After a lost answer the login runs again and may start a second challenge. The one used here
  // belongs to the last answer that arrived.
  const step = await press(() => login(email, password));
  if (step.step === "device_code") await enterMailedCode(email, step.challengeId);
}

const questionOf = (linkId: string, attachmentIds?: string[]) =>
  ({
    linkId,
    kind: "question",
    payload: { message: "When is payday?" },
    attachmentIds,
  }) as const;

/** Resolves with the person's address, like the next one. */
async function work(): Promise<string> {
  const { email, linkId, viewerLinkId } = await server.newOwner();
  await signIn(email);
  await press(() => patchMe({ locale: "en" }));
  await press(() => setPushToken("apns", "push-token"));
  const letter = { uri: "%PDF", name: "letter.pdf", mime: "application/pdf", size: 4 };
  const presign = (file: Parameters<typeof presignAttachment>[1]) =>
    presignAttachment(linkId, file);
  // The whole upload is repeated if any of its answers is lost, and still one file may be stored
  // in the end.
  const fileId = await press(() => storeFile(letter, { presign }));
  await press(() => completeAttachment(linkId, fileId));
  const question = questionOf(linkId, [fileId]);
  // `press` hands over a client id, by which the server can tell a repeat from a new request.
  const { request } = await press((id) => createRequest(question, id));
  // The same text is sent twice on purpose. These are two replies, and both have to be stored,
  // while a repeat of either after a lost answer must not add a third.
  await press((id) => replyRequest(request.id, { linkId, text: "Thanks" }, id));
  await press((id) => replyRequest(request.id, { linkId, text: "Thanks" }, id));
  // The next start of the app renews the session, and so does the one after it.
  clearAccessToken();
  await press(getMe);
  clearAccessToken();
  // Only a request that has been resolved can be reopened, so the server does that first.
  await server.resolveRequest(request.id);
  await press((id) => reopenRequest(request.id, { linkId, text: "Still open" }, id));
  await press(() => withdrawRequest(linkId, request.id));
  await press(() => removeContact(linkId, viewerLinkId));
  const { conversation } = await press(() => openConversation(linkId));
  // The id is fixed outside `press`, so all repeats carry "send-1" and the message is stored once.
  await press(() => sendMessage(conversation.id, "Hello", "send-1"));
  clearAccessToken();
  // A last renewal shows that the session has survived whatever was lost before.
  await press(getMe);
  return email;
}

async function join(): Promise<string> {
  const { email, token, answers } = await server.newInvitation();
  const { items } = await press(() => resolveInvite(token));
  try {
    // If the answer is lost, the account exists already and the second press is refused as "email
    // taken". `press` throws that refusal, and the catch signs in instead.
    const step = await press(() => registerFromInvite(token, email, server.password));
    await enterMailedCode(email, step.challengeId);
  } catch (error) {
    // The screen then offers to sign in.
    if (errorOf(error).code !== "MOBILE_EMAIL_TAKEN") throw error;
    await signIn(email);
  }
  await press(() => acceptInviteItem(token, items[0]?.inviteId ?? "", answers));
  // Fails if joining has left the phone without a working session.
  await press(getMe);
  return email;
}

describe("whichever answer is lost, nobody is signed out and nothing is stored twice", () => {
  // The last column is what the server must hold after an undisturbed run and after each disturbed
  // one.
  test.each([
    ["work", work, { files: 1, threads: [["Thanks", "Thanks", "Still open"]], chatMessages: 1 }],
    ["joining a company", join, { files: 0, threads: [], chatMessages: 0 }],
  ])("%s", async (_name, session, content) => {
    // The first run loses nothing and just records the requests. Each of them then gets a run of
    // its own in which its answer is lost.
    const calls = loseAnswers();
    await session();
    for (const [index, call] of calls.entries()) {
      // Takes off the spy of the round before. Otherwise the new one would wrap it, and the list
      // being looped over would grow with every request.
      vi.restoreAllMocks();
      await endSession();
      // The index starts at 0 and the numbers at 1, so the first round loses the first answer.
      loseAnswers(index + 1);
      // The session resolves with the address of the owner or guest it created, so the counts
      // belong to this round alone.
      const stored = await server.stored(await session());
      const expected = { links: 1, devices: 1, reusedTokens: false, ...content };
      // `call` stands on both sides so that a failure names the request whose answer was lost.
      expect({ call, signOuts, ...stored }).toEqual({ call, signOuts: 0, ...expected });
    }
  });
});

test("a request is stored once if its two answers are lost, and then that of the renewal", async () => {
  const { email, linkId } = await server.newOwner();
  await signIn(email);
  // Set up after the sign-in, so the count starts with the request. Answers 1 and 2 belong to the
  // first press and its automatic repeat. Number 3 is the second press, refused for want of an
  // access token, and 4 is the renewal.
  const calls = loseAnswers(1, 2, 4);
  const send = (id: string) => createRequest(questionOf(linkId), id);
  expect(await sendWrite(FORM, send)).toMatchObject({ end: "failed" });
  clearAccessToken();
  await press(send);
  expect(calls[3]).toBe("POST /v1/auth/refresh");
  // One thread without replies: the question was stored once, although it was sent several times.
  expect(await server.stored(email)).toMatchObject({ threads: [[]] });
});

test.each([1, 2, 3, 4, 5, 6])(
  "a password change and the authenticator need at most a new sign-in if answer %i is lost",
  async (lost) => {
    const { email } = await server.newOwner();
    await signIn(email);
    loseAnswers(lost);
    const password = "eight green payslips";
    // A lost answer can mean that the password has changed and the old tokens are dead. Signing in
    // with the new password works only if the change has arrived.
    await press(() => changePassword(server.password, password)).catch(() =>
      signIn(email, password),
    );
    const { otpauthUrl } = await press(totpSetup);
    const code = (ahead: 0 | 1) => server.authenticatorCode(otpauthUrl, ahead);
    // The outcome is ignored here, because after a lost answer the authenticator may be on or off.
    // The check of `mfaEnabled` below decides.
    await press(() => totpEnable(code(0))).catch(() => {});
    clearAccessToken();
    await press(getMe).catch(async () => {
      const step = await login(email, password);
      // Code 0 was used to turn the authenticator on, so the sign-in takes the other one.
      if (step.step === "totp") await verifyTotp({ challengeId: step.challengeId, code: code(1) });
    });
    expect((await getMe()).account.mfaEnabled).toBe(true);
    expect(signOuts).toBeLessThanOrEqual(1);
    expect(await server.stored(email)).toMatchObject({ devices: 1, reusedTokens: false });
  },
);

/**
 * Collects the routes from all tables that these modules export and leaves out lists and
 * functions. A route added to a table is included by itself; a new module has to be added here.
 */
const ROUTES = [
  authRoutes,
  chatRoutes,
  employeeRoutes,
  employerRoutes,
  joiningRoutes,
  meRoutes,
  notificationRoutes,
  requestRoutes,
  transferRoutes,
]
  .flatMap((family) => Object.values(family))
  .filter((table) => typeof table === "object" && !Array.isArray(table))
  .flatMap((table) => Object.values(table as Record<string, Route>));
/**
 * Drops the first three characters, so "/v1/auth/login" with POST becomes "POST /auth/login", the
 * form used in the lists below.
 */
const nameOf = ({ method, path }: Route): string => `${method} ${path.slice("/v1".length)}`;

/** They read, or prepare what isn't used yet. */
const CHANGE_NOTHING = new Set([
  "POST /auth/logout",
  "POST /auth/totp/setup",
  "POST /auth/step-up/start",
  "POST /auth/step-up/verify",
  "POST /invites/resolve-code",
  "POST /conversations/open",
  "POST /requests/uploads/presign",
  "POST /companies/:linkId/files/presign",
  "POST /companies/:linkId/payruns/:batchId/download",
  "POST /companies/:linkId/employees/:employeeId/payslips/:pubId/preview",
  "POST /companies/:linkId/employees/:employeeId/payslips/:pubId/download",
  "POST /employments/:linkId/documents/download",
  "POST /employments/:linkId/documents/preview",
  "POST /employer/transfers/lookup",
]);
/** Covered above, step by step: what gets lost here is followed by a new sign-in. */
const SIGN_IN = new Set([
  "POST /auth/login",
  "POST /auth/device/verify",
  "POST /auth/totp/verify",
  "POST /auth/refresh",
  "POST /invites/:token/register",
  "POST /invites/:token/items/:inviteId/accept",
]);

/**
 * The text of `advice` is either the English error text or the reason for a sign-out, such as
 * "password" or "deletion". `playWrite` compares it with both.
 */
interface Scene {
  send: (clientId: string) => Promise<unknown>;
  /** What the text says, and what the person then does, if nobody can tell. */
  advice?: [text: string, action: () => Promise<unknown>];
}

const confirmedBy =
  <Data>({ email }: Owner, write: ConfirmedWrite<Data>) =>
  async (): Promise<Data> => {
    // Asks first whether the earlier press arrived, before the person has to confirm anything. If
    // it did, its result is returned and nothing is sent.
    const arrived = await findArrived(FORM, write);
    if (arrived) return arrived;
    // Every press that gets this far fetches a step-up token of its own, since a spent one is
    // refused.
    const { challengeId, method } = await stepUpStart(write.action);
    const code = method === "totp" ? nextCode() : await server.mailedCode(email);
    const { password } = server;
    return write.send((await stepUpVerify({ challengeId, password, code })).stepUpToken);
  };

let nextCode = (): string => "";
/** New backup codes can replace the first code, so the second is the authenticator's. */
async function turnAuthenticatorOn(): Promise<void> {
  const { otpauthUrl } = await totpSetup();
  const { backupCodes } = await totpEnable(server.authenticatorCode(otpauthUrl, 0));
  // A scene may need two codes. The first call of `nextCode` takes the backup code; the list is
  // then empty, and the second falls back to the authenticator.
  const codes = backupCodes.slice(0, 1);
  nextCode = () => codes.pop() ?? server.authenticatorCode(otpauthUrl, 1);
}

/**
 * Preparation is sent under a fixed id, apart from the ids that `sendWrite` gives to the write
 * under test.
 */
const askQuestion = async ({ linkId }: Owner) =>
  (await createRequest(questionOf(linkId), "earlier-question")).request.id;
const say = async ({ linkId }: Owner) => {
  const { conversation } = await openConversation(linkId);
  const { message } = await sendMessage(conversation.id, "Hello", "earlier-message");
  return { conversationId: conversation.id, messageId: message.id, seq: message.seq };
};
/**
 * The function that prepares the upload is passed in, so attachments and company files share this
 * helper.
 */
const upload = ({ linkId }: Owner, presign: typeof presignAttachment) =>
  storeFile(
    { uri: "%PDF", name: "letter.pdf", mime: "application/pdf", size: 4 },
    { presign: (file) => presign(linkId, file) },
  );
const NEW_PASSWORD = "eight green payslips";

/**
 * The keys have to equal the names from `nameOf`, which the coverage test checks. A scene is
 * prepared before anything gets lost, so the loss hits just what `send` does.
 */
const WRITES: Record<string, (owner: Owner) => Promise<Scene> | Scene> = {
  "POST /auth/password/forgot": ({ email }) => ({ send: () => forgotPassword(email) }),
  "POST /auth/password/reset": async ({ email }) => {
    await forgotPassword(email);
    // The token follows "#t=" in the mailed link and consists of letters, digits, underscores and
    // hyphens.
    const token = /#t=([\w-]+)/u.exec(await server.mailedText(email))?.[1] ?? "";
    return {
      send: () => resetPassword(token, NEW_PASSWORD),
      advice: [
        "No answer, so your new password may already be saved. Try to sign in with it.",
        () => login(email, NEW_PASSWORD).catch(() => resetPassword(token, NEW_PASSWORD)),
      ],
    };
  },
  "PUT /auth/password": ({ email }) => ({
    // If just the answer was lost, the old session is dead and the second press ends in a sign-out
    // with the reason "password". If the request was lost, the second press simply goes through.
    send: () => changePassword(server.password, NEW_PASSWORD),
    advice: [
      "password",
      async () => {
        const step = await login(email, NEW_PASSWORD);
        // The device is still trusted, so the new password alone is enough.
        expect(step.step).toBe("done");
      },
    ],
  }),
  "POST /auth/totp/enable": async () => {
    const { otpauthUrl } = await totpSetup();
    // The code is worked out anew for each press.
    return { send: () => totpEnable(server.authenticatorCode(otpauthUrl, 0)) };
  },
  "POST /auth/totp/disable": async (owner) => {
    await turnAuthenticatorOn();
    return { send: confirmedBy(owner, totpDisable()) };
  },
  "POST /auth/totp/backup-codes": async (owner) => {
    await turnAuthenticatorOn();
    return { send: confirmedBy(owner, regenerateBackupCodes()) };
  },
  "PATCH /me": () => ({ send: () => patchMe({ locale: "tr" }) }),
  "POST /me/email-change": (owner) => ({
    send: confirmedBy(owner, startEmailChange(`new-${owner.email}`)),
  }),
  "POST /me/email-change/verify": async (owner) => {
    const email = `new-${owner.email}`;
    const { challengeId } = await confirmedBy(owner, startEmailChange(email))();
    // The second code is mailed to the new address, while the confirmation above used the owner's
    // current one.
    const code = await server.mailedCode(email);
    return { send: () => verifyEmailChange(challengeId, code, email) };
  },
  "DELETE /me/devices/:id": async (owner) => {
    // Another device, so that removing it doesn't end the session of this phone.
    const id = await owner.otherDevice();
    return { send: () => removeDevice(id) };
  },
  "PUT /me/devices/current/push": () => ({ send: () => setPushToken("apns", "push-token") }),
  "POST /me/export": (owner) => ({ send: confirmedBy(owner, requestDataExport()) }),
  "DELETE /me": (owner) => ({
    send: confirmedBy(owner, deleteAccount()),
    advice: ["deletion", () => expect(login(owner.email, server.password)).rejects.toThrow("401")],
  }),
  "POST /requests": ({ linkId }) => ({ send: (id) => createRequest(questionOf(linkId), id) }),
  "POST /requests/:id/messages": async (owner) => {
    const request = await askQuestion(owner);
    const reply = { linkId: owner.linkId, text: "Thanks" };
    return { send: (id) => replyRequest(request, reply, id) };
  },
  "POST /requests/:id/withdraw": async (owner) => {
    const request = await askQuestion(owner);
    return { send: () => withdrawRequest(owner.linkId, request) };
  },
  "POST /requests/:id/reopen": async (owner) => {
    const request = await askQuestion(owner);
    await server.resolveRequest(request);
    const reply = { linkId: owner.linkId, text: "Still open" };
    return { send: (id) => reopenRequest(request, reply, id) };
  },
  "POST /requests/uploads/:fileId/complete": async (owner) => {
    // Stops before the completion, which is the write under test.
    const fileId = await upload(owner, presignAttachment);
    return { send: () => completeAttachment(owner.linkId, fileId) };
  },
  "POST /conversations/:id/messages": async (owner) => {
    const { conversationId } = await say(owner);
    return { send: (id) => sendMessage(conversationId, "Are you there?", id) };
  },
  "POST /conversations/:id/read": async (owner) => {
    const { conversationId, seq } = await say(owner);
    return { send: () => markRead(conversationId, seq) };
  },
  "PATCH /messages/:id": async (owner) => {
    const { messageId } = await say(owner);
    return { send: () => editMessage(messageId, "Good evening") };
  },
  "DELETE /messages/:id": async (owner) => {
    const { messageId } = await say(owner);
    return { send: () => deleteMessage(messageId) };
  },
  "POST /employments/:linkId/notice/seen": async (owner) => {
    const transferId = await owner.moveCompany();
    // The notice is marked as seen through an employee link, not through the owner's company link.
    const linkId = await owner.employeeLink();
    return { send: () => markNoticeSeen(linkId, transferId) };
  },
  "POST /companies/:linkId/employees/:employeeId/hours": ({ linkId, employeeId }) => ({
    // The id goes into the entry itself, because `saveEmployeeHours` has no parameter for it.
    send: (clientId) =>
      saveEmployeeHours(linkId, employeeId, { periodKey: "this", hours: 142, clientId }),
  }),
  "POST /companies/:linkId/files/:fileId/complete": async (owner) => {
    const fileId = await upload(owner, presignFile);
    return { send: () => completeFile(owner.linkId, fileId) };
  },
  "POST /companies/:linkId/contacts": (owner) => ({
    send: confirmedBy(
      owner,
      inviteViewer(owner.linkId, { email: "viewer@example.com", permissions: [] }),
    ),
  }),
  "PUT /companies/:linkId/contacts/:id/permissions": (owner) => {
    // Both presses would carry the same expected version. `confirmedBy` therefore looks for the
    // change before it sends again.
    const change = { permissions: ["view.payments" as const], expectedVersion: 0 };
    return {
      send: confirmedBy(owner, setContactPermissions(owner.linkId, owner.viewerLinkId, change)),
    };
  },
  "DELETE /companies/:linkId/contacts/:id": ({ linkId, viewerLinkId }) => ({
    send: () => removeContact(linkId, viewerLinkId),
  }),
  "POST /links/discovered/:candidateId/confirm": async (owner) => {
    // Creates something to discover; the list has to hold a candidate before one can be confirmed.
    await owner.newJob();
    const id = (await getDiscovered()).items[0]?.candidateId ?? "";
    return { send: () => confirmDiscovered(id, { dob: "1990-01-01" }) };
  },
  "POST /links/:linkId/leave": ({ linkId }) => ({ send: () => leaveLink(linkId) }),
  "POST /notifications/read": async (owner) => {
    const id = await owner.notification();
    return { send: () => markNotificationsRead({ ids: [id] }) };
  },
  "POST /employer/transfers": (owner) => ({
    send: confirmedBy(owner, startTransfer(owner.linkId, { toAgentCode: owner.nextAgentCode })),
  }),
  "POST /employer/transfers/code": (owner) => ({
    send: confirmedBy(owner, createTransferCode(owner.linkId)),
  }),
  "POST /employer/transfers/code/revoke": async (owner) => {
    // There has to be a code before one can be revoked, so it is created and confirmed first.
    await confirmedBy(owner, createTransferCode(owner.linkId))();
    return { send: confirmedBy(owner, revokeTransferCode(owner.linkId)) };
  },
  "POST /employer/transfers/:id/approve": async (owner) => {
    const id = await owner.offerTransfer();
    return { send: confirmedBy(owner, approveTransfer(owner.linkId, id)) };
  },
  "POST /employer/transfers/:id/reject": async (owner) => {
    const id = await owner.offerTransfer();
    return { send: confirmedBy(owner, rejectTransfer(owner.linkId, id, "We stay.")) };
  },
  "POST /employer/transfers/:id/cancel": async (owner) => {
    const start = startTransfer(owner.linkId, { toAgentCode: owner.nextAgentCode });
    // The transfer is started for real, with a confirmation of its own, and its id is what the
    // scene cancels.
    const { transfer } = await confirmedBy(owner, start)();
    return { send: confirmedBy(owner, cancelTransfer(owner.linkId, transfer.id)) };
  },
  "DELETE /employer/transfers/archive-access/:id": async (owner) => {
    // The move leaves an archive behind, and the list of transfers gives the id of its access.
    await owner.moveCompany();
    const id = (await listTransfers(owner.linkId)).archives[0]?.id ?? "";
    return { send: confirmedBy(owner, endArchiveAccess(owner.linkId, id)) };
  },
};

/** Until the mocks are restored, the route's requests or its answers get lost, also those of the app's own repeat. */
function lose(name: string, lost: "answer" | "request"): void {
  const [method, path = ""] = name.split(" ");
  // Each named part matches one path segment: "/me/devices/:id" becomes "/v1/me/devices/[^/]+" at
  // the end of the path. Because of that end, "/requests" doesn't match the messages of a request.
  const pattern = new RegExp(`/v1${path.replaceAll(/:\w+/gu, "[^/]+")}$`, "u");
  const realFetch = globalThis.fetch;
  vi.spyOn(globalThis, "fetch").mockImplementation(async (url, init) => {
    const { pathname } = new URL(new Request(url).url);
    // The method has to match as well, so a GET by which the app asks whether a write has arrived
    // still gets through.
    const isLost = init?.method === method && pattern.test(pathname);
    // For a lost answer the server does the work before the error is thrown. For a lost request it
    // isn't called at all.
    if (!isLost || lost === "answer") {
      const answer = await realFetch(url, init);
      if (!isLost) return answer;
    }
    throw new TypeError("Network request failed");
  });
}

/**
 * Plays one write for a new owner, loses what `lost` names, then does what a person would do, and
 * resolves with all that the server holds for that owner. The runs can be compared because each
 * starts from the same state.
 */
async function playWrite(name: string, lost?: "answer" | "request"): Promise<object> {
  await endSession();
  // The session is made for this phone's install id and stored by hand, which spares each run the
  // sign-in with its mailed code.
  const owner = await server.signedInOwner(await getInstallId());
  setAccessToken(owner.tokens);
  await refreshToken.set(owner.tokens.refreshToken);
  await markSignedIn();
  const { send, advice } = (await WRITES[name]?.(owner)) ?? {};
  if (!send) throw new Error(`nothing covers ${name}`);
  // Comes after the scene is prepared, as preparation may use the same route.
  if (lost) lose(name, lost);
  const first: End<unknown> = await sendWrite(FORM, send);
  // The line works again from here on, so the next press gets an answer.
  vi.restoreAllMocks();
  if (first.end === "failed") {
    // Anything but a loss is an unexpected refusal and fails the test.
    if (!errorOf(first.error).isLost) throw first.error;
    const text = errorText(first.error, TRANSLATORS.en);
    // If the error text is the expected advice, the person follows it and doesn't press again.
    if (advice && text === advice[0]) await advice[1]();
    else
      await press(send).catch(async (error: unknown) => {
        // The write has ended the session, and the sign-in screen says why.
        const reason = signOutReason();
        // A sign-out is accepted only with the reason that the scene announces; otherwise the
        // error counts as a failure.
        if (reason !== advice?.[0]) throw error;
        await advice[1]();
      });
  }
  return server.everythingOf(owner);
}

describe("every write", () => {
  const writes = ROUTES.filter(({ method }) => method !== "GET").map(nameOf);

  test("is covered", () => {
    const covered = [...Object.keys(WRITES), ...CHANGE_NOTHING, ...SIGN_IN];
    // Sorted lists are compared whole, so a route without a scene, an entry without a route and a
    // route listed twice all fail.
    expect(covered.toSorted()).toEqual(writes.toSorted());
  });

  test.each(Object.keys(WRITES))("%s counts once", async (name) => {
    // The undisturbed run sets the standard. A write that was stored twice, or not at all, makes
    // the state after a loss differ from it.
    const expected = await playWrite(name);
    expect(await playWrite(name, "answer")).toEqual(expected);
    expect(await playWrite(name, "request")).toEqual(expected);
  });
});
