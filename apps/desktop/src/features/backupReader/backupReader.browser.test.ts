/*
 * Checks the backup reader in a real browser, at two levels. The first test calls the processor
 * directly in a blank page and compares its JSON with the expected submissions. The second goes
 * through the dialog as a clerk would and watches the network meanwhile. Both also check that
 * parts of the stored password appear nowhere in what they look at.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import {
  backupOf,
  CUT_OFF_FPS,
  EPS,
  FPS,
  loadReader,
  LONE_DECLARATION,
  type ReaderWindow,
  upload,
} from "../../../test/backups/backups.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { openPageMenuItem } from "../../../test/employeeForms.ts";

const desktop = setUpDesktop();
const PASSWORD_PARTS = /Copper|Kettle|4711/u;

/** The whole result as JSON, the dumps included. */
function read(page: Page, file: Buffer): Promise<string> {
  // Arguments of evaluate are serialised on their way to the page, so the buffer travels as a
  // plain array of numbers and becomes a File again there.
  return page.evaluate(
    async (bytes) => {
      const { pbuProcessor } = (window as unknown as ReaderWindow).reader;
      const chosen = new File([new Uint8Array(bytes)], "backup.pbu");
      const analysis = await pbuProcessor.analyzeFile(chosen);
      // Stringifying runs the hex and ascii getters, which is how the dumps get into the password
      // check.
      return JSON.stringify({ analysis, ...(await pbuProcessor.processFile(chosen)) });
    },
    [...file],
  );
}

test("stored messages are read, also when they are damaged, and never with their password", async () => {
  const { page } = await desktop.open("/login", { as: "visitor" });
  // Navigation replaces the window and what was put on it, so the reader has to be loaded after
  // this step.
  await page.goto("about:blank");
  await loadReader(page);
  const alice = {
    name: "Alice Marsh",
    details: {
      nino: "AB900001A",
      address: { line1: "8 MOOR ROAD", line2: "LEEDS", postcode: "LS6 4BJ" },
      employment: { payId: "T01", monthNo: "7", taxablePay: "2500.00" },
    },
  };
  const refs = { officeNo: "123", payeRef: "WP1" };
  // Matching ignores properties that aren't listed, but arrays must have the same length: the
  // empty list for the UTF-16 file demands that no submission is found. A lone declaration
  // swallows the FPS after it, so the EPS is the second block and keeps the number 2.
  const cases: [stored: (string | Buffer)[], submissions: object[]][] = [
    [
      [FPS, EPS],
      [
        { id: "submission_1", type: "FPS", employees: [alice, { name: "Owen Pryce" }] },
        { type: "EPS", metadata: { empAllceInd: "yes" }, completeStructure: { empRefs: refs } },
      ],
    ],
    // The first block runs on to the end of the EPS, and the browser keeps what precedes the fault.
    [[CUT_OFF_FPS, EPS], [{ type: "FPS", isPartial: true, employees: [alice] }]],
    [[LONE_DECLARATION, FPS, EPS], [{ id: "submission_2", type: "EPS" }]],
    [[Buffer.from(FPS, "utf16le")], []],
    [
      [FPS.replace("<Fore>Alice</Fore>", "")],
      [{ employees: [{ id: "employee_2" }], completeStructure: { employees: [{}, {}] } }],
    ],
  ];
  const results = await Promise.all(cases.map(([stored]) => read(page, backupOf(...stored))));
  expect(results.map((json): unknown => JSON.parse(json))).toMatchObject(
    cases.map(([, submissions]) => ({ data: { payrollData: { xmlData: { submissions } } } })),
  );
  expect([...results, await read(page, Buffer.from(FPS))].join()).not.toMatch(/Copper|Kettle/u);
});

test("a clerk looks through a backup, and nothing of it leaves the page", async () => {
  const app = await desktop.open(`/employees/${(await desktop.demo()).companyId}`);
  const { page } = app;
  const file = backupOf(FPS, EPS, "<img src=x onerror=alert(1)>");
  await openPageMenuItem(app, "pbuProcessorTitle");
  const uploads: string[] = [];
  // Registered before the files are chosen, so that a request sent while choosing or reading them
  // is caught too.
  page.on("request", (request) => request.method() !== "GET" && uploads.push(request.url()));

  await page
    .locator("input[type=file]")
    .setInputFiles([upload("a.pbu", file), upload("b.pbu", file)]);
  await app.button("Read a.pbu").click();
  await app.button("Show XML").first().click();
  await page.getByText("<Value>[redacted]</Value>").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("tab", { name: "FPS employees" }).click();
  await page.getByRole("row", { name: /Alice Marsh AB900001A T01.*£2,500.00/u }).waitFor();
  await page.getByRole("tab", { name: "Bytes" }).click();
  await page.getByText("<img src=x").waitFor();
  expect(await page.getByRole("dialog").innerText()).not.toMatch(PASSWORD_PARTS);

  // The wait starts together with the click, because a download that began before anyone listened
  // would be missed.
  const [download] = await Promise.all([
    page.waitForEvent("download"),
    app.button("Save a.pbu").click(),
  ]);
  // The saved file must equal the chosen one byte for byte, so the masking must not reach it.
  expect(file.equals(await readFile(await download.path()))).toBe(true);

  await app.button("Remove b.pbu").click();
  // Removing the other file must leave the result that is on show in place.
  expect(await page.getByRole("tab", { name: "Bytes" }).count()).toBe(1);
  await app.button("Remove a.pbu").click();
  await page.getByRole("tab", { name: "Bytes" }).waitFor({ state: "detached" });
  expect(uploads).toEqual([]);
});
