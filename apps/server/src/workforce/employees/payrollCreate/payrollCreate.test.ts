/*
 * Asks a running test API for the pay-run wizard's rows and checks what they say of the stored
 * employees. Before each test another agent signs in with a company, so the employees of one test
 * don't turn up in the rows of the next. A test stores employees, benefits and runs, then requests
 * the rows through `rows` or `rowOf`; some read the record again, to tell what the request stored
 * from what it only derived. The last tests fill the database with copies and count queries,
 * because the number mustn't grow with the employees of a chunk.
 */
import type { Employee, OpeningYtd } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { calculatePayment } from "@quorvex/rules/pay/calculatePayment";
import { idText } from "@quorvex/rules/rti/fieldText";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { payEntry } from "@quorvex/rules/test/payFacts";
import mongoose, { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { EmployeeBenefits } from "../../../records/workforce/employeeBenefits.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
/**
 * Set before each test together with `office`, and read by the helpers when they are called, so
 * the helpers have to run inside a test.
 */
let company: CompanyRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  ({ company } = office);
});

/**
 * Checks the status first, so that a refused request fails here and not later as a puzzling
 * difference between rows. The headers let a test pose as a certain revision of the desktop.
 */
async function rows(headers: Record<string, string> = {}): Promise<PayrollCreateRow[]> {
  const path = `/employees/company/${company.id}/payroll-create`;
  const { status, body } = await api.call("GET", path, { token: office.token, headers });
  expect(status).toBe(200);
  return body.data as PayrollCreateRow[];
}
/**
 * Finds the row by id, not by position: the rows are sorted by name, and the test may have stored
 * other employees before.
 */
async function rowOf(fields: Partial<Employee> = {}): Promise<PayrollCreateRow | undefined> {
  const { id } = await makeEmployee(company, fields);
  return (await rows()).find((row) => row._id === id);
}

test("a row has the record and the server's derived values", async () => {
  // The record's own `benefits` is an object that holds the cars, while the row's `benefits` is
  // the list of benefit records. The car therefore has to appear under `companyCars`, and the list
  // stays empty.
  const row = await rowOf({
    password: "secret",
    salaryType: "hourly",
    hoursTotal: 69.33,
    benefits: { cars: [{ carID: "C1" }] },
  });
  expect(row).toMatchObject({
    firstName: "Joan",
    lastPeriod: 0,
    pensionReliefEffective: null,
    hoursBandEffective: "B",
    workplacePostcodeNeeded: false,
    companyCars: [{ carID: "C1" }],
    companyVans: [],
    benefits: [],
    recentPayrolls: [],
    benefitPayroll: { byId: {}, lastPayDay: null },
    statutoryRates: { "26-27": { standardWeeklyPence: 19_432, lelWeeklyPence: 12_900 } },
  });
  expect(row?.arrearsTaxBands["25-26"]?.england.personalAllowance).toBe(12_570);
  // The first three must never reach a client. The others are optional parts of a row, and this
  // employee has no payroll, no linked job and no leaving date that would add them.
  for (const left of ["password", "ninoHmac", "runLock", "lastPayroll", "niLinked", "palInfo"]) {
    expect(row).not.toHaveProperty(left);
  }
  // The employee's record isn't touched: the method comes from the company's scheme, which is read
  // afresh with each request.
  await Companies.updateOne({ _id: company._id }, { pensionScheme: { reliefMethod: "net_pay" } });
  expect((await rows())[0]).toMatchObject({ pensionReliefEffective: "net_pay" });
});

