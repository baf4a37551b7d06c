import type { Employee, StatutoryLeaveRecord } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { digestOf } from "@quorvex/rules/editing/digest";
import { enteredAbsences } from "@quorvex/rules/statutory/sickInput";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Logs } from "../../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
let company: CompanyRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  ({ company } = office);
});

const put = (
  employee: { id: string },
  path: string,
  body: object,
  as: { token: string } = office,
) => api.call("PUT", `/employees/${employee.id}/${path}`, { token: as.token, body });
const end = (employee: { id: string }, type: unknown, as: { token: string } = office) =>
  api.call("POST", `/employees/${employee.id}/kill-progress`, { token: as.token, body: { type } });
const stored = ({ _id }: EmployeeRecord) => Employees.findById(_id).lean<Employee>().orFail();

/** Paid monthly, at the end of each month from March to September 2026. */
async function paidMonthly(
  pounds: number,
  fields: Partial<Employee> = {},
): Promise<EmployeeRecord> {
  const employee = await makeEmployee(company, fields);
  const payment = { inPeriod: { nicEarnings: pounds } as never };
  for (const payDate of ["03-31", "04-30", "05-29", "06-30", "07-31", "08-28", "09-30"]) {
    const payrolls = [{ employee, payment }];
    await makePayRun(company, { payDate: `2026-${payDate}`, payrolls });
  }
  return employee;
}

const ROUTES = [
  ["statutory-maternity-pay", "statutoryMaternityPay"],
  ["statutory-adoption-pay", "statutoryAdoptionPay"],
  ["statutory-paternity-pay", "statutoryPaternityPay"],
  ["statutory-neonatal-care-pay", "statutoryNeonatalCarePay"],
  ["statutory-parental-bereavement-pay", "statutoryParentalBereavementPay"],
  ["partner-details", "sharedParentalPay"],
] as const;

/** A child expected on 25 January 2027: its relevant period ended in October 2026. */
const BABY = { status: true, startDate: "2027-01-04", totalWeeks: 39, relevantDate: "2027-01-25" };

