/** Staff files of other payroll programs, from the import to the first pay run, as a clerk takes them. */
import type { CompanyEmployeeRow } from "@quorvex/contracts/api/employees";
import { addCompany } from "@quorvex/demo";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { openImport } from "../../../test/employeeImport.ts";
import { STAFF_FILES } from "../../../test/otherPrograms.ts";
import { figuresOf, sendReviewedRun } from "../../../test/payRun.ts";

const desktop = setUpDesktop();

test.for(STAFF_FILES)(
  "$title arrives in one pass, and everybody is paid what it says",
  async (file) => {
    const { api } = await desktop.session();
    const [payeReference2 = ""] = file.title.split(" ");
    const { companyId } = await addCompany(api, {
      companyName: `${file.title} Ltd`,
      payeReference2,
    });
    const app = await desktop.open(`/employees/${companyId}`);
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
      data.filter(has).map(({ lastName }) => lastName);
    expect(having(({ workplacePension }) => workplacePension === "opt-in").toSorted()).toEqual(
      file.pension,
    );
    expect(having(({ studentLoan }) => studentLoan === "yes").toSorted()).toEqual(file.studentLoan);
    expect(having(({ pgLoan }) => pgLoan === true).toSorted()).toEqual(file.postgraduateLoan);

    await app.goto(`/payroll/${companyId}/new`);
    await app.button("Select all").click();
    await app.button("Next").click();
    await app.button("Next").click();
    await app.button("Send to HMRC").waitFor();
    const names = data.map(({ firstName, lastName }) => `${firstName} ${lastName}`);
    const gross = await Promise.all(
      names.map(async (one) => [one, (await figuresOf(app, one))[0]] as const),
    );
    expect(Object.fromEntries(gross)).toEqual(file.pay);
    await sendReviewedRun(app);
  },
);
