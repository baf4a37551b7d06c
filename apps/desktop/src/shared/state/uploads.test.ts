/** Uploads on a slow line, against the real API with its limits on. */
import { type LiveApi, startLiveApi } from "@quorvex/server/test/live";
import { startTestStore, type TestStore } from "@quorvex/server/test/objectStore";
import { signedIn } from "@quorvex/server/test/people";
import { Files } from "@quorvex/server/records/documents/files";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { installPageGlobals, storeSignIn } from "../../../test/pageGlobals.ts";
import { clearAuthState } from "./asyncAction.ts";
import { uploadFile } from "./slices/files.ts";
import { store } from "./store.ts";

/**
 * Shared by the requests that are running. With six of them, each passes 210,000 × 5 / 6 = 175,000
 * bytes a step, so a scan of 5,000,000 bytes takes 29 steps, or 145 seconds.
 */
const BYTES_A_SECOND = 210_000;
/** A page has no more to one server. The others wait, and their timeout runs all the same. */
const CONNECTIONS = 6;
const STEP_SEC = 5;

/** The requests that the page has sent, and that haven't ended. */
let sent: SlowRequest[];
/**
 * How many requests have passed all their bytes but still wait for the real answer.
 */
let arriving: number;

/** An `XMLHttpRequest` on a line whose seconds pass only with `passTime`. */
class SlowRequest extends EventTarget {
  readonly upload = new EventTarget();
  timeout = 0;
  status = 0;
  #url = "";
  #type = "";
  #body = new Blob();
  #left = 0;
  #endsAt = 0;
  open(_method: string, url: string): void {
    this.#url = url;
  }
  setRequestHeader(_name: string, value: string): void {
    this.#type = value;
  }
  send(body: Blob): void {
    this.#body = body;
    this.#left = body.size;
    // Counted from `send`, not from the moment when one of the connections is free, so a waiting
    // request can expire before its first byte.
    this.#endsAt = Date.now() + this.timeout;
    sent.push(this);
  }
  pass(bytes: number): void {
    this.#left -= bytes;
    if (this.#left <= 0) void this.#arrive();
  }
  expire(): void {
    // A request without bytes left is waiting for its real answer, and ends with "load" instead.
    if (this.#left > 0 && Date.now() >= this.#endsAt) this.#end("timeout");
  }
  #end(event: string): void {
    // Makes a new array, so the loops in `passTime` can go on while a request ends inside them.
    sent = sent.filter((one) => one !== this);
    this.dispatchEvent(new Event(event));
  }
  async #arrive(): Promise<void> {
    arriving += 1;
    const headers = { "Content-Type": this.#type };
    const { status } = await fetch(this.#url, { method: "PUT", headers, body: this.#body });
    arriving -= 1;
    this.status = status;
    this.#end("load");
  }
}

const rows = () => Object.values(store.getState().files.uploads);
const isAsking = () =>
  arriving > 0 || rows().some(({ status }) => status === "presigning" || status === "confirming");

async function passTime(): Promise<void> {
  // At least one turn of the event loop passes, so that pending callbacks can send their requests.
  // The clock then stands still until the real servers have answered, and their speed doesn't
  // count against a timeout.
  do await new Promise((resolve) => setImmediate(resolve));
  while (isAsking());
  vi.setSystemTime(Date.now() + STEP_SEC * 1_000);
  const running = sent.slice(0, CONNECTIONS);
  // Bytes pass before timeouts are checked, so a request that finishes in its last step still
  // arrives.
  for (const one of running) one.pass((BYTES_A_SECOND * STEP_SEC) / running.length);
  for (const one of sent) one.expire();
}

let api: LiveApi;
let objects: TestStore;
beforeAll(async () => {
  objects = await startTestStore();
  api = await startLiveApi(objects.settings);
});
afterAll(async () => {
  await api.stop();
  await objects.stop();
});
beforeEach(async () => {
  installPageGlobals(api.url);
  vi.stubGlobal("XMLHttpRequest", SlowRequest);
  [sent, arriving] = [[], 0];
  // The tests share one store, and `uploadAll` expects rows for its own files alone.
  store.dispatch(clearAuthState());
  storeSignIn(await signedIn("agent"));
  // Only the date is faked: `setImmediate` and the network must go on for real.
  vi.useFakeTimers({ toFake: ["Date"] });
});
afterEach(() => void vi.useRealTimers());

const scans = (count: number, size: number) => {
  const bytes = new Uint8Array(size);
  return Array.from({ length: count }, (_, n) => new File([bytes], `scan ${n}.pdf`));
};
async function uploadAll(files: File[], meanwhile?: () => void): Promise<void> {
  const running = new Set(files);
  for (const file of files) {
    void store.dispatch(uploadFile({ pool: "pool", file })).then(() => running.delete(file));
  }
  // The rows must be there as soon as the dispatches return, so `meanwhile` runs before any time
  // has passed.
  expect(rows()).toHaveLength(files.length);
  meanwhile?.();
  while (running.size > 0) await passTime();
}

test("44 scans of 5 MB are all stored at 210 kB a second", async () => {
  await uploadAll(scans(44, 5_000_000));
  // An error takes the place of its row's status, so a failed run shows the reason.
  expect(new Set(rows().map(({ status, error }) => error ?? status))).toEqual(new Set(["done"]));
});

test("files that wait when somebody signs out don't go to the next person's account", async () => {
  // Signed in beforehand, so that `meanwhile` can switch accounts without waiting.
  const next = await signedIn("agent");
  await uploadAll(scans(10, 1_000), () => {
    store.dispatch(clearAuthState());
    storeSignIn(next);
  });
  expect(await Files.countDocuments({ ownerId: next.user._id })).toBe(0);
});
