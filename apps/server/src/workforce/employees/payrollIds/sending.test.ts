import type { Employee } from "@quorvex/contracts/employee";
import type { FpsJson } from "@quorvex/contracts/fps";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { companyPayeRef } from "@quorvex/rules/employment/payrollIdAtHmrc";
import { fpsPayIdFields } from "@quorvex/rules/rti/payId";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeCompany } from "../../../../test/people.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { onAccepted } from "./acceptance.ts";
import { setPayrollId } from "./claims.ts";
import { liveInFlight, NOTHING_SENT, releaseInFlight } from "./inFlight.ts";
import { type PayIdToSend, recordSending } from "./sending.ts";

let database: TestDatabase;
let company: CompanyRecord;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
beforeEach(async () => {
  const agentId = new Types.ObjectId();
  company = await makeCompany({ agentId, payeReference1: "123", payeReference2: "A246" });
});
afterAll(() => database.stop());

const read = ({ _id }: EmployeeRecord) => Employees.findById(_id).lean().orFail();

interface Paid {
  employee: EmployeeRecord;
  payment?: Partial<PayrollPayment>;
}

/** A run that has been claimed for sending, and what its FPS carries by what the employees' records say now. */
async function runFor(
  paid: readonly (EmployeeRecord | Paid)[],
  fields: Partial<PayrollBatch> = {},
) {
  const rows = paid.map((one) => ("employee" in one ? one : { employee: one }));
  const { run, payrolls } = await makePayRun(company, {
    payDate: "2026-10-30",
    submissionStatus: "submitting",
    payrolls: rows,
    ...fields,
  });
  const payIds = await Promise.all(
    payrolls.map(async ({ _id, payment }, index): Promise<PayIdToSend> => {
      const employee = await read(rows[index]!.employee);
      const fps = fpsPayIdFields(employee, { payment }, companyPayeRef(company));
      const hmrcSeen = employee.payrollIdHmrc?.id || null;
      return { ...fps, payrollId: _id, employeeId: employee._id, hmrcSeen };
    }),
  );
  return { run, payrolls, payIds, send: () => recordSending(run, payIds) };
}

type Sent = Awaited<ReturnType<typeof runFor>>;

/** HMRC has answered a run. */
async function accept({ run }: Sent, submittedAt = "2026-10-30T10:00:00Z"): Promise<void> {
  const hmrc = { submittedAt: new Date(submittedAt) };
  await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "accepted", hmrc });
  await onAccepted(run, company._id);
}

const known = (id: string, more: Partial<Employee["payrollIdHmrc"]> = {}) =>
  ({ id, source: "fps", payeRef: "123/A246", at: new Date(0), ...more }) as const;

describe("sending", () => {
  test("is recorded once per employee, and on each payroll", async () => {
    const ada = await makeEmployee(company, { payrollId: "A1" });
    const none = await makeEmployee(company, { payrollId: "unknown" });
    const correction = { ytdCorrection: { reason: "arrears" }, payIdForYear: "A0" };
    const sent = await runFor([ada, ada, none, { employee: none, payment: correction }]);
    expect(await sent.send()).toEqual({ ok: true, mismatched: [], waiting: [] });
    expect(await sent.send()).toMatchObject({ ok: true });
    expect((await read(ada)).payrollIdInFlight).toMatchObject([{ batch: sent.run._id, id: "A1" }]);
    expect((await read(none)).payrollIdInFlight ?? []).toEqual([]);
    const payrolls = await Payrolls.find({ company: company._id }).sort({ _id: 1 }).lean();
    const carried = payrolls.map(({ payment }) => payment.payIdSent);
    expect(carried).toEqual(["A1", "A1", undefined, "A0"]);
  });

  test("stops when an ID or what HMRC holds has changed since the FPS was built", async () => {
    const ada = await makeEmployee(company, { payrollId: "A1" });
    const ben = await makeEmployee(company, { payrollId: "B1" });
    const eve = await makeEmployee(company, { payrollId: "E1" });
    const sent = await runFor([ada, ben, eve]);
    await Employees.updateOne({ _id: ben._id }, { payrollId: "B2" });
    await Employees.updateOne({ _id: eve._id }, { payrollIdHmrc: known("E0") });
    expect(await sent.send()).toEqual({ ok: false, mismatched: [ben.id, eve.id], waiting: [] });
    expect((await read(ada)).payrollIdInFlight).toEqual([]);
  });

  test("proceeds alongside another run with the same ID, but an ID change waits", async () => {
    const ada = await makeEmployee(company, { payrollId: "A1", lastName: "Byron" });
    expect(await (await runFor([ada])).send()).toMatchObject({ ok: true });
    expect(await (await runFor([ada])).send()).toMatchObject({ ok: true });
    await Employees.updateOne({ _id: ada._id }, { payrollIdHmrc: known("A0") });
    const change = await runFor([ada]);
    expect(change.payIds).toMatchObject([{ oldPayId: "A0", indicator: true }]);
    expect(await change.send()).toEqual({
      ok: false,
      mismatched: [],
      waiting: [{ employeeId: ada.id, name: "Joan Byron", maybeSent: [] }],
    });
  });
});

