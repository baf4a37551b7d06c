import { readFile } from "node:fs/promises";
import * as xlsx from "@e965/xlsx";
import type { CompanyEmployeeRow } from "@quorvex/contracts/api/employees";
import { addCompany, type Client, createPayRun, workOut } from "@quorvex/demo";
import { addDays } from "@quorvex/rules/calendar/days";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { openImport } from "../../../test/employeeImport.ts";
import { MESSY_STAFF } from "../../../test/messyStaff.ts";
import type { ClientWindow } from "../../../test/window.ts";
import { tableToCsv } from "./core/csvWriter.ts";
import { employeesToExportTable } from "./core/exportTable.ts";

const desktop = setUpDesktop();

const COMMON = {
  gender: "F",
  dateOfBirth: "12/04/1990",
  fullAddress: "8 Moor Road",
  city: "Leeds",
  postcode: "LS6 4BJ",
  payrollType: "M1",
  salaryType: "Fixed",
  fixedSalary: "£32,000",
  hoursBand: "37.5",
  dateStarted: "01/06/2021",
  taxCode: "1257L",
  nicCategory: "a",
  workplacePension: "Opt-Out",
};
const person = (payrollId: string, firstName: string, changes = {}) => ({
  payrollId,
  firstName,
  lastName: "Price",
  nicNumber: `AB77700${payrollId}A`,
  ...COMMON,
  ...changes,
});
const csvOf = (...people: Record<string, string>[]) =>
  tableToCsv({
    headers: Object.keys(people[0] ?? {}),
    rows: people.map((one) => Object.values(one)),
  });

async function newClient(payeReference2: string): Promise<Client> {
  return addCompany((await desktop.session()).api, {
    companyName: `Import ${payeReference2} Ltd`,
    payeReference2,
  });
}

async function exportOf({ bureau, companyId }: Client) {
  const { data } = await bureau.call<{ data: CompanyEmployeeRow[] }>(
    "GET",
    `/employees/company/${companyId}`,
  );
  return employeesToExportTable(data.toSorted((a, b) => a.firstName.localeCompare(b.firstName)));
}

async function importAsMoved(app: ClientWindow, outcome: string | RegExp) {
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.button("Import").click();
  await app.page.getByText(outcome).waitFor();
  await app.button("Done").click();
}

test("staff from each kind of file are imported, paid, and exported to another company unchanged", async () => {
  const client = await newClient("IM1");
  const app = await desktop.open(`/employees/${client.companyId}`);
  await openImport(
    app,
    "CSV",
    csvOf(person("1", "Siân"), person("2", "Bea", { postcode: "nowhere" })),
  );
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.button("Import").click();
  await app.button("Import 1 employee").click();
  await app.page.getByText(/^Bea Price: Postcode — /u).waitFor();
  await app.button("Done").click();

  // The mended row comes in a workbook that repeats the row that went in, and gives its NI number to Dan too.
  const book = xlsx.utils.book_new();
  xlsx.utils.book_append_sheet(
    book,
    xlsx.utils.json_to_sheet([
      person("1", "Siân"),
      person("2", "Bea"),
      person("4", "Dan", { nicNumber: "AB777001A" }),
    ]),
  );
  await openImport(app, "Excel", xlsx.write(book, { type: "buffer" }) as Buffer);
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.page.getByText("Already here (Siân Price, 1): skipped").waitFor();
  const dan = app.page.getByRole("group", { name: "Dan Price" });
  await dan.getByText(/already exists for this employer \(Siân Price, 1\)/u).waitFor();
  await dan.getByLabel("NI number").fill("AB777004A");
  await importAsMoved(app, "2 of 3 employees were added. 1 was already here.");

  const tags = Object.entries(person("3", "Cat")).map(
    ([name, value]) => `<${name}>${value}</${name}>`,
  );
  await openImport(app, "XML", `<staff><employee>${tags.join("")}</employee></staff>`);
  await importAsMoved(app, "1 of 1 employees were added.");

  const payDay = desktop.system.today();
  const entries = await workOut(client, payDay);
  expect(entries).toHaveLength(4);
  await createPayRun(client, payDay, entries);

  const other = await newClient("IM2");
  const exported = await exportOf(client);
  await app.goto(`/employees/${other.companyId}`);
  await openImport(app, "CSV", tableToCsv(exported));
  await importAsMoved(app, "4 of 4 employees were added.");
  expect(await exportOf(other)).toEqual(exported);
});

