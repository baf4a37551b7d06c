/*
 * Tests the company files screens through a real browser page, and checks stored records, mail and
 * downloads behind them. Nearly every test makes its own company with newClient and opens that
 * company's files; the last one uses the demo company, because it needs a team member and a
 * colleague. Small helpers find rows and folders, pick menu entries, upload and drag. Within a
 * test the steps build on each other, so a file must be moved, renamed or mailed before the later
 * steps that rely on it.
 */
import { readFile } from "node:fs/promises";
import { addCompany, type Client } from "@quorvex/demo";
import { Files } from "@quorvex/server/records/documents/files";
import { inDatabase } from "@quorvex/server/test/inDatabase";
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { addFile, addFolder, openCompanyFiles } from "../../../test/companyFiles.ts";
import { type OpenOptions, setUpDesktop } from "../../../test/desktop.ts";
import { holdRequests } from "../../../test/holdRequests.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();

/**
 * The result holds the client's own fields beside open, so it can be handed straight to addFile,
 * addFolder and storedFiles. The name "Alder" gives the company "Alder Ltd" with the reference
 * "ALDER"; a different name in each test keeps their files apart.
 */
async function newClient(name: string) {
  await desktop.switchOn(["files"]);
  const { api } = await desktop.session();
  const companyName = `${name} Ltd`;
  const client = await addCompany(api, { companyName, payeReference2: name.toUpperCase() });
  async function open(options?: OpenOptions) {
    const app = await desktop.open("/companies", options);
    await openCompanyFiles(app, companyName);
    return app;
  }
  return { ...client, open };
}

/**
 * The name matches as a substring, so a file name is enough although the row's other cells count
 * towards its accessible name.
 */
const row = (app: ClientWindow, name: string) => app.page.getByRole("row", { name });
/**
 * Several elements can carry a matching title, and Playwright refuses to act on a locator with
 * more than one match; last settles on one.
 */
const folder = (app: ClientWindow, name: string) => app.page.getByTitle(`Open ${name}`).last();

/**
 * Fills the file input directly, so no system file picker opens. The content "signed" is what the
 * download step reads back later.
 */
const upload = (app: ClientWindow, name: string) =>
  app.page
    .getByRole("dialog")
    .locator("input[type=file]")
    .setInputFiles({ name, mimeType: "text/plain", buffer: Buffer.from("signed") });

/**
 * Menu entries are matched exactly, because Playwright otherwise accepts any entry that contains
 * the text.
 */
async function pick(app: ClientWindow, subject: string, entry: string) {
  await app.button(`Actions for ${subject}`).click();
  await app.page.getByRole("menuitem", { name: entry, exact: true }).click();
}

/** Waits first, because a folder card that is still to come would shift the row under the pointer. */
async function drag(app: ClientWindow, name: string, target: Locator) {
  await target.waitFor();
  await app.settle();
  await row(app, name).dragTo(target);
}

/**
 * fill replaces what the field holds, so this serves for a new folder and for renaming one. Pass
 * "Escape" as the key to leave the field without confirming.
 */
async function typeFolderName(app: ClientWindow, name: string, key = "Enter") {
  await app.field("Folder name").fill(name);
  await app.field("Folder name").press(key);
}

/**
 * Asks the server rather than the screen, so a test can tell what was stored from what is merely
 * displayed.
 */
async function storedFiles({ bureau, companyId }: Client) {
  const path = `/files?pool=documents&companyId=${companyId}`;
  return (await bureau.call<{ items: object[] }>("GET", path)).items;
}

