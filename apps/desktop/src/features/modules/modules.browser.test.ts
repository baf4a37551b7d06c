/*
 * Drives the modules feature in a real browser, from the switch on the card to the sidebar link
 * and the route guard. The first test follows a module through on, reload and off; the second cuts
 * the module requests and then restores them.
 */
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();

test("a module is switched on and off, and its page opens only while it is on", async () => {
  const app = await desktop.open("/notes", { as: "employer" });
  await expect.poll(app.path).toBe("/modules");
  const tile = app.page.getByRole("navigation").getByRole("link", { name: "Notes" });

  await app.field("Notes").click();
  await tile.click();
  await expect.poll(app.path).toBe("/notes");
  // A reload starts with no module list. The guard has to wait for it here, since treating an
  // unloaded list as "off" would send the person to /modules.
  await app.page.reload();
  await tile.waitFor();
  await app.settle();
  expect(app.path()).toBe("/notes");

  await app.goto("/modules");
  await app.field("Notes").click();
  await tile.waitFor({ state: "detached" });
  // Setting the hash navigates without reloading, so the guard meets a list that already has the
  // module off.
  await app.page.evaluate(() => (location.hash = "#/notes"));
  await app.toast("This module is switched off");
  await expect.poll(app.path).toBe("/modules");
});

test("without a connection the page says so, changes nothing, and recovers", async () => {
  const app = await desktop.open("/modules", { as: "employer", allow: [/ERR_FAILED/u] });
  // The braces match the list's own path and one segment below it, so loading and switching both
  // fail.
  await app.page.route("**/users/me/modules{,/*}", (route) => route.abort());
  await app.field("Tasks").click();
  await app.toast("No answer, so this may have worked");
  expect(await app.field("Tasks").isChecked()).toBe(false);

  await app.page.reload();
  await app.page.getByRole("alert").getByText("Your modules couldn't be loaded").waitFor();
  await app.page.unrouteAll();
  await app.button("Try again").click();
  await app.field("Tasks").waitFor();
});
