/** What the screens advise after a rejection or a late correction works to its end, and pays nobody twice. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { getRecentPayrolls } from "../../workforce/payrollHistory/recentPayrolls.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { payRunWizard, type Wizard, type WizardEntry } from "../../../test/payRunWizard.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../test/reportableRuns.ts";

const OCTOBER = "2026-10-30";
const NOVEMBER = "2026-11-27";
const MARCH = "2027-03-31";

let api: TestApi;
let office: SignedInOwner;
let wizard: Wizard;
let joan: EmployeeRecord;
let tom: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi({ QUORVEX_TODAY: OCTOBER });
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  await office.company.set(EMPLOYER_REFERENCES).save();
  wizard = payRunWizard(api, office);
  joan = await employ("Joan");
  tom = await employ("Tom");
});

const employ = (firstName: string, fields: object = {}) =>
  reportableEmployee(office.company, { firstName, lastName: "Low", hoursBand: "D", ...fields });

async function pay(
  payDay: Day,
  people: readonly EmployeeRecord[],
  entry: WizardEntry = {},
  run: object = {},
): Promise<string> {
  const entries = Object.fromEntries(people.map(({ id }) => [id, entry]));
  const { status, body } = await wizard.pay(payDay, entries, run);
  expect([payDay, status, body.message]).toEqual([payDay, 200, undefined]);
  return String(body.data.batch._id);
}

const call = (method: string, path: string, body?: object) =>
  api.call(method, `/payroll/company/${office.company.id}/batch/${path}`, {
    token: office.token,
    ...(body && { body }),
  });
const answered = (run: string, submissionStatus: "accepted" | "rejected" | "pending") =>
  PayrollBatches.updateOne({ _id: run }, { submissionStatus });
/** The run's status after "Check again", and why it can't be sent. */
async function checked(run: string) {
  const { status, body } = await call("POST", `${run}/revalidate`);
  const { submissionStatus, fpsValidation } = body.data ?? {};
  return status === 200 ? [submissionStatus, fpsValidation.detail ?? ""] : [status, body.code];
}
const netOf = async (run: string) =>
  (await Payrolls.findOne({ batchId: run }).orFail().lean()).netSalary;

describe("a run that HMRC's later one contains is sent as it was worked out", () => {
  test.each([
    ["a corrected start", { dateStarted: new Date("2026-10-05") }],
    [
      "new P45 figures",
      {
        starterType: { source: "p45", letter: "A" },
        previousEmployment: {
          payToDate: 900,
          taxToDate: 20,
          usePreviousPay: true,
          taxYearStart: 2026,
        },
      },
    ],
  ])("after %s", async (_case, correction) => {
    const starterType = { source: "checklist", declaration: "A", letter: "A" } as const;
    const ben = await employ("Ben", { starterType, dateStarted: new Date("2026-10-01") });
    const october = await pay(OCTOBER, [joan, ben]);
    await answered(await pay(NOVEMBER, [joan]), "accepted");
    await Employees.updateOne({ _id: ben._id }, { $set: correction });
    expect(await checked(october)).toEqual(["ready", ""]);
    const { fpsJSON } = await PayrollBatches.findById(october).orFail().lean();
    const day = "dateStarted" in correction ? "2026-10-05" : "2026-10-01";
    expect(fpsJSON?.employeeData.map(({ starter }) => starter?.startDate)).toEqual([
      undefined,
      day,
    ]);
  });
});

describe("a rejected payment that another run has replaced stops nothing", () => {
  test("neither the others in its run nor the year's final submission", async () => {
    const rejected = await pay(MARCH, [joan, tom], { additionalFields: { bonus: 350 } });
    await answered(rejected, "rejected");
    await answered(await pay("2027-03-30", [joan]), "accepted");
    const later = await pay("2027-04-02", [joan], { supplementary: true, salary: 50 });
    const final = async () => {
      const body = { finalSubmission: "year" };
      return (await call("PUT", `${later}/final-submission`, body)).body.code;
    };
    expect(await final()).toBe("FPS_FINAL_UNSENT");
    expect((await call("POST", `${rejected}/make-again`)).status).toBe(200);
    const kept = `/payroll/company/${office.company.id}/kept-runs/${rejected}`;
    const { payments } = (await api.call("GET", kept, { token: office.token })).body.data;
    // Joan has been paid by the other run.
    expect(payments).toMatchObject([{ employeeId: tom.id, additions: { bonus: 350 } }]);

    await answered(await pay(MARCH, [tom], {}, { madeAgainFrom: rejected }), "rejected");
    await answered(await pay("2027-03-30", [tom]), "accepted");
    expect(await final()).toBeUndefined();
  });

  test("nor the final submission of the run that pays its people again", async () => {
    await answered(await pay(MARCH, [joan, tom]), "rejected");
    const isFinal = { finalSubmission: "year" };
    const { body } = await wizard.pay(MARCH, { [joan.id]: {} }, isFinal);
    expect(body.code).toBe("FPS_FINAL_UNSENT");
    const again = await pay(MARCH, [joan, tom], {}, isFinal);
    const { submissionStatus } = await PayrollBatches.findById(again).orFail().lean();
    expect(submissionStatus).toBe("ready");
    expect(await checked(again)).toEqual(["ready", ""]);
  });

  test("neither a new starter's next run nor marking a leaver", async () => {
    const starterType = { source: "checklist", declaration: "A", letter: "A" } as const;
    const ben = await employ("Ben", { starterType, dateStarted: new Date("2026-10-01") });
    await answered(await pay(OCTOBER, [ben]), "rejected");
    const again = await pay("2026-10-29", [ben]);
    expect(await checked(again)).toEqual(["ready", ""]);
    await answered(again, "accepted");
    const body = { dateOfLeaving: "2026-10-30", reasonForLeaving: "RES" };
    const path = `/employees/${ben.id}/mark-leaver`;
    expect((await api.call("PUT", path, { token: office.token, body })).status).toBe(200);
  });
});

