/*
 * Drives the companies page in a real window against a running server and checks what the user
 * sees, what is stored and what is downloaded. Most steps go through the interface, while bulk
 * data and status changes are written straight to the database. The small helpers wait for a text,
 * press Next, read the clipboard, fetch stored companies or catch a download. Steps inside a test
 * build on each other, so their order matters.
 */
import { readFile } from "node:fs/promises";
import * as xlsx from "@e965/xlsx";
import { addCompany } from "@quorvex/demo";
import { Companies } from "@quorvex/server/records/workforce/companies";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { employeeFields } from "@quorvex/server/test/reportableRuns";
import { expect, test } from "vitest";
import type { Role } from "../../../test/accounts.ts";
import { cardOf, menuItem, openCardMenu, openCompanyImport } from "../../../test/companies.ts";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { CompanyRecord } from "./companyFields.ts";

const desktop = setUpDesktop({ site: true });

const JOINERY = "Pennine Joinery Ltd";
/**
 * Browser permissions for the copy test, which reads back what the card wrote.
 */
const CLIPBOARD = ["clipboard-read", "clipboard-write"];

/**
 * Takes the first match, as the same text may appear more than once on the page.
 */
const seen = (app: ClientWindow, text: string | RegExp) =>
  app.page.getByText(text).first().waitFor();
const next = (app: ClientWindow) => app.button("Next").click();
const copied = (app: ClientWindow) => app.page.evaluate(() => navigator.clipboard.readText());

/**
 * Asks the API, not the page, so the checks see what was saved and not what a form still shows.
 */
async function stored(search: string) {
  const { api } = await desktop.session();
  return (await api.call<{ data: CompanyRecord[] }>("GET", `/companies?search=${search}`)).data;
}

/**
 * The caller has already started the click. The wait for the download is registered in the same
 * turn, before anything is awaited, so the event can't be missed.
 */
async function download(app: ClientWindow, click: Promise<void>) {
  const [file] = await Promise.all([app.page.waitForEvent("download"), click]);
  return { name: file.suggestedFilename(), bytes: await readFile(await file.path()) };
}

