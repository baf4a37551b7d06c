/** Whom a letter is for: what its links show after it was changed, in the editor and in a visitor's browser. */
import type { DocumentSummary, DocumentView } from "@quorvex/contracts/api/documents";
import { addCompany, LOGIN } from "@quorvex/demo";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { editorOf, variableHtml } from "../../../test/documentEditor.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop({ site: true });
/**
 * linkTo protects the links with this code and shownAt types it, so both must use the same one.
 */
const CODE = "HARBOUR7";
const OFFER = `<p>Dear ${variableHtml("companyName", "Brontë Tea Rooms Ltd")}, your fee is due.</p>`;

/**
 * Talks to the API without the editor, so that tests can prepare documents, act as a colleague and
 * check what was really stored.
 */
async function call<Body>(method: string, path: string, body?: object): Promise<Body> {
  return (await desktop.session()).api.call<Body>(method, path, body);
}

async function read(id: string): Promise<DocumentView> {
  return (await call<{ data: DocumentView }>("GET", `/documents/${id}`)).data;
}

/**
 * Takes the first match, so a test needs a title of its own. An unknown title gives an empty id.
 */
async function idOf(title: string): Promise<string> {
  const { data } = await call<{ data: DocumentSummary[] }>("GET", "/documents");
  return data.find((one) => one.title === title)?._id ?? "";
}

/** A letter that a client can read by a protected link. */
async function sharedLetter(fields: object): Promise<{ id: string; url: string }> {
  const { data } = await call<{ data: DocumentView }>("POST", "/documents", fields);
  return { id: data._id, url: await linkTo(data._id) };
}

/**
 * Also called on its own, to open a new link to a document whose earlier one was closed.
 */
async function linkTo(resourceId: string): Promise<string> {
  const link = { kind: "document", resourceId, protection: { type: "code", code: CODE } };
  return (await call<{ url: string }>("POST", "/public-links", link)).url;
}

/** What a visitor with the code reads. */
async function shownAt(url: string, app: ClientWindow): Promise<string> {
  const visitor = await app.page.context().newPage();
  await visitor.goto(url);
  const code = visitor.getByRole("textbox");
  // Waits for either outcome, the code field or the notice. `count()` below doesn't wait, so on a
  // page that is still loading it would find no field and report an open link as closed.
  await code
    .or(visitor.getByText(/withdrawn|find this document/u))
    .first()
    .waitFor();
  if ((await code.count()) === 0) return "closed";
  await code.fill(CODE);
  await code.press("Enter");
  await visitor.getByRole("button", { name: "Print" }).waitFor();
  const page = visitor.locator("article > div");
  // An element's `textContent` leaves out its shadow root, so the text is gathered from the shadow
  // root's children when there is one.
  const text = await page.evaluate(({ shadowRoot, textContent }) =>
    shadowRoot ? [...shadowRoot.children].map((part) => part.textContent).join("") : textContent,
  );
  await visitor.close();
  return text;
}

/**
 * Returns the id, which the tests use both as the letter's company and as the one selected in the
 * editor.
 */
async function addClient(companyName: string, payeReference2: string): Promise<string> {
  const { api } = await desktop.session();
  return (await addCompany(api, { companyName, payeReference2 })).companyId;
}

test("a letter that is adapted for another client closes the first one's link, wherever the client is chosen", async () => {
  await desktop.switchOn(["document"]);
  const bronte = await addClient("Brontë Tea Rooms Ltd", "BT1");
  const calder = await addClient("Calder Cycles Ltd", "CC1");
  const letter = { html: OFFER, company: bronte, editorMeta: { selectedCompanyId: bronte } };
  const first = await sharedLetter({ ...letter, title: "By toolbar" });
  const app = await desktop.open(`/document-editor?id=${first.id}`);
  const editor = editorOf(app);
  // Proves that the link works before the change, so that "closed" below is an effect of saving.
  expect(await shownAt(first.url, app)).toContain("Dear Brontë Tea Rooms Ltd");

  // Adds a card for the first client, so that there is more than the variable in the greeting to
  // refill for the second.
  await editor.use(/company/iu, /Card type/u);
  await app.button("Basic card").click();
  await editor.press("Escape");
  await editor.use(/company/iu, /Calder/u);
  // The first click opens the dialog, which has taken over the company from the toolbar; the
  // second one saves.
  await app.button("Save").click();
  expect(await app.field("Company").inputValue()).toBe("Calder Cycles Ltd");
  await app.button("Save").click();
  await app.toast("Document saved");
  expect(await read(first.id)).toMatchObject({ companyName: "Calder Cycles Ltd" });
  expect(await shownAt(first.url, app)).toBe("closed");
  // The old address is closed for good, so the adapted letter is read through a new link. The
  // first client's name must not be left anywhere in it, neither in the greeting nor in the card.
  const forCalder = await shownAt(await linkTo(first.id), app);
  expect(forCalder).toContain("Dear Calder Cycles Ltd");
  expect(forCalder).not.toContain("Brontë");

  // In the dialog. A card is filled anew, whatever type is chosen for the next one.
  const { html } = await read(first.id);
  // Starts from the stored result of the first half, whose card was inserted as a basic one, while
  // the editor's settings now name another card type.
  const second = await sharedLetter({
    title: "By dialog",
    html,
    company: calder,
    editorMeta: { cardType: "variables", selectedCompanyId: calder },
  });
  await app.goto(`/document-editor?id=${second.id}`);
  // Waits until the editor shows the stored company, so that the dialog opens with it and the
  // choice there is a real change.
  await app.button("Company: Calder Cycles Ltd").waitFor();
  await app.button("Save").click();
  await app.choose("Company", "Brontë Tea Rooms Ltd");
  await app.button("Save").click();
  await app.toast("Document saved");
  const saved = await read(second.id);
  // Choosing in the dialog must refill the text just as the toolbar does, and move the editor's
  // own selection along with the letter's company.
  expect(saved.html).toContain("Brontë");
  expect(saved.html).not.toContain("Calder");
  expect(saved.editorMeta.selectedCompanyId).toBe(bronte);
  expect(await shownAt(second.url, app)).toBe("closed");
});

