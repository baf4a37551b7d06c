/*
 * Signs in, kills and restarts the API and the worker, then lists companies with the token from
 * before the restart.
 */
import { expect, test } from "vitest";
import { startSystem } from "./system.ts";

test("the demonstration data and a sign-in survive a restart", async () => {
  const system = await startSystem();
  try {
    const { api } = await system.signIn();
    await system.restart();
    const { data } = await api.call<{ data: unknown[] }>("GET", "/companies");
    expect(data.length).toBeGreaterThan(0);
  } finally {
    await system.stop();
  }
});