test("of a concurrent send and ID change, only one succeeds", async () => {
  const people = await Promise.all(
    [1, 2, 3, 4, 5, 6].map((n) => makeEmployee(company, { payrollId: `A${n}` })),
  );
  const outcomes = await Promise.all(
    people.map(async (employee) => {
      const { send } = await runFor([employee]);
      const { payrollId: expectedOld, _id: employeeId } = employee;
      const change = { companyId: company._id, employeeId, newId: `B-${expectedOld}`, expectedOld };
      const made = await Promise.all([
        send(),
        setPayrollId({ ...change, extraFilter: NOTHING_SENT }),
      ]);
      return made.filter(({ ok }) => ok).length;
    }),
  );
  expect(outcomes).toEqual(people.map(() => 1));
});

describe("the end of a submission", () => {
  test("accepted, records the ID that HMRC holds, idempotently", async () => {
    const ada = await makeEmployee(company, {
      payrollId: "A1",
      payrollIdHmrc: known("", { source: "previous-software", unknownOld: true }),
    });
    const sent = await runFor([ada]);
    await sent.send();
    await accept(sent);
    await accept(sent);
    const { payrollIdHmrc, payrollIdInFlight } = await read(ada);
    expect(payrollIdInFlight).toEqual([]);
    const { at: _at, ...held } = payrollIdHmrc ?? {};
    expect(held).toEqual({
      id: "A1",
      source: "fps",
      payeRef: "123/A246",
      taxYearStart: 2026,
      submittedAt: new Date("2026-10-30T10:00:00Z"),
      batch: sent.run._id,
    });
  });

  test("accepted late, an older FPS or a closed year's changes nothing", async () => {
    const ada = await makeEmployee(company, { payrollId: "A1" });
    const older = await runFor([ada], { payDate: "2026-03-27" });
    await older.send();
    const correction = { ytdCorrection: { reason: "arrears" }, payIdForYear: "A0" };
    const corrected = await runFor([{ employee: ada, payment: correction }]);
    await corrected.send();
    const newer = await runFor([ada]);
    await newer.send();
    await Promise.all([
      accept(newer),
      accept(older, "2026-11-02T10:00:00Z"),
      accept(corrected, "2026-11-03T10:00:00Z"),
    ]);
    expect((await read(ada)).payrollIdHmrc).toMatchObject({ id: "A1", taxYearStart: 2026 });
  });

  test("of a legacy run, reads the ID from the stored FPS", async () => {
    const ada = await makeEmployee(company, { payrollId: "A2", nicNumber: "AB 12 34 56 C" });
    const entry = { nino: "ab123456c", payId: "A1", payIdChgd: { oldPayrollId: "A0" } };
    const fpsJSON = { employeeData: [entry, { nino: "CE123456A", payId: "X" }] } as FpsJson;
    const sent = await runFor([ada], { fpsJSON });
    await accept(sent);
    expect((await read(ada)).payrollIdHmrc?.id).toBe("A1");
    const payroll = await Payrolls.findById(sent.payrolls[0]?._id).lean();
    expect(payroll?.payment).toMatchObject({ payIdSent: "A1", payIdOldSent: "A0" });
  });

  test("abandoned while HMRC may have it, blocks a change until a later FPS is accepted", async () => {
    const ada = await makeEmployee(company, { payrollId: "A1" });
    const lost = await runFor([ada]);
    await lost.send();
    const entries = (await read(ada)).payrollIdInFlight;
    await releaseInFlight(lost.run, { maybeSent: true });
    await releaseInFlight(lost.run, { maybeSent: true });
    expect(await read(ada)).toMatchObject({ payrollIdInFlight: [], payrollIdMaybeSent: entries });

    await Employees.updateOne({ _id: ada._id }, { payrollIdHmrc: known("A0") });
    expect(await (await runFor([ada])).send()).toMatchObject({ waiting: [{ maybeSent: ["A1"] }] });
    // A run is never blocked by its own entry.
    expect(await lost.send()).toMatchObject({ ok: false });
    await Employees.updateOne({ _id: ada._id }, { payrollIdHmrc: null });
    expect(await lost.send()).toMatchObject({ ok: true });
    await accept(lost, "2099-01-01T00:00:00Z");
    expect(await read(ada)).toMatchObject({ payrollIdInFlight: [], payrollIdMaybeSent: [] });
  });

  test("is settled later if it was never recorded", async () => {
    const ada = await makeEmployee(company, { payrollId: "A1" });
    const runs = await Promise.all([1, 2, 3, 4, 5].map(() => runFor([ada])));
    for (const run of runs) await run.send();
    const [pending, accepted, uncertain, rejected, gone] = runs.map(({ run }) => run._id);
    await PayrollBatches.updateOne({ _id: pending }, { submissionStatus: "pending" });
    await PayrollBatches.updateOne({ _id: accepted }, { submissionStatus: "accepted" });
    await PayrollBatches.updateOne(
      { _id: uncertain },
      { submissionStatus: "draft", "hmrc.abandonedUncertain": true },
    );
    await PayrollBatches.updateOne({ _id: rejected }, { submissionStatus: "rejected" });
    await PayrollBatches.deleteOne({ _id: gone });

    const open = await liveInFlight(await read(ada), company._id);
    expect(open).toMatchObject([{ batch: pending, status: "pending", id: "A1" }]);
    expect(await read(ada)).toMatchObject({
      payrollIdInFlight: [{ batch: pending }],
      payrollIdMaybeSent: [{ batch: uncertain }],
      payrollIdHmrc: { id: "A1", batch: accepted },
    });
  });
});
