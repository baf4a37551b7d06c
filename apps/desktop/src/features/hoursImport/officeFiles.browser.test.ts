/** Files of staff and hours as small offices keep them: merged cells, several sheets, and letters of other countries. */
import * as xlsx from "@e965/xlsx";
import type { CompanyEmployeeRow } from "@quorvex/contracts/api/employees";
import { addCompany } from "@quorvex/demo";
import { savedIn } from "@quorvex/rules/test/savedIn";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { openImport } from "../../../test/employeeImport.ts";
import { figuresOf } from "../../../test/payRun.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();

interface Sheet {
  /** Comma-separated lines. */
  text: string;
  merged?: string;
  /** The number of a row that a filter hides. */
  hiddenRow?: number;
}

/** As a spreadsheet stores typed text: numbers become numbers. */
function cellOf(text: string): string | number | null {
  if (text === "") return null;
  return Number.isNaN(Number(text)) ? text : Number(text);
}

function workbookOf(sheets: Record<string, Sheet>, hidden: readonly string[] = []): Buffer {
  const book = xlsx.utils.book_new();
  for (const [name, { text, merged, hiddenRow }] of Object.entries(sheets)) {
    const rows = text.split("\n").map((line) => line.split(",").map(cellOf));
    const sheet = xlsx.utils.aoa_to_sheet(rows);
    sheet["!merges"] = merged?.split(" ").map((range) => xlsx.utils.decode_range(range)) ?? [];
    sheet["!rows"] = rows.map((_, index) => ({ hidden: index + 1 === hiddenRow }));
    xlsx.utils.book_append_sheet(book, sheet, name);
  }
  const Sheets = book.SheetNames.map(
    (name) => ({ name, Hidden: hidden.includes(name) ? 1 : 0 }) as const,
  );
  book.Workbook = { Sheets };
  return xlsx.write(book, { type: "buffer" }) as Buffer;
}

const HEADINGS =
  "Payroll no,Surname,Forename,Sex,DOB,NI number,Address,Town,Postcode,Pay,Weekly hours,Start date,Tax code,NI category";
const STAFF = workbookOf({
  Monthly: {
    text: `Riverside Café: staff in October

${HEADINGS},Employee pension %,Employer pension %
101,Baker,Joan,F,19700512,AB777101A,1 Mill Lane,Leeds,LS1 4AP,6500,37.5,01/06/2021,1257L,A,5,3
102,Carter,Sam,M,19810203,AB777102A,2 Mill Lane,,LS1 4AP,2450,37.5,01/06/2021
103,Doyle,Ann,F,19921130,AB777103A,3 Mill Lane,,LS1 4AP,,37.5,01/06/2021`,
    merged: "A1:P1 H4:H6 J5:J6 M4:M6 N4:N6 O4:O6 P4:P6",
  },
  Weekly: { text: `${HEADINGS}\n104,Evans,Tom\n105,Frost,Eve` },
});

const POLISH_STAFF = `Payroll no;Name;Sex;DOB;NI number;Address;Town;Postcode;Pay type;Frequency;Hourly rate;Weekly hours;Start date;Tax code;NI category;Pension
201;Wiśniewski Paweł;M;19880714;AB777201A;4 Mill Lane;Leeds;LS1 4AP;H;Monthly;15,00;37,5;01/06/2021;1257L;A;No
202;Zielińska Małgorzata;F;19900108;AB777202A;5 Mill Lane;Leeds;LS1 4AP;H;Monthly;15,00;37,5;01/06/2021;1257L;A;No`;

const HOURS = workbookOf({
  Kitchen: {
    text: `Payroll ID,Name,Date,Hours
201,Paweł Wiśniewski,12/10/2026,7.5
,,13/10/2026,8
,,14/10/2026,6.25
202,Małgorzata Zielińska,12/10/2026,15
,,13/10/2026`,
    merged: "A2:A4 B2:B4 A5:A6 B5:B6 D5:D6",
  },
  Bar: { text: "Payroll ID,Date,Hours\n101,12/10/2026,5" },
});

const TOTALS = workbookOf({
  Rota: {
    text: `Hours for July 2026
Badge,Name,Total hours,of which overtime,Status
201,Paweł,48,8,Approved
Sick
202,Małgorzata,40,,Rejected`,
  },
});

const TURKISH_HOURS = `Payroll ID;Name;Hours
202;Malgorzata;20,5
999;Ayşe Yıldırım;12`;