// Tom Bailey is chosen but not yet added, which counts as an unfinished edit. Closing must then
// ask first, and after "Keep editing" the choice must still be there, since "Add employee" is
// clicked without choosing again. Once he is added, Done closes the dialog without a question.
test("somebody who was chosen under Share isn't forgotten by Done", async () => {
  const client = await newClient("Yew");
  await addFile(client, "terms.txt");
  const app = await client.open();
  await pick(app, "terms.txt", "Share");
  await app.choose("Company", "Pennine Joinery Ltd");
  await app.choose("Employee", "Tom Bailey");
  // The ways of closing are functions, so each starts only in its own turn; as plain promises both
  // would start at once.
  for (const close of [() => app.button("Done").click(), () => app.page.keyboard.press("Escape")]) {
    await close();
    await app.button("Keep editing").click();
  }
  await app.button("Add employee").click();
  await app.page.getByRole("listitem").filter({ hasText: "Tom Bailey" }).waitFor();
  await app.button("Done").click();
  await expect.poll(() => app.page.getByRole("dialog", { name: "Share file" }).count()).toBe(0);
});

test("what the client sent from the phone app is on every screen with the company's documents", async () => {
  const client = await newClient("Larch");
  const _id = await addFile(client, "lease.txt");
  const fromPhone = { pool: "mobile", ownerType: "client", companyName: "" } as const;
  const marks = { employer: true, employee: false, employerScope: "all" } as const;
  // addFile stores an ordinary company document, so the record is rewritten in the database to
  // look like one that the client sent from the phone.
  await inDatabase(desktop.system, () =>
    Files.updateOne({ _id }, { ...fromPhone, clientVisibility: marks }),
  );
  const app = await client.open();
  await row(app, "lease.txt").getByText("from the phone app").waitFor();
  await app.goOn(`/company-details/${client.companyId}`);
  await app.page.getByText("lease.txt", { exact: true }).waitFor();
  await app.goOn("/files");
  await app.page.getByRole("tab", { name: "Company documents" }).click();
  // The record's own companyName was emptied above, so the name in this row has to come from
  // somewhere else. Polling allows for a name that arrives after the row.
  await expect.poll(() => row(app, "lease.txt").innerText()).toContain("Larch Ltd");
});

test("a file is uploaded, moved, renamed, downloaded, sent and deleted", async () => {
  const client = await newClient("Alder");
  const folderId = await addFolder(client, "Contracts");
  // The name of 300 characters below is meant to be refused, so that one failed request is
  // announced here as expected.
  const app = await client.open({ allow: [/400 PATCH .*rename/u] });
  await upload(app, "scan.txt");

  await pick(app, "scan.txt", "Move to folder");
  await app.page.getByRole("dialog", { name: "Move file" }).getByTitle("Open Contracts").click();
  await app.button("Move here").click();
  await app.toast("File moved");
  await app.page.getByText("No files here").waitFor();
  // The click waits for the count of 1, so it also proves that the folder's number was brought up
  // to date after the move.
  await folder(app, "Contracts").getByText("· 1").click();

  await pick(app, "scan.txt", "Rename");
  // The field starts with the current name, and an unchanged name can't be saved.
  expect(await app.button("Rename").isDisabled()).toBe(true);
  await app.enter({ "New name": "x".repeat(300) });
  await app.button("Rename").click();
  await app.field("New name").and(app.page.locator("[aria-invalid=true]")).waitFor();
  // A refusal must leave the dialog open with the typed text in it, so that it can be corrected.
  expect(await app.field("New name").inputValue()).toHaveLength(300);
  await app.enter({ "New name": " Terms " });
  await app.field("New name").press("Enter");
  await row(app, "Terms.txt").waitFor();
  await expect
    .poll(() => storedFiles(client))
    .toMatchObject([{ originalName: "Terms.txt", folderId }]);

  // The wait begins before the click. Begun afterwards, it could miss a download that starts
  // quickly.
  const started = app.page.waitForEvent("download");
  await pick(app, "Terms.txt", "Download");
  expect(await readFile(await (await started).path(), "utf8")).toBe("signed");

  await pick(app, "Terms.txt", "Send by email");
  await app.enter({ To: "ruth@alder.example" });
  await app.page.getByRole("radio", { name: "UTR" }).click();
  await app.button("Send").click();
  const mail = await desktop.system.mail.next("ruth@alder.example");
  expect(mail.text).toContain("Terms.txt");
  expect(mail.links).not.toEqual([]);

  // The one link counted here is the one that the mail above carried, so this step has to follow
  // the sending.
  await pick(app, "Terms.txt", "Revoke links");
  await app.button("Revoke links").click();
  await app.toast("1 link revoked");

  await pick(app, "Terms.txt", "Delete");
  await app.field(/^Reason/u).fill(" Wrong client ");
  // Listening starts before the click for the same reason as with the download. The reason is
  // typed with spaces around it and must be sent without them.
  const deletion = app.page.waitForRequest((request) => request.method() === "DELETE");
  await app.button("Delete").click();
  expect((await deletion).postDataJSON()).toEqual({ reason: "Wrong client" });
  await app.page.getByText("No files here").waitFor();
  await expect.poll(() => storedFiles(client)).toEqual([]);
});

