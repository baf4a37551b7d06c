/*
 * Runs the settings page in a browser for an agent, a team member and an employer, and checks what
 * is saved, what each of them may see and what happens when a request fails. Most steps act
 * through the window and then confirm the result through the API, the database helper or the mail
 * catcher. Checks that something is absent come after a wait for something that must be present,
 * because counting elements or reading toasts doesn't wait by itself.
 */
import { addCompany, addEmployee, payrollRows, starterOf } from "@quorvex/demo";
import { Notifications } from "@quorvex/server/records/core/notifications";
import { expect, test } from "vitest";
import { PASSWORD } from "../../../test/accounts.ts";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { requestRemoval } from "../../../test/removalRequest.ts";

const desktop = setUpDesktop();

test("the agent's profile is saved, and the stored gateway password is kept", async () => {
  const app = await desktop.open("/settings", { as: "newAgent" });
  await app.enter({
    "First name": "Nora",
    "HMRC agent ID": "AGENT#1",
    Postcode: "ls1  4ap",
    "Gateway password": "gateway secret",
  });
  // "AGENT#1" has 7 characters, well within 35, so it is the "#" that the form refuses. Nothing is
  // saved until the ID is corrected.
  await app.button("Save profile").click();
  await app.page.getByText("Use at most 35 letters").waitFor();
  await app.enter({ "HMRC agent ID": "AG 1234" });
  await app.button("Save profile").click();
  await app.toast("Profile saved");
  // The saved form is filled in again with the tidied value: "ls1  4ap" gets capitals and a single
  // space. That happens after the toast may already show, hence the poll.
  await expect.poll(() => app.field("Postcode").inputValue()).toBe("LS1 4AP");
  expect(await app.field("Gateway password").inputValue()).toBe("");
  // The copy of the user in localStorage must follow the saved profile too.
  await expect.poll(() => app.page.evaluate(() => localStorage.getItem("user"))).toContain("Nora");

  // The gateway password field is empty during this second save. The flag read from the API below
  // must still be true, so an empty field means "keep the stored one", not "clear it".
  await app.choose("Title", "Miss");
  await app.button("Save profile").click();
  await app.toast("Profile saved");
  const { api } = await desktop.session("newAgent");
  expect(await api.call("GET", "/auth/me")).toMatchObject({
    title: "Miss",
    payeAgentIdCode: "AG 1234",
    agentGatewayPasswordSet: true,
  });
  await app.page.getByText(/^QV-\w{4}-\w{4}$/u).waitFor();
});

test("a typed profile outlives another tab, and a change of page asks only while it is unsaved", async () => {
  const app = await desktop.open("/settings", { as: "newAgent" });
  // Starts a change of page but doesn't wait for it, since an unsaved form may answer with a
  // question instead.
  const leave = () => app.page.getByRole("link", { name: "Companies", exact: true }).click();
  const address = "12 Mill Lane";
  await app.enter({ Address: address });
  await app.page.getByRole("tab", { name: "Mail server" }).click();
  await app.enter({ Server: "smtp.example.com" });
  await app.page.getByRole("tab", { name: "General" }).click();
  expect(await app.field("Address").inputValue()).toBe(address);
  // The profile is unsaved, so the question appears, and "Keep editing" stays on the page with the
  // draft intact.
  await leave();
  await app.button("Keep editing").click();
  await app.button("Save profile").click();
  await app.toast("Profile saved");

  await app.page.getByRole("tab", { name: "Mail server" }).click();
  // The profile is saved by now, but the server name typed in the other tab is not, so the
  // question must come again.
  await leave();
  await app.button("Keep editing").click();
  // Emptying the field brings it back to its starting value. The form then counts as unchanged and
  // the page may be left without a question.
  await app.enter({ Server: "" });
  await leave();
  await expect.poll(app.path).toBe("/companies");
});

