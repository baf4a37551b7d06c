/** People who come from other payroll software keep the ID that was used there, also if somebody here once had it by mistake. */
import { fpsPayIdFields } from "@quorvex/rules/rti/payId";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makePayRun } from "../../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { PayrollIdLedger } from "../../../records/workforce/payrollIdLedger.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  await office.company.set({ payeReference1: "123", payeReference2: "A246" }).save();
});

const ADA = {
  firstName: "Ada",
  lastName: "Low",
  gender: "female",
  dateOfBirth: "1990-04-12",
  fullAddress: "1 High Street",
  city: "London",
  payrollType: "monthly",
  salaryType: "fixed",
  fixedSalary: "26000",
  dateStarted: "2024-10-01",
  nicCategory: "A",
  taxCode: "1257L",
  starter: { source: "existing" },
};
const STARTER = { starter: { source: "checklist", declaration: "A" }, dateStarted: "2026-10-01" };

const ask = (method: string, path: string, body: object = {}) =>
  api.call(method, path, { token: office.token, ...(method !== "GET" && { body }) });
const create = (payrollId: string, more: object = {}) =>
  ask("POST", "/employees", { companyId: office.company.id, ...ADA, payrollId, ...more });
const correct = (id: string, newId: string, mode = "correctPrevious") =>
  ask("PUT", `/employees/${id}/payroll-id`, { newId, mode, reason: "wrong row" });
async function moved(payrollId: string, more: object = {}): Promise<string> {
  const { status, body } = await create(payrollId, more);
  expect([status, body.code]).toEqual([201, undefined]);
  return body.data._id as string;
}
const read = (_id: string) => Employees.findById(_id).lean().orFail();
const isFree = async (id: string, isMoving: boolean) => {
  const path = `/companies/${office.company.id}/payroll-id-check?id=${id}&isMoving=${isMoving}`;
  return (await ask("GET", path)).body.data.ok as boolean;
};

describe("an ID that stood in the wrong record", () => {
  test("goes to the next person who moves here, but not to a starter", async () => {
    const first = await moved("8");
    expect((await create("8")).body.code).toBe("PAYROLL_ID_TAKEN");
    expect((await correct(first, "7")).status).toBe(200);
    expect([await isFree("8", true), await isFree("8", false)]).toEqual([true, false]);
    expect((await create("8", STARTER)).body.code).toBe("PAYROLL_ID_TAKEN");
    await moved("08");
    expect((await create("8")).body.code).toBe("PAYROLL_ID_TAKEN");
    expect((await correct(first, "8")).body.code).toBe("PAYROLL_ID_TAKEN");
  });

  test("stays with somebody who was paid here, whom HMRC knows by it, or whose FPS may have it", async () => {
    const paid = await moved("1");
    await correct(paid, "11");
    await makePayRun(office.company, {
      payDate: "2026-10-30",
      payrolls: [{ employee: await Employees.findById(paid).orFail() }],
    });
    const changed = await moved("2");
    await correct(changed, "12", "change");
    const uncertain = await moved("3");
    await correct(uncertain, "13");
    const sent = { batch: office.company._id, id: "3", at: new Date() };
    await Employees.updateOne({ _id: uncertain }, { payrollIdMaybeSent: [sent] });
    for (const id of ["1", "2", "3"]) expect((await create(id)).body.code).toBe("PAYROLL_ID_TAKEN");
  });

  test("of two people who have each other's, both are put right by way of a third", async () => {
    const [ann, bob] = [await moved("1"), await moved("2")];
    expect((await correct(ann, "2")).body.code).toBe("PAYROLL_ID_TAKEN");
    for (const [id, to] of [
      [ann, "X"],
      [bob, "1"],
      [ann, "2"],
    ] as const) {
      expect((await correct(id, to)).status).toBe(200);
    }
    for (const [id, payId] of [
      [ann, "2"],
      [bob, "1"],
    ] as const) {
      const fields = fpsPayIdFields(await read(id), {}, "123/A246");
      expect(fields).toMatchObject({ payId, indicator: false, oldPayId: null });
    }
  });
});