test("files are dragged between folders, and outlive a deleted folder", async () => {
  const client = await newClient("Birch");
  await addFile(client, "one.txt");
  const app = await client.open({ allow: [/400 PUT .*file-folders/u] });

  await app.button("New folder").click();
  await typeFolderName(app, "Never", "Escape");
  await app.button("New folder").click();
  await typeFolderName(app, " Letters ");
  await drag(app, "one.txt", folder(app, "Letters"));
  await app.toast("File moved");
  await folder(app, "Letters").click();
  await upload(app, "two.txt");
  await row(app, "two.txt").waitFor();
  // The target is the "All files" entry of the folder path. The row must vanish, because the open
  // folder no longer holds the file.
  await drag(app, "one.txt", app.button("All files"));
  await row(app, "one.txt").waitFor({ state: "detached" });

  await app.button("All files").click();
  await pick(app, "folder Letters", "Rename");
  // 101 characters bring the 400 that was allowed when the window was opened. The field must then
  // still be open with the whole text, as the check after the message shows.
  await typeFolderName(app, "x".repeat(101));
  await app.toast("not valid");
  await app.settle();
  expect(await app.field("Folder name").inputValue()).toHaveLength(101);
  await typeFolderName(app, "Post");

  await pick(app, "folder Post", "Delete");
  await app.page.getByText("move to the top level").waitFor();
  await app.button("Delete").click();
  // two.txt was inside the deleted folder and has to turn up at the top level; one.txt was dragged
  // there earlier and has to stay.
  await row(app, "two.txt").waitFor();
  await row(app, "one.txt").waitFor();
  await folder(app, "Post").waitFor({ state: "detached" });
});

test("files come 50 a page, and an emptied last page steps back", async () => {
  const client = await newClient("Cedar");
  // Added and awaited before the others, so that it is the oldest of 51 files and stands alone on
  // the second page.
  await addFile(client, "oldest.txt");
  // These can be added side by side, since their order among themselves doesn't matter.
  await Promise.all(Array.from({ length: 50 }, (_, index) => addFile(client, `${index}.txt`)));
  const app = await client.open();
  await app.button(/^Next/u).click();
  await pick(app, "oldest.txt", "Delete");
  await app.button("Delete").click();
  // The pattern counts only files whose names begin with a digit, 0.txt to 49.txt. All 50 appear
  // once the view has gone back from the emptied second page to the first.
  await expect.poll(() => app.button(/^Actions for \d/u).count(), { timeout: 45_000 }).toBe(50);
});