test("a new text under an open link is saved for the same reader, or as a new letter", async () => {
  await desktop.switchOn(["document"]);
  const { companyId: company, employeeId: employee } = await desktop.demo();
  const { id, url } = await sharedLetter({
    title: "Contract",
    html: "<p>Salary £30,000</p>",
    company,
    employee,
  });
  // Begins without an open link, to show that a plain change is then saved without a question.
  await call("DELETE", `/public-links/document/${id}`);
  // The 409 is an expected answer here: saving a changed text under an open link is refused until
  // the user has said whom it is for.
  const app = await desktop.open(`/document-editor?id=${id}`, { allow: [/409 PUT/u] });
  const editor = editorOf(app);
  const question = app.page.getByText("Is this still for the same reader?");
  // Opens the document anew each time, because the editor closes after a save. The first click on
  // Save opens the dialog, the second one sends the text.
  async function change(words: string, text: string): Promise<void> {
    await app.goto(`/document-editor?id=${id}`);
    await editor.select(words);
    await editor.type(text);
    await app.button("Save").click();
    await app.button("Save").click();
  }
  async function expectSaved(): Promise<void> {
    await app.toast("Document saved");
    // Waits until the editor is gone, so that the next step doesn't start while the old one is
    // still closing.
    await editor.content.waitFor({ state: "detached" });
  }
  expect(await shownAt(url, app)).toBe("closed");
  await change("£30,000", "£31,000");
  await expectSaved();

  // From here on a link is open, so the same kind of change raises the question.
  await linkTo(id);
  await change("£31,000", "£32,000");
  await question.waitFor();
  // Save answers that the reader is the same, and the text goes into the existing document.
  await app.button("Save").click();
  await expectSaved();
  expect((await read(id)).html).toContain("£32,000");

  await change("£32,000", "£45,000");
  await question.waitFor();
  await app.button("New letter").click();
  await question.waitFor({ state: "detached" });
  // A new letter keeps the company but not the employee, so it can't be filed under the earlier
  // reader by accident.
  expect(await app.field("Employee").inputValue()).toBe("No employee");
  await app.enter({ Title: "Contract of Bob" });
  await app.button("Save").click();
  await expectSaved();
  // The first letter must still have the text from before this change; the new amount is found
  // just in the new document.
  expect(await read(id)).toMatchObject({ html: expect.stringContaining("£32,000") });
  const other = await read(await idOf("Contract of Bob"));
  expect(other).toMatchObject({
    company: { _id: company },
    html: expect.stringContaining("£45,000"),
  });
  // The field may be missing or null; both mean that there is no employee.
  expect(other.employee ?? null).toBeNull();
});

test.each([
  ["filed", {}],
  ["written", { html: "<p>Other</p>" }],
])(
  "a letter that a colleague has %s for another client meanwhile is saved for the one that is shown",
  async (_done, changes) => {
    await desktop.switchOn(["document"]);
    const { companyId: company, ownCompanyId } = await desktop.demo();
    const { data } = await call<{ data: DocumentView }>("POST", "/documents", {
      title: "Fees",
      html: "<p>Your fee</p>",
      company,
    });
    const app = await desktop.open(`/document-editor?id=${data._id}`, { allow: [/409 PUT/u] });
    await editorOf(app).type("Typed. ");
    // The colleague's change arrives while the editor holds unsaved typing. In the first case it
    // moves the letter to another company, in the second it replaces the text as well.
    await call("PUT", `/documents/${data._id}`, { ...changes, company: ownCompanyId });
    // This link is made for the colleague's choice of client, so it must close once the letter is
    // saved for the company shown in the editor.
    const other = await linkTo(data._id);
    await app.button("Save").click();
    await app.button("Save").click();
    await app.page.getByText("Is this still for the same reader?").waitFor();
    await app.button("Save").click();
    // Just the second case has a competing text, and so one more question to answer.
    if ("html" in changes) await app.button("Replace the other text").click();
    await app.toast("Document saved");
    expect(await read(data._id)).toMatchObject({ company: { _id: company } });
    expect(await shownAt(other, app)).toBe("closed");
  },
);

