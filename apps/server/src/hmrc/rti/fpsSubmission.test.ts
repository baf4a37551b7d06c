/*
 * Takes pay runs through claimAndSubmit and pollOnce against a test HMRC server, Redis and
 * database, and checks the run, its payrolls, the employees, the inbox and the messages received.
 * payJoan or payReportably makes a run that can be sent; send submits it and poll asks for HMRC's
 * answer. Tests set coming answers with hmrc.next, and bring about races and outages with
 * beforeNext, spies and loseConnection. The company and joan are replaced before each test, but
 * the settings aren't.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { Queue } from "bullmq";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { closeQueues } from "../../platform/redis/queues.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { SUBMIT_QUEUE } from "../submissionQueues/submissionQueues.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { causeFault } from "../../../test/failPoint.ts";
import { startTestHmrc, type TestHmrc } from "../../../test/hmrc.ts";
import { beforeNext } from "../../../test/races.ts";
import { startTestRedis, type TestRedis } from "../../../test/redis.ts";
import {
  type PaidPerson,
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../../test/reportableRuns.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { eventually } from "../../../test/eventually.ts";
import { claimAndSubmit, pollOnce } from "./fpsSubmission.ts";
import { stopSending } from "./stopping.ts";

const OCTOBER = "2026-10-30";

let hmrc: TestHmrc;
let redis: TestRedis;
let database: TestDatabase;
let company: CompanyRecord;
let joan: EmployeeRecord;

/**
 * The changes win over the defaults. Nothing restores the settings between tests, so a test that
 * goes on to send after a change calls this again without arguments.
 */
const setUp = (changes: Readonly<Record<string, string>> = {}) =>
  loadTestSettings({ ...hmrc.settings, REDIS_URL: redis.url, ...changes });

beforeAll(async () => {
  // Both servers must be up before setUp, which needs their addresses.
  [hmrc, redis] = await Promise.all([startTestHmrc(), startTestRedis()]);
  setUp();
  database = await startTestDatabase();
});
afterAll(async () => {
  // The queues are closed while Redis is still there, because their connections depend on it.
  await closeQueues();
  await Promise.all([hmrc.stop(), redis.stop(), database.stop()]);
});
beforeEach(async () => {
  hmrc.clear();
  ({ company } = await reportingCompany());
  // Tests look for J1 among the payroll IDs in flight.
  joan = await reportableEmployee(company, { payrollId: "J1" });
});

type Run = Awaited<ReturnType<typeof payReportably>>["run"];

/**
 * Reads joan when it is called, so a test that assigns another employee to the variable pays that
 * one.
 */
async function payJoan(fields: Partial<PayrollBatch> = {}, paid: Partial<PaidPerson> = {}) {
  const { run } = await payReportably(company, OCTOBER, [{ employee: joan, ...paid }], fields);
  return run;
}

const send = (run: Run) => claimAndSubmit(run.id, company.id, { actorId: String(company.agentId) });
const poll = (run: Run) => pollOnce(run.id, company.id);
const read = ({ _id }: Run) => PayrollBatches.findById(_id).orFail().lean();
const person = ({ _id }: EmployeeRecord) => Employees.findById(_id).orFail().lean();

/** The open items of the company's inbox. */
async function notices() {
  // A notice that a later event has resolved no longer counts. The codes are sorted because the
  // order of the records isn't under test.
  const items = await Notifications.find({ companyId: company._id, resolvedAt: null }).lean();
  return items.map(({ code }) => code).toSorted();
}

/** The next commands of these kinds lose their connection. */
const loseConnection = (commands: string[], times: number) =>
  causeFault(commands, { closeConnection: true }, { times });

