/*
 * Tests the revision checks over real HTTP, with one route behind clientVersion alone and one that
 * adds requireClientRev. The server starts once, and each test loads its own MIN_CLIENT_REV before
 * calling, which works because the middleware reads the settings on every request.
 */
import express from "express";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { type ListeningServer, listen } from "../../platform/requests/httpServer.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { clientVersion, requireClientRev } from "./clientRevision.ts";

let server: ListeningServer;
beforeAll(async () => {
  loadTestSettings();
  const app = express().use(clientVersion);
  app.get("/ordinary", (_req, res) => void res.json({}));
  app.get("/pay-run", requireClientRev, (_req, res) => void res.json({}));
  server = await listen(app, 0, "127.0.0.1");
});
afterAll(() => server.stop());

const visit = (path: string, rev?: string) =>
  fetch(`http://127.0.0.1:${server.port}${path}`, {
    ...(rev !== undefined && { headers: { "x-client-rev": rev } }),
  });

// "13abc" is read as 13, which isn't below 13, so both calls pass. "new" gives no revision: the
// ordinary call passes, but the pay run counts it as 0 and refuses. A minimum of "-1" is raised to
// 0, which turns the check off, so even -5 passes.
describe.each([
  // Columns: MIN_CLIENT_REV, the desktop's revision, the status of an ordinary call, the status of a pay
  // run.
  ["13", "12", 426, 426],
  ["13", "12.9", 426, 426],
  ["13", "13abc", 200, 200],
  ["13", "new", 200, 426],
  ["13", undefined, 200, 426],
  ["", undefined, 200, 200],
  ["-1", "-5", 200, 200],
])("with MIN_CLIENT_REV %j, revision %j", (lowest, rev, ordinary, payRun) => {
  test(`gets ${ordinary} and ${payRun}`, async () => {
    loadTestSettings({ MIN_CLIENT_REV: lowest });
    expect((await visit("/ordinary", rev)).status).toBe(ordinary);
    expect((await visit("/pay-run", rev)).status).toBe(payRun);
  });
});

test("the refusal says in both languages what to do", async () => {
  loadTestSettings({ MIN_CLIENT_REV: "13" });
  // The minimum comes back as the number 13, though the setting is text.
  expect(await (await visit("/ordinary", "1")).json()).toEqual({
    success: false,
    code: "CLIENT_OUTDATED",
    minClientRev: 13,
    message:
      "Uygulamanızın sürümü eski. Lütfen Quorvex uygulamasını güncelleyin. / Your Quorvex app is out of date. Please update it.",
  });
});
