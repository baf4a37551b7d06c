import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { EmployeeRecord } from "../../records/employees.ts";
import { PayrollBatches } from "../../records/payrollBatches.ts";
import { Payrolls } from "../../records/payrolls.ts";
import { startTestApi, type TestApi } from "../../testing/api.ts";
import { payRunWizard, type Wizard } from "../../testing/payRunWizard.ts";
import { signedIn, type SignedInOwner } from "../../testing/people.ts";
import { reportableEmployee } from "../../testing/reportableRuns.ts";

let api: TestApi;
let office: SignedInOwner;
let wizard: Wizard;
let people: EmployeeRecord[];
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  await office.company
    .set({ payeReference1: "123", payeReference2: "A246", accountOfficeReference: "123PA00012345" })
    .save();
  wizard = payRunWizard(api, office);
  people = await Promise.all(
    ["Ann", "Ben", "Eve"].map((firstName) =>
      reportableEmployee(office.company, { firstName, hoursBand: "D" }),
    ),
  );
});

test("one", async () => {
  const answer = await wizard.pay(
    "2026-10-30",
    Object.fromEntries(people.map(({ id }) => [id, {}])),
  );
  console.log(JSON.stringify(answer.body, null, 1).slice(0, 9000));
  expect(answer.status).toBe(200);
  expect(await PayrollBatches.countDocuments()).toBe(1);
  expect(await Payrolls.countDocuments()).toBe(3);
});