describe("accepted by HMRC", () => {
  // HMRC may accept in its reply to the submission or only when it is polled. Both ways must leave
  // the same records.
  test.each(["when it is asked", "at once"])("%s, the records are updated", async (when) => {
    const [ann, ben, eve] = await Promise.all(
      (
        [
          { partnerDetails: { forename: "Al", surname: "Low" }, passportNo: "P1" },
          { partnerDetails: { forename: "Bo", surname: "Low" }, passportNo: "P2" },
          {
            pensionPayee: true,
            trivialCommutationPayments: [{ type: "A", amount: 1 }, { type: "B" }],
          },
        ] as Partial<Employee>[]
      ).map((fields) => reportableEmployee(company, fields)),
    );
    // Narrows the types of the three array entries for the code below.
    if (!ann || !ben || !eve) return;
    const shared = { payment: { shPPYTD: 100 } };
    const paid = [ann, ben].map((employee) => ({ employee, ...shared }));
    const { run, payrolls } = await payReportably(company, OCTOBER, [...paid, { employee: eve }]);
    // Only eve's first lump sum is linked to her payroll, the third in the run. The second has no
    // link, so acceptance must leave it unmarked.
    const lumpSum = "trivialCommutationPayments.0.payrollId";
    await Employees.updateOne({ _id: eve._id }, { [lumpSum]: payrolls[2]?._id });

    const isAtOnce = when === "at once";
    // Without this the submission is merely acknowledged, and the acceptance comes with the poll.
    if (isAtOnce) hmrc.next({ answer: "response" });
    const sent = await send(run);
    const corrected = { "partnerDetails.forename": "Bob", passportNo: "P3" };
    // Corrected while HMRC has the old ones: the next FPS carries the new.
    if (!isAtOnce) await Employees.updateOne({ _id: ben._id }, { $set: corrected });
    const answer = isAtOnce ? sent : await poll(run);
    expect([sent.state, answer.state]).toEqual([isAtOnce ? "accepted" : "pending", "accepted"]);

    const { submissionStatus, responseXML, hmrc: exchange } = await read(run);
    expect({ submissionStatus, ...exchange }).toMatchObject({
      submissionStatus: "accepted",
      correlationId: hmrc.received()[0]?.correlationId,
      lastError: null,
    });
    // The settling mark must be gone, or the next FPS would find this run still to be settled.
    expect(exchange).not.toHaveProperty("settling");
    expect(responseXML).toContain("<Qualifier>response");
    // Once accepted, the payroll ID moves from those in flight to the one HMRC is known to have.
    const known = { payrollIdHmrc: { id: ann.payrollId, batch: run._id }, payrollIdInFlight: [] };
    expect(await person(ann)).toMatchObject({
      ...known,
      partnerDetailsSent: true,
      passportSent: true,
    });
    // When polled, ben's details no longer match the keys stored at sending, so neither flag is
    // set. When accepted at once there was no correction, and both are.
    const { partnerDetailsSent, passportSent } = await person(ben);
    expect([partnerDetailsSent, passportSent]).toEqual(
      isAtOnce ? [true, true] : [undefined, undefined],
    );
    expect(await person(eve)).toMatchObject({
      trivialCommutationPayments: [{ isSended: true }, { isSended: false }],
    });
    expect(await Payrolls.countDocuments({ company: company._id, "hmrc.submitted": true })).toBe(3);
    expect(await notices()).toEqual(["fpsAccepted"]);
    // The deletion at HMRC may come after the answer is returned, so the check is repeated until
    // it holds.
    await eventually(() => expect(hmrc.received()).toMatchObject([{ isDeleted: true }]));
  });

  test("only what this FPS told it counts as told", async () => {
    joan = await reportableEmployee(company, { passportNo: "P1" });
    // The first attempt was rejected, and had reported a start.
    const run = await payJoan({}, { payment: { starterReported: true } });
    hmrc.next({ answer: "response" });
    // The real method is kept, so that the fake can pass each write on to it.
    const { collection } = Employees;
    const bulkWrite = collection.bulkWrite.bind(collection);
    // Changes the passport number after the employee has been read but before the flag is written.
    // The filter still asks for P1, finds P2 and matches nothing, so the flag stays unset.
    vi.spyOn(collection, "bulkWrite").mockImplementation(async (writes, options) => {
      const isTold = JSON.stringify(writes).includes("passportSent");
      if (isTold) await Employees.updateOne({ _id: joan._id }, { passportNo: "P2" });
      return bulkWrite(writes, options);
    });
    expect(await send(run)).toEqual({ state: "accepted" });
    const { passportNo, passportSent } = await person(joan);
    expect([passportNo, passportSent]).toEqual(["P2", undefined]);
    const { payment } = await Payrolls.findOne({ employee: joan._id }).orFail().lean();
    // joan isn't reported as a starter this time, so the mark of the earlier attempt has been
    // removed and not merely left alone.
    expect(payment).not.toHaveProperty("starterReported");
  });

  test("a closed-year correction is sent after the run that paid the arrears", async () => {
    const source = await payJoan();
    // The correction is for a second employee, who takes over the variable.
    joan = await reportableEmployee(company);
    const correction = await payJoan({
      closedYearCorrection: { sourceBatchId: source.batchId, taxYear: "25-26" },
    });
    // The source run hasn't been accepted yet. Waiting is no failure, so the correction stays
    // ready.
    expect(await send(correction)).toEqual({ state: "waiting" });
    expect(await read(correction)).toMatchObject({ submissionStatus: "ready" });
    await send(source);
    await poll(source);
    // No consumer runs in this test, so the job that the source's acceptance queued can still be
    // found. Its ID is derived from the correction's.
    const queue = new Queue(SUBMIT_QUEUE, { connection: { url: redis.url } });
    const [job] = await queue.getJobs();
    expect(job).toMatchObject({ id: `submit-${correction.id}`, data: { batchId: correction.id } });
    await queue.close();
  });

  test("but not settled, it is settled before the next FPS is built", async () => {
    const starter = {
      starterType: { source: "checklist", declaration: "A", letter: "A" },
      dateStarted: new Date("2026-10-01"),
    } as Partial<Employee>;
    joan = await reportableEmployee(company, starter);
    // Puts the start on the payroll as well, and both runs are made with it.
    const start = { payroll: { starter: { startDate: "2026-10-01", startDec: "A" } } } as const;
    const first = await payJoan({}, start);
    await send(first);
    await poll(first);
    // As if the worker had been killed in between.
    const isSended = "starterType.isSended";
    // Takes back the employee's flag and marks the run as unsettled, which is the state after a
    // crash between acceptance and settling.
    await Employees.updateOne({ _id: joan._id }, { [isSended]: false });
    await PayrollBatches.updateOne({ _id: first._id }, { "hmrc.settling": true });

    const { run } = await payReportably(company, "2026-11-30", [{ employee: joan, ...start }]);
    expect(await send(run)).toMatchObject({ state: "pending" });
    // The first FPS reports the start. The second must not, although its payroll has the same
    // start, because settling the first run sets the flag again in time.
    const [one, two] = hmrc.received().map(({ xml }) => xml.includes("<Starter>"));
    expect([one, two]).toEqual([true, false]);
  });
});

