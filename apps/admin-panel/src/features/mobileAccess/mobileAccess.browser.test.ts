import { waitingOwner } from "@quorvex/server/test/casework";
import { expect, test } from "vitest";
import { withFixtures } from "../../../test/cases.ts";
import { setUpPanel } from "../../../test/panel.ts";
import type { Tab } from "../../../test/tab.ts";

const panel = setUpPanel({ data: "empty" });

const addOwner = (email: string) => withFixtures(panel, () => waitingOwner(email));

async function lookUp(tab: Tab, email: string): Promise<void> {
  await tab.enter({ Email: email });
  await tab.button("Search").click();
}

async function confirm(tab: Tab, label: string): Promise<void> {
  await tab.page.getByRole("dialog").getByRole("button", { name: label, exact: true }).click();
}

test("a waiting owner is approved and told, and their account is suspended and unlocked", async () => {
  await addOwner("rosa@mill.example");
  await addOwner("other@mill.example");
  const tab = await panel.open("/mobile-access?page=2", { as: "admin", allow: [/404 GET/u] });
  await tab.page.getByTitle("Owners waiting for verification").getByText("2").waitFor();
  await tab.enter({ "Company, email or office": " ROSA " });
  await tab.page.waitForURL((url) => url.search === "?q=ROSA");
  await tab.row("rosa@mill.example").getByRole("button", { name: "Approve" }).click();
  await confirm(tab, "Approve");
  await tab.sees("Nothing waiting for verification.");
  await panel.system.mail.next("rosa@mill.example");

  await lookUp(tab, "nobody@mill.example");
  await tab.sees("No account for “nobody@mill.example”.");
  await lookUp(tab, " Rosa@Mill.example ");
  await tab.button("Suspend").click();
  await confirm(tab, "Suspend");
  await tab.sees("Suspended (admin)");
  expect(await tab.button("Sign out all devices").isDisabled()).toBe(true);
  await tab.button("Unlock").click();
  await confirm(tab, "Unlock");
  await tab.button("Suspend").waitFor();
});

test("a viewer is offered no change", async () => {
  await addOwner("vic@mill.example");
  const tab = await panel.open("/mobile-access", { as: "viewer" });
  await tab.row("vic@mill.example").getByText("view only").waitFor();
  await lookUp(tab, "vic@mill.example");
  await tab.sees("last sign-in never");
  expect(await tab.page.getByRole("main").getByRole("button").allInnerTexts()).toEqual(["Search"]);
});

test("a failed decision or suspension says why", async () => {
  const { linkId } = await addOwner("sam@mill.example");
  const tab = await panel.open("/mobile-access", { allow: [/409 POST/u] });
  await tab.row("sam@mill.example").getByRole("button", { name: "Approve" }).click();
  await panel.admins.call("POST", `/mobile-access/pending-owners/${linkId}/reject`);
  await confirm(tab, "Approve");
  await tab.sees("This link is not pending verification.");
  await tab.row("sam@mill.example").waitFor({ state: "hidden" });

  await lookUp(tab, "sam@mill.example");
  await tab.button("Suspend").click();
  await tab.page.route("**/suspend", (route) => route.abort());
  tab.allowProblem(/\/suspend|ERR_FAILED/u);
  await confirm(tab, "Suspend");
  await tab.sees("Something went wrong");
  expect(await tab.button("Unlock").count()).toBe(0);
});
