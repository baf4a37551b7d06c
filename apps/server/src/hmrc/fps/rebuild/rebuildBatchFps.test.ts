/*
 * Runs rebuildBatchFps on runs stored in a test database and checks the validation, the FPS and
 * the ID lists that it returns. The hooks set up a company, its agent and Joan, payJoan stores a
 * run that pays her, and outcome reduces a rebuild to its status, code and reason for comparison
 * with stopped. Many tests rebuild one run several times and change a stored record in between, so
 * each expectation depends on the steps before it. A rebuild and its storing are separate calls,
 * and two tests use the gap between them.
 */
import type { Employee } from "@quorvex/contracts/employee";
import mongoose, { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { basisKey } from "../../../workforce/niAssociation/linkedRows.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { UserRecord } from "../../../records/accounts/users.ts";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { makeTeamMember, makeUser } from "../../../../test/people.ts";
import {
  type PaidPerson,
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../../../test/reportableRuns.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { rebuildBatchFps } from "./rebuildBatchFps.ts";
import { storeRebuild } from "./storeRebuild.ts";
import { deriveSubmissionStatus } from "./validation.ts";

/**
 * This payday is in tax month 7, which runs from 6 October to 5 November, so payments on 9 or 28
 * October fall in the same tax month.
 */
const OCTOBER = "2026-10-30";

let database: TestDatabase;
let agent: UserRecord;
let company: CompanyRecord;
/**
 * Some tests assign another record to this variable. payJoan reads it at the time of the call, so
 * the assignment has to come before the payment.
 */
let joan: EmployeeRecord;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
// Joan is created in the company of the line above, so these two steps can't run side by side.
beforeEach(async () => {
  ({ agent, company } = await reportingCompany());
  joan = await reportableEmployee(company, { firstName: "Joan", lastName: "Low" });
});

type Run = Parameters<typeof payReportably>[3];

async function payJoan(payDate: string, run: Run = {}, paid: Omit<PaidPerson, "employee"> = {}) {
  const made = await payReportably(company, payDate, [{ employee: joan, ...paid }], run);
  // The ID is returned as a string because the rebuild's lists, such as starterPayrollIds, are
  // compared with strings.
  return { ...made, payrollId: String(made.payrolls[0]?._id) };
}

/** The run's resulting status and blocking code. */
async function outcome(run: Parameters<typeof rebuildBatchFps>[0]) {
  const { fpsValidation } = await rebuildBatchFps(run);
  // A validation without a code gives an empty detail, so a test can expect "" where no check with
  // a code may stop the run.
  const { detail = "", reasonEn } = fpsValidation;
  return { status: deriveSubmissionStatus(fpsValidation), detail, reasonEn };
}

/**
 * The status is the one derived from the validation, not the one stored on the run. A rejected run
 * that is blocked also gives "draft" here.
 */
const stopped = (detail: string, about = "Joan Low") => ({
  status: "draft",
  detail,
  reasonEn: expect.stringContaining(about),
});

describe("a run without faults", () => {
  test("is ready, and tells its callers what the FPS carries", async () => {
    // The record has the ID NEW while HMRC holds OLD, so the FPS has to report a change of ID. The
    // passport number and the partner fill the other lists that the rebuild returns.
    joan = await reportableEmployee(company, {
      passportNo: "P123",
      payrollId: "NEW",
      payrollIdHmrc: { id: "OLD", source: "fps", payeRef: "123/A246", at: new Date() },
      partnerDetails: { forename: "Ann", surname: "Low" },
    });
    const { run, payrollId } = await payJoan(OCTOBER, {}, { payment: { shPPYTD: 100 } });
    const { fpsJSON, fpsValidation, ...rest } = await rebuildBatchFps(run);
    expect(fpsValidation).toMatchObject({ validated: true, taxYear: "26-27", valid: true });
    expect(fpsJSON?.employeeData).toMatchObject([
      { payId: "NEW", payIdChgd: { oldPayrollId: "OLD" }, passportNumber: "P123" },
    ]);
    // These lists tell the caller which payrolls carry a starter, a partner or a passport number.
    // hmrcSeen is the ID on the employee's record when the plan was made, here OLD, the same as
    // the old ID that the FPS carries.
    expect(rest).toMatchObject({
      payrolls: [{ payment: { paymentDate: OCTOBER } }],
      starterPayrollIds: [],
      partnerPayrollIds: [payrollId],
      passportPayrolls: [{ id: payrollId, key: "P123" }],
      payIds: [{ payId: "NEW", oldPayId: "OLD", indicator: true, hmrcSeen: "OLD" }],
    });
  });

  test("is sent by its creator's agent, and by the company's new agent after a transfer", async () => {
    const director = { jobTitle: "Director", director: { code: "AN" as const }, lastName: "First" };
    // This record is created first but has the job title in lower case. directorOf looks for
    // exactly "Director" and takes the oldest match, so it has to pass over Lower and choose First
    // before Second.
    await reportableEmployee(company, { ...director, lastName: "Lower", jobTitle: "director" });
    await reportableEmployee(company, director);
    await reportableEmployee(company, { ...director, lastName: "Second" });
    const member = await makeTeamMember({ agentId: agent._id });
    // The run holds the member's ID and not the agent's, so agentOfRun finds no agent directly and
    // goes through the team record to AG-1.
    const { run } = await payJoan(OCTOBER, { createdBy: member._id });
    const header = async () => {
      const { fpsJSON } = await rebuildBatchFps(run);
      return [fpsJSON?.agent?.agentId, fpsJSON?.principal?.contact.name?.surname];
    };
    expect(await header()).toEqual(["AG-1", "First"]);
    const next = await makeUser({ payeAgentIdCode: "AG-2" });
    // The run still names the same member. agentOfRun sees that the company's agent is now a
    // different one and prefers it, while the director stays the same.
    await Companies.updateOne({ _id: company._id }, { agentId: next._id });
    expect(await header()).toEqual(["AG-2", "First"]);
  });

  test("is read in as many queries for thirty people as for one", async () => {
    const people = await Promise.all(
      Array.from({ length: 30 }, () =>
        reportableEmployee(company, {
          starterType: { source: "checklist", declaration: "A", letter: "A" },
          dateStarted: new Date("2026-10-01"),
        }),
      ),
    );
    const starter = { startDate: "2026-10-01", startDec: "A" as const };
    const paid = people.map((employee) => ({ employee, payroll: { starter } }));
    // One person is in the first run and the other 29 are in the second. A query made per employee
    // would show up as a higher count for the second run.
    const few = await payReportably(company, OCTOBER, paid.slice(0, 1));
    const many = await payReportably(company, OCTOBER, paid.slice(1));
    const queriesOf = async (run: typeof few.run) => {
      let queries = 0;
      // The debug hook belongs to the whole mongoose instance and counts whatever runs while it is
      // set. The two runs are therefore measured one after the other, and the hook is removed
      // before the count is returned.
      mongoose.set("debug", () => {
        queries += 1;
      });
      // A run that stops early could need fewer queries, so the counts are compared just for runs
      // that get through to "ready".
      expect(await outcome(run)).toMatchObject({ status: "ready" });
      mongoose.set("debug", false);
      return queries;
    };
    expect(await queriesOf(many.run)).toBe(await queriesOf(few.run));
  });
});

describe("what stops a run", () => {
  test("a missing company or missing payrolls", async () => {
    const { run } = await payJoan(OCTOBER);
    await Payrolls.deleteMany({ company: company._id });
    const { payrolls, fpsValidation } = await rebuildBatchFps(run);
    expect(payrolls).toEqual([]);
    expect(fpsValidation).toEqual({
      validated: false,
      error: true,
      reason: "Bu batch için payroll bulunamadı.",
      reasonEn: "No payroll found for this batch.",
    });
    // This changes the run in memory without saving it. The payrolls are already deleted, so both
    // faults are present and the missing company is the one that is named.
    run.company = new Types.ObjectId();
    expect(await outcome(run)).toMatchObject({ detail: "", reasonEn: "Company not found." });
  });

  test("a period that no longer matches the payday", async () => {
    const { run, payrollId } = await payJoan(OCTOBER);
    const number = "payment.period.number";
    // A payday on 30 October belongs to month 7, so a stored period number of 8 contradicts it.
    await Payrolls.updateOne({ _id: payrollId }, { [number]: 8 });
    expect(await outcome(run)).toMatchObject({ detail: `payrolls: ${payrollId}` });
    // A legacy payroll stores its period number elsewhere, and isn't compared.
    await Payrolls.updateOne({ _id: payrollId }, { $unset: { [number]: 1 }, "payment.monthNo": 8 });
    // The number 8 would be wrong here too, but monthNo isn't compared with the payday, so the run
    // is ready.
    expect(await outcome(run)).toMatchObject({ status: "ready" });
  });

  test("a change to a value used in the calculation, until HMRC has the payroll", async () => {
    const recordInputs = { taxCode: "K475" };
    // recordInputs holds the values that the payroll was calculated with. K475 differs from the
    // tax code on Joan's record, which looks the same as a record changed after the calculation.
    const { run, payrollId } = await payJoan(OCTOBER, {}, { payment: { recordInputs } });
    expect((await rebuildBatchFps(run)).fpsValidation).toMatchObject({
      valid: false,
      code: "PAYROLL_EMPLOYEE_CHANGED",
      detail: "Joan Low: taxCode",
      employees: [{ employeeId: joan.id, name: "Joan Low", fields: ["taxCode"] }],
      reasonEn: expect.stringContaining("(tax code)"),
    });
    // Once the payroll is marked as submitted, a difference from the employee's record no longer
    // stops the run.
    await Payrolls.updateOne({ _id: payrollId }, { hmrc: { submitted: true } });
    expect(await outcome(run)).toMatchObject({ status: "ready" });
  });

  test("but not a changed record, once HMRC has a later payroll with that pay in its year to date", async () => {
    const payment = { recordInputs: { taxCode: "K475" }, priorPayrollId: null };
    const { run, payrollId } = await payJoan(OCTOBER, {}, { payment });
    // The later payroll names October's as the one it continues from. When HMRC accepts it,
    // October's pay is already in the year to date there, so the tax code that differs no longer
    // blocks October.
    const later = { payment: { priorPayrollId: payrollId } };
    await payJoan("2026-11-27", { submissionStatus: "accepted" }, later);
    expect(await outcome(run)).toMatchObject({ status: "ready" });
  });

  test("a student loan plan that its tax year doesn't have", async () => {
    await joan.set({ studentLoan: "yes", studentLoanPlan: "05" }).save();
    // The payday is a year earlier than in the other tests, in 25-26, for which plan 05 is
    // refused.
    const { run, payrollId } = await payJoan("2025-10-30");
    expect(await outcome(run)).toEqual(
      stopped("STUDENT_LOAN_PLAN_NOT_IN_YEAR", "Joan Low (Plan 5, 25-26)"),
    );
    const set = (fields: object) => Payrolls.updateOne({ _id: payrollId }, fields);
    // The record still has plan 05, but the check passes over a payroll that is marked as
    // offPayrollWorker.
    await set({ offPayrollWorker: true });
    expect(await outcome(run)).toMatchObject({ detail: "" });
    // The plan on the payroll itself counts before the plan on the record, so 02 passes although
    // the record still says 05.
    const studentLoanRecovered = { planType: "02", amount: 10 };
    await set({ offPayrollWorker: false, "payment.studentLoanRecovered": studentLoanRecovered });
    expect(await outcome(run)).toMatchObject({ detail: "" });
  });

  test("an invalid date of birth: the FPS can't be built, without a server error", async () => {
    const { run } = await payJoan(OCTOBER);
    // The update goes to the driver's collection, because a Mongoose model would cast the value to
    // the schema's type and "unknown" wouldn't reach the database.
    await mongoose.connection
      .collection("employees")
      .updateOne({ _id: joan._id }, { $set: { dateOfBirth: "unknown" } });
    // The rebuild has to resolve with a validation and not reject, so that a caller gets a code
    // even when there is no FPS.
    const { fpsJSON, fpsValidation } = await rebuildBatchFps(run);
    expect(fpsJSON).toBeNull();
    expect(fpsValidation).toMatchObject({ error: true, detail: "FPS_BUILD_FAILED" });
  });

  test("a paid period, which is named before a fault that the build finds", async () => {
    const { run } = await payJoan(OCTOBER, { submissionStatus: "rejected" });
    // The second run pays the same period after the first one was rejected, which makes the first
    // run's period a paid one.
    await payJoan(OCTOBER);
    // This fault alone would give FPS_REF_MISSING, as the next test shows. The paid period has to
    // win, because correcting the reference wouldn't make the run sendable.
    await company.set({ accountOfficeReference: "" }).save();
    expect(await rebuildBatchFps(run)).toMatchObject({
      fpsJSON: null,
      fpsValidation: { detail: "PERIOD_ALREADY_PAID" },
    });
  });

  test("employer's references that HMRC would refuse, each named with its field", async () => {
    await company.set({ accountOfficeReference: "" }).save();
    const { run } = await payJoan(OCTOBER);
    // A missing reference counts as a completed validation with a negative result: validated is
    // true and error is false. It is listed in errors with its field, while xsdErrors stays empty.
    expect((await rebuildBatchFps(run)).fpsValidation).toMatchObject({
      validated: true,
      valid: false,
      error: false,
      xsdErrors: [],
      errors: [{ code: "FPS_REF_MISSING", field: "accountOfficeReference" }],
      detail: "FPS_REF_MISSING",
    });
  });
});

describe("the other runs of the year", () => {
  test("a rejected run whose period was paid since can't be sent, and stays rejected", async () => {
    const { run } = await payJoan(OCTOBER, { submissionStatus: "rejected" });
    // The payday differs by two days, but 28 and 30 October are in the same tax month, so this run
    // pays the period of the rejected one.
    await payJoan("2026-10-28");
    expect(await outcome(run)).toEqual(stopped("PERIOD_ALREADY_PAID"));
    // outcome derives "draft" from the blocked validation, but storing it must keep "rejected" on
    // the run and still save the new reason.
    const stored = await storeRebuild(run, await rebuildBatchFps(run));
    expect(stored).toMatchObject({
      submissionStatus: "rejected",
      fpsValidation: { detail: "PERIOD_ALREADY_PAID" },
    });
  });

  test("the year to date must continue from the previous payroll", async () => {
    const september = await payJoan("2026-09-30", { submissionStatus: "accepted" });
    // priorPayrollId is the payroll whose year to date the new one continues from. The test builds
    // its chains by choosing this link for each month.
    const payOn = (payDate: string, priorPayrollId: string | null, run: Run = {}) =>
      payJoan(payDate, run, { payment: { priorPayrollId } });
    const october = await payOn(OCTOBER, september.payrollId);
    const november = await payOn("2026-11-27", october.payrollId);
    expect(await outcome(november.run)).toMatchObject({ status: "ready" });
    // HMRC rejects October: November's figures hold pay that HMRC doesn't know.
    const setOctober = (submissionStatus: string) =>
      PayrollBatches.updateOne({ _id: october.run._id }, { submissionStatus });
    await setOctober("rejected");
    expect(await outcome(november.run)).toEqual(stopped("YEAR_TO_DATE_MOVED"));
    // October itself continues from September, which HMRC has accepted, so its own figures still
    // hold and it can be sent again.
    expect(await outcome(october.run)).toMatchObject({ status: "ready" });
    // December was created meanwhile and continues from September, so October can no longer be sent.
    await PayrollBatches.deleteOne({ _id: november.run._id });
    const december = await payOn("2026-12-31", september.payrollId);
    expect(await outcome(december.run)).toMatchObject({ status: "ready" });
    // December's figures were made without October's pay. Sending October now would add pay that
    // the later payroll has skipped.
    expect(await outcome(october.run)).toEqual(stopped("YEAR_TO_DATE_SKIPPED"));
    await setOctober("accepted");
    // Now that October is accepted, December should continue from it and not from September, so
    // December is the one that is blocked.
    expect(await outcome(december.run)).toEqual(stopped("YEAR_TO_DATE_MOVED"));
  });

  test("a run that is being sent is not changed", async () => {
    const { run } = await payJoan(OCTOBER);
    const built = await rebuildBatchFps(run);
    // The status changes in the database after the FPS was built, while the run in memory keeps
    // the old one. storeRebuild has to go by the stored status, and it answers null without
    // writing.
    await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "submitting" });
    expect(await storeRebuild(run, built)).toBeNull();
    expect(await PayrollBatches.findById(run._id)).toMatchObject({ fpsValidation: null });
  });
});