describe("sent once", () => {
  test("despite concurrent attempts", async () => {
    const run = await payJoan();
    // One attempt gets the claim and the other two find the run taken.
    const results = await Promise.all([send(run), send(run), send(run)]);
    expect(results.map(({ state }) => state).toSorted()).toEqual(["noop", "noop", "pending"]);
    // A later attempt does nothing either, whether the run is pending as here or accepted as
    // below.
    expect(await send(run)).toEqual({ state: "noop" });
    await poll(run);
    expect(await send(run)).toEqual({ state: "noop" });
    expect(hmrc.received()).toHaveLength(1);
  });

  test("although the database's confirmation of the claim is lost", async () => {
    const run = await payJoan();
    const { collection } = PayrollBatches;
    const update = collection.findOneAndUpdate.bind(collection) as (
      ...args: unknown[]
    ) => Promise<unknown>;
    // The claim is written before the error is thrown, so trying it again finds the run already
    // claimed. The sender has to recognise that claim as its own, or the run would stay claimed
    // and unsent.
    vi.spyOn(collection, "findOneAndUpdate").mockImplementationOnce(async (...args: unknown[]) => {
      await update(...args);
      throw new Error("the connection is lost");
    });
    expect(await send(run)).toMatchObject({ state: "pending" });
    expect(hmrc.received()).toHaveLength(1);
  });

  test("and never retried automatically when the response is lost", async () => {
    const run = await payJoan();
    // The server receives the message but drops the connection before replying, so the sender
    // can't tell whether HMRC has it.
    hmrc.next({ drop: "after" });
    expect(await send(run)).toMatchObject({ state: "submit_unknown" });
    expect(await send(run)).toEqual({ state: "noop" });
    // There is no acknowledgement to poll with, so the run stays as it is.
    expect(await poll(run)).toEqual({ state: "submitting" });
    expect(await read(run)).toMatchObject({ submissionStatus: "submitting" });
    // The payroll ID isn't released, because HMRC may have learnt it from the lost exchange.
    expect(await person(joan)).toMatchObject({ payrollIdInFlight: [{ id: "J1" }] });
    expect(hmrc.received()).toHaveLength(1);
  });

  test("its acknowledgement is on the record before the audit log has it", async () => {
    const run = await payJoan();
    let write = () => {};
    // Keeps the audit write unfinished until the test calls write().
    const waits = new Promise<void>((resolve) => {
      write = resolve;
    });
    const audit = vi.spyOn(Logs, "create").mockImplementation((async () => waits) as never);
    // Not awaited yet: the submission can't finish while the audit write is held up.
    const sending = send(run);
    await eventually(async () => {
      expect(await read(run)).toMatchObject({ submissionStatus: "pending" });
    });
    expect(audit).toHaveBeenCalled();
    write();
    expect(await sending).toMatchObject({ state: "pending" });
    // Takes the fake off, so that later log entries reach the database again.
    audit.mockRestore();
  });

  test("its acknowledgement survives a database outage", async () => {
    const run = await payJoan();
    // The delay leaves time to break the connection while the message is on its way.
    hmrc.next({ delayMs: 300 });
    const sending = send(run);
    // The unsent mark goes when the run is opened for sending. Causing the fault earlier would hit
    // the claim instead of the acknowledgement.
    await eventually(async () => expect((await read(run)).hmrc).not.toHaveProperty("unsent"));
    // Two commands in a row fail, so a single repeat wouldn't be enough to save the
    // acknowledgement.
    await loseConnection(["findAndModify"], 2);
    expect(await sending).toMatchObject({ state: "pending" });
    expect(await read(run)).toMatchObject({ submissionStatus: "pending" });
  });
});

