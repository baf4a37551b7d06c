import { addCompany, addEmployee, MEMBER_LOGIN } from "@quorvex/demo";
import { UNREACHABLE } from "@quorvex/test-kit/browser";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();

test("colleagues chat live with right unread numbers, and a failed send is retried once, also across a restart", async () => {
  const member = await desktop.open("/modules", {
    as: await desktop.system.signIn(MEMBER_LOGIN),
    today: "real",
  });
  const owner = await desktop.open("/my-team?tab=chat", {
    today: "real",
    allow: [/messages/u, /ERR_FAILED/u],
  });
  await owner.button(/Nadia Shah/u).click();
  await owner.page.getByText("Only the two of you").waitFor();
  await owner.page.route("**/messages", (route) => route.abort(), { times: 1 });
  await owner.field("Message").fill("Is the bakery ready?");
  await owner.field("Message").press("Enter");
  await owner.button("Try again").click();

  await member.toast("Is the bakery ready?");
  const bubble = member.page.getByRole("complementary", { name: "Chat" });
  await bubble.getByText("1", { exact: true }).waitFor();
  await member.button("Open or close the chat").click();
  await bubble.getByRole("button", { name: /Grace Hill/u }).click();
  await member.field("Message").fill("Yes");
  await member.field("Message").press("Enter");

  const log = owner.page.getByRole("log");
  await log.getByText("Yes", { exact: true }).waitFor();
  await log.getByText(/Seen/u).waitFor();

  for (const app of [owner, member]) app.allowProblem(UNREACHABLE);
  await desktop.system.restart();
  await member.field("Message").fill("Sent after the restart");
  await member.field("Message").press("Enter");
  // The pause before a reconnection grows to a minute while the server is away.
  await log.getByText("Sent after the restart").waitFor({ timeout: 120_000 });
  expect(await log.getByText(/bakery|^Yes$|restart/u).allTextContents()).toEqual([
    "Is the bakery ready?",
    "Yes",
    "Sent after the restart",
  ]);
});

test("with nobody to add, the owner is led to the firm's own employees", async () => {
  const app = await desktop.open("/my-team");
  await app.button("Add member").click();
  await app.button("Open your firm's employees").click();
  await expect.poll(app.path).toBe(`/employees/${(await desktop.demo()).ownCompanyId}`);
});

test("the owner assigns a new company, reads the timeline and removes the member", async () => {
  await addCompany((await desktop.session()).api, {
    companyName: "Aire Bakery Ltd",
    payeReference2: "AB7001",
  });
  const app = await desktop.open("/my-team");
  await app.button("Assign companies").click();
  await app.page.getByRole("radio", { name: /Nadia Shah/u }).check();
  await app.button(/Aire Bakery Ltd/u).click();
  // The message closes after three seconds, so the page itself watches for it.
  await Promise.all([
    app.page.waitForFunction(() => document.body.textContent.includes("Companies moved"), null, {
      polling: 50,
    }),
    app.button("Move companies").click(),
  ]);
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  await app.page.getByText("2 companies").waitFor();

  await app.button("Activity").click();
  await app.page.getByRole("dialog").getByRole("listitem").first().hover();
  await app.page.getByRole("dialog").getByText("Aire Bakery Ltd").waitFor();
  await app.button("Close").click();

  // Whoever leaves the firm is still in the team, and the dialog says how to end that.
  const staff = await desktop.open(`/employees/${(await desktop.demo()).ownCompanyId}`);
  await staff.button("Actions for Nadia Shah").click();
  await staff.page.getByRole("menuitem", { name: "Mark as leaver" }).click();
  await staff.page.getByText(/^Nadia Shah is in your team and can still sign in/u).waitFor();
  await staff.enter({ "Leaving date": desktop.system.today().split("-").toReversed().join("/") });
  await staff.button("Mark as leaver").click();
  await staff.page.getByRole("dialog").waitFor({ state: "detached" });
  await desktop.system.signIn(MEMBER_LOGIN);

  await app.button("Actions for Nadia Shah").click();
  await app.page.getByRole("menuitem", { name: "Remove member" }).click();
  await app.button("Remove member").click();
  await app.page.getByText("No team members yet").waitFor();
  await expect(desktop.system.signIn(MEMBER_LOGIN)).rejects.toThrow(/./u);
});

test("a new member is added, and signs in with the temporary password", async () => {
  const login = { email: "ivy@hill.example", password: "one yellow envelope" };
  const firm = {
    bureau: (await desktop.session()).api,
    companyId: (await desktop.demo()).ownCompanyId,
  };
  await addEmployee(
    firm,
    personOf(7, {
      firstName: "Ivy",
      lastName: "Cole",
      email: login.email,
      role: "accountingManager",
    }),
  );
  const app = await desktop.open("/my-team");
  await app.button("Add member").click();
  await app.page.getByRole("radio", { name: /Ivy Cole/u }).check();
  await app.button("Next").click();
  await app.page.getByRole("checkbox", { name: /Pennine/u }).check();
  await app.button("Next").click();
  await app.page.getByRole("checkbox", { name: /Email them/u }).uncheck();
  await app.enter({ "Temporary password": login.password, "Repeat the password": login.password });
  await app.button("Create member").click();
  await app.toast("Team member added");
  expect((await desktop.system.signIn(login)).user).toMatchObject({ mustChangePassword: true });
});
