import type { Employee } from "@quorvex/contracts/employee";
import type { SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import mongoose, { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { Companies } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { type Answer, startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { payRunWizard, type Wizard, type WizardEntry } from "../../../test/payRunWizard.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../test/reportableRuns.ts";
import { beforeNext } from "../../../test/races.ts";
import { loadTestSettings } from "../../../test/settings.ts";

const OCTOBER = "2026-10-30";

let api: TestApi;
let office: SignedInOwner;
let wizard: Wizard;
let ann: EmployeeRecord;
let ben: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  loadTestSettings();
  office = await signedIn("agent");
  await office.company.set(EMPLOYER_REFERENCES).save();
  wizard = payRunWizard(api, office);
  [ann, ben] = await Promise.all([hire({ firstName: "Ann" }), hire({ firstName: "Ben" })]);
});

function hire(fields: Partial<Employee> = {}): Promise<EmployeeRecord> {
  return reportableEmployee(office.company, { lastName: "Low", hoursBand: "D", ...fields });
}

const person = ({ _id }: EmployeeRecord) => Employees.findById(_id).orFail().lean();
const payrollOf = ({ _id }: EmployeeRecord) =>
  Payrolls.findOne({ employee: _id }).sort({ createdAt: -1 }).select("+undo").orFail().lean();

/** Pays both employees unless `people` is given. */
function pay(payDay: string, entry: WizardEntry = {}, people = [ann, ben]): Promise<Answer> {
  return wizard.pay(payDay, Object.fromEntries(people.map(({ id }) => [id, entry])));
}

/** Asserts that nothing of the run is stored and its employees can still be paid. */
async function expectNothingStored(): Promise<void> {
  const company = office.company._id;
  expect(await PayrollBatches.countDocuments({ company })).toBe(0);
  expect(await Payrolls.countDocuments({ company })).toBe(0);
  expect(await Employees.countDocuments({ companyId: company, runLock: { $ne: null } })).toBe(0);
}

describe("a pay run", () => {
  test("is stored completely, with the server's figures, and is ready to be sent", async () => {
    const answer = await wizard.pay(
      OCTOBER,
      { [ann.id]: {}, [ben.id]: { salary: 2_000 } },
      {
        notes: "October",
      },
    );
    expect(answer.status).toBe(200);
    const { batch, payrolls } = answer.body.data;
    expect(batch).toMatchObject({
      batchId: expect.stringMatching(/^PR-20261030-[2-9A-Z]{8}$/u),
      company: office.company.id,
      createdBy: office.user.id,
      payDate: OCTOBER,
      taxYear: "26-27",
      month: 10,
      multi: true,
      notes: "October",
      totalEmployees: 2,
      totalGrossAmount: 5_000,
      submissionStatus: "ready",
      finalSubmissionChoice: "none",
      fpsJSON: { employeeData: [{ forename: "Ann" }, { forename: "Ben" }] },
    });
    expect(batch).not.toHaveProperty("unfinished");
    expect(payrolls).toHaveLength(2);
    expect(payrolls[0]).not.toHaveProperty("undo");
    expect(await payrollOf(ann)).toMatchObject({
      batchId: new Types.ObjectId(String(batch._id)),
      multiPayrollId: batch.batchId,
      isMultiPayroll: true,
      grossSalary: 3_000,
      netSalary: 2_453.64,
      payment: { paymentDate: OCTOBER, priorPayrollId: null, period: { number: 7 } },
    });
    expect(await person(ann)).toMatchObject({ payrollRev: 1 });
    expect(await person(ann)).not.toHaveProperty("runLock");
    expect(await Logs.findOne({ action: "payroll.batch.created" })).toMatchObject({
      category: "Payroll",
      meta: {
        batchId: batch._id,
        employeeCount: batch.totalEmployees,
        grossTotal: batch.totalGrossAmount,
        netTotal: batch.totalNetAmount,
      },
    });
  });

  test("tells the company's record which hours a payday pays", async () => {
    const stored = async () => (await Companies.findById(office.company._id).orFail()).hoursWait;
    await wizard.pay("2026-09-30", { [ann.id]: {} }, { hoursWait: { M1: 54 } });
    expect(await stored()).toEqual({ M1: 54 });
    // Of the weekly staff, somebody else's run.
    await wizard.pay(OCTOBER, { [ann.id]: {} }, { hoursWait: { W1: 11 } });
    expect(await stored()).toEqual({ M1: 54, W1: 11 });
    const malformed: [string, unknown][] = [
      ["2026-08-28", "?"],
      ["2026-09-30", { M1: 1e9 }],
      [OCTOBER, { M9: 3 }],
    ];
    for (const [payday, hoursWait] of malformed)
      expect((await wizard.pay(payday, { [ben.id]: {} }, { hoursWait })).status).toBe(200);
    expect(await stored()).toEqual({ M1: 54, W1: 11 });
  });

  test("continues the previous run's year to date", async () => {
    await pay("2026-09-30");
    const before = await payrollOf(ann);
    expect((await pay(OCTOBER)).body.data.batch.submissionStatus).toBe("ready");
    expect(await payrollOf(ann)).toMatchObject({
      payment: { priorPayrollId: String(before._id) },
      figuresToDate: { taxablePay: 6_000 },
    });
  });

  test("that fails HMRC's checks is stored as a draft with the errors", async () => {
    await Employees.updateOne({ _id: ann._id }, { $unset: { dateOfBirth: 1 } });
    const { status, body } = await pay(OCTOBER);
    expect(status).toBe(200);
    expect(body.data.batch).toMatchObject({
      submissionStatus: "draft",
      fpsValidation: { valid: false },
    });
  });

  test("takes as many queries for many people as for two", async () => {
    const more = await Promise.all(Array.from({ length: 20 }, () => hire()));
    const queriesFor = async (people: EmployeeRecord[]) => {
      const entries = await wizard.entries(
        OCTOBER,
        Object.fromEntries(people.map(({ id }) => [id, {}])),
      );
      let count = 0;
      mongoose.set("debug", () => {
        count += 1;
      });
      expect((await wizard.send(OCTOBER, entries)).status).toBe(200);
      mongoose.set("debug", false);
      return count;
    };
    expect(await queriesFor(more)).toBe(await queriesFor([ann, ben]));
  });
});

describe("the whole run is refused", () => {
  const refusedFor = async (change: (rows: SentPayRunEntry[]) => unknown, run: object = {}) => {
    const rows = await wizard.entries(OCTOBER, { [ann.id]: {}, [ben.id]: {} });
    const changed = change(rows) ?? rows;
    const answer = await wizard.send(OCTOBER, changed as SentPayRunEntry[], run);
    await expectNothingStored();
    return answer;
  };

  test("for somebody who isn't in the company, and says who", async () => {
    const gone = await hire({ firstName: "Zoe", lastName: "Ash" });
    await Employees.updateOne({ _id: gone._id }, { status: "inactive", deletedAt: new Date() });
    const own = await makeCompany({ agentId: office.user._id });
    const elsewhere = await makeEmployee(own, { firstName: "Kim" });
    for (const [{ id }, who] of [
      [gone, "Zoe Ash"],
      [elsewhere, elsewhere.id],
    ] as const) {
      const { status, body } = await refusedFor((rows) => [
        ...rows,
        { ...rows[0], employeeId: id },
      ]);
      expect([status, body.code]).toEqual([404, "EMPLOYEE_NOT_FOUND"]);
      expect(body.message).toContain(`/ ${who} is not on this company's payroll`);
    }
  });

  test("for a one-penny difference or an invalid figure", async () => {
    const penny = await refusedFor(([first, second]) => {
      const values = second?.calculatedValues;
      const netSalary = Number(values?.netSalary) + 0.01;
      return [first, { ...second, calculatedValues: { ...values, netSalary } }];
    });
    expect(penny).toMatchObject({
      status: 422,
      body: {
        code: "CALC_MISMATCH",
        field: "netSalary",
        details: { employee: "Ben Low", errors: [{ difference: 0.01 }] },
      },
    });
    const missing = await refusedFor(([first]) => [
      { ...first, deductionDetails: { ...first?.deductionDetails, studentLoan: undefined } },
    ]);
    expect(missing.body).toMatchObject({ field: "studentLoan", reason: "NOT_A_NUMBER" });
  });

  test.each<[string, number, (rows: SentPayRunEntry[]) => unknown, object?]>([
    ["VALIDATION_FAILED", 400, () => []],
    ["VALIDATION_FAILED", 400, () => [{ employeeId: { $ne: null } }]],
    ["VALIDATION_FAILED", 400, () => {}, { notes: "n".repeat(10_001) }],
    ["FPS_FINAL_CHOICE_INVALID", 400, () => {}, { finalSubmission: "foo" }],
    ["FPS_FINAL_TOO_EARLY", 409, () => {}, { finalSubmission: "year" }],
    ["EMPLOYEE_TWICE", 400, ([first]) => [first, first]],
    ["EMPLOYEE_NOT_FOUND", 404, ([first]) => [{ ...first, employeeId: "0".repeat(24) }]],
    ["PAYMENT_DATE_INVALID", 400, ([first]) => [{ ...first, paymentDate: "2026-02-30" }]],
    ["PAYMENT_DATE_OTHER_YEAR", 400, ([one, two]) => [one, { ...two, paymentDate: "2027-04-06" }]],
    [
      "TAX_YEAR_RATES_MISSING",
      422,
      (rows) => rows.map((row) => ({ ...row, paymentDate: "2029-05-01" })),
      { paymentDate: "2029-05-01" },
    ],
    [
      "ADDITIONAL_FIELD_UNKNOWN",
      400,
      ([first]) => [{ ...first, additionalFields: { studentLoan: 1 } }],
    ],
  ])("%s", async (code, status, change, run) => {
    expect(await refusedFor(change, run)).toMatchObject({ status, body: { success: false, code } });
  });

  test("for a tax year whose earlier payrolls the year to date would leave out", async () => {
    await pay("2026-02-27");
    loadTestSettings({ QUORVEX_TODAY: "2027-05-10" });
    expect(await pay("2026-03-27")).toMatchObject({
      status: 400,
      body: { code: "PAYMENT_DATE_TOO_EARLY", message: expect.stringContaining("2026-04-06") },
    });
    expect(await Payrolls.countDocuments({ company: office.company._id })).toBe(2);
  });

  test("for too many employees, and for an incomplete employee record", async () => {
    loadTestSettings({ MAX_MULTI_EMPLOYEES: "1" });
    expect((await refusedFor(() => {})).body).toMatchObject({
      code: "TOO_MANY_EMPLOYEES",
      maxEmployees: 1,
    });
    loadTestSettings();
    await Employees.updateOne({ _id: ben._id }, { hoursBand: "" });
    expect(await refusedFor(() => {})).toMatchObject({
      status: 409,
      body: { code: "HOURS_BAND_REQUIRED", message: expect.stringContaining("Ben Low:") },
    });
  });

  test("while the payroll history can't be read", async () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    const rows = await wizard.entries(OCTOBER, { [ann.id]: {} });
    mongoose.set("debug", (collection: string, method: string) => {
      if (collection === "payrolls" && method === "find") throw new Error("no answer");
    });
    const answer = await wizard.send(OCTOBER, rows);
    mongoose.set("debug", false);
    expect(answer).toMatchObject({ status: 503, body: { code: "PAYROLL_HISTORY_UNAVAILABLE" } });
    await expectNothingStored();
  });

  test("for another agent's company, an outdated desktop and a company being transferred", async () => {
    const stranger = payRunWizard(api, {
      ...(await signedIn("employer")),
      company: office.company,
    });
    expect(await stranger.send(OCTOBER, [{}])).toMatchObject({ status: 403 });
    loadTestSettings({ MIN_CLIENT_REV: "10000" });
    expect((await wizard.send(OCTOBER, [{}])).status).toBe(426);
    loadTestSettings();
    await Companies.updateOne(
      { _id: office.company._id },
      { transferState: { status: "completing" } },
    );
    expect((await wizard.send(OCTOBER, [{}])).status).toBe(423);
  });
});