test("the letters of the whole tax year decide on the workplace postcode", async () => {
  const nic = {
    grossEarnings: 1,
    atLEL: 0,
    lelToPT: 0,
    ptToUEL: 0,
    employeeNIC: 0,
    employerNIC: 0,
  };
  // The current letter is A in both cases, so F is the one that can ask for a postcode. It stands
  // in `nicEarlier`, which shows that the letters before the latest one count too.
  const openingYtd = (taxYearStart: number) =>
    ({
      taxYearStart,
      lastPayDate: "2026-05-01",
      nic: { ...nic, letter: "A" },
      nicEarlier: [{ ...nic, letter: "F" }],
    }) as Employee["openingYtd"];
  const needed = async (fields: Partial<Employee>) =>
    (await rowOf(fields))?.workplacePostcodeNeeded;
  // The same opening figures count when they belong to 2026-27 and are ignored when they belong to
  // 2025-26, since only the letters of the current tax year are reported.
  expect(await needed({ nicCategory: "A", openingYtd: openingYtd(2026) })).toBe(true);
  expect(await needed({ nicCategory: "A", openingYtd: openingYtd(2025) })).toBe(false);
  // The last name sorts before those of the two employees above, which makes this row the first.
  // Its record has the letter A alone; the N comes from the payroll of 30 April.
  const paid = await makeEmployee(company, { nicCategory: "A", lastName: "Aa" });
  const payrolls = [{ employee: paid, NIlettersAndValues: { niLetter: "N" } as never }];
  await makePayRun(company, { payDate: "2026-04-30", payrolls });
  expect((await rows())[0]).toMatchObject({ _id: paid.id, workplacePostcodeNeeded: true });
});

test("sickness without a last day ends in the row when a leave begins, and stays open in the record", async () => {
  const absences = [{ start: "2026-05-04", end: null }];
  const statutoryMaternityPay = { status: true, startDate: "2026-06-01", totalWeeks: 39 };
  const row = await rowOf({ statutorySickPay: { absences }, statutoryMaternityPay });
  // The open sickness gets the day before the leave as its last day: the leave starts on 1 June,
  // so it ends on 31 May.
  expect(row?.statutorySickPay?.absences).toMatchObject([
    { start: "2026-05-04", end: "2026-05-31" },
  ]);
  // Read from the database again, because the end is derived for the row and must not be written
  // back.
  const stored = await Employees.findById(row?._id).lean();
  expect(stored?.statutorySickPay?.absences).toMatchObject(absences);
});

test("an older desktop is told up to which day other software paid a leave", async () => {
  const nic = { letter: "A" };
  const opening = { taxYearStart: 2026, lastPayDate: "2026-08-28", smp: 4500, nic };
  const openingYtd = opening as OpeningYtd;
  const leave = { status: true, startDate: "2026-06-08" };
  await makeEmployee(company, { openingYtd, statutoryMaternityPay: leave });
  // An absent day becomes null, so that both revisions can be compared in one list.
  const paidBefore = async (revision: string) =>
    (await rows({ "x-client-rev": revision }))[0]?.statutoryMaternityPay?.paidBefore ?? null;
  // Revision 60 gets the last pay date of the opening figures, 28 August, which lies after the
  // start of the leave on 8 June. Revision 61 is the first that gets no such day.
  expect([await paidBefore("60"), await paidBefore("61")]).toEqual(["2026-08-28", null]);
});

test("a rejected payment is named until another run has paid the period", async () => {
  const employee = await makeEmployee(company);
  const payrolls = [{ employee }];
  // Undefined when the row has no rejected payments, because the field is then left out and isn't
  // an empty list.
  const rejectedOf = async () => (await rows())[0]?.rejectedPayments;
  await makePayRun(company, { payDate: "2026-09-30", payrolls, submissionStatus: "rejected" });
  await makePayRun(company, { payDate: "2026-10-30", payrolls });
  // It reports the year to date again and pays nothing.
  const correction = { employee, payment: { ytdCorrection: { reason: "A" } } };
  // 2 October lies in the same tax month as the rejected 30 September, 6 September to 5 October.
  // An ordinary payment on that day would replace the rejected one, but a correction must not.
  await makePayRun(company, { payDate: "2026-10-02", payrolls: [correction] });
  const range = { start: "2026-09-06", end: "2026-10-05" };
  // HMRC has October's, which doesn't count it.
  expect(await rejectedOf()).toMatchObject([
    { paymentDate: "2026-09-30", range, isOvertaken: true },
  ]);
  // The same day again, now with a real payment. A draft is enough to count as paying the period,
  // so the rejected payment is no longer named.
  await makePayRun(company, { payDate: "2026-10-02", payrolls, submissionStatus: "draft" });
  expect(await rejectedOf()).toBeUndefined();
});