/** From the program that the client has used until now, which writes payroll IDs as formulas. */
const PART_TIMERS = `Payroll no,Surname,Forename,Sex,DOB,NI number,Address,Town,Postcode,Pay,Frequency,Hourly rate,Weekly hours,FTE,Start date,Tax code,NI category,Pension
="0301",Gray,Una,F,19880714,AB777301A,4 Mill Lane,Leeds,LS1 4AP,2400,Monthly,,18.75,0.5,01/06/2021,1257L,A,No
="0302",Hunt,Ray,M,19900108,AB777302A,5 Mill Lane,Leeds,LS1 4AP,480,Weekly,,37.5,1,01/06/2021,1257L,A,No
="0303",'t Hart,Joost,M,19900109,AB777303A,6 Mill Lane,Leeds,LS1 4AP,,Monthly,13.00,37.5,1,01/06/2021,1257L,A,No
="0304",Iqbal,Sana,F,19900110,AB777304A,7 Mill Lane,Leeds,LS1 4AP,,Weekly,13.00,20,1,01/06/2021,1257L,A,No`;

const WEB_FORM = workbookOf(
  {
    "Last month": { text: "Payroll ID,Hours\n0303,1" },
    Answers: {
      text: "Staff no,Total hrs,Rate\n'0303,80,12.50\n'0303,80,12.50\n'0304,85",
      hiddenRow: 4,
    },
  },
  ["Last month"],
);

async function importHours(app: ClientWindow, name: string, buffer: Buffer) {
  await app.button("Import hours").click();
  await app.choose("Pay frequency", "Monthly");
  await app.page
    .locator("input[type=file]")
    .first()
    .setInputFiles({ name, mimeType: "application/octet-stream", buffer });
}

test("files of staff and hours arrive complete, or name what is missing", async () => {
  const { api } = await desktop.session();
  const { companyId } = await addCompany(api, {
    companyName: "Riverside Café Ltd",
    payeReference2: "RC1",
  });
  const app = await desktop.open(`/employees/${companyId}`);
  await openImport(app, "Excel", STAFF, { upTo: "preview" });
  await app.page.getByText("Not imported: sheet “Weekly” (2 rows)").waitFor();
  await app.button("Next").click();
  await app.button("Next").click();
  await app.page.getByRole("radio", { name: /^New employees/u }).click();
  await app.page.getByRole("radio", { name: "a month" }).click();
  await app.page.getByText("3 rows can't be imported yet").waitFor();
  const joan = app.page.getByRole("group", { name: "Joan Baker", exact: true });
  await joan.getByLabel("Pay frequency").click();
  await app.page.getByRole("option", { name: "Monthly", exact: true }).click();
  await app.button("The same for 2 others without one").click();
  await app.page.getByText("Everybody can be imported.").waitFor();
  await app.button("Import").click();
  await app.page.getByText("3 of 3 employees were added.").waitFor();
  await app.page.getByText("Not imported: sheet “Weekly” (2 rows)").waitFor();
  await app.button("Done").click();

  await openImport(app, "CSV", Buffer.from(savedIn("windows-1250", POLISH_STAFF)));
  await app.page.getByRole("radio", { name: /^New employees/u }).click();
  await app.page.getByRole("radio", { name: "the surname" }).click();
  await app.page.getByText("“37,5” becomes 162.5 (Hours per pay period)").waitFor();
  await app.button("Import").click();
  await app.page.getByText("2 of 2 employees were added.").waitFor();
  await app.button("Done").click();

  const { data } = await api.call<{ data: CompanyEmployeeRow[] }>(
    "GET",
    `/employees/company/${companyId}`,
  );
  const staff = data.toSorted((a, b) => a.firstName.localeCompare(b.firstName));
  const found = staff.map((one) => [
    `${one.firstName} ${one.lastName}`,
    one.salaryType === "hourly" ? one.hourlyPrice : one.fixedSalary,
    one.workplacePension,
    String(one.dateOfBirth).slice(0, 10),
  ]);
  expect(found).toEqual([
    ["Ann Doyle", 29_400, "opt-in", "1992-11-30"],
    ["Joan Baker", 78_000, "opt-in", "1970-05-12"],
    ["Małgorzata Zielińska", 15, "opt-out", "1990-01-08"],
    ["Paweł Wiśniewski", 15, "opt-out", "1988-07-14"],
    ["Sam Carter", 29_400, "opt-in", "1981-02-03"],
  ]);

  await app.goto(`/payroll/${companyId}/new`);
  await importHours(app, "hours.xlsx", HOURS);
  await app.button("Check the hours").click();
  await app.page.getByText("Not imported: the hours on “Bar”").waitFor();
  await app.page
    .getByText(/merged over several rows/u)
    .first()
    .waitFor();
  await app.page.getByRole("row", { name: /^Paweł Wiśniewski.* 21\.75 .*£326\.25/u }).waitFor();
  await app.button("Add to the pay run").click();
  await app.page.getByText("1 employee was added to the pay run").waitFor();
  await app.page
    .getByText(/merged over several rows/u)
    .first()
    .waitFor();
  await app.button("Done").click();

  await importHours(app, "saatler.csv", Buffer.from(savedIn("windows-1254", TURKISH_HOURS)));
  await app.choose("Decimal mark", "Comma");
  await app.button("Check the hours").click();
  await app.button("Add to the pay run").click();
  await app.page.getByText("Ayşe Yıldırım · 999").waitFor();
  await app.button("Done").click();

  await importHours(app, "rota.xlsx", TOTALS);
  await app.choose("of which overtime", "Hours");
  await app.field("Multiplier, of which overtime").fill("1.5");
  expect(await app.field("“Total hours” includes these hours").isChecked()).toBe(true);
  await app.button("Check the hours").click();
  await app.page
    .getByRole("row", { name: /^Paweł Wiśniewski.* 40\.00 8\.00 .*£780\.00/u })
    .waitFor();
  await app.page.getByText("“Rejected” isn't imported (Status)").waitFor();
  await app.page.getByText("The file says “Sick” about this person").waitFor();
  // Once, and not beside each of them.
  const older = app.page.getByText("The file says “Hours for July 2026”");
  expect(await older.count()).toBe(1);
});