describe("a leave record", () => {
  test("of a leaver is changed, but not begun", async () => {
    const leavingDetails = { status: true, dateOfLeaving: new Date("2026-10-16") };
    const leaver = await paidMonthly(2_600, {
      status: "inactive",
      leavingDetails: { ...leavingDetails, reasonForLeaving: "RES" },
    });
    const removed = await makeEmployee(company, { status: "inactive" });
    for (const [path, field] of ROUTES) {
      const leave = { ...BABY, startDate: "2026-10-05", relevantDate: "2026-10-05" };
      const change = async (employee: EmployeeRecord) =>
        (await put(employee, path, { [field]: { endDate: "2026-10-30" } })).status;
      expect(await change(leaver)).toBe(404);
      for (const employee of [leaver, removed]) await employee.set(field, leave).save();
      expect([await change(leaver), await change(removed)]).toEqual([200, 404]);
      expect((await stored(leaver))[field]?.endDate).toEqual(new Date("2026-10-30"));
    }
  });

  test("takes its earnings from the payrolls, and is audited", async () => {
    const employee = await paidMonthly(2_600);
    const path = "statutory-maternity-pay";
    const ignored = { awe: { num: 1 }, awePending: true, fpsStatus: false };
    const body = { statutoryMaternityPay: { ...BABY, ...ignored, indicator: "yes" } };
    const answer = await put(employee, path, body);
    expect(answer.body).toMatchObject({
      success: true,
      message: "Statutory Maternity Pay başarıyla güncellendi",
      data: {
        statutoryMaternityPay: {
          status: true,
          formStatus: true,
          fpsStatus: true,
          indicator: "yes",
          startDate: "2027-01-04T00:00:00.000Z",
          awePending: false,
          awe: { pounds: 600, method: "monthly", eligible: true },
        },
      },
    });
    expect(await Logs.findOne({ "entity.id": employee._id }).lean()).toMatchObject({
      action: "employee.statutory-maternity-pay.updated",
      companyId: company._id,
      meta: { statutoryMaternityPay: { relevantDate: "2027-01-25" } },
    });
    // Omitted fields keep their values, and switching off keeps the earnings.
    await put(employee, path, { statutoryMaternityPay: { status: false } });
    expect((await stored(employee)).statutoryMaternityPay).toMatchObject({
      status: false,
      formStatus: false,
      fpsStatus: false,
      totalWeeks: 39,
      awe: { pounds: 600 },
    });
  });

  test("averages the months up to the salary's payday, also after a bonus of its own", async () => {
    const employee = await makeEmployee(company);
    const pay = (payDate: Day, salary: number, bonus = 0, supplementary = false) => {
      const payment = { supplementary, inPeriod: { nicEarnings: salary + bonus } as never };
      return makePayRun(company, { payDate, payrolls: [{ employee, salary, payment }] });
    };
    await pay("2026-06-30", 2000);
    await pay("2026-07-31", 2000);
    await pay("2026-08-28", 2000);
    await pay("2026-09-15", 0, 600);
    await pay("2026-09-30", 2000, 0, true);
    const { body } = await put(employee, "statutory-maternity-pay", {
      statutoryMaternityPay: BABY,
    });
    // Two months with £4,600.
    expect(body).toMatchObject({
      data: { statutoryMaternityPay: { awe: { pounds: 530.77, relevantEnd: "2026-09-30" } } },
    });
  });

  test("counts a month in which only others had work", async () => {
    const [employee, colleague] = [await makeEmployee(company), await makeEmployee(company)];
    const pay = (payDate: Day, ...staff: EmployeeRecord[]) => {
      const payment = { inPeriod: { nicEarnings: 1300 } as never };
      const payrolls = staff.map((one) => ({ employee: one, workingHours: 100, payment }));
      return makePayRun(company, { payDate, payrolls });
    };
    await pay("2026-06-30", employee, colleague);
    await pay("2026-07-31", employee, colleague);
    await pay("2026-08-28", employee, colleague);
    await pay("2026-09-30", colleague);
    const { body } = await put(employee, "statutory-maternity-pay", {
      statutoryMaternityPay: BABY,
    });
    expect(body).toMatchObject({
      data: { statutoryMaternityPay: { awe: { pounds: 150, relevantEnd: "2026-09-30" } } },
    });
  });

  test("is not stored where the rules refuse it", async () => {
    const employee = await paidMonthly(400);
    const smp = (changes: object) =>
      put(employee, "statutory-maternity-pay", { statutoryMaternityPay: { ...BABY, ...changes } });
    const cases: [object, number, object][] = [
      [{ relevantDate: null }, 422, { code: "STATUTORY_RELEVANT_DATE_REQUIRED" }],
      [{}, 422, { code: "STATUTORY_BELOW_LEL", awe: { pounds: 92.31, lelWeeklyPence: 12_900 } }],
      [{ relevantDate: "soon" }, 400, { code: "STATUTORY_INPUT_INVALID" }],
      [{ basis: "birth" }, 400, { code: "STATUTORY_INPUT_INVALID" }],
      [{ startDate: "soon" }, 400, { code: "VALIDATION_FAILED" }],
      [{ totalWeeks: "many" }, 400, { code: "VALIDATION_FAILED" }],
    ];
    for (const [changes, status, body] of cases) {
      expect(await smp(changes)).toMatchObject({ status, body });
    }
    const unpaid = await makeEmployee(company);
    const answer = await put(unpaid, "statutory-maternity-pay", { statutoryMaternityPay: BABY });
    expect(answer).toMatchObject({ status: 422, body: { code: "STATUTORY_AWE_NEEDED" } });
    expect(await stored(employee)).not.toHaveProperty("statutoryMaternityPay");
  });

  test("keeps the start from which it was paid, also after it was ended", async () => {
    const employee = await paidMonthly(2_600);
    const spp = (changes: object) =>
      put(employee, "statutory-paternity-pay", {
        statutoryPaternityPay: { ...BABY, startDate: "2026-10-05", totalWeeks: 2, ...changes },
      });
    expect((await spp({})).status).toBe(200);
    const childKey = (await stored(employee)).statutoryPaternityPay?.awe?.appropriateDate ?? null;
    const span = {
      leaveStart: "2026-10-05",
      from: "2026-10-05",
      to: "2026-10-11",
      pence: 1,
      childKey,
    };
    const payrolls = [{ employee, payment: { statutoryPaid: { spp: span } } }];
    await makePayRun(company, { payDate: "2026-10-30", payrolls });
    expect((await spp({ startDate: "2026-10-19" })).status).toBe(409);
    expect((await end(employee, "SPP")).status).toBe(200);
    expect(await spp({ startDate: "2026-10-19" })).toMatchObject({
      status: 409,
      body: { code: "STATUTORY_START_LOCKED" },
    });
    expect((await spp({})).status).toBe(200);
    const other = { startDate: "2026-10-19", relevantDate: "2027-02-15" };
    expect((await spp(other)).status).toBe(200);
  });

  test("for Northern Ireland's bereavement pay has what the FPS needs", async () => {
    const employee = await paidMonthly(2_600);
    const spbp = (changes: object) =>
      put(employee, "statutory-parental-bereavement-pay", {
        statutoryParentalBereavementPay: {
          ...BABY,
          relevantDate: "2026-10-01",
          startDate: "2026-10-12",
          northernIreland: true,
          ...changes,
        },
      });
    expect((await spbp({ miscarriage: false })).body.code).toBe("SPBP_NI_DETAILS_REQUIRED");
    const { body } = await spbp({ miscarriage: false, workplacePostcodeNI: "SW1A 1AA" });
    expect(body.code).toBe("WORKPLACE_POSTCODE_NI_INVALID");
    expect((await spbp({ miscarriage: false, workplacePostcodeNI: "bt1 5gs" })).status).toBe(200);
    await end(employee, "SPBP");
    expect((await stored(employee)).statutoryParentalBereavementPay).toMatchObject({
      status: false,
      relevantDate: null,
      northernIreland: true,
      miscarriage: false,
      workplacePostcodeNI: "BT1 5GS",
    });
  });

  test.each(ROUTES)(
    "%s is closed to an off-payroll worker, except to end it",
    async (path, field) => {
      const worker = await makeEmployee(company, { offPayrollWorker: true });
      expect(await put(worker, path, { [field]: { ...BABY, manualAwe: 500 } })).toMatchObject({
        status: 400,
        body: { code: "OFF_PAYROLL_STATUTORY_NOT_ALLOWED", detail: field },
      });
      expect(await stored(worker)).not.toHaveProperty(field);
      expect((await put(worker, path, { [field]: { status: false } })).status).toBe(200);
    },
  );

  test("can't be changed without access or with a malformed id", async () => {
    const employee = await makeEmployee(company);
    const stranger = await signedIn("agent");
    expect(await put(employee, "statutory-maternity-pay", {}, stranger)).toMatchObject({
      status: 403,
      body: { message: "Bu çalışanın statutory maternity pay detaylarını güncelleme yetkiniz yok" },
    });
    expect((await put({ id: "ada" }, "statutory-maternity-pay", {})).body.code).toBe("INVALID_ID");
    const partner = await put({ id: "ada" }, "partner-details", {});
    expect(partner.body).toMatchObject({ code: "EMPLOYEE_FIELD_INVALID", field: "_id" });
    expect((await end({ id: "ada" }, "SMP")).status).toBe(404);
    expect((await end(employee, "SMP", stranger)).status).toBe(403);
    expect((await end(employee, "smp")).status).toBe(400);
  });
});