test("a rejected payment says what it paid, and whether others in its run were paid again", async () => {
  const [joan, tom] = [await makeEmployee(company), await makeEmployee(company)];
  // Different employees in one run: the net pay has to be the one of the employee whose row it is,
  // and 2,297.44 is given to Tom alone.
  const payrolls = [{ employee: joan }, { employee: tom, netSalary: 2297.44 }];
  const payDate = "2026-10-30";
  await makePayRun(company, { payDate, payrolls, submissionStatus: "rejected" });
  const rejectedOf = async () =>
    (await rows()).find(({ _id }) => _id === tom.id)?.rejectedPayments?.[0];
  expect(await rejectedOf()).toMatchObject({ netSalary: 2297.44 });
  expect(await rejectedOf()).not.toHaveProperty("isPartlyReplaced");
  // Pays Joan again but not Tom. His rejected payment remains, and now says that a part of its run
  // has been replaced.
  await makePayRun(company, { payDate, payrolls: [{ employee: joan }] });
  expect(await rejectedOf()).toHaveProperty("isPartlyReplaced", true);
});

test("items used by a rejected run are available to its replacement", async () => {
  // Two kinds of one-off items, which are tied to a run in different ways: the lump sum holds the
  // id of its payroll, while the run's `undo` lists the benefit.
  const lumpSum = { _id: new Types.ObjectId(), type: "A", amount: 900 } as const;
  const employee = await makeEmployee(company, { trivialCommutationPayments: [lumpSum] });
  const gift = await EmployeeBenefits.create({
    employee: employee._id,
    company: company._id,
    category: "vouchers",
    amount: 100,
    paymentFrequency: "one-time",
    effectiveDate: new Date("2026-10-06"),
    includeInPayroll: false,
    isActive: true,
    createdBy: new Types.ObjectId(),
  });
  const undo = { oneTimeBenefitIds: [gift._id] };
  const { payrolls, run } = await makePayRun(company, {
    payDate: "2026-10-20",
    submissionStatus: "rejected",
    payrolls: [{ employee, undo }],
  });
  // The lump sum is linked by hand to the payroll that the run has just created, as the id isn't
  // known before.
  const linked = { "trivialCommutationPayments.0.payrollId": payrolls[0]?._id };
  await Employees.updateOne({ _id: employee._id }, { $set: linked });
  // While the run is rejected, the gift counts as payrolled again although its record says
  // `includeInPayroll: false`, and the link of the lump sum is cleared. Both are changes to the
  // row alone, which is why accepting the run below brings the stored link back.
  expect((await rows())[0]).toMatchObject({
    benefits: [{ _id: gift.id, includeInPayroll: true }],
    trivialCommutationPayments: [{ payrollId: null }],
  });
  await run.updateOne({ submissionStatus: "accepted" });
  expect((await rows())[0]).toMatchObject({
    benefits: [],
    trivialCommutationPayments: [{ payrollId: payrolls[0]?.id }],
  });
});

