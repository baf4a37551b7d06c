/*
 * Exercises the benefit endpoints through a test API, and calls the service or a query directly
 * where a request can't set up the case. Before each test an agent signs in as the office, whose
 * company employs Joan; the small helpers send requests as that agent unless told otherwise. The
 * tests go from creating and changing records to lists, summaries, access and failing reads, and
 * often compare the response with the stored records or logs. To make a read fail or be overtaken,
 * they replace a model method with a spy and restore it afterwards.
 */
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { EmployeeBenefits } from "../../records/workforce/employeeBenefits.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../test/people.ts";
import { getActiveBenefits } from "./benefitQueries.ts";
import { update } from "./benefitsService.ts";

let api: TestApi;
let office: SignedInOwner;
let joan: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  joan = await makeEmployee(office.company, { firstName: "Joan", lastName: "Baker" });
});

/**
 * The start lies in tax year 2026, which runs from 6 April 2026 to 5 April 2027. Tests override
 * single fields.
 */
const PHONE = { category: "mobile_phone", amount: 40, effectiveDate: "2026-09-01" };

/**
 * Pass another sign-in as the last argument to test access; the body key is left out if there is
 * no body.
 */
const ask = (method: string, path: string, body?: object, as: { token: string } = office) =>
  api.call(method, `/api/benefits${path}`, { token: as.token, ...(body && { body }) });
const add = (changes: object = {}) => ask("POST", `/${joan.id}`, { ...PHONE, ...changes });

/**
 * For setting up: a refused record fails the test here, before its id is used.
 */
async function added(changes: object = {}): Promise<string> {
  const { status, body } = await add(changes);
  expect([status, body.message]).toEqual([201, "Benefit başarıyla oluşturuldu"]);
  return body.data._id;
}

