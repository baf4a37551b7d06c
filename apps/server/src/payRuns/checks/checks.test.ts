import { setTimeout as delay } from "node:timers/promises";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { claimForEdit } from "../../workforce/payrollHistory/claimForEdit.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { PayslipPublications } from "../../records/phone/payslipPublications.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { beforeNext } from "../../../test/races.ts";
import { generateToken } from "../../core/access/signInToken.ts";
import {
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../../test/reportableRuns.ts";
import { loadTestSettings } from "../../../test/settings.ts";

/** Today is 26 October 2026. */
const [SEPTEMBER, OCTOBER] = ["2026-09-25", "2026-10-30"];

let api: TestApi;
let company: CompanyRecord;
let token: string;
let joan: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  const made = await reportingCompany();
  company = made.company;
  token = await generateToken(made.agent);
  joan = await reportableEmployee(company, { firstName: "Joan", lastName: "Low" });
});

type RunFields = Parameters<typeof payReportably>[3];

async function pay(payDate: string, fields: RunFields = {}, people = [joan]) {
  const paid = people.map((employee) => ({ employee }));
  const { run, payrolls } = await payReportably(company, payDate, paid, fields);
  const path = `/payroll/company/${company.id}/batch/${run.id}`;
  return {
    run,
    ids: payrolls.map(({ id }) => id),
    call: (method: string, action: string, body?: unknown) =>
      api.call(method, `${path}/${action}`, { token, body }),
    stored: () => PayrollBatches.findById(run._id).orFail().lean(),
    /** Claims the run as the worker does before sending. */
    claim: async () => {
      const ready = { _id: run._id, submissionStatus: "ready" as const };
      const claimed = await PayrollBatches.updateOne(ready, { submissionStatus: "submitting" });
      return claimed.matchedCount === 1;
    },
  };
}

const withHmrc = ["submitting", "pending", "accepted"] as const;

