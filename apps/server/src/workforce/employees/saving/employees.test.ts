import type { ImportRowPreview } from "@quorvex/contracts/api/employees";
import type { Employee } from "@quorvex/contracts/employee";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { directorPeriodOf } from "@quorvex/rules/ni/directorPeriod";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { Logs } from "../../../records/core/logs.ts";
import { PayrollIdLedger } from "../../../records/workforce/payrollIdLedger.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
});

/** The form of a new employee who has filled in HMRC's starter checklist. */
const ADA = {
  firstName: "Ada",
  lastName: "Low",
  gender: "female",
  dateOfBirth: "1990-04-12",
  fullAddress: "1 High Street",
  city: "London",
  postcode: "sw1a 1aa",
  payrollType: "monthly",
  salaryType: "fixed",
  fixedSalary: "26000",
  dateStarted: "2026-10-01",
  nicCategory: "A",
  taxCode: "1257L",
  starter: { source: "checklist", declaration: "A" },
};
/** Moved here from other payroll software. */
const FROM_ELSEWHERE = { ...ADA, starter: { source: "existing" }, payrollId: "OLD77" };

let ninos = 100_000;
const newNino = (): string => `AB${(ninos += 1)}C`;

const ask = (method: string, path: string, body?: object, as: { token: string } = office) =>
  api.call(method, `/employees${path}`, { token: as.token, ...(body && { body }) });
const create = (changes: object = {}, company: CompanyRecord = office.company) =>
  ask("POST", "", { companyId: company.id, ...ADA, ...changes });
const edit = (id: unknown, body: object) => ask("PUT", `/${String(id)}`, body);
const stored = (id: unknown) => Employees.findById(id).lean<Employee>().orFail();

describe("creating an employee", () => {
  test("stores the normalised form, and writes an audit entry", async () => {
    const { status, body } = await create({ nicNumber: "ab 12 34 56 c", title: "mrs" });
    expect(status).toBe(201);
    expect(body.data).toMatchObject({
      status: "active",
      title: "Mrs",
      dateOfBirth: "1990-04-12T00:00:00.000Z",
      nicNumber: "AB123456C",
      postcode: "SW1A 1AA",
      payrollType: "M1",
      fixedSalary: 26_000,
      starterType: { source: "checklist", declaration: "A", letter: "A" },
    });
    expect(body).not.toHaveProperty("payrollIdAssigned");
    const row = await Logs.findOne({ "entity.id": body.data._id }).lean();
    expect(row).toMatchObject({ action: "employee.created", entity: { name: "Ada Low" } });
  });

  test("no request writes what belongs to the server or to another route", async () => {
    const stranger = await signedIn("agent");
    const forbidden = {
      _id: stranger.company.id,
      status: "inactive",
      deletedAt: "2026-01-01",
      password: "secret",
      payrollRev: 9,
      passportSent: true,
      payrollIdHmrc: { id: "X", source: "fps" },
      starterType: { source: "checklist", isSended: true },
      openingYtd: { taxYearStart: 2026 },
      statutoryMaternityPay: { status: true },
      leavingDetails: { status: true },
      benefits: { cars: [{ carID: "1" }] },
    };
    const { body } = await create(forbidden);
    const made = await stored(body.data._id);
    expect(made).toMatchObject({ status: "active", payrollRev: 0, starterType: { letter: "A" } });
    const rest = ["password", "passportSent", "payrollIdHmrc", "openingYtd", "leavingDetails"];
    for (const field of [...rest, "statutoryMaternityPay", "benefits"]) {
      expect(made).not.toHaveProperty(field);
    }

    const answer = await edit(body.data._id, {
      ...forbidden,
      companyId: stranger.company.id,
      shoeSize: 41,
      phone: "020",
    });
    expect(answer.body.changedFields).toEqual(["phone"]);
    expect(answer.body.ignoredKeys).toContain("shoeSize");
    expect(await stored(body.data._id)).toEqual({
      ...made,
      phone: "020",
      updatedAt: expect.any(Date),
    });
  });

  test("a refused value stores nothing and gives its payroll ID back", async () => {
    const first = await create({ email: "ada@example.org", payrollId: "A1" });
    const cases: [object, number, string, string][] = [
      [{ email: "ada@example.org" }, 409, "EMAIL_IN_USE", "email"],
      [
        { studentLoan: "yes", studentLoanPlan: "03" },
        400,
        "EMPLOYEE_FIELD_INVALID",
        "studentLoanPlan",
      ],
      [{ nicCategory: "Q" }, 400, "EMPLOYEE_FIELD_INVALID", "nicCategory"],
      [{ phone: { $gt: "" } }, 400, "EMPLOYEE_FIELD_INVALID", "phone"],
    ];
    for (const [changes, status, code, field] of cases) {
      const answer = await create({ payrollId: "A2", ...changes });
      expect(answer).toMatchObject({ status, body: { success: false, code, field } });
    }
    expect(await Employees.countDocuments({ companyId: office.company._id })).toBe(1);
    expect(await PayrollIdLedger.countDocuments({ company: office.company._id })).toBe(1);
    expect(first.body.data.email).toBe("ada@example.org");
  });

  test("e-mail addresses are stored as typed", async () => {
    const { body } = await create({ email: "Ada.Low@Example.org" });
    expect(body.data.email).toBe("Ada.Low@Example.org");
  });

  test("only who may use the company may add to it", async () => {
    expect(
      (await ask("POST", "", { companyId: office.company.id, ...ADA }, await signedIn("agent")))
        .status,
    ).toBe(403);
    const member = await signedIn("team");
    const added = await ask("POST", "", { companyId: member.company.id, ...ADA }, member);
    expect(added.status).toBe(201);
    expect((await create({ companyId: undefined })).status).toBe(404);
    expect((await create({ companyId: "here" })).body.code).toBe("INVALID_ID");
  });
});

