import { Queue } from "bullmq";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { generateToken } from "../../../core/access/signInToken.ts";
import { closeQueues } from "../../../platform/redis/queues.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { EpsSubmissions } from "../../../records/hmrc/epsSubmissions.ts";
import { Logs } from "../../../records/core/logs.ts";
import { Users } from "../../../records/accounts/users.ts";
import { EPS_SUBMIT_QUEUE } from "../../submissionQueues/submissionQueues.ts";
import { type Answer, startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEps } from "../../../../test/epss.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { beforeNext } from "../../../../test/races.ts";
import { startTestRedis, type TestRedis } from "../../../../test/redis.ts";
import { reportingCompany } from "../../../../test/reportableRuns.ts";
import { contentKey } from "../preparation/epsContent.ts";
import { prepareEps } from "../preparation/prepareEps.ts";

let api: TestApi;
let redis: TestRedis;
let company: CompanyRecord;
let token: string;
beforeAll(async () => {
  redis = await startTestRedis();
  api = await startTestApi({ REDIS_URL: redis.url });
});
afterAll(async () => {
  await api.stop();
  await closeQueues();
  await redis.stop();
});
beforeEach(async () => {
  const made = await reportingCompany({ utrNumber: "2234567890" });
  company = made.company;
  token = await generateToken(made.agent);
});

/** Tax month 7 of 2026-27, which is today's. */
const MONTH = { taxYearStart: 2026, taxMonth: 7 };
const CLAIM = { ...MONTH, empAllce: "yes" };

function call(method: string, path = "", body?: unknown): Promise<Answer> {
  return api.call(method, `/eps/company/${String(company._id)}${path}`, { token, body });
}

async function created(body: object = CLAIM): Promise<string> {
  const { status, body: answer } = await call("POST", "", body);
  expect([status, answer.code]).toEqual([201, undefined]);
  return `/${answer.data._id}`;
}

const set = (path: string, changes: object) =>
  EpsSubmissions.updateOne({ _id: path.slice(1) }, { $set: changes });

const refused = (status: number, code: string, data?: object) => ({
  status,
  body: { success: false, code, message: expect.stringContaining(" / "), ...(data && { data }) },
});

