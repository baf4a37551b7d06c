import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import {
  companyWith,
  enterOnPhone,
  figuresOf,
  hourly,
  sendReviewedRun,
  uploadCsv,
} from "../../../test/payRun.ts";

const desktop = setUpDesktop();

async function openImport(companyId: string) {
  const app = await desktop.open(`/payroll/${companyId}/new`);
  await app.button("Import hours").click();
  return app;
}

test("a file is mapped, mended in the preview and paid; the next one uses the saved mapping", async () => {
  const { companyId } = await companyWith(desktop, [
    hourly("Ben", "Ash"),
    hourly("Cal", "Birch", 9),
    { firstName: "Dee", lastName: "Cole" },
  ]);
  const file = [
    "Clock,Basic,Extra,Ill,Till",
    "T01,150,4,8,",
    "T02,100,,,",
    "T03,160,,,20",
    "T99,10,,,",
  ];
  const app = await openImport(companyId);
  await uploadCsv(app, file);
  await app.choose("Layout", "One row an employee");
  await app.choose("Clock", "Payroll ID");
  await app.choose("Basic", "Hours");
  await app.choose("Extra", "Hours");
  await app.choose("Kind, Extra", "Overtime");
  await app.choose("Ill", "Hours");
  await app.choose("Kind, Ill", "Sick");
  await app.enter({ "Multiplier, Extra": "1.5" });
  // Going back to the file loses nothing.
  await app.button("Back").click();
  await app.button("Go on with “hours.csv”").click();
  await app.button("Check the hours").click();
  await app.button("Add to the pay run").waitFor();
  // The chosen columns would be lost: they have no name yet.
  await app.page.keyboard.press("Escape");
  await app.button("Keep editing").click();
  await app.button("Back").click();
  await app.enter({ "Save this mapping as": "Clock" });
  await app.button("Check the hours").click();
  await app.page.getByText("No employee has this payroll ID or NI number").waitFor();

  await app.button("Give a reason").click();
  await app.button("Save the reason").click();
  await app.button("Add the absence").click();
  await app.enter({ "First day sick": "12/10/2026", "Last day sick": "12/10/2026" });
  await app.field("Enter the average earnings myself").check();
  await app.enter({ "Average weekly earnings": "500" });
  await app.button("Save").click();
  await app.button("Add the absence").waitFor({ state: "detached" });
  await app.button("Add to the pay run").click();
  // Dee Cole's hours are in her salary, which is due with the others' pay.
  await app.page.getByText("3 employees were added to the pay run").waitFor();
  await app.button("Done").click();

  await app.button("Next").click();
  // 150 hours at £14, 4 at time and a half, and one day of SSP at £123.25 a week.
  await expect.poll(async () => (await figuresOf(app, "Ben Ash"))[0]).toBe("£2,208.65");
  await app.button("Cal Birch").click();
  await app.button("Edit the lines").click();
  await app.enter({ "Hours of the line": "110" });
  await expect.poll(async () => (await figuresOf(app, "Cal Birch"))[0]).toBe("£990.00");
  await app.button("Next").click();
  // Nobody has said what the column “Till” means.
  await app.page
    .getByRole("status")
    .getByText(/^Dee Cole: The column “Till”/u)
    .waitFor();
  await sendReviewedRun(app);

  const again = await openImport(companyId);
  expect(await again.page.getByText("Imported hours").count()).toBe(0);
  await uploadCsv(again, file);
  await again.button("Add to the pay run").waitFor();
});

test("hours from the phone wait on the Payroll page, warn in the review, and are paid with one click", async () => {
  const client = await companyWith(desktop, [hourly("Ben", "Ash"), hourly("Cal", "Birch")]);
  const { companyId } = client;
  await enterOnPhone(desktop, client, { "Ben Ash": 90, "Cal Birch": 80 });
  const app = await desktop.open(`/payroll/${companyId}`);
  await app.page.getByText("Hours from the phone wait for the next pay run: 2 people").waitFor();
  await app.button("New pay run").click();
  await app.page.getByText("Hours from the phone for 2 people").waitFor();
  expect(await app.page.getByText(/this payday pay/u).count()).toBe(0);
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Next").click();
  // The usual hours can be for the period before. Whoever says so by mistake can take it back.
  const warning = app.page.getByText(/entered 90 hours on the phone/u).first();
  await app.button("Those for 06/09–05/10").click();
  expect(await warning.count()).toBe(0);
  await app.button("Change to 06/10–05/11").click();
  await warning.waitFor();
  await app.page.getByText("Check 2 payments before you send").waitFor();

  await app.button("Go to the first").click();
  await app.button("Take 70 hours off").click();
  await expect.poll(async () => (await figuresOf(app, "Ben Ash"))[0]).toBe("£1,260.00");
  expect((await figuresOf(app, "Cal Birch"))[0]).toBe("£2,240.00");
  await app.button("Cal Birch").click();
  await app.button("Take 80 hours off").click();
  await expect.poll(async () => (await figuresOf(app, "Cal Birch"))[0]).toBe("£1,120.00");
  await app.button("Next").click();
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  await app.button("New pay run").waitFor();
  expect(await app.page.getByText(/Hours from the phone wait/u).count()).toBe(0);
});