describe("nobody is paid twice", () => {
  test("for one pay period", async () => {
    const { batch } = (await pay(OCTOBER, {}, [ann])).body.data;
    expect(await pay(OCTOBER)).toMatchObject({
      status: 409,
      body: {
        code: "PAY_PERIOD_TAKEN",
        data: {
          employees: [
            {
              employeeName: "Ann Low",
              batchObjectId: batch._id,
              batchId: batch.batchId,
              submissionStatus: "ready",
              period: "2026-10-06..2026-11-05",
            },
          ],
        },
      },
    });
    const bonus = { salary: 0, supplementary: true, additionalFields: { bonus: 100 } };
    expect((await pay(OCTOBER, bonus, [ann])).status).toBe(200);
    // The client retries because the response was lost.
    const again = await pay(OCTOBER, bonus, [ann]);
    expect(again).toMatchObject({ status: 409, body: { code: "PAYMENT_REPEATED" } });
    const other = { ...bonus, additionalFields: { bonus: 101 } };
    expect((await pay(OCTOBER, other, [ann])).status).toBe(200);
    // Payroll giving lowers the taxable pay only: first the tax differs from the first bonus, then the NICs.
    const adjustments = { nonTaxOrNIC: [], fromNetPay: [], payrollGiving: 10 };
    expect((await pay(OCTOBER, { ...bonus, adjustments }, [ann])).status).toBe(200);
    const same = { ...bonus, additionalFields: { bonus: 110 }, adjustments };
    expect((await pay(OCTOBER, same, [ann])).status).toBe(200);
  });

  test("and the refusal names all employees, across history chunks", async () => {
    const company = office.company._id;
    const weekly = { ...(await person(ann)), payrollType: "W1" as const };
    const people = Array.from({ length: 240 }, () => ({ ...weekly, _id: new Types.ObjectId() }));
    await Employees.collection.insertMany(people);
    const paid = [people[0], people.at(-1)].map((employee) => ({ employee: employee ?? ann }));
    await makePayRun({ _id: company }, { payDate: OCTOBER, payrolls: paid });
    const rows = people.map(({ _id }) => ({ employeeId: String(_id) }));
    const { body } = await wizard.send(OCTOBER, rows);
    expect(body).toMatchObject({ code: "PAY_PERIOD_TAKEN", data: { employees: [{}, {}] } });
  });

  test("by two identical concurrent requests", async () => {
    const entries = await wizard.entries(OCTOBER, { [ann.id]: {}, [ben.id]: {} });
    const answers = await Promise.all([
      wizard.send(OCTOBER, entries),
      wizard.send(OCTOBER, entries.toReversed()),
    ]);
    expect(answers.map(({ status }) => status).toSorted((a, b) => a - b)).toEqual([200, 409]);
    expect(await Payrolls.countDocuments({ company: office.company._id })).toBe(2);
  });

  test("by a run that took so long that another one took over its lock", async () => {
    const takeOver = () =>
      Employees.updateOne({ _id: ann._id }, { "runLock.token": "another run" }).exec();
    // The first write locks the employee, the next one renews the lock before the run is stored.
    beforeNext(Employees, "updateMany", async () => beforeNext(Employees, "updateMany", takeOver));
    expect(await pay(OCTOBER, {}, [ann])).toMatchObject({
      status: 409,
      body: { code: "RUN_IN_PROGRESS" },
    });
    expect((await person(ann)).runLock?.token).toBe("another run");
    await Employees.updateOne({ _id: ann._id }, { $unset: { runLock: 1 } });
    await expectNothingStored();
  });
});
