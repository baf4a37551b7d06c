/*
 * Fills one running system with the demonstration's data, then reads the totals in the panel as
 * the super admin.
 */
import { addCasework, addMoreClients, openSecondBureau } from "@quorvex/demo";
import { startPhoneServers } from "@quorvex/server/test/wholeSystem/phoneServers";
import { expect, onTestFinished, test } from "vitest";
import { setUpPanel } from "./panel.ts";

const panel = setUpPanel();

test("the demonstration leaves one claim and one owner to decide, however often it starts", async () => {
  const { system } = panel;
  const phones = await startPhoneServers(system, { people: "none" });
  // Registered before the remaining steps, so that the servers stop even if one of them throws.
  onTestFinished(() => phones.stop());
  await addMoreClients((await system.signIn()).api);
  const { bureau } = await openSecondBureau(system.apiUrl, system.mailUrl);
  const place = { url: system.apiUrl, mailUrl: system.mailUrl, mobileUrl: phones.url };
  await addCasework(place, bureau);
  // The repeat is what the test is about: a second transfer would break "1 total" below.
  await addCasework(place, bureau);

  const tab = await panel.open("/transfers");
  await tab.sees("References match companies at more than one agent");
  await tab.sees("1 total");
  await tab.menu("Mobile access");
  await tab.row("Saltaire Mill Café Ltd").waitFor();
  // `count` doesn't wait, so the row has to be there first.
  expect(await tab.button("Approve").count()).toBe(1);
  await tab.menu("Support");
  await tab.sees("2 total");
});
