/*
 * Drives the settings page in a real desktop window against a local STARTTLS mail server. The
 * server and its certificate are started once at the top and shared by both tests, and the desktop
 * takes its port and certificate path from them. The first test writes an email template through
 * the form and compares it with what the API returns; the second takes a mail server from a
 * refused password to a delivered mail, then switches it off and removes it. Each step waits for
 * visible text or a toast before the next one.
 */
import type { EmailTemplate, EmailTemplateSummary } from "@quorvex/contracts/mail";
import {
  allowLocalPorts,
  certificateFile,
  startAccountMailServer,
} from "@quorvex/server/test/accountMailServer";
import { LOGIN } from "@quorvex/demo";
import { afterAll, expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import type { ClientWindow } from "../../../test/window.ts";

const server = await startAccountMailServer("starttls");
const certificate = await certificateFile();
afterAll(() => Promise.all([server.stop(), certificate.remove()]));

/**
 * Node reads NODE_EXTRA_CA_CERTS when a process starts, so the certificate file and the port must
 * exist before this call. That is why both are awaited at the top level.
 */
const desktop = setUpDesktop({
  settings: { ...allowLocalPorts(server.smtpPort), NODE_EXTRA_CA_CERTS: certificate.path },
});

async function insertVariable(app: ClientWindow, name: string) {
  await app.button("Insert variable").click();
  await app.page.getByRole("menuitem", { name, exact: true }).click();
  // A menu that is still open holds the focus, and keys typed next would go to it instead of the
  // field.
  await app.page.getByRole("menu").waitFor({ state: "hidden" });
}

test("a template is written with variables, edited and deleted", async () => {
  const { api } = await desktop.session("newAgent");
  // The list holds summaries, so each template is read again by its id to get the body.
  // Promise.all keeps the list's order.
  const stored = async () => {
    const { data } = await api.call<{ data: EmailTemplateSummary[] }>("GET", "/email-templates");
    const read = ({ _id }: EmailTemplateSummary) =>
      api.call<{ data: EmailTemplate }>("GET", `/email-templates/${_id}`);
    return (await Promise.all(data.map(read))).map((answer) => answer.data);
  };
  const app = await desktop.open("/settings", {
    as: "newAgent",
    today: "real",
    allow: [/ERR_FAILED POST/u],
  });
  const { keyboard } = app.page;
  await app.page.getByRole("tab", { name: "Email templates" }).click();
  await app.button("New template").click();
  // Saving the empty form must show the message for the missing body and leave the dialog open for
  // the steps below.
  await app.button("Save").click();
  await app.page.getByText("Write the message").waitFor();

  await app.enter({ "Template name": " Payslip ", Subject: "From XX today" });
  // Offsets 5 to 7 cover the "XX" in "From XX today", so the variable replaces it. The cursor then
  // stands right after the placeholder, and the typed "!" gives "From {{companyName}}! today".
  await app.field("Subject").evaluate((input: HTMLInputElement) => input.setSelectionRange(5, 7));
  await insertVariable(app, "Company name");
  // The focus returns to the subject a frame after the pick, so typing earlier could lose the "!".
  await app.field("Subject").and(app.page.locator(":focus")).waitFor();
  await keyboard.type("!");

  const body = app.page.getByRole("textbox", { name: "Message" });
  await body.click();
  await app.button("Link").click();
  await app.enter({ Address: "example.com" });
  await app.button("Apply").click();
  await body.getByRole("link", { name: "https://example.com" }).waitFor();
  await keyboard.press("ControlOrMeta+a");
  await keyboard.type("Open it");
  await keyboard.press("ControlOrMeta+a");
  await app.button("Link").click();
  await app.enter({ Address: "{{documentLink}}" });
  await app.button("Apply").click();
  await body.and(app.page.locator(":focus")).waitFor();
  // The caret is put in the link, moved to the end of its line and on to a new one, so the
  // variable lands after the link and not inside its text.
  await body.getByRole("link").click();
  await keyboard.press("End");
  await keyboard.press("Enter");
  await insertVariable(app, "Company name");

  // Only the first request is cut off, so the second press of Save goes through with the draft the
  // dialog kept.
  await app.page.route("**/email-templates", (route) => route.abort(), { times: 1 });
  await app.button("Save").click();
  await app.toast("No answer, so this may have worked");
  await app.button("Save").click();
  await app.toast("Template saved");
  const card = app.page.getByRole("article", { name: "Payslip" });
  // Three placeholders are used, but companyName stands in both subject and body, so the count is
  // 2.
  await card.getByText("2 variables").waitFor();
  const [created] = await stored();
  expect(created).toMatchObject({ title: "Payslip", subject: "From {{companyName}}! today" });
  expect(created?.body).toMatch(/href="\{\{documentLink\}\}".*Open it.*\{\{companyName\}\}/u);

  await app.button("Edit").click();
  await app.choose("Category", "Reminder");
  await app.button("Save").click();
  await card.getByText("Reminder").waitFor();
  // toMatchObject compares array lengths, so this also proves that the aborted save left no second
  // template. The body must be unchanged after an edit of the category alone.
  expect(await stored()).toMatchObject([{ category: "reminder", body: created?.body }]);

  await app.button("Delete").click();
  await app.page.getByRole("dialog").waitFor();
  // This click is meant for the dialog's own button, hence the wait for the dialog.
  await app.button("Delete").click();
  await app.page.getByText("No templates yet").waitFor();
  expect(await stored()).toEqual([]);
});

test("a mail server fails its test, passes it with the right password, and is removed", async () => {
  // The form offers the usual ports and the stored one, so the local server's port is stored first.
  const { api } = await desktop.session();
  await api.call("PUT", "/mail-settings/smtp", { ...server.input, password: "wrong" });
  // Two of the three attempts below are meant to fail, so their error answers are allowed here.
  const app = await desktop.open("/settings", { allow: [/(?:400|502) POST .*verify/u] });
  await app.page.getByRole("tab", { name: "Mail server" }).click();
  await app.page.getByText("Not tested").waitFor();

  await app.enter({ Server: "10.0.0.1", "Sender name": "Hill Payroll" });
  await app.button("Test and save").click();
  await app.page.getByText("not an IP address").waitFor();
  // The password isn't typed again, so this attempt runs with the stored "wrong" and must be
  // refused.
  await app.enter({ Server: "localhost" });
  await app.button("Test and save").click();
  await app.page.getByText(/^Last test failed .* refused the user name or password/u).waitFor();

  await app.enter({ Password: server.input.password });
  await app.button("Test and save").click();
  await app.toast("The test mail was sent to you");
  await app.page.getByText("In use").waitFor();
  // Once saved, the password must not stay in the form.
  expect(await app.field("Password").inputValue()).toBe("");
  expect((await server.next(LOGIN.email)).headers).toMatchObject({
    from: "Hill Payroll <pay@bureau.example>",
  });

  await app.page.getByRole("checkbox", { name: "Send through this server" }).click();
  await app.button("Save").click();
  // Without exact, getByText would also match "off" inside longer texts.
  await app.page.getByText("Off", { exact: true }).waitFor();

  await app.button("Remove").click();
  await app.page.getByRole("dialog").waitFor();
  await app.button("Remove").click();
  await app.toast("Mail server removed");
  await expect.poll(() => app.field("Server").inputValue()).toBe("");
  expect(await api.call("GET", "/mail-settings/smtp")).toMatchObject({ smtp: null });
});
