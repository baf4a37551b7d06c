/*
 * Drives the files page in a real browser against a running server and checks uploads, folders,
 * moves, quotas and failures as a user sees them. The tests share one `desktop`, whose roles get
 * the files feature before the first test runs. Each opens its own window, and several prepare or
 * check data through the API or the database. Failures are produced on purpose by aborting or
 * holding requests, by changing files on disk, or by deleting records behind the page's back; the
 * expected errors are listed in `allow`.
 */
import { mkdtemp, readFile, rm, utimes, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { addFile } from "@quorvex/demo";
import { Users } from "@quorvex/server/records/accounts/users";
import type { Locator } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop, SMALLEST_WINDOW } from "../../../test/desktop.ts";
import { holdRequests } from "../../../test/holdRequests.ts";
import { pick } from "../../../test/library.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();
// The roles are switched on one after another, with up to five minutes for all three.
beforeAll(async () => {
  for (const role of ["owner", "newAgent", "employer"] as const)
    await desktop.switchOn(["files"], role);
}, 300_000);

/**
 * Without `content` the file holds its own name, so it is never empty.
 */
const textFile = (name: string, content = name) => ({
  name,
  mimeType: "text/plain",
  buffer: Buffer.from(content),
});
/**
 * A string name matches any part of a row's name, so the file's name is enough to find it.
 */
const row = (app: ClientWindow, name: string) => app.page.getByRole("row", { name });

/**
 * Returns right after Enter, without waiting for the dialog to close; a test that needs it gone
 * waits for that itself.
 */
async function createFolder(app: ClientWindow, name: string) {
  await app.button("New folder").click();
  await app.enter({ "Folder name": name });
  await app.field("Folder name").press("Enter");
}

test("of three uploads the one over the quota fails alone; the others are moved, renamed, downloaded and deleted", async () => {
  const { user } = await desktop.session("newAgent");
  // A quota of 1000 bytes lets a few short texts come near it.
  await inDatabase(desktop.system, () =>
    Users.updateOne({ _id: String(user["_id"]) }, { "storageQuota.bytes": 1000 }),
  );
  const app = await desktop.open("/files", { as: "newAgent", allow: [/413 POST .*presign/u] });
  await app.button("Upload files").click();
  // The sizes are 13, 2000 and 787 bytes. The middle file alone is over the quota, and standing
  // between the others it shows that a failure doesn't stop the file after it.
  await app
    .field("Files")
    .setInputFiles([
      textFile("april.v2.txt", "April's hours"),
      textFile("huge.txt", "x".repeat(2000)),
      textFile("may.txt", "y".repeat(787)),
    ]);
  // The region is named after the panel's heading, which counts failures only when all uploads
  // have finished, so finding it also means the uploads are over.
  const panel = app.page.getByRole("region", { name: "Not uploaded: 1" });
  // The failed file stands first although it was chosen second.
  await expect
    .poll(() => panel.getByRole("listitem").allTextContents())
    .toEqual([
      expect.stringMatching(/^huge\.txt.*quota/u),
      "april.v2.txtUploaded",
      "may.txtUploaded",
    ]);
  const quota = () =>
    app.page
      .getByRole("main")
      .getByRole("progressbar", { name: "Storage" })
      .getAttribute("aria-valuenow");
  // 13 + 787 = 800 of 1000 bytes: the refused file takes up nothing.
  await expect.poll(quota).toBe("80");

  await createFolder(app, "Hours");
  // An open dialog would lie over the row and the folder that the drag needs.
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  await row(app, "april.v2.txt").dragTo(app.button("Hours"));
  await app.toast("File moved");
  await pick(app, "Actions for may.txt", "Move to folder");
  // Only the beginning is matched, so a count behind the name makes no difference.
  await app.button(/^Hours/u).click();
  await app.button("Move here").click();
  // The row's button contains the count after the name, so this finds the folder only when both
  // moves have been counted.
  await app.button("Hours 2").click();
  await app.settle();

  await pick(app, "Actions for april.v2.txt", "Rename");
  // Only the last extension is cut off: "april.v2.txt" is offered as "april.v2". It is put back on
  // saving, as the download's name shows.
  expect(await app.field("New name").inputValue()).toBe("april.v2");
  await app.enter({ "New name": "April" });
  await app.button("Rename").click();
  // The listener has to be in place before the click, or the event could pass unnoticed.
  const [download] = await Promise.all([
    app.page.waitForEvent("download"),
    pick(app, "Actions for April.txt", "Download"),
  ]);
  expect(download.suggestedFilename()).toBe("April.txt");
  expect(await readFile(await download.path(), "utf8")).toBe("April's hours");

  for (const name of ["April.txt", "may.txt"]) {
    await pick(app, `Actions for ${name}`, "Delete");
    await app.button("Delete").click();
    await row(app, name).waitFor({ state: "detached" });
  }
  await app.page.getByText("No files here").waitFor();
  // The folder outlives the last of its files, and the quota gives their bytes back.
  await app.button("Hours").waitFor();
  await expect.poll(quota).toBe("0");
});

