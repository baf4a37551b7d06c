/*
 * Tests the life of a pension contribution against a running api: its creation from a payroll,
 * single and batch payments, payments carried over when a run is rejected or removed, and the sums
 * on the screens. Most tests make a payroll with pay, turn it into a contribution with
 * contributed, then pay or read it through the routes and check the stored record. Each test
 * starts with its own company and employee. The usual contribution is 158.40, which is 99.00 from
 * the employee and 59.40 from the employer, and many expected figures derive from it.
 */
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { buildPeriodIdentity } from "@quorvex/rules/calendar/payPeriods";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Logs } from "../../../records/core/logs.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { PensionContributions } from "../../../records/workforce/pensionContributions.ts";
import { rejectedOfSameDays } from "../../payrollHistory/replacedPayrolls.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";
import {
  cancelContributions,
  createContributions,
  createFromPayroll,
} from "./payrollContributions.ts";
import { getYTDaid, getYTDValues, updateFPSDataForPayroll } from "./yearToDate.ts";

let api: TestApi;
let office: SignedInOwner;
let joan: EmployeeRecord;
beforeAll(async () => {
  // The server takes this as today. Expectations depend on it: requests without a period leave out
  // the paydays of 2027 that some tests create.
  api = await startTestApi({ QUORVEX_TODAY: "2026-12-26" });
});
afterAll(() => api.stop());
beforeEach(async () => {
  // A new company and employee for each test, so that company-wide lists, counts and sums begin at
  // nothing.
  office = await signedIn("agent");
  joan = await makeEmployee(office.company, { firstName: "Joan", lastName: "Baker" });
});

/**
 * Asks as the office's owner unless another person is given, and sends no body at all when there
 * is none.
 */
const ask = (method: string, path: string, body?: object, as: { token: string } = office) =>
  api.call(method, `/api/pension-contributions${path}`, { token: as.token, ...(body && { body }) });
const read = async (path: string) => (await ask("GET", path)).body;

interface Pay {
  employee?: EmployeeRecord;
  /**
   * The status of the whole run that the payroll is put into; when left out, makePayRun decides.
   */
  status?: SubmissionStatus;
  /** Pounds; the employer's part is added. */
  deducted?: number;
  employer?: number;
  payment?: Partial<PayrollPayment>;
}

/** 99.00 and 59.40, the contributions of a usual month, unless something else is said. */
function payrollOf({ employee = joan, deducted = 99, employer = 59.4, payment }: Pay) {
  const relief = { method: "net_pay", gross: deducted, deducted } as const;
  // The given payment is spread last and replaces defaults field by field. A test that passes its
  // own pensionRelief still gets the default empeePenContribnsPaid unless it names that, too.
  return {
    employee,
    employerPension: employer,
    deductions: { pension: deducted },
    payment: { pensionRelief: relief, empeePenContribnsPaid: deducted, ...payment },
  };
}

/** As a new payroll does, it names the rejected ones that it replaces. */
async function pay(payDate: string, pays: Pay = {}): Promise<Types.ObjectId> {
  const { employee, payment, ...payroll } = payrollOf(pays);
  const payFreq = payment.payFreq ?? "M1";
  // The look-up of rejected payrolls needs the pay period, which follows from payday and
  // frequency: 28 and 30 October are in the same one for M1.
  const period = buildPeriodIdentity(payDate, payFreq, { source: "create" });
  const full = { paymentDate: payDate, payFreq, period, ...payment } as PayrollPayment;
  const sameDays = [{ employee: employee._id, payment: full }];
  // One list comes back for each payroll asked about, and just one is asked about. The default
  // covers an empty answer.
  const [replaces = []] = await rejectedOfSameDays(office.company._id, sameDays);
  // The given payment comes after replaces, so a test can name the replaced payrolls itself
  // instead of using those found.
  const payrollWithFacts = { employee, payment: { replaces, ...payment }, ...payroll };
  const run = { payDate, submissionStatus: pays.status, payrolls: [payrollWithFacts] };
  const { payrolls } = await makePayRun(office.company, run);
  // The new id merely satisfies the type. If no payroll had been made, it would belong to nothing
  // and createFromPayroll would reject it.
  return payrolls[0]?._id ?? new Types.ObjectId();
}

/** The id of the contribution of a payroll. */
async function contributed(payDate: string, pays: Pay = {}): Promise<string> {
  // If no contribution came of the payroll, this would be the text "undefined", and reading it
  // back would fail.
  const made = await createFromPayroll(await pay(payDate, pays), office.user.id);
  return String(made?._id);
}

