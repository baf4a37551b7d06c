import * as xlsx from "@e965/xlsx";
import type { CompanyEmployeeRow } from "@quorvex/contracts/api/employees";
import { addCompany, type Client, createPayRun, workOut } from "@quorvex/demo";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { openImport } from "../../../test/employeeImport.ts";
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
  await importAsMoved(app, /^Bea Price: Postcode — /u);

  // The mended row comes in a workbook that repeats the row that went in.
  const book = xlsx.utils.book_new();
  xlsx.utils.book_append_sheet(
    book,
    xlsx.utils.json_to_sheet([person("1", "Siân"), person("2", "Bea")]),
  );
  await openImport(app, "Excel", xlsx.write(book, { type: "buffer" }) as Buffer);
  await importAsMoved(app, "1 of 2 employees were added. 1 was already here.");

  const tags = Object.entries(person("3", "Cat")).map(
    ([name, value]) => `<${name}>${value}</${name}>`,
  );
  await openImport(app, "XML", `<staff><employee>${tags.join("")}</employee></staff>`);
  await importAsMoved(app, "1 of 1 employees were added.");

  const payDay = desktop.system.today();
  const entries = await workOut(client, payDay);
  expect(entries).toHaveLength(3);
  await createPayRun(client, payDay, entries);

  const other = await newClient("IM2");
  const exported = await exportOf(client);
  await app.goto(`/employees/${other.companyId}`);
  await openImport(app, "CSV", tableToCsv(exported));
  await importAsMoved(app, "3 of 3 employees were added.");
  expect(await exportOf(other)).toEqual(exported);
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