describe("companies in association", () => {
  // These are the figures of a monthly payment taken alone. The employer pays 15% of the 583 above
  // the threshold of 417, which is 87.45, and the employee pays nothing because 1,000 is below the
  // employee's threshold.
  const inPeriod = { nicEarnings: 1000, eeNIC: 0, erNIC: 87.45, letter: "A" };

  // Links both companies and pays at the other one. Joan's own payment is left to the caller, who
  // can use the returned key to name the linked payroll as its basis.
  async function payAtBoth() {
    const niAssociation = { groupId: new Types.ObjectId(), setAt: new Date(0), setBy: agent._id };
    // Both companies get the same group ID, and the early date means that they were already linked
    // when the payments were made.
    await company.set({ niAssociation }).save();
    const { company: other } = await reportingCompany({ agentId: agent._id, niAssociation });
    // The shared NI number is what makes the two employee records one person across the companies.
    const there = await reportableEmployee(other, { nicNumber: joan.nicNumber });
    const payment = { inPeriod } as PaidPerson["payment"];
    const accepted = { submissionStatus: "accepted" } as const;
    const linked = await payReportably(
      other,
      "2026-10-28",
      [{ employee: there, payment }],
      accepted,
    );
    return basisKey(linked.payrolls[0]?._id);
  }

  test("a payment depends on what linked companies paid, while they are linked", async () => {
    const key = await payAtBoth();
    const aggregated = { niAggregation: { payrollIds: [key] }, aggregatedEarnings: "yes" as const };
    const { run, payrollId } = await payJoan(
      OCTOBER,
      {},
      { payment: { ...aggregated, inPeriod } as never },
    );
    // The payment is marked as aggregated and names the payroll that was in fact paid at the
    // linked company, so nothing has changed since it was calculated.
    expect(await outcome(run)).toMatchObject({ status: "ready" });
    await Payrolls.updateOne({ _id: payrollId }, { $unset: { "payment.aggregatedEarnings": 1 } });
    expect(await outcome(run)).toEqual(stopped("NI_AGGREGATION_CHANGED"));
    // Now the payment has neither the mark nor a basis. It still stops, because the linked payment
    // exists and isn't taken into account.
    await Payrolls.updateOne({ _id: payrollId }, { $unset: { "payment.niAggregation": 1 } });
    expect(await outcome(run)).toEqual(stopped("NI_AGGREGATION_CHANGED"));
    // A recorded reason for skipping the aggregation is accepted in place of a basis, even without
    // the mark.
    await Payrolls.updateOne({ _id: payrollId }, { "payment.niAggregation": { skipped: "pal" } });
    expect(await outcome(run)).toMatchObject({ status: "ready" });
    await Payrolls.updateOne(
      { _id: payrollId },
      { "payment.niAggregation": aggregated.niAggregation },
    );
    // The payment still names the other company's payroll as its basis, but this company is no
    // longer linked to it.
    await Companies.updateOne({ _id: company._id }, { $unset: { niAssociation: 1 } });
    expect(await outcome(run)).toEqual(stopped("NI_AGGREGATION_CHANGED"));
  });

  test("a later linked payment that depends on this one doesn't block it", async () => {
    await payAtBoth();
    const made = new Date("2020-01-01");
    const payment = { inPeriod, aggregatedEarnings: "yes" } as never;
    const { run, payrollId } = await payJoan(OCTOBER, {}, { payment });
    // Joan's payment gets an early creation time, so the linked payment counts as the later one.
    // The update goes past Mongoose, which treats a createdAt that it manages as immutable.
    await mongoose.connection
      .collection("payrolls")
      .updateOne({ _id: new Types.ObjectId(payrollId) }, { $set: { createdAt: made } });
    // Each was calculated without the other, so one must be recreated.
    expect(await outcome(run)).toEqual(stopped("NI_AGGREGATION_CHANGED"));
    // The filter picks the linked payroll by leaving out this company's own. From here on the
    // later payment names Joan's as its basis, so hers doesn't need to name one in return.
    await Payrolls.updateMany(
      { company: { $ne: company._id } },
      { "payment.niAggregation": { payrollIds: [basisKey(payrollId)] } },
    );
    expect(await outcome(run)).toMatchObject({ status: "ready" });
  });

  test("a payment can depend on the person's other record at the company itself", async () => {
    const { nicNumber } = joan;
    const left = { status: true, dateOfLeaving: new Date("2026-10-09") };
    // No association is set in this test. The two records are tied by their NI number within one
    // company, and the earlier job ended and was paid on 9 October, in the same tax month as
    // Joan's payment.
    const before = await reportableEmployee(company, { nicNumber, leavingDetails: left });
    const payment = { inPeriod, aggregatedEarnings: "yes" } as PaidPerson["payment"];
    const accepted = { submissionStatus: "accepted" } as const;
    const people = [{ employee: before, payment }];
    const { payrolls } = await payReportably(company, "2026-10-09", people, accepted);
    const niAggregation = { payrollIds: [basisKey(payrolls[0]?._id)] };
    const { run } = await payJoan(OCTOBER, {}, { payment: { ...payment, niAggregation } });
    expect(await outcome(run)).toMatchObject({ status: "ready" });
  });

  test("casual pay of the other record at the company is left out, as when the payment was made", async () => {
    const niAssociation = { groupId: new Types.ObjectId(), setAt: new Date(0), setBy: agent._id };
    await company.set({ niAssociation }).save();
    const casual = await reportableEmployee(company, {
      nicNumber: joan.nicNumber,
      payrollType: "IR",
      leavingDetails: { status: true, dateOfLeaving: new Date("2026-10-28") },
    });
    const payment = { inPeriod, payFreq: "IR" } as PaidPerson["payment"];
    const accepted = { submissionStatus: "accepted" } as const;
    await payReportably(company, "2026-10-28", [{ employee: casual, payment }], accepted);
    // Joan's payment has no mark and no basis. It is ready because the casual payment, with the
    // frequency IR, isn't one that it has to be aggregated with.
    const { run, payrollId } = await payJoan(OCTOBER, {}, { payment: { inPeriod } as never });
    expect(await outcome(run)).toMatchObject({ status: "ready" });
    // An earlier release has marked it as aggregated.
    await Payrolls.updateOne({ _id: payrollId }, { "payment.aggregatedEarnings": "yes" });
    expect(await outcome(run)).toEqual(stopped("NI_AGGREGATION_CHANGED"));
  });

  test("two records of one person in one run don't wait for each other", async () => {
    const niAssociation = { groupId: new Types.ObjectId(), setAt: new Date(0), setBy: agent._id };
    await company.set({ niAssociation }).save();
    const again = await reportableEmployee(company, { nicNumber: joan.nicNumber });
    const payment = { inPeriod, aggregatedEarnings: "yes" } as PaidPerson["payment"];
    // The leaving date ends one of the two jobs. Without it the person would have two current jobs
    // in one FPS, and the pre-checks would stop the run with DUPLICATE_EMPLOYMENT_NINO.
    const payroll = { leavingDetails: { dateOfLeaving: "2026-10-09" } };
    const both = [
      { employee: joan, payment, payroll },
      { employee: again, payment },
    ];
    // Both payments are marked as aggregated and neither names a basis. If each needed the other
    // one to be settled first, the run could never be sent.
    const { run } = await payReportably(company, OCTOBER, both);
    expect(await outcome(run)).toMatchObject({ status: "ready" });
  });
});