test("a messy file of thirty people goes in in one pass, with every problem mended on the way", async () => {
  const client = await newClient("IM4");
  const app = await desktop.open(`/employees/${client.companyId}`);
  await openImport(app, "CSV", MESSY_STAFF);
  await app.page.getByRole("radio", { name: /^New employees/u }).click();
  await app.page.getByText("10 rows can't be imported yet").waitFor();

  const fieldOf = (name: string, label: string) =>
    app.page.getByRole("group", { name, exact: true }).getByLabel(label, { exact: true });
  async function mend(name: string, label: string, value: string) {
    await fieldOf(name, label).fill(value);
    await app.page.keyboard.press("Tab");
  }
  async function choose(name: string, label: string, option: string | RegExp) {
    await fieldOf(name, label).click();
    await app.page.getByRole("option", { name: option }).click();
  }
  await mend("Annf Price", "Leaving date", "");
  await mend("Bea Price", "Date of birth", "12 April 1990");
  await choose("Cal Price", "Gender", "Female");
  await mend("Dee Price", "NI number", "");
  await mend("Eve Price", "Postcode", "LS6 4BJ");
  await choose("Fay Price", "Pay frequency", "Monthly");
  const ofGus = app.page.getByRole("group", { name: "Gus Price", exact: true });
  await ofGus.getByText(/^This value isn't allowed/u).waitFor();
  await fieldOf("Gus Price", "Tax code").fill("1257L");
  // It isn't true of what is typed, even before the focus leaves.
  await ofGus.getByText(/^This value isn't allowed/u).waitFor({ state: "detached" });
  await app.page.getByText("3 rows can't be imported yet").waitFor();
  await app.page.keyboard.press("Tab");
  await choose("Hal Price", "Student loan plan", /^Plan 1/u);
  await choose("Ivy Price", "Hours band", /^D/u);
  await mend("Jan Price", "Annual salary", "30,000");
  await mend("Kit Featherstonehaugh-Cholmondeley-Smythe", "Last name", "Featherstonehaugh");
  const twins = app.page.getByRole("checkbox", { name: "Import Tom Hale" });
  await app.page.getByText(/same person twice/u).waitFor();
  await twins.last().click();
  // The click on Import takes the focus from the last field, and still counts.
  await app.field("Payroll ID of Lou Price").fill("116");
  await app.button("Import").click();
  await app.page
    .getByText("27 of 30 employees were added. 2 have left. 1 wasn't ticked.")
    .waitFor();
  await app.button("Done").click();

  const { rows, headers } = await exportOf(client);
  const pay = rows.map((row) => row[headers.indexOf("salaryType")]);
  expect([pay.filter((type) => type === "hourly"), pay.length]).toEqual([["hourly", "hourly"], 27]);
  const entries = await workOut(client, desktop.system.today());
  expect(entries).toHaveLength(27);
});

test("a plain list without addresses is enough for people who move here, and lacks them for new ones", async () => {
  const client = await newClient("IMB");
  const file = [
    "No.,First name,Last name,Gender,DOB,NI number,Tax code,Start date,Pay frequency,Salary,Hours",
    "1,Ann,Price,F,12/04/1990,AB777001A,1257L,01/06/2021,Monthly,32000,37.5",
    "2,Ben,Shah,M,03/11/1984,AB777002A,1257L,14/09/2019,Monthly,28500,37.5",
  ];
  const app = await desktop.open(`/employees/${client.companyId}`);
  await openImport(app, "CSV", file.join("\n"));
  const lacking = app.page.getByText("HMRC needs at least two address lines").first();
  await app.page.getByRole("radio", { name: /^New employees/u }).click();
  await lacking.waitFor();
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await lacking.waitFor({ state: "detached" });
  expect(await app.page.getByLabel("Address").count()).toBe(0);
  // Only the user knows whether 1 and 2 are payroll IDs or count the lines.
  await app.button("Yes, use them").click();
  await app.page
    .getByText(/^ID required/u)
    .first()
    .waitFor({ state: "detached" });
  await importAsMoved(app, "2 of 2 employees were added.");
  const payDay = desktop.system.today();
  await createPayRun(client, payDay, await workOut(client, payDay));
});

test("questions about a whole file wait for an answer, each answer counts, and another file asks again", async () => {
  const client = await newClient("IMQ");
  const file = [
    "Payroll ID,Name,Gender,DOB,NI number,Tax code,Start date,Pay frequency,Salary,Hours per week",
    "1,Lee Grace,F,12/04/1990,AB777001A,1257L,01/06/2021,Monthly,2500,37.30",
    "2,Oscar Daniel,M,03/11/1984,AB777002A,1257L,14/09/2019,Monthly,2500,22.30",
  ];
  const app = await desktop.open(`/employees/${client.companyId}`);
  const chosen = app.page.getByRole("radio", { checked: true });
  async function answer(...answers: string[]) {
    for (const name of ["Moving from other payroll software", ...answers]) {
      expect(await app.button("Import").isDisabled()).toBe(true);
      await app.page.getByRole("radio", { name, exact: true }).check();
    }
    expect(await app.button("Import").isEnabled()).toBe(true);
  }
  const press = async (...buttons: string[]) => {
    for (const name of buttons) await app.button(name).click();
  };
  await openImport(app, "CSV", file.join("\n"));
  await answer("a week", "the first name", "what people are paid", "hundredths of an hour");
  await press("Back", "Next");
  await app.page.getByRole("radio", { name: "a week", exact: true }).waitFor();
  expect(await chosen.count()).toBe(5);

  await press("Back", "Back", "Back", "Next", "Next", "Next");
  await app.page.getByRole("radio", { name: "a week", exact: true }).waitFor();
  expect(await chosen.count()).toBe(0);
  await answer("a month", "the surname", "full-time salaries", "minutes");
  await press("Import");
  await app.page.getByText("2 of 2 employees were added.").waitFor();
  const { data } = await client.bureau.call<{ data: CompanyEmployeeRow[] }>(
    "GET",
    `/employees/company/${client.companyId}`,
  );
  // Without the minutes, 22.30 of 37.30 hours would pay Daniel £17,935.66.
  const salaries = data.map(({ firstName, fixedSalary }) => [firstName, fixedSalary]);
  expect(Object.fromEntries(salaries)).toEqual({ Daniel: 18_000, Grace: 30_000 });
});

test("the pension schemes of a school's staff are answered once each, and the company's is still to come", async () => {
  const { api: bureau } = await desktop.session();
  const { data } = await bureau.call<{ data: { _id: string } }>("POST", "/companies", {
    companyName: "Import IM9 School",
    companyType: "private_limited",
  });
  const client = { bureau, companyId: data._id };
  const member = (payrollId: string, workplacePension: string, employeeRate: string) =>
    person(payrollId, `Ann${payrollId}`, { workplacePension, employeeRate, employerRate: "19%" });
  const csv = csvOf(
    member("1", "Teachers' Pension", "7.4%"),
    member("2", "LGPS", "6.5%"),
    member("3", "Teachers' Pension", "8.9%"),
    member("4", "LGPS", "5.8%"),
    member("5", "Deferred", "6.5%"),
  );
  const app = await desktop.open(`/employees/${client.companyId}`);
  await openImport(app, "CSV", csv);
  await app.page.getByRole("radio", { name: /^New employees/u }).click();
  await app.page
    .getByText("For a scheme that counts the whole pay, they will be too low")
    .waitFor();
  const choose = async (name: string, option: string) => {
    const group = app.page.getByRole("group", { name, exact: true });
    await group.getByLabel("Workplace pension").click();
    await app.page.getByRole("option", { name: option, exact: true }).click();
  };
  await choose("Ann1 Price", "In the pension");
  await app.button("The same for 1 other with “Teachers' Pension”").click();
  await choose("Ann2 Price", "In the pension");
  await app.button("The same for 1 other with “LGPS”").click();
  await choose("Ann5 Price", "Not in the pension");
  await app.button("Import").click();
  await app.page.getByText("5 of 5 employees were added.").waitFor();
  await app.page.getByText("The workplace pension has no tax relief method.").waitFor();
  const { rows, headers } = await exportOf(client);
  const [status, rate] = ["workplacePension", "employeeRate"].map((key) => headers.indexOf(key));
  expect(rows.map((row) => [row[status ?? -1], row[rate ?? -1]])).toEqual([
    ["opt-in", "7.4"],
    ["opt-in", "6.5"],
    ["opt-in", "8.9"],
    ["opt-in", "5.8"],
    ["opt-out", "6.5"],
  ]);
});

test("Escape asks before it throws the import away, and refused rows come back as a file", async () => {
  const { companyId } = await newClient("IM5");
  const app = await desktop.open(`/employees/${companyId}`);
  await openImport(
    app,
    "CSV",
    csvOf(person("1", "Ann", { hoursBand: "" }), person("2", "Bea", { postcode: "x" })),
  );
  await app.page.keyboard.press("Escape");
  await app.button("Keep editing").click();
  await app.button("Cancel").click();
  await app.button("Keep editing").click();
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.button("Import").click();
  await app.button("Import 1 employee").click();
  await app.page.getByText("1 of 2 employees were added.").waitFor();
  await app.page.getByText("Ann Price: can't be paid without “Hours band”.").waitFor();
  const [download] = await Promise.all([
    app.page.waitForEvent("download"),
    app.button("Download these rows").click(),
  ]);
  const file = await readFile(await download.path(), "utf8");
  expect(file).toContain(",Problem\r\n2,Bea,");
  await app.button("Done").click();
  // The old software may not have paid her yet, so HMRC has to get her start.
  const started = addDays(desktop.system.today(), -8).split("-").toReversed().join("/");
  const mended = file.replace(",x,", ",LS6 4BJ,").replace("01/06/2021", started);
  await openImport(app, "CSV", mended);
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.button("Import as a new employee").click();
  await app.button("Import").click();
  await app.page
    .getByText(/^Edit the new employee and complete the starter information/u)
    .waitFor();
});

test("the columns step needs names, and the check knows people who are moving by their pay to date", async () => {
  const { companyId } = await newClient("IM8");
  const app = await desktop.open(`/employees/${companyId}`);
  const file = "Legal person,NI number,Salary,Gross pay YTD\nHargreaves,AB777001A,30000,12500.00";
  await openImport(app, "CSV", file, { upTo: "mapping" });
  expect(await app.button("Next").isDisabled()).toBe(true);
  await app.choose("Last name", "Legal person");
  await app.button("Next").click();
  await app.page.getByText("Chosen because the file has “Gross pay YTD”").waitFor();
  expect(await app.page.getByRole("radio", { name: /^Moving from other/u }).isChecked()).toBe(true);
  await app.page.getByRole("radio", { name: /^New employees/u }).click();
  await app.page.getByText("Chosen because").waitFor({ state: "detached" });
});

test("figures to date tell who is moving, and a starter's tax code is named if the statement gives another", async () => {
  const client = await newClient("IMC");
  const started = addDays(desktop.system.today(), -10).split("-").toReversed().join("/");
  const moved = { "Pay to date": "£12,500.00", "Starter form": "", payrollType: "W1" };
  const starter = (statement: string, taxCode = "1257L") => ({
    ...moved,
    "Pay to date": "",
    "Starter form": statement,
    dateStarted: started,
    taxCode,
  });
  const people = [
    person("1", "Ann", moved),
    person("2", "Bea", starter("C")),
    person("3", "Cat", starter("B")),
    person("4", "Dee", starter("B")),
    person("5", "Eve", starter("C", "BR")),
  ];
  const app = await desktop.open(`/employees/${client.companyId}`);
  await openImport(app, "CSV", csvOf(...people));
  await app.page.getByText("3 rows deserve a second look").waitFor();
  const moves = app.page.getByRole("checkbox", { name: /is moving from other software$/u });
  const isTicked = (await moves.all()).map((box) => box.isChecked());
  expect(await Promise.all(isTicked)).toEqual([true, false, false, false, false]);

  const ofBea = app.page.getByRole("group", { name: "Bea Price", exact: true });
  await ofBea.getByText(/^Statement C gives BR, but 1257L is taken/u).waitFor();
  await ofBea.getByLabel("Tax code").fill("BR");
  const ofCat = app.page.getByRole("group", { name: "Cat Price", exact: true });
  await ofCat.getByLabel("Week 1/month 1").click();
  await app.page.getByRole("option", { name: "Yes" }).click();
  await app.button("The same for 1 other without one").click();
  await app.page.getByText("Everybody can be imported.", { exact: true }).waitFor();
  await app.button("Import").click();
  await app.page.getByText("5 of 5 employees were added.").waitFor();
  const { rows, headers } = await exportOf(client);
  const [code, basis] = ["taxCode", "basisNonCumulative"].map((key) => headers.indexOf(key));
  expect(rows.map((row) => [row[code ?? -1], row[basis ?? -1]])).toEqual([
    ["1257L", "no"],
    ["BR", "no"],
    ["1257L", "yes"],
    ["1257L", "yes"],
    ["BR", "no"],
  ]);
});

test("a click on the next row counts, although the typed payroll ID takes a line away above it", async () => {
  const { companyId } = await newClient("IM7");
  const app = await desktop.open(`/employees/${companyId}`);
  const nameless = { payrollId: "" };
  await openImport(app, "CSV", csvOf(person("1", "Ann", nameless), person("2", "Bea", nameless)));
  await app.page.getByRole("radio", { name: /^Some of each/u }).click();
  await app.page.getByRole("checkbox", { name: "Ann Price is moving" }).click();
  await app.page.getByText("ID required (as in the previous software)").waitFor();
  await app.field("Payroll ID of Ann Price").fill("14");
  const next = app.page.getByRole("checkbox", { name: "Bea Price is moving" });
  await next.click();
  await expect.poll(() => next.isChecked()).toBe(true);
  await expect.poll(() => app.field("Payroll ID of Ann Price").inputValue()).toBe("14");
});

test("an answer takes no field away from whoever has gone on to it", async () => {
  const { companyId } = await newClient("IMA");
  const app = await desktop.open(`/employees/${companyId}`);
  const unpaid = { salaryType: "", fixedSalary: "", leavingDate: "" };
  const left = { leavingDate: "soon", taxCode: "x" };
  const file = csvOf(
    person("1", "Ann", unpaid),
    person("2", "Bea", left),
    person("3", "Cat"),
    person("3", "Dee", { nicNumber: "AB777004A" }),
  );
  await openImport(app, "CSV", file);
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.page.getByRole("checkbox", { name: "Show only these" }).click();
  const fieldOf = (name: string, label: string) =>
    app.page.getByRole("group", { name, exact: true }).getByLabel(label, { exact: true });
  async function goOn(name: string, [label, text]: [string, string], next: [string, string]) {
    await fieldOf(name, label).fill(text);
    const checked = app.page.waitForResponse(/bulk-import\/preview/u);
    await app.page.keyboard.press("Tab");
    await checked;
    await app.settle();
    await app.page.keyboard.type(next[1]);
    await expect.poll(() => fieldOf(name, next[0]).inputValue()).toBe(next[1]);
  }
  // With a salary, nobody needs a rate. Whoever has left isn't imported.
  await goOn("Ann Price", ["Annual salary", "31200"], ["Hourly rate", "14.50"]);
  await goOn("Bea Price", ["Leaving date", "01/07/2021"], ["Tax code", "1257L"]);
  // With another ID for Cat, Dee's is right, too.
  const ofDee = app.field("Payroll ID of Dee Price");
  await app.field("Payroll ID of Cat Price").fill("5");
  await ofDee.focus();
  await app.page.getByText("same ID twice in the file").first().waitFor({ state: "detached" });
  await app.settle();
  await app.page.keyboard.type("4");
  await expect.poll(() => ofDee.inputValue()).toContain("4");
});

test("rows whose answer was lost are reported as unknown, and the list is read again", async () => {
  const { companyId } = await newClient("IM3");
  const app = await desktop.open(`/employees/${companyId}`, { allow: [/bulk-import/u] });
  await app.page.route("**/bulk-import", async (route) => {
    await route.fetch();
    await route.abort();
  });
  await openImport(app, "CSV", csvOf(person("4", "Dee")));
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.button("Import").click();
  await app.page.getByText("The outcome of 1 row is unknown").waitFor();
  await expect.poll(() => app.page.locator("main").textContent()).toContain("Dee Price");
});

test("two colleagues import the same file, at the same time and one after the other, and create nobody twice", async () => {
  const client = await newClient("IM6");
  const nameless = { nicNumber: "", payrollId: "" };
  const file = csvOf(
    person("1", "Ann", nameless),
    person("2", "Bea", nameless),
    person("3", "Tom", nameless),
    person("4", "Tim", nameless),
  );
  const open = () => desktop.open(`/employees/${client.companyId}`);
  async function check(app: ClientWindow) {
    await openImport(app, "CSV", file);
    const checked = app.page.waitForResponse(/bulk-import\/preview/u);
    await app.page.getByRole("radio", { name: /^New employees/u }).click();
    await checked;
  }
  const [ada, ben, cal] = await Promise.all([open(), open(), open()]);
  await Promise.all([ada, ben, cal].map(check));
  await Promise.all([ada.button("Import").click(), ben.button("Import").click()]);
  for (const app of [ada, ben]) await app.button("Done").click();
  await cal.button("Import").click();
  await cal.page
    .getByText(/has just been added/u)
    .first()
    .waitFor();
  await check(ada);
  await ada.page.getByText("Already here, and skipped: 4 people (Ann Price,").waitFor();
  expect((await exportOf(client)).rows).toHaveLength(4);
});

test("the check asks only what it can't know of starters, and of people who are here already", async () => {
  const client = await newClient("IM12");
  const app = await desktop.open(`/employees/${client.companyId}`);
  const [year, month, day] = desktop.system.today().split("-");
  const starter = { dateStarted: `${day}/${month}/${year}`, payrollType: "W1" };
  const staff = csvOf(
    ...["Ann", "Bea", "Cat"].map((name, index) => person(String(index + 1), name, starter)),
  );
  const question = app.page.getByText("Who is in this file?");
  await openImport(app, "CSV", staff);
  await app.field("Payroll ID of Ann Price").waitFor();
  expect(await question.count()).toBe(0);
  await app.button("Import").click();
  await app.page.getByText("3 of 3 employees were added.").waitFor();
  await app.button("Done").click();

  // The same list again, as somebody sends it with new rates.
  await openImport(app, "CSV", staff);
  await app.page.getByText("Already here, and skipped: 3 people (Ann Price,").waitFor();
  expect(await question.count()).toBe(0);
  await app.button("Import").click();
  await app.page.getByText("There was no new employee to add. 3 were already here.").waitFor();
  await app.page.getByText("To change somebody's pay, edit the employee.").waitFor();
  await app.button("Done").click();

  const unsaid = { payrollType: "", payrollId: "", nicNumber: "" };
  const dee = person("4", "Dee", { ...unsaid, hoursBand: "A" });
  await openImport(app, "CSV", csvOf(dee));
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  const frequency = "Pay frequency, where the file has none";
  await app.page.getByLabel(frequency).getByText("Weekly").waitFor();
  await app.choose(frequency, "Monthly");
  const required = app.page.getByText(/^ID required/u);
  await required.waitFor();
  await app.page.getByText("1 row can't be imported yet").waitFor();
  await app.field("Payroll ID of Dee Price").fill("4");
  await required.waitFor({ state: "detached" });
  // The sentence above the list follows, too, before the focus leaves.
  await app.page.getByText("Everybody can be imported.", { exact: true }).waitFor();
  await app.button("Import").click();
  await app.page.getByText("1 of 1 employees were added.").waitFor();
  // The hours band says that she works part-time.
  await app.page.getByText("Dee Price: the file doesn't say on how many days a week").waitFor();
  const { rows, headers } = await exportOf(client);
  expect(rows.map((row) => row[headers.indexOf("payrollType")])).toEqual(["W1", "W1", "W1", "M1"]);
});
