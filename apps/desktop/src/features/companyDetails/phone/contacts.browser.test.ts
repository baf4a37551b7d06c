import { setTimeout as sleep } from "node:timers/promises";
import type { InviteGroupView } from "@quorvex/contracts/phoneAccess";
import { PHONE_LOGINS } from "@quorvex/demo";
import { screenshot } from "@quorvex/test-kit/tour";
import { startPhoneServers } from "@quorvex/server/test/wholeSystem/phoneServers";
import { expect, onTestFinished, test } from "vitest";
import { setUpDesktop } from "../../../../test/desktop.ts";

const desktop = setUpDesktop();

test("the owner takes back an invitation and removes a contact; a team member can't", async () => {
  const phones = await startPhoneServers(desktop.system);
  onTestFinished(() => phones.stop());
  const { companyId } = await desktop.demo();
  const path = `/company-details/${companyId}`;
  const { api } = await desktop.session();
  const invite = (email: string) =>
    api.call("POST", `/mobile-access/companies/${companyId}/contacts/invite`, {
      email,
      role: "owner",
    });
  // Masked, both addresses look the same. Only the second in which they were sent tells them apart.
  await invite("mistyped@client.example");
  await sleep(1000);
  await invite("misspelt@client.example");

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

  const invitations = app.button(/^Take back the invitation to m••••••@client\.example, sent /u);
  const names = () =>
    invitations.evaluateAll((buttons) => buttons.map((one) => one.getAttribute("aria-label")));
  const [mistyped, misspelt, ...others] = await names();
  expect([others, mistyped === misspelt]).toEqual([[], false]);
  await invitations.first().click();
  await screenshot(app.page, "desktop", "contacts, take back an invitation");
  await app.button("Take back").click();
  await app.toast("Invitation taken back");
  await expect.poll(names).toEqual([misspelt]);

  // Somebody accepts while the list is open.
  const phone = await phones.phone(PHONE_LOGINS.employee).signIn();
  await invite(phone.login.email);
  await app.page.reload();
  await app.page.getByRole("tab", { name: "Phone app" }).click();
  const takeBack = app.button(/^Take back the invitation to t/u);
  await takeBack.click();
  const token = await phone.mailed(/\/invite\/([\w-]+)/u);
  const { items } = await phone.data<InviteGroupView>(`GET /invites/${token}`);
  await phone.data(`POST /invites/${token}/items/${items[0]?.inviteId}/accept`, {
    answers: { utr: "2234567890" },
  });
  app.allowProblem(/^409 /u);
  await app.button("Take back").click();
  await app.toast("This invitation has been accepted. Remove the person to end their access.");
  await takeBack.waitFor({ state: "detached" });
  await app.page.getByText("Awaiting approval").waitFor();
}, 300_000);
