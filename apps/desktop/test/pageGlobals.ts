/** The few browser globals that `src/shared` uses, for tests that run it in Node. */
import { vi } from "vitest";
import { API_CONFIG } from "../src/shared/api/config.ts";
import { type SignedInUser, storeSession } from "../src/shared/session/storedSession.ts";

/** Fresh storage, window and document. Call it before each test. */
export function installPageGlobals(apiUrl = "") {
  const stored = new Map<string, string>();
  const window = Object.assign(new EventTarget(), { location: { hash: "" } });
  const document = Object.assign(new EventTarget(), { hidden: false, hasFocus: vi.fn(() => true) });
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  vi.stubGlobal("window", window);
  vi.stubGlobal("document", document);
  vi.stubGlobal("navigator", { onLine: true });
  API_CONFIG.BASE_URL = apiUrl;
  return { stored, window, document };
}

/** Stores a test account's sign-in without calling `/auth`, which has a low rate limit. */
export function storeSignIn({
  token,
  user,
}: {
  token: string;
  user: { id: string; type: string };
}): void {
  storeSession({ token, user: { _id: user.id, type: user.type } as SignedInUser });
}

/** Lets the next matching request reach the server, but keeps its response until `release` is called. */
export function holdResponse(pattern: RegExp) {
  const realFetch = globalThis.fetch;
  let release!: () => void;
  let onAnswered!: () => void;
  const released = new Promise<void>((resolve) => (release = resolve));
  const answered = new Promise<void>((resolve) => (onAnswered = resolve));
  const spy = vi.spyOn(globalThis, "fetch").mockImplementation(async (url, init) => {
    if (!pattern.test(url as string)) return realFetch(url, init);
    spy.mockRestore();
    const response = await realFetch(url, init);
    onAnswered();
    await released;
    return response;
  });
  return { answered, release };
}