describe("adding a benefit", () => {
  test("takes defaults from the category, and ignores a submitted company and tax year", async () => {
    // The same agent has this company too, so access can't be why it is ignored: the company is
    // taken from the employee.
    const other = await makeCompany({ agentId: office.user._id });
    // The amount is sent as text and must be stored as a number. The year 2020 must give way to
    // 2026, which follows from the start date.
    const sent = { companyId: other.id, company: other.id, taxYear: 2020, amount: "12.50" };
    const { body } = await add(sent);
    expect(body.data).toMatchObject({
      employee: joan.id,
      company: office.company.id,
      amount: 12.5,
      paymentFrequency: "monthly",
      recurrenceType: "ongoing",
      effectiveDate: "2026-09-01T00:00:00.000Z",
      endDate: null,
      taxYear: 2026,
      isActive: true,
      includeInPayroll: true,
      paidToEmployee: false,
      createdBy: office.user.id,
    });
    // The log holds the converted amount, and names the benefit by its category and employee.
    expect(await Logs.findOne({ "entity.id": body.data._id }).lean()).toMatchObject({
      action: "benefit.created",
      category: "Benefits",
      entity: { type: "Benefit", name: "mobile_phone — Joan Baker" },
      meta: { employeeId: joan.id, employeeName: "Joan Baker", amount: 12.5 },
    });
  });

  // Each row pairs the fields sent with those stored. A one-time frequency wins over a fixed term
  // and clears its end date, a gym membership sent with an end date is a fixed term, and a club
  // membership gets its annual frequency from the category.
  test.each([
    [
      { paymentFrequency: "one-time", recurrenceType: "fixed_term", endDate: "2026-12-01" },
      { recurrenceType: "one_time", endDate: null },
    ],
    [
      { category: "gym_membership", endDate: "2026-12-01" },
      { recurrenceType: "fixed_term", endDate: "2026-12-01T00:00:00.000Z" },
    ],
    [{ category: "club_membership" }, { recurrenceType: "ongoing", paymentFrequency: "annual" }],
  ])("%j is stored as %j", async (sent, stored) => {
    expect((await add(sent)).body.data).toMatchObject(stored);
  });

  // Each row spoils an otherwise valid phone benefit. The end date of 31 August is one day before
  // the default start, and a suggestion scheme is a one-off by default, which a monthly frequency
  // contradicts.
  test.each([
    [{ amount: -5 }, "BENEFIT_FIELD_INVALID", "amount", "range"],
    [{ amount: "abc" }, "BENEFIT_FIELD_INVALID", "amount", "notNumber"],
    [{ effectiveDate: "01/04/2026" }, "BENEFIT_DATES_INVALID", "effectiveDate", "format"],
    [
      { recurrenceType: "fixed_term", endDate: "2026-08-31" },
      "BENEFIT_DATES_INVALID",
      "endDate",
      "beforeStart",
    ],
    [
      { category: "suggestion_scheme", paymentFrequency: "monthly" },
      "BENEFIT_RECURRENCE_MISMATCH",
      "recurrenceType",
      "oneTimeFrequency",
    ],
  ])("%j is refused", async (sent, code, field, reason) => {
    const { status, body } = await add(sent);
    expect([status, body]).toMatchObject([400, { success: false, code, field, reason }]);
    expect(body.message).toContain(" / ");
    // The refusal must come before the save, so nothing may be stored.
    expect(await EmployeeBenefits.countDocuments({ employee: joan._id })).toBe(0);
  });

  test("a one-off allowance is refused after its tax year's last payday, unless nobody expects to be paid", async () => {
    // 24 March 2026 belongs to tax year 2025, which ends on 5 April 2026, so 31 March is its last
    // monthly payday.
    const award = { category: "suggestion_scheme", amount: 120, effectiveDate: "2026-03-24" };
    const run = (payDate: string, submissionStatus: SubmissionStatus) =>
      makePayRun(office.company, { payDate, submissionStatus, payrolls: [{ employee: joan }] });
    // An accepted February run doesn't close the year, and the March run is only ready, so the
    // first award is still accepted.
    await run("2026-02-27", "accepted");
    await run("2026-03-31", "ready");
    const id = await added(award);
    // A pending run on the last payday is enough to close the year: the same award is now refused,
    // and the message gives the first day of the next year.
    await run("2026-03-31", "pending");

    const { status, body } = await add(award);
    expect([status, body]).toMatchObject([
      400,
      { code: "BENEFIT_YEAR_PAID", field: "effectiveDate", reason: "yearPaid" },
    ]);
    expect(body.message).toContain(
      "The pay runs of that tax year are done. Enter 06/04/2026 or later.",
    );
    // The rule holds for updates too, even of a record that was accepted earlier and changes only
    // in amount.
    expect((await ask("PUT", `/${id}`, { amount: 130 })).status).toBe(400);
    // Each change takes the award out of the rule: a start in the next tax year, no part in
    // payroll, nothing paid to the employee, or a benefit that goes on.
    for (const change of [
      { effectiveDate: "2026-04-06" },
      { includeInPayroll: false },
      { paidToEmployee: false },
      { paymentFrequency: "monthly", recurrenceType: "ongoing" },
    ])
      await added({ ...award, ...change });
    // Once Joan has left on that last payday, the unchanged award is accepted again.
    const leavingDetails = { status: true, dateOfLeaving: new Date("2026-03-31") };
    await Employees.updateOne({ _id: joan._id }, { leavingDetails });
    await added(award);
  });

  test("an invalid value is refused with its field", async () => {
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    // The first two rows have no known category that could supply a recurrence, so they send one.
    // That leaves category as the one field at fault.
    for (const [sent, field] of [
      [{ category: undefined, recurrenceType: "ongoing" }, "category"],
      [{ category: "bonuses", recurrenceType: "ongoing" }, "category"],
      [{ recurrenceType: "sometimes" }, "recurrenceType"],
      [{ includeInPayroll: "perhaps" }, "includeInPayroll"],
    ] as const) {
      const { status, body } = await add(sent);
      expect([status, body.code, body.fields]).toEqual([400, "VALIDATION_FAILED", [field]]);
    }
    log.mockRestore();
  });
});

