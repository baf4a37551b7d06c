/*
 * Follows whole letters through the app, from typing and saving to the PDF, the mail and the
 * public link, with a server behind the window. The helpers at the top do what several tests need:
 * call the API, save through the dialog, catch a download and take pictures. The long first test
 * writes one rich letter and compares each way of showing it with the editor. The later ones cover
 * refusals, unsaved work, lost sessions, employees and shared letters. They share one desktop and
 * its documents, so each finds its own by title or id.
 */
import { readFile } from "node:fs/promises";
import type { DocumentSummary, DocumentView } from "@quorvex/contracts/api/documents";
import { LOGIN } from "@quorvex/demo";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { editorOf, variableHtml, WORD_PROCESSOR_HTML } from "../../../test/documentEditor.ts";
import { bandsOf, differences, picturesOfPdf } from "../../../test/pictures.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop({ site: true });
const ACCESS_CODE = "HARBOUR7";
/** The first print starts a browser, which takes long on a busy machine. */
const PRINT_TIMEOUT_MS = 180_000;
/**
 * Three pages of 930 px come to 2,790 px, less than this height.
 */
const TALL_WINDOW = { width: 1360, height: 3200 };
const CLAUSE =
  "The bureau runs the payroll from the details that the client gives it, reports each payment to HMRC on or before payday, and keeps the records for three years after the end of the tax year.";

async function call<Body>(method: string, path: string, body?: object): Promise<Body> {
  return (await desktop.session()).api.call<Body>(method, path, body);
}

/**
 * The list holds only summaries, so each document with this title is read again by its id to get
 * the HTML. The result is empty if none has the title.
 */
async function documentsCalled(title: string): Promise<DocumentView[]> {
  const { data } = await call<{ data: DocumentSummary[] }>("GET", "/documents");
  const found = data.filter((one) => one.title === title);
  const read = ({ _id }: DocumentSummary) =>
    call<{ data: DocumentView }>("GET", `/documents/${_id}`);
  return (await Promise.all(found.map(read))).map((answer) => answer.data);
}

async function addDocument(title: string, html: string): Promise<string> {
  return (await call<{ data: DocumentView }>("POST", "/documents", { title, html })).data._id;
}

/**
 * The first click opens the dialog and the second one saves. `fillIn` runs between them, while the
 * fields are on screen. Saving closes the editor and leads to the list, so a caller that wants to
 * go on has to open the document again.
 */
async function save(app: ClientWindow, fillIn?: () => Promise<void>): Promise<void> {
  await app.button("Save").click();
  await app.field("Title").waitFor();
  await fillIn?.();
  await app.button("Save").click();
  await app.toast("Document saved");
  await editorOf(app).content.waitFor({ state: "detached" });
  expect(app.path()).toBe("/documents");
}

async function downloaded(page: Page, click: () => Promise<void>) {
  // The wait has to start before the click, or a quick download could be over before anyone
  // listens.
  const [download] = await Promise.all([
    page.waitForEvent("download", { timeout: PRINT_TIMEOUT_MS }),
    click(),
  ]);
  return { name: download.suggestedFilename(), pdf: await readFile(await download.path()) };
}

/** Runs in the page. */
function drawLogo(): string {
  const canvas = Object.assign(document.createElement("canvas"), { width: 300, height: 60 });
  const pen = canvas.getContext("2d");
  Object.assign(pen ?? {}, { fillStyle: "#0f766e" });
  pen?.fillRect(0, 0, 300, 60);
  // A data URL has its content after the comma. Only that Base64 part goes back to the test, which
  // turns it into a file.
  return canvas.toDataURL().split(",")[1] ?? "";
}

/**
 * Writes a letter that uses nearly every tool, so that a difference in any of them shows up in the
 * pictures. The order matters: the text goes in first, and the formats follow on selected words,
 * so that they don't spread to what is typed next.
 */
