import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { Types } from "mongoose";
import { expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { companyWith, sendReviewedRun } from "../../../test/payRun.ts";

/** An empty value leaves each limit as it is for customers. */
const LIMITS_ON = {
  GENERAL_RATE_MAX: "",
  AUTH_RATE_MAX: "",
  PAYROLL_RATE_MAX: "",
  API_RATE_MAX: "",
};
const desktop = setUpDesktop({ settings: LIMITS_ON });
const ANN = { firstName: "Ann", lastName: "Reed", gender: "female", fixedSalary: 36_000 };
const CLIENTS = 18;

test("a bureau pays 18 clients in a row, and no limit stops it", async () => {
  const companyIds: string[] = [];
  for (let client = 1; client <= CLIENTS; client += 1)
    companyIds.push((await companyWith(desktop, [ANN])).companyId);
  const app = await desktop.open("/companies");
  for (const id of companyIds) {
    await app.goOn(`/payroll/${id}`);
    await app.button("New pay run").click();
    await app.button("Select all").click();
    await app.button("Next").click();
    await app.button("Next").click();
    await sendReviewedRun(app);
    await app.button("Go to Payroll").click();
    await app.page.getByRole("row", { name: /Accepted/u }).waitFor();
  }
  const runs = { company: { $in: companyIds.map((id) => new Types.ObjectId(id)) } };
  const stored = () => PayrollBatches.countDocuments(runs);
  expect(await inDatabase(desktop.system, stored)).toBe(CLIENTS);
});