test("the wizard is told whose pay run waits to be made again", async () => {
  const october = await pay(OCTOBER, [joan], { additionalFields: { bonus: 350 } });
  await answered(october, "rejected");
  const waiting = async () => {
    const rows = await wizard.rows();
    return [joan, tom].map(({ id }) => rows.get(id)?.keptPaydays);
  };
  expect(await waiting()).toEqual([undefined, undefined]);
  expect((await call("POST", `${october}/make-again`)).status).toBe(200);
  expect(await waiting()).toEqual([[OCTOBER], undefined]);
  await pay(OCTOBER, [joan, tom], {}, { madeAgainFrom: october });
  expect(await waiting()).toEqual([undefined, undefined]);
});

test("a leaving can be cancelled after the rejected run that has it was made again", async () => {
  const put = (path: string, body: object = {}) =>
    api.call("PUT", `/employees/${joan.id}/${path}`, { token: office.token, body });
  await put("mark-leaver", { dateOfLeaving: "2026-10-28", reasonForLeaving: "RES" });
  const final = await pay(OCTOBER, [joan]);
  await answered(final, "rejected");
  expect((await put("cancel-leaver")).body.code).toBe("LEAVER_FINAL_DRAFT");
  await call("POST", `${final}/make-again`);
  expect((await put("cancel-leaver")).status).toBe(200);
  const again = await pay(OCTOBER, [joan], {}, { madeAgainFrom: final });
  expect(await checked(again)).toEqual(["ready", ""]);
});

test("the salary of a period doesn't replace a rejected bonus that was paid by itself", async () => {
  const bonus = { salary: 0, additionalFields: { bonus: 350 } };
  const first = await pay("2026-10-16", [joan], bonus);
  await answered(first, "rejected");
  const rejected = async () => (await wizard.rows()).get(joan.id)?.rejectedPayments;
  expect(await rejected()).toMatchObject([{ paymentDate: "2026-10-16", needsSameDay: true }]);
  const salary = await pay(OCTOBER, [joan]);
  expect(await rejected()).toHaveLength(1);
  await call("DELETE", salary);
  await pay("2026-10-16", [joan], bonus);
  expect(await rejected()).toBeUndefined();
});

describe("a rejected run that was only checked again", () => {
  test("counts: the next pay is right, HMRC takes the run after it, and the year has every month", async () => {
    const grossToDate = async (run: string) => {
      const { fpsJSON } = await PayrollBatches.findById(run).orFail().lean();
      return fpsJSON?.employeeData.map(({ figuresToDate }) => figuresToDate?.taxablePay);
    };
    const september = await pay("2026-09-30", [joan]);
    await answered(september, "accepted");
    const october = await pay(OCTOBER, [joan]);
    await answered(october, "rejected");
    expect(await checked(october)).toEqual(["ready", ""]);
    const november = await pay(NOVEMBER, [joan]);
    expect(await netOf(november)).toBe(await netOf(september));
    expect(await checked(november)).toEqual(["ready", ""]);
    await answered(november, "accepted");
    expect(await checked(october)).toEqual(["ready", ""]);
    await answered(october, "accepted");
    const december = await pay("2026-12-31", [joan]);
    expect(await checked(december)).toEqual(["ready", ""]);
    expect([await grossToDate(september), await grossToDate(december)]).toEqual([
      ["3000.00"],
      ["12000.00"],
    ]);
  });

  test("counts also if a record has changed since, unless its people were paid again", async () => {
    const october = await pay(OCTOBER, [joan, tom]);
    await answered(october, "rejected");
    await Employees.updateOne({ _id: joan._id }, { taxCode: "BR" });
    const status = async () =>
      (await PayrollBatches.findById(october).orFail().lean()).submissionStatus;
    const again = await pay("2026-10-29", [tom]);
    expect([await checked(october), await status()]).toEqual([
      [409, "PAYROLL_EMPLOYEE_CHANGED"],
      "rejected",
    ]);
    await call("DELETE", again);
    expect([await checked(october), await status()]).toEqual([
      [409, "PAYROLL_EMPLOYEE_CHANGED"],
      "draft",
    ]);
    const { batches } = (await call("GET", "")).body.data;
    expect(batches).toMatchObject([{ recordsChanged: true, newTaxCode: true }]);
    const rows = await wizard.rows();
    expect(rows.get(joan.id)).toMatchObject({ recentPayrolls: [{ paymentDate: OCTOBER }] });
    // Its money was paid with the old code.
    await Employees.updateOne({ _id: joan._id }, { taxCode: joan.taxCode });
    expect(await checked(october)).toEqual(["ready", ""]);
  });
});