describe("an EPS", () => {
  test("is previewed, made ready by the real checks, listed and read", async () => {
    const input = { ...CLAIM, cisSuffered: "12.50", noPayment: { fromMonth: "4", toMonth: 5 } };
    const preview = await call("POST", "/preview", { ...input, agentId: "x" });
    expect(preview.body.data).toMatchObject({
      ok: true,
      status: "ready",
      content: { taxMonth: 7 },
    });
    expect(await EpsSubmissions.countDocuments({ company: company._id })).toBe(0);

    const path = await created(input);
    const { body } = await call("GET", path);
    expect(body.data).toMatchObject({
      taxYear: "26-27",
      submissionStatus: "ready",
      input: { cisSuffered: "12.50", noPayment: { fromMonth: 4, toMonth: 5 } },
      content: { cisSuffered: 12.5 },
      resolved: { noPayment: { from: "2026-07-06", to: "2026-09-05" } },
      warnings: [{ code: "EPS_LATE", month: 4, due: "2026-08-19" }],
      epsJSON: {
        sender: "Agent",
        agent: { agentId: "AG-1", contact: { name: { forename: "Ada" } } },
        employerData: { COTAXRef: "2234567890" },
        recoverable: { taxMonth: 7, recovered: {}, compensation: {}, cisSuffered: 12.5 },
      },
      epsValidation: { validated: true, valid: true },
      hmrc: { lastError: null, attempts: 0 },
    });
    const { data } = (await call("GET", "?taxYearStart=2026")).body;
    expect(data).toEqual([expect.not.objectContaining({ epsJSON: expect.anything() })]);
    expect(await call("GET", "?taxYearStart=abc")).toMatchObject(
      refused(400, "EPS_TAXYEAR_UNSUPPORTED"),
    );
    const entry = await Logs.findOne({ companyId: company._id, action: "eps.created" }).lean();
    expect(entry).toMatchObject({ entity: { name: "26-27 M7" }, meta: { status: "ready" } });
  });

  test.each([
    [{ taxYearStart: 2024 }, ["EPS_TAXYEAR_UNSUPPORTED"]],
    [{ taxYearStart: { $gt: 0 } }, ["EPS_TAXYEAR_UNSUPPORTED"]],
    [{ taxMonth: 13 }, ["EPS_TAXMONTH"]],
    [{ empAllce: undefined }, ["EPS_EMPTY"]],
    [{ cisSuffered: "1.234" }, ["EPS_CIS_AMOUNT"]],
    [{ cisSuffered: "0x10" }, ["EPS_CIS_AMOUNT"]],
    [{ cisSuffered: { $gt: 0 } }, ["EPS_CIS_AMOUNT"]],
    [{ inactivity: {} }, ["EPS_INACT_LENGTH"]],
    [{ includeAccount: true }, ["EPS_ACCOUNT_NO", "EPS_ACCOUNT_SORTCODE", "EPS_ACCOUNT_HOLDER"]],
    [
      { final: { schemeCeased: true, dateCeased: "2026-10-27T00:00" } },
      ["EPS_FINAL_CEASED_FUTURE"],
    ],
  ])("with %j is refused and not stored", async (changes, codes) => {
    const answer = await call("POST", "", { ...CLAIM, ...changes });
    expect(answer).toMatchObject(refused(400, "EPS_CHECK_FAILED"));
    expect(answer.body.check.errors.map(({ code }: { code: string }) => code)).toEqual(codes);
    expect(await EpsSubmissions.countDocuments({ company: company._id })).toBe(0);
  });

  test("that HMRC's own rules would refuse is kept as a draft, with their errors", async () => {
    const path = await created({ ...MONTH, final: { schemeCeased: true } });
    const { submissionStatus, epsValidation } = (await call("GET", path)).body.data;
    expect([submissionStatus, epsValidation.valid]).toEqual(["draft", false]);
    expect(epsValidation.schematronErrors).toHaveLength(1);
    expect(await call("POST", `${path}/submit`)).toMatchObject(refused(400, "EPS_NOT_READY"));
  });

  test("needs the company's references, whatever else it reports", async () => {
    await Companies.updateOne({ _id: company._id }, { payeReference1: "unknown" });
    expect((await call("POST", "/preview", CLAIM)).body.data).toMatchObject({
      ok: false,
      status: "draft",
      check: { errors: [{ code: "FPS_REF_MISSING", field: "payeReference1" }] },
    });
  });

  test("is the only open one of its tax year, even when two are created concurrently", async () => {
    const answers = await Promise.all([call("POST", "", CLAIM), call("POST", "", CLAIM)]);
    const [made, other] = answers.toSorted((a, b) => a.status - b.status);
    const data = { _id: made?.body.data._id, submissionStatus: "ready", taxMonth: 7 };
    expect(other).toMatchObject(refused(409, "EPS_OPEN_EXISTS", data));
    expect(await call("POST", "", CLAIM)).toMatchObject(refused(409, "EPS_OPEN_EXISTS", data));

    await set(`/${data._id}`, { submissionStatus: "accepted" });
    await created({ ...MONTH, noPayment: { fromMonth: 7, toMonth: 7 } });
  });

  test("of another company, or with a malformed id, isn't found", async () => {
    const { company: other } = await reportingCompany();
    const foreign = await makeEps(other);
    for (const path of [`/${String(foreign._id)}`, "/0123456789abcdef0123456"]) {
      expect(await call("GET", path)).toMatchObject(refused(404, "EPS_NOT_FOUND"));
    }
    const path = `/eps/company/${String(other._id)}/${String(foreign._id)}`;
    expect((await api.call("GET", path, { token })).status).toBe(403);
  });

  test("that another agent sent hides its contact person, and stays as it was sent", async () => {
    const path = await created();
    await Users.updateOne({ _id: company.agentId }, { payeAgentIdCode: "AG-2" });
    const { agent } = (await call("GET", path)).body.data.epsJSON;
    expect([agent.agentId, agent.company, agent.contact]).toEqual([
      "AG-1",
      "Owner & Co",
      undefined,
    ]);
    const stored = await EpsSubmissions.findById(path.slice(1)).lean();
    expect(stored?.epsJSON?.agent?.contact).toBeDefined();
  });
});