/**
 * A missing record makes this reject instead of giving null. Plain objects let two readings of a
 * record be compared with toEqual.
 */
const stored = (id: string) => PensionContributions.findById(id).lean().orFail();
const payOver = (id: string, body: object, as?: { token: string }) =>
  ask("POST", `/${id}/mark-paid`, body, as);

/** Silences the error log that refused payments write to. */
async function quietly<T>(work: () => Promise<T>): Promise<T> {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  try {
    return await work();
  } finally {
    // Restored even when the work throws, so that errors of later tests are printed again.
    log.mockRestore();
  }
}

describe("the record of a payroll", () => {
  test("holds what was taken from the pay and what the employer adds", async () => {
    expect(await stored(await contributed("2026-10-28"))).toMatchObject({
      employee: joan._id,
      company: office.company._id,
      year: 2026,
      taxYearStart: 2026,
      month: 10,
      payrollType: "M1",
      payrollDate: new Date("2026-10-28"),
      employeeContribution: 99,
      employerContribution: 59.4,
      totalContribution: 158.4,
      paymentStatus: "pending",
      paymentDetails: { paidAmount: 0, paidDate: null },
      contributionType: "net_pay",
      fpsData: { empeePenContribnsPaid: 99, reportedInFPS: false },
      status: "active",
    });
    // With relief at source, the record holds the 20.40 taken from the pay and not the gross
    // 25.50, so the total is 20.40 + 27.20 = 47.60.
    const relief = { method: "relief_at_source", gross: 25.5, deducted: 20.4 } as const;
    const payment = { pensionRelief: relief, empeePenContribnsNotPaid: 20.4 };
    const atSource = await contributed("2026-11-27", { deducted: 20.4, employer: 27.2, payment });
    expect(await stored(atSource)).toMatchObject({
      employeeContribution: 20.4,
      totalContribution: 47.6,
      contributionType: "relief_at_source",
    });
  });

  test("is marked paid at once with autoPensionPaid, and isn't created without a contribution", async () => {
    const tom = await makeEmployee(office.company, { autoPensionPaid: true });
    // Three payrolls of one run: an ordinary one, one of an employee with autoPensionPaid, and one
    // with nothing from either side.
    const pays = [{}, { employee: tom }, { deducted: 0, employer: 0 }];
    const run = { payDate: "2026-10-28", payrolls: pays.map(payrollOf) };
    const ids = (await makePayRun(office.company, run)).payrolls.map(({ _id }) => _id);
    // A query with $in promises no order. Sorting by _id brings back the order in which the
    // payrolls were made, which the checks by position below need.
    const payrolls = await Payrolls.find({ _id: { $in: ids } })
      .sort({ _id: 1 })
      .lean();
    const made = await createContributions(payrolls, office.user.id);
    // Two records for three payrolls: the one with 0 from both employee and employer gets none.
    expect(made.map(({ paymentStatus }) => paymentStatus)).toEqual(["pending", "paid"]);
    expect(made[1]?.paymentDetails).toMatchObject({
      paidAmount: 158.4,
      paidDate: expect.any(Date),
      paymentMethod: "auto_paid",
    });
    // 11000 is MongoDB's code for a duplicate key. A payroll can have one contribution, so a
    // second attempt is refused by the database.
    await expect(createFromPayroll(String(ids[0]), office.user.id)).rejects.toMatchObject({
      code: 11_000,
    });
    await expect(createFromPayroll(new Types.ObjectId(), office.user.id)).rejects.toThrow(
      "Payroll bulunamadı",
    );

    // The answer is the number of records that were cancelled. The second call finds none left,
    // and cancelled contributions are gone from the pending list.
    expect(await cancelContributions(ids)).toBe(2);
    expect(await cancelContributions(ids)).toBe(0);
    expect((await read(`/pending/${office.company.id}`)).count).toBe(0);
  });
});

