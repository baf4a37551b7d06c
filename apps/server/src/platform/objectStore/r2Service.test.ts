/*
 * Runs the object store operations against a test store over HTTP, so signatures, expiry and
 * headers are judged by its answers. Tests load their own settings where they need others, and the
 * hook before each test restores the store's settings and the clock. Uploads go through presigned
 * addresses with `fetch`, as a client would send them.
 */
import { text as textOf } from "node:stream/consumers";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { startTestStore, type TestStore } from "../../../test/objectStore.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import * as r2 from "./r2Service.ts";

const KEYS = { R2_ACCESS_KEY_ID: "id", R2_SECRET_ACCESS_KEY: "secret" };

let store: TestStore;
/**
 * Added to the time that the store sees, so that an address can expire without waiting.
 */
let clockAheadMs = 0;
beforeAll(async () => {
  store = await startTestStore({ now: () => Date.now() + clockAheadMs });
});
afterAll(() => store.stop());
beforeEach(() => {
  clockAheadMs = 0;
  loadTestSettings(store.settings);
});

/**
 * Returns the status instead of throwing, as many tests expect a 403. `fetch` derives the content
 * length from the body.
 */
async function put(url: string, body: string, mime = "text/plain"): Promise<number> {
  return (await fetch(url, { method: "PUT", body, headers: { "content-type": mime } })).status;
}

/**
 * Declares no size, so that a text of any length is accepted.
 */
async function stored(key: string, text = "abc"): Promise<string> {
  await put((await r2.presignUpload({ key, mime: "text/plain" })).url, text);
  return key;
}

describe("settings", () => {
  // The region is trimmed and lowercased, so " EEUR " becomes "eu" in the host. "auto" names no
  // jurisdiction, and its part is left out.
  test.each([
    [" EEUR ", "quorvex.acme.eu.r2."],
    ["weur", "quorvex.acme.eu.r2."],
    ["fedramp", "quorvex.acme.fedramp.r2."],
    ["auto", "quorvex.acme.r2."],
  ])("region %j gives the host %s", async (R2_REGION, host) => {
    loadTestSettings({ ...KEYS, R2_ACCOUNT_ID: "acme", R2_REGION });
    expect((await r2.presignDownload({ key: "a/b" })).url).toMatch(`https://${host}`);
  });

  test.each([
    ["", "auto"],
    ["eu-west-2", "eu-west-2"],
  ])("signing region %j signs requests for %s", async (R2_SIGNING_REGION, region) => {
    loadTestSettings({ ...store.settings, R2_SIGNING_REGION });
    const { url } = await r2.presignUpload({ key: "up", mime: "text/plain" });
    expect(new URL(url).searchParams.get("X-Amz-Credential")).toContain(`/${region}/s3/`);
    expect(await put(url, "abc")).toBe(200);

    // Without `R2_ENDPOINT` the signing region is ignored: even "eu-west-2" gives "auto".
    loadTestSettings({ ...KEYS, R2_ACCOUNT_ID: "acme", R2_SIGNING_REGION });
    const own = await r2.presignUpload({ key: "up" });
    expect(new URL(own.url).searchParams.get("X-Amz-Credential")).toContain("/auto/s3/");
  });

  // Credentials are read before the address is built, so empty settings name the keys first, and
  // the account only once the keys are there.
  test.each([
    [{}, "R2_ACCESS_KEY_ID / R2_SECRET_ACCESS_KEY"],
    [KEYS, "R2_ACCOUNT_ID"],
  ])("an operation names what is missing in %j", async (values, missing) => {
    loadTestSettings(values);
    await expect(r2.headObject({ key: "a" })).rejects.toThrow(missing);
  });

  // Only a 404 means that the object is missing; a 403 has to throw.
  test("wrong credentials are an error, not a missing object", async () => {
    loadTestSettings({ ...store.settings, R2_SECRET_ACCESS_KEY: "wrong" });
    await expect(r2.headObject({ key: "a" })).rejects.toThrow("403");
  });
});

describe("a presigned upload", () => {
  // A size of 0 is signed like any other, so "abc" is refused there. 1.5 isn't a safe integer, so
  // the length stays unsigned and three bytes pass.
  test.each([
    ["as declared", 3, "abc", "text/plain", 200],
    ["another type", 3, "abc", "text/html", 403],
    ["another length", 3, "abcd", "text/plain", 403],
    ["empty, as declared", 0, "", "text/plain", 200],
    ["bytes where none were declared", 0, "abc", "text/plain", 403],
    ["any length if the size is no whole number", 1.5, "abc", "text/plain", 200],
  ])("%s", async (_name, size, body, mime, status) => {
    const { url } = await r2.presignUpload({ key: "up", mime: "text/plain", size });
    expect(await put(url, body, mime)).toBe(status);
  });

  test("takes any length when signing it is switched off", async () => {
    loadTestSettings({ ...store.settings, R2_SIGN_CONTENT_LENGTH: "0" });
    const { url } = await r2.presignUpload({ key: "up", size: 1 });
    expect(await put(url, "abc", "application/octet-stream")).toBe(200);
  });

  test("is for one key, and expires", async () => {
    const { url } = await r2.presignUpload({ key: "mine", mime: "text/plain" });
    expect(await put(url.replace("/mine", "/yours"), "abc")).toBe(403);
    // One second more than the default lifetime of 900 seconds.
    clockAheadMs = 901_000;
    expect(await put(url, "abc")).toBe(403);
  });
});

// Names are cut at 200 UTF-16 units. After 199 letters that splits the emoji, and the half that is
// left is encoded as the replacement character, %EF%BF%BD. Quotes, backslashes and line breaks
// each become "_", and a missing name becomes "download".
test.each([
  [
    "Maaş + İş (1).pdf",
    `"Maas + Is (1).pdf"; filename*=UTF-8''Maa%C5%9F%20%2B%20%C4%B0%C5%9F%20(1).pdf`,
  ],
  [`${"x".repeat(199)}😀`, `"${"x".repeat(199)}"; filename*=UTF-8''${"x".repeat(199)}%EF%BF%BD`],
  ['a"b\\c\r\n', '"a_b_c__"'],
  ["x".repeat(250), `"${"x".repeat(200)}"`],
  [undefined, '"download"'],
])("a download of %j is named %s", async (filename, expected) => {
  const { url } = await r2.presignDownload({ key: await stored("down"), filename });
  const { headers } = await fetch(url);
  expect(headers.get("content-disposition")).toBe(`attachment; filename=${expected}`);
  expect(headers.get("cache-control")).toBe("no-store");
});

test("a key with awkward characters is stored, trashed and read whole", async () => {
  // "%2e%2e" is literal text here: its percent signs are encoded again, so no URL parser takes the
  // segment for "..".
  const key = await stored("a b/ş+?#/%2e%2e/x", "payload");
  expect(await r2.headObject({ key })).toEqual({ exists: true, size: 7, mime: "text/plain" });
  const { trashKey } = await r2.moveToTrash({ key, fileId: "7" });
  expect(trashKey).toBe(`_trash/7/${key}`);
  expect(await r2.headObject({ key })).toEqual({ exists: false, size: 0, mime: "" });
  expect(await textOf((await r2.downloadObject({ key: trashKey })).stream)).toBe("payload");
  // The object has left its old key, so the copy fails with 404 and the delete is never reached.
  await expect(r2.moveToTrash({ key, fileId: "7" })).rejects.toThrow("404");
  await expect(r2.presignUpload({ key: "a/../b" })).rejects.toThrow("invalid object key");
});