test("the payrolls, and what they have taken of each benefit", async () => {
  const employee = await makeEmployee(company);
  // Creates a benefit that is ongoing from the start of the tax year. `fields` is spread last, so
  // a case can replace any of these values.
  const benefit = (fields: object) =>
    EmployeeBenefits.create({
      employee: employee._id,
      company: company._id,
      createdBy: office.user._id,
      amount: 50,
      effectiveDate: "2026-04-06",
      recurrenceType: "ongoing",
      ...fields,
    });
  // The benefits differ in what decides on their place: payrolled, paid to the employee, active,
  // and medical or not. Those that must not appear anywhere aren't kept in a variable.
  const gym = await benefit({ category: "gym_membership" });
  const voucher = { category: "vouchers", includeInPayroll: false };
  const ownVoucher = await benefit({
    ...voucher,
    paidToEmployee: false,
    effectiveDate: "2026-09-01",
  });
  await benefit({ ...voucher, paidToEmployee: true });
  await benefit({ category: "gym_membership", isActive: false });
  // The wizard says that it has to be payrolled from April 2027 on.
  const cover = { category: "medical_insurance", includeInPayroll: false, paidToEmployee: false };
  const ownCover = await benefit({ ...cover, effectiveDate: "2026-08-01" });
  await benefit({ ...cover, paidToEmployee: true });
  const payrolledCover = await benefit({
    ...cover,
    includeInPayroll: true,
    effectiveDate: "2026-07-01",
  });
  // What one payroll took of the gym membership: 50 for the period, of 600 a year.
  const taken = {
    id: gym.id,
    category: "gym_membership",
    annual: 600,
    done: 0,
    period: 50,
    cash: false,
  };
  // The first pay date lies in the tax year 2025-26 and the other two in 2026-27.
  for (const payDate of ["2026-03-27", "2026-04-30", "2026-05-29"]) {
    const payrolls = [
      { employee, payment: { benefitLines: [taken] }, figuresToDate: { taxablePay: 7 } },
    ];
    await makePayRun(company, { payDate, payrolls });
  }
  const [row] = await rows();
  // The latest effective date comes first: 1 September, 1 July, 6 April. The medical cover that
  // isn't payrolled is listed apart, under `unpayrolledMedical`.
  expect(row?.benefits.map(({ _id }) => _id)).toEqual([ownVoucher.id, payrolledCover.id, gym.id]);
  // Three payrolls took 50 each, but the sum is 100, as the one of March belongs to the previous
  // tax year. It still counts as history and is therefore among the recent payrolls.
  expect(row).toMatchObject({
    unpayrolledMedical: [{ _id: ownCover.id }],
    lastPeriod: 5,
    recentPayrolls: [{ paymentDate: "2026-03-27" }, { paymentDate: "2026-04-30" }, {}],
    lastPayroll: { paymentDate: "2026-05-29", figuresToDate: { taxablePay: 7 } },
    benefitPayroll: { byId: { [gym.id]: 100 }, lastPayDay: "2026-05-29" },
  });
});

test("a row names the tax years in which nobody else can have paid the job", async () => {
  // Employed since 2021 and entered on 7 April 2026, before the company's April run.
  const before = { dateStarted: "2021-09-01", createdAt: "2026-04-07" };
  const ticked = { source: "existing", noEarlierPayIn: 2026 } as const;
  const toMonthly = { from: "W1", to: "M1", effectiveFrom: null, gapDays: 0 } as const;
  // Each key is used as the last name and so labels its row. The second element has the expected
  // years; a case without it expects that no year is named.
  const people: Record<string, [Partial<Employee>, number[]?]> = {
    "in April's records": [before, [2026]],
    "entered after April's run": [{ ...before, createdAt: "2026-06-01" }],
    "entered later, and the clerk knows": [
      { ...before, createdAt: "2026-06-01", starterType: ticked },
      [2026],
    ],
    "whose earlier job of the year isn't known": [
      { ...before, dateStarted: "2026-04-06", starterType: ticked },
    ],
    "paid weekly": [{ ...before, payrollType: "W1" }],
    "paid weekly until June": [
      { ...before, payrollTypeHistory: [{ ...toMonthly, changedAt: "2026-06-01" }] },
    ],
  };
  for (const [lastName, [fields]] of Object.entries(people)) {
    await makeEmployee(company, { lastName, ...fields });
  }
  const named = async () =>
    Object.fromEntries((await rows()).map((row) => [row.lastName, row.noEarlierPayIn]));
  // Without a run in April there is nothing that could show that the employee wasn't paid.
  expect(await named()).toMatchObject({ "in April's records": undefined });

  const employee = await makeEmployee(company, { ...before, lastName: "paid in April" });
  // The run is created on 28 April. A record of 7 April existed by then and was left unpaid, while
  // one of 1 June says nothing about April.
  const april = { payDate: "2026-04-30", createdAt: "2026-04-28", payrolls: [{ employee }] };
  const { run } = await makePayRun(company, april);
  const expected = Object.entries(people).map(([name, [, years]]) => [name, years]);
  // The years appear for the employee who was there and not paid, and for the one where the clerk
  // has ticked it. Who was paid in this very run has no year either.
  expect(await named()).toEqual({ ...Object.fromEntries(expected), "paid in April": undefined });
  // A rejected run proves nothing, so the year that rested on it disappears again.
  await run.updateOne({ submissionStatus: "rejected" });
  expect(await named()).toMatchObject({ "in April's records": undefined });
});