test("two new starters who have each other's ID are told what works: a new one for both", async () => {
  const [ann, bob] = [await moved("1", STARTER), await moved("2", STARTER)];
  const give = async (id: string, payrollId: string, more: object = {}) =>
    (await ask("PUT", `/employees/${id}`, { payrollId, ...more })).body;
  const refusal = await give(ann, "2");
  expect(refusal.code).toBe("PAYROLL_ID_TAKEN");
  expect(refusal.message).toContain("enter a new one for both");
  expect((await give(ann, "3")).success).toBe(true);
  expect((await give(bob, "1")).code).toBe("PAYROLL_ID_TAKEN");
  expect((await give(bob, "4")).success).toBe(true);

  // HMRC knows somebody from other software by the ID used there, so no new one will do.
  const ofMover = await give(bob, "3", { starter: { source: "existing" } });
  expect(ofMover.code).toBe("PAYROLL_ID_TAKEN");
  expect(ofMover.message).not.toContain("new one");
});

describe("the IDs of people who were imported and removed", () => {
  const rows = ["5", "6", "7"].map((payrollId) => ({
    key: payrollId,
    payload: { ...ADA, lastName: `Low${"abc"[Number(payrollId) - 5]}`, payrollId },
  }));
  const importing = async (path = "", all: object[] = rows) => {
    const body = { companyId: office.company.id, rows: all };
    return (await ask("POST", `/employees/bulk-import${path}`, body)).body.data.results;
  };

  test("are free for the corrected list, and the removed records lose them", async () => {
    await importing();
    const before = await Employees.find({ companyId: office.company._id }).lean();
    for (const { _id } of before) {
      const reason = { confirmHmrcKnown: true };
      expect((await ask("DELETE", `/employees/${String(_id)}`, reason)).status).toBe(200);
    }
    const bulk = `/companies/${office.company.id}/payroll-id-check-bulk`;
    const check = async (isMoving?: boolean) =>
      (await ask("POST", bulk, { ids: ["5"], nicNumbers: [], isMoving })).body.data.ids;
    expect(await check(true)).toEqual([{ id: "5", ok: true }]);
    expect(await check()).toMatchObject([{ id: "5", ok: false, reason: "taken" }]);
    const starter = { key: 0, payload: { ...ADA, ...STARTER, payrollId: "5" } };
    const twice = { key: 9, payload: { ...ADA, payrollId: "6" } };
    const codes = (await importing("/preview", [...rows, starter, twice])).map(
      ({ refusals }: { refusals: { code: string }[] }) => refusals.map(({ code }) => code),
    );
    expect(codes).toEqual([[], [], [], ["PAYROLL_ID_TAKEN"], ["PAYROLL_ID_TAKEN"]]);

    expect((await importing("/preview", [starter]))[0].refusals).toHaveLength(1);

    expect(await importing()).toMatchObject(rows.map(({ key }) => ({ key, status: "created" })));
    const removed = await read(String(before[0]?._id));
    expect([removed.payrollId, removed.payrollIdHmrc]).toEqual(["", undefined]);
    expect((await ask("POST", `/employees/${String(removed._id)}/restore`)).status).toBe(404);
  });

  test("go back if the new record can't be stored", async () => {
    const nicNumber = "AB123456C";
    const wrong = await moved("5", { nicNumber });
    await ask("DELETE", `/employees/${wrong}`, { confirmHmrcKnown: true });
    expect((await create("5", { nicCategory: "Q" })).body.code).toBe("EMPLOYEE_FIELD_INVALID");
    expect(await read(wrong)).toMatchObject({ payrollId: "5", payrollIdHmrc: { id: "5" } });
    const row = await PayrollIdLedger.findOne({ company: office.company._id, key: "5" }).lean();
    expect(String(row?.employee)).toBe(wrong);

    // While the record has its ID, it is offered; afterwards, the person is entered anew.
    expect((await create("9", { nicNumber })).body.code).toBe("EMPLOYEE_RESTORE_SUGGESTED");
    await moved("5");
    await moved("9", { nicNumber });
  });
});

test("a removed record can't come back if HMRC would take another person's ID for its old one", async () => {
  const wrong = await moved("2");
  await correct(wrong, "12", "change");
  await ask("DELETE", `/employees/${wrong}`, { confirmHmrcKnown: true });
  await moved("2");
  expect((await ask("POST", `/employees/${wrong}/restore`)).status).toBe(404);
});

test("an ID from other software stays locked when the PAYE reference is corrected", async () => {
  const id = await moved("17");
  await office.company.set({ payeReference2: "A247" }).save();
  const edit = await ask("PUT", `/employees/${id}`, { payrollId: "P-17" });
  expect(edit.body).toMatchObject({ code: "PAYROLL_ID_LOCKED", payrollIdState: { hmrcId: "17" } });
});