describe("paying the provider", () => {
  test("in parts, up to what is owed and never above it", async () => {
    const id = await contributed("2026-10-28");
    const first = await payOver(id, { paidAmount: 100, notes: "First part" });
    expect(first.body).toMatchObject({
      success: true,
      message: "Ödeme başarıyla kaydedildi",
      data: {
        _id: id,
        paymentStatus: "partial",
        paymentDetails: { paidAmount: 100, paymentMethod: "bank_transfer", notes: "First part" },
      },
    });
    // After 100.00, 58.40 is still owed, so 60.00 is refused as a whole and not cut down to fit.
    // The next payment of exactly 58.40 shows that the refused one left no trace.
    expect((await payOver(id, { paidAmount: 60 })).status).toBe(400);
    // Sends no notes, and the notes of the first part are expected to survive. The payday given
    // here becomes the paid date at midnight UTC.
    const rest = { paidAmount: 58.4, paymentMethod: "cheque", paymentDate: "2026-12-01" };
    expect((await payOver(id, rest)).body.data).toMatchObject({
      paymentStatus: "paid",
      paymentDetails: {
        paidAmount: 158.4,
        paidDate: "2026-12-01T00:00:00.000Z",
        paidBy: office.user.id,
        paymentMethod: "cheque",
        notes: "First part",
      },
    });
    // Once everything is paid, even one penny more is refused.
    expect((await payOver(id, { paidAmount: 0.01 })).status).toBe(400);
    // The oldest log entry belongs to the first part, which is why it names 100 and not the 158.40
    // paid in the end.
    expect(await Logs.findOne({ "entity.id": id }).sort({ _id: 1 }).lean()).toMatchObject({
      action: "pension.payment.made",
      entity: { type: "PensionContribution", name: "Joan Baker" },
      meta: { employeeName: "Joan Baker", totalContribution: 158.4, paidAmount: 100 },
    });
  });

  test("is reckoned in pence: 27.20 and 20.40 are 47.60, and 10.30 and 128.30 pay 138.60", async () => {
    // Sums of such amounts in binary floating point can miss the total by a tiny fraction. That
    // would refuse the last payment as too high or leave the contribution partial.
    const id = await contributed("2026-10-28", { deducted: 20.4, employer: 27.2 });
    expect((await payOver(id, { paidAmount: 47.6 })).body.data.paymentStatus).toBe("paid");
    const other = await contributed("2026-11-27", { deducted: 100, employer: 38.6 });
    await payOver(other, { paidAmount: 10.3 });
    expect((await payOver(other, { paidAmount: 128.3 })).body.data.paymentStatus).toBe("paid");
  });

  test("an invalid payment changes nothing", async () => {
    const id = await contributed("2026-10-28");
    const before = await stored(id);
    // Each body stands beside the code it must be answered with. An amount sent as text is
    // refused, not converted.
    const refused = [
      [{ paidAmount: 0 }, "VALIDATION_FAILED"],
      [{ paidAmount: -1 }, "VALIDATION_FAILED"],
      [{ paidAmount: "99" }, "VALIDATION_FAILED"],
      [{}, "VALIDATION_FAILED"],
      [{ paidAmount: 1, paymentDate: "soon" }, "INVALID_ID"],
      [{ paidAmount: 1, paymentMethod: "shells" }, "VALIDATION_FAILED"],
    ] as const;
    await quietly(async () => {
      for (const [body, code] of refused) {
        // The body is compared along with the code so that a failure shows which case it was.
        expect([body, (await payOver(id, body)).body.code]).toEqual([body, code]);
      }
      expect((await payOver(id, { paidAmount: 1, paymentMethod: "shells" })).body.fields).toEqual([
        "paymentDetails.paymentMethod",
      ]);
      // Compared only after the whole list was refused: the record must equal its first reading in
      // every field.
      expect(await stored(id)).toEqual(before);
      // Makes the two kinds of record that no longer count: this one is cancelled, and the next
      // belongs to a rejected run that a second payroll for the same payday replaces. Both must
      // look as if they didn't exist, hence 404 and not 400.
      await cancelContributions([before.payroll]);
      const replaced = await contributed("2026-11-27", { status: "rejected" });
      await contributed("2026-11-27");
      for (const uncounted of [id, replaced]) {
        expect((await payOver(uncounted, { paidAmount: 1 })).status).toBe(404);
      }
    });
  });

  test("concurrent payments of one contribution pay it once", async () => {
    const id = await contributed("2026-10-28");
    // Each request would settle the contribution on its own. Whichever is stored first leaves
    // nothing owing, so the other three must be refused.
    const answers = await quietly(() =>
      Promise.all(Array.from({ length: 4 }, () => payOver(id, { paidAmount: 158.4 }))),
    );
    expect(answers.filter(({ status }) => status === 200)).toHaveLength(1);
    expect((await stored(id)).paymentDetails.paidAmount).toBe(158.4);

    // Four parts of 39.60 make exactly 158.40. Here nobody asks for too much, so no request may
    // fail for arriving together with others, and none may overwrite what another has added.
    const shared = await contributed("2026-11-27");
    const parts = await Promise.all(
      Array.from({ length: 4 }, () => payOver(shared, { paidAmount: 39.6 })),
    );
    expect(parts.map(({ status }) => status)).toEqual([200, 200, 200, 200]);
    expect(await stored(shared)).toMatchObject({
      paymentStatus: "paid",
      paymentDetails: { paidAmount: 158.4 },
    });
  });

  test("requires access to the company", async () => {
    const stranger = await signedIn("agent");
    const id = await contributed("2026-10-28");
    // The answers keep the order of the requests. The second is the office's own request with an
    // id that can't exist, which gives 404; the others come from a stranger to the company and
    // give 403.
    const answers = await Promise.all([
      payOver(id, { paidAmount: 1 }, stranger),
      payOver("none", { paidAmount: 1 }),
      ask("POST", `/batch-payment/${office.company.id}`, {}, stranger),
      ...[`/ytd/${joan.id}`, `/summary/${joan.id}`].map((path) =>
        ask("GET", path, undefined, stranger),
      ),
      ...["dashboard", "pending"].map((path) =>
        ask("GET", `/${path}/${office.company.id}`, undefined, stranger),
      ),
    ]);
    expect(answers.map(({ status }) => status)).toEqual([403, 404, 403, 403, 403, 403, 403]);
    expect(answers[1]?.body.message).toBe("Pension contribution bulunamadı");
    // The stranger's payment of 1.00 would have made this partial.
    expect((await stored(id)).paymentStatus).toBe("pending");
  });
});