describe("changing a benefit", () => {
  test("validates the resulting record, and never reassigns it", async () => {
    // No recurrence is sent, so the category makes this a one-off.
    const award = { category: "suggestion_scheme", description: "Idea" };
    const id = await added(award);
    const change = async (sent: object) => (await ask("PUT", `/${id}`, sent)).body;
    // Neither employee nor company is among the fields that an update reads, so these ids must
    // have no effect.
    const monthly = { paymentFrequency: "monthly", employee: office.user.id, company: joan.id };
    expect((await change(monthly)).data).toMatchObject({
      recurrenceType: "ongoing",
      endDate: null,
      employee: joan.id,
      company: office.company.id,
      description: "Idea",
      updatedBy: office.user.id,
    });
    // An end date alone turns the ongoing benefit into a fixed term.
    expect((await change({ endDate: "2027-03-31" })).data).toMatchObject({
      recurrenceType: "fixed_term",
      endDate: "2027-03-31T00:00:00.000Z",
    });
    // The start is sent alone but checked against the stored end date, 31 March 2027, which would
    // now come first.
    expect(await change({ effectiveDate: "2027-04-06" })).toMatchObject({
      code: "BENEFIT_DATES_INVALID",
      reason: "beforeStart",
    });
    // Flags are read as typed answers: "true" counts as yes, while "yes" doesn't and turns the
    // stored true into false. The empty end date clears the stored one.
    const flags = { includeInPayroll: "yes", paidToEmployee: "true", endDate: "" };
    // The start is still 1 September 2026, which shows that the refused change above left nothing
    // behind.
    expect((await change({ ...flags, recurrenceType: "ongoing" })).data).toMatchObject({
      effectiveDate: "2026-09-01T00:00:00.000Z",
      endDate: null,
      includeInPayroll: false,
      paidToEmployee: true,
    });
  });

  test("is validated again after a concurrent change", async () => {
    const id = await added({ recurrenceType: "fixed_term", endDate: "2026-12-31" });
    // Bound before the spy exists, so the replacement can call the real method.
    const findById = EmployeeBenefits.findById.bind(EmployeeBenefits);
    // The first read hands back a fixed-term record that a request has meanwhile made a one-off.
    // The replacement works once, so that request and the retry read normally.
    const read = vi.spyOn(EmployeeBenefits, "findById").mockImplementationOnce((async () => {
      const found = await findById(id);
      await ask("PUT", `/${id}`, { paymentFrequency: "one-time" });
      return found;
    }) as never);
    // Called directly, so that the replaced read is the service's own. Its first save is
    // overtaken; the retry starts from the one-off record, which drops the new end date.
    await update(id, { endDate: "2027-01-31" }, office.user.id);
    read.mockRestore();
    expect(await findById(id).lean()).toMatchObject({
      paymentFrequency: "one-time",
      recurrenceType: "one_time",
      endDate: null,
    });
  });

  test("a deleted record is kept, audited as it was, and can be restored", async () => {
    const id = await added();
    const remove = () => ask("DELETE", `/${id}`, { reason: "Left the scheme" });
    expect((await remove()).body.data).toMatchObject({ _id: id, isActive: false });
    // Deleting an inactive record again succeeds instead of answering that it's missing.
    expect((await remove()).status).toBe(200);
    // The lowest _id is the log of the first deletion, the one that found the record still active.
    const [first] = await Logs.find({ action: "benefit.deleted", "entity.id": id }).sort({
      _id: 1,
    });
    expect(first).toMatchObject({ reason: "Left the scheme", before: { isActive: true } });
    expect((await ask("PUT", `/${id}`, { isActive: true })).body.data.isActive).toBe(true);
  });
});

