/** A bad line loses answers, not only requests. The person presses again, against the real mobile API. */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { uploadFile } from "../lib/uploadFile";
import { endSession } from "../session/endSession";
import { clearAccessToken } from "../session/session";
import { getInstallId } from "../session/store";
import { errorOf } from "./apiError";
import { changePassword, login, totpEnable, totpSetup, verifyDeviceCode, verifyTotp } from "./auth";
import { authEvents } from "./authEvents";
import { openConversation, sendMessage } from "./chat";
import { removeContact } from "./employer";
import { acceptInviteItem, registerFromInvite, resolveInvite } from "./invites";
import { getMe, patchMe, setPushToken } from "./me";
import {
  completeAttachment,
  createRequest,
  presignAttachment,
  reopenRequest,
  replyRequest,
  withdrawRequest,
} from "./requests";

const device = vi.hoisted(() => ({ stored: new Map<string, string>(), apiUrl: "" }));

vi.mock("react-native", () => ({}));
vi.mock("expo-crypto", async () => ({ randomUUID: (await import("node:crypto")).randomUUID }));
vi.mock("./buildConfig", () => ({
  get API_ORIGIN() {
    return device.apiUrl;
  },
  APP_VERSION: "1.0.0",
}));
vi.mock("../device/deviceInfo", () => ({
  deviceInfo: async () => ({ installId: await getInstallId() }),
}));
vi.mock("../device/localFiles", () => ({
  localFiles: {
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

interface PhoneOwners {
  url: string;
  password: string;
  stop: () => Promise<void>;
  mailedCode: (email: string) => Promise<string>;
  newOwner: () => Promise<{ email: string; linkId: string; viewerLinkId: string }>;
  newInvitation: () => Promise<{ email: string; token: string; answers: { dob: string } }>;
  stored: (email: string) => Promise<object>;
  resolveRequest: (id: string) => Promise<void>;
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
  device.apiUrl = server.url;
  authEvents.on("signedOut", () => signOuts++);
}, COMPILE_TIMEOUT_MS);
beforeEach(async () => {
  await endSession();
  signOuts = 0;
});
afterAll(() => server.stop());

/** The person presses again as long as no answer comes. */
async function press<Data>(action: () => Promise<Data>): Promise<Data> {
  try {
    return await action();
  } catch (error) {
    const { status, sessionUnknown } = errorOf(error);
    if (status && !sessionUnknown) throw error;
    return press(action);
  }
}

/** The server sees every request. The phone never sees the answers to those with the numbers in `lost`. */
function loseAnswers(...lost: number[]): string[] {
  const calls: string[] = [];
  const realFetch = globalThis.fetch;
  vi.spyOn(globalThis, "fetch").mockImplementation(async (url, init) => {
    const answer = await realFetch(url, init);
    const path = new Request(url).url.split(server.url)[1];
    if (!path) return answer;
    calls.push(`${init?.method} ${path}`);
    if (!lost.includes(calls.length)) return answer;
    throw new TypeError("Network request failed");
  });
  return calls;
}

async function enterMailedCode(email: string, challengeId: string): Promise<void> {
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
  const fileId = await press(() =>
    uploadFile(letter, {
      presign: (file) => presignAttachment(linkId, file),
      complete: (id) => completeAttachment(linkId, id),
    }),
  );
  const { request } = await press(() => createRequest(questionOf(linkId, [fileId])));
  await press(() => replyRequest(linkId, request.id, "Thanks"));
  await press(() => replyRequest(linkId, request.id, "Thanks"));
  // The next start of the app renews the session, and so does the one after it.
  clearAccessToken();
  await press(getMe);
  clearAccessToken();
  await server.resolveRequest(request.id);
  await press(() => reopenRequest(linkId, request.id, "Still open"));
  await press(() => withdrawRequest(linkId, request.id));
  await press(() => removeContact(linkId, viewerLinkId));
  const { conversation } = await press(() => openConversation(linkId));
  await press(() => sendMessage(conversation.id, "Hello", "send-1"));
  clearAccessToken();
  await press(getMe);
  return email;
}

async function join(): Promise<string> {
  const { email, token, answers } = await server.newInvitation();
  const { items } = await press(() => resolveInvite(token));
  try {
    const step = await press(() => registerFromInvite(token, email, server.password));
    await enterMailedCode(email, step.challengeId);
  } catch (error) {
    // The screen then offers to sign in.
    if (errorOf(error).code !== "MOBILE_EMAIL_TAKEN") throw error;
    await signIn(email);
  }
  await press(() => acceptInviteItem(token, items[0]?.inviteId ?? "", answers));
  await press(getMe);
  return email;
}

describe("whichever answer is lost, nobody is signed out and nothing is stored twice", () => {
  test.each([
    ["work", work, { files: 1, threads: [["Thanks", "Thanks", "Still open"]], chatMessages: 1 }],
    ["joining a company", join, { files: 0, threads: [], chatMessages: 0 }],
  ])("%s", async (_name, session, content) => {
    const calls = loseAnswers();
    await session();
    for (const [index, call] of calls.entries()) {
      vi.restoreAllMocks();
      await endSession();
      loseAnswers(index + 1);
      const stored = await server.stored(await session());
      const expected = { links: 1, devices: 1, reusedTokens: false, ...content };
      expect({ call, signOuts, ...stored }).toEqual({ call, signOuts: 0, ...expected });
    }
  });
});

test("a request is stored once if its two answers are lost, and then that of the renewal", async () => {
  const { email, linkId } = await server.newOwner();
  await signIn(email);
  const calls = loseAnswers(1, 2, 4);
  await expect(createRequest(questionOf(linkId))).rejects.toThrow("no response");
  clearAccessToken();
  await press(() => createRequest(questionOf(linkId)));
  expect(calls[3]).toBe("POST /v1/auth/refresh");
  expect(await server.stored(email)).toMatchObject({ threads: [[]] });
});

test.each([1, 2, 3, 4, 5, 6])(
  "a password change and the authenticator need at most a new sign-in if answer %i is lost",
  async (lost) => {
    const { email } = await server.newOwner();
    await signIn(email);
    loseAnswers(lost);
    const password = "eight green payslips";
    await press(() => changePassword(server.password, password)).catch(() =>
      signIn(email, password),
    );
    const { otpauthUrl } = await press(totpSetup);
    const code = (ahead: 0 | 1) => server.authenticatorCode(otpauthUrl, ahead);
    await press(() => totpEnable(code(0))).catch(() => {});
    clearAccessToken();
    await press(getMe).catch(async () => {
      const step = await login(email, password);
      if (step.step === "totp") await verifyTotp({ challengeId: step.challengeId, code: code(1) });
    });
    expect((await getMe()).account.mfaEnabled).toBe(true);
    expect(signOuts).toBeLessThanOrEqual(1);
    expect(await server.stored(email)).toMatchObject({ devices: 1, reusedTokens: false });
  },
);