test("a profile that failed to load can't be saved over the stored one", async () => {
  // The window opens on another page so that the request for the profile can be blocked before the
  // settings page asks for it.
  const app = await desktop.open("/modules", { allow: [/ERR_FAILED GET .*auth\/me/u] });
  await app.page.route("**/auth/me", (route) => route.abort());
  await app.goto("/settings");
  await app.button("Try again").waitFor();
  // A form shown without the stored values could overwrite them with blanks, so there must be no
  // way to save.
  expect(await app.button("Save profile").count()).toBe(0);
  await app.page.unrouteAll();
  await app.button("Try again").click();
  // inputValue waits for the field to appear, so no separate wait is needed after the retry.
  expect(await app.field("First name").inputValue()).toBe("Grace");
});

test("the default numbering numbers the first employee of a new company", async () => {
  const app = await desktop.open("/settings");
  await app.choose("Format", /initials/iu);
  await app.choose("Digits, at least", "3");
  await app.button("Save").click();
  await app.toast("Default numbering saved.");

  const { api } = await desktop.session();
  const client = await addCompany(api, { companyName: "Zinc Quarry Ltd", payeReference2: "ZQ1" });
  await addEmployee(client, starterOf(2026));
  // "Zinc Quarry" gives ZQ and three digits give 001. \D* lets letters or a separator stand
  // between them but no digit, so a number built from the reference "ZQ1" would not match.
  expect((await payrollRows(client))[0]?.payrollId).toMatch(/^ZQ\D*001$/u);
});

test("a team member changes the password and stays signed in, and meets no owner's control", async () => {
  const login = await desktop.addMember("Una", "Frost");
  const member = await desktop.activate(login);
  const app = await desktop.open("/settings", { as: member, allow: [/400 PUT .*password/u] });
  // These two texts show that the page has loaded. Without them the checks for missing tabs and
  // buttons could pass on a page that is still empty.
  await app.page.getByText("Ask the account owner to change them.").waitFor();
  await app.page.getByText("Only the account owner can change the numbering.").waitFor();
  expect(await app.page.getByRole("tab").allTextContents()).not.toContain("Mail server");
  expect(await app.button(/^(?:Save|Copy code|Invite)/u).count()).toBe(0);

  // Leaves "Current password" alone, so the second call relies on the refused first one having
  // kept that field filled.
  async function change(password: string) {
    await app.enter({ "New password": password, "Repeat new password": password });
    await app.button("Change password").click();
  }
  await app.enter({ "Current password": PASSWORD });
  // Repeating the current password must be refused; this is the 400 answer allowed above.
  await change(PASSWORD);
  await app.page.getByText("differs from the current one").waitFor();
  await change("three brown ledgers");
  await app.toast("Password changed");
  await expect.poll(() => app.field("Current password").inputValue()).toBe("");

  // Loading another tab after the change shows that the open session still works. The sign-in
  // below then proves that the new password is the stored one.
  await app.page.getByRole("tab", { name: "Email templates" }).click();
  await app.page.getByText("No templates yet").waitFor();
  await desktop.system.signIn({ ...login, password: "three brown ledgers" });
});

test("an employer invites the company's own address to the phone app", async () => {
  const { api } = await desktop.session("employer");
  const { data } = await api.call<{ data: { _id: string }[] }>("GET", "/companies");
  const companyId = data[0]?._id;
  // The invitation goes to the company's own address, so one is stored before the page opens.
  await api.call("PUT", `/companies/${companyId}`, {
    companyType: "solo_trader",
    companyEmail: "shop@harbour.example",
  });
  const app = await desktop.open("/settings", { as: "employer", allow: [/409 POST .*invite/u] });
  expect(await app.field("HMRC agent ID").or(app.button("Copy code")).count()).toBe(0);
  await app.button("Save profile").click();
  await app.toast("Profile saved");

  // The first press meets the 409 answer allowed above, because the employer app is still off.
  // Once the API turns it on, the same button works without a reload.
  await app.button("Invite").click();
  await app.toast("The employer app is off");
  await api.call("PUT", `/mobile-access/companies/${companyId}/settings`, { employerApp: true });
  await app.button("Invite").click();
  await app.page.getByText("Invited", { exact: true }).waitFor();
  await desktop.system.mail.next("shop@harbour.example");
});

