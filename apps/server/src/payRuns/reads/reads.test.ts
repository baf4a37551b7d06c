/*
 * Exercises the read routes for pay runs and payrolls over HTTP, against a test API that is
 * started once and stopped at the end. Before each test a new agent signs in and gets an employee,
 * and both are the defaults for the requests and runs that follow. A test stores runs, reads them
 * through the API and compares the answers; some then change a record and read again, to show that
 * a flag follows the current data. Where reading must leave the stored data alone, or must store
 * something, the test checks that too.
 */
import type { BikSummary } from "@quorvex/contracts/benefitInKind";
import type { FpsJson } from "@quorvex/contracts/fps";
import type { ListedPayRun } from "@quorvex/contracts/payRunViews";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { PayrollReferences } from "../../records/payRuns/payrollReferences.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import type { UserRecord } from "../../records/accounts/users.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../../../test/payRuns.ts";
import { makeTeamMember, makeUser, signedIn, type SignedInOwner } from "../../../test/people.ts";
import { seedPayrollFields } from "./payrollFields.ts";

/**
 * The API serves the whole file, while `office` and `joan` are assigned again before each test, so
 * a test may change them freely.
 */
let api: TestApi;
let office: SignedInOwner;
let joan: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
// The agent must come first, because Joan is made in that agent's company.
beforeEach(async () => {
  office = await signedIn("agent");
  joan = await makeEmployee(office.company, { jobTitle: "Baker", hourlyPrice: 12.5 });
});

/**
 * Token and company are separate fields, so a test can send one user's token with another user's
 * company.
 */
const get = (path: string, { token, company }: Pick<SignedInOwner, "token" | "company"> = office) =>
  api.call("GET", `/payroll/company/${company.id}${path}`, { token });

/**
 * `run` is spread last: a `payrolls` list in it replaces Joan's payroll, and the `payroll`
 * argument then has no effect.
 */
function pay(payDate: string, run: Partial<TestPayRun> = {}, payroll = {}) {
  return makePayRun(office.company, {
    payDate,
    createdBy: office.user._id,
    payrolls: [{ employee: joan, ...payroll }],
    ...run,
  });
}

/**
 * JSON carries ids as text, hence the string `id` under `_id`.
 */
const creator = ({ id, email }: UserRecord) => ({ _id: id, email });