async function writeLetter(app: ClientWindow): Promise<void> {
  const { page } = app;
  const editor = editorOf(app);
  await editor.use("Choose company", /Card type/u);
  await app.button("Basic card").click();
  await page.keyboard.press("Escape");
  await editor.use("Choose company", /Pennine Joinery/u);
  await editor.type("Letter of engagement\nDear ");
  await editor.use("Variables", "{{companyName}}");
  // The own-company variable is typed by hand here, while the one before it comes from the menu,
  // so both ways end up in the saved letter.
  await editor.type(
    ",\n\nA strong, slanted and  underlined offer from {{ownCompanyName}}.\nSee our website\nMonthly payroll",
  );
  await editor.use("Lists", "Numbered list");
  await editor.use("Lists", "Add sub-list");
  // An empty line steps out by one level: the first leads from the sub-list back to "Pensions" in
  // the main list, and the next ends the list.
  await editor.type("Payslips\nFPS\n\nPensions\n\nNo hidden fees\n\nFees");
  await editor.use("Table", "2 × 2 table");
  await editor.type("Set-up");
  await editor.content.locator("[data-table-id] td").last().click();
  await editor.type("£45.00");
  await app.button("Table style").click();
  await page.getByRole("radio", { name: "2 px" }).check({ force: true });
  await app.button("Red").click();
  await editor.confirm("Apply");

  // The caret is still in the table, so it has to move to the last paragraph before the image goes
  // in.
  await editor.content.locator("> p").last().click();
  const buffer = Buffer.from(await page.evaluate(drawLogo), "base64");
  const [chooser] = await Promise.all([page.waitForEvent("filechooser"), editor.use("Image")]);
  await chooser.setFiles({ name: "logo.png", mimeType: "image/png", buffer });
  await editor.content.getByAltText("logo.png").waitFor();
  await editor.press("Enter");
  await editor.paste(WORD_PROCESSOR_HTML);
  await editor.content.locator("> p").last().click();
  // Many repeats of a long clause fill the letter up to the three pages that the test counts on.
  await editor.paste(`<p style="margin-top:12px">${CLAUSE}</p>`.repeat(24));
  await editor.type("\nYours sincerely");
  await editor.press("Shift+Enter");
  await editor.type("The bureau");

  const formats = [
    ["Letter of engagement", "Font size", "24pt"],
    ["Letter of engagement", "Font", "Aa Bb Cc (Times New Roman)"],
    ["Letter of engagement", "Text colour", "#b91c1c"],
    ["Letter of engagement", "Alignment", "Centre"],
    ["strong", "Bold"],
    ["slanted", "Italic"],
    ["underlined", "Underline"],
    ["No hidden fees", "Lists", "Bulleted list"],
    ["Yours sincerely", "Alignment", "Align right"],
  ] as const;
  // The words are found by their text, so each phrase in the list has to be one that the letter
  // really holds.
  for (const [words, tool, entry] of formats) {
    await editor.select(words);
    await editor.use(tool, entry);
  }
  await editor.select("our website");
  await editor.use("Link");
  await app.enter({ "Web address": "www.example.com/fees" });
  await editor.confirm("Add link");
}

/** The editor's page as it would print: values in place of placeholders, and no markers. */
async function pictureOfEditor(app: ClientWindow): Promise<Buffer> {
  const { content } = editorOf(app);
  // This changes the open page itself, not a copy, so take the picture only when the letter no
  // longer has to be saved from this window.
  await content.evaluate((page) => {
    for (const span of page.querySelectorAll<HTMLElement>(".variable-highlight")) {
      span.replaceWith(span.dataset["value"] ?? "");
    }
  });
  // Moves the pointer into the corner, so that nothing in the letter is drawn as hovered.
  await app.page.mouse.move(0, 0);
  return content.screenshot({ style: ":has(> .page-break) { display: none }" });
}

async function pictureOfLink(app: ClientWindow, url: string): Promise<Buffer> {
  const visitor = await app.page.context().newPage();
  await visitor.goto(url);
  await visitor.getByRole("textbox").fill(ACCESS_CODE);
  await visitor.getByRole("textbox").press("Enter");
  // The button appears only with the opened document, so the picture can't show the form for the
  // code.
  await visitor.getByRole("button", { name: "Print" }).waitFor();
  return visitor.locator("article > div").screenshot();
}