describe("the partner in shared parental leave", () => {
  const PARTNER = { surname: " Low ", initials: "J", nino: "ab 12 34 56 c", title: "mr" };
  const SHPP = { ...BABY, manualAwe: 500 };

  test("is reported to HMRC again when the partner or the leave changes", async () => {
    const employee = await makeEmployee(company);
    const save = (partnerDetails: object, sharedParentalPay: object = SHPP) =>
      put(employee, "partner-details", { partnerDetails, sharedParentalPay });
    const { body } = await save(PARTNER);
    expect(body.data).toMatchObject({
      partnerDetails: { surname: "Low", initials: "J", nino: "AB123456C", title: "Mr" },
      sharedParentalPay: { status: true, awe: { method: "manual", pounds: 500 } },
    });
    const logged = await Logs.findOne({ "entity.id": employee._id }).lean();
    expect(logged?.meta).toMatchObject({ partnerDetails: { surname: "Low" } });
    expect(JSON.stringify(logged)).not.toContain("AB123456C");
    const sentAfter = async (partner: object, leave?: object): Promise<unknown> => {
      await Employees.updateOne({ _id: employee._id }, { partnerDetailsSent: true });
      expect((await save(partner, leave)).status).toBe(200);
      return (await stored(employee)).partnerDetailsSent;
    };
    expect(await sentAfter({ title: "" })).toBe(true);
    expect(await sentAfter({ surname: "Lowe" })).toBe(false);
    expect(await sentAfter({}, { startDate: "2027-02-01" })).toBe(false);
    expect((await stored(employee)).partnerDetails).toMatchObject({ surname: "Lowe", title: "" });
  });

  test("has to have a name before the pay is switched on", async () => {
    const employee = await makeEmployee(company);
    const answer = await put(employee, "partner-details", { sharedParentalPay: SHPP });
    expect(answer).toMatchObject({
      status: 400,
      body: { code: "PARTNER_DETAILS_INVALID", field: "partnerDetails.surname" },
    });
    expect(await stored(employee)).not.toHaveProperty("sharedParentalPay");
  });
});

