/*
 * Times the steps behind the pay-run wizard's employee list for a company of 1,000 employees with
 * six monthly payrolls each. One employee is paid through the ordinary helpers, then that record
 * and its payrolls are cloned straight into the collections. Three rounds then time the single
 * reads, the whole row building, its JSON and the HTTP route over the same data. The results are
 * printed, and no value is asserted.
 */
import { Types } from "mongoose";
import { afterAll, beforeAll, test } from "vitest";
import { Employees } from "../../records/employees.ts";
import { Payrolls } from "../../records/payrolls.ts";
import { startTestApi, type TestApi } from "../../testing/api.ts";
import { makeEmployee, makePayRun } from "../../testing/payRuns.ts";
import { signedIn } from "../../testing/people.ts";
import { payrollCreateRows } from "./payrollCreateRows.ts";
import { currentRates } from "../../taxYears/taxYearRates.ts";
import { getRecentPayrolls } from "../../payrollHistory/recentPayrolls.ts";
import { attachLeaverInfo } from "../lists/attachLeaverInfo.ts";
import { ninoElsewhere } from "../../niAssociation/ninoElsewhere.ts";
let api: TestApi;
beforeAll(async () => { api = await startTestApi(); });
afterAll(() => api.stop());
test("x", async () => {
  const { company, token } = await signedIn("agent");
  const first = await makeEmployee(company);
  // The runs are made one after another, each awaited before the next, so they are created in
  // payday order from 2026-04-30 to 2026-09-30.
  for (const payDate of ["04-30", "05-29", "06-30", "07-31", "08-28", "09-30"].map((day) => `2026-${day}`)) await makePayRun(company, { payDate, payrolls: [{ employee: first }] });
  const record = await Employees.findById(first._id).lean().orFail();
  const payrolls = await Payrolls.find({ employee: first._id }).lean();
  // The clones differ from the first employee in `_id` alone, so all 1,000 records carry the same
  // details, the NI number included.
  const others = Array.from({ length: 999 }, () => ({ ...record, _id: new Types.ObjectId() }));
  await Employees.collection.insertMany(others as never);
  // Every clone gets its own copy of the six payrolls with new ids: 999 × 6 = 5,994 inserted,
  // 6,000 with the originals. The copies keep the run links of the originals, so no further runs
  // are needed. Going through `collection` skips Mongoose's casting and validation.
  await Payrolls.collection.insertMany(others.flatMap(({ _id: employee }) => payrolls.map((p) => ({ ...p, _id: new Types.ObjectId(), employee }))) as never);
  // Hands back the result of the work, so that a timed step can feed the next one, as `employees`
  // does.
  const time = async <T>(name: string, work: () => Promise<T>): Promise<T> => { const t = performance.now(); const r = await work(); console.log(name, Math.round(performance.now() - t)); return r; };
  // Later rounds show the cost once connections and caches are warm.
  for (let i = 0; i < 3; i++) {
    const employees = await time("employees", () => Employees.find({ companyId: company._id }).lean<any>());
    const ids = employees.map((e: any) => e._id);
    await time("raw payrolls", () => Payrolls.collection.find({ company: company._id }).toArray());
    await time("recent", () => getRecentPayrolls(company._id, ids));
    await time("leaver", () => attachLeaverInfo(company._id, employees));
    await time("elsewhere", () => ninoElsewhere(company, employees, true));
    // The day is fixed here, while the HTTP call below takes it from the server's clock.
    const rows = await time("rows", () => payrollCreateRows({ company, employees, rates: currentRates(), today: "2026-10-26", withCompanyNames: true }));
    await time("json", async () => console.log(JSON.stringify(rows).length));
    await time("http", () => api.call("GET", `/employees/company/${company.id}/payroll-create`, { token }));
  }
});