test("the late list of a folder that was left is dropped, and a refused upload is shown", async () => {
  const client = await newClient("Elm");
  const folderId = await addFolder(client, "Slow");
  await addFile(client, "inside.txt", { folderId });
  await addFile(client, "top.txt");
  const app = await client.open({ allow: [/ERR_FAILED POST/u] });
  // Holds back only list requests that name this folder, so the top level can load in the
  // meantime.
  const release = await holdRequests(app.page, new RegExp(`/files\\?.*${folderId}`, "u"));
  await folder(app, "Slow").click();
  await app.button("All files").click();
  await row(app, "top.txt").waitFor();
  // Released only once the top level is on screen. The settling after it gives the late answer
  // time to arrive, so a count of 0 means that it was dropped and not that it is still on its way.
  release();
  await app.settle();
  expect(await row(app, "inside.txt").count()).toBe(0);

  await app.page.route("**/presign-upload", (route) => route.abort());
  await upload(app, "lost.txt");
  await app.page.getByText(/^Upload failed/u).waitFor();

  // Whoever has closed the dialog reads it elsewhere. The first failure was read, and isn't told again.
  await app.page.unroute("**/presign-upload");
  // The resolver is taken out of the promise, so that the test decides when the upload fails: only
  // after the dialog has gone.
  let fail = () => {};
  const failing = new Promise<void>((resolve) => {
    fail = resolve;
  });
  await app.page.route("**/presign-upload", async (route) => {
    await failing;
    await route.abort();
  });
  await upload(app, "unseen.txt");
  await app.page.keyboard.press("Escape");
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  fail();
  await app.toast(/^unseen\.txt: Upload failed/u);
  // One entry, not two: lost.txt failed while the dialog was open and its row was cleared there,
  // while unseen.txt failed with nobody looking.
  await app.goto("/files");
  const failed = app.page.getByRole("region", { name: "Not uploaded: 1" });
  await failed.getByText("unseen.txt").waitFor();
});

test("a team member works in their own folders, and shares a file with a colleague", async () => {
  const { companyId } = await desktop.demo();
  // Made in the session's own account and not the member's, so that to the member it is somebody
  // else's folder.
  await addFolder({ bureau: (await desktop.session()).api, companyId }, "Partners");
  await desktop.switchOn(["files"], "member");
  const colleague = await desktop.activate(await desktop.addMember("Una", "Wood"));
  const app = await desktop.open("/companies", { as: "member" });
  await openCompanyFiles(app, "Pennine Joinery Ltd");
  await upload(app, "mine.txt");

  await pick(app, "mine.txt", "Share");
  await app.choose("Employee", "Amara Okafor");
  await app.button("Add employee").click();
  await app.page.getByText("Employee, only noted").waitFor();
  await app.button("Done").click();
  await app.settle();
  // A locator is looked up afresh at each use, so this one serves twice. A share with an employee
  // is only noted and must bring no badge; the later share with a colleague must bring one.
  const badge = row(app, "mine.txt").getByText("Shared");
  expect(await badge.count()).toBe(0);
  await pick(app, "mine.txt", "Share");
  await app.choose("Colleague", "Una Wood");
  await app.button("Share with colleague").click();
  await app.button("Stop sharing with Una Wood").waitFor();
  await app.button("Done").click();
  await badge.waitFor();
  // Asked in the colleague's own session. The array must match in length too, so she sees this one
  // file and nothing else.
  const { items } = await colleague.api.call<{ items: object[] }>("GET", "/files");
  expect(items).toMatchObject([{ originalName: "mine.txt" }]);

  // The server refuses a file in somebody else's folder, and that would fail this test.
  expect(await app.button("Actions for folder Partners").count()).toBe(0);
  await drag(app, "mine.txt", folder(app, "Partners"));
  await pick(app, "mine.txt", "Move to folder");
  await app.page.getByRole("dialog", { name: "Move file" }).getByTitle("Open Partners").click();
  await app.page.getByText("Somebody else made this folder.").waitFor();
  // The member may open the folder while choosing a target, but can't put a file into it.
  expect(await app.button("Move here").isDisabled()).toBe(true);
  await app.button("Cancel").click();
  await folder(app, "Partners").click();
  await app.page.getByText("Somebody else made this folder.").waitFor();
  expect(await app.button("Upload a file").count()).toBe(0);

  await app.button("All files").click();
  await app.button("New folder").click();
  await typeFolderName(app, "Tom");
  // The same drag that did nothing over "Partners" must work here, because the member made this
  // folder.
  await drag(app, "mine.txt", folder(app, "Tom"));
  await app.toast("File moved");
});