test("a three-page letter survives saving, and looks alike wherever it is shown", async () => {
  await desktop.switchOn(["document"]);
  const app = await desktop.open("/document-editor");
  await writeLetter(app);
  await app.page.getByText("3 pages").waitFor();
  // A marker stands between two pages, so three pages have two.
  expect(await app.page.locator(".page-number").count()).toBe(2);
  await save(app, async () => {
    await app.enter({ Title: "Engagement: A/B" });
    await app.button("Contract").click();
  });

  const [letter] = await documentsCalled("Engagement: A/B");
  // The defaults only satisfy the types. If no letter was found, the comparison below fails.
  const { _id = "", html = "" } = letter ?? {};
  const { companyId } = await desktop.demo();
  expect(letter).toMatchObject({
    type: "contract",
    company: { _id: companyId },
    editorMeta: { cardType: "basic", selectedCompanyId: companyId },
  });
  // The controls for editing and the styles of the word processor must not reach the stored HTML.
  expect(html).not.toMatch(/<button|resize-handle|page-break|<style|mso-/u);
  expect(html).toContain('href="https://www.example.com/fees"');
  expect(html).toContain('data-variable="ownCompanyName"');
  expect(html).toContain("Pensions</li>");
  // The heading has to follow the card directly, without an empty paragraph between them.
  expect(html).toMatch(
    /company-card.*<\/table><\/div><p [^>]*>(?:<span [^>]*>)+Letter of engagement/u,
  );

  // Opened in the dark theme on purpose: the page itself has to look like the print, whatever the
  // theme around it.
  const reopened = await desktop.open(`/document-editor?id=${_id}`, {
    viewport: TALL_WINDOW,
    theme: "dark",
  });
  const { page } = reopened;
  await reopened.button("Company: Pennine Joinery Ltd").waitFor();
  expect(await page.locator(".page-content :is(button, .resize-handle)").count()).toBe(3);
  const fromEditor = await downloaded(page, () => reopened.button("Download PDF").click());
  await save(reopened);
  // Opening and saving again without a change must give the same HTML to the letter, or it would
  // drift with each save.
  expect((await documentsCalled("Engagement: A/B")).map((one) => one.html)).toEqual([html]);

  await page.getByRole("button", { name: "Actions for Engagement: A/B" }).click();
  const fromList = await downloaded(page, () =>
    page.getByRole("menuitem", { name: "Download PDF" }).click(),
  );
  expect([fromEditor.name, fromList.name]).toEqual(["Engagement AB.pdf", "Engagement AB.pdf"]);

  // The same code protects the mailed PDF and the public link, so both are opened with it below.
  const protection = { type: "code", code: ACCESS_CODE };
  const to = "client@example.com";
  const mail = { documentId: _id, to, subject: "Letter", body: "<p>Attached</p>", protection };
  await call("POST", "/emails/document-share", { ...mail, delivery: "attachment" });
  const { attachments } = await desktop.system.mail.next(to);
  const mailed = attachments.find(({ contentType }) => contentType === "application/pdf");
  const link = { kind: "document", resourceId: _id, protection };
  const { url } = await call<{ url: string }>("POST", "/public-links", link);

  await reopened.goto(`/document-editor?id=${_id}`);
  // The editor's picture is the measure for all the others. It is cut into bands, and each view is
  // then compared with it band by band.
  const inEditor = await bandsOf(page, "letter-editor", [await pictureOfEditor(reopened)]);
  const views = {
    "editor-pdf": await picturesOfPdf(fromEditor.pdf),
    "list-pdf": await picturesOfPdf(fromList.pdf),
    "mailed-pdf": await picturesOfPdf(mailed?.content ?? Buffer.of(), ACCESS_CODE),
    link: [await pictureOfLink(reopened, url)],
  };
  // The PDFs have a picture for each of their three pages, while the link shows the letter in one
  // piece.
  expect(Object.values(views).map(({ length }) => length)).toEqual([3, 3, 3, 1]);
  // Guards against an empty comparison: a blank or missing picture would give few bands, and then
  // nothing could differ.
  expect(inEditor.length).toBeGreaterThan(60);
  const compared = Object.entries(views).map(async ([name, pictures]) => {
    const bands = await bandsOf(page, `letter-${name}`, pictures);
    return differences(inEditor, bands).map((difference) => `${name}, ${difference}`);
  });
  expect((await Promise.all(compared)).flat()).toEqual([]);

  // The comparison is fine enough to see one line lose its bullet's indent.
  await editorOf(reopened)
    .content.locator("ul")
    .first()
    .evaluate((list) => (list.style.marginLeft = "0"));
  const changed = await bandsOf(page, "letter-changed", [await pictureOfEditor(reopened)]);
  expect(differences(inEditor, changed)).toHaveLength(1);
}, 900_000);