test("what only the office knows is asked: part-time pay, low rates, and what other software has paid", async () => {
  const { api } = await desktop.session();
  const { companyId } = await addCompany(api, {
    companyName: "Hillside Nursery Ltd",
    payeReference2: "HN1",
  });
  const app = await desktop.open(`/employees/${companyId}`);
  await openImport(app, "CSV", PART_TIMERS);
  for (const answer of [
    /^Moving from other/u,
    "each person's own pay period",
    "full-time salaries",
  ]) {
    await app.page.getByRole("radio", { name: answer }).click();
  }
  await app.button("Import").click();
  await app.page.getByText("4 of 4 employees were added.").waitFor();
  await app.button("Done").click();
  const { data } = await api.call<{ data: CompanyEmployeeRow[] }>(
    "GET",
    `/employees/company/${companyId}`,
  );
  const inOrder = data.toSorted((a, b) => a.lastName.localeCompare(b.lastName));
  const found = inOrder.map(({ payrollId, lastName, fixedSalary }) => [
    payrollId,
    lastName,
    fixedSalary,
  ]);
  expect(found).toEqual([
    ["0303", "'t Hart", undefined],
    ["0301", "Gray", 14_400],
    ["0302", "Hunt", 24_960],
    ["0304", "Iqbal", undefined],
  ]);

  await app.goto(`/payroll/${companyId}/new`);
  await importHours(app, "answers.xlsx", WEB_FORM);
  await app.button("Check the hours").click();
  await app.page.getByText("2 rows added together").waitFor();
  await app.page.getByText("Includes rows that are hidden in the spreadsheet: 1").waitFor();
  await app.page.getByText("The imported hours are for another pay frequency").waitFor();
  await app.page.getByText("1 / 2").waitFor();
  await app.field("Pay the file's rates").check();
  await app.page.getByText("0 / 2").waitFor();
  await app.button("Give a reason").click();
  await app.button("Save the reason").click();
  await app.field("Add them anyway").check();
  // The answers stay when somebody looks at the columns again.
  await app.button("Back").click();
  await app.button("Check the hours").click();
  await app.button("Add to the pay run").click();
  await app.page.getByText("2 employees were added to the pay run").waitFor();
  await app.button("Done").click();
  await app.button("Next").click();
  await expect.poll(async () => (await figuresOf(app, "Joost 't Hart"))[0]).toBe("£2,000.00");
  await app.button("Next").click();
  await app.page
    .getByRole("status")
    .getByText(/^Everybody: No pay here since 6 April/u)
    .waitFor();
});