describe("a batch payment", () => {
  const batch = async (body: object) => {
    const answer = await ask("POST", `/batch-payment/${office.company.id}`, body);
    // A refused batch has no data, so its three numbers are undefined. That tells it apart from a
    // batch that found nothing and answers with zeros.
    const { total, successful, failed } = answer.body.data ?? {};
    return [total, successful, failed];
  };

  test("pays what is outstanding of the chosen ones, and only here", async () => {
    const [september, october, november] = await Promise.all(
      ["2026-09-28", "2026-10-28", "2026-11-27"].map((day) => contributed(day)),
    );
    // A contribution of another company, in the same month and still unpaid, so that nothing but
    // its company keeps it out of the batch.
    const elsewhere = await signedIn("agent");
    const foreign = await makeEmployee(elsewhere.company);
    const { payrolls } = await makePayRun(elsewhere.company, {
      payDate: "2026-10-28",
      payrolls: [payrollOf({ employee: foreign })],
    });
    const theirs = await createFromPayroll(payrolls[0]?._id ?? "", elsewhere.user.id);
    await payOver(october ?? "", { paidAmount: 100 });

    // Two contributions of this company, one of another company and an id that can't be read.
    const contributionIds = [september, october, String(theirs?._id), "none"];
    // An empty choice means none. Taking it for no choice would pay the whole tax year.
    expect(await batch({ contributionIds: [], taxYear: 2026 })).toEqual([0, 0, 0]);
    // The foreign and the unreadable id drop out before counting, so the total is 2 with no
    // failures, and not 4 with 2 failed.
    expect(await batch({ contributionIds, taxYear: 2026, year: 2026 })).toEqual([2, 2, 0]);
    // 100.00 was paid before, so the batch adds the remaining 58.40 and not the full amount again.
    expect(await stored(october ?? "")).toMatchObject({ paymentDetails: { paidAmount: 158.4 } });
    // November lies in the same year and is unpaid, but wasn't chosen.
    expect((await stored(november ?? "")).paymentStatus).toBe("pending");
    expect((await stored(String(theirs?._id))).paymentStatus).toBe("pending");
    const rows = await Logs.find({ action: "pension.batch-payment.made" }).sort({ _id: 1 }).lean();
    expect(rows.at(-1)).toMatchObject({
      entity: { type: "PensionContribution", name: "2026" },
      meta: { year: 2026, successful: 2, total: 2, failed: 0 },
    });
  });

  test("never reaches beyond its period, whatever that is", async () => {
    await contributed("2026-09-28");
    await contributed("2027-01-28");
    // A tax year that can't be read must match nothing. If it were ignored, the valid year beside
    // it would let the batch pay September.
    expect(await batch({ taxYear: "abc", year: 2026 })).toEqual([0, 0, 0]);
    expect(await batch({ taxYear: "25-26" })).toEqual([0, 0, 0]);
    // A list isn't accepted as a year, even with one fitting entry.
    expect(await batch({ year: [2026] })).toEqual([0, 0, 0]);
    await quietly(async () => {
      // A date or a payment method that can't be used refuses the whole batch, unlike the odd
      // periods above, which simply match nothing.
      expect(await batch({ asOfDate: "31/10/2026" })).toEqual([undefined, undefined, undefined]);
      expect(await batch({ paymentMethod: "shells" })).toEqual([undefined, undefined, undefined]);
    });
    // Compares the paid records of the whole database with those outside this company. They are
    // equal only if nothing was paid here.
    expect(await PensionContributions.countDocuments({ paymentStatus: "paid" })).toBe(
      await PensionContributions.countDocuments({
        paymentStatus: "paid",
        company: { $ne: office.company._id },
      }),
    );
    // The start is 22 hours later than both the end and the stored payday, yet the payment of that
    // day is expected to be found: a bound counts by its day and not by its time.
    const bounds = { startDate: "2026-09-28T22:00:00Z", asOfDate: "2026-09-28T00:00:00Z" };
    expect(await batch({ taxYear: "26-27", ...bounds })).toEqual([1, 1, 0]);
    // September has been paid by now, and January 2027 is after the server's today, so a batch
    // without a period has nothing to pay.
    expect(await batch({})).toEqual([0, 0, 0]);
    // Here year is the calendar year of the payday, so January 2027 is found although its tax year
    // began in 2026. Text serves as well as a number.
    expect(await batch({ year: "2027" })).toEqual([1, 1, 0]);
  });
});