describe("a new starter", () => {
  const starter = { startDate: "2026-10-01", startDec: "A" as const };
  const payroll = { starter };
  // This hook runs after the outer one and replaces its Joan. The start date and the letter A
  // match the starter details on the payroll, because a difference would stop the run with
  // STARTER_CHANGED.
  beforeEach(async () => {
    joan = await reportableEmployee(company, {
      firstName: "Joan",
      lastName: "Low",
      starterType: { source: "checklist", declaration: "A", letter: "A" },
      dateStarted: new Date("2026-10-01"),
    });
  });

  test("is reported by the first payroll and by no other", async () => {
    const october = await payJoan(OCTOBER, {}, { payroll });
    const { fpsJSON, starterPayrollIds } = await rebuildBatchFps(october.run);
    expect(starterPayrollIds).toEqual([october.payrollId]);
    expect(fpsJSON?.employeeData[0]?.starter).toEqual(starter);

    // November's payroll has the starter details as well. While October isn't sent, it is unclear
    // which of the two will report the start, so November has to wait and names October's payday.
    const november = await payJoan("2026-11-27", {}, { payroll });
    expect(await outcome(november.run)).toEqual(
      stopped("STARTER_EARLIER_UNSENT", "Joan Low (2026-10-30)"),
    );
    const setOctober = (submissionStatus: string) =>
      PayrollBatches.updateOne({ _id: october.run._id }, { submissionStatus });
    await setOctober("pending");
    expect(await outcome(november.run)).toEqual(stopped("STARTER_PENDING"));
    await setOctober("accepted");
    // HMRC has the start from October, so November is free to go and its list of starters is
    // empty, although its payroll still holds the details.
    expect((await rebuildBatchFps(november.run)).starterPayrollIds).toEqual([]);
  });

  test("can start up to 30 days after the day of the submission", async () => {
    const startsOn = async (startDate: string) => {
      // The record and the payroll get the same date, so the distance to the start is the only
      // thing that changes between the calls.
      await joan.set({ dateStarted: new Date(startDate) }).save();
      const { run } = await payJoan(
        OCTOBER,
        {},
        { payroll: { starter: { ...starter, startDate } } },
      );
      const answer = await outcome(run);
      // Without this, the next call would find an earlier run that pays the same period and holds
      // the same starter.
      await PayrollBatches.deleteOne({ _id: run._id });
      return answer;
    };
    expect(await startsOn("2026-11-25")).toMatchObject({ status: "ready" });
    // The date in the message is the first day on which the run can be sent: 26 November less 30
    // days is 27 October. A start on 25 November passes because its limit is one day earlier.
    expect(await startsOn("2026-11-26")).toEqual(
      stopped("STARTER_TOO_FAR_AHEAD", "Joan Low (2026-10-27)"),
    );
  });

  test("whose answers have changed needs a new payroll", async () => {
    const october = await payJoan(OCTOBER, {}, { payroll });
    // The payroll was made with the declaration A, so the new letter on the record no longer
    // agrees with it.
    await joan.set({ "starterType.letter": "B" }).save();
    expect(await outcome(october.run)).toEqual(stopped("STARTER_CHANGED"));
    const previousEmployment = {
      payToDate: 500,
      taxToDate: 10,
      usePreviousPay: true,
      taxYearStart: 2026,
    };
    // The letter is A again, which clears the first fault. The P45 figures are new, however, and
    // the payroll doesn't show that it used them.
    await joan.set({ starterType: { source: "p45", letter: "A" }, previousEmployment }).save();
    expect(await outcome(october.run)).toEqual(stopped("STARTER_P45_CHANGED"));
    // These are the figures on the record, 500 and 10, so the payroll now counts as calculated
    // with them.
    const previousPayUsed = { pay: 500, tax: 10 };
    await Payrolls.updateOne(
      { _id: october.payrollId },
      { "payment.previousPayUsed": previousPayUsed },
    );
    expect(await outcome(october.run)).toMatchObject({ status: "ready" });
    // The earlier job of somebody who isn't new here.
    await Payrolls.updateOne({ _id: october.payrollId }, { starter: {} });
    await joan.set({ "starterType.source": "existing" }).save();
    expect(await outcome(october.run)).toMatchObject({ status: "ready" });
    // The payroll used 10 as the earlier tax and the record now says 11. The comparison applies to
    // an existing employee too, even with no starter details on the payroll.
    await joan.set({ "previousEmployment.taxToDate": 11 }).save();
    expect(await outcome(october.run)).toEqual(stopped("STARTER_P45_CHANGED"));
  });

  test("who worked here before gives a warning until HMRC has the leaving date", async () => {
    const { nicNumber } = joan;
    const leavingDetails = { status: true, dateOfLeaving: new Date("2026-09-30") };
    // The earlier record has Joan's NI number and a leaving date, but no payroll has reported that
    // date to HMRC yet.
    const before = await reportableEmployee(company, {
      nicNumber,
      payrollId: "WAS",
      leavingDetails,
    });
    const { run } = await payJoan(OCTOBER, {}, { payroll });
    const { fpsValidation } = await rebuildBatchFps(run);
    expect(deriveSubmissionStatus(fpsValidation)).toBe("ready");
    expect(fpsValidation.warnings).toMatchObject([
      { code: "REHIRE_LEAVER_PENDING", payrollId: joan.payrollId, previousPayrollId: "WAS" },
    ]);
    // The leaving date has to be on a payroll in an accepted run. The date on the employee's
    // record was there before and didn't end the warning.
    const left = { leavingDetails: { dateOfLeaving: "2026-09-30" } };
    const final = [{ employee: before, payroll: left }];
    await payReportably(company, "2026-09-30", final, { submissionStatus: "accepted" });
    expect((await rebuildBatchFps(run)).fpsValidation.warnings).toEqual([]);
  });
});