describe("the runs of a company", () => {
  // Keeps the order of the response, so one comparison checks both the filter and the sort.
  const keysOf = async (query = "") => {
    const { body } = await get(`/batch${query}`);
    return body.data.batches.map(({ batchId }: { batchId: string }) => batchId);
  };

  // All three runs have the same payday, so their order can only come from when they were made:
  // PR-b, PR-abc, PR-a.c.
  test("come newest first, a page at a time, and without the messages to HMRC", async () => {
    const fpsJSON = { employeeData: [] } as never;
    // "PR-a.c" and "PR-abc" differ only in the character that a pattern's dot would match, which
    // the search below relies on.
    for (const batchId of ["PR-a.c", "PR-abc", "PR-b"]) {
      await pay("2026-10-30", { batchId, fpsJSON, responseXML: "<x/>", multi: batchId === "PR-b" });
    }
    const { body } = await get("/batch?limit=2");
    expect(body.data).toMatchObject({
      company: { companyName: office.company.companyName, status: "active" },
      batches: [{ batchId: "PR-b", createdBy: creator(office.user) }, { batchId: "PR-abc" }],
    });
    // `toMatchObject` ignores extra properties, so the absence of the messages needs checks of its
    // own.
    expect(body.data.batches[0]).not.toHaveProperty("fpsJSON");
    expect(body.data.batches[0]).not.toHaveProperty("responseXML");
    // Three runs at two a page make two pages, and the first has a next page but no previous one.
    expect(body.pagination).toEqual({
      currentPage: 1,
      totalPages: 2,
      totalBatches: 3,
      hasNext: true,
      hasPrev: false,
    });
    expect(await keysOf("?limit=2&page=2")).toEqual(["PR-a.c"]);
    // The search ignores case and takes the dot literally. As a pattern, "A.C" would find "PR-abc"
    // too.
    expect(await keysOf("?search=A.C")).toEqual(["PR-a.c"]);
    expect(await keysOf("?multi=true")).toEqual(["PR-b"]);
    expect(await keysOf("?multi=&status=completed")).toEqual([]);
    // The runs are paid in October, so month 9 of the same year has none.
    expect(await keysOf("?year=2026&month=9")).toEqual([]);
    // Negative numbers end up as the first page with a single run.
    expect(await keysOf("?page=-3&limit=-1")).toEqual(["PR-b"]);
    // Unusable paging values fall back to a page with room for all three runs. The search arrives
    // as an object instead of text and is ignored, so no operator reaches the query.
    expect(await keysOf("?page=x&limit=0&search[$ne]=1")).toHaveLength(3);
  });

  test("say whether a record has changed since an unsent run was calculated", async () => {
    // `recordInputs` keeps the tax code that the calculation took from the employee's record, and
    // the current record is compared with it.
    const payment = { taxCode: "1257L", recordInputs: { taxCode: "1257L" } };
    // Both runs hold the same payment, so PR-sent would be flagged below as well if sent runs were
    // compared.
    await pay("2026-09-30", { batchId: "PR-sent" }, { payment });
    await pay("2026-10-30", { batchId: "PR-ready", submissionStatus: "ready" }, { payment });
    // Gives the keys of the flagged runs only.
    const changed = async () => {
      const { batches } = (await get("/batch")).body.data;
      return batches.flatMap((run: { batchId: string; recordsChanged?: boolean }) =>
        run.recordsChanged ? run.batchId : [],
      );
    };
    // The record now has the same code as the runs, so nothing differs yet.
    await joan.updateOne({ taxCode: "1257L" });
    expect(await changed()).toEqual([]);
    // The record says BR while both runs still hold 1257L, but only the unsent run is flagged.
    await joan.updateOne({ taxCode: "BR" });
    expect(await changed()).toEqual(["PR-ready"]);
  });

  test("name whose pay, deductions or leave have changed since an unsent run was calculated", async () => {
    // Joan is paid by the hour by default. A fixed salary is needed for the change to 36,000 below
    // to affect her pay.
    await joan.updateOne({ salaryType: "fixed", fixedSalary: 30_000, payrollType: "M1" });
    const terms = { workplacePension: "opt-in", employeeRate: 5, employerRate: 3 } as const;
    await office.company.set({ pensionScheme: { reliefMethod: "net_pay" } }).save();
    // Has to agree with Joan's record and the company's pension scheme in every term, or the first
    // check below would already find a difference.
    const payTerms = {
      salary: 30_000,
      employeeRate: 5,
      employerRate: 3,
      pensionRelief: "net_pay",
      leaves: "",
    };
    const payment = {
      payFreq: "M1",
      taxCode: "1257L",
      payTerms,
      recordInputs: { taxCode: "1257L" },
    };
    // With this the record matches the payment's tax code and pension rates.
    await joan.updateOne({ taxCode: "1257L", ...terms });
    // Holds the same terms as October's run but never appears in the expected results, as it isn't
    // waiting to be sent.
    await pay("2026-09-30", { batchId: "PR-paid" }, { payment });
    // A rejected run counts as unsent here. The result is kept because November's payroll refers
    // to October's by id later on.
    const october = await pay(
      "2026-10-30",
      { batchId: "PR-old-pay", submissionStatus: "rejected" },
      { payment },
    );
    // Lists each flagged run with both flags, so a check also shows which of the two is missing.
    const found = async () => {
      const { batches } = (await get("/batch")).body.data;
      return batches.flatMap(({ batchId, oldPay, recordsChanged }: ListedPayRun) =>
        oldPay || recordsChanged ? [[batchId, oldPay, recordsChanged]] : [],
      );
    };
    expect(await found()).toEqual([]);
    const names = [`${joan.firstName} ${joan.lastName}`];
    // Only the start date varies between calls, so the leave's position relative to the payday
    // decides the result.
    const startsOn = (startDate: string) =>
      joan.updateOne({ statutoryMaternityPay: { status: true, startDate, totalWeeks: 39 } });
    // The leave starts four days before the payday of 30 October, while the run was calculated
    // with no leave.
    await startsOn("2026-10-26");
    expect(await found()).toEqual([["PR-old-pay", { names, count: 1 }, undefined]]);
    // A start on 2 November is after October's payday and month, so the run is up to date again
    // although the record still has the leave.
    await startsOn("2026-11-02");
    expect(await found()).toEqual([]);
    // The record now says 36,000 against the 30,000 in the run's `payTerms`.
    await joan.updateOne({ fixedSalary: 36_000 });
    expect(await found()).toEqual([["PR-old-pay", { names, count: 1 }, undefined]]);
    // What stops the run says more.
    await joan.updateOne({ taxCode: "BR" });
    // The salary still differs, but only the changed tax code is reported.
    expect(await found()).toEqual([["PR-old-pay", undefined, true]]);

    // HMRC has a later run that continues from it, so it can't be made again any more.
    const priorPayrollId = String(october.payrolls[0]?._id);
    await pay("2026-11-27", {}, { payment: { priorPayrollId } });
    expect(await found()).toEqual([]);
    const { batches } = (await get("/batch")).body.data;
    const listed = batches.find(({ batchId }: ListedPayRun) => batchId === "PR-old-pay");
    // The difference in pay is still told, under `fixedPay` instead of `oldPay`, once the run
    // can't be made again.
    expect(listed.fixedPay).toEqual({ names, count: 1 });
  });

  test("name who was added since an unsent run was made, and may be due on its payday", async () => {
    // Joan's frequency equals the runs' `payFreq`, M1, which is also what a newcomer needs to be
    // due in them.
    await joan.updateOne({ payrollType: "M1" });
    const payment = { payFreq: "M1" } as const;
    // An accepted run is closed to newcomers, so PR-before is never expected below.
    await pay("2026-09-30", { batchId: "PR-before", submissionStatus: "accepted" }, { payment });
    const waiting = { batchId: "PR-waits", submissionStatus: "ready" } as const;
    const october = await pay("2026-10-28", waiting, { payment });
    const found = async () => {
      const { batches }: { batches: ListedPayRun[] } = (await get("/batch")).body.data;
      return batches.flatMap((run) => (run.addedSince ? [[run.batchId, run.addedSince]] : []));
    };
    // Joan was there before the run was made, so she is no newcomer.
    expect(await found()).toEqual([]);
    // Starting on 12 October, before the payday of 28 October, makes a monthly paid person due in
    // the waiting run.
    const starter = { lastName: "New", payrollType: "M1", dateStarted: "2026-10-12" } as const;
    // `change` comes last, so each person below differs from Tom in just the fields given.
    const add = (firstName: string, change: object = {}) =>
      makeEmployee(office.company, { ...starter, firstName, ...change });
    const tom = await add("Tom");
    // Paid weekly, so not due in a monthly run.
    await add("Weekly", { payrollType: "W1" });
    // Starts after the payday of 28 October.
    await add("Later", { dateStarted: "2026-11-02" });
    // The software before this one has paid October.
    const openingYtd = { taxYearStart: 2026, lastPayDate: "2026-10-23" };
    await add("Moved", { starterType: { source: "existing" }, openingYtd });
    // Of the four people added, only Tom is due: the others fail on frequency, start date or an
    // earlier payment elsewhere.
    expect(await found()).toEqual([["PR-waits", { names: ["Tom New"], count: 1 }]]);
    // HMRC has a later run that continues from it, so nobody can be added any more.
    const priorPayrollId = String(october.payrolls[0]?._id);
    const later = await pay("2026-11-27", {}, { payment: { priorPayrollId } });
    expect(await found()).toEqual([]);
    // As a draft, the November run is no longer with HMRC, so October is open to newcomers again.
    await later.run.updateOne({ submissionStatus: "draft" });
    expect(await found()).toHaveLength(1);
    // Tom gets a run of his own for the same payday, so he is no longer missing from October.
    await makePayRun(office.company, { payDate: "2026-10-28", payrolls: [{ employee: tom }] });
    expect(await found()).toEqual([]);
  });

  test("are seen by the owner and the member who has the company, and by nobody else", async () => {
    const member = await signedIn("team");
    // Works for the same agent as `member`, but hasn't been given the member's company.
    const colleague = await signedIn("team", { agentId: member.owner._id });
    const employer = await signedIn("employer");
    // The token is valid and the company exists; only the link between them is missing.
    const foreign = { token: office.token, company: employer.company };
    const { company } = member;
    // Rows without a message expect none in the answer. Joan's id is well formed but belongs to no
    // company, hence 404, while "abc" is no id at all, hence 400.
    const cases = [
      [member, 200],
      [employer, 200],
      [{ token: colleague.token, company }, 403, "Bu şirkete erişim yetkiniz yok"],
      [foreign, 403, "Bu şirkete erişim yetkiniz yok"],
      [{ ...office, company: { id: joan.id } as never }, 404, "Şirket bulunamadı"],
      [{ ...office, company: { id: "abc" } as never }, 400, "Geçersiz kimlik. / Invalid id."],
    ] as const;
    for (const [who, status, message] of cases) {
      const answer = await get("/batch", who);
      expect([answer.status, answer.body.message]).toEqual([status, message]);
    }
  });
});