describe("the payroll ID of a new employee", () => {
  test("of an existing one is that of the previous software, and known to HMRC", async () => {
    const { body } = await create(FROM_ELSEWHERE);
    expect(body.data).toMatchObject({
      payrollId: "OLD77",
      payrollIdHmrc: { source: "previous-software", id: "OLD77" },
    });
    const cases: [object, string][] = [
      [{ payrollId: " " }, "PAYROLL_ID_REQUIRED_EXISTING"],
      [{ payrollId: "", payrollIdMode: "auto" }, "PAYROLL_ID_AUTO_EXISTING"],
      [{ payrollId: "Ş01" }, "PAYROLL_ID_INVALID"],
      [{ payrollId: "old-077" }, "PAYROLL_ID_TAKEN"],
    ];
    for (const [changes, code] of cases) {
      expect((await create({ ...FROM_ELSEWHERE, ...changes })).body.code).toBe(code);
    }
  });

  test("an automatic one follows the company's series, and says when the preview was taken", async () => {
    await create({ payrollId: "GEM003" });
    const auto = { payrollIdMode: "auto", payrollIdPreview: "GEM004" };
    expect((await create(auto)).body).toMatchObject({
      data: { payrollId: "GEM004" },
      payrollIdAssigned: { id: "GEM004", previewed: "GEM004", changed: false },
    });
    expect((await create(auto)).body.payrollIdAssigned).toEqual({
      id: "GEM005",
      previewed: "GEM004",
      changed: true,
    });
    const payrollIdSettings = { auto: false };
    await Companies.updateOne({ _id: office.company._id }, { $set: { payrollIdSettings } });
    expect((await create(auto)).body.code).toBe("PAYROLL_ID_AUTO_OFF");
  });

  test("twenty concurrent creates get twenty different IDs", async () => {
    const all = await Promise.all(
      Array.from({ length: 20 }, () => create({ payrollIdMode: "auto", nicNumber: newNino() })),
    );
    const ids = all.map(({ body }) => body.data?.payrollId as string);
    expect(new Set(ids).size).toBe(20);
    expect(ids).not.toContain(undefined);
  });
});

describe("one person in a PAYE scheme", () => {
  // Pasted, with a non-breaking space.
  const SCHEME = { payeReference1: "123", payeReference2: "A\u00A0246" };
  const open = (fields: object) => makeCompany({ agentId: office.user._id, ...fields });

  test("has one live record of each kind, whatever the account and the spelling", async () => {
    const company = await open(SCHEME);
    const nicNumber = newNino();
    const { body } = await create({ nicNumber, payrollId: "P1" }, company);
    const again = await create({ nicNumber: nicNumber.toLowerCase() }, company);
    expect(again).toMatchObject({
      status: 409,
      body: {
        code: "NINO_IN_USE",
        field: "nicNumber",
        existing: { _id: body.data._id, name: "Ada Low", payrollId: "P1", status: "active" },
      },
    });
    const payee = { nicNumber, pensionPayee: true };
    expect((await create(payee, company)).status).toBe(201);
    expect((await create(payee, company)).body.code).toBe("NINO_IN_USE");

    const stranger = await signedIn("agent");
    const other = { agentId: stranger.user._id, payeReference1: "123/a246" };
    const body2 = { companyId: (await makeCompany(other)).id, ...ADA, nicNumber };
    const elsewhere = await ask("POST", "", body2, stranger);
    expect(elsewhere).toMatchObject({ status: 409, body: { code: "NINO_IN_USE" } });
    expect(JSON.stringify(elsewhere.body)).not.toMatch(/Ada|P1|existing/u);
    const apart = await open({ payeReference1: "999", payeReference2: "A246" });
    expect((await create({ nicNumber }, apart)).status).toBe(201);
  });

  test("of two concurrent saves, the later is validated against the earlier", async () => {
    const nicNumber = newNino();
    const answers = await Promise.all([create({ nicNumber }), create({ nicNumber })]);
    const [made, refused] = answers.toSorted((a, b) => a.status - b.status);
    const _id: unknown = made?.body.data._id;
    expect(refused).toMatchObject({ status: 409, body: { existing: { _id } } });

    const change = { nicNumber: newNino() };
    const edits = await Promise.all([edit(_id, change), edit(_id, change)]);
    expect(edits.map(({ status }) => status)).toEqual([200, 200]);
  });

  test("a leaver may come back after the leaving date, and at any time once HMRC knows of it", async () => {
    const { company } = office;
    const nicNumber = newNino();
    const leavingDetails = { status: true, dateOfLeaving: new Date("2026-09-30") };
    const left = await makeEmployee(company, { nicNumber, leavingDetails });
    expect((await create({ nicNumber, dateStarted: "2026-09-30" })).body).toMatchObject({
      code: "REHIRE_DATES_OVERLAP",
      field: "dateStarted",
      data: { leavingDate: "2026-09-30" },
    });
    const payrolls = [{ employee: left, leavingDetails: { dateOfLeaving: "2026-09-30" } }];
    await makePayRun(company, { payDate: "2026-09-30", payrolls });
    expect((await create({ nicNumber, dateStarted: "2026-09-30" })).status).toBe(201);
  });
});

