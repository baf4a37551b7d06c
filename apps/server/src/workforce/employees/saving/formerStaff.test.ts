/** Records of people who have left or were removed, and new records of the same people. */
import type { Employee } from "@quorvex/contracts/employee";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../../test/people.ts";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi({ QUORVEX_TODAY: "2026-10-30" });
});
afterAll(() => api.stop());
beforeEach(async () => {
  await Employees.deleteMany({});
  office = await signedIn("agent");
  const scheme = { payeReference1: "123", payeReference2: `A${++schemes}` };
  await office.company.set(scheme).save();
});
let schemes = 100;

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
  dateStarted: "2026-10-25",
  nicCategory: "A",
  taxCode: "1257L",
  nicNumber: "AB123456C",
  email: "ada@example.org",
  starter: { source: "checklist", declaration: "A" },
};
const LEFT: Partial<Employee> = {
  status: "inactive",
  deletedAt: new Date("2026-10-20"),
  leavingDetails: { status: true, dateOfLeaving: new Date("2026-10-20") },
};
const REMOVED = { status: "inactive", deletedAt: new Date("2026-10-20") } as const;

const ask = (method: string, path: string, body: object, as = office) =>
  api.call(method, `/employees${path}`, { token: as.token, body });
const create = (changes: object = {}, as = office) =>
  ask("POST", "", { companyId: as.company.id, ...ADA, ...changes }, as);
const importing = async (path: string, changes: object = {}) => {
  const rows = [{ key: 1, payload: { ...ADA, ...changes } }];
  const { body } = await ask("POST", path, { companyId: office.company.id, rows });
  return body.data.results[0];
};
const read = ({ _id }: Pick<EmployeeRecord, "_id">) => Employees.findById(_id).lean().orFail();

describe("a leaver's record", () => {
  const finalRun = (employee: EmployeeRecord, submissionStatus: "ready" | "accepted") =>
    makePayRun(office.company, {
      payDate: "2026-10-20",
      submissionStatus,
      payrolls: [
        {
          employee,
          payment: { taxCode: "1257L" },
          leavingDetails: { dateOfLeaving: "2026-10-20" },
          figuresToDate: { taxablePay: 900, totalTax: 10 },
        },
      ],
    });

  test("can be corrected whole until HMRC has accepted the leaving, and then the person's details", async () => {
    const ada = await makeEmployee(office.company, {
      ...LEFT,
      nicNumber: "AB123456C",
      nicCategory: "B",
      gender: "female",
      dateOfBirth: new Date("1960-01-01"),
      payrollId: "7",
      taxCode: "1257L",
      fixedSalary: 20_000,
    });
    const { run } = await finalRun(ada, "ready");
    const edit = (body: object) => ask("PUT", `/${ada.id}`, body);
    expect((await edit({ taxCode: "BR", nicNumber: "AB123457C" })).body).toMatchObject({
      changedFields: expect.arrayContaining(["taxCode", "nicNumber"]),
      ignoredKeys: [],
    });

    await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "accepted" });
    await ask("POST", `/${ada.id}/p45`, {});
    // She works here again, under the number that her old record should have had.
    const again = await makeEmployee(office.company, { nicNumber: "AB123456C" });
    const { body } = await edit({
      lastName: "Lovelace",
      nicNumber: "ab 12 34 56 c",
      dateOfBirth: "1970-01-01",
      fixedSalary: 30_000,
      payrollId: "8",
      starter: { source: "existing" },
    });
    expect(body.ignoredKeys.toSorted()).toEqual(["fixedSalary", "payrollId", "starter"]);
    expect(await read(ada)).toMatchObject({
      lastName: "Lovelace",
      nicNumber: "AB123456C",
      fixedSalary: 20_000,
      payrollId: "7",
    });
    const { data } = await P45Documents.findOne({ employee: ada._id }).lean().orFail();
    expect(data).toMatchObject({ surname: "Lovelace", niNumber: "AB123456C", taxCode: "1257L" });
    expect((await edit({ postcode: "nowhere" })).body.code).toBe("POSTCODE_INVALID");
    expect((await read(again)).status).toBe("active");
  });

  test("stays closed if the person was removed", async () => {
    const bob = await makeEmployee(office.company, REMOVED);
    expect((await ask("PUT", `/${bob.id}`, { lastName: "Low" })).status).toBe(404);
  });
});

describe("the email address of a former record", () => {
  const { email, nicNumber } = ADA;

  test("goes to the leaver's new record, by form and by import", async () => {
    const left = await makeEmployee(office.company, { ...LEFT, email, nicNumber: "AB123456" });
    expect((await create({ nicNumber: "AB123457C" })).body.code).toBe("EMAIL_IN_USE");
    // A refused record takes nothing.
    expect((await create({ nicCategory: "Q" })).body.code).toBe("EMPLOYEE_FIELD_INVALID");
    expect((await read(left)).email).toBe(email);
    const { body } = await create();
    expect([body.data.email, (await read(left)).email]).toEqual([email, ""]);

    await Employees.updateOne({ _id: body.data._id }, LEFT);
    expect(await importing("/bulk-import/preview")).toMatchObject({ refusals: [] });
    expect((await read({ _id: body.data._id })).email).toBe(email);
    expect((await importing("/bulk-import")).status).toBe("created");
    expect((await read({ _id: body.data._id })).email).toBe("");
  });

  test("goes to anybody in the office if the record was removed before it was paid", async () => {
    const client = await makeCompany({ agentId: office.user._id });
    const removed = await makeEmployee(client, { ...REMOVED, email });
    const stranger = await signedIn("agent");
    expect((await create({}, stranger)).body.code).toBe("EMAIL_IN_USE");
    expect((await create()).status).toBe(201);
    expect((await read(removed)).email).toBe("");

    const paid = await makeEmployee(client, { ...REMOVED, email: "bob@example.org" });
    await makePayRun(client, { payDate: "2026-10-20", payrolls: [{ employee: paid }] });
    const bob = { email: "bob@example.org", nicNumber: "AB123458C" };
    expect((await create(bob)).body.code).toBe("EMAIL_IN_USE");
    const { refusals } = await importing("/bulk-import/preview", bob);
    expect(refusals[0].message).toContain("If this person worked here before");
  });

  test("stays with somebody who works at another client", async () => {
    const client = await makeCompany({ agentId: office.user._id });
    await makeEmployee(client, { ...LEFT, email, nicNumber });
    expect((await create()).body.code).toBe("EMAIL_IN_USE");
  });
});

test("staff whom another office paid can be entered once it has deactivated the company", async () => {
  const { payeReference1, payeReference2 } = office.company;
  const former = await signedIn("agent");
  await former.company.set({ payeReference1, payeReference2 }).save();
  await makeEmployee(former.company, { nicNumber: ADA.nicNumber });
  expect((await create()).body.code).toBe("NINO_IN_USE");
  const [refusal] = (await importing("/bulk-import/preview")).refusals;
  expect(refusal).toMatchObject({
    code: "NINO_IN_USE",
    message: expect.stringContaining("ask it to hand the company over or to deactivate it"),
  });

  await Companies.updateOne({ _id: former.company._id }, { status: "inactive" });
  expect((await importing("/bulk-import/preview")).refusals).toEqual([]);
  expect((await create()).status).toBe(201);
});