describe("a payment made before HMRC rejected the run", () => {
  // Rejects every run of the company, including those that were made to replace an earlier one.
  const rejectAllRuns = () =>
    PayrollBatches.updateMany({ company: office.company._id }, { submissionStatus: "rejected" });

  // Pays first and rejects afterwards, the order that leaves money recorded against a rejected
  // run. The reference shows later whether the details move along with the amount.
  async function paidAndRejected(paidAmount: number): Promise<string> {
    const id = await contributed("2026-10-28");
    await payOver(id, { paidAmount, paymentReference: "OCT" });
    await rejectAllRuns();
    return id;
  }

  // Makes a new payroll's contribution and gives what it starts with, before anyone pays anything
  // towards it.
  async function paidOf(payDate: string, pays: Pay = {}) {
    const { paymentStatus, paymentDetails } = await stored(await contributed(payDate, pays));
    return [paymentStatus, paymentDetails.paidAmount];
  }

  // The columns are the amount paid before, the new deduction, and the expected status and paid
  // amount. The employer's 59.40 stays: a deduction of 120.00 makes 179.40, so 158.40 is partial,
  // while 40.60 makes 100.00, and the carried amount stops there.
  test.each([
    [158.4, 99, "paid", 158.4],
    [158.4, 120, "partial", 158.4],
    [158.4, 40.6, "paid", 100],
    [50, 99, "partial", 50],
  ])("of %s, replaced with %s deducted: %s, %s", async (amount, deducted, status, paidAmount) => {
    const old = await paidAndRejected(amount);
    const before = await stored(old);
    // The new payday is two days later but in the same monthly period, which is enough for the
    // payment to be carried over.
    expect(await stored(await contributed("2026-10-30", { deducted }))).toMatchObject({
      paymentStatus: status,
      paymentDetails: { paidAmount, paymentReference: "OCT" },
    });
    // Carrying over copies the payment; the rejected record keeps its own amount unchanged.
    expect(await stored(old)).toEqual(before);
  });

  test("counts once, for the same employee and period, however often the run is replaced", async () => {
    await paidAndRejected(100);
    const employee = await makeEmployee(office.company);
    // A colleague with the same payday and, next, the same employee a month later both start from
    // nothing.
    expect(await paidOf("2026-10-28", { employee })).toEqual(["pending", 0]);
    expect(await paidOf("2026-11-27")).toEqual(["pending", 0]);
    expect(await paidOf("2026-10-28")).toEqual(["partial", 100]);
    // Now two rejected records hold the same 100.00. The third payroll must get 100.00 and not
    // 200.00.
    await rejectAllRuns();
    expect(await paidOf("2026-10-28")).toEqual(["partial", 100]);
    // A supplementary payment in the same period is a payment of its own and takes nothing over.
    expect(await paidOf("2026-10-29", { payment: { supplementary: true } })).toEqual([
      "pending",
      0,
    ]);
  });

  test("can be added to until another run replaces it", async () => {
    const id = await paidAndRejected(100);
    // A rejected run that nothing has replaced yet is still owed, so its contribution stays on the
    // pending list and takes further payments.
    const { data } = await read(`/pending/${office.company.id}?taxYear=2026`);
    expect(data).toMatchObject([{ _id: id, paymentDetails: { paidAmount: 100 } }]);
    await payOver(id, { paidAmount: 50 });
    // 100.00 and the 50.00 added after the rejection are both carried over.
    expect(await paidOf("2026-10-28")).toEqual(["partial", 150]);
    // 8.40 is just what is still owed, but it is owed on the new record now. The replaced one is
    // answered as not found.
    expect(await payOver(id, { paidAmount: 8.4 })).toMatchObject({
      status: 404,
      body: { message: "Pension contribution bulunamadı" },
    });
    expect((await stored(id)).paymentDetails.paidAmount).toBe(150);
    // Only the new record is listed, although the replaced one isn't fully paid either.
    expect((await read(`/pending/${office.company.id}?taxYear=2026`)).count).toBe(1);
  });

  test("isn't taken over by another payment of the same week", async () => {
    // With this frequency the payday itself tells payments apart. The 27th and the 29th are in one
    // week, yet the 100.00 goes only to a new payroll for the 27th.
    const casual = { payment: { payFreq: "IR" } } as const;
    await payOver(await contributed("2026-10-27", casual), { paidAmount: 100 });
    await rejectAllRuns();
    expect(await paidOf("2026-10-29", casual)).toEqual(["pending", 0]);
    expect(await paidOf("2026-10-27", casual)).toEqual(["partial", 100]);
  });
});