describe("one run", () => {
  test("includes its payrolls in creation order, however they reference it", async () => {
    const tom = await makeEmployee(office.company, { firstName: "Tom" });
    const payslipHtml = "<p>";
    // Tom's payroll comes first although Joan's employee record is older, so the expected order
    // can only be that of the payrolls.
    const { run, payrolls } = await pay("2026-10-30", {
      payrolls: [{ employee: tom, payslipHtml }, { employee: joan }],
    });
    // Without `batchId`, Tom's payroll can only be found through its other link to the run.
    await Payrolls.updateOne({ _id: payrolls[0]?._id }, { $unset: { batchId: 1 } });
    // A second run for Joan, whose payroll must not turn up in the first one.
    await pay("2026-11-27");
    await office.company
      .set({ payeReference1: "123", payeReference2: "ab456", companyEmail: "a@example.com" })
      .save();
    const { data } = (await get(`/batch/${run.id}`)).body;
    // "123" and "ab456" are joined with a slash and put in capitals. The telephone was never set
    // and comes back as empty text.
    expect(data).toMatchObject({
      company: { payeRef: "123/AB456", companyEmail: "a@example.com", companyTelephone: "" },
      batch: { batchId: run.batchId },
      payrolls: [
        { employee: { firstName: "Tom" } },
        { employee: { _id: joan.id, jobTitle: "Baker" } },
      ],
    });
    // Tom's payslip is stored, so its absence here shows that the read leaves it out.
    expect(data.payrolls[0]).not.toHaveProperty("payslipHtml");
    expect(data.payrolls[0]).not.toHaveProperty("undo");
  });

  test("of another company is not found", async () => {
    const { run } = await pay("2026-10-30");
    const other = await signedIn("agent");
    // A run of another company and a run that doesn't exist get the same answer, so the caller
    // can't learn which ids are in use.
    const missing = { status: 404, body: { success: false, message: "Batch bulunamadı" } };
    // `other` sends its own company as well, so access is granted and the refusal comes from
    // looking for the run in that company.
    expect(await get(`/batch/${run.id}`, other)).toMatchObject(missing);
    expect(await get(`/batch/${new Types.ObjectId().toHexString()}`)).toMatchObject(missing);
    expect((await get("/batch/abc")).body.code).toBe("INVALID_ID");
  });

  test("created by a previous agent hides that agent's users", async () => {
    const earlier = await makeUser({ payeAgentIdCode: "OLD" });
    // The contact holds the earlier agent's own address, which must not reach the present agent.
    const agent = {
      agentId: "OLD",
      company: "Old & Co",
      contact: { email: { address: earlier.email } },
    };
    const fpsJSON = { agent, employeeData: [] } as unknown as FpsJson;
    const { run } = await pay("2026-10-30", { createdBy: earlier._id, fpsJSON });
    const { batch } = (await get(`/batch/${run.id}`)).body.data;
    // The id alone is left of the creator, without name or email.
    expect(batch.createdBy).toBe(earlier.id);
    // The agent's code and company name stay; only the contact is removed.
    expect(batch.fpsJSON.agent).toEqual({ agentId: "OLD", company: "Old & Co" });
    // The stored message still has the contact, because hiding changes the response only.
    expect((await PayrollBatches.findById(run._id).lean())?.fpsJSON).toEqual(fpsJSON);

    const member = await makeTeamMember({ agentId: office.user._id });
    const own = await pay("2026-10-30", { createdBy: member._id });
    // A team member isn't among the users that `creatorLookup` searches, so the creator is null
    // here and not a bare id.
    expect((await get(`/batch/${own.run.id}`)).body.data.batch.createdBy).toBeNull();
  });
});