test("the company that was chosen before a session ended is still the one to save for", async () => {
  await desktop.switchOn(["document"]);
  const airton = await addClient("Airton Books Ltd", "AB1");
  const { companyId: company } = await desktop.demo();
  const { data } = await call<{ data: DocumentView }>("POST", "/documents", {
    title: "Overnight",
    html: OFFER,
    company,
  });
  const app = await desktop.open(`/document-editor?id=${data._id}`, { allow: [/^401 /u] });
  const editor = editorOf(app);
  // The choice is made in the editor but not saved, so the server still has the other company when
  // the session ends.
  await editor.use("Choose company", /Airton/u);
  await editor.type("Typed. ");
  // The session ends during the save, which gives the expected 401 and leads to the sign-in form.
  await app.endSession(`**/documents/${data._id}`, async () => {
    await app.button("Save").click();
    await app.button("Save").click();
  });
  await app.enter({ "Email address": LOGIN.email, Password: LOGIN.password });
  await app.button("Sign in").click();
  // Checks the restored choice before saving again; the dialog must then offer the same company,
  // not the stored one.
  await app.button("Company: Airton Books Ltd").waitFor();
  await app.button("Save").click();
  expect(await app.field("Company").inputValue()).toBe("Airton Books Ltd");
  await app.button("Save").click();
  await app.toast("Document saved");
  expect(await read(data._id)).toMatchObject({
    company: { _id: airton },
    editorMeta: { selectedCompanyId: airton },
  });
});

test("variables and images are cut and pasted with their line", async () => {
  const app = await desktop.open("/document-editor");
  const editor = editorOf(app);
  const picture = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";
  const image = `<span class="resizable-img-container" contenteditable="false" style="display: inline-block"><img src="${picture}" alt="logo.gif" draggable="false" style="display: block; width: 80px"></span>`;
  // The marks « and » set the selection, here the whole content of the first paragraph, with a
  // variable and a picture inside.
  await editor.fill(
    `<p>«Dear ${variableHtml("companyName", "X")}, your fee ${image} is due.»</p><p>End</p>`,
  );
  await editor.press("Control+x");
  expect(await editor.html()).not.toContain("fee");
  await editor.press("Control+v");
  // Typing after the paste shows where the caret landed: the "!" must follow the last words.
  await editor.type("!");
  const line = editor.content.locator("p").first();
  // The variable shows its placeholder, and the two spaces are those on either side of the
  // picture, which has no text.
  expect(await line.textContent()).toBe("Dear {{companyName}}, your fee  is due.!");
  expect(await line.locator(".variable-highlight").getAttribute("data-variable")).toBe(
    "companyName",
  );
  const pasted = line.locator(".resizable-img-container > img");
  // The picture's source and its width must survive, although the paste filter removes images and
  // the container's attributes.
  expect([
    await pasted.getAttribute("src"),
    await pasted.evaluate((one) => one.style.width),
  ]).toEqual([picture, "80px"]);

  // Typing over a selection replaces its variables too.
  await editor.fill(`<p>«Dear ${variableHtml("companyName", "X")}, hello»</p>`);
  await editor.press("Control+c");
  await editor.type("New");
  expect(await editor.html()).toBe("<p>New</p>");

  await editor.fill("<p>|<br></p>");
  // The first picture has a web address and isn't restored, which leaves an empty span. The second
  // one is the editor's own and comes back. As it ends the last block, the caret belongs behind
  // it, where "!" is typed.
  await editor.paste(
    `<p>a<span class="resizable-img-container"><img src="https://example.com/a.png"></span></p><p>b${image}</p>`,
  );
  await editor.type("!");
  expect(await editor.html()).toMatch(
    /^<p>a<span><\/span><\/p><p>b<span class="resizable-img.*<\/span>!<\/p>$/u,
  );
});

test("a member's letter names the bureau, and a variable without a value is marked on the screen only", async () => {
  await desktop.switchOn(["document"], "member");
  const app = await desktop.open("/document-editor", { as: "member" });
  const editor = editorOf(app);
  // Lets the requests finish first, because a variable takes its value from the loaded data when
  // it is inserted.
  await app.page.waitForLoadState("networkidle");
  await editor.use("Variables", "{{ownCompanyName}}");
  await editor.use("Variables", "{{ownUtr}}");
  const spans = editor.content.locator(".variable-highlight");
  // Reads the value and the computed colour together, as the missing value must be recognisable by
  // its look and not just by its words.
  const looks = await spans.evaluateAll((all) =>
    all.map((span) => [span.dataset["value"], getComputedStyle(span).backgroundColor] as const),
  );
  const [name, utr] = looks;
  expect(name?.[0]).toBe("Hill Payroll Bureau");
  expect(utr?.[0]).toBe("No information");
  expect(utr?.[1]).not.toBe(name?.[1]);
  await app.button("Variables").click();
  expect(await app.page.getByText("{{logo}}").count()).toBe(0);
});
