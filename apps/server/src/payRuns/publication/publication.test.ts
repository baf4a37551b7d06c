/*
 * Tests the publish route of a pay run through the test API: PUT holds, releases or publishes
 * payslips, and GET reports the state of the run. The tests write publication records and payroll
 * fields straight to the database, then check what the route makes of them. The `pay` helper
 * returns the two requests already bound to the run's path and the owner's token. Each test has
 * its own owner, whose company has the employee app switched on, because actions are refused
 * without it.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { Logs } from "../../records/core/logs.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { PayslipPublications } from "../../records/phone/payslipPublications.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  await office.company.set({ mobileSettings: { employeeApp: true } }).save();
});

/**
 * Payrolls are made in the order of `people`, so the same index finds an employee and their
 * payroll. Unless `fields` says otherwise, the run is already accepted.
 */
async function pay(fields: Partial<TestPayRun> = {}) {
  const people = [await makeEmployee(office.company), await makeEmployee(office.company)];
  const payrolls = people.map((employee) => ({ employee }));
  const made = await makePayRun(office.company, { payDate: "2026-10-30", payrolls, ...fields });
  const path = `/payroll/company/${office.company.id}/batch/${made.run.id}/publish`;
  const { token } = office;
  return {
    ...made,
    people,
    put: (action: unknown) => api.call("PUT", path, { token, body: { action } }),
    state: async () => (await api.call("GET", path, { token })).body.data,
  };
}

test("payslips can be held before HMRC has the run, and released", async () => {
  const { run, payrolls, put, state } = await pay({ submissionStatus: "ready" });
  // A payslip that has been published can't be held.
  await Payrolls.updateOne({ _id: payrolls[1]?._id }, { publishedAt: new Date() });
  // Spaces around the action are tolerated. The count is 1 of 2, because the second payslip
  // already has a publication date.
  expect(await put(" hold ")).toMatchObject({
    status: 200,
    body: { data: { action: "hold", count: 1 } },
  });
  const [held] = await Payrolls.find({ publishHold: { $ne: null } }).lean();
  expect(held).toMatchObject({ _id: payrolls[0]?._id, publishHold: { by: office.user._id } });
  expect(await state()).toMatchObject({ state: "held", canPublish: false, counts: { held: 1 } });
  // The run is only ready, so publishing is refused, and the hold is still there for the release
  // that follows.
  expect(await put("publish")).toMatchObject({ status: 409, body: { code: "BATCH_NOT_ACCEPTED" } });
  expect((await put("release")).body.data).toEqual({ action: "release", count: 1 });
  // The second payroll still has its `publishedAt`, yet the run counts as not published: that
  // field alone doesn't decide the state.
  expect((await state()).state).toBe("not_published");
  // Two rows, one for the hold and one for the release. The refused publish adds none.
  const rows = await Logs.find({ "entity.id": run._id }).sort({ _id: 1 }).lean();
  expect(rows.map(({ meta }) => meta)).toMatchObject([{ count: 1 }, { count: 1 }]);
});

test("the state of a run follows the latest version that employees can see", async () => {
  const { run, payrolls, people, state } = await pay();
  expect(await state()).toMatchObject({
    employeeApp: true,
    mode: "auto",
    submissionStatus: "accepted",
    canPublish: true,
    state: "not_published",
    payDate: "2026-10-30",
    counts: { total: 2, published: 0, held: 0, seen: 0 },
  });
  // The index becomes the hour, so the two publications are dated 00:00 and 01:00 UTC on 30
  // October; month 9 is October in `Date.UTC`.
  const [first, second] = payrolls.map((payroll, index) => ({
    payrollId: payroll._id,
    employeeId: people[index]?._id,
    companyId: office.company._id,
    batchId: run._id,
    publishedAt: new Date(Date.UTC(2026, 9, 30, index)),
  }));
  // The first employee saw version 1, but version 2 replaced it unseen, so they don't count as
  // having seen it. The second employee's version 2 was withdrawn, which makes the seen version 1
  // current again. That gives 2 published and 1 seen.
  await PayslipPublications.create([
    { ...first, version: 1, viewedAt: new Date() },
    { ...first, version: 2 },
    { ...second, version: 1, viewedAt: new Date() },
    { ...second, version: 2, withdrawnAt: new Date() },
  ]);
  expect(await state()).toMatchObject({
    state: "published",
    counts: { total: 2, published: 2, seen: 1 },
    rows: [
      {
        employeeId: people[0]?.id,
        version: 2,
        seen: false,
        publishedAt: "2026-10-30T00:00:00.000Z",
      },
      { employeeId: people[1]?.id, version: 1, seen: true },
    ],
  });
  await PayrollBatches.updateOne({ _id: run._id }, { batchId: "PR-other" });
  await Payrolls.deleteMany({ company: office.company._id });
  // The publications still exist, but without payrolls there is nothing to list, so the state is
  // "none".
  expect(await state()).toMatchObject({ state: "none", counts: { total: 0 }, rows: [] });
});

test("invalid publish requests are refused", async () => {
  const { put, run } = await pay();
  // Letter case matters, unlike outer spaces. "constructor" is a property that plain objects
  // inherit, so a careless lookup by name would find it.
  for (const action of ["Publish", "delete", "", { $ne: 1 }, "constructor"]) {
    expect(await put(action)).toMatchObject({ status: 400, body: { code: "INVALID_ACTION" } });
  }
  await office.company.set({ mobileSettings: {} }).save();
  expect(await put("release")).toMatchObject({ status: 409, body: { code: "EMPLOYEE_APP_OFF" } });
  const other = await signedIn("agent");
  // The second owner asks within their own company, to which they have access, for a run of the
  // first. The answer is the same 404 as for an unknown run.
  const path = `/payroll/company/${other.company.id}/batch/${run.id}/publish`;
  expect(await api.call("GET", path, { token: other.token })).toMatchObject({
    status: 404,
    body: { success: false, code: "BATCH_NOT_FOUND" },
  });
});