test("in April, last year's pay is still known of a job that was paid here the year before", async () => {
  const employee = await makeEmployee(company, { dateStarted: "2021-09-01" });
  // This payment makes the job known here before 2025-26 begins. The one of June 2025 is then the
  // first of its year, so 2025 is named.
  await makePayRun(company, { payDate: "2024-06-28", payrolls: [{ employee }] });
  await makePayRun(company, { payDate: "2025-06-30", payrolls: [{ employee }] });
  expect(await rows()).toMatchObject([{ noEarlierPayIn: [2025] }]);
});

test("leavers are included for a payment after leaving, removed employees are not", async () => {
  const leavingDetails = { status: true, dateOfLeaving: new Date("2026-09-30") };
  const left = await makeEmployee(company, { status: "inactive", leavingDetails });
  // Inactive without leaving details, which neither branch of the filter for payable employees
  // matches.
  await makeEmployee(company, { status: "inactive", deletedAt: new Date() });
  const payrolls = [{ employee: left, leavingDetails: { dateOfLeaving: "2026-09-30" } }];
  await makePayRun(company, { payDate: "2026-09-30", payrolls });
  const palInfo = { leavingDate: "2026-09-30", finalPayDate: "2026-09-30", finalAccepted: true };
  // The list must have exactly one element to match, which also proves that the removed employee
  // isn't in it.
  expect(await rows()).toMatchObject([{ _id: left.id, leavingDateReported: true, palInfo }]);
});

test("of a person's pay at a linked company only the figures are given", async () => {
  const agentId = office.user._id;
  // Both companies get the same group, and the two employees the same National Insurance number.
  // Together these link the jobs.
  const niAssociation = { groupId: new Types.ObjectId(), setAt: new Date(), setBy: agentId };
  await Companies.updateOne({ _id: company._id }, { niAssociation });
  const linked = await makeCompany({ agentId, niAssociation });
  const nicNumber = "AB300001C";
  const there = await makeEmployee(linked, { nicNumber });
  await makePayRun(linked, { payDate: "2026-09-30", payrolls: [{ employee: there }] });
  const row = await rowOf({ nicNumber });
  expect(row?.niLinked).toMatchObject({
    records: [{}],
    rows: [{ paymentDate: "2026-09-30", rec: 0 }],
  });
  // The id has to be gone from the response, not merely empty.
  expect(row?.niLinked?.rows[0]).not.toHaveProperty("payrollId");
  // Searches the whole row as text, so that the other company's id can't slip through in a field
  // that this test doesn't know.
  expect(JSON.stringify(row)).not.toContain(linked.id);
});

test("who left and is taken on again in one tax month pays NICs on both payments together", async () => {
  const nicNumber = "AB300001C";
  // 11 and 30 September both lie in the tax month from 6 September to 5 October, so the earnings
  // have to be added up.
  const leavingDetails = { status: true, dateOfLeaving: new Date("2026-09-11") };
  const left = await makeEmployee(company, { nicNumber, status: "inactive", leavingDetails });
  // 15 % of what is above the secondary threshold of 417.
  const inPeriod = { nicEarnings: 727.25, eeNIC: 0, erNIC: 46.54, letter: "A" } as never;
  const payrolls = [{ employee: left, payment: { inPeriod } }];
  await makePayRun(company, { payDate: "2026-09-11", payrolls });
  const again = { nicNumber, taxCode: "BR", basisNonCumulative: true, nicCategory: "A" } as const;
  const row = await rowOf({ ...again, fixedSalary: 8727 });
  // The entry needs the id of the new record, not that of the one who left, although both are the
  // same person.
  const entry = { ...payEntry("2026-09-30", 727.25), employeeId: idText(row?._id) };
  const result = row && calculatePayment({ ...row, hoursBandEffective: "D" }, entry, config);
  // Of 1,454.50: 8 % of what is above 1,048, and 15 % of what is above 417, less the 46.54. Half a penny is dropped.
  expect(result).toMatchObject({
    payroll: { payment: { inPeriod: { eeNIC: 32.52, erNIC: 109.08 } } },
  });
});

