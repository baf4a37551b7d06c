import { expect, test } from "vitest";
import { setUpPanel } from "../../../test/panel.ts";

const panel = setUpPanel({ data: "empty" });

test("an administrator is edited, reset, disabled and deleted", async () => {
  const { email } = await panel.admins.loginOf("admin");
  const tab = await panel.open("/admins", { allow: [/400 DELETE/u] });
  async function choose(action: string, of = email) {
    await tab.button(`Actions for ${of}`).click();
    await tab.page.getByRole("menuitem", { name: action }).click();
  }

  await choose("Edit name or role");
  await tab.page.getByRole("radio", { name: "viewer" }).click();
  await tab.button("Save").click();
  await tab.row(email).getByText("viewer").waitFor();

  await choose("Reset password");
  await tab.field("New password").fill("7 chars");
  await tab.page.keyboard.press("Enter");
  await tab.sees("Password must be at least 8 characters.");
  await tab.page.keyboard.press("Escape");
  await tab.field("New password").fill("long enough");
  await tab.button("Update password").click();
  await tab.sees(`Password updated for ${email}.`);

  await choose("Disable");
  await tab.button("Disable").click();
  await tab.row(email).getByText("disabled").waitFor();

  await choose("Delete", "admin@quorvex.example");
  await tab.button("Delete").click();
  await tab.sees("You cannot delete your own account");
  await choose("Delete");
  await tab.button("Delete").click();
  await tab.sees(`Deleted ${email}.`);
  await expect.poll(() => tab.row(email).count()).toBe(0);
});

test("settings are stored as JSON where they can be, and the audit log pages and filters them", async () => {
  const tab = await panel.open("/settings");
  await tab.enter({ Key: "a/b c", "Value (JSON or text)": "true" });
  await tab.button("Save").click();
  await tab.field("Value of a/b c").waitFor();
  expect(await panel.admins.call("GET", "/settings")).toMatchObject([
    { key: "a/b c", value: true },
  ]);
  await tab.field("Value of a/b c").fill("yes");
  await tab.row("a/b c").getByRole("button").click();
  await tab.sees("Saved “a/b c”.");
  expect(await panel.admins.call("GET", "/settings")).toMatchObject([{ value: "yes" }]);
  await tab.enter({ Key: "a/b c", "Value (JSON or text)": "no" });
  await tab.button("Save").first().click();
  await expect.poll(() => tab.field("Value of a/b c").inputValue()).toBe("no");

  // Each call signs in, which writes an entry.
  await Promise.all(Array.from({ length: 26 }, () => panel.admins.call("GET", "/auth/me")));
  await tab.menu("Audit Log");
  await tab.button("Next").click();
  await tab.sees(/^Page 2 \/ \d \(\d+ entries\)$/u);
  await tab.choose("Action", "update");
  await expect.poll(() => tab.row("Setting · a/b c").count()).toBe(3);
});

test("a page whose scripts an upgrade has removed reloads itself, but not again and again", async () => {
  const tab = await panel.open("/settings", { allow: [/module script/u, /^exception: /u] });
  let loads = 0;
  tab.page.on("load", () => (loads += 1));
  // The web server answers unknown paths with the panel's page.
  const removeNext = (times?: number) =>
    tab.page.route("**/assets/*.js", (route) => route.fulfill({ contentType: "text/html" }), {
      times,
    });
  await removeNext(1);
  await tab.menu("Audit Log");
  await tab.page.getByRole("heading", { name: "Audit Log" }).waitFor();
  expect(loads).toBe(1);

  const failure = tab.page.waitForEvent("pageerror");
  await removeNext();
  await tab.menu("Admin Users");
  await failure;
  await tab.settle();
  expect(loads).toBe(1);
});
