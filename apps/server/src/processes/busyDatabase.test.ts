import mongoose from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../test/api.ts";
import { PASSWORD, signedIn } from "../../test/people.ts";
import { loadTestSettings } from "../../test/settings.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
  // The limits of a real installation.
  loadTestSettings({ AUTH_STATE_TIMEOUT_MS: "" });
});
afterAll(() => api.stop());

/** Delays these commands, on `collection` only if it is named. */
async function delayCommands(failCommands: string[], blockTimeMS: number, collection?: string) {
  const admin = mongoose.connection.getClient().db("admin");
  const namespace = collection && `${mongoose.connection.name}.${collection}`;
  const data = { failCommands, namespace, blockConnection: true, blockTimeMS };
  await admin.command({ configureFailPoint: "failCommand", mode: "alwaysOn", data }, {});
}

test("requests wait for a connection while all of them are busy for longer than a silent database may take", async () => {
  const { token, user } = await signedIn("agent");
  await delayCommands(["find"], 4_000, "slow");
  const slow = mongoose.connection.collection("slow");
  const queries = Array.from({ length: 50 }, () => slow.findOne());
  const body = { email: user.email, password: PASSWORD };
  const answers = await Promise.all([
    api.call("GET", "/companies", { token }),
    api.call("POST", "/auth/login", { body }),
  ]);
  await Promise.all(queries);
  expect(answers).toMatchObject([{ status: 200 }, { status: 200, body: { status: "success" } }]);
});
