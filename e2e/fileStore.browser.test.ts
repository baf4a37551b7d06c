/** A file's way between a real page and the object store, which are different origins. */
import { readFile } from "node:fs/promises";
import type { StorageReport } from "@quorvex/contracts/api/files";
import type { StoredFile } from "@quorvex/contracts/file";
import { callerAt } from "@quorvex/server/test/httpCaller";
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { launchBrowser, openPage } from "@quorvex/test-kit/browser";
import { startSystem, type System } from "@quorvex/server/test/wholeSystem/system";

/**
 * The letters outside ASCII test the name's way into the download header and back.
 */
const NAME = "Maaş bordrosu Işık.pdf";
const CONTENT = "%PDF £ ğ";

let system: System;
let browser: Browser;
beforeAll(async () => {
  [system, browser] = await Promise.all([startSystem(), launchBrowser()]);
});
afterAll(() => Promise.all([system.stop(), browser.close()]));

test("a file is uploaded from a page, filed, shared, downloaded under its name and deleted", async () => {
  const { token, user } = await system.signIn();
  // Each call through this helper must report success, so a failed step stops the test where it
  // happens.
  async function ask<Body>(method: string, path: string, body?: object): Promise<Body> {
    const answer = await callerAt(system.apiUrl)(method, path, { token, body });
    expect(answer.body).toMatchObject({ success: true });
    return answer.body as Body;
  }
  const used = async () => (await ask<StorageReport>("GET", "/files/storage-stats")).quota.used;
  // Later figures are compared with this one, so the system needn't start with empty storage.
  const usedBefore = await used();
  const watched = await openPage(browser);
  const { page } = watched;
  await page.goto(system.mailUrl);

  // Counted in bytes, not characters: `CONTENT` has 8 characters, but "£" and "ğ" take two bytes
  // each in UTF-8, which makes 10.
  const size = Buffer.byteLength(CONTENT);
  const { fileId, uploadUrl } = await ask<{ fileId: string; uploadUrl: string }>(
    "POST",
    "/files/presign-upload",
    { pool: "pool", originalName: NAME, mime: "application/pdf", size },
  );
  // The request must come from within the page, because only a browser applies the rules for
  // requests to another origin. Node's `fetch` would succeed without the store's permission.
  const status = await page.evaluate(
    async ({ url, text }) => {
      const body = new Blob([text], { type: "application/pdf" });
      return (await fetch(url, { method: "PUT", body })).status;
    },
    { url: uploadUrl, text: CONTENT },
  );
  expect(status).toBe(200);
  await ask("POST", "/files/confirm-upload", { fileId });
  expect(await used()).toBe(usedBefore + size);

  const path = `/files/${fileId}`;
  const folder = await ask<{ data: { _id: string } }>("POST", "/file-folders", { name: "Ekim" });
  await ask("PATCH", `${path}/move`, { folderId: folder.data._id });
  // The signed-in user may carry the ID under either name.
  const targetId = user["id"] ?? user["_id"];
  await ask("POST", `${path}/share`, { targets: [{ targetType: "user", targetId }] });
  const inFolder = () => ask<{ items: StoredFile[] }>("GET", `/files?folderId=${folder.data._id}`);
  expect((await inFolder()).items).toMatchObject([{ _id: fileId, sharedWith: [{ targetId }] }]);

  const { downloadUrl } = await ask<{ downloadUrl: string }>("GET", `${path}/download`);
  // The wait begins before the navigation, or a quick download could be missed.
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    page.evaluate((url) => location.assign(url), downloadUrl),
  ]);
  expect(download.suggestedFilename()).toBe(NAME);
  expect(await readFile(await download.path(), "utf8")).toBe(CONTENT);

  await ask("DELETE", path);
  expect([(await inFolder()).items, await used()]).toEqual([[], usedBefore]);
  // The link was signed before the deletion, yet it must not bring the file back.
  expect((await fetch(downloadUrl)).status).toBe(404);
  // Signed addresses grant access to whoever holds them, so their signature must stay out of the
  // logs.
  expect(system.logs()).not.toContain("X-Amz-Signature");
});