/** Eight weeks of £500 before a child that is expected on 1 February 2027. */
async function expecting(fields: object = {}): Promise<EmployeeRecord> {
  const relevantDate = "2027-02-01";
  const leave = { status: true, relevantDate, awePending: true, startDate: new Date("2027-01-04") };
  const statutoryMaternityPay = { ...leave, ...fields };
  const employee = await makeEmployee(company, { payrollType: "W1", statutoryMaternityPay });
  // The runs are made out of date order, 4 September before 4 August and so on, so a correct
  // average can't depend on the order in which they were stored.
  for (const day of ["04", "11", "18", "25"].flatMap((one) => [
    `2026-09-${one}`,
    `2026-08-${one}`,
  ])) {
    const payment = { payFreq: "W1", inPeriod: { nicEarnings: 500 } as never } as const;
    await makePayRun(company, { payDate: day, payrolls: [{ employee, payment }] });
  }
  return employee;
}
/**
 * Reads the stored leave, not the row's, to show what the request has written.
 */
const leaveOf = async ({ _id }: EmployeeRecord) =>
  (await Employees.findById(_id).lean<Employee>())?.statutoryMaternityPay;

test("leave earnings whose relevant period is over are stored before the row is built", async () => {
  const due = await expecting();
  // The child is expected four months later, so the relevant period isn't over and the earnings
  // have to stay pending.
  const later = await expecting({ relevantDate: "2027-06-01" });
  // Earnings that were entered by hand, £10 or 1,000 pence. They must survive although the leave
  // is still marked as pending.
  const own = await expecting({ manualAwe: 10, awe: { num: 1000, den: 1, method: "manual" } });
  // The request has to come before the stored leaves are read below, because it is what stores
  // them.
  const byId = new Map((await rows()).map((row) => [row._id, row.statutoryMaternityPay]));
  expect(await leaveOf(due)).toMatchObject({
    awePending: false,
    awe: { pounds: 500, eligible: true },
  });
  expect(byId.get(due.id)).toMatchObject({ awePending: false, awe: { pounds: 500 } });
  expect(await leaveOf(later)).toMatchObject({ awePending: true, awe: null });
  expect(await leaveOf(own)).toMatchObject({ awe: { num: 1000 } });
});

test("a leave that an earlier release refused by the first pay here waits for its earnings", async () => {
  // The stored average is in pence: £300 a month × 12 ÷ 52 is £69.23 a week, or 6,923. It rests on
  // the first pay here alone, although the job began in 2019.
  const awe = { num: 6923, den: 1, method: "history-short", eligible: false } as never;
  const leave = { status: true, relevantDate: "2027-02-01", startDate: new Date("2027-01-04") };
  const employee = await makeEmployee(company, {
    dateStarted: new Date("2019-05-01"),
    statutoryMaternityPay: { ...leave, awe },
  });
  const payment = { payFreq: "M1", inPeriod: { nicEarnings: 300 } as never } as const;
  await makePayRun(company, { payDate: "2026-09-30", payrolls: [{ employee, payment }] });
  const pending = { awePending: true, awe: null };
  expect((await rows())[0]?.statutoryMaternityPay).toMatchObject(pending);
  // The row and the record have to agree: the refusal is withdrawn in the database as well.
  expect(await leaveOf(employee)).toMatchObject(pending);
});