test("a company is created step by step, and edited after a refusal that keeps what was typed", async () => {
  // Two saves below fail on purpose, hence the allowed 400 and 404 answers to a PUT.
  const app = await desktop.open("/companies", { allow: [/40[04] PUT/u] });
  await app.button("New company").click();
  // Going on without a business type must be stopped with a message.
  await next(app);
  await seen(app, "Choose the type of business");
  await app.page.getByRole("radio", { name: "Partnership" }).check();
  await next(app);
  await app.enter({ "Company name": "Wharfe Cycles", "Date established": "31/12/2020" });
  await next(app);
  // The lower-case "a" and the short UTR are deliberate. The reference should appear on the card
  // as 123/A246, and the UTR should hold the wizard on this step.
  await app.enter({ "Tax office number": "123/a246", UTR: "12345" });
  await next(app);
  await seen(app, "This is not a valid UTR");
  await app.enter({ UTR: "22345 67890" });
  // The second click would create the company without its contact details.
  await app.button("Next").dblclick();
  await app.enter({ Email: "shop@wharfe.example" });
  await app.button("Create company").dblclick();
  await app.toast("Company created");
  await cardOf(app, "Wharfe Cycles").getByText("123/A246").waitFor();
  const created = await stored("Wharfe");
  // Matching against an array also checks its length, so a double click that created two companies
  // would fail here. The typed values come back normalised: the UTR without its space, 31/12/2020
  // as midnight UTC of that same day. The tax year was never typed.
  expect(created).toMatchObject([
    { utrNumber: "2234567890", taxYear: "2026-27", establishmentDate: "2020-12-31T00:00:00.000Z" },
  ]);

  await openCardMenu(app, "Wharfe Cycles");
  await menuItem(app, "Edit").click();
  await next(app);
  await next(app);
  // 501 characters is one more than the limit. City and the emptied email are entered once, here,
  // and must survive both refusals.
  await app.enter({ City: "Otley", Email: "", Address: "x".repeat(501) });
  await app.button("Save changes").click();
  await app.toast("Address: Use at most 500 characters.");
  await app.enter({ Address: "" });
  // Changes the status behind the open dialog's back, as if someone else had deactivated the
  // company meanwhile.
  const setStatus = (status: string) =>
    inDatabase(desktop.system, () => Companies.updateOne({ _id: created[0]?._id }, { status }));
  // An inactive company refuses edits. The dialog must stay open, so that the same form can be
  // saved once the company is active again.
  await setStatus("inactive");
  await app.button("Save changes").click();
  await app.toast(/couldn't be saved|not found/u);
  await setStatus("active");
  await app.button("Save changes").click();
  await cardOf(app, "Wharfe Cycles").getByText("Otley").waitFor();
  // Falsy covers a removed field, null and an empty string alike: the point is that the old
  // address is gone.
  expect((await stored("Wharfe"))[0]?.companyEmail).toBeFalsy();
});

test("companies are imported from CSV and Excel, and refused rows are named", async () => {
  const app = await desktop.open("/companies", { allow: [/400 POST/u] });
  // Three rows, one good. The second has no name, and the third gives 30 February, a date that
  // doesn't exist. The spaces in "123 / IS1" should be gone on the card.
  const csv = [
    "Client,Company type,PAYE reference,Date established",
    "Imported Şişli Ltd,Ltd,123 / IS1,31/12/2020",
    ",Sole trader,,",
    "Imported Late Ltd,Ltd,,2020-02-30",
  ];
  // "Client" is matched to the company name by hand. Cancelling must then ask first, and "Keep
  // editing" must return to the import.
  await openCompanyImport(app, csv.join("\n"));
  await app.choose("Company name", "Client");
  await app.button("Cancel").click();
  await app.button("Keep editing").click();
  await app.button("Import").click();
  await seen(app, "1 of 3 created, 2 to check.");
  // Rows are numbered as in the file, where the header is row 1: the nameless company is row 3 and
  // the bad date row 4. Without a name, row 3 can be identified by number alone.
  await seen(app, /^Row 3: Company name — /u);
  await seen(app, /^Row 4, Imported Late Ltd: Date established — /u);
  await seen(app, "import only them");
  await app.button("Done").click();
  await cardOf(app, "Imported Şişli Ltd").getByText("123/IS1").waitFor();

  // Makes a numeric cell with a display format, the way spreadsheets hold codes that look like
  // text.
  const number = (value: number, format: string) => ({ t: "n", v: value, z: format });
  // Each number tests a different reading. 83 and 1,234,567 have lost leading zeros that only the
  // format restores. 43,864 is the day number of 3 February 2020. The UTR's format would display
  // it as 2.23E+09, so its full value must be used instead.
  const sheet = xlsx.utils.aoa_to_sheet([
    ["companyName", "companyType", "payeReference1", "companyNo", "establishmentDate", "utrNumber"],
    [
      "Imported Workbook Ltd",
      "Limited",
      number(83, "000"),
      number(1_234_567, "00000000"),
      number(43_864, "m/d/yy"),
      number(2_234_567_890, "0.00E+00"),
    ],
  ]);
  await openCompanyImport(
    app,
    xlsx.write(xlsx.utils.book_new(sheet), { type: "buffer" }) as Buffer,
  );
  await app.button("Import").click();
  await seen(app, "Import complete");
  expect(await stored("Workbook")).toMatchObject([
    {
      payeReference1: "083",
      companyNo: "01234567",
      establishmentDate: "2020-02-03T00:00:00.000Z",
      utrNumber: "2234567890",
    },
  ]);
});

test("a long list is paged and searched, and the export holds every active company", async () => {
  const { api } = await desktop.session("newAgent");
  const { companyId } = await addCompany(api, { companyName: "First Ltd" });
  await inDatabase(desktop.system, async () => {
    const { agentId } = await Companies.findById(companyId).orFail().lean();
    // Index 0 is deactivated, which leaves 203 active clients. With First Ltd that makes 204, and
    // the 205 expected below includes one more active company that the account already has.
    const clients = Array.from({ length: 204 }, (_, index) => ({
      agentId,
      companyName: `Client ${index} Ltd`,
      companyType: "private_limited",
      ...(index === 0 && { status: "inactive", disabledAt: new Date() }),
    }));
    await Companies.insertMany(clients);
  });
  // The window has to load the list before Client 1 is deactivated, so that it still offers page
  // 18. With 12 to a page, 204 companies fill exactly 17.
  const app = await desktop.open("/companies", { as: "newAgent" });
  const cards = app.page.getByRole("article");

  // 205 active companies leave one on the last page. Once it is gone, the page steps back.
  await inDatabase(desktop.system, () =>
    Companies.updateOne({ companyName: "Client 1 Ltd" }, { status: "inactive" }),
  );
  const requested = (page: number) => app.page.waitForResponse(new RegExp(`page=${page}&`, "u"));
  // Both waits start before the click. Page 18 is requested and comes back empty, then the page
  // must ask for 17 by itself.
  await Promise.all([requested(18), requested(17), app.button(/\b18$/u).click()]);
  await cardOf(app, "First Ltd").waitFor();

  // The search is left in place during the export, which must still hold the 204 active companies
  // and not the empty result.
  await app.enter({ "Search name, number or city": "no such name" });
  await seen(app, "No company matches your search");
  await app.button("Import and export").click();
  const { name, bytes } = await download(app, menuItem(app, "Export to Excel").click());
  await app.toast("204 companies exported");
  expect(name).toBe("companies.xlsx");
  expect(xlsx.utils.sheet_to_json(xlsx.read(bytes).Sheets["Companies"] ?? {})).toHaveLength(204);

  await app.enter({ "Search name, number or city": "" });
  await app.page.getByRole("radio", { name: "Deactivated" }).click();
  await cardOf(app, "Client 0 Ltd").getByRole("link", { name: "Open to reactivate" }).waitFor();
  // count() doesn't wait, so the check relies on the card awaited just before. Deactivated
  // companies have no actions menu.
  expect(await cards.getByRole("button", { name: /^Actions/u }).count()).toBe(0);
});

test("a failed load of the list or of a card's employees says so and can be retried", async () => {
  // Starts on another page, so the companies request isn't sent before its route is blocked.
  // Aborted requests are reported as ERR_FAILED.
  const app = await desktop.open("/modules", { allow: [/ERR_FAILED/u] });
  // Blocks a request, triggers it and waits for the retry button. The route has to be lifted
  // before the retry is clicked, or that would fail as well.
  async function failOnce(path: RegExp, load: () => Promise<unknown>) {
    await app.page.route(path, (route) => route.abort());
    await load();
    await app.button("Try again").waitFor();
    await app.page.unroute(path);
    await app.button("Try again").click();
  }
  await failOnce(/\/companies\?/u, () => app.goto("/companies"));
  await openCardMenu(app, JOINERY);
  await failOnce(/\/employees\/company\//u, () => menuItem(app, "P45 and P60").click());
  await expect
    .poll(() => app.button("Actions for Amara Okafor").count(), { timeout: 30_000 })
    .toBe(1);
});

test("a 401 that isn't a refused token counts down and signs out", async () => {
  const app = await desktop.open("/modules", { allow: [/401/u] });
  // The request really reaches the server; just the status and body of its answer are replaced.
  // The session itself stays valid, so the 401 alone must lead to signing out.
  await app.page.route(/\/companies\?/u, async (route) =>
    route.fulfill({ response: await route.fetch(), status: 401, json: { success: false } }),
  );
  // The wait is set up before the navigation, so the dialog is caught even if it appears while the
  // page is still loading.
  const shown = app.page.getByRole("dialog", { name: "Your session has ended" }).waitFor();
  await Promise.all([shown, app.goto("/companies")]);
  await app.field("Password").waitFor();
  expect(await app.page.evaluate(() => localStorage.getItem("token"))).toBeNull();
});

test("the card copies its details and hands out a leaver's P45", async () => {
  const { api } = await desktop.session();
  // Stores few fields on purpose: the copied text must contain four lines and no empty labels.
  await api.call("POST", "/companies", {
    companyName: "Bare Ltd",
    companyType: "private_limited",
    companyCity: "York",
  });
  const app = await desktop.open("/companies", { permissions: CLIPBOARD });
  await cardOf(app, "Bare Ltd").getByRole("button", { name: "Copy all details" }).click();
  // Polls because the clipboard is written some time after the click.
  await expect
    .poll(() => copied(app))
    .toBe("Company Name: Bare Ltd\nType: Limited company\nStatus: Active\nCity: York");

  await openCardMenu(app, JOINERY);
  await menuItem(app, "P45 and P60").click();
  // P45 and P60 contain items with the same names, so an item has to be looked up inside its
  // group.
  const formItem = (form: string, name: string) =>
    app.page.getByRole("group", { name: form }).getByRole("menuitem", { name });
  // Amara hasn't left, so the P45 group offers just the explanation and no document.
  await app.button("Actions for Amara Okafor").click();
  await formItem("P45", "Issue a P45").click();
  await app.toast("A P45 is issued once a leaver's final pay run has been made.");

  // Typed in capitals to show that the search ignores case.
  await app.enter({ "Search name or department": "DANIEL" });
  await app.button(/^Actions for Daniel/u).click();
  const p45 = await download(app, formItem("P45", "Download PDF").click());
  expect(p45.name).toMatch(/^Daniel_\w+_P45\.pdf$/u);
  // A PDF begins with these four characters, so an error page saved under the right name would
  // fail.
  expect(p45.bytes.subarray(0, 4).toString()).toBe("%PDF");
  await app.button(/^Actions for Daniel/u).click();
  await formItem("P60", "Copy link").click();
  await app.page.getByRole("dialog", { name: "P60", exact: true }).waitFor();
});

test("the card exports more than 1,000 employees, imports another and opens the files", async () => {
  const { api } = await desktop.session();
  const { companyId } = await addCompany(api, { companyName: "Large Ltd.", payeReference2: "LG1" });
  // One more than 1,000, so an export that stopped at a thousand rows would be noticed. The
  // removed employee added next must be left out.
  const staff = Array.from({ length: 1001 }, (_, n) => ({ ...employeeFields(n + 1), companyId }));
  const removed = { ...employeeFields(1002), companyId, status: "inactive", deletedAt: new Date() };
  await inDatabase(desktop.system, () => Employees.insertMany([...staff, removed]));
  // The Files item, opened at the end, exists only while this module is active.
  await desktop.switchOn(["files"]);
  const app = await desktop.open("/companies");

  await openCardMenu(app, "Large Ltd.");
  const { name, bytes } = await download(app, menuItem(app, "Export to CSV").click());
  expect(name).toBe("Large_Ltd._employees.csv");
  // The header plus 1,001 employees. The removed one would make it 1,003.
  expect(bytes.toString().trimEnd().split("\r\n")).toHaveLength(1002);

  await openCardMenu(app, "Large Ltd.");
  await menuItem(app, "Import employees").click();
  const csv = [
    "payrollId,firstName,lastName,gender,dateOfBirth,fullAddress,city,postcode,payrollType,taxCode,nicCategory,dateStarted,hoursBand",
    "NEW1,Ann,Price,F,12/04/1990,8 Moor Road,Leeds,LS6 4BJ,M1,1257L,A,01/06/2021,D",
  ];
  await app.page.locator("input[type=file]").setInputFiles({
    name: "staff.csv",
    mimeType: "text/csv",
    buffer: Buffer.from(csv.join("\n")),
  });
  await next(app);
  await app.page.getByRole("dialog").getByRole("table").waitFor();
  await next(app);
  await next(app);
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.button("Import").click();
  await seen(app, "1 of 1 employees were added.");
  await app.button("Done").click();
  // 1,001 and the imported one, still without the removed employee. The card shows the new count
  // because a finished import refreshes the company. The thousands separator is optional in the
  // pattern.
  await cardOf(app, "Large Ltd.")
    .getByText(/1,?002 employees/u)
    .waitFor();

  await openCardMenu(app, "Large Ltd.");
  await menuItem(app, "Files").click();
  await app.page.getByRole("dialog").getByText("Large Ltd.").first().waitFor();
});

// Each row gives the account, the company, the page buttons and the transfer items expected, in
// order. The owner account is offered both transfer items for a client but none for Hill Payroll
// Bureau. A member may transfer but gets no code, and an employer gets neither.
test.each<[Role, string, string[], string[]]>([
  [
    "owner",
    JOINERY,
    ["Import and export", "New company"],
    ["Transfer to another agent", "Transfer code"],
  ],
  ["owner", "Hill Payroll Bureau", ["Import and export", "New company"], []],
  ["member", JOINERY, [], ["Transfer to another agent"]],
  ["employer", "Harbour Bakery Ltd", ["Import and export"], []],
])("the %s is offered only what the server allows for %s", async (as, name, actions, transfers) => {
  const app = await desktop.open("/companies", { as });
  const buttons = app.button(/^(Import and export|New company)$/u);
  expect(await buttons.allTextContents()).toEqual(actions);
  await openCardMenu(app, name);
  // Reading the texts doesn't wait, so the menu must be open first. Otherwise the rows that expect
  // no transfer items would pass on a closed menu.
  await menuItem(app, "Edit").waitFor();
  const items = app.page.getByRole("menuitem", { name: /^Transfer/u });
  expect(await items.allTextContents()).toEqual(transfers);
});