test("earlier weekly pay is saved only when every row is right", async () => {
  const app = await openImport((await companyWith(desktop, [hourly("Ben", "Ash")])).companyId);
  await app.page.locator("summary", { hasText: "Pay of the previous 52 weeks" }).click();
  const header = "Payroll ID,Week starting,Hours,Pay";
  await uploadCsv(app, [header, "T01,06/09/2026,37.5,525", "T01,07/09/2026,37.5,525"], 1);
  await app.page.getByText("Line 3: the week must start on a Sunday").waitFor();
  expect(await app.button(/Save the weeks/u).count()).toBe(0);
  await uploadCsv(app, [header, "T01,06/09/2026,37.5,525"], 1);
  await app.button("Save the weeks (1)").click();
  await app.page.getByText("Saved. Weeks: 1").waitFor();
});

test("hours of two files for one payday, and a starter without a record, are named until the run is sent", async () => {
  const { companyId } = await companyWith(desktop, [hourly("Ben", "Ash"), hourly("Cal", "Birch")]);
  const app = await openImport(companyId);
  async function add(name: string, rows: string, paid = "Hours") {
    const buffer = Buffer.from(`Payroll ID,Name,${paid}\n${rows}`);
    await app.page
      .locator("input[type=file]")
      .first()
      .setInputFiles({ name, mimeType: "text/csv", buffer });
    await app.button("Check the hours").click();
    const preview = app.page.getByRole("dialog").getByRole("table", { name: "Employees" });
    await preview.getByText("Cal Birch").waitFor();
    expect(await preview.getByText("The file has no normal hours").count()).toBe(0);
    await app.button("Add to the pay run").click();
  }
  await add("week1.csv", "T01,Ben Ash,80\nT02,Cal Birch,70\n");
  await app.button("Done").click();
  await app.button("Import hours").click();
  await add("week2.csv", "T01,Ben Ash,80\nT02,Cal Birch,75\nT09,Tom New,40\n");
  const replaced =
    "The hours of week1.csv are replaced by those of week2.csv. If both are owed, tick “Pay both” on step 1.";
  await app.page.getByText(replaced).waitFor();
  await app.button("Done").click();
  await app.button("Import hours").click();
  await add("bonuses.csv", "T02,Cal Birch,50\n", "Bonus");
  await app.button("Done").click();
  await app.button("Next").click();
  await app.button("Cal Birch").click();
  await app.button("Edit the lines").click();
  await app.enter({ "Hours of the line": "145" });
  // Ben's payment takes the place of hers on the screen.
  await app.button("Ben Ash").click();
  await app.button("Next").click();
  await app.page.getByText(`Everybody: ${replaced}`).waitFor();
  await app.page.getByText(/^Tom New: week2\.csv has pay for them/u).waitFor();
  await expect.poll(async () => (await figuresOf(app, "Cal Birch"))[0]).toBe("£2,080.00");
  await app.button("Back").click();
  await app.button("Back").click();
  await app.button("Go back").click();
  await app.field("Pay both").check();
  await app.button("Next").click();
  await app.button("Next").click();
  await app.page.getByText(/^Tom New: week2\.csv has pay for them/u).waitFor();
  await expect.poll(async () => (await figuresOf(app, "Ben Ash"))[0]).toBe("£2,240.00");
  expect(await app.page.getByText(replaced).count()).toBe(0);
});

test("whose salary is in the file and isn't due is named until they are ticked", async () => {
  const salaried = { firstName: "Dee", lastName: "Cole", dateStarted: "2026-11-02" };
  const { companyId } = await companyWith(desktop, [hourly("Ben", "Ash"), salaried]);
  const app = await openImport(companyId);
  async function add() {
    await uploadCsv(app, ["Payroll ID,Name,Hours", "T01,Ben Ash,80", "T02,Dee Cole,162.5"]);
    await app.button("Check the hours").click();
    await app.button("Add to the pay run").click();
  }
  const added = app.page.getByText("1 employee was added to the pay run");
  const named = app.page.getByText("The salary isn't added. If it is due on this payday, tick");
  await add();
  await added.waitFor();
  expect(await named.count()).toBe(1);
  await app.button("Done").click();
  await app.field("Dee Cole").check();
  await app.button("Import hours").click();
  await add();
  await app.page.getByText("2 employees were added to the pay run").waitFor();
  expect(await named.count()).toBe(0);
});

test("overtime needs a multiplier once somebody has some, also if the mapping was saved before", async () => {
  const { companyId } = await companyWith(desktop, [hourly("Ben", "Ash")]);
  const app = await openImport(companyId);
  const fileWith = (overtime: number) => ["Payroll ID,Hours,Overtime", `T01,150,${overtime}`];
  await uploadCsv(app, fileWith(0));
  await app.enter({ "Save this mapping as": "Monthly" });
  await app.button("Check the hours").click();
  await app.button("Add to the pay run").click();
  await app.button("Done").click();
  await app.button("Import hours").click();
  await uploadCsv(app, fileWith(3));
  await app.button("Check the hours").click();
  await app.page.getByText("Enter it, or 1 for the usual rate").waitFor();
  await app.enter({ "Multiplier, Overtime": "1.5" });
  await app.button("Check the hours").click();
  await expect.poll(() => app.page.getByText("£2,163.00").count()).toBe(1);
});