describe("payrolls", () => {
  const idsOf = async (path: string) => {
    const { body } = await get(path);
    return body.data.payrolls.map(({ _id }: { _id: string }) => _id);
  };

  test("of an employee come newest month first, with the totals of multi-employee runs", async () => {
    const together = { isMultiPayroll: true, grossSalary: 3000, netSalary: 2450.75 };
    // The total of 9000 belongs to the run, not to Joan's payroll, and is expected under
    // `batchInfo`.
    const october = await pay("2026-10-30", { totalNetAmount: 9000 }, together);
    const rejected = { submissionStatus: "rejected" } as const;
    const november = await pay("2026-11-27", rejected, { grossSalary: 3100, netSalary: 2500 });
    // `first` is October's payroll and `second` November's, so the list is expected the other way
    // round.
    const [first, second] = [october, november].map(({ payrolls }) => payrolls[0]?.id as string);
    const path = `/employee/${joan.id}`;
    const { body } = await get(path);
    expect(body).toMatchObject({
      data: {
        employee: { _id: joan.id, jobTitle: "Baker", hourlyRate: 12.5 },
        payrolls: [
          { _id: second, submissionStatus: "rejected" },
          { _id: first, batchInfo: { batchId: october.run.batchId, totalNetAmount: 9000 } },
        ],
      },
      pagination: { totalPayrolls: 2, totalPages: 1 },
    });
    // November's payroll isn't part of a multi-employee run, so it carries no run totals.
    expect(body.data.payrolls[0]).not.toHaveProperty("batchInfo");
    // Amounts are searched as text, and "450.7" is a part of 2450.75.
    expect(await idsOf(`${path}?search=450.7`)).toEqual([first]);
    // Only October has an amount with a decimal point. As a pattern, the dot would match
    // November's whole amounts too.
    expect(await idsOf(`${path}?search=.`)).toEqual([first]);
    // Read as a reference to the field, this would match an amount with itself; it has to be plain
    // text that no amount contains.
    expect(await idsOf(`${path}?search=$grossSalary`)).toEqual([]);
    expect(await idsOf(`${path}?isMultiPayroll=true`)).toEqual([first]);
    // An empty flag filters nothing: November's payroll is found although it isn't a
    // multi-employee one.
    expect(await idsOf(`${path}?month=11&isMultiPayroll=`)).toEqual([second]);

    const one = await get(`${path}/${first}`);
    expect(one.body.data).toMatchObject({ employee: { _id: joan.id }, payroll: { _id: first } });
    const tom = await makeEmployee(office.company);
    // Tom and the payroll are both in this company, but the payroll is Joan's, so the pair isn't
    // found.
    expect(await get(`/employee/${tom.id}/${first}`)).toMatchObject({
      status: 404,
      body: { message: "Payroll bulunamadı" },
    });
    // A user's id is well formed, but no employee has it.
    expect(await get(`/employee/${office.user.id}`)).toMatchObject({
      status: 404,
      body: { message: "Çalışan bulunamadı veya bu şirkete ait değil" },
    });
  });

  test("of a company are grouped by employee", async () => {
    const tom = await makeEmployee(office.company, { nicNumber: "AB123456C", payrollId: "T1" });
    await pay("2026-09-25", { submissionStatus: "rejected" });
    await pay("2026-10-30", { payrolls: [{ employee: joan }, { employee: tom }] });
    const { body } = await get("?page=1&limit=1000");
    // The total counts the three payrolls, not the two groups. Joan's months run from 10 down to
    // 9.
    expect(body).toMatchObject({
      data: {
        payrolls: [
          { employee: { _id: tom.id, payrollId: "T1" }, payrolls: [{}] },
          {
            employee: { _id: joan.id },
            payrolls: [{ month: 10 }, { month: 9, submissionStatus: "rejected" }],
          },
        ],
      },
      pagination: { totalPayrolls: 3 },
    });
    // Tom is the one made with a `nicNumber`, so his record is the one to look at.
    expect(body.data.payrolls[0].employee).not.toHaveProperty("ninoHmac");
  });

  test("tell people with one name apart, also on different pages", async () => {
    const john = { firstName: "John", lastName: "Smith" };
    const father = await makeEmployee(office.company, { ...john, payrollId: "P1" });
    // From a file that has names in capitals.
    const son = await makeEmployee(office.company, {
      firstName: "John",
      lastName: "SMITH",
      payrollId: "P34",
    });
    // Joan stands between father and son, which puts them on pages 1 and 3 when each page has one
    // payroll.
    const both = await pay("2026-09-25", {
      payrolls: [{ employee: father }, { employee: joan }, { employee: son }],
    });
    const alone = await pay("2026-10-30", { payrolls: [{ employee: son }] });
    // With one payroll a page, the two people never share a page, so the server has to look beyond
    // the page to tell them apart.
    const namesOf = async (query: string, pages: number) => {
      const answers = await Promise.all(
        Array.from({ length: pages }, (_, index) => get(`?limit=1&page=${index + 1}&${query}`)),
      );
      return answers.map(({ body }) => body.data.payrolls[0].listedName);
    };
    // "Smith" and "SMITH" count as one name, each keeps his own spelling, and the payroll id is
    // added. Joan has no namesake and gets no `listedName`.
    const told = ["John Smith (P1)", undefined, "John SMITH (P34)"];
    expect(await namesOf(`run=${both.run.batchId}`, 3)).toEqual(told);
    // The son is alone in this run, so nothing needs telling apart.
    expect(await namesOf(`run=${alone.run.batchId}`, 1)).toEqual([undefined]);
    // Without a run, the four payrolls are the father's, Joan's and two of the son's, so three of
    // them carry a `listedName`.
    expect((await namesOf("", 4)).filter(Boolean)).toHaveLength(3);
  });
});

