import { expect, test } from "vitest";
import { setUpDesktop } from "../../../../test/desktop.ts";
import { companyWith, reviewPayOf, sendReviewedRun } from "../../../../test/payRun.ts";

const desktop = setUpDesktop();

/** Paid by other software until September, with £600 of taxed medical cover. */
const opening = {
  lastPayDate: "2026-09-30",
  taxablePay: 15_600,
  tax: 1_862,
  benefits: 600,
  nic: {
    grossEarnings: 15_000,
    atLEL: 3_354,
    lelToPT: 2_934,
    ptToUEL: 8_712,
    employeeNIC: 696.96,
    employerNIC: 1_875,
  },
};

test("a client who moves here in October pays an allowance and medical cover as expected", async () => {
  const { companyId, ids } = await companyWith(desktop, [
    { firstName: "Ivy", lastName: "Stone", starter: { source: "existing", opening } },
  ]);
  const app = await desktop.open(`/employee/${ids[0]}`);
  await app.page.getByRole("tab", { name: "Benefits" }).click();
  const p11d = app.page.getByText("send HMRC a P11D");

  await app.button("Add a benefit").click();
  await app.choose("Benefit", "Other taxable benefit");
  await app.choose("Duration", "Ongoing");
  await app.page.getByText("that is the 6th on or before the first payday").waitFor();
  expect(await p11d.count()).toBe(0);
  await app.enter({ Amount: "400", "First day": "06/10/2026", Description: "Car allowance" });
  await app.button("Save").click();
  await app.page.getByRole("cell", { name: "£400.00" }).waitFor();

  await app.button("Add a benefit").click();
  await app.choose("Benefit", "Mobile phone");
  await app.page.getByText("usually tax-free: then don't enter it").waitFor();
  await app.choose("Benefit", "Medical insurance");
  await p11d.waitFor();
  await app.enter({ Amount: "100", "First day": "06/04/2026" });
  await app.button("Save").click();
  await app.page.getByRole("cell", { name: "£100.00" }).waitFor();

  const october = await reviewPayOf(app, companyId, "Ivy Stone");
  expect(october).toMatchObject({ "Payrolled benefits": "£99.72" });
  await app.page
    .getByText("Car allowance: £398.90, not £400.00. Its total from 06/10/2026 to 05/04/2027")
    .first()
    .waitFor();
  await sendReviewedRun(app);
  await expect
    .poll(() => desktop.system.hmrc.received().at(-1)?.xml, { timeout: 60_000 })
    .toContain("<BenefitsTaxedViaPayrollYTD>699.72<");
});