describe("reading benefits", () => {
  test("a page of an employee's records, newest start first", async () => {
    // 1 March falls in tax year 2025 and the other two starts in 2026, which the taxYear query
    // below relies on.
    const months = ["2026-03-01", "2026-05-01", "2026-07-01"];
    // The ids keep the order of the months, whichever record is created first.
    const ids = await Promise.all(months.map((effectiveDate) => added({ effectiveDate })));
    await ask("DELETE", `/${ids[2]}`);
    // Gives positions in ids, so [2, 1, 0] reads as July, May, March, followed by the total over
    // all pages.
    const list = async (query: string) => {
      const { body } = await ask("GET", `/employee/${joan.id}?${query}`);
      const found = body.data.benefits.map(({ _id }: { _id: string }) => ids.indexOf(_id));
      return [found, body.data.pagination.totalRecords];
    };
    // The deleted July record is included, because isActive is omitted.
    expect(await list("")).toEqual([[2, 1, 0], 3]);
    expect(await list("sort=asc&isActive=true")).toEqual([[0, 1], 2]);
    expect(await list("isActive=false")).toEqual([[2], 1]);
    expect(await list("taxYear=2025")).toEqual([[0], 1]);
    expect(await list("category=vouchers")).toEqual([[], 0]);
    // Skips July and May and leaves March; the total stays 3.
    expect(await list("page=2&limit=2")).toEqual([[0], 3]);
    // Unusable paging values are replaced rather than refused.
    expect(await list("page=-1&limit=0")).toEqual([[2, 1, 0], 3]);
    const { body } = await ask("GET", `/employee/${joan.id}?page=9&limit=2`);
    // Past the end: 3 records at 2 a page make 2 pages, and 9 × 2 is not below 3, so there is no
    // next page.
    expect(body.data).toEqual({
      benefits: [],
      pagination: {
        currentPage: 9,
        totalPages: 2,
        totalRecords: 3,
        limit: 2,
        hasNext: false,
        hasPrev: true,
      },
    });
  });

  test("one record names its people and its company", async () => {
    const { body } = await ask("GET", `/${await added()}`);
    const { firstName, lastName, email } = office.user;
    expect(body.data).toMatchObject({
      employee: { firstName: "Joan", lastName: "Baker" },
      company: { companyName: office.company.companyName },
      createdBy: { firstName, lastName, email },
    });
    // The writer is a user record, of which only the selected name fields may go out.
    expect(body.data.createdBy).not.toHaveProperty("password");
  });

  test("a previous agent's users are not named", async () => {
    const id = await added();
    const next = await signedIn("agent");
    // The benefit still has the first agent as its creator, but the company's agentId no longer
    // matches, so the name must come back as null in both the single record and the list.
    await office.company.set({ agentId: next.user._id }).save();
    const { body } = await ask("GET", `/${id}`, undefined, next);
    expect(body.data).toMatchObject({ employee: { firstName: "Joan" }, createdBy: null });
    const list = await ask("GET", `/employee/${joan.id}`, undefined, next);
    expect(list.body.data.benefits).toMatchObject([{ _id: id, createdBy: null }]);
  });

  test("an employee's summary has the amount taxed so far, excluding rejected runs", async () => {
    // In binary, 0.1 + 0.2 is slightly more than 0.3, so this pair catches a plain sum.
    await Promise.all([0.1, 0.2].map((amount) => added({ amount })));
    await added({ category: "vouchers", amount: 50 });
    // The last day of the previous tax year, so this record must be missing from the count and
    // totals below.
    await added({ effectiveDate: "2026-04-05" });
    const pay = (payDate: string, submissionStatus: "draft" | "rejected", ytd: number) =>
      makePayRun(office.company, {
        payDate,
        submissionStatus,
        payrolls: [{ employee: joan, figuresToDate: { benefitsTaxedViaPayrollYTD: ytd } }],
      });
    // The figures are cumulative: September's 120.30 is the answer, not its sum with August's
    // 80.20, and the rejected October run is passed over.
    await pay("2026-08-28", "draft", 80.2);
    await pay("2026-09-28", "draft", 120.3);
    await pay("2026-10-28", "rejected", 160.4);
    const summary = async (year: string) =>
      (await ask("GET", `/employee/${joan.id}/summary${year}`)).body.data;
    const { benefits, summary: current } = await summary("");
    expect(benefits).toHaveLength(3);
    expect(current).toEqual({
      total: 50.3,
      count: 3,
      ytd: 120.3,
      byCategory: { mobile_phone: { count: 2, total: 0.3 }, vouchers: { count: 1, total: 50 } },
    });
    // A year without records gives zeros and an empty object, not an error.
    const none = { total: 0, count: 0, ytd: 0, byCategory: {} };
    expect((await summary("?taxYear=2027")).summary).toEqual(none);
  });

  test("a company's summary is grouped by employee", async () => {
    const tom = await makeEmployee(office.company, { firstName: "Tom" });
    await added({ amount: 10.1 });
    await ask("POST", `/${tom.id}`, { ...PHONE, amount: 20.2 });
    await added({ amount: 5 });
    // The year may also be written as a span: 2026-27 selects tax year 2026.
    const { body } = await ask("GET", `/company/${office.company.id}/summary?taxYear=2026-27`);
    // 10.10 + 5 for Joan and 20.20 for Tom.
    expect(body.data).toMatchObject({ companyTotal: 35.3, totalCount: 3 });
    expect(body.data.byEmployee).toEqual([
      { employee: { _id: joan.id, firstName: "Joan", lastName: "Baker" }, count: 2, total: 15.1 },
      expect.objectContaining({ count: 1, total: 20.2 }),
    ]);
  });

  test("the active ones of a day", async () => {
    await added({ recurrenceType: "fixed_term", endDate: "2026-09-30" });
    // Left out on each of the days, since it isn't part of payroll.
    await added({ category: "vouchers", includeInPayroll: false });
    // The time of 15:00 proves that the end date counts to the end of the day.
    const on = async (day: string) =>
      (await getActiveBenefits(joan._id, 2026, new Date(`${day}T15:00:00Z`))).length;
    // The day before the start, the last day itself, and the day after.
    expect([await on("2026-08-31"), await on("2026-09-30"), await on("2026-10-01")]).toEqual([
      0, 1, 0,
    ]);
  });
});

