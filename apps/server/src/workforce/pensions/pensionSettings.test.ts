/*
 * Sends pension settings and the paid-at-once flag through a test API and compares the answers
 * with the stored employee and the audit log. Each test signs in a new owner and hires the
 * employees it needs in that owner's company. The cases centre on partial input: what is left out
 * stays as it was, and one invalid value keeps the whole request from being saved.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
});

/**
 * Returns only the id, since the tests read the employee again from the database to see what was
 * really stored.
 */
const hire = async (fields: Partial<Employee> = {}) =>
  (await makeEmployee(office.company, fields)).id;
const put = (id: string, path: string, body: object, as: { token: string } = office) =>
  api.call("PUT", `/employees/${id}/${path}`, { token: as.token, body });
/**
 * A section that isn't given is undefined and so disappears from the JSON body, which is how a
 * client leaves it out.
 */
const settings = (id: string, workplacePension?: object, occupationalPension?: object) =>
  put(id, "pension-settings", { workplacePension, occupationalPension });

test("joining without rates gives the defaults, which are kept on leaving", async () => {
  const id = await hire({ workplacePension: "opt-out" });
  // No workplace rates are sent, so joining fills in 3 for the employer and 5 for the employee.
  // The occupational rate of 4 is separate and doesn't mix with them.
  const joined = await settings(id, { status: "opt-in" }, { status: "active", employerRate: 4 });
  expect(joined.body).toEqual({
    success: true,
    message: "Pension settings başarıyla güncellendi",
    data: {
      workplacePension: { reliefMethod: "", status: "opt-in", employerRate: 3, employeeRate: 5 },
      occupationalPension: { status: "active", employerRate: 4 },
    },
  });
  expect(await Logs.findOne({ "entity.id": id }).lean()).toMatchObject({
    action: "employee.pension-settings.updated",
    meta: { pensionSettings: { workplacePension: { status: "opt-in" } } },
  });
  // Opting out must not reset the rates to zero, so 3 and 5 are expected again.
  const left = await settings(id, { status: "opt-out", reliefMethod: "relief_at_source" });
  expect(left.body.data.workplacePension).toEqual({
    reliefMethod: "relief_at_source",
    status: "opt-out",
    employerRate: 3,
    employeeRate: 5,
  });
  // A null relief method clears it to an empty text, unlike one that is left out. "closed" isn't
  // "active" and so reads back as "passive", while the rate of 4 stays.
  const cleared = await settings(id, { reliefMethod: null }, { status: "closed" });
  expect(cleared.body.data).toMatchObject({
    workplacePension: { reliefMethod: "" },
    occupationalPension: { status: "passive", employerRate: 4 },
  });
  // With neither section sent, the request succeeds and changes nothing.
  expect((await settings(id)).body.data).toEqual(cleared.body.data);
});

test("a refusal saves nothing, not even what was valid beside it", async () => {
  const member = { workplacePension: "opt-in", employeeRate: 5, employerRate: 3 } as const;
  // Opted out with rates of zero: opting in without sending rates is refused here, where the first
  // test got the defaults.
  const unpaid = { workplacePension: "opt-out", employeeRate: 0, employerRate: 0 } as const;
  // Keeps expected error output out of the test run; it is restored after the loop.
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // In the first case the rate of 8 is acceptable and is already set in memory when the relief
  // method is refused, so a save at that point would show up in the comparison below.
  for (const [fields, sent, refusal] of [
    [
      member,
      { employeeRate: 8, reliefMethod: "ras" },
      { code: "PENSION_RELIEF_METHOD_INVALID", message: expect.stringContaining(" / Invalid") },
    ],
    [member, { employerRate: 101 }, { code: "PENSION_RATE_INVALID" }],
    [member, { status: "maybe" }, { code: "VALIDATION_FAILED", fields: ["workplacePension"] }],
    [unpaid, { status: "opt-in" }, { code: "PENSION_RATES_REQUIRED" }],
    [
      { pensionPayee: true },
      { status: "opt-in" },
      {
        code: "PENSION_PAYEE_CONFLICT",
        detail: "workplacePension",
        messageEn: expect.any(String),
      },
    ],
  ] as const) {
    const id = await hire(fields);
    const before = await Employees.findById(id).lean();
    expect(await settings(id, sent)).toMatchObject({ status: 400, body: refusal });
    // The whole document is compared, so a change to any stored field would be noticed.
    expect(await Employees.findById(id).lean()).toEqual(before);
  }
  log.mockRestore();
});

test("a value that fails to cast is refused, not dropped", async () => {
  const id = await hire({ autoPensionPaid: true });
  // A stored value that is invalid today doesn't affect this request.
  await Employees.collection.updateMany({}, { $set: { nicCategory: "Q" } });
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // In the second request only "four" is wrong. The employee rate of 4 beside it is valid, which
  // gives the last check of this test its meaning.
  const answers = [
    await settings(id, { status: ["opt-in"] }),
    await settings(id, { employeeRate: 4 }, { status: "active", employerRate: "four" }),
    await put(id, "auto-pension-paid", { autoPensionPaid: "no more" }),
  ];
  log.mockRestore();
  expect(answers.map(({ status, body }) => [status, body.code, body.fields])).toEqual([
    [400, "VALIDATION_FAILED", ["workplacePension"]],
    [400, "VALIDATION_FAILED", ["employerRate"]],
    [400, "VALIDATION_FAILED", ["autoPensionPaid"]],
  ]);
  expect(await Employees.findById(id).lean()).not.toHaveProperty("employeeRate");
});

test("contributions that count as paid at once", async () => {
  const id = await hire();
  const paid = (body: object) => put(id, "auto-pension-paid", body);
  expect((await paid({ autoPensionPaid: true })).body.data).toEqual({ autoPensionPaid: true });
  expect((await paid({ autoPensionPaid: false })).body.data).toEqual({ autoPensionPaid: false });
  // Only a missing value is refused. The line above shows that false is a proper value, so a test
  // for truthiness would be wrong here.
  expect(await paid({})).toMatchObject({
    status: 400,
    body: { success: false, message: "autoPensionPaid parametresi gereklidir" },
  });
});

test("both need an active employee whose company the caller may use", async () => {
  const [id, gone] = [await hire(), await hire({ status: "inactive" })];
  const stranger = await signedIn("agent");
  for (const path of ["pension-settings", "auto-pension-paid"]) {
    // The bodies are empty on purpose: 403 and 404 show that access and status are checked before
    // the input, which for auto-pension-paid would otherwise give 400.
    const answers = await Promise.all([put(id, path, {}, stranger), put(gone, path, {})]);
    expect(answers.map(({ status }) => status)).toEqual([403, 404]);
  }
});
