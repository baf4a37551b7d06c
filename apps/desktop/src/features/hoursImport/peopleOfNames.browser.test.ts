/** A typed timesheet of a small office: names, and no payroll IDs. */
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { companyWith, figuresOf, hourly, uploadCsv } from "../../../test/payRun.ts";

const desktop = setUpDesktop();

test("the clerk says whose names they are, and a saved mapping asks only about new ones", async () => {
  const { companyId } = await companyWith(desktop, [
    hourly("Ben", "Ash"),
    hourly("Cal", "Birch", 13),
    hourly("William", "Cole"),
  ]);
  const app = await desktop.open(`/payroll/${companyId}/new`);
  const file = ["Name,Mon,Tue,Total", "Ben Ash,8,7,15", '"Birch, Cal",8,8,16', "Bill,5,5,10"];
  const sheet = (...others: string[]) => [...file, ...others, "Total,,,60"];
  const asked = app.page.getByRole("region", { name: "Whose hours are these?" });
  const employeeOf = (name: string) => asked.getByRole("combobox", { name }).inputValue();

  await app.button("Import hours").click();
  await uploadCsv(app, sheet("Zoe New,9,9,18"));
  await asked.getByText("2 names aren't paid").waitFor();
  expect(await employeeOf("Ben Ash")).toBe("Ben Ash · T01");
  expect(await employeeOf("Birch, Cal")).toBe("Cal Birch · T02");
  await app.choose("Bill", "Cal Birch · T02");
  await asked.getByText("Also chosen for “Bill”").waitFor();
  await app.choose("Bill", "William Cole · T03");
  await app.enter({ "Save this mapping as": "Typed" });
  await app.button("Check the hours").click();
  await app.page.getByText("No employee was chosen for this name").waitFor();
  await app.button("Add to the pay run").click();
  await app.page.getByText("3 employees were added to the pay run").waitFor();
  await app.button("Done").click();

  await app.button("Import hours").click();
  await uploadCsv(app, sheet("Zoe New,9,9,18"));
  await app.button("Add to the pay run").waitFor();
  await app.button("Back").click();
  await app.button("Back").click();
  await uploadCsv(app, sheet("Amy Late,9,9,18"));
  await asked.getByText("1 name isn't paid").waitFor();
  expect(await employeeOf("Bill")).toBe("William Cole · T03");
  await app.button("Check the hours").click();
  await app.button("Add to the pay run").click();
  await app.button("Done").click();
  await app.button("Next").click();
  await expect.poll(async () => (await figuresOf(app, "William Cole"))[0]).toBe("£140.00");
  expect((await figuresOf(app, "Cal Birch"))[0]).toBe("£208.00");
});