test("a concurrent edit keeps the figure for its own child", async () => {
  const employee = await expecting();
  // Bound before the spy replaces the method, since the replacement has to call the real one.
  const update = Employees.updateOne.bind(Employees);
  // Before the request's first `updateOne`, another edit moves the relevant date to 1 March; then
  // the update runs with its arguments unchanged. It has to find that the date is no longer the
  // one it calculated for.
  const spy = vi
    .spyOn(Employees, "updateOne")
    .mockImplementationOnce(((...args: [object, object]) =>
      update({ _id: employee._id }, { "statutoryMaternityPay.relevantDate": "2027-03-01" }).then(
        () => update(...args),
      )) as never);
  await rows();
  spy.mockRestore();
  // The new date proves that the edit came in between. Null means that the earnings for 1 February
  // weren't stored for the other child.
  expect(await leaveOf(employee)).toMatchObject({ relevantDate: "2027-03-01", awe: null });
});

/** The number of database queries that `work` makes, or of those that have a text. */
async function queriesOf(work: () => Promise<unknown>, text = ""): Promise<number> {
  let count = 0;
  // The debug hook belongs to the whole mongoose instance and counts queries from anywhere in the
  // process, so nothing else may run beside `work`.
  mongoose.set("debug", (...query: unknown[]) => {
    count += JSON.stringify(query).includes(text) ? 1 : 0;
  });
  await work();
  mongoose.set("debug", false);
  return count;
}

test("a history too large for memory is read and returned in chunks", async () => {
  expect(await rows()).toEqual([]);
  const first = await makeEmployee(company, { payrollType: "W1", dateStarted: "2021-09-01" });
  // Its result isn't needed: it fills what is cached after a first request, so that the count
  // below doesn't include it.
  await rows();
  const queriesForOne = await queriesOf(rows);
  const record = await Employees.findById(first._id).lean().orFail();
  // The copies share the name of the first, so the order falls to `_id`. Ids made one after
  // another increase, and the expected order is that of creation.
  const others = Array.from({ length: 299 }, () => ({ ...record, _id: new Types.ObjectId() }));
  // Goes past the model to the collection, which stores the records just as they were read.
  await Employees.collection.insertMany(others);
  const ids = (await rows()).map(({ _id }) => _id);
  expect(ids).toEqual([first.id, ...others.map(({ _id }) => String(_id))]);
  // Each chunk reads its own employees and history, so 300 weekly employees take more queries than
  // one.
  expect(await queriesOf(rows)).toBeGreaterThan(queriesForOne);
  // The run of a tax year's first period is the same for all chunks.
  expect(await queriesOf(rows, '"payment.payFreq":"W1"')).toBe(2);
});

test("two hundred employees take as many queries as one", async () => {
  const first = await makeEmployee(company);
  const months = ["2026-07-31", "2026-08-28", "2026-09-30"];
  for (const payDate of months) {
    await makePayRun(company, { payDate, payrolls: [{ employee: first }] });
  }
  // Warm-up: authentication caches the account after its first request.
  await rows();
  // Counted with three runs in place, so that the single employee's history takes the same path as
  // that of the two hundred.
  const queriesForOne = await queriesOf(rows);

  const record = await Employees.findById(first._id).lean().orFail();
  const payrolls = await Payrolls.find({ employee: first._id }).lean();
  const others = Array.from({ length: 199 }, () => ({ ...record, _id: new Types.ObjectId() }));
  await Employees.collection.insertMany(others);
  // Each copy gets its own copies of the three payrolls, 597 in all, which differ from the
  // originals in their id and employee.
  const paid = others.flatMap(({ _id: employee }) =>
    payrolls.map((payroll) => ({ ...payroll, _id: new Types.ObjectId(), employee })),
  );
  await Payrolls.collection.insertMany(paid);

  expect(await queriesOf(rows)).toBe(queriesForOne);
  // An equal count would also result if the copied payrolls weren't found. The last row, that of a
  // copy, shows that they were.
  expect((await rows()).at(-1)?.recentPayrolls).toHaveLength(3);
});