describe("payroll IDs", () => {
  // Builds the ID that HMRC holds for an employee, together with the PAYE reference it was
  // reported under. The cast is needed because more can be any object.
  const atHmrc = (id: string, more: object = {}) =>
    ({
      id,
      source: "fps",
      payeRef: "123/A246",
      at: new Date(),
      ...more,
    }) as Employee["payrollIdHmrc"];

  // The first tax month runs from 6 April to 5 May, so the first two rows are its limits and 6 May
  // is already outside. In the last row the user's confirmation lifts the stop within the month.
  test.each([
    ["2026-04-06", {}, "PAY_ID_UNKNOWN_OLD_MONTH1"],
    ["2026-05-05", {}, "PAY_ID_UNKNOWN_OLD_MONTH1"],
    ["2026-05-06", {}, ""],
    ["2026-05-05", { firstMonthAck: true }, ""],
  ])("a change without the old ID on %s, confirmed %o: %s", async (payDate, more, detail) => {
    const source = "previous-software";
    const held = atHmrc("", { source, unknownOld: true, ...more });
    await Employees.updateOne({ _id: joan._id }, { payrollIdHmrc: held });
    const { run } = await payJoan(payDate);
    expect(await outcome(run)).toMatchObject({ detail });
  });

  test("one ID in two spellings stops a run, unless HMRC knows both people", async () => {
    await joan.set({ payrollId: "HD-1" }).save();
    // payrollIdKey gives HD-1 and hd01 the same key. Just Joan is paid in this run, so the message
    // is about her and names the other holder, who needn't be in the run.
    const other = await reportableEmployee(company, { lastName: "Other", payrollId: "hd01" });
    const { run } = await payJoan(OCTOBER);
    expect(await outcome(run)).toEqual(stopped("PAY_ID_SHARED", "Joan Low (HD-1 = Joan Other)"));
    // An employee removed before being reported has no ID at HMRC.
    await other.set({ deletedAt: new Date() }).save();
    expect(await outcome(run)).toMatchObject({ status: "ready" });
    // The other employee is still removed, but an ID known to HMRC makes the record count again.
    // Joan's needs to be known as well, because one unknown holder is enough to stop the run.
    await other.set({ payrollIdHmrc: atHmrc("hd01") }).save();
    await joan.set({ payrollIdHmrc: atHmrc("HD-1") }).save();
    expect((await rebuildBatchFps(run)).fpsValidation).toMatchObject({
      valid: true,
      payIdWarnings: [{ code: "PAY_ID_SHARED", payrollId: "HD-1", with: "Joan Other" }],
    });
  });
});

