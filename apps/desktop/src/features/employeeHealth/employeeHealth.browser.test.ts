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