test("the wizard's fields are written once, and read in pounds", async () => {
  // This path has no company in it, so `get` can't be used.
  const read = () => api.call("GET", "/payroll/payrollfields", { token: office.token });
  expect(await read()).toMatchObject({
    status: 404,
    body: { message: "HMRC verisi bulunamadı / HMRC reference data not found" },
  });
  await seedPayrollFields();
  // Seeding again must not add a second record, as the length of 1 below shows.
  await seedPayrollFields();
  const { body } = await read();
  expect(body).toHaveLength(1);
  // An empty object matches any field, but the length of each list has to be exact, so these also
  // pin the number of fields.
  expect(body[0]).toMatchObject({
    payrollFields: {
      salaryTypes: [
        { fields: [{ id: "fixedSalary", defaultValue: 0 }] },
        { fields: [{ id: "workingHours" }, { id: "hourlyPrice" }] },
      ],
      additionalFields: [{ id: "bonus", defaultValue: 0 }, {}, {}, {}, {}, {}],
      deductionFields: [{ id: "incomeTax" }, {}, {}, {}, { id: "pgLoan" }],
    },
    fps: {},
  });
  const older = { tax: [{ prefix: "₺", other: "₺" }] };
  await PayrollReferences.updateOne({}, { $set: { fps: older } });
  // Only the sign under `prefix` is turned into pounds; the same sign under another key stays.
  expect((await read()).body[0].fps).toEqual({ tax: [{ prefix: "£", other: "₺" }] });
  // The conversion happens on reading, so the stored record keeps the old sign.
  expect((await PayrollReferences.findOne().lean())?.fps).toEqual(older);
});