test("only who may use the company reaches its benefits", async () => {
  const id = await added();
  const stranger = await signedIn("agent");
  const paths = [
    ["POST", `/${joan.id}`],
    ["GET", `/employee/${joan.id}`],
    ["GET", `/employee/${joan.id}/summary`],
    ["GET", `/company/${office.company.id}/summary`],
    ["GET", `/${id}`],
    ["PUT", `/${id}`],
    ["DELETE", `/${id}`],
  ] as const;
  for (const [method, path] of paths) {
    // An empty body would fail validation, so a 403 shows that access is decided first.
    const body = method === "GET" ? undefined : {};
    // The path is part of the comparison so that a failure shows which route it was.
    expect([path, (await ask(method, path, body, stranger)).status]).toEqual([path, 403]);
  }
  expect(await ask("GET", "/nothing")).toMatchObject({
    status: 404,
    body: { message: "Benefit bulunamadı" },
  });
});

test("a failure to read the name doesn't fail the request", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const id = await added();
  // The name is read just for the log, so the change must be saved all the same, and the log entry
  // falls back to the category alone.
  const read = vi.spyOn(Employees, "findById").mockImplementationOnce(() => {
    throw new Error("away");
  });
  expect((await ask("PUT", `/${id}`, { amount: 41 })).status).toBe(200);
  read.mockRestore();
  log.mockRestore();
  const row = await Logs.findOne({ action: "benefit.updated", "entity.id": id }).lean();
  expect(row?.entity).toMatchObject({ name: "mobile_phone" });
});

test("a failure to read benefits is not treated as having none", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // Not limited to one call: each find on the model fails until the spy is restored.
  const read = vi.spyOn(EmployeeBenefits, "find").mockImplementation(() => {
    throw new Error("away");
  });
  // The page that prepares a payroll reads the benefits too. An empty list in place of the error
  // would leave them out of the pay unnoticed.
  const path = `/employees/company/${office.company.id}/payroll-create`;
  expect((await api.call("GET", path, { token: office.token })).status).toBe(500);
  read.mockRestore();
  log.mockRestore();
});