describe("not sent", () => {
  const unsent = { submissionStatus: "ready", hmrc: { correlationId: null } };

  test.each<[string, () => unknown]>([
    ["when HMRC can't be reached", () => setUp({ HMRC_TEST_API_URL: "http://127.0.0.1:1/" })],
    ["when the database fails while it is built", () => loseConnection(["update"], 1)],
    // A user may declare it not sent after SENDING_MS, and its preparation takes half of that at most.
    ["when its preparation took too long", () => setUp({ SENDING_MS: "1" })],
  ])("%s: reset to ready, and the users are notified", async (_why, goWrong) => {
    // The run is made before anything goes wrong, so the fault hits the sending and not the test's
    // own records.
    const run = await payJoan();
    await goWrong();
    expect(await send(run)).toMatchObject({ state: "submit_error" });
    expect(await read(run)).toMatchObject(unsent);
    // The stored error is a Turkish sentence for users with the technical detail at its end,
    // beside a code that doesn't depend on language.
    const { lastError, lastErrorCode, detail } = (await read(run)).hmrc ?? {};
    expect([lastErrorCode, lastError]).toEqual([
      "FPS_SEND_FAILED",
      `HMRC'ye gönderilemedi: ${detail}`,
    ]);
    // HMRC can't have seen the payroll ID, so it is no longer in flight.
    expect((await person(joan)).payrollIdInFlight ?? []).toEqual([]);
    expect(await notices()).toEqual(["fpsSendError"]);
    expect(hmrc.received()).toEqual([]);
    // With the normal settings back, the same run can be sent without further repair.
    setUp();
    expect(await send(run)).toMatchObject({ state: "pending" });
  });

  test("when somebody has taken it back while it was built", async () => {
    const run = await payJoan();
    const takeBack = () =>
      PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "draft" }).exec();
    // The first write claims the run, the next one opens it for sending.
    beforeNext(PayrollBatches, "findOneAndUpdate", async () =>
      beforeNext(PayrollBatches, "findOneAndUpdate", takeBack),
    );
    expect(await send(run)).toMatchObject({ state: "submit_error" });
    // The reset to ready applies only to a run that is still claimed, so the user's draft isn't
    // overwritten.
    expect(await read(run)).toMatchObject({ submissionStatus: "draft" });
    expect(hmrc.received()).toEqual([]);
  });

  test("during shutdown: reset to ready, without a notification", async () => {
    const run = await payJoan();
    // The flag belongs to the whole process, so it is lifted again below, or later tests couldn't
    // send either.
    stopSending();
    expect(await send(run)).toEqual({ state: "interrupted" });
    stopSending(false);
    // A shutdown isn't an error that users need to see, so none is recorded.
    expect(await read(run)).toMatchObject({ ...unsent, hmrc: { lastError: null } });
    expect([await notices(), hmrc.received()]).toEqual([[], []]);
  });

  test("when it has changed since validation: a draft with the reason", async () => {
    // The payroll remembers the tax code it was calculated with. Changing the employee's to BR
    // makes the two disagree when the FPS is rebuilt.
    const run = await payJoan({}, { payment: { recordInputs: { taxCode: "1257L" } } });
    await Employees.updateOne({ _id: joan._id }, { taxCode: "BR" });
    expect(await send(run)).toEqual({ state: "changed" });
    expect(await read(run)).toMatchObject({
      submissionStatus: "draft",
      fpsValidation: { code: "PAYROLL_EMPLOYEE_CHANGED" },
    });
    expect(await notices()).toEqual(["fpsChanged"]);
  });

  test("when it is refused while the database is away: tried again, but not for ever", async () => {
    const sentAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000);
    // A send request one minute old, which is recent enough for another attempt.
    const hmrcBlock = { sendRequest: { at: sentAgo(1), auditContext: {} } };
    const run = await payJoan(
      { hmrc: hmrcBlock },
      { payment: { recordInputs: { taxCode: "BR" } } },
    );
    // Breaks the connection just before the claim is written. The extra query brings the failure
    // about, and its own error is ignored.
    const sendInOutage = () => {
      beforeNext(PayrollBatches, "findOneAndUpdate", async () => {
        await loseConnection(["distinct"], 2);
        await Employees.distinct("_id").catch(() => {});
      });
      return send(run);
    };
    // The run would be refused for its tax code, but a refusal during an outage may rest on
    // incomplete data. It goes back to ready without a notice.
    expect(await sendInOutage()).toEqual({ state: "interrupted" });
    const { submissionStatus, hmrc: exchange } = await read(run);
    expect(submissionStatus).toBe("ready");
    // The request stays on the run and notes the time of this attempt.
    expect(exchange?.sendRequest).toMatchObject({ lastAttempt: exchange?.submittedAt });
    expect(await notices()).toEqual([]);

    // The request is now eleven minutes old, so the same refusal in the same outage is final, and
    // the users are told.
    await PayrollBatches.updateOne({ _id: run._id }, { "hmrc.sendRequest.at": sentAgo(11) });
    expect(await sendInOutage()).toEqual({ state: "changed" });
    expect(await notices()).toEqual(["fpsChanged"]);
  });

  test("while another FPS tells HMRC of a new payroll ID", async () => {
    // Sent but not polled, so J1 is still in flight when the November run is tried.
    await send(await payJoan());
    // HMRC is now recorded as knowing joan by J0, which makes J1 a new ID that it has yet to
    // accept.
    await Employees.updateOne(
      { _id: joan._id },
      { payrollIdHmrc: { id: "J0", source: "fps", payeRef: "123/A246", at: new Date() } },
    );
    const { run } = await payReportably(company, "2026-11-30", [{ employee: joan }]);
    expect(await send(run)).toEqual({ state: "changed" });
    const { fpsValidation } = await read(run);
    expect(fpsValidation).toMatchObject({ detail: "PAY_ID_IN_FLIGHT" });
    // The reason names the employee, so that a user can see whose ID is holding up the run.
    expect(fpsValidation?.reasonEn).toContain(joan.lastName);
  });

  test("during a company transfer, or until the new agent has reviewed it", async () => {
    const moving = { transferState: { id: new Types.ObjectId(), status: "completing" } };
    await Companies.updateOne({ _id: company._id }, moving);
    // Two obstacles at once, removed one by one below: the run is carried over without a review,
    // and the company is in transfer.
    const run = await payJoan({ carriedOver: { at: new Date() } });
    expect(await send(run)).toEqual({ state: "noop" });
    await PayrollBatches.updateOne({ _id: run._id }, { "carriedOver.reviewedAt": new Date() });
    // The review lets the run be claimed, but the transfer still stops it before it goes out.
    expect(await send(run)).toMatchObject({ state: "submit_error" });
    await Companies.updateOne({ _id: company._id }, { transferState: null });
    expect(await send(run)).toMatchObject({ state: "pending" });
  });
});