describe("revalidating a run", () => {
  test("makes a rejected run a draft while its data is wrong, and ready once it is fixed", async () => {
    const { call, stored, run } = await pay(OCTOBER, { submissionStatus: "rejected" });
    await Employees.updateOne({ _id: joan._id }, { $unset: { gender: 1 } });
    expect(await call("POST", "revalidate")).toMatchObject({
      status: 200,
      body: {
        message: "FPS yeniden kontrol edildi — hâlâ düzeltilmesi gereken noktalar var.",
        data: {
          submissionStatus: "draft",
          fpsValidation: { valid: false, xsdErrors: [{ employeeId: joan.id }] },
        },
      },
    });
    await Employees.updateOne({ _id: joan._id }, { gender: "female" });
    expect(await call("POST", "revalidate")).toMatchObject({
      body: {
        message: "FPS doğrulandı — gönderilmeye hazır.",
        data: { submissionStatus: "ready", batch: { _id: run.id, submissionStatus: "ready" } },
      },
    });
    const { fpsJSON } = await stored();
    expect(fpsJSON?.employeeData).toHaveLength(1);
    const rows = await Logs.find({ action: "payroll.batch.revalidated" }).sort({ _id: 1 }).lean();
    expect(rows).toMatchObject([
      { entity: { name: "10/2026" }, meta: { valid: false } },
      { meta: { submissionStatus: "ready", valid: true } },
    ]);

    // A failed build keeps the previously built FPS.
    await Payrolls.updateMany({ company: company._id }, { "payment.period.number": 1 });
    expect((await call("POST", "revalidate")).body.data.submissionStatus).toBe("draft");
    expect((await stored()).fpsJSON).toEqual(fpsJSON);
  });

  test("stores nothing when a record has changed since the pay was calculated", async () => {
    const { call, stored, ids } = await pay(OCTOBER);
    const recordInputs = { taxCode: "BR" };
    await Payrolls.updateOne({ _id: ids[0] }, { "payment.recordInputs": recordInputs });
    const { status, body } = await call("POST", "revalidate");
    expect(status).toBe(409);
    expect(body).toMatchObject({
      code: "PAYROLL_EMPLOYEE_CHANGED",
      messageEn: expect.stringContaining("Joan Low"),
      data: { employees: [{ employeeId: joan.id, fields: ["taxCode"] }] },
    });
    expect(await stored()).toMatchObject({ submissionStatus: "ready", fpsValidation: null });
    // The final-submission choice is still saved, and the run is a draft.
    const choice = await call("PUT", "final-submission", { finalSubmission: "none" });
    expect(choice.body.data).toMatchObject({
      submissionStatus: "draft",
      fpsValidation: { code: "PAYROLL_EMPLOYEE_CHANGED" },
    });
  });

  test("keeps a rejected run rejected when another run has replaced it", async () => {
    const { call } = await pay(OCTOBER, { submissionStatus: "rejected" });
    const later = await pay(OCTOBER);
    expect((await call("POST", "revalidate")).body.data).toMatchObject({
      submissionStatus: "rejected",
      fpsValidation: { detail: "PERIOD_ALREADY_PAID" },
    });
    expect((await later.call("POST", "revalidate")).body.data.submissionStatus).toBe("ready");
  });

  test.each([...withHmrc, "unfinished"] as const)(
    "is refused for one that is %s",
    async (state) => {
      const { call, run, stored } = await pay(OCTOBER);
      await PayrollBatches.updateOne(
        { _id: run._id },
        state === "unfinished"
          ? { submissionStatus: "draft", unfinished: { token: "t" } }
          : { submissionStatus: state },
      );
      const before = await stored();
      const answers = [
        await call("POST", "revalidate"),
        await call("PUT", "late-reasons", { reasons: [{}] }),
        await call("PUT", "final-submission", { finalSubmission: "year" }),
      ];
      expect(answers.map(({ status, body }) => [status, body.code])).toEqual([
        [409, state === "unfinished" ? "BATCH_UNFINISHED" : undefined],
        [409, state === "unfinished" ? "BATCH_UNFINISHED" : "LATE_REASON_LOCKED"],
        [409, state === "unfinished" ? "BATCH_UNFINISHED" : "FPS_FINAL_LOCKED"],
      ]);
      expect(await stored()).toEqual(before);
    },
  );

  test.each([
    ["POST", "revalidate"],
    ["PUT", "final-submission"],
  ])("never overwrites a run that is being sent (%s %s)", async (method, action) => {
    const { call, claim, stored } = await pay(OCTOBER);
    beforeNext(PayrollBatches, "findOneAndUpdate", async () => expect(await claim()).toBe(true));
    expect((await call(method, action, { finalSubmission: "none" })).status).toBe(409);
    expect(await stored()).toMatchObject({ submissionStatus: "submitting", fpsValidation: null });
  });
});