test("a refused save and a refused PDF keep the text", async () => {
  const id = await addDocument("Gone meanwhile", "<p>First draft</p>");
  const app = await desktop.open(`/document-editor?id=${id}`, { allow: [/404 PUT/u, /400 POST/u] });
  const editor = editorOf(app);
  await editor.type("My ");
  // Deletes the document behind the editor's back, so that the save meets a 404.
  await call("DELETE", `/documents/${id}`, {});
  await app.button("Save").click();
  // A title of spaces has to be stopped by the dialog itself, with its own message, before
  // anything is sent.
  await app.enter({ Title: "  " });
  await app.button("Save").click();
  await app.page.getByText("Enter a title").waitFor();
  await app.enter({ Title: "Second draft" });
  await app.button("Save").click();
  await app.toast("Document not found");
  // The dialog stays open with what was entered, and cancelling it leads back to the text.
  expect(await app.field("Title").inputValue()).toBe("Second draft");
  await editor.confirm("Cancel");
  expect(await editor.html()).toBe("<p>My First draft</p>");

  // 300 nested elements are more than the server agrees to print, which gives the 400 allowed
  // above.
  await editor.fill(`<p>${"<span>".repeat(300)}|Too deep</p>`);
  await app.button("Download PDF").click();
  await app.page.getByRole("dialog").getByText("too large or too deeply nested").waitFor();
  expect(await editor.content.textContent()).toBe("Too deep");
});

test("leaving unsaved work asks first, and leaving unchanged work doesn't", async () => {
  await desktop.switchOn(["document"]);
  // Loose text and an unconverted variable are things that the editor may tidy up on opening. That
  // alone must not count as a change, so the first attempt to leave asks nothing.
  const id = await addDocument("Draft", "Loose text<h1>Heading</h1><p>{{city}}</p>");
  const app = await desktop.open(`/document-editor?id=${id}`);
  const editor = editorOf(app);
  await app.button("Documents").click();
  await editor.content.waitFor({ state: "detached" });

  await app.goto(`/document-editor?id=${id}`);
  await editor.type("More ");
  expect(await editor.html()).toContain("More Loose text");
  await app.page.getByRole("link", { name: "Companies" }).click();
  await editor.confirm("Keep editing");
  expect(await editor.html()).toContain("More Loose text");

  // `dispatchEvent` returns false if a listener has called `preventDefault`, which is how a page
  // asks the browser not to close it.
  const mayClose = () => window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  expect(await app.page.evaluate(mayClose)).toBe(false);
  await editor.confirm("Keep editing");

  // "Leave" gives up the text, and the stored document must not have it.
  await app.button("Documents").click();
  await app.button("Leave").click();
  await expect.poll(app.path).toBe("/documents");
  expect((await documentsCalled("Draft"))[0]?.html).not.toContain("More");
});

