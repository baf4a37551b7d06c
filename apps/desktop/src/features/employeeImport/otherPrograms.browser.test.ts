/** Staff files of other payroll programs, from the import to the first pay run, as a clerk takes them. */
import type { CompanyEmployeeRow } from "@quorvex/contracts/api/employees";
import { addCompany } from "@quorvex/demo";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { openImport } from "../../../test/employeeImport.ts";
import { STAFF_FILES, type StaffFile } from "../../../test/otherPrograms.ts";
import { figuresOf, sendReviewedRun } from "../../../test/payRun.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();

/** Who has which deduction, and the gross pay of everybody in the first pay run. */
async function importAndPay(app: ClientWindow, file: StaffFile) {
  const { api } = await desktop.session();
  const [payeReference2 = ""] = file.title.split(" ");
  const { companyId } = await addCompany(api, {
    companyName: `${file.title} Ltd`,
    payeReference2,
  });
  await app.goto(`/employees/${companyId}`);
  await openImport(app, file.format, file.content);
  await app.page.getByRole("radio", { name: /^New employees/u }).click();
  await app.page.getByText("1 row can't be imported yet").waitFor();
  const { name, field, typed } = file.correction;
  await app.page
    .getByRole("group", { name, exact: true })
    .getByLabel(field, { exact: true })
    .fill(typed);
  await app.button("Import").click();
  await app.page.getByText("Import complete").waitFor();
  await app.button("Done").click();

  const { data } = await api.call<{ data: CompanyEmployeeRow[] }>(
    "GET",
    `/employees/company/${companyId}`,
  );
  const having = (has: (employee: CompanyEmployeeRow) => boolean) =>
    data
      .filter(has)
      .map(({ lastName }) => lastName)
      .toSorted();

  await app.goto(`/payroll/${companyId}/new`);
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Next").click();
  await app.button("Send to HMRC").waitFor();
  const names = data.map(({ firstName, lastName }) => `${firstName} ${lastName}`);
  const gross = await Promise.all(
    names.map(async (one) => [one, (await figuresOf(app, one))[0]] as const),
  );
  await sendReviewedRun(app);
  return {
    pay: Object.fromEntries(gross),
    pension: having(({ workplacePension }) => workplacePension === "opt-in"),
    studentLoan: having(({ studentLoan }) => studentLoan === "yes"),
    postgraduateLoan: having(({ pgLoan }) => pgLoan === true),
  };
}

// In one window: on a busy machine, opening another costs more than an import.
test("the files of three other programs arrive in one pass, and everybody is paid what they say", async () => {
  const app = await desktop.open("/companies");
  for (const file of STAFF_FILES) {
    const { title, pay, pension, studentLoan, postgraduateLoan } = file;
    expect({ title, ...(await importAndPay(app, file)) }).toEqual({
      title,
      pay,
      pension,
      studentLoan,
      postgraduateLoan,
    });
  }
});