describe("revalidation", () => {
  test("takes today's figures, and keeps the old content where the rules refuse them", async () => {
    const path = await created({ ...CLAIM, cisSuffered: 5 });
    const joan = await makeEmployee(company);
    const figuresToDate = { smpYTD: 100 };
    await makePayRun(company, {
      payDate: "2026-10-16",
      payrolls: [{ employee: joan, figuresToDate }],
    });
    await set(path, { submissionStatus: "rejected", "hmrc.lastError": "EPS_HMRC_REJECTED" });
    const again = await call("POST", `${path}/revalidate`);
    expect(again.body).toMatchObject({
      success: true,
      check: { ok: true },
      data: {
        submissionStatus: "ready",
        content: { recoverable: { recovered: { smp: 92 } } },
        epsJSON: { recoverable: { recovered: { smp: 92 }, compensation: {} } },
        hmrc: { lastError: null },
      },
    });

    await Companies.updateOne({ _id: company._id }, { companyType: "partnership" });
    expect((await call("POST", `${path}/revalidate`)).body).toMatchObject({
      check: { ok: false, errors: [{ code: "EPS_CIS_NOT_LIMITED" }] },
      data: {
        submissionStatus: "draft",
        content: { cisSuffered: 5 },
        hmrc: { lastError: "EPS_CHECK_FAILED" },
      },
    });
  });

  test("is refused beside another open EPS, and while HMRC has it", async () => {
    const rejected = await makeEps(company, {
      submissionStatus: "rejected",
      input: { ...MONTH, empAllce: "yes" },
    });
    const path = `/${String(rejected._id)}`;
    const other = await created();
    expect(await call("POST", `${path}/revalidate`)).toMatchObject(
      refused(409, "EPS_OPEN_EXISTS", { _id: other.slice(1) }),
    );
    await call("DELETE", other);
    expect((await call("POST", `${path}/revalidate`)).body.data.submissionStatus).toBe("ready");
    await set(path, { submissionStatus: "pending" });
    expect(await call("POST", `${path}/revalidate`)).toMatchObject(
      refused(409, "EPS_NOT_EDITABLE", { submissionStatus: "pending" }),
    );
  });

  test("keeps the request to send, unless the figures have changed since", async () => {
    const path = await created();
    const sendRequest = { at: new Date(), auditContext: {} };
    const check = async () => (await call("POST", `${path}/revalidate`)).body.data;
    const isWaiting = { submissionStatus: "ready", hmrc: { sendRequest: expect.any(Object) } };
    for (const submissionStatus of ["ready", "draft"] as const) {
      await set(path, { submissionStatus });
      // Another user checks and sends it meanwhile.
      beforeNext(EpsSubmissions, "findOneAndUpdate", () =>
        set(path, { submissionStatus: "ready", "hmrc.sendRequest": sendRequest }),
      );
      expect(await check()).toMatchObject(isWaiting);
    }
    expect(await check()).toMatchObject(isWaiting);

    const payrolls = [{ employee: await makeEmployee(company), figuresToDate: { smpYTD: 100 } }];
    await makePayRun(company, { payDate: "2026-10-16", payrolls });
    expect(await check()).toMatchObject({
      submissionStatus: "ready",
      content: { recoverable: { recovered: { smp: 92 } } },
      hmrc: { sendRequest: null },
    });
  });

  test("changes nothing once the worker has claimed the EPS", async () => {
    const path = await created();
    beforeNext(EpsSubmissions, "findOneAndUpdate", () =>
      set(path, { submissionStatus: "submitting" }),
    );
    expect(await call("POST", `${path}/revalidate`)).toMatchObject(
      refused(409, "EPS_NOT_EDITABLE"),
    );
    expect((await call("GET", path)).body.data.submissionStatus).toBe("submitting");
  });
});

test("a stored EPS has the fingerprint of a fresh build; a penny or a day changes it", async () => {
  const { _id } = company;
  const account = { holder: "Şükrü Öztürk & Co.", accountNo: "01234567", sortCode: "010203" };
  await Companies.updateOne({ _id }, { "rtiSettings.bankAccount": account });
  const joan = await makeEmployee(company);
  const payrolls = [{ employee: joan, figuresToDate: { smpYTD: 100.1 } }];
  await makePayRun(company, { payDate: "2026-10-16", payrolls });
  const path = await created({ ...CLAIM, includeAccount: true, inactivity: { months: 2 } });

  const eps = await EpsSubmissions.findById(path.slice(1)).orFail().lean();
  expect(eps.epsJSON?.account?.holder).toBe("Sukru Ozturk & Co.");
  const keyOn = async (today: string) => {
    const fresh = await Companies.findById(_id).orFail();
    const excludeEpsId = eps._id;
    const built = await prepareEps({ company: fresh, input: eps.input, excludeEpsId, today });
    return built.content && contentKey(built.content, built.check.resolved);
  };
  const stored = contentKey(eps.content, eps.resolved);
  expect(await keyOn("2026-11-05")).toBe(stored);
  expect(await keyOn("2026-11-06")).not.toBe(stored);
  const next = [{ employee: joan, figuresToDate: { smpYTD: 100.11 } }];
  await makePayRun(company, { payDate: "2026-10-17", payrolls: next });
  expect(await keyOn("2026-11-05")).not.toBe(stored);
});