describe("a payment for a run that is removed", () => {
  // Cancels the contribution before deleting its payroll. The cancelled record stays in the
  // collection, and the amount paid on it can still be found there. The payroll's id is returned
  // for tests that name it as replaced.
  async function remove(id: string): Promise<Types.ObjectId> {
    const { payroll } = await stored(id);
    await cancelContributions([payroll]);
    await Payrolls.deleteOne({ _id: payroll });
    return payroll;
  }
  const detailsOf = async (id: string) => {
    const { paymentStatus, paymentDetails } = await stored(id);
    return [paymentStatus, paymentDetails.paidAmount];
  };

  // Both statuses are tried because a removed run must hand its payment on whether it had been
  // sent and refused or never sent.
  test.each(["rejected", "draft"] as const)("counts for the next one: %s", async (status) => {
    const first = await contributed("2026-10-28", { status });
    await payOver(first, { paidAmount: 158.4 });
    await remove(first);
    const second = await contributed("2026-10-30", { status });
    expect(await detailsOf(second)).toEqual(["paid", 158.4]);
    // Removes the successor as well: the payment has to pass along a chain of removed runs, and
    // still at its single amount.
    await remove(second);
    expect(await detailsOf(await contributed("2026-10-30"))).toEqual(["paid", 158.4]);
    // By now the last contribution has taken the payment, so an extra payroll in the same period
    // finds nothing left for it.
    const extra = { payment: { supplementary: true } };
    expect(await detailsOf(await contributed("2026-10-30", extra))).toEqual(["pending", 0]);
  });

  test("counts in another pay period, too, if the run was made again with another payday", async () => {
    const first = await contributed("2026-11-28", { status: "draft" });
    await payOver(first, { paidAmount: 158.4 });
    // The id has to be kept from here, since no look-up by period could connect November with
    // September.
    const replaces = [await remove(first)];
    // Without being named as a replacement, a payroll of another month gets nothing.
    expect(await detailsOf(await contributed("2026-10-28"))).toEqual(["pending", 0]);
    // The list given here takes the place of the one that pay looks up, and carries the payment
    // across pay periods.
    const again = await contributed("2026-09-28", { payment: { replaces } });
    expect(await detailsOf(again)).toEqual(["paid", 158.4]);
  });

  test("doesn't count if nobody recorded it: “Auto-Paid” marks every contribution as paid", async () => {
    const setAutoPaid = (autoPensionPaid: boolean) =>
      Employees.updateOne({ _id: joan._id }, { autoPensionPaid });
    await setAutoPaid(true);
    const first = await contributed("2026-10-28", { status: "draft" });
    // Paid in full from the start, though nobody has recorded a payment.
    expect(await detailsOf(first)).toEqual(["paid", 158.4]);
    await remove(first);
    await setAutoPaid(false);
    // If the automatic mark were carried over like a real payment, this contribution would look
    // settled while the provider is still owed 158.40.
    const second = await contributed("2026-10-28", { status: "draft" });
    expect(await detailsOf(second)).toEqual(["pending", 0]);

    // A recorded one isn't counted again beside it either.
    await payOver(second, { paidAmount: 100 });
    await remove(second);
    await setAutoPaid(true);
    // This payroll takes the place of the removed one, whose recorded 100.00 is thereby used up.
    // The extra payment below must not find it a second time.
    await contributed("2026-10-28");
    await setAutoPaid(false);
    const extra = { payment: { supplementary: true } };
    expect(await detailsOf(await contributed("2026-10-30", extra))).toEqual(["pending", 0]);
  });
});

