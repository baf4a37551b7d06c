/*
 * Drives the documents page through its buttons, menus and dialogs, after setting up the records
 * with direct API calls. The tests cover sharing and filing as seen by an owner and a member, the
 * choice of scope, PDF downloads with their refusals, and the guard on a typed mail. Within a test
 * the steps build on each other, so their order matters.
 */
import { readFile } from "node:fs/promises";
import type { DocumentInput, DocumentView } from "@quorvex/contracts/api/documents";
import { readPdf } from "@quorvex/server/test/pdfFiles";
import { beforeAll, expect, test } from "vitest";
import type { Role } from "../../../test/accounts.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { pick } from "../../../test/library.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();
// The roles are switched on one after another, and the limit of five minutes holds for all three
// together.
beforeAll(async () => {
  for (const role of ["owner", "member", "newAgent"] as const)
    await desktop.switchOn(["document"], role);
}, 300_000);

/**
 * Creates a document over the API and returns its id. `input` is spread last, so a test can
 * replace the default text, as the blank PDF case does.
 */
async function addDocument(input: DocumentInput, role: Role = "owner"): Promise<string> {
  const { api } = await desktop.session(role);
  const body = { html: "<p>Dear Amara</p>", ...input };
  return (await api.call<{ data: DocumentView }>("POST", "/documents", body)).data._id;
}

/**
 * `exact` keeps a card from being found by a part of its title.
 */
const card = (app: ClientWindow, name: string) =>
  app.page.getByRole("article", { name, exact: true });

test("the owner shares, files and marks a document; the member finds it in the list and in the folder", async () => {
  const { companyId: company, employeeId: employee } = await desktop.demo();
  // The company and the employee are needed by the visibility steps below; a document with neither
  // is refused, as the PDF test shows.
  const id = await addDocument({ title: "Pay review", company, employee });
  // More than the list of documents gives.
  const targets = Array.from({ length: 21 }, (_, at) => ({
    userId: String(at).padStart(24, "0"),
    userType: "agent",
    userName: `Agent ${at}`,
  }));
  // These recipients are of type `agent`, so the dialog has no checkbox for them and each save
  // must leave them alone: 21 and Tom make 22, and without Tom there are 21 again.
  await (await desktop.session()).api.call("POST", `/documents/${id}/share`, { targets });
  const menu = "Actions for Pay review";
  const owner = await desktop.open("/documents");

  await pick(owner, menu, "Share with the team");
  await owner.page.getByRole("checkbox", { name: /Tom Reed/u }).check();
  await owner.page.getByRole("tab", { name: "Library folder" }).click();
  await owner.button("New folder").click();
  await owner.enter({ "Folder name": "Reviews" });
  await owner.button("Create").click();
  // Waits until the new folder is listed and chosen. A Save before that would not include the
  // move.
  await owner.page.getByRole("radio", { name: /^Reviews/u, checked: true }).waitFor();
  await owner.button("Save").click();
  // One Save has applied both tabs: the folder counts its document, and the card counts the new
  // share.
  await owner.button("Reviews 1 document").waitFor();
  await card(owner, "Pay review").getByText("Shared with 22 people").waitFor();

  await pick(owner, menu, "Show to the employee");
  await owner.toast("The employee sees this document");
  await pick(owner, menu, "Show to the employer");
  await owner.toast("The employer sees this document");
  await pick(owner, menu, "Only to the company's owners");
  await card(owner, "Pay review").getByText("Employee, Owners").waitFor();
  // The card shows only labels, so the stored values are read back over the API. The three picks
  // add up: the last one narrows the employer's scope and leaves the employee's view on.
  const { api } = await desktop.session();
  const { data } = await api.call<{ data: DocumentView }>("GET", `/documents/${id}`);
  expect(data.clientVisibility).toEqual({ employee: true, employer: true, employerScope: "owner" });

  // An owner's stored scope, left on this computer, must not be asked for by a member.
  const member = await desktop.open("/documents", {
    as: "member",
    storage: { "documents.agentViewMode": '"all"' },
  });
  await card(member, "Pay review").getByText("Shared by Grace Hill").waitFor();
  await member.button(menu).click();
  // `count` doesn't wait, so an entry that must be there is awaited first. Otherwise a count of
  // zero could just mean that the menu isn't drawn yet.
  await member.page.getByRole("menuitem", { name: "Download PDF" }).waitFor();
  expect(await member.page.getByRole("menuitem", { name: /Delete|team|folder/u }).count()).toBe(0);
  await member.page.keyboard.press("Escape");

  // After the reload the ticked box comes from the stored share, not from what this window
  // remembered.
  await owner.page.reload();
  await pick(owner, menu, "Share with the team");
  await owner.page.getByRole("checkbox", { name: /Tom Reed/u, checked: true }).uncheck();
  await owner.button("Save").click();
  // The dialog closes only once its requests have succeeded.
  await owner.page.getByRole("dialog").waitFor({ state: "detached" });
  await card(owner, "Pay review").getByText("Shared with 21 people").waitFor();

  // Without the share, only the folder shows it.
  await member.page.reload();
  // Awaited before the count below, which would also be zero on a page that is still loading.
  await member.button("Reviews 1 document").waitFor();
  expect(await card(member, "Pay review").count()).toBe(0);
  await member.button("Reviews 1 document").click();
  await member.page.getByRole("heading", { name: "Reviews", level: 1 }).waitFor();
  await card(member, "Pay review").getByRole("link").click();
  // The address changes some time after the click, so it is polled.
  await expect.poll(() => member.path()).toBe(`/document-editor?id=${id}`);
  await member.settle();

  await owner.button("Reviews 1 document").click();
  await pick(owner, "Actions for folder Reviews", "Edit");
  await owner.enter({ "Folder name": "Pay reviews" });
  await owner.button("Save").click();
  await owner.page.getByRole("heading", { name: "Pay reviews", level: 1 }).waitFor();
  await card(owner, "Pay review").waitFor();
  // Deleting the open folder leads back to the list, and the document that was in it remains.
  await pick(owner, "Actions for folder Pay reviews", "Delete");
  await owner.button("Delete").click();
  await owner.page.getByRole("heading", { name: "Documents", level: 1 }).waitFor();
  await card(owner, "Pay review").waitFor();
  expect(await owner.button(/^Pay reviews/u).count()).toBe(0);
});

