import { afterAll, beforeAll } from "vitest";
import type { Caller } from "./httpCaller.ts";
import { type LiveApi, startLiveApi } from "./live.ts";
import { startTestMail, type TestMail } from "./mail.ts";
import { startTestStore, type TestStore } from "./objectStore.ts";
import { loadTestSettings } from "./settings.ts";
import { TRANSFER_SETTINGS } from "./transfers.ts";

/** Runs an API with sockets, mail and an object store for the tests of one file. */
export function withTransferApi() {
  let api: LiveApi;
  let mail: TestMail;
  let store: TestStore;
  const environment = () => ({ ...TRANSFER_SETTINGS, ...mail.settings, ...store.settings });
  beforeAll(async () => {
    [mail, store] = await Promise.all([startTestMail(), startTestStore()]);
    api = await startLiveApi(environment());
  });
  afterAll(async () => {
    await api.stop();
    await Promise.all([mail.stop(), store.stop()]);
  });
  const call: Caller = (...args) => api.call(...args);
  /** Replaces the changes of the call before. Without an argument, it only undoes them. */
  const changeSettings = (changes: Readonly<Record<string, string>> = {}) =>
    void loadTestSettings({ REDIS_URL: api.redis.url, ...environment(), ...changes });
  return { call, changeSettings, url: () => api.url, nextMail: (to: string) => mail.next(to) };
}
