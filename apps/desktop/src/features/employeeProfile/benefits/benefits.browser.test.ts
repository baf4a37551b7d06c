import { expect, test } from "vitest";
import { setUpDesktop } from "../../../../test/desktop.ts";
import { companyWith, figuresOf, reviewPayOf, sendReviewedRun } from "../../../../test/payRun.ts";

/** Cars and vans are payrolled from 6 April 2027. The sign-in must still be valid by the page's clock on that day. */
const desktop = setUpDesktop({ today: "2027-04-26", settings: { JWT_EXPIRES_IN: "365d" } });

test("a car, a van and a benefit are entered, and taxed in the next run", async () => {
  const { companyId, ids } = await companyWith(desktop, [{ firstName: "Ivy", lastName: "Stone" }]);
  const app = await desktop.open(`/employee/${ids[0]}`);
  await app.page.getByRole("tab", { name: "Benefits" }).click();
  await app.button("Company cars").click();
  await app.page.getByRole("radio", { name: "New car" }).and(app.page.locator(":focus")).waitFor();
  await app.enter({
    "Make and model": "Kia Ceed",
    "First registered": "01/03/2026",
    "CO2 emissions": "120",
    "List price": "25000",
    "Available from": "06/04/2027",
  });
  await app.page.getByText("Preview for 2027-28").waitFor();
  await app.page.keyboard.press("Tab");
  expect(await app.field("Available to").and(app.page.locator(":focus")).count()).toBe(1);
  await app.page.keyboard.press("Enter");
  await app.button("Done").click();

  await app.button("Company cars").click();
  await app.enter({ "Make and model": "Kia Rio" });
  await app.page.getByRole("radio", { name: "New car" }).click();
  await app.button("Keep editing").click();
  expect(await app.field("Make and model").inputValue()).toBe("Kia Rio");
  await app.page.getByRole("radio", { name: "New car" }).click();
  await app.button("Close without saving").click();
  await expect.poll(() => app.field("Make and model").inputValue()).toBe("");
  await app.page.keyboard.press("Escape");

  await app.button("Company vans").click();
  await app.enter({ "Available from": "06/04/2027" });
  await app.button("Save").click();
  await app.toast("Saved");

  await app.button("Add a benefit").click();
  await app.choose("Benefit", "Gym membership");
  await app.enter({ Amount: "30", "First day": "06/04/2027" });
  await app.button("Save").click();
  await app.page.getByRole("cell", { name: "£30.00" }).waitFor();

  // A month of the car (30% of £25,000) is £625, of the van (£4,170) £347.50, and the gym is £30.
  expect(await reviewPayOf(app, companyId, "Ivy Stone")).toMatchObject({
    "Payrolled benefits": "£1,002.50",
  });
  await sendReviewedRun(app);
  await expect
    .poll(() => desktop.system.hmrc.received().at(-1)?.xml, { timeout: 60_000 })
    .toContain("Kia Ceed");
});

test("pensioners with a car and with medical cover are paid, and HMRC accepts it", async () => {
  const pension = { pensionPayee: true, fixedSalary: 12_000, taxCode: "BR", hoursBand: "E" };
  const { companyId, ids, bureau } = await companyWith(desktop, [
    { ...pension, firstName: "Ida", lastName: "Wren", dateOfBirth: "1950-05-14" },
    { ...pension, firstName: "Ned", lastName: "Hart", dateOfBirth: "1951-05-14" },
  ]);
  const carBenefits = {
    carID: "KIA1",
    carMake: "Kia Ceed",
    carFirstRegd: "2026-03-01",
    carCO2: 120,
    carFuelType: "A",
    carPrice: 25_000,
    carAvailFrom: "2027-04-06",
  };
  await bureau.call("PUT", `/employees/${ids[0]}/car-benefits`, { carBenefits });
  await bureau.call("POST", `/api/benefits/${ids[1]}`, {
    category: "medical_insurance",
    amount: 100,
    paymentFrequency: "monthly",
    recurrenceType: "ongoing",
    effectiveDate: "2027-04-06",
    includeInPayroll: true,
    paidToEmployee: false,
  });
  const app = await desktop.open("/");
  await reviewPayOf(app, companyId, "Ida Wren");
  await app.page.getByText("Ask HMRC how to report them").first().waitFor();
  expect(await figuresOf(app, "Ida Wren")).toEqual([
    "£1,000.00",
    "£200.00",
    "£0.00",
    "£0.00",
    "£0.00",
    "£800.00",
  ]);
  expect(await figuresOf(app, "Ned Hart")).toEqual(await figuresOf(app, "Ida Wren"));
  await sendReviewedRun(app);
  const status = async () => {
    const path = `/payroll/company/${companyId}/runs?taxYear=2027`;
    const { data } = await bureau.call<{ data: { runs: { status: string }[] } }>("GET", path);
    return data.runs[0]?.status;
  };
  await expect.poll(status, { timeout: 60_000 }).toBe("accepted");
  expect(desktop.system.hmrc.received().at(-1)?.xml).not.toContain("<Benefits>");
});