describe("the runs of a tax year", () => {
  // What is owed to HMRC comes to 100.1 + 2 + 50.2 + 9 + 30 + 7.5 = 198.8: tax, prior year tax,
  // employee's and employer's NI, student loan and class 1A. The pension amounts of 70 and 40 stay
  // out.
  const figures = {
    deductions: { incomeTax: 100.1, priorYearTax: 2, nino: 50.2, studentLoan: 9, pension: 70 },
    employerNIC: 30,
    employerPension: 40,
    totalEmployerCost: 2070,
    payment: { bik: { class1A: { period: 7.5, ytd: 7.5 } } as BikSummary },
  };

  test("include stored totals, also for legacy runs without them", async () => {
    // Lies in the tax year before, so it adds 2025 to the years but no run to the list.
    await pay("2026-03-31", { taxYearStart: 2025 });
    await pay("2026-09-30", { batchId: "PR-old", taxYearStart: 2026 });
    await pay("2026-10-30", { batchId: "PR-new", taxYearStart: 2026 }, figures);
    const { data } = (await get("/runs?taxYear=2026")).body;
    // The years are sorted here because the response promises no order.
    expect(data.taxYears.toSorted()).toEqual([2025, 2026]);
    const names = [`${joan.firstName} ${joan.lastName}`];
    // The payday of 30 October falls in tax month 7, which runs from 6 October to 5 November.
    expect(data.runs).toMatchObject([
      { batchId: "PR-new", hmrc: 198.8, employerMissing: false, names, periods: [{ number: 7 }] },
      { batchId: "PR-old" },
    ]);

    // With the payrolls gone, equal data can only come from the totals that the first read stored
    // on the runs.
    await Payrolls.deleteMany({ company: office.company._id });
    expect((await get("/runs?taxYear=2026")).body.data).toEqual(data);
    // An operator in place of the year is refused and never reaches the query.
    expect((await get("/runs?taxYear[$gt]=0")).status).toBe(400);
  });

  test("say which payments of a rejected run other runs have made again", async () => {
    const company = office.company;
    const ben = await makeEmployee(company);
    const owner = { createdBy: office.user._id };
    const money = { ...figures, grossSalary: 2000 };
    const rejected = { ...owner, submissionStatus: "rejected" as const };
    // Joan and Ben have equal amounts, so replacing one of them accounts for exactly half of the
    // run.
    await makePayRun(company, {
      ...rejected,
      batchId: "PR-both",
      payDate: "2026-09-30",
      payrolls: [joan, ben].map((employee) => ({ employee, ...money })),
    });
    // A run without `replaced` becomes null, so `toEqual` can also check that nothing is reported
    // for it.
    const partsOf = async (path: string, list: "runs" | "batches") =>
      Object.fromEntries(
        (await get(path)).body.data[list].map(
          ({ batchId, replaced }: { batchId: string; replaced?: { count: number } }) => [
            batchId,
            replaced ?? null,
          ],
        ),
      );
    // A later month, an extra payment and a run for somebody else replace nothing.
    await pay("2026-10-30", { batchId: "PR-october" }, money);
    // Joan is paid on the same day as in the rejected run, but as a supplementary payment, which
    // doesn't stand in for the regular one.
    await pay("2026-09-30", { batchId: "PR-extra" }, { payment: { supplementary: true } });
    expect(await partsOf("/runs?taxYear=2026", "runs")).toMatchObject({ "PR-both": null });

    // 25 September is in the same tax month as 30 September, so this pays Joan's September again,
    // even as a draft.
    await pay("2026-09-25", { batchId: "PR-again", submissionStatus: "draft" }, money);
    // Joan's payment only: Ben's half is still unpaid and isn't counted.
    const part = { count: 1, gross: 2000, cost: 2070, hmrc: 198.8 };
    const expected = { "PR-both": part, "PR-again": null, "PR-october": null, "PR-extra": null };
    expect(await partsOf("/runs?taxYear=2026", "runs")).toEqual(expected);
    expect(await partsOf("/batch", "batches")).toEqual(expected);
  });

  test("each link to their own payrolls", async () => {
    await pay("2026-09-30", { batchId: "PR-first" });
    await pay("2026-10-30");
    // Takes the run's key, not its database id.
    const { body } = await get("?run=PR-first");
    expect(body.data.payrolls).toMatchObject([
      { payrolls: [{ payment: { paymentDate: "2026-09-30" } }] },
    ]);
  });

  test("of one run are listed in its own order", async () => {
    const people = [joan, await makeEmployee(office.company), await makeEmployee(office.company)];
    const payrolls = people.map((employee) => ({ employee }));
    await pay("2026-09-30", { batchId: "PR-all", multi: true, payrolls });
    const { body } = await get("?run=PR-all");
    const listed = body.data.payrolls.map(
      ({ employee }: { employee: { _id: string } }) => employee._id,
    );
    // Made one after another, these would come out reversed if the newest were first, as in the
    // other lists.
    expect(listed).toEqual(people.map(({ id }) => id));
  });
});