describe("late reasons", () => {
  const reasonsOf = async (ids: readonly string[]) => {
    const payrolls = await Payrolls.find({ _id: { $in: ids } })
      .sort({ _id: 1 })
      .lean();
    return payrolls.map(({ payment }) => payment.lateReason);
  };

  test("can be set and removed, and the run stays ready", async () => {
    const tom = await reportableEmployee(company);
    const { call, ids, stored } = await pay(SEPTEMBER, {}, [joan, tom]);
    const [first = "", second = ""] = ids;
    const send = (...lateReasons: unknown[]) =>
      call("PUT", "late-reasons", {
        reasons: lateReasons.map((lateReason, n) => ({ payrollId: ids[n % 2], lateReason })),
      });
    const answer = await send("G", "H");
    expect(answer.body).toEqual({ success: true, data: { updated: 2 } });
    expect(await reasonsOf([first, second])).toEqual(["G", "H"]);
    expect((await send("A", null, "", "F")).body.data.updated).toBe(4);
    expect(await reasonsOf([first, second])).toEqual([undefined, "F"]);
    expect((await stored()).submissionStatus).toBe("ready");
  });

  test("are written all or nothing", async () => {
    const { call, ids, stored } = await pay(SEPTEMBER);
    const today = await pay("2026-10-26", {}, [await reportableEmployee(company)]);
    const good = { payrollId: ids[0], lateReason: "G" };
    const cases: [unknown, number, object][] = [
      [
        [good, { ...good, lateReason: "E" }],
        400,
        { code: "LATE_REASON_INVALID", data: { payrollId: ids[0] } },
      ],
      [
        [good, { payrollId: today.ids[0] }],
        404,
        { field: "payrollId", data: { payrollId: today.ids[0] } },
      ],
      [[good, { payrollId: "abc" }], 404, { field: "payrollId" }],
      [[good, null], 404, { field: "payrollId" }],
      [Array.from({ length: 1001 }, () => good), 400, { field: "reasons" }],
      [[], 400, { field: "reasons" }],
    ];
    for (const [reasons, status, body] of cases) {
      expect(await call("PUT", "late-reasons", { reasons })).toMatchObject({ status, body });
    }
    expect(await reasonsOf(ids)).toEqual([undefined]);
    expect((await stored()).submissionStatus).toBe("ready");

    const onTime = [{ payrollId: today.ids[0], lateReason: "" }];
    expect(await today.call("PUT", "late-reasons", { reasons: onTime })).toMatchObject({
      status: 400,
      body: { code: "LATE_REASON_NOT_LATE", field: "lateReason" },
    });
  });

  test("are written only while the run can't be sent", async () => {
    const { call, claim, ids, stored } = await pay(SEPTEMBER);
    const reasons = [{ payrollId: ids[0], lateReason: "G" }];
    beforeNext(Payrolls, "bulkWrite", async () => expect(await claim()).toBe(false));
    expect((await call("PUT", "late-reasons", { reasons })).status).toBe(200);
    expect((await stored()).submissionStatus).toBe("ready");
    beforeNext(PayrollBatches, "findOneAndUpdate", async () => expect(await claim()).toBe(true));
    const cleared = [{ payrollId: ids[0], lateReason: "" }];
    expect((await call("PUT", "late-reasons", { reasons: cleared })).status).toBe(409);
    expect(await reasonsOf(ids)).toEqual(["G"]);
  });

  test.each(["ready", "draft"] as const)(
    "are not written into a %s run that is being discarded",
    async (submissionStatus) => {
      const { call, run, ids } = await pay(SEPTEMBER, { submissionStatus });
      beforeNext(PayrollBatches, "findOneAndUpdate", () =>
        PayrollBatches.updateOne({ _id: run._id }, { unfinished: { token: "t" } }),
      );
      const reasons = [{ payrollId: ids[0], lateReason: "G" }];
      expect((await call("PUT", "late-reasons", { reasons })).status).toBe(409);
      expect(await reasonsOf(ids)).toEqual([undefined]);
    },
  );

  test("leave the run a draft if another user changed it concurrently", async () => {
    const { call, run, ids, stored } = await pay(SEPTEMBER);
    beforeNext(Payrolls, "bulkWrite", async () => {
      // Changes are detected by timestamp, so the time must differ.
      await delay(2);
      expect(await claimForEdit(run, company._id)).toBe(true);
    });
    const reasons = [{ payrollId: ids[0], lateReason: "G" }];
    expect((await call("PUT", "late-reasons", { reasons })).status).toBe(200);
    expect((await stored()).submissionStatus).toBe("draft");
  });
});