describe("editing an employee", () => {
  test("an old record can be edited in other fields, though today's rules would refuse it", async () => {
    const { company } = office;
    const nicNumber = newNino();
    const fields = {
      nicNumber,
      workplacePension: "opt-in",
      employeeRate: 0,
      employerRate: 0,
    } as const;
    const old = await makeEmployee(company, { ...fields, nicCategory: "F", fullAddress: "x" });
    await makeEmployee(company, fields);
    const jobTitle = "x".repeat(501);
    await Employees.collection.updateOne({ _id: old._id }, { $set: { gender: "other", jobTitle } });
    const sentBack = { jobTitle, employeeRate: 0, employerRate: 0 };
    const answer = await edit(old.id, { ...sentBack, phone: "020 7946 0000" });
    expect(answer.body).toMatchObject({ success: true, changedFields: ["phone"] });
    expect(await stored(old._id)).toMatchObject({ gender: "other", employeeRate: 0, jobTitle });
    const tooLong = { code: "TEXT_TOO_LONG", field: "jobTitle" };
    expect((await edit(old.id, { jobTitle: `${jobTitle}y` })).body).toMatchObject(tooLong);
  });

  test("a value that fails to cast is refused, not silently dropped", async () => {
    const { _id } = (await create({ dateStarted: "2026-06-15T00:00:00+01:00" })).body.data;
    const before = await stored(_id);
    expect(before.dateStarted).toEqual(new Date("2026-06-15"));
    const cases: [string, unknown][] = [
      ["basisNonCumulative", "maybe"],
      ["fixedSalary", "much"],
      ["dateStarted", "06/07/2026"],
      ["apprenticeStart", "2026-02-30"],
    ];
    for (const [field, value] of cases) {
      expect(await edit(_id, { phone: "1", [field]: value })).toMatchObject({
        status: 400,
        body: { code: "EMPLOYEE_FIELD_INVALID", field },
      });
    }
    expect(await stored(_id)).toEqual(before);
  });

  test("a legacy placeholder payroll ID counts as no ID", async () => {
    const old = await makeEmployee(office.company, { payrollId: "unknown" });
    await edit(old.id, { payrollId: "unknown", phone: "1" });
    expect(await stored(old._id)).toMatchObject({ phone: "1" });
  });

  test("sending everything back unchanged changes nothing and logs nothing", async () => {
    const { body } = await create({ nicNumber: newNino(), payrollId: "A9", passportNo: "P12" });
    const { data } = body;
    const answer = await edit(data._id, { ...data, middleName: "", country: "", studentLoan: "" });
    expect(answer.body.changedFields).toEqual([]);
    expect(await Logs.countDocuments({ "entity.id": data._id })).toBe(1);
  });

  test("a change updates dependent fields, and is audited with before and after", async () => {
    const { body } = await create({ passportNo: "P12" });
    const { _id } = body.data;
    await Employees.updateOne({ _id }, { passportSent: true });
    const changes = { nicNumber: newNino(), passportNo: "P13", taxCode: "br w1" };
    const answer = await edit(_id, { ...changes, payrollType: "weekly" });
    expect(answer.body).toMatchObject({ ignoredKeys: ["payrollType"] });
    const now = await stored(_id);
    expect(now).toMatchObject({ passportNo: "P13", taxCode: "BR", basisNonCumulative: true });
    expect(now).not.toHaveProperty("passportSent");
    expect(now.basisNonCumulativeSetAt).toBeInstanceOf(Date);
    const row = await Logs.findOne({ "entity.id": _id, action: "employee.updated" }).lean();
    expect(row).toMatchObject({ before: { taxCode: "1257L" }, after: { taxCode: "BR" } });
    expect(JSON.stringify([row, answer.body])).not.toContain("ninoHmac");
  });

  test("a directorship entered by mistake goes without an end date, until HMRC is told of it", async () => {
    const { company } = office;
    const employee = await makeEmployee(company, { jobTitle: "Clerk" });
    const director = { code: "AN", appointedOn: "2026-08-01" };
    const tick = () => edit(employee.id, { jobTitle: "Director", director });
    const pay = (payDate: string, method: "" | "AN", run: Partial<PayrollBatch> = {}) =>
      makePayRun(company, {
        payDate,
        payrolls: [{ employee, payment: { directorYtd: { method } } }],
        ...run,
      });
    const isDirectorNow = async () => directorPeriodOf(await stored(employee._id), "2026-11-27");
    await pay("2026-08-28", "");
    await pay("2026-09-25", "AN", { submissionStatus: "ready" });

    await tick();
    expect(await isDirectorNow()).not.toBeNull();
    expect((await edit(employee.id, { jobTitle: "" })).status).toBe(200);
    expect(await isDirectorNow()).toBeNull();

    // An end date that was entered because it was asked for can be removed, too.
    await tick();
    await edit(employee.id, { jobTitle: "Clerk", director: { ceasedOn: "2026-10-01" } });
    expect(await isDirectorNow()).not.toBeNull();
    await edit(employee.id, { director: { ceasedOn: "" } });
    expect(await isDirectorNow()).toBeNull();

    await tick();
    await pay("2026-10-30", "AN");
    const refusal = { code: "DIRECTOR_CEASED_ON_REQUIRED", field: "director.ceasedOn" };
    expect((await edit(employee.id, { jobTitle: "Clerk" })).body).toMatchObject(refusal);
    expect(await isDirectorNow()).not.toBeNull();
  });

  test.each([
    [
      "before the opening figures",
      "2020-01-06",
      { jobTitle: "Clerk" },
      { code: "DIRECTOR_CEASED_ON_REQUIRED", detail: "openingYtd" },
    ],
    [
      "with an end date",
      "2020-01-06",
      { jobTitle: "Clerk", director: { ceasedOn: "2026-10-01" } },
      { success: true },
    ],
    ["after the opening figures", "2026-09-01", { jobTitle: "Clerk" }, { success: true }],
    // As the refusal advises if the box was ticked by mistake.
    [
      "without a date of appointment",
      "2020-01-06",
      { jobTitle: "Clerk", director: { appointedOn: "" } },
      { success: true },
    ],
  ])("a director appointed %s gets another title", async (_, appointedOn, changes, answer) => {
    const employee = await makeEmployee(office.company, {
      jobTitle: "Director",
      director: { code: "AN", appointedOn: new Date(appointedOn) },
      starterType: { source: "existing" },
      openingYtd: { taxYearStart: 2026, lastPayDate: new Date("2026-08-28") } as never,
    });
    expect((await edit(employee.id, changes)).body).toMatchObject(answer);
  });

  test("a Week1/Month1 mark of an earlier tax year ends with a new code, or begins anew", async () => {
    const setAt = new Date("2021-05-01");
    const cases: [object, { taxCode: string; basisNonCumulative: boolean }, isDated: boolean][] = [
      [{ phone: "1" }, { taxCode: "1257L", basisNonCumulative: true }, false],
      [{ taxCode: "1100L" }, { taxCode: "1100L", basisNonCumulative: false }, true],
      [{ taxCode: "1257L M1" }, { taxCode: "1257L", basisNonCumulative: true }, true],
      [{ basisNonCumulative: true }, { taxCode: "1257L", basisNonCumulative: true }, true],
    ];
    for (const [changes, expected, isDated] of cases) {
      const { _id } = await makeEmployee(office.company, {
        taxCode: "1257L",
        basisNonCumulative: true,
        basisNonCumulativeSetAt: setAt,
        dateStarted: new Date("2020-01-06"),
      });
      expect((await edit(_id, changes)).status).toBe(200);
      const now = await stored(_id);
      expect(now).toMatchObject(expected);
      expect(Number(now.basisNonCumulativeSetAt) > Number(setAt)).toBe(isDated);
    }
  });

  test("an empty value doesn't remove the gender that every FPS needs", async () => {
    const { _id } = (await create()).body.data;
    expect((await edit(_id, { gender: "" })).body.code).toBe("GENDER_INVALID");
    expect(await stored(_id)).toMatchObject({ gender: "female" });
  });

  test("a payroll ID changes with everything else in the request, or not at all", async () => {
    await create({ email: "taken@example.org", payrollId: "B1" });
    const { _id } = (await create({ payrollId: "B2" })).body.data;
    const cases: [object, number, string][] = [
      [{ payrollId: "B3", email: "taken@example.org" }, 409, "EMAIL_IN_USE"],
      [{ payrollId: "" }, 400, "PAYROLL_ID_REQUIRED"],
      [{ payrollId: "Ş01" }, 400, "PAYROLL_ID_INVALID"],
      [{ payrollId: "b-1", phone: "1" }, 409, "PAYROLL_ID_TAKEN"],
    ];
    for (const [changes, status, code] of cases) {
      expect(await edit(_id, changes)).toMatchObject({ status, body: { code } });
    }
    expect(await stored(_id)).toMatchObject({ payrollId: "B2", phone: "" });
    const rows = async () =>
      (await PayrollIdLedger.find({ employee: _id }).sort({ id: 1 }).lean()).map((row) => [
        row.id,
        row.state,
      ]);
    expect(await rows()).toEqual([["B2", "active"]]);
    expect((await edit(_id, { payrollId: "B3", phone: "1" })).body.data.payrollId).toBe("B3");
    expect(await rows()).toEqual([
      ["B2", "retired"],
      ["B3", "active"],
    ]);

    const at = { id: "B3", source: "fps", payeRef: "", at: new Date() } as const;
    await Employees.updateOne({ _id }, { payrollIdHmrc: at });
    expect(await edit(_id, { payrollId: "B4" })).toMatchObject({
      status: 409,
      body: { code: "PAYROLL_ID_LOCKED", payrollIdState: { state: "locked" } },
    });
  });

  test("a starter who turns out to come from other software needs the ID used there", async () => {
    const { _id } = (await create()).body.data;
    const starter = { source: "existing" };
    expect((await edit(_id, { starter })).body.code).toBe("PAYROLL_ID_REQUIRED_EXISTING");
    expect((await stored(_id)).starterType).toMatchObject({ source: "checklist" });
    expect((await edit(_id, { starter, payrollId: "OLD77D4" })).body.data).toMatchObject({
      starterType: { source: "existing" },
      payrollIdHmrc: { source: "previous-software", id: "OLD77D4" },
    });
  });

  test("concurrent edits are each validated against the other's result", async () => {
    const { _id } = (await create()).body.data;
    const answers = await Promise.all([
      edit(_id, { pensionPayee: true }),
      edit(_id, { workplacePension: "opt-in" }),
      edit(_id, { phone: "1" }),
      edit(_id, { mobilePhone: "2" }),
    ]);
    const codes = answers.map(({ body }) => body.code as string | undefined);
    expect(codes.filter(Boolean)).toEqual(["PENSION_PAYEE_CONFLICT"]);
    expect(await stored(_id)).toMatchObject({ phone: "1", mobilePhone: "2" });
  });
});

