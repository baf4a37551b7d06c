/** What needs a real browser: the two hooks that every screen uses, and the upload to the object store. */
import { launchBrowser } from "@quorvex/test-kit/browser";
import { startTestApi } from "@quorvex/server/test/api";
import { startTestStore } from "@quorvex/server/test/objectStore";
import { signedIn } from "@quorvex/server/test/people";
import { build } from "esbuild";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from "vitest";
import type { HooksPage } from "../../../test/hooksPage.tsx";

let browser: Browser;
let script: string;
let page: Page;

const click = (name: string) => page.getByRole("button", { name }).click();
const shown = (label: string) => expect.poll(() => page.getByLabel(label).textContent());
const requested = () =>
  page.evaluate(() => (window as unknown as HooksPage).requests.map(({ name }) => name));

async function settle(index: number, rows: string[] | null): Promise<void> {
  await expect.poll(async () => (await requested()).length).toBeGreaterThan(index);
  await page.evaluate(
    (answer) => (window as unknown as HooksPage).requests[answer.index]?.settle(answer.rows),
    { index, rows },
  );
}

beforeAll(async () => {
  const { outputFiles } = await build({
    entryPoints: [`${import.meta.dirname}/../../../test/hooksPage.tsx`],
    bundle: true,
    write: false,
    conditions: ["quorvex"],
    define: { "import.meta.env": "{}" },
  });
  script = outputFiles[0]?.text ?? "";
  browser = await launchBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  page = await browser.newPage();
  await page.addScriptTag({ content: script });
  return () => page.close();
});

test("useLoad: a retry after a failure, and a failed reload that keeps the rows", async () => {
  await shown("rows").toBe("loading fetching");
  await settle(0, null);
  await shown("rows").toBe("failed BROKEN");
  await click("Reload");
  await shown("rows").toBe("loading fetching");
  await settle(1, ["a"]);
  await click("Reload");
  await shown("rows").toBe("loaded a fetching");
  await settle(2, null);
  await shown("rows").toBe("loaded a BROKEN");
  expect(await requested()).toEqual(["A1", "A1", "A1"]);
});

test("useLoad: another page keeps the rows, another company doesn't, and a late answer is dropped", async () => {
  await settle(0, ["a"]);
  await click("Next page");
  await shown("rows").toBe("loaded a fetching");
  await click("Company B");
  await shown("rows").toBe("loading fetching");
  await settle(2, []);
  await settle(1, ["late"]);
  await click("Reload");
  await shown("rows").toBe("empty fetching");
  expect(await requested()).toEqual(["A1", "A2", "B2", "B2"]);
});

test("useLoad: what a write has answered isn't replaced by an older answer", async () => {
  await settle(0, ["a"]);
  await click("Write");
  await shown("rows").toBe("loaded written");
  await click("Reload");
  await click("Write");
  await settle(1, ["older"]);
  await shown("rows").toBe("loaded written fetching");
  await settle(2, ["newer"]);
  await shown("rows").toBe("loaded newer");
  expect(await requested()).toEqual(["A1", "A1", "A1"]);
});

test("useAction: a double click sends once, and a failure can be tried again", async () => {
  await settle(0, []);
  await click("Save twice");
  await shown("action").toBe("pending");
  await settle(1, null);
  await shown("action").toBe("BROKEN");
  await click("Save twice");
  await settle(2, []);
  await shown("action").toBe("idle");
  expect(await requested()).toEqual(["A1", "save", "save"]);
});

test("a page uploads straight to the object store, with progress, and hears of a refusal", async () => {
  const objects = await startTestStore();
  const api = await startTestApi(objects.settings);
  onTestFinished(async () => {
    await api.stop();
    await objects.stop();
  });
  const { token } = await signedIn("agent");
  const body = { pool: "pool", originalName: "a.txt", mime: "text/plain", size: 5 };
  const { fileId, uploadUrl } = (await api.call("POST", "/files/presign-upload", { token, body }))
    .body;
  await page.goto(`${api.url}/tax-config`);
  await page.addScriptTag({ content: script });

  const upload = (mime: string) =>
    page.evaluate(
      async (given) => {
        let last = 0;
        const options = { mime: given.mime, onProgress: (percent: number) => (last = percent) };
        await (window as unknown as HooksPage).uploadToR2(
          given.uploadUrl,
          new Blob(["hello"]),
          options,
        );
        return last;
      },
      { mime, uploadUrl: uploadUrl as string },
    );
  await expect(upload("image/png")).rejects.toThrow("UPLOAD_REFUSED");
  expect(await upload("text/plain")).toBe(100);
  expect(
    (await api.call("POST", "/files/confirm-upload", { token, body: { fileId } })).status,
  ).toBe(200);
});
