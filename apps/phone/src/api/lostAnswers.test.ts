/** A bad line loses answers, not only requests. The person presses again, against the real mobile API. */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { endSession } from "../session/endSession";
import { clearAccessToken } from "../session/session";
import { getInstallId } from "../session/store";
import { errorOf } from "./apiError";
import { login, verifyDeviceCode } from "./auth";
import { authEvents } from "./authEvents";
import { openConversation, sendMessage } from "./chat";
import { getMe, patchMe } from "./me";
import { createRequest, reopenRequest, replyRequest } from "./requests";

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
  newOwner: () => Promise<{ email: string; linkId: string; stored: () => Promise<object> }>;
  resolveRequest: (id: string) => Promise<void>;
}

// Not a static import, which would check the server's sources with the types of React Native.
const SERVER = "@quorvex/server/test/phoneOwners";

let server: PhoneOwners;
beforeAll(async () => {
  const { startPhoneOwners } = (await import(SERVER)) as {
    startPhoneOwners: () => Promise<PhoneOwners>;
  };
  server = await startPhoneOwners();
  device.apiUrl = server.url;
});
afterAll(() => server.stop());

/** One answer is lost, so the second attempt must succeed. */
async function press<Data>(action: () => Promise<Data>): Promise<Data> {
  try {
    return await action();
  } catch (error) {
    const { status, sessionUnknown } = errorOf(error);
    if (status && !sessionUnknown) throw error;
    return action();
  }
}

/** The server sees every request. The phone never sees the answer to the one with the number `lost`. */
function loseAnswer(lost: number): string[] {
  const calls: string[] = [];
  const realFetch = globalThis.fetch;
  vi.spyOn(globalThis, "fetch").mockImplementation(async (url, init) => {
    const answer = await realFetch(url, init);
    const path = new Request(url).url.split(server.url)[1];
    if (!path) return answer;
    calls.push(`${init?.method} ${path}`);
    if (calls.length !== lost) return answer;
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

async function signIn(email: string): Promise<void> {
  const step = await press(() => login(email, server.password));
  if (step.step !== "done") await enterMailedCode(email, step.challengeId);
}

/** Returns what the server has stored, and the calls that it took. */
async function wholeSession(lost: number) {
  await endSession();
  const { email, linkId, stored } = await server.newOwner();
  const calls = loseAnswer(lost);

  await signIn(email);
  await press(() => patchMe({ locale: "en" }));
  const question = { linkId, kind: "question", payload: { message: "When is payday?" } } as const;
  const { request } = await press(() => createRequest(question));
  await press(() => replyRequest(linkId, request.id, "Thanks"));
  await press(() => replyRequest(linkId, request.id, "Thanks"));
  // The next start of the app renews the session, and so does the one after it.
  clearAccessToken();
  await press(getMe);
  clearAccessToken();
  await server.resolveRequest(request.id);
  await press(() => reopenRequest(linkId, request.id, "Still open"));
  const { conversation } = await press(() => openConversation(linkId));
  await press(() => sendMessage(conversation.id, "Hello", "send-1"));
  clearAccessToken();
  await press(getMe);

  vi.restoreAllMocks();
  return { calls, stored: await stored() };
}

test("whichever answer of a session is lost, nobody is signed out and nothing is stored twice", async () => {
  let signOuts = 0;
  authEvents.on("signedOut", () => signOuts++);
  const { calls } = await wholeSession(0);
  expect(calls.filter((call) => call.endsWith("/auth/refresh"))).toHaveLength(3);
  for (const [index, name] of calls.entries()) {
    const { stored } = await wholeSession(index + 1);
    expect({ name, signOuts, ...stored }).toEqual({
      name,
      signOuts: 0,
      threads: [["Thanks", "Thanks", "Still open"]],
      chatMessages: 1,
      devices: 1,
      reusedTokens: false,
    });
  }
});