test("the employees' pop-ups can be switched off alone, and none come without “Show pop-ups”", async () => {
  const app = await desktop.open("/settings", { today: "real" });
  const { user } = await desktop.session();
  const toggle = (name: string) => app.page.getByRole("switch", { name, exact: true });
  // Two quick clicks, whose answers could come in the wrong order.
  await toggle("Play a sound").click();
  await toggle("Employees").click();
  // The later click must hold, and the answer to the earlier one must not bring back an old value
  // of either switch.
  await expect.poll(() => toggle("Employees").getAttribute("aria-checked")).toBe("false");
  expect(await toggle("Play a sound").getAttribute("aria-checked")).toBe("false");
  // After a reload the switches can no longer rely on the page's memory, so this shows that both
  // values were stored.
  await app.page.reload();
  // The notices below arrive by live signal, so the connection must be up before they are sent.
  await app.connected();
  expect(await toggle("Employees").getAttribute("aria-checked")).toBe("false");

  const { companyId } = await desktop.demo();
  const member = await desktop.session("member");
  const client = { bureau: (await desktop.session()).api, companyId };
  /** The live signal of the request brings both notices. */
  async function tellOfBoth(number: number, name: string) {
    // The notice is stored before the request is made, so it is already there when the request's
    // signal arrives. Its dedupeKey is built from the number, which is why each call passes a new
    // one: 21, 22, 23.
    await inDatabase(desktop.system, () =>
      Notifications.create({
        agentId: String(user["_id"]),
        audience: "company",
        companyId,
        channel: "employee.data",
        code: "missingNino",
        params: { employee: name },
        dedupeKey: `test:${number}`,
      }),
    );
    await requestRemoval(client, member, number, name);
  }
  // Joins the recorded toasts into one text, so a single toContain searches them all.
  const shown = () =>
    app.page.evaluate(() => (window as unknown as { shownToasts: string[] }).shownToasts.join());
  await tellOfBoth(21, "Ivy North");
  // Both notices come with the same signal. Once this toast is up, the absence of the other one
  // means it was held back, not that it is late.
  await app.toast("Request to remove Ivy North");
  expect(await shown()).not.toContain("National Insurance number");

  await toggle("Employees").click();
  await tellOfBoth(22, "Max Lowe");
  await app.toast("Max Lowe has no National Insurance number");
  await app.toast("Request to remove Max Lowe");

  await toggle("Show pop-ups").click();
  // With all pop-ups off, the switch for one kind has nothing left to decide and is disabled.
  await expect.poll(() => toggle("Employees").isDisabled()).toBe(true);
  const bell = app.button(/^Notifications/u);
  // No toast can be waited for here, so a change in the bell's label serves as proof that the
  // notices arrived. Only then does the missing toast mean anything.
  const before = await bell.getAttribute("aria-label");
  await tellOfBoth(23, "Eve Stone");
  await expect.poll(() => bell.getAttribute("aria-label")).not.toBe(before);
  expect(await shown()).not.toContain("Eve Stone");
});

test("the language and the theme change at once", async () => {
  const app = await desktop.open("/settings");
  // The theme comes first because its switch is found by its English name, which is gone after the
  // change of language.
  await app.page.getByRole("switch", { name: "Dark theme" }).click();
  await app.page.getByRole("radio", { name: "Türkçe" }).click();
  await app.page.getByRole("heading", { name: "Ayarlar", level: 1 }).waitFor();
  expect(await app.page.locator("html").getAttribute("class")).toContain("dark");
});