describe("the final submission", () => {
  test("accepts any choice that the rules allow", async () => {
    loadTestSettings({ QUORVEX_TODAY: "2027-03-26" });
    const { run, call, stored } = await pay("2027-03-26");
    for (const finalSubmission of ["none", "year", "none", "year"]) {
      await PayrollBatches.updateOne({ _id: run._id }, { "hmrc.sendRequest": { at: new Date() } });
      const { status, body } = await call("PUT", "final-submission", { finalSubmission });
      expect([status, body.data.submissionStatus]).toEqual([200, "ready"]);
      // It waits for another press of "Send to HMRC".
      expect(body.data.batch).toMatchObject({
        finalSubmissionChoice: finalSubmission,
        hmrc: { sendRequest: null },
      });
    }
    expect((await stored()).fpsJSON?.finalSubmission).toMatchObject({ forYear: "yes" });
    const [row] = await Logs.find({ action: "payroll.batch.final-submission" })
      .sort({ _id: -1 })
      .lean();
    expect(row).toMatchObject({
      before: { finalSubmissionChoice: "none" },
      after: { finalSubmissionChoice: "year" },
    });

    const other = await pay("2027-03-19", {}, [await reportableEmployee(company)]);
    expect(await call("PUT", "final-submission", { finalSubmission: "year" })).toMatchObject({
      status: 409,
      body: {
        code: "FPS_FINAL_UNSENT",
        field: "finalSubmission",
        batches: [{ id: other.run.id }],
        data: { batches: [{ id: other.run.id }] },
      },
    });
    loadTestSettings();
  });

  test.each([{}, { finalSubmission: "" }, { finalSubmission: "foo" }, { finalSubmission: null }])(
    "%j is no choice",
    async (body) => {
      const { call } = await pay(OCTOBER);
      expect(await call("PUT", "final-submission", body)).toMatchObject({
        status: 400,
        body: { code: "FPS_FINAL_CHOICE_INVALID", field: "finalSubmission" },
      });
    },
  );
});

describe("payslip pages", () => {
  test("are sanitised and stored, also on payslips that are already published", async () => {
    const { call, ids, run } = await pay(OCTOBER);
    const [payrollId = ""] = ids;
    const foreign = await reportingCompany();
    const theirs = await payReportably(foreign.company, OCTOBER, [
      { employee: await reportableEmployee(foreign.company) },
    ]);
    const version = {
      payrollId,
      employeeId: joan._id,
      companyId: company._id,
      batchId: run._id,
      html: "old",
      publishedAt: new Date(),
    };
    await PayslipPublications.create([
      { ...version, version: 1, withdrawnAt: new Date() },
      { ...version, version: 2 },
    ]);
    const items = [
      { payrollId, html: '<p onclick="x()">Pay<script>x()</script></p>' },
      { payrollId, html: "  " },
      { payrollId, html: 5 },
      { payrollId: theirs.payrolls[0]?.id, html: "<p>Pay</p>" },
      { payrollId: "abc", html: "<p>Pay</p>" },
      null,
    ];
    const answer = await call("PUT", "payslip-html", { items });
    expect(answer.body).toEqual({ success: true, data: { written: 1 } });
    expect((await Payrolls.findById(payrollId).lean())?.payslipHtml).toBe("<p>Pay</p>");
    expect((await Payrolls.findById(theirs.payrolls[0]?._id).lean())?.payslipHtml).toBeUndefined();
    const published = await PayslipPublications.find({ payrollId }).sort({ version: 1 }).lean();
    expect(published.map(({ html }) => html)).toEqual(["old", "<p>Pay</p>"]);
  });

  test.each([
    [[], "PAYSLIP_HTML_ITEMS_REQUIRED"],
    [undefined, "PAYSLIP_HTML_ITEMS_REQUIRED"],
    [Array.from({ length: 1001 }, () => null), "TOO_MANY_ITEMS"],
  ])("are refused when there are none or too many", async (items, code) => {
    const { call } = await pay(OCTOBER);
    expect(await call("PUT", "payslip-html", { items })).toMatchObject({
      status: 400,
      body: { code },
    });
  });
});

test("a run can be completed, and completed again", async () => {
  const { call, stored } = await pay(OCTOBER, { submissionStatus: "accepted" });
  const first = await call("POST", "complete");
  expect(first.body).toMatchObject({
    message: "Batch başarıyla tamamlandı",
    data: { status: "completed", submissionStatus: "accepted" },
  });
  const again = await call("POST", "complete");
  expect(again.body.data.completedAt > first.body.data.completedAt).toBe(true);
  expect((await stored()).status).toBe("completed");
  expect(await Logs.countDocuments({ action: "payroll.batch.completed" })).toBe(2);
});
