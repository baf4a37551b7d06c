/*
 * Drives the guide in a browser, from search to topic to the screen that a topic's go-to link
 * opens. The tests share one `desktop`, which opens pages as a chosen user and gives an API
 * session for adding companies. Results that arrive late are awaited with `waitFor` or
 * `expect.poll`.
 */
import { addCompany } from "@quorvex/demo";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();

test("a misspelt search finds a topic, whose screenshot enlarges, and Back returns to the results", async () => {
  const app = await desktop.open("/guide");
  const { page } = app;
  // Five letters is the shortest word that the search corrects, and "wirte" is one swap from
  // "write".
  await page.getByRole("searchbox").fill("wirte a note");
  await page.getByRole("link", { name: /^Write a note.*Spelling corrected/u }).click();
  await page.getByRole("button", { name: "Start a note" }).click();
  const picture = page.getByRole("dialog").getByRole("img", { name: "Start a note" });
  // `naturalWidth` stays 0 until the image has loaded, so a visible dialog with a broken picture
  // doesn't pass.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);
  await page.goBack();
  await expect.poll(() => page.getByRole("searchbox").inputValue()).toBe("wirte a note");
});

test("go-to says that a module is off, and opens its empty dialog once it is on", async () => {
  const off = await desktop.open("/guide/doc-write", { as: "newAgent" });
  await off.page.getByText("Documents is switched off.").waitFor();
  await off.page.getByRole("link", { name: "Open Modules" }).click();
  await expect.poll(off.path).toBe("/modules");

  await desktop.switchOn(["note"], "newAgent");
  const on = await desktop.open("/guide/not-write", { as: "newAgent" });
  await on.page.getByRole("link", { name: "Open Notes" }).click();
  await on.page.getByRole("dialog", { name: "New note" }).waitFor();
  await expect.poll(on.path).toBe("/notes");
});

test("go-to asks which of several companies, and opens an example employee", async () => {
  await addCompany((await desktop.session()).api, { companyName: "Zebra Crossings Ltd" });
  const app = await desktop.open("/guide/sta-ssp");
  await app.choose("Company", "Zebra Crossings Ltd");
  await app.page.getByText("This company has no active employee yet.").waitFor();
  await app.choose("Company", "Pennine Joinery Ltd");
  await app.page.getByRole("link", { name: "Open Employee profile" }).click();
  // Only the shape of the id is checked: 24 word characters.
  await expect.poll(app.path).toMatch(/^\/employee\/\w{24}$/u);
});

test("go-to takes the company of the profile that was open last", async () => {
  await addCompany((await desktop.session()).api, { companyName: "Yarrow Cycles Ltd" });
  const app = await desktop.open("/guide/sta-ssp");
  const openProfile = app.page.getByRole("link", { name: "Open Employee profile" });
  await app.choose("Company", "Pennine Joinery Ltd");
  await openProfile.click();
  // The profile must have opened before going back, since the guide takes its company from there.
  await app.page.getByRole("tab", { name: "Payslips" }).waitFor();

  await app.page.goBack();
  // `count()` doesn't wait. Without this line, 0 could be read before the page has drawn its
  // go-to.
  await openProfile.waitFor();
  expect(await app.page.getByRole("combobox", { name: "Company" }).count()).toBe(0);
});

test("go-to falls back to the company list when the companies can't be read", async () => {
  const app = await desktop.open("/guide", { allow: [/ERR_FAILED GET .*companies/u] });
  // Set after the first page has opened and before the topic is, so that the topic's own request
  // for the companies fails.
  await app.page.route(/\/companies\?/u, (route) => route.abort());
  await app.goto("/guide/sta-ssp");
  await app.page.getByText("Your companies couldn't be loaded.").waitFor();
  expect(await app.page.getByRole("link", { name: "Open Companies" }).count()).toBe(1);
});
