/*
 * Drives the companies pages in a real browser against a running panel, and checks the effects
 * through API calls and desktop sign-ins as well as on the screen. The first test follows one
 * account through disabling, enabling and a password reset, in an order where each step relies on
 * the one before. The others cover client paging and what admins and viewers are refused.
 */
import { LOGIN } from "@quorvex/demo";
import { makeCompany, makeUser } from "@quorvex/server/test/people";
import { expect, test } from "vitest";
import { withFixtures } from "../../../test/cases.ts";
import { setUpPanel } from "../../../test/panel.ts";

const panel = setUpPanel();

/**
 * Takes the first match for "hill", so it relies on the fixtures holding such an account.
 */
async function accountId(): Promise<string> {
  return (await panel.admins.call("GET", "/companies?search=hill"))[0]._id;
}

test("an account is switched off and on, and signs in with its temporary password", async () => {
  // This session is opened before the account is disabled, so that the test can show an existing
  // session being refused, not only a new sign-in.
  const { api: desktop } = await panel.system.signIn();
  const tab = await panel.open("/companies");
  await tab.button(/^Actions for Hill/u).click();
  await tab.page.getByRole("menuitem", { name: "Disable account" }).click();
  await tab.button("Disable").click();
  await tab.row("Hill").getByText("disabled").waitFor();
  await expect(panel.system.signIn()).rejects.toThrow("sign-in failed");
  await expect(desktop.call("GET", "/companies")).rejects.toThrow("ACCOUNT_INACTIVE");

  // Clicking the status text counts as a click on the row, which opens the account's page; the
  // next buttons are found there.
  await tab.row("Hill").getByText("disabled").click();
  await tab.button("Enable account").click();
  await tab.button("Enable").click();
  await tab.button("Disable account").waitFor();
  // The old password must work here, so that its refusal after the reset can only come from the
  // reset.
  await panel.system.signIn();
  await desktop.call("GET", "/companies");

  // The page's button and the dialog's have the same name, so the wait for the question between
  // the clicks makes sure that the second one confirms.
  await tab.button("Reset password").click();
  await tab.sees('Reset password for "Grace Hill"?');
  await tab.button("Reset password").click();
  const password = await tab.page.locator("code").innerText();
  const { api } = await panel.system.signIn({ ...LOGIN, password });
  await api.call("GET", "/auth/me");
  await expect(panel.system.signIn()).rejects.toThrow("sign-in failed");
  expect(panel.adminApi.printed()).not.toContain(password);

  // Leaves the page and opens the same account again, to show that the temporary password doesn't
  // come back.
  await tab.button("Back").click();
  await tab.sees("Every agent and employer account.");
  await tab.row("Hill").getByText("active").click();
  await tab.sees("Self company");
  expect(await tab.page.content()).not.toContain(password);
});

test("an account's clients are searched and paged in the page", async () => {
  const id = await withFixtures(panel, async () => {
    const { _id: agentId } = await makeUser();
    // Nine clients are one more than a page of eight, so "Client I" falls alone on page 2. The
    // owner's own company, made below, isn't part of the total of 9.
    for (const letter of "ABCDEFGHI")
      await makeCompany({ agentId, companyName: `Client ${letter}` });
    return (await makeCompany({ agentId, owner: true })).id;
  });
  const tab = await panel.open(`/companies/${id}`);
  await tab.button("Next").click();
  await tab.row("Client I").waitFor();
  await tab.enter({ "Search company…": "nobody" });
  await tab.sees("No matches.");
  expect(await tab.page.getByRole("navigation", { name: "Pages" }).count()).toBe(0);
  await tab.enter({ "Search company…": "" });
  await tab.sees("9 total · page 1 of 2");
});

test("an admin is refused a change, and a viewer or a wrong id gets the reason and a way back", async () => {
  const id = await accountId();
  const admin = await panel.open(`/companies/${id}`, {
    as: "admin",
    allow: [/403 PATCH/u, /400 GET/u],
  });
  await admin.button("Disable account").click();
  await admin.button("Disable").click();
  await admin.sees("Insufficient permissions");
  // Reads the status through the API, so that the refusal is proved on the server and not just by
  // the message.
  expect((await panel.admins.call("GET", `/companies/${id}`)).account.status).toBe("active");
  await admin.goto("/companies/nonsense");
  await admin.sees("Invalid id");

  const viewer = await panel.open(`/companies/${id}`, { as: "viewer", allow: [/403 GET/u] });
  await viewer.sees("Insufficient permissions");
  await viewer.button("Back").click();
  await viewer.sees("Every agent and employer account.");
  await viewer.sees("Insufficient permissions");
});