test("of 12 uploads two fail, and both are still named a minute later", async () => {
  const app = await desktop.open("/files", { today: "real", allow: [/ERR_FAILED POST/u] });
  // A clock that the test controls lets a minute pass at once.
  await app.page.clock.install();
  // The request's body decides: uploads with "lost" in it are cut off, the others go on to the
  // server.
  await app.page.route("**/presign-upload", (route) =>
    route.request().postData()?.includes("lost") ? route.abort() : route.fallback(),
  );
  // Ten good files, with one that fails before them and one after, make the 12.
  const scans = Array.from({ length: 10 }, (_, n) => `scan ${n}.txt`);
  await app.button("Upload files").click();
  await app
    .field("Files")
    .setInputFiles(["lost 1.txt", ...scans, "lost 2.txt"].map((name) => textFile(name)));
  const rows = app.page.getByRole("region", { name: "Not uploaded: 2" }).getByRole("listitem");
  await rows.first().waitFor();
  // Well past `AUTO_DISMISS_MS`, so the successful rows must have gone by themselves.
  await app.page.clock.fastForward(60_000);
  // "lost 1.txt" has exactly 10 characters; the cut drops the error text that follows the name in
  // the row.
  const names = async () => (await rows.allTextContents()).map((text) => text.slice(0, 10));
  await expect.poll(names).toEqual(["lost 1.txt", "lost 2.txt"]);

  // The panel stays, so what it covers must be reachable: `hover` waits until nothing lies above the cell.
  await app.page.setViewportSize(SMALLEST_WINDOW);
  await app.page.getByRole("row", { name: /^scan/u }).last().getByRole("cell").nth(2).hover();

  await app.button("Remove lost 2.txt from this list").click();
  await app.page.getByRole("region", { name: "Not uploaded: 1" }).waitFor();
  await app.button("Clear finished").click();
  await rows.first().waitFor({ state: "detached" });
});

test("companies that couldn't be loaded aren't called missing, and are loaded again", async () => {
  const app = await desktop.open("/files", { allow: [/ERR_FAILED GET/u] });
  const list = /\/companies\?.*limit=1000/u;
  await app.page.route(list, (route) => route.abort());
  await app.page.getByRole("tab", { name: "Company documents" }).click();
  const failure = app.page.getByText("The list of companies couldn't be loaded. ");
  await failure.waitFor();
  // A failed request must not be shown as an empty list.
  expect(await app.page.getByText("No companies yet").count()).toBe(0);
  // The route is lifted before the retry, so that "Try again" reaches the server.
  await app.page.unroute(list);
  await app.button("Try again").click();
  await app.button("Pennine Joinery Ltd").waitFor();
  expect(await failure.count()).toBe(0);
});

test("a folder is renamed, recoloured and deleted, and a refused move says why and restores the count", async () => {
  const { api } = await desktop.session("employer");
  // Adds files through the API, as this test isn't about the upload dialog.
  const add = (originalName: string) =>
    addFile(api, { pool: "pool", originalName, mime: "text/plain" }, "text");
  await add("kept.txt");
  const goneId = await add("gone.txt");
  const app = await desktop.open("/files", { as: "employer", allow: [/4\d\d PATCH .*move/u] });
  await createFolder(app, "Leters");
  await pick(app, "Actions for folder Leters", "Rename");
  // The keys go to whatever has the focus, so the field must have it first. Its old name is
  // selected, and typing replaces it.
  await app.page.locator("input:focus").waitFor();
  await app.page.keyboard.type("Letters");
  await app.page.keyboard.press("Enter");
  await pick(app, "Actions for folder Letters", "Purple");
  // Asks the server and not the page, so it proves that both name and colour were stored.
  await expect
    .poll(() => api.call("GET", "/file-folders?pool=pool"))
    .toMatchObject({ data: { folders: [{ name: "Letters", color: "purple" }] } });

  // The page doesn't know of this deletion and still shows the row, so dragging it leads to a
  // refused move.
  await api.call("DELETE", `/files/${goneId}`, {});
  await row(app, "gone.txt").dragTo(app.button("Letters"));
  await app.toast(/found/u);
  await row(app, "kept.txt").dragTo(app.button("Letters"));
  await app.toast("File moved");
  // One move failed and one succeeded. Had the failed one stayed counted, the button would read
  // "Letters 2".
  await app.button("Letters 1").click();

  await pick(app, "Actions for folder Letters", "Delete");
  await app.button("Delete").click();
  // The deleted folder was the open one, so the panel must fall back to all files; `aria-current`
  // marks the active row. The file itself is still there.
  await app.button("All files").and(app.page.locator("[aria-current]")).waitFor();
  await row(app, "kept.txt").waitFor();
});