describe("sending", () => {
  const queue = () => new Queue(EPS_SUBMIT_QUEUE, { connection: { port: redis.port } });

  test("queues one job, however often it is requested", async () => {
    const path = await created();
    await set(path, { "hmrc.lastError": "EPS_SEND_FAILED" });
    const [answer] = await Promise.all([1, 2].map(() => call("POST", `${path}/submit`)));
    expect(answer).toMatchObject({
      status: 202,
      body: { data: { queued: true, submissionStatus: "ready" } },
    });
    const epsId = path.slice(1);
    const waiting = queue();
    const jobs = (await waiting.getJobs()).filter((job) => job.data.epsId === epsId);
    await waiting.close();
    expect(jobs).toMatchObject([
      {
        id: `eps-submit-${epsId}`,
        data: {
          companyId: String(company._id),
          auditContext: { actorId: String(company.agentId), batchName: "26-27 M7", taxMonth: "7" },
        },
      },
    ]);
    expect((await call("POST", `${path}/poll-status`)).body.data).toMatchObject({
      submissionStatus: "ready",
      hmrc: { lastError: null },
    });
  });

  test.each([
    ["pending", 409, "EPS_IN_FLIGHT"],
    ["accepted", 409, "EPS_ALREADY_ACCEPTED"],
  ] as const)("of a %s EPS is refused", async (submissionStatus, status, code) => {
    const eps = await makeEps(company, { submissionStatus });
    expect(await call("POST", `/${String(eps._id)}/submit`)).toMatchObject(refused(status, code));
  });

  test("leaves it ready while the queue is unavailable", async () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    const path = await created();
    const { port } = redis;
    await redis.stop();
    expect(await call("POST", `${path}/submit`)).toMatchObject(refused(503, "EPS_QUEUE_DOWN"));
    expect((await call("GET", path)).body.data.submissionStatus).toBe("ready");
    redis = await startTestRedis(port);
  });
});

describe("a submission with an unknown outcome", () => {
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000);
  const settle = (path: string, action: string, confirmNotReceived?: boolean) =>
    call("POST", `${path}/resolve-stuck`, { action, confirmNotReceived });

  test("can be sent again after ten minutes, once somebody confirms that HMRC has nothing", async () => {
    const path = await created();
    expect(await settle(path, "resend", true)).toMatchObject(refused(409, "EPS_NOT_STUCK"));
    await set(path, { submissionStatus: "submitting", "hmrc.submittedAt": minutesAgo(9) });
    expect(await settle(path, "resend", true)).toMatchObject(refused(409, "EPS_TOO_SOON"));
    await set(path, { "hmrc.submittedAt": minutesAgo(10), "hmrc.correlationId": "C1" });
    expect(await settle(path, "resend", true)).toMatchObject(refused(409, "EPS_HAS_ACK"));
    await set(path, { "hmrc.correlationId": null });
    expect(await settle(path, "wait", true)).toMatchObject(refused(400, "EPS_BAD_ACTION"));
    expect(await settle(path, "resend")).toMatchObject(refused(400, "EPS_CONFIRM_REQUIRED"));
    expect((await settle(path, "resend", true)).body.data).toEqual({ submissionStatus: "ready" });

    await set(path, { submissionStatus: "pending" });
    expect((await settle(path, "abandon", true)).body.data).toEqual({ submissionStatus: "draft" });
  });

  test("is left alone when the EPS has been sent anew in the meantime", async () => {
    const path = await created();
    await set(path, { submissionStatus: "submitting", "hmrc.submittedAt": minutesAgo(30) });
    vi.spyOn(EpsSubmissions, "updateOne").mockImplementationOnce((async (
      ...update: Parameters<typeof EpsSubmissions.updateOne>
    ) => {
      await set(path, { "hmrc.submittedAt": new Date() });
      return EpsSubmissions.updateOne(...update);
    }) as never);
    expect(await settle(path, "resend", true)).toMatchObject(refused(409, "EPS_STATE_CHANGED"));
  });
});

test("only an EPS that HMRC doesn't hold can be deleted", async () => {
  const remove = async (submissionStatus: "accepted" | "pending" | "rejected") => {
    const eps = await makeEps(company, { submissionStatus });
    return call("DELETE", `/${String(eps._id)}`);
  };
  for (const submissionStatus of ["accepted", "pending"] as const) {
    expect(await remove(submissionStatus)).toMatchObject(
      refused(409, "EPS_NOT_DELETABLE", { submissionStatus }),
    );
  }
  expect((await remove("rejected")).body).toEqual({ success: true });
});
