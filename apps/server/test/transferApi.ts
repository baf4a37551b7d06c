import { afterAll, beforeAll } from "vitest";
import type { Caller } from "./httpCaller.ts";
import { type LiveApi, startLiveApi } from "./live.ts";
import { startTestMail, type TestMail } from "./mail.ts";
import { startTestStore, type TestStore } from "./objectStore.ts";
import { TRANSFER_SETTINGS } from "./transfers.ts";

/** Runs an API with sockets, mail and an object store for the tests of one file. */
export function withTransferApi() {
  let api: LiveApi;
  let mail: TestMail;
  let store: TestStore;
  beforeAll(async () => {
    [mail, store] = await Promise.all([startTestMail(), startTestStore()]);
    api = await startLiveApi({ ...TRANSFER_SETTINGS, ...mail.settings, ...store.settings });
  });
  afterAll(async () => {
    await api.stop();
    await Promise.all([mail.stop(), store.stop()]);
  });
  const call: Caller = (...args) => api.call(...args);
  return { call, url: () => api.url, nextMail: (to: string) => mail.next(to) };
}
