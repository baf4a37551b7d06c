import mongoose from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../test/api.ts";
import { causeFault } from "../../test/failPoint.ts";
import { PASSWORD, signedIn } from "../../test/people.ts";
import { loadTestSettings } from "../../test/settings.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
  // The limits of a real installation.
  loadTestSettings({ AUTH_STATE_TIMEOUT_MS: "" });
});
afterAll(() => api.stop());

test("requests wait for a connection while all of them are busy for longer than a silent database may take", async () => {
  const { token, user } = await signedIn("agent");
  const slow = mongoose.connection.collection("slow");
  const delay = { blockConnection: true, blockTimeMS: 4_000 } as const;
  await causeFault(["find"], delay, { model: { collection: slow } });
  const queries = Array.from({ length: 50 }, () => slow.findOne());
  const body = { email: user.email, password: PASSWORD };
  const answers = await Promise.all([
    api.call("GET", "/companies", { token }),
    api.call("POST", "/auth/login", { body }),
  ]);
  await Promise.all(queries);
  expect(answers).toMatchObject([{ status: 200 }, { status: 200, body: { status: "success" } }]);
});