test("the net pay of the payday is kept, however often a run is made again", async () => {
  const keptNet = async (run: string) => {
    expect((await call("POST", `${run}/make-again`)).status).toBe(200);
    const path = `/payroll/company/${office.company.id}/kept-runs/${run}`;
    return (await api.call("GET", path, { token: office.token })).body.data.payments[0].netSalary;
  };
  const first = await pay(OCTOBER, [joan]);
  const paid = await netOf(first);
  expect(await keptNet(first)).toBe(paid);
  const second = await pay(OCTOBER, [joan], { salary: 2_900 }, { madeAgainFrom: first });
  expect(await netOf(second)).not.toBe(paid);
  expect(await keptNet(second)).toBe(paid);

  // Nobody has the money of a payday that is still to come.
  const november = await pay(NOVEMBER, [tom]);
  await keptNet(november);
  const again = await pay(NOVEMBER, [tom], { salary: 2_900 }, { madeAgainFrom: november });
  const net = await netOf(again);
  expect(await keptNet(again)).toBe(net);
});

test("the next payment is told of the difference, if the run was made again after its payday", async () => {
  const changeAfter = async (payDay: Day, person: EmployeeRecord) => {
    const first = await pay(payDay, [person], { salary: 3_000 });
    await call("POST", `${first}/make-again`);
    await pay(payDay, [person], { salary: 2_900 }, { madeAgainFrom: first });
    const rows = await getRecentPayrolls(office.company._id, [person._id], OCTOBER);
    return rows.get(person.id)?.at(-1)?.netChange;
  };
  expect(await changeAfter("2026-09-30", joan)).toBeLessThan(0);
  expect(await changeAfter(OCTOBER, tom)).toBeUndefined();
});

test("a weekly payment is made again as it was after a change to monthly pay, and the month is paid next", async () => {
  const ann = await employ("Ann", { payrollType: "W1" });
  const entries = await wizard.entries(OCTOBER, { [ann.id]: { salary: 600 } });
  const sent = async (madeAgainFrom?: string) => {
    const { status, body } = await wizard.send(OCTOBER, entries, { madeAgainFrom });
    return status === 200 ? String(body.data.batch._id) : String(body.code);
  };
  const figuresOf = async (run: string) => {
    const { fpsJSON } = await PayrollBatches.findById(run).orFail().lean();
    return fpsJSON?.employeeData;
  };
  const first = await sent();
  const figures = await figuresOf(first);
  expect(figures).toMatchObject([{ payment: { payFreq: "W1" } }]);

  const path = `/employees/${ann.id}/pay-frequency`;
  const { plan } = (await api.call("GET", `${path}/plan?to=M1`, { token: office.token })).body;
  const acknowledged = plan.warnings.map(({ code }: { code: string }) => code);
  const change = { to: "M1", expectedRev: plan.rev, acknowledged };
  expect((await api.call("PUT", path, { token: office.token, body: change })).status).toBe(200);
  const other = await pay(OCTOBER, [tom]);
  for (const run of [first, other]) await call("POST", `${run}/make-again`);

  expect(await sent()).toBe("FIRST_PERIOD_NOT_REACHED");
  // She wasn't in that one.
  expect(await sent(other)).toBe("FIRST_PERIOD_NOT_REACHED");
  const again = await sent(first);
  expect(await figuresOf(again)).toEqual(figures);
  expect(await checked(again)).toEqual(["ready", ""]);
  const november = await pay(NOVEMBER, [ann]);
  expect(await figuresOf(november)).toMatchObject([{ payment: { payFreq: "M1" } }]);
});
