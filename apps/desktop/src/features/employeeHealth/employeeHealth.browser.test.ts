import type { Employee } from "@quorvex/contracts/employee";
import { Companies } from "@quorvex/server/records/workforce/companies";
import { expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { radio } from "../../../test/employeeForms.ts";
import { companyWith, sendReviewedRun } from "../../../test/payRun.ts";

const desktop = setUpDesktop();

const IN_PENSION = { workplacePension: "opt-in", employeeRate: 5, employerRate: 3 };

test("a person, a director and the relief method are mended without leaving the review", async () => {
  const client = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Reed", jobTitle: "Director" },
    { firstName: "Ben", lastName: "Ash", hoursBand: "" },
    { firstName: "Cal", lastName: "Birch", ...IN_PENSION },
    { firstName: "Dee", lastName: "Cole", ...IN_PENSION },
  ]);
  await inDatabase(desktop.system, () =>
    Companies.updateOne({ _id: client.companyId }, { $unset: { pensionScheme: 1 } }),
  );
  const app = await desktop.open(`/payroll/${client.companyId}/new`);
  const panel = app.page.getByRole("region", { name: "Data check" });
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Skip").click();
  await app.button("Next").click();
  await panel.getByText("4 employees · 4 errors").waitFor();

  await app.button("Company settings").first().click();
  await app.page.getByRole("dialog").getByText("No method is set.").waitFor();
  await radio(app, "Net pay arrangement").check();
  await app.button("Save method").click();
  await app.toast("Relief method saved");
  await app.page.keyboard.press("Escape");
  await panel.getByText("2 employees · 2 errors").waitFor();

  await app.button("Director settings").click();
  await radio(app, "Alternative method").check();
  await app.enter({ "Appointed on": "01/09/2021" });
  await app.button("Save").click();
  await panel.getByText("1 employee · 1 error").waitFor();

  await app.button("Edit").click();
  await app.choose("Weekly hours band", /30 hours or more/u);
  await app.button("Finish").click();
  await app.page.getByText("All data warnings are fixed.").waitFor();

  await sendReviewedRun(app);
  const fps = () => desktop.system.hmrc.received().at(-1)?.xml ?? "";
  await expect.poll(fps, { timeout: 60_000 }).toContain("<DirectorsNIC>AL<");
  expect(fps().match(/<Employee>/gu)).toHaveLength(4);
});

test("a first payroll without a relief method asks for it once, and the red box's button answers it", async () => {
  const { companyId } = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Reed", ...IN_PENSION },
    { firstName: "Ben", lastName: "Ash", ...IN_PENSION },
  ]);
  await inDatabase(desktop.system, () =>
    Companies.updateOne({ _id: companyId }, { $unset: { pensionScheme: 1 } }),
  );
  const app = await desktop.open(`/payroll/${companyId}/new`);
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Next").click();
  const refused = app.page.getByText("2 payments can't be calculated");
  await refused.waitFor();
  expect(await app.button("Go to the first").count()).toBe(0);

  await app.button("Company settings").first().click();
  await radio(app, "Relief at source").check();
  await app.button("Save method").click();
  await app.toast("Relief method saved");
  await app.page.keyboard.press("Escape");
  await refused.waitFor({ state: "hidden" });
  await sendReviewedRun(app);
});

test("who may have to be in a pension is asked once a run, and each answer is kept", async () => {
  const undecided = { workplacePension: "" };
  const { companyId, ids, bureau } = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Reed", ...undecided },
    { firstName: "Ben", lastName: "Ash", ...undecided },
    { firstName: "Cal", lastName: "Birch" },
  ]);
  const stored = async (index: number) =>
    (await bureau.call<{ data: { employee: Employee } }>("GET", `/employees/${ids[index]}`)).data
      .employee;
  const app = await desktop.open(`/payroll/${companyId}/new`);
  const panel = app.page.getByRole("region", { name: "Data check" });
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Next").click();
  await panel.getByText("By law, most people with this pay").waitFor();
  await panel.getByText("2 employees", { exact: true }).waitFor();
  expect(await panel.getByRole("button").allTextContents()).toEqual(["Ben Ash", "Ann Reed"]);

  await panel.getByRole("button", { name: "Ann Reed" }).click();
  await app.choose("Auto-enrolment status", "In the pension");
  await app.page.getByText("Of qualifying earnings, £6,240 to £50,270 a year.").first().waitFor();
  await app.enter({ "Employee rate": "8.9516" });
  await app.button("Finish").click();
  await expect.poll(() => panel.getByRole("button").allTextContents()).toEqual(["Ben Ash"]);
  expect(await stored(0)).toMatchObject({ workplacePension: "opt-in", employeeRate: 8.9516 });

  // The dialog shows that he isn't a member, and saving it says so.
  await app.goto(`/employee/${ids[1]}`);
  await app.page.getByRole("tab", { name: "Pension" }).click();
  await app.button("Pension settings").click();
  await app.button("Save").click();
  await app.toast("Pension settings saved");
  expect(await stored(1)).toMatchObject({ workplacePension: "opt-out" });
});