test("the scope shows the owner's, a member's or everybody's documents, and survives a restart", async () => {
  await addDocument({ title: "By Grace" });
  await addDocument({ title: "By Tom" }, "member");
  const app = await desktop.open("/documents");
  // Both titles contain "by " once case is ignored, so the search narrows the list to this test's
  // documents.
  await app.page.getByRole("searchbox").fill("by ");
  // A function, so that each poll reads the headings afresh.
  const titles = () => app.page.getByRole("article").getByRole("heading").allTextContents();
  await expect.poll(titles).toEqual(["By Grace"]);
  // The button carries the name of the current scope, so each pick names the scope chosen before
  // it.
  await pick(app, "My documents", "The whole office");
  await expect.poll(titles).toEqual(["By Tom", "By Grace"]);
  await pick(app, "The whole office", "Tom Reed");
  await expect.poll(titles).toEqual(["By Tom"]);
  await app.page.reload();
  // The scope is persisted but the search is not, so this time Tom's list is checked without a
  // filter.
  await app.button("Tom Reed").waitFor();
  await expect.poll(titles).toEqual(["By Tom"]);
});

test("a PDF is downloaded, refusals say why, and deleting the last page's entry turns back", async () => {
  // The order of creation matters: the newer document is listed first, so with one entry per page
  // Letter is on page 1 and Blank on page 2.
  await addDocument({ title: "Blank", html: "" }, "newAgent");
  await addDocument({ title: "Letter" }, "newAgent");
  const app = await desktop.open("/documents", {
    as: "newAgent",
    storage: { "documents.pageSize": "1" },
    allow: [/400 POST .*pdfdownload/u, /4\d\d PUT .*client-visibility/u],
  });
  // The wait for the download starts together with the pick, because an event that fires before
  // anyone waits for it is missed.
  const [file] = await Promise.all([
    app.page.waitForEvent("download", { timeout: 120_000 }),
    pick(app, "Actions for Letter", "Download PDF"),
  ]);
  expect(file.suggestedFilename()).toMatch(/^Letter.*\.pdf$/iu);
  // Looks for the default text of `addDocument`, since a file with the right name could still lack
  // the content.
  expect((await readPdf(await readFile(await file.path()))).text).toContain("Dear Amara");
  await app.page.getByText("Preparing the PDF").waitFor({ state: "detached" });

  // Letter was created with neither an employee nor a company, so both picks are refused, each
  // with its own reason.
  await pick(app, "Actions for Letter", "Show to the employee");
  await app.toast("belongs to no employee");
  await pick(app, "Actions for Letter", "Show to the employer");
  await app.toast("belongs to no company");

  await app.button("Page 2").click();
  await pick(app, "Actions for Blank", "Download PDF");
  await app.toast("The PDF couldn't be made");
  // Page 2 ends with its only entry, and `pageOf` then falls back to page 1, where Letter is.
  await pick(app, "Actions for Blank", "Delete");
  await app.button("Delete").click();
  await card(app, "Letter").waitFor();
});

test("a mail template replaces a typed message only after a question", async () => {
  await addDocument({ title: "Fees 2027" });
  const { api } = await desktop.session("owner");
  const template = {
    title: "New fees",
    subject: "Our new fees",
    body: "<p>They are attached.</p>",
  };
  await api.call("POST", "/email-templates", template);
  const app = await desktop.open("/documents");
  await pick(app, "Actions for Fees 2027", "Send by email");
  const message = app.page.getByRole("textbox", { name: "Message" });
  // The dialog's own opening text is no loss.
  await app.choose("Template", "New fees");
  await expect.poll(() => message.textContent()).toBe("They are attached.");

  await message.click();
  // Puts the caret behind the template's text, so that the typed words are added at its end.
  await app.page.keyboard.press("Control+End");
  await app.page.keyboard.type(" Call me.");
  await app.choose("Template", "None");
  await app.button("Cancel").click();
  // Cancel must leave both the typed message and the subject of the earlier template in place.
  expect(await message.textContent()).toBe("They are attached. Call me.");
  expect(await app.field("Subject").inputValue()).toBe("Our new fees");

  await app.choose("Template", "None");
  await app.button("Replace").click();
  await expect.poll(() => message.textContent()).not.toContain("Call me.");

  // The dialog holds its own text again, so it closes without a question.
  await app.page.keyboard.press("Escape");
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  await pick(app, "Actions for Fees 2027", "Send by email");
  await message.click();
  // The paste event is built by hand with its own data, so the test doesn't depend on the system
  // clipboard.
  await message.evaluate((editor) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", "Pasted");
    const paste = { clipboardData, bubbles: true, cancelable: true };
    editor.dispatchEvent(new ClipboardEvent("paste", paste));
  });
  // Pasted text counts as a change just as typed text does, so Escape now brings up a question.
  await app.page.keyboard.press("Escape");
  await app.button("Keep editing").click();
  expect(await message.textContent()).toContain("Pasted");
});