test("names that are typed quickly are taken, also before the employees have loaded", async () => {
  const app = await desktop.open("/files");
  await app.page.getByRole("tab", { name: "Company documents" }).click();
  await app.button("Upload files").click();
  // Holding the employees back makes sure that the second name is typed while there is nothing yet
  // to match it with.
  const release = await holdRequests(app.page, "**/employees/company/**");
  await app.page.getByRole("combobox", { name: "Company" }).click();
  await app.page.keyboard.type("pennine joinery ltd");
  await app.page.keyboard.press("Tab");
  await app.page.keyboard.type("tom bailey");
  await app.page.keyboard.press("Tab");
  const problem = app.page.getByText("Choose one from the list");
  await problem.waitFor();
  release();
  // The typed name is matched once the list arrives, without another key being pressed.
  await problem.waitFor({ state: "detached" });
  const employee = app.page.getByRole("combobox", { name: "Employee" });
  // Typed in lower case, the name now has the spelling of the list.
  expect(await employee.inputValue()).toBe("Tom Bailey");
});

test("a company's upload needs its company, lands in the open folder, and is marked for the phone", async () => {
  const app = await desktop.open("/files", { allow: [/4\d\d PUT .*client-visibility/u] });
  await app.page.getByRole("tab", { name: "Company documents" }).click();
  await app.button("Upload files").click();
  await app.field("Files").setInputFiles(textFile("nobody.txt"));
  // No company is chosen, so the upload is refused and a second dialog explains why.
  await app.page.getByText("Choose whose files these are first").waitFor();
  // Closes only that explanation; the upload dialog behind it is used again straight away.
  await app.button("Back").click();
  await app.choose("Company", "Pennine Joinery Ltd");
  await app.field("Files").setInputFiles(textFile("policy.txt"));
  await pick(app, "Actions for policy.txt", "Show to the employee");
  // The file was filed under the company alone, so there is no employee to show it to.
  await app.toast("belongs to no employee");
  await pick(app, "Actions for policy.txt", "Show to the employer");
  await row(app, "policy.txt").getByText("Employer").waitFor();

  await app.button("Pennine Joinery Ltd").click();
  await createFolder(app, "Contracts");
  await app.button("Contracts").click();
  await app.button("Upload files").click();
  const employee = app.page.getByRole("combobox", { name: "Employee" });
  // A misspelt name that matches no option. The files chosen next must not go to the earlier
  // choice.
  await employee.fill("Tom Baily");
  await employee.press("Tab");
  await app.page.getByText("Choose one from the list").waitFor();
  await app.field("Files").setInputFiles(textFile("contract.txt"));
  // Instead of uploading, `start` puts the focus back on the field with the unreadable name.
  await expect.poll(() => employee.evaluate((box) => box === document.activeElement)).toBe(true);
  await employee.fill("tom bailey");
  await employee.press("Tab");
  await app.field("Files").setInputFiles(textFile("contract.txt"));
  await row(app, "contract.txt").waitFor();
  // The open folder lists only what was uploaded into it; the earlier file lies outside.
  expect(await row(app, "policy.txt").count()).toBe(0);

  await app.button("All files").click();
  await row(app, "policy.txt").dragTo(app.button(/^Contracts/u));
  await app.button("Contracts · 2").waitFor();
  // Capitals find a name in lower case.
  await app.field("Search files").fill("POLICY");
  await row(app, "policy.txt").waitFor();
  await app.field("Search files").fill("");

  await app.field("Search employees").fill("m bail");
  await app.button("Tom Bailey").click();
  await app.settle();
  await pick(app, "Actions for contract.txt", "Show to the employee");
  await app.toast("The employee sees this file, if they use the phone app");
  // Filtering by employee hides a file that belongs only to the company.
  await expect.poll(() => row(app, "policy.txt").count()).toBe(0);
});

/** Drops files or folders of this machine, as from the system's file manager. */
async function dropPaths({ page }: ClientWindow, target: Locator, files: string[]) {
  // An element without a box would give null; the corner of the window then stands in for it.
  const { x, y } = (await target.boundingBox()) ?? { x: 0, y: 0 };
  // The browser's debugging protocol can carry paths from the disk, while `dragTo` only drags
  // elements of the page.
  const devTools = await page.context().newCDPSession(page);
  const data = { items: [], files, dragOperationsMask: 1 };
  // The three events follow the order of a real drag. The point lies 5 pixels inside the target's
  // corner, not on its edge.
  for (const type of ["dragEnter", "dragOver", "drop"] as const)
    await devTools.send("Input.dispatchDragEvent", { type, x: x + 5, y: y + 5, data });
}

