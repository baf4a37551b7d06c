import { Queue } from "bullmq";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { getConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import { generateToken } from "../../core/access/signInToken.ts";
import { currentRates, loadTaxYearConfigFromDb } from "../../core/taxYears/taxYearRates.ts";
import { TaxYearConfigs } from "../../records/admin/taxYearConfigs.ts";
import { closeQueues } from "../../platform/redis/queues.ts";
import { claimForEdit } from "../../workforce/payrollHistory/claimForEdit.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { runReconciler } from "../../hmrc/rti/reconciler.ts";
import { SUBMIT_QUEUE } from "../../hmrc/submissionQueues/submissionQueues.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { beforeNext } from "../../../test/races.ts";
import { payRunWizard } from "../../../test/payRunWizard.ts";
import { startTestRedis, type TestRedis } from "../../../test/redis.ts";
import {
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../../test/reportableRuns.ts";

const OCTOBER = "2026-10-30";
const MINUTE_MS = 60_000;

let redis: TestRedis;
let api: TestApi;
let company: CompanyRecord;
let token: string;
let joan: EmployeeRecord;
beforeAll(async () => {
  redis = await startTestRedis();
  api = await startTestApi({ REDIS_URL: redis.url });
});
afterAll(async () => {
  await closeQueues();
  await Promise.all([api.stop(), redis.stop()]);
});
beforeEach(async () => {
  const made = await reportingCompany();
  company = made.company;
  token = await generateToken(made.agent);
  joan = await reportableEmployee(company, { firstName: "Joan", lastName: "Low" });
});

async function pay(fields: Parameters<typeof payReportably>[3] = {}) {
  const { run, payrolls } = await payReportably(company, OCTOBER, [{ employee: joan }], fields);
  const path = `/payroll/company/${company.id}/batch/${run.id}`;
  return {
    run,
    payrolls,
    submit: () => api.call("POST", `${path}/submit`, { token }),
    check: () => api.call("POST", `${path}/revalidate`, { token }),
    poll: () => api.call("GET", `${path}/poll-status`, { token }),
    resolve: (action: unknown, confirmNotReceived?: boolean) =>
      api.call("POST", `${path}/resolve-stuck`, { token, body: { action, confirmNotReceived } }),
    stored: () => PayrollBatches.findById(run._id).orFail().lean(),
  };
}

describe("sending a run", () => {
  test("queues one job, however often it is requested", async () => {
    const { run, submit, stored } = await pay({
      hmrc: { lastError: "an earlier one", lastErrorCode: "FPS_SEND_FAILED", detail: "?" },
    });
    const answers = await Promise.all([submit(), submit(), submit()]);
    for (const { status, body } of answers) {
      expect(status).toBe(202);
      expect(body).toEqual({ success: true, data: { queued: true, submissionStatus: "ready" } });
    }
    const { hostname: host, port } = new URL(redis.url);
    const queue = new Queue(SUBMIT_QUEUE, { connection: { host, port: Number(port) } });
    const jobs = await queue.getWaiting();
    await queue.close();
    expect(jobs.map(({ id, name, data }) => ({ id, name, data: data as unknown }))).toEqual([
      {
        id: `submit-${run.id}`,
        name: "submit",
        data: {
          batchId: run.id,
          companyId: company.id,
          auditContext: {
            actorId: String(company.agentId),
            companyId: company.id,
            batchId: run.id,
            batchName: "10/2026",
            taxYear: "26-27",
          },
          isRequested: true,
        },
      },
    ]);
    const { submissionStatus, hmrc = {} } = await stored();
    const { lastError, lastErrorCode, detail, sendRequest } = hmrc;
    expect([submissionStatus, lastError, lastErrorCode, detail]).toEqual([
      "ready",
      null,
      undefined,
      undefined,
    ]);
    // From this, the job can be made again.
    expect(sendRequest?.auditContext).toEqual(jobs[0]?.data.auditContext);
  });

  test("is called off by everything that changes the run, and not by a check", async () => {
    const { run, submit, check, stored } = await pay();
    await submit();
    expect((await check()).body.data).toMatchObject({ submissionStatus: "ready" });
    expect((await stored()).hmrc?.sendRequest).toMatchObject({ at: expect.any(Date) });
    expect(await claimForEdit(run, company._id)).toBe(true);
    expect((await stored()).hmrc?.sendRequest).toBeNull();
  });

  test("a slow check neither calls off what another user has sent, nor undoes an edit", async () => {
    const { run, submit, check, stored } = await pay({ submissionStatus: "draft" });
    beforeNext(PayrollBatches, "findOneAndUpdate", async () => {
      await check();
      await submit();
    });
    expect((await check()).status).toBe(200);
    expect((await stored()).hmrc?.sendRequest).toMatchObject({ at: expect.any(Date) });

    beforeNext(PayrollBatches, "findOneAndUpdate", () => claimForEdit(run, company._id));
    expect((await check()).status).toBe(409);
    expect((await stored()).submissionStatus).toBe("draft");
  });

  test("a fault that was mended while a check was looking at it doesn't call off the sending", async () => {
    const { submit, check, stored } = await pay();
    const setReference = (accountOfficeReference: string) =>
      company.set({ accountOfficeReference }).save();
    const { accountOfficeReference = "" } = company;
    await setReference("");
    beforeNext(PayrollBatches, "findOneAndUpdate", async () => {
      await setReference(accountOfficeReference);
      await submit();
    });
    expect((await check()).status).toBe(409);
    expect(await stored()).toMatchObject({
      submissionStatus: "ready",
      hmrc: { sendRequest: { at: expect.any(Date) } },
    });

    await setReference("");
    expect((await check()).body.data).toMatchObject({ submissionStatus: "draft" });
    expect((await stored()).hmrc?.sendRequest).toBeNull();
  });

  test.each([
    ["draft", 400],
    ["rejected", 400],
    ["submitting", 409],
    ["pending", 409],
    ["accepted", 409],
  ] as const)("is refused for a %s one, without a code", async (submissionStatus, status) => {
    const answer = await (await pay({ submissionStatus })).submit();
    expect(answer.status).toBe(status);
    expect(answer.body).toMatchObject({ success: false, data: { submissionStatus } });
    expect(answer.body).not.toHaveProperty("code");
  });

  test("waits until the new agent has reviewed a run transferred with the company", async () => {
    const carriedOver = { transferId: new Types.ObjectId(), at: new Date() };
    const { run, submit } = await pay({ carriedOver });
    expect(await submit()).toMatchObject({ status: 409, body: { code: "BATCH_CARRIED_REVIEW" } });
    await PayrollBatches.updateOne({ _id: run._id }, { "carriedOver.reviewedAt": new Date() });
    expect((await submit()).status).toBe(202);
  });

  test("waits, for a correction of a closed year, until HMRC has the run that paid the arrears", async () => {
    const { run: source } = await pay({ submissionStatus: "pending" });
    const closedYearCorrection = { sourceBatchId: source.batchId, taxYear: "25-26" };
    const { submit } = await pay({ closedYearCorrection });
    expect(await submit()).toMatchObject({ status: 409, body: { code: "BATCH_CORRECTION_WAITS" } });
    await PayrollBatches.updateOne({ _id: source._id }, { submissionStatus: "accepted" });
    expect((await submit()).status).toBe(202);
  });

  test("is refused when a record has changed since the pay was calculated", async () => {
    const { payrolls, submit } = await pay();
    const changed = { "payment.recordInputs": { taxCode: "BR" } };
    await Payrolls.updateOne({ _id: payrolls[0]?._id }, changed);
    expect(await submit()).toMatchObject({
      status: 409,
      body: {
        code: "PAYROLL_EMPLOYEE_CHANGED",
        messageEn: expect.stringContaining("Joan Low"),
        data: { employees: [{ employeeId: joan.id }] },
      },
    });
  });

  test("is refused once the year's figures are published, until the run is made again", async () => {
    const loan = { studentLoan: "yes", studentLoanPlan: "01" } as const;
    const ben = await reportableEmployee(company, { hoursBand: "D", ...loan });
    const wizard = payRunWizard(api, { token, company });
    const runs = `/payroll/company/${company.id}/batch`;
    const make = async (run?: object) => {
      const { body } = await wizard.pay("2027-04-28", { [ben.id]: {} }, run);
      return String(body.data.batch._id);
    };
    const send = (run: string) => api.call("POST", `${runs}/${run}/submit`, { token });
    const loanIn = async (run: string) =>
      (await Payrolls.findOne({ batchId: run }).lean())?.payment.studentLoanRecovered?.amount;

    const provisional = await make();
    const year = getConfig("27-28", currentRates());
    const studentLoan = { ...year.studentLoan, plan1: year.studentLoan.plan1 + 1_200 };
    const published = { ...year, taxYear: "27-28", status: "active", studentLoan };
    await TaxYearConfigs.collection.insertOne(published);
    await loadTaxYearConfigFromDb();
    try {
      expect(await send(provisional)).toMatchObject({
        status: 409,
        body: {
          code: "PAYROLL_EMPLOYEE_CHANGED",
          messageEn: "The rates of 2027-28 have changed since this pay run was worked out.",
          data: { changedYear: "27-28" },
        },
      });
      const listed = await api.call("GET", runs, { token });
      expect(listed.body.data.batches).toMatchObject([
        { recordsChanged: true, changedYear: "27-28" },
      ]);

      const before = await loanIn(provisional);
      expect((await api.call("POST", `${runs}/${provisional}/make-again`, { token })).status).toBe(
        200,
      );
      const again = await make({ madeAgainFrom: provisional });
      // 9 % of a month's 100 pounds.
      expect((before ?? 0) - ((await loanIn(again)) ?? 0)).toBe(9);
      expect((await send(again)).status).toBe(202);
    } finally {
      await TaxYearConfigs.deleteMany({});
      await loadTaxYearConfigFromDb();
    }
  });

  test("leaves it ready when the queue is unavailable", async () => {
    const { submit, stored } = await pay();
    await redis.stop();
    expect(await submit()).toMatchObject({
      status: 503,
      body: { code: "SUBMIT_QUEUE_UNAVAILABLE" },
    });
    expect(await stored()).toMatchObject({
      submissionStatus: "ready",
      hmrc: { sendRequest: null },
    });
    await closeQueues();
    redis = await startTestRedis(redis.port);
  });
});

test("a run's status includes HMRC's errors", async () => {
  const { run, poll } = await pay({ submissionStatus: "pending", hmrc: { correlationId: "C1" } });
  expect(await poll()).toMatchObject({
    status: 200,
    body: {
      success: true,
      state: "pending",
      data: { submissionStatus: "pending", lastError: null, correlationId: "C1" },
    },
  });
  const hmrcErrors = [{ number: "7801", text: "The date is wrong", location: "/x" }];
  const hmrc = { lastError: "[7801] The date is wrong", hmrcErrors };
  await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "rejected", hmrc });
  expect((await poll()).body).toEqual({
    success: false,
    state: "rejected",
    data: {
      submissionStatus: "rejected",
      lastError: "[7801] The date is wrong",
      correlationId: null,
      errors: [{ number: "7801", text: "The date is wrong" }],
    },
  });
});