test("a letter comes back after the guide and a session that ended by itself, and never over a newer one", async () => {
  await desktop.switchOn(["document"]);
  const id = await addDocument("Overnight", "<p>Dear Amara</p>");
  const app = await desktop.open(`/document-editor?id=${id}`, { allow: [/^401 /u, /409 PUT/u] });
  const editor = editorOf(app);
  await editor.type("Typed. ");
  // Leaving for the guide keeps the unsaved text, and going back has to bring it up again.
  await app.page.getByRole("link", { name: "Guide", exact: true }).click();
  await app.button("Go back to it").waitFor();
  await app.page.goBack();
  await editor.content.getByText("Typed. Dear Amara").waitFor();
  // The save runs into the ended session, so the text has to outlast the sign-in as well.
  await app.endSession(`**/documents/${id}`, async () => {
    await app.button("Save").click();
    await app.button("Save").click();
  });
  const { api } = await desktop.session();
  // Somebody else saves a newer text while the user is signed out. The typed text still comes
  // back, but saving it now gets a 409 and a message instead of replacing the newer one.
  await api.call("PUT", `/documents/${id}`, { html: "<p>Dear Tom</p>" });

  await app.enter({ "Email address": LOGIN.email, Password: LOGIN.password });
  await app.button("Sign in").click();
  await editor.content.getByText("Typed. Dear Amara").waitFor();
  expect(app.path()).toBe(`/document-editor?id=${id}`);
  await app.button("Save").click();
  await app.button("Save").click();
  await app.page.getByText("Somebody has changed this meanwhile").waitFor();
});

test("a document that doesn't load can't be saved over, and a stored style sheet isn't loaded", async () => {
  const app = await desktop.open(`/document-editor?id=${"0".repeat(24)}`, { allow: [/404 GET/u] });
  await app.page.getByText("The document couldn't be opened").waitFor();
  // Without a loaded document there must be nothing to save, as an empty page would otherwise
  // replace the stored text.
  expect(await app.button("Save").count()).toBe(0);

  const id = await addDocument("Styled", "<p>Text</p><style>body{display:none}</style>");
  await app.goto(`/document-editor?id=${id}`);
  expect(await editorOf(app).html()).toBe("<p>Text</p>");
});

test("a document is saved for an employee, who is dropped with a change of company", async () => {
  await desktop.switchOn(["document"]);
  const app = await desktop.open("/document-editor");
  await save(app, async () => {
    await app.enter({ Title: "For Tom" });
    await app.choose("Company", "Pennine Joinery Ltd");
    await app.choose("Employee", "Tom Bailey");
  });
  const [saved] = await documentsCalled("For Tom");
  expect(saved?.employee).toMatchObject({ firstName: "Tom" });
  await app.goto(`/document-editor?id=${saved?._id}`);
  // Only the company is changed here. The employee belongs to it and has to go too, without being
  // cleared by hand.
  await save(app, () => app.choose("Company", "No company"));
  const [changed] = await documentsCalled("For Tom");
  // An absent field and a null both count as nothing here.
  expect([changed?.company ?? null, changed?.employee ?? null]).toEqual([null, null]);
});

test("a member saves a copy of the owner's document, which keeps the own company's values", async () => {
  await desktop.switchOn(["document"], "member");
  const member = await desktop.session("member");
  // The stored city differs from the firm's real data, so the test can tell a kept value from one
  // that was filled in anew.
  const id = await addDocument("Shared", `<p>From ${variableHtml("ownCity", "Stored town")}</p>`);
  const targets = [{ userId: member.user["_id"], userType: "team", userName: "Nadia Shah" }];
  await call("POST", `/documents/${id}/share`, { targets });

  const app = await desktop.open(`/document-editor?id=${id}`, { as: "member" });
  const editor = editorOf(app);
  await editor.type("Edited ");
  await editor.use("Choose company");
  // Choosing a company fills the variables of the chosen company, and must leave the own-company
  // ones alone.
  await app.page.getByRole("dialog").locator("[aria-pressed=false]").first().click();
  expect(await app.button("Save").count()).toBe(0);
  await app.button("Save a copy").click();
  await app.toast("Your copy is saved");

  // Read through the default session, not the member's, so the copy is visible there too. The
  // original must still be without the edit.
  const [copy] = await documentsCalled("Shared (copy)");
  expect(copy?.html).toMatch(/Edited From .*data-value="Stored town"/u);
  expect(copy?.company?._id).toBe(copy?.editorMeta.selectedCompanyId);
  expect(copy?.company).toBeTruthy();
  expect((await documentsCalled("Shared"))[0]?.html).not.toContain("Edited");
});