test("a dropped folder and files that have changed are named as the cause, and a second try clears the failures", async () => {
  const folder = await mkdtemp(join(tmpdir(), "uploads-"));
  const [changed, gone] = [join(folder, "changed.txt"), join(folder, "gone.txt")];
  // Writes both files anew, which also brings back one that was deleted.
  const write = (text: string) => Promise.all([changed, gone].map((path) => writeFile(path, text)));
  await write("first");
  const app = await desktop.open("/files", { allow: [/ERR_\w+ PUT/u, /net::ERR_/u] });
  await app.button("Upload files").click();
  await dropPaths(app, app.page.getByText("Drop a file here"), [folder, changed]);
  await app.page.getByText("Choose the files in it.").waitFor();

  // Holds the uploads after the files were chosen but before they are sent, which leaves time to
  // change them on disk.
  const release = await holdRequests(app.page, "**/presign-upload");
  await app.field("Files").setInputFiles([changed, gone]);
  await app.page.getByRole("region", { name: "Uploading…" }).waitFor();
  await writeFile(changed, "second, and longer");
  // The browser compares whole seconds, and all of this can happen within one.
  await utimes(changed, new Date(), new Date(Date.now() + 5000));
  await rm(gone);
  release();
  const rows = (name: string) => app.page.getByRole("region", { name }).getByRole("listitem");
  await expect
    .poll(() => rows("Not uploaded: 2").allTextContents())
    .toEqual([
      expect.stringMatching(/^changed.*Choose it again/u),
      expect.stringMatching(/^gone.*Choose it again/u),
    ]);

  // Both paths hold readable files again, and choosing them afresh takes their present state.
  await write("third");
  await app.button("Upload files").click();
  await app.field("Files").setInputFiles([changed, gone]);
  // Exactly two rows: the successes have replaced the failed rows for the same names.
  await expect
    .poll(() => rows("Uploads finished").allTextContents())
    .toEqual(["changed.txtUploaded", "gone.txtUploaded"]);
  await rm(folder, { recursive: true });
});

test("a colleague's folder says whose it is and takes no uploads, and a deleted folder is left", async () => {
  // The setup before the tests leaves this role out.
  await desktop.switchOn(["files"], "member");
  const { companyId } = await desktop.demo();
  const [owner, member] = [await desktop.session(), await desktop.session("member")];
  async function addFolder({ api }: typeof owner, name: string, place: object): Promise<string> {
    const folder = { name, ...place };
    return (await api.call<{ data: { _id: string } }>("POST", "/file-folders", folder)).data._id;
  }
  // The same steps run for a general folder and for a company's, since the page finds out in two
  // different ways who made them.
  const places = [{ pool: "pool" }, { pool: "documents", company: companyId }];
  const ownIds: string[] = [];
  // In both places the owner makes one folder and the member another. Only the member's ids are
  // kept, as those folders are deleted later.
  for (const place of places) {
    await addFolder(owner, "Partners", place);
    ownIds.push(await addFolder(member, "Tom", place));
  }

  const app = await desktop.open("/files", { as: "member", allow: [/404 POST .*presign/u] });
  const upload = app.button("Upload files");
  for (const [index, ownId] of ownIds.entries()) {
    const isCompany = index === 1;
    if (isCompany) {
      await app.page.getByRole("tab", { name: "Company documents" }).click();
      await app.button("Pennine Joinery Ltd").click();
    }
    await app.button("Partners").click();
    await app.page.getByText("Somebody else made this folder.").waitFor();
    await app.page.getByText("Your colleagues' files aren't shown").waitFor();
    // The button is taken away altogether, not just disabled.
    expect(await upload.count()).toBe(0);

    if (isCompany) await app.button("All files").click();
    await app.button("Tom").click();
    await app.page.getByText("Upload contracts").waitFor();
    // The owner deletes the folder while the member has it open, so the member's page still offers
    // it for uploads.
    await owner.api.call("DELETE", `/file-folders/${ownId}`, {});
    // The first upload aims at the deleted folder and is refused, after which the page returns to
    // all files. The second therefore has no folder and succeeds.
    for (const outcome of ["This folder no longer exists.", "Uploaded"]) {
      await upload.click();
      await app.field("Files").setInputFiles(textFile(`late ${index}.txt`));
      await app.page.getByText(outcome, { exact: true }).last().waitFor();
      await app.button("All files").and(app.page.locator("[aria-current]")).waitFor();
    }
    await row(app, `late ${index}.txt`).waitFor();
    // This heading appears only without failed rows, so the success has also removed the earlier
    // failure for that name.
    await app.page.getByRole("region", { name: "Uploads finished" }).waitFor();
    // Empties the panel, so that the next round doesn't find rows of this one.
    await app.button("Clear finished").click();
  }
});