describe("importing employees", () => {
  const MISSING = { auto: true, format: "custom", prefix: "HAU", digits: 3, separator: "" };
  const send = (path: string, payloads: object[], more: object, as: { token: string }) => {
    const rows = payloads.map((payload, key) => ({ key, payload: { ...ADA, ...payload } }));
    return ask("POST", path, { companyId: office.company.id, rows, ...more }, as);
  };
  const load = (payloads: object[], more: object = {}, as: { token: string } = office) =>
    send("/bulk-import", payloads, more, as);

  /** What the preview says of each row: the refusals' and the warnings' fields and codes. */
  async function preview(payloads: object[], more: object = {}): Promise<string[][][]> {
    const { body } = await send("/bulk-import/preview", payloads, more, office);
    const results = body.data.results as ImportRowPreview[];
    return results.map(({ refusals, warnings }) =>
      [refusals, warnings].map((problems) =>
        problems.map(({ field = "", code, message }) => {
          expect(message.split(" / ")).toHaveLength(2);
          return `${field} ${code}`;
        }),
      ),
    );
  }

  test("a refused row leaves the others alone", async () => {
    const nicNumber = newNino();
    const stranger = await signedIn("agent");
    const { body } = await load([
      { nicNumber, payrollId: "HD-1", companyId: stranger.company.id },
      { nicNumber },
      { payrollId: "hd01" },
      { workplacePension: "opt-in", employeeRate: "abc" },
      { workplacePension: "opt-in", employeeRate: 4.5, employerRate: 3 },
    ]);
    expect(body.data.results).toMatchObject([
      { key: 0, status: "created", payrollId: "HD-1" },
      { key: 1, status: "failed", code: "NINO_IN_USE", field: "nicNumber" },
      { key: 2, status: "failed", code: "PAYROLL_ID_TAKEN" },
      { key: 3, status: "failed", code: "PENSION_RATE_INVALID" },
      { key: 4, status: "created", payrollId: "" },
    ]);
    expect(await Employees.countDocuments({ companyId: office.company._id })).toBe(2);
    expect((await load([{ nicNumber }])).body.data.results).toMatchObject([{ status: "failed" }]);
  });

  test("each created row has the errors that stop or spoil its first pay run", async () => {
    const sound = { hoursBand: "D" };
    const { body } = await load([
      sound,
      // The title doesn't say which NIC method the director uses.
      { ...sound, jobTitle: "Director" },
      { ...sound, jobTitle: "Managing director", workplacePension: "opt-in" },
      { ...sound, workplacePension: "opt-in", pensionReliefMethod: "net_pay" },
      { lastName: "x".repeat(36), fixedSalary: undefined },
    ]);
    const rows: { errors: { code: string }[] }[] = body.data.results;
    expect(rows.map(({ errors }) => errors.map(({ code }) => code))).toEqual([
      [],
      ["director-method-missing"],
      ["pension-relief-missing"],
      [],
      ["name-too-long", "hours-band-missing"],
    ]);
  });

  test("rows without an ID are numbered in their order, by the setting for this file", async () => {
    const auto = { payrollIdMode: "auto" };
    const { body } = await load([auto, auto, auto], { missingSettings: MISSING });
    const ids = body.data.results.map((row: { payrollId: string }) => row.payrollId);
    expect(ids).toEqual(["HAU001", "HAU002", "HAU003"]);
    expect(await Companies.findById(office.company._id).lean()).not.toHaveProperty(
      "payrollIdSettings",
    );
    const wrong = await load([auto], { missingSettings: { ...MISSING, digits: 9 } });
    expect(wrong).toMatchObject({ status: 400, body: { code: "SETTINGS_DIGITS" } });

    // Without a setting, they continue the file's own numbers, as the preview has shown.
    office = await signedIn("agent");
    const typed = ["5", "6", "7"].map((payrollId) => ({ payrollId }));
    const mixed = await load([...typed, auto, auto]);
    expect(mixed.body.data.results.at(-1)).toMatchObject({ payrollId: "9" });
  });

  test("a rate without a pay type means hourly pay, and a salary means a salary", async () => {
    const noType = { salaryType: undefined, fixedSalary: undefined };
    await load([
      { ...noType, payrollId: "1", hourlyPrice: 12.5 },
      { ...noType, payrollId: "2", fixedSalary: 26_000 },
      { ...noType, payrollId: "3", fixedSalary: 26_000, hourlyPrice: 12.5 },
    ]);
    const made = await Employees.find({ companyId: office.company._id }).sort({ payrollId: 1 });
    expect(made.map(({ salaryType }) => salaryType)).toEqual(["hourly", "fixed", undefined]);
  });

  test("a student loan that only its plan tells of is deducted", async () => {
    const loans = [
      { studentLoanPlan: "02" },
      { studentLoan: "P4" },
      { studentLoan: "no", studentLoanPlan: "02" },
      { studentLoanPlan: "None" },
      { studentLoan: "Plan 2 + PG" },
      { studentLoan: "yes", studentLoanPlan: "Plan 1 and Postgraduate Loan" },
      { studentLoan: "yes", studentLoanPlan: "PG" },
      { studentLoan: "Postgraduate", pgLoan: true },
      { studentLoanPlan: "Plan 9" },
      { studentLoan: "Plan 1", studentLoanPlan: "02" },
      { studentLoanPlan: "PG", pgLoan: false },
    ];
    const { body } = await load(loans.map((loan, key) => ({ ...loan, payrollId: `${key + 1}` })));
    const fields = body.data.results.map((row: { field?: string }) => row.field);
    expect(fields.slice(8)).toEqual(["studentLoanPlan", "studentLoan", "studentLoanPlan"]);
    const made = await Employees.find({ companyId: office.company._id }).sort({ payrollId: 1 });
    expect(made.map((one) => [one.studentLoan, one.studentLoanPlan, one.pgLoan])).toEqual([
      ["yes", "02", false],
      ["yes", "04", false],
      ["no", "", false],
      [undefined, "", false],
      ["yes", "02", true],
      ["yes", "01", true],
      ["no", "", true],
      ["no", "", true],
    ]);
    const [[, warnings]] = (await preview([
      { studentLoan: "yes", hoursBand: "D", dateOfBirth: "1991-01-01" },
    ])) as [string[][]];
    expect(warnings).toEqual(["studentLoanPlan loan-plan-missing"]);
  });

  test("whoever has a contribution rate is in the pension, unless the file says no", async () => {
    const pensions = [
      { employeeRate: 5, employerRate: 3 },
      { employeeRate: "0", employerRate: "4" },
      { employeeRate: 0, employerRate: 0 },
      { employeeRate: 5, workplacePension: "opt-out" },
      { workplacePension: "8%", fixedSalary: 28_500.555 },
      { workplacePension: "5" },
      { workplacePension: "Yes (4,5 %)", employerRate: 6 },
      { workplacePension: "0%" },
      { employeeRate: "Opted out" },
    ];
    await load(pensions.map((pension, key) => ({ ...pension, payrollId: `${key + 1}` })));
    const made = await Employees.find({ companyId: office.company._id }).sort({ payrollId: 1 });
    const rates = made.map(
      ({ workplacePension, employeeRate, employerRate }) =>
        workplacePension === "opt-in" && [employeeRate, employerRate],
    );
    expect(rates).toEqual([[5, 3], [0, 4], false, false, [8, 3], [5, 3], [4.5, 6], false, false]);
    expect(made[4]?.fixedSalary).toBe(28_500.56);
  });

  test("of two colleagues with the same file, only one creates each person", async () => {
    const twins = { lastName: "Hale", dateOfBirth: "1988-05-01" };
    const people = [
      { firstName: "Ben" },
      { firstName: "Tom", ...twins },
      { firstName: "Tim", ...twins },
      { firstName: "Cal", nicNumber: newNino() },
    ];
    const { body } = await send("/bulk-import/preview", people, {}, office);
    expect(body.data.results.map((row: ImportRowPreview) => row.others)).toEqual([0, 0, 0, 0]);
    // The second twin knows of the first.
    const rows = people.map((one, key) => ({
      key,
      payload: { ...ADA, ...one },
      others: key === 2 ? 1 : 0,
    }));
    const importFile = () =>
      ask("POST", "/bulk-import", { companyId: office.company.id, rows }, office);
    const answers = [...(await Promise.all([importFile(), importFile()])), await importFile()];
    const codes = answers.flatMap((answer) =>
      answer.body.data.results.map(
        ({ status, code }: { status: string; code?: string }) => code ?? status,
      ),
    );
    expect(codes.filter((code) => code === "created")).toHaveLength(4);
    expect(new Set(codes)).toEqual(new Set(["created", "PERSON_ADDED_MEANWHILE", "NINO_IN_USE"]));
    expect(await Employees.countDocuments({ companyId: office.company._id })).toBe(4);

    const again = await send(
      "/bulk-import/preview",
      [...people, { firstName: "Ted", ...twins }],
      {},
      office,
    );
    const known = again.body.data.results.map(({ others, here }: ImportRowPreview) => [
      others,
      here?.name,
    ]);
    expect(known).toEqual([
      [1, "Ben Low"],
      [2, "Tom Hale"],
      [2, "Tim Hale"],
      [0, undefined],
      [2, undefined],
    ]);
  });

  test("the preview doubts values that were probably meant otherwise", async () => {
    const noType = { salaryType: undefined, fixedSalary: undefined, hoursBand: "D" };
    const rows = [
      { fixedSalary: 2_375 },
      { hourlyPrice: 28_500 },
      { fixedSalary: 28_500, hourlyPrice: 24.62 },
      // The same for 37.5 hours a week.
      { fixedSalary: 28_500, hourlyPrice: 14.62 },
      { fixedSalary: 28_500 },
      { hourlyPrice: 12.71 },
      { hourlyPrice: 240 },
      { fixedSalary: 28_500, employeeRate: 0.05, employerRate: 45 },
      { fixedSalary: 28_500, dateOfBirth: "2025-04-12" },
      // Less than any minimum wage, or half a day a week.
      { fixedSalary: 7_500 },
      { fixedSalary: 7_500, hoursBand: "A" },
      // £24,000 a year, taken for a month's pay.
      { fixedSalary: 288_000 },
      { hourlyPrice: 10.85 },
      // The minimum for both together, or the employee's alone.
      { fixedSalary: 28_500, workplacePension: "8%" },
      { fixedSalary: 28_500, workplacePension: "5%" },
    ];
    const previews = await preview(
      rows.map((row, key) => ({ ...noType, firstName: "ABCDEFGHIJKLMNO".charAt(key), ...row })),
    );
    expect(previews.map(([, warnings]) => warnings)).toEqual([
      ["fixedSalary PAY_UNLIKELY"],
      ["hourlyPrice PAY_UNLIKELY"],
      ["salaryType PAY_UNLIKELY"],
      [],
      [],
      [],
      ["hourlyPrice PAY_UNLIKELY"],
      expect.arrayContaining([
        "employeeRate PENSION_RATE_UNLIKELY",
        "employerRate PENSION_RATE_UNLIKELY",
      ]),
      ["dateOfBirth BIRTHDAY_UNLIKELY"],
      ["fixedSalary PAY_UNLIKELY"],
      [],
      ["fixedSalary PAY_UNLIKELY"],
      ["hourlyPrice BELOW_NMW"],
      ["employeeRate PENSION_RATE_UNLIKELY"],
      [],
    ]);
  });

  test("a file's tax code stays, and the preview names the one that the starter statement gives", async () => {
    const starters = [
      ["A", "1257L"],
      ["B", "1257L W1"],
      ["C", "BR M1"],
      ["A", "S1257L"],
      ["C", "1257L"],
      ["B", "1257L"],
      ["B", "BR"],
    ].map(([declaration, taxCode], key) => ({
      firstName: "ABCDEFG".charAt(key),
      hoursBand: "D",
      taxCode,
      starter: { source: "checklist", declaration },
    }));
    const { body } = await send("/bulk-import/preview", starters, {}, office);
    const messages = body.data.results.map(({ warnings }: ImportRowPreview) =>
      warnings.map(({ message }) => message.split(" / ").at(-1)),
    );
    expect(messages).toEqual([
      [],
      [],
      [],
      [],
      ["Statement C gives BR, but 1257L is taken. Keep 1257L only if it comes from HMRC or a P45."],
      [
        "Statement B gives 1257L W1/M1, but 1257L is taken. Keep 1257L only if it comes from HMRC or a P45.",
      ],
      [
        "Statement B gives 1257L W1/M1, but BR is taken. Keep BR only if it comes from HMRC or a P45.",
      ],
    ]);
    const moved = { ...starters[4], starter: { source: "existing" }, payrollId: "7" };
    expect(await preview([moved])).toEqual([[[], []]]);
  });

  test("the preview names every problem of a row at once", async () => {
    const wrong = {
      gender: "x",
      dateOfBirth: "31/02/1990",
      nicNumber: "QQ123456C",
      postcode: "nowhere",
      taxCode: "12",
      nicCategory: "Q",
      payrollType: "sometimes",
      hoursBand: "lots",
      studentLoan: "maybe",
      workplacePension: "opt-in",
      pensionReliefMethod: "sometimes",
      employeeRate: 5,
      employerRate: "abc",
      payrollId: "Ş1",
      jobTitle: "x".repeat(501),
    };
    const odd = { lastName: "x".repeat(36), fixedSalary: undefined, hoursBand: "D" };
    const [first, second, fine] = await preview([wrong, odd, { hoursBand: "D" }]);
    expect(first).toEqual([
      [
        "dateOfBirth DOB_INVALID",
        "gender GENDER_INVALID",
        "nicNumber NINO_INVALID",
        "postcode POSTCODE_INVALID",
        "taxCode INVALID_TAX_CODE",
        "payrollType PAY_FREQUENCY_INVALID",
        "hoursBand HOURS_BAND_INVALID",
        "pensionReliefMethod PENSION_RELIEF_METHOD_INVALID",
        "employerRate PENSION_RATE_INVALID",
        "payrollId PAYROLL_ID_INVALID",
        "jobTitle TEXT_TOO_LONG",
        "nicCategory EMPLOYEE_FIELD_INVALID",
        "studentLoan EMPLOYEE_FIELD_INVALID",
      ],
      [],
    ]);
    expect(second).toEqual([[], ["lastName name-too-long", "fixedSalary pay-missing"]]);
    expect(fine).toEqual([[], []]);
  });

  test("the preview counts the stored records and the earlier rows, and stores nothing", async () => {
    const nicNumber = newNino();
    const other = newNino();
    await load([{ nicNumber, payrollId: "HD-1", email: "ada@example.net" }]);
    const company = await Companies.findById(office.company._id).lean();
    const ben = { firstName: "Ben", hoursBand: "D" };
    const rows = [
      { ...ben, nicNumber, payrollId: "hd01", email: "ada@example.net" },
      { ...ben, firstName: "Cal", nicNumber: other, payrollId: "7", email: "cal@example.net" },
      { ...ben, firstName: "Dee", nicNumber: other, payrollId: "07", email: "cal@example.net" },
      { ...ben, firstName: "Adá", lastName: "LOW", payrollIdMode: "auto" },
      { ...ben, firstName: "Eve", payrollIdMode: "auto" },
      { ...ben, firstName: "Eve", payrollIdMode: "auto" },
      { ...ben, firstName: "Fay", starter: { source: "existing" } },
    ];
    const taken = ["nicNumber NINO_IN_USE", "payrollId PAYROLL_ID_TAKEN", "email EMAIL_IN_USE"];
    expect(await preview(rows, { missingSettings: MISSING, saveAsCompanySetting: true })).toEqual([
      [taken, []],
      [[], []],
      [taken, []],
      [[], [" LIKELY_DUPLICATE"]],
      [[], []],
      [[], [" LIKELY_DUPLICATE"]],
      [["payrollId PAYROLL_ID_REQUIRED_EXISTING"], []],
    ]);
    expect(await Employees.countDocuments({ companyId: office.company._id })).toBe(1);
    expect(await PayrollIdLedger.countDocuments({ company: office.company._id })).toBe(1);
    expect(await Companies.findById(office.company._id).lean()).toEqual(company);
  });

  test("what an earlier row has already isn't said to be another record's", async () => {
    const known = { nicNumber: newNino(), email: "ida@example.net" };
    await load([known]);
    const twice = { nicNumber: newNino(), email: "bo@example.net" };
    const { body } = await send("/bulk-import/preview", [known, twice, twice], {}, office);
    const isRepeat = (body.data.results as ImportRowPreview[]).map(({ refusals }) =>
      refusals.map(({ message }) => message.includes("earlier row of the file")),
    );
    expect(isRepeat).toEqual([[false, false], [], [true, true]]);
  });

  test("every repeat of a person in a long file is named", async () => {
    const ben = { firstName: "Ben", hoursBand: "D", payrollIdMode: "auto" };
    const withNino = Array.from({ length: 30 }, () => ({ ...ben, nicNumber: "AB123456C" }));
    const withoutNino = Array.from({ length: 30 }, () => ({ ...ben, firstName: "Cal" }));
    const [first, ...repeats] = await preview(withNino);
    expect(first).toEqual([[], []]);
    expect(repeats).toEqual(repeats.map(() => [["nicNumber NINO_IN_USE"], []]));
    const [, ...others] = await preview(withoutNino);
    expect(others).toEqual(others.map(() => [[], [" LIKELY_DUPLICATE"]]));
  });

  test("whoever has more namesakes than a row is compared with can still be imported", async () => {
    const { _id: companyId } = office.company;
    const tim = { firstName: "Tim", lastName: "Hale", dateOfBirth: "1988-05-01", hoursBand: "D" };
    const namesakes = Array.from({ length: 25 }, () => new Employees({ ...tim, companyId }));
    await Employees.collection.insertMany(namesakes.map((one) => one.toObject()));
    const { body } = await send("/bulk-import/preview", [tim], {}, office);
    const [{ others, warnings }] = body.data.results;
    expect(warnings).toMatchObject([{ code: "LIKELY_DUPLICATE" }]);
    const rows = [{ key: 0, payload: { ...ADA, ...tim }, others }];
    const answer = await ask("POST", "/bulk-import", { companyId, rows }, office);
    expect(answer.body.data.results).toMatchObject([{ status: "created" }]);
  });

  test("only the account owner's choice becomes the company's setting", async () => {
    const member = await signedIn("team", { agentId: office.user._id });
    const { _id } = office.company;
    await Companies.updateOne({ _id }, { teamID: member.user._id });
    const settings = async () => (await Companies.findById(_id).lean())?.payrollIdSettings;
    const more = { missingSettings: MISSING, saveAsCompanySetting: true };
    const { body } = await load([{ payrollIdMode: "auto" }], more, member);
    expect(body.data.results).toMatchObject([{ payrollId: "HAU001" }]);
    expect(await settings()).toBeUndefined();
    await load([], more);
    expect(await settings()).toMatchObject({ prefix: "HAU", digits: 3 });
  });
});