describe("the sick record", () => {
  const sick = (employee: EmployeeRecord, statutorySickPay: object, query = "") =>
    put(employee, `statutory-sick-pay${query}`, { statutorySickPay });

  test("has the earnings of each absence; a preview stores nothing", async () => {
    const employee = await paidMonthly(2_600);
    const absences = [
      { start: "2026-10-26", end: null, manualAwe: 312.5 },
      { start: "2026-10-05", end: "2026-10-09" },
    ];
    const preview = await sick(employee, { absences }, "?preview=1");
    expect(preview.body).toMatchObject({
      preview: true,
      data: { statutorySickPay: { absences: [{}, {}] } },
    });
    expect(await stored(employee)).not.toHaveProperty("statutorySickPay");

    const { body } = await sick(employee, { absences, qualifyingDays: [5, 1, 1] });
    expect(body.data.statutorySickPay).toMatchObject({
      status: true,
      fpsStatus: true,
      indicator: "yes",
      qualifyingDays: [1, 5],
      startDate: "2026-10-05T00:00:00.000Z",
      endDate: null,
      absences: [
        { start: "2026-10-05", awe: { pounds: 600, method: "monthly" } },
        { start: "2026-10-26", awe: { num: 31_250, den: 1, method: "manual" } },
      ],
    });
  });

  test("keeps its history unless an empty list clears it", async () => {
    const employee = await makeEmployee(company);
    const absences = [{ start: "2026-10-05", end: "2026-10-09", manualAwe: 300, note: "flu" }];
    await sick(employee, { absences });
    expect((await sick(employee, { qualifyingDays: [2] })).status).toBe(200);
    const record = async () => (await stored(employee)).statutorySickPay;
    const logged = await Logs.find({ "entity.id": employee._id }).sort({ _id: 1 }).lean();
    expect(logged.map(({ action }) => action)).toEqual([
      "employee.statutory-sick-pay.updated",
      "employee.working-days.updated",
    ]);
    const kept = [{ start: "2026-10-05", note: "flu", awe: { pounds: 300, method: "manual" } }];
    expect(await record()).toMatchObject({ qualifyingDays: [2], absences: kept });
    expect((await sick(employee, { absences: "none" })).status).toBe(400);
    expect(await record()).toMatchObject({ absences: kept });
    await sick(employee, { absences: [] });
    expect(await record()).toMatchObject({ absences: [], indicator: "no", startDate: null });
  });

  test("keeps what a colleague has changed since the absences were loaded", async () => {
    const employee = await makeEmployee(company, { fixedSalary: 30_000 });
    const absence = (start: string) => ({ start, end: start, payMode: "deduct" });
    const save = (statutorySickPay: object, loaded?: EmployeeRecord) =>
      put(employee, "statutory-sick-pay", {
        statutorySickPay,
        loadedDigest: digestOf(enteredAbsences(loaded?.toObject().statutorySickPay)),
      });
    const reload = () => Employees.findById(employee._id).orFail();
    await save({ absences: [absence("2026-09-01")] });
    const loaded = await reload();
    // Works out the earnings again, which nobody has entered.
    await save({ qualifyingDays: [1, 2, 3] }, loaded);
    expect((await save({ absences: [absence("2026-09-02")] }, loaded)).status).toBe(200);
    expect(await save({ absences: [absence("2026-09-03")] }, loaded)).toMatchObject({
      status: 409,
      body: { code: "CHANGED_MEANWHILE" },
    });
    expect((await save({ qualifyingDays: [4] }, loaded)).status).toBe(200);
    expect((await stored(employee)).statutorySickPay).toMatchObject({
      qualifyingDays: [4],
      absences: [{ start: "2026-09-02" }],
    });
  });

  test("is refused with the absence at fault", async () => {
    const employee = await makeEmployee(company);
    const first = { start: "2026-10-05", end: "2026-10-09", manualAwe: 300 };
    const cases: [object[], number, object][] = [
      [
        [{ start: "2026-10-05", end: "2026-10-09" }],
        422,
        { code: "SSP_AWE_NEEDED", index: 0, start: "2026-10-05" },
      ],
      [
        [first, { ...first, start: "2026-10-09" }],
        400,
        { code: "SSP_OVERLAP", index: 1, start: null },
      ],
      [[{ ...first, end: "2026-10-01" }], 400, { code: "SSP_BAD_DATES", index: 0 }],
    ];
    for (const [absences, status, body] of cases) {
      expect(await sick(employee, { absences })).toMatchObject({ status, body });
    }
    await Employees.updateOne({ _id: employee._id }, { offPayrollWorker: true });
    expect((await sick(employee, { absences: [first] })).body.detail).toBe("statutorySickPay");
    expect((await sick(employee, { absences: [] })).status).toBe(200);
  });

  test("forgets the absences when sick pay is ended, and keeps the working days", async () => {
    const absences = [{ start: "2026-10-05", end: null }];
    const employee = await makeEmployee(company, {
      statutorySickPay: { qualifyingDays: [1, 2], absences },
    });
    expect((await end(employee, "SSP")).body).toMatchObject({
      message: "SSP progress başarıyla sıfırlandı",
      data: { type: "SSP", employee: { _id: employee.id, firstName: "Joan" } },
    });
    const { statutorySickPay } = await stored(employee);
    expect(statutorySickPay).toMatchObject({ qualifyingDays: [1, 2], absences: [], status: false });
    expect(await Logs.findOne({ "entity.id": employee._id }).lean()).toMatchObject({
      action: "employee.ssp.kill-progress",
    });
  });
});

test("two concurrent writes are validated one after the other", async () => {
  const employee = await makeEmployee(company);
  const leave: Partial<StatutoryLeaveRecord> = {
    status: true,
    relevantDate: "2027-01-25",
    manualAwe: 500,
  };
  const [on, flag] = await Promise.all([
    put(employee, "statutory-maternity-pay", { statutoryMaternityPay: leave }),
    api.call("PUT", `/employees/${employee.id}`, {
      token: office.token,
      body: { offPayrollWorker: true },
    }),
  ]);
  const codes = [on.body.code, flag.body.code].filter(Boolean);
  expect(["OFF_PAYROLL_STATUTORY_NOT_ALLOWED", "OFF_PAYROLL_STATUTORY_OPEN"]).toEqual(
    expect.arrayContaining(codes),
  );
  expect(codes).toHaveLength(1);
});