describe("the final submission", () => {
  test("a refused one leaves the FPS without it, and the run a draft", async () => {
    const { run } = await payJoan(OCTOBER, { finalSubmissionChoice: "year" });
    // The payday in October is outside the dates for a final submission. The FPS is still built,
    // without the final part, so the caller gets both the FPS and the reason.
    const { fpsJSON, fpsValidation } = await rebuildBatchFps(run);
    expect(fpsJSON).not.toHaveProperty("finalSubmission");
    expect(fpsValidation).toMatchObject({
      validated: true,
      valid: false,
      detail: "FPS_FINAL_TOO_EARLY",
      errors: [{ field: "FinalSubmission" }],
      reasonEn:
        "The final submission for the year can only be on a payday from 6 March to 5 April.",
    });
  });

  test("a ceased scheme needs all leaving dates, and not reporting it is only a warning", async () => {
    const schemeCeased = { status: true, date: new Date("2026-10-15"), reason: null };
    await company.set({ schemeCeased }).save();
    // Bob isn't paid in this run. The check for leaving dates covers the company's employees and
    // not just those on the FPS.
    const stays = await reportableEmployee(company, { firstName: "Bob", lastName: "Stay" });
    const leavingDetails = { dateOfLeaving: "2026-10-15" };
    const { run } = await payJoan(OCTOBER, {}, { payroll: { leavingDetails } });
    const { fpsValidation } = await rebuildBatchFps(run);
    expect(fpsValidation).toMatchObject({
      valid: true,
      warnings: [{ code: "FPS_CEASED_NOT_MARKED" }],
    });
    // The choice is set on the run in memory, which is where the rebuild reads it. Joan's payroll
    // has a leaving date, so Bob is the one who is missing.
    run.finalSubmissionChoice = "ceased";
    expect(await outcome(run)).toEqual(
      stopped("FPS_CEASED_LEAVER_MISSING", "Missing for: Bob Stay"),
    );
    // An inactive employee no longer needs a leaving date, so the final submission goes through.
    // Ending the scheme also marks the FPS as the last one for the year.
    await stays.set({ status: "inactive" }).save();
    expect((await rebuildBatchFps(run)).fpsJSON?.finalSubmission).toEqual({
      becauseSchemeCeased: "yes",
      dateSchemeCeased: "2026-10-15",
      forYear: "yes",
    });
  });
});