describe("sums", () => {
  test("the year to date has every payment once, though a run was rejected and made again", async () => {
    await contributed("2026-09-28");
    // The draft on the next line replaces this rejected one, so October has two records but counts
    // once.
    const rejected = await contributed("2026-10-28", { status: "rejected" });
    const october = await contributed("2026-10-28", { status: "draft" });
    // 5 April is the last day of a UK tax year, so this one belongs to the year that began in
    // 2025.
    await contributed("2026-04-05");
    const ytd = async (query: string) => (await read(`/ytd/${joan.id}${query}`)).data;
    // 198 is September and October at 99.00 each. A third 99.00 would mean that the rejected
    // record or the one of 5 April was included.
    const values = { empeePenContribnsPaidYTD: 198, empeePenContribnsNotPaidYTD: 0 };
    // No year at all and three ways of writing it must all lead to the tax year that began in
    // 2026.
    for (const query of ["", "?year=2026", "?year=2026-27", "?year=26-27"]) {
      expect([query, await ytd(query)]).toEqual([query, values]);
    }
    expect((await ytd("?year=2025")).empeePenContribnsPaidYTD).toBe(99);
    // The last day is included: the payday of 28 September itself counts, October doesn't.
    expect(await getYTDaid(joan, 2026, "2026-09-28")).toBe(99);

    const pending = await read(`/pending/${office.company.id}?taxYear=2026`);
    expect(pending.data.map(({ _id }: { _id: string }) => _id)).not.toContain(rejected);
    // The list runs from the oldest payday, so October comes second after September.
    expect([pending.count, pending.data[1]._id]).toEqual([2, october]);
    // A record whose payroll is gone still counts.
    await Payrolls.deleteMany({ employee: joan._id });
    await PayrollBatches.deleteMany({ company: office.company._id });
    // With the runs deleted, nothing marks one of the three records as rejected any more, so all
    // of them count: 3 × 99.00 = 297.00.
    expect((await ytd("")).empeePenContribnsPaidYTD).toBe(297);
  });

  test("the year to date includes the earlier software's figures", async () => {
    // What other software had paid up to 28 August, as one figure with no contribution records
    // behind it.
    const opening = { taxYearStart: 2026, lastPayDate: "2026-08-28", pensionPaid: 120.1 };
    await Employees.updateOne({ _id: joan._id }, { openingYtd: opening });
    // Makes the payroll alone. Its contribution follows further down, so that the figures before
    // and after can be compared.
    const payroll = await pay("2026-09-28");
    const paid = async (year: number, upTo?: string) =>
      (await getYTDValues(joan._id, year, upTo)).empeePenContribnsPaidYTD;
    expect(await paid(2026)).toBe(120.1);
    // There is no contribution of this payroll to update yet, which gives null and not an error.
    expect(await updateFPSDataForPayroll(payroll)).toBeNull();
    const made = await createFromPayroll(payroll, office.user.id);
    // 120.10 + 99.00 = 219.10. The earlier figure belongs to its own tax year and doesn't appear
    // in 2025.
    expect([await paid(2026), await paid(2025)]).toEqual([219.1, 0]);
    // Asked for 28 August, the last payday the earlier figure covers, the sum doesn't include it
    // yet.
    expect([await paid(2026, "2026-09-28"), await paid(2026, "2026-08-28")]).toEqual([219.1, 0]);

    // Returns the year to date but keeps the payroll's own 99.00 on the record, now marked as
    // reported.
    expect(await updateFPSDataForPayroll(payroll)).toMatchObject({
      empeePenContribnsPaidYTD: 219.1,
    });
    expect((await stored(String(made?._id))).fpsData).toMatchObject({
      reportedInFPS: true,
      empeePenContribnsPaid: 99,
    });
  });

  test("an employee's page of contributions, with the sums of all of them", async () => {
    // All in the tax year from April 2026, with the last two after the server's today.
    const days = ["2026-04-28", "2026-10-28", "2026-12-24", "2027-01-28", "2027-03-28"];
    const ids = await Promise.all(days.map((day) => contributed(day)));
    await payOver(ids[1] ?? "", { paidAmount: 0.1 });
    await payOver(ids[2] ?? "", { paidAmount: 158.4 });
    const summary = async (query: string) => {
      const { data } = await read(`/summary/${joan.id}?${query}`);
      // Shows each row as its position in days, so that the expected orders below can be read
      // directly.
      const rows = data.contributions.map(({ id }: { id: string }) => ids.indexOf(id));
      return { ...data, rows };
    };
    const page = await summary("taxYear=26-27&limit=2&page=2&sort=asc");
    // The sums cover all five records, not just the page: 5 × 158.40 = 792.00, of which 0.10 +
    // 158.40 = 158.50 is paid and 633.50 is not. Page 2 with a limit of 2 holds positions 2 and 3.
    expect(page).toMatchObject({
      summary: { total: 792, paid: 158.5, unpaid: 633.5, partial: 1 },
      rows: [2, 3],
      contributions: [
        {
          payrollDate: "2026-12-24T00:00:00.000Z",
          payrollType: "M1",
          totalContribution: 158.4,
          paidAmount: 158.4,
          unpaidAmount: 0,
          paymentStatus: "paid",
          paymentPercentage: 100,
        },
        {},
      ],
      pagination: { currentPage: 2, totalPages: 3, totalRecords: 5, hasNext: true, hasPrev: true },
    });
    // Without a period, the list stops at today and starts with the newest payday.
    expect((await summary("")).rows).toEqual([2, 1, 0]);
    // Both ends are included, and explicit dates reach past today.
    expect((await summary("startDate=2026-10-28&endDate=2027-01-28")).rows).toEqual([3, 2, 1]);
    const partial = await summary("taxYear=2026&status=partial");
    // The status narrows the rows to one, while the total stays that of all five.
    expect([partial.rows, partial.summary.total]).toEqual([[1], 792]);
    // A page of 0 and a negative limit are read as page 1 with one row, which is the newest.
    expect((await summary("taxYear=2026&status=all&page=0&limit=-5")).rows).toEqual([4]);
  });

  test("a company's dashboard and what it still owes", async () => {
    const tom = await makeEmployee(office.company, { firstName: "Tom", payrollId: "T1" });
    const dashboard = async (query = "") =>
      (await read(`/dashboard/${office.company.id}${query}`)).data;
    // No _id is expected in the totals when there is nothing to sum; a null would fail this
    // comparison.
    expect(await dashboard()).toEqual({
      statusBreakdown: [],
      totals: { totalContributions: 0, totalPaid: 0, totalUnpaid: 0, employeeCount: [] },
    });
    // 0.1 + 0.2 gives 0.30000000000000004 in floating point, so the 0.3 expected below holds only
    // if pence are summed.
    await contributed("2026-11-27", { employee: tom, deducted: 0.1, employer: 0.2 });
    const october = await contributed("2026-10-28");
    await contributed("2027-01-28");
    await payOver(october, { paidAmount: 158.4 });
    const { statusBreakdown, totals } = await dashboard();
    expect(statusBreakdown).toHaveLength(2);
    expect(statusBreakdown).toContainEqual({
      _id: "pending",
      count: 1,
      totalAmount: 0.3,
      paidAmount: 0,
    });
    expect(totals).toMatchObject({ totalContributions: 158.7, totalPaid: 158.4, totalUnpaid: 0.3 });
    // The database collects the ids as a set without a fixed order, so both sides are sorted
    // first.
    expect(totals.employeeCount.toSorted()).toEqual([joan.id, tom.id].toSorted());
    // The tax year wins over the year beside it and brings in January: 0.30 + 158.40 + 158.40 =
    // 317.10.
    expect((await dashboard("?taxYear=2026&year=2025")).totals.totalContributions).toBe(317.1);

    // October is paid, which leaves Tom's November and Joan's January. The oldest comes first, and
    // its employee has just the four fields listed.
    const { data, count } = await read(`/pending/${office.company.id}?taxYear=2026-27`);
    expect(count).toBe(2);
    expect(data[0].employee).toEqual({
      _id: tom.id,
      firstName: "Tom",
      lastName: tom.lastName,
      payrollId: "T1",
    });
  });
});
