import { startPhoneServers } from "@quorvex/server/test/wholeSystem/phoneServers";
import { expect, onTestFinished, test } from "vitest";
import { setUpDesktop } from "../../../../test/desktop.ts";

const desktop = setUpDesktop();

test("the owner removes a contact who uses the phone app; a team member can't", async () => {
  const phones = await startPhoneServers(desktop.system);
  onTestFinished(() => phones.stop());
  const path = `/company-details/${(await desktop.demo()).companyId}`;

  const member = await desktop.open(path, { as: "member" });
  await member.page.getByRole("tab", { name: "Phone app" }).click();
  await member.page.getByText(/^Viewer: /u).waitFor();
  expect(await member.button(/^Remove /u).count()).toBe(0);

  const app = await desktop.open(path);
  await app.page.getByRole("tab", { name: "Phone app" }).click();
  await app.page.getByText("Employees using it: 2.").waitFor();
  const viewer = app.page.getByRole("listitem").filter({ hasText: "Viewer: " });
  await viewer.getByRole("button", { name: /^Remove /u }).click();
  await app.button("Remove").click();
  await app.toast("Contact removed");
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  await viewer.waitFor({ state: "detached" });
  await app.button(/^Remove /u).waitFor();
}, 300_000);