describe("a run whose submission outcome is unknown", () => {
  const claimed = (minutesAgo: number, hmrc = {}) => ({
    submissionStatus: "submitting" as const,
    hmrc: { submittedAt: new Date(Date.now() - minutesAgo * MINUTE_MS), attempts: 3, ...hmrc },
  });
  const onItsWay = async ({ _id }: { _id: Types.ObjectId }) => {
    const payrollIdInFlight = [{ batch: _id, id: "J1", at: new Date() }];
    await Employees.updateOne({ _id: joan._id }, { payrollIdInFlight });
  };

  test("can be resent once a user confirms that HMRC didn't receive it", async () => {
    const { run, resolve, stored } = await pay(claimed(11, { lastError: "?" }));
    await onItsWay(run);
    expect(await resolve("resend")).toMatchObject({ status: 400 });
    const answer = await resolve("resend", true);
    expect(answer.body).toEqual({
      success: true,
      message: `Batch yeniden gönderilmeye hazır (ready). "HMRC'ye Gönder" ile tekrar gönderebilirsiniz.`,
      data: { submissionStatus: "ready" },
    });
    expect(await stored()).toMatchObject({
      submissionStatus: "ready",
      hmrc: { lastError: null, attempts: 0 },
    });
    const employee = await Employees.findById(joan._id).lean();
    expect(employee?.payrollIdInFlight).toEqual([]);
    expect(employee).not.toHaveProperty("payrollIdMaybeSent");
  });

  test("can be abandoned, and keeps the payroll IDs that HMRC may have", async () => {
    const { run, resolve, stored } = await pay(claimed(11));
    await onItsWay(run);
    expect((await resolve("abandon")).body.data).toEqual({ submissionStatus: "draft" });
    expect(await stored()).toMatchObject({
      submissionStatus: "draft",
      hmrc: {
        abandonedUncertain: true,
        lastError: "Belirsiz gönderim operatörce geri alındı (draft).",
      },
    });
    expect(await Employees.findById(joan._id).lean()).toMatchObject({
      payrollIdInFlight: [],
      payrollIdMaybeSent: [{ id: "J1" }],
    });
  });

  test.each(["at once", "after it was abandoned"])(
    "counts as accepted if HMRC has it, %s",
    async (when) => {
      const { run, resolve, stored } = await pay(claimed(11, { lastError: "?" }));
      await onItsWay(run);
      if (when !== "at once") await resolve("abandon");
      expect((await resolve("received")).body.data).toEqual({ submissionStatus: "accepted" });
      const { hmrc } = await stored();
      expect(hmrc).toMatchObject({ lastError: null, settling: true });
      expect(hmrc).not.toHaveProperty("abandonedUncertain");
      // The reconciler leaves recent answers alone.
      await PayrollBatches.updateOne({ _id: run._id }, { "hmrc.respondedAt": new Date(0) });
      await runReconciler({ cold: false });
      expect((await stored()).hmrc).not.toHaveProperty("settling");
      const employee = await Employees.findById(joan._id).lean();
      expect(employee?.payrollIdInFlight).toEqual([]);
      expect(employee?.payrollIdMaybeSent ?? []).toEqual([]);
      expect(await Payrolls.findOne({ employee: joan._id }).lean()).toMatchObject({
        hmrc: { submitted: true },
      });
      expect((await resolve("received")).status).toBe(409);
    },
  );

  test.each([
    ["resend", claimed(9), 409, "TOO_SOON", "çok yeni"],
    ["received", claimed(11, { unsent: true }), 409, "STATE_CHANGED", "durumu değişti"],
    ["received", { submissionStatus: "draft" as const }, 409, "NOT_STUCK", "'draft' durumunda"],
    ["resend", claimed(11, { correlationId: "C1" }), 409, "ACKNOWLEDGED", "çift kayıt riski"],
    ["abandon", claimed(11, { correlationId: "C1" }), 409, "ACKNOWLEDGED", "Geri alınamaz"],
    ["forget", claimed(11), 400, "BAD_ACTION", "Geçersiz eylem"],
    ["resend", { submissionStatus: "pending" as const }, 409, "NOT_STUCK", "'pending' durumunda"],
  ])("%s is refused where it could send pay twice or lose an answer", async (...given) => {
    const [action, fields, status, code, text] = given;
    const { resolve, stored } = await pay(fields);
    const answer = await resolve(action, true);
    expect(answer).toMatchObject({
      status,
      body: { code: expect.stringContaining(code), message: expect.stringContaining(text) },
    });
    expect((await stored()).submissionStatus).toBe(fields.submissionStatus);
  });

  test("is left alone once it has been sent anew", async () => {
    const { run, resolve, stored } = await pay(claimed(11));
    beforeNext(PayrollBatches, "updateOne", () =>
      PayrollBatches.updateOne({ _id: run._id }, { "hmrc.submittedAt": new Date() }).exec(),
    );
    expect(await resolve("abandon")).toMatchObject({
      status: 409,
      body: { code: "BATCH_STATE_CHANGED" },
    });
    expect((await stored()).submissionStatus).toBe("submitting");
  });

  test("is resolved only once: by the user or by HMRC's response", async () => {
    const runs = await Promise.all(Array.from({ length: 10 }, () => pay(claimed(11))));
    const outcomes = await Promise.all(
      runs.map(async ({ run, resolve, stored }) => {
        const acknowledged = PayrollBatches.updateOne(
          { _id: run._id, submissionStatus: "submitting", "hmrc.correlationId": null },
          { submissionStatus: "pending", "hmrc.correlationId": "C1" },
        );
        const [again, given, { matchedCount }] = await Promise.all([
          resolve("resend", true),
          resolve("abandon"),
          acknowledged,
        ]);
        const won = [again, given].filter(({ status }) => status === 200);
        return { won: won.length + matchedCount, status: (await stored()).submissionStatus };
      }),
    );
    expect(outcomes.map(({ won }) => won)).toEqual(runs.map(() => 1));
  });
});