describe("rejected by HMRC", () => {
  const errors = [{ number: "7801", text: "The date is wrong" }];

  test.each(["when it is asked", "at once"])("%s: free to be sent again", async (when) => {
    const run = await payJoan();
    // Spreading false adds nothing, so in the other case the submission is acknowledged and the
    // errors come with the poll.
    hmrc.next({ errors, ...(when === "at once" && { answer: "error" }) });
    const first = await send(run);
    const answer = when === "at once" ? first : await poll(run);
    expect(answer).toMatchObject({ state: "rejected", hmrcErrors: [{}, { number: "7801" }] });
    // The result above keeps HMRC's order, while the record puts 7801 ahead of 3001. The last
    // error is therefore the one that says what is wrong.
    expect(await read(run)).toMatchObject({
      submissionStatus: "rejected",
      hmrc: {
        lastError: "[7801] The date is wrong",
        hmrcErrors: [{ number: "7801" }, { number: "3001" }],
      },
    });
    // After a rejection the ID counts as unknown to HMRC, and another FPS may use it.
    expect(await person(joan)).toMatchObject({ payrollIdInFlight: [] });
    expect(await notices()).toEqual(["fpsRejected"]);
    const [notice] = await Notifications.find({ companyId: company._id }).lean();
    expect(notice?.params).toMatchObject({ errors: ["7801", "3001"], errorText: errors[0]?.text });

    await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "ready" });
    expect(await send(run)).toMatchObject({ state: "pending" });
    // The new attempt clears the old answer, its error and the count of polls.
    expect(await read(run)).toMatchObject({
      responseXML: null,
      hmrc: { lastError: null, respondedAt: null, attempts: 0 },
    });
    await poll(run);
    // The acceptance has also resolved the notice of the rejection.
    expect(await notices()).toEqual(["fpsAccepted"]);
  });

  test("its errors name the people in whom they are, as they were sent", async () => {
    // Two people share a name, so their errors can be told apart only by payroll ID.
    const john = { firstName: "John", lastName: "Smith" };
    const son = await reportableEmployee(company, { ...john, payrollId: "P34" });
    const father = await reportableEmployee(company, { ...john, payrollId: "P1" });
    // The order matters: XPath counts from 1, so Employee[1] is joan and Employee[2] is the son.
    const people = [joan, son, father].map((employee) => ({ employee }));
    const { run } = await payReportably(company, OCTOBER, people);
    await send(run);
    // Renamed after sending. The error must still say Smith, the name that HMRC was given.
    await Employees.updateOne({ _id: son._id }, { lastName: "Smythe" });
    const place = "/hd:GovTalkMessage[1]/hd:Body[1]/r:IRenvelope[1]/r:FullPaymentSubmission[1]";
    const text = "The National Insurance number is not that of this person.";
    const of = (employee: number) =>
      `${place}/r:Employee[${employee}]/r:EmployeeDetails[1]/r:NINO[1]`;
    hmrc.next({
      on: "poll",
      answer: "error",
      errors: [
        { number: "7801", text, location: of(2) },
        { number: "7801", text, location: of(1) },
        { number: "7821", text: "Wrong", location: `${place}/r:EmpRefs[1]` },
      ],
    });
    await poll(run);
    const { hmrcErrors = [] } = (await read(run)).hmrc ?? {};
    // joan's name is unique and needs no payroll ID. The last two errors, one about the employer's
    // references and the general one, belong to no person.
    expect(hmrcErrors.map(({ employeeName, employeeId }) => [employeeName, employeeId])).toEqual([
      ["John Smith (P34)", son.id],
      [`${joan.firstName} ${joan.lastName}`, joan.id],
      [undefined, undefined],
      [undefined, undefined],
    ]);
    const [notice] = await Notifications.find({ companyId: company._id }).lean();
    expect(notice?.params).toMatchObject({ errorText: `John Smith (P34): ${text}` });
  });

  test("an answer to an earlier attempt changes nothing", async () => {
    const run = await payJoan();
    await send(run);
    hmrc.next({ on: "poll", answer: "error", errors });
    // Just before the answer is stored, the run gets the correlation ID of another attempt. The
    // write must match the ID it polled with, and so finds nothing to update.
    const again = { submissionStatus: "pending", "hmrc.correlationId": "ANOTHER" } as const;
    beforeNext(PayrollBatches, "findOneAndUpdate", () =>
      PayrollBatches.updateOne({ _id: run._id }, again).exec(),
    );
    await poll(run);
    expect(await read(run)).toMatchObject({ submissionStatus: "pending" });
    // The newer attempt still awaits its answer, so its payroll ID stays in flight.
    expect(await person(joan)).toMatchObject({ payrollIdInFlight: [{ id: "J1" }] });
    expect(await notices()).toEqual([]);
  });
});

test("a poll is counted while HMRC is processing, and skipped when there is nothing to poll", async () => {
  const run = await payJoan();
  // A run that was never sent has nothing to wait for, so polling ends here.
  expect(await poll(run)).toEqual({ state: "ready", terminal: true });
  // The run exists, but under another company, and is reported as not found.
  expect(await pollOnce(run.id, String(new Types.ObjectId()))).toEqual({ state: "not_found" });
  await send(run);
  // The first answer means that HMRC is still processing, the second is a server failure. Both
  // count as attempts, but only the failure is transient.
  hmrc.next({ on: "poll", answer: "acknowledgement" }, { on: "poll", status: 500 });
  expect(await poll(run)).toMatchObject({ state: "pending", transient: false, attempts: 1 });
  expect(await poll(run)).toMatchObject({ state: "pending", transient: true, attempts: 2 });
  // Without a correlation ID there is nothing to ask HMRC about, and the run stays pending.
  await PayrollBatches.updateOne({ _id: run._id }, { "hmrc.correlationId": null });
  expect(await poll(run)).toEqual({ state: "pending", noCorrelation: true });
});
