/*
 * Drives the removal, decision and restore routes through a test API, then checks both the answer
 * and what was stored: the employee record, the audit log and the inboxes. Before each test a new
 * owner and a team member are signed in and the member is put in charge of the owner's company, so
 * tests share the server but not their people. The request helpers act as the owner unless another
 * signed-in person is passed. Several tests write to the records directly to stage a state that
 * these routes would not produce, such as a pay run that appears in the middle of a removal.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { Companies } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Logs } from "../../../records/core/logs.ts";
import { Notifications } from "../../../records/core/notifications.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { Teams } from "../../../records/accounts/teams.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import {
  makeTeamMember,
  signedIn,
  type SignedInMember,
  type SignedInOwner,
} from "../../../../test/people.ts";
import { acquire, release } from "../employeeRunLock.ts";
import { bumpPayrollRev } from "../payFrequency/payFrequencyService.ts";

let api: TestApi;
let office: SignedInOwner;
let member: SignedInMember;
beforeAll(async () => {
  api = await startTestApi();
});
// The order matters: the member is created under the owner's ID, and the company can point to the
// member only once both exist.
beforeEach(async () => {
  office = await signedIn("agent");
  member = await signedIn("team", { agentId: office.user._id });
  await office.company.set({ teamID: member.user._id }).save();
});
afterAll(() => api.stop());

const employ = (fields: Partial<Employee> = {}) => makeEmployee(office.company, fields);
/**
 * The default token is read at call time, so it belongs to the owner of the current test. Pass
 * `member` as the third argument to act as the team member.
 */
const remove = ({ id }: EmployeeRecord, body: object = {}, { token }: { token: string } = office) =>
  api.call("DELETE", `/employees/${id}`, { token, body });
const decide = (
  { id }: EmployeeRecord,
  decision: "approve" | "reject",
  { token }: { token: string } = office,
) => api.call("POST", `/employees/${id}/delete-request/${decision}`, { token });
const restore = ({ id }: EmployeeRecord) => api.call("POST", `/employees/${id}/restore`, office);
/**
 * Reads by ID whatever the status, and throws if there is no record. That a removed employee can
 * still be read shows that the removal is soft.
 */
const read = ({ _id }: EmployeeRecord) => Employees.findById(_id).lean().orFail();
/**
 * An ID with the source "fps" is enough for the guards to ask for a confirmation, even without a
 * pay run.
 */
const knownToHmrc = () =>
  employ({
    payrollId: "A1",
    payrollIdHmrc: { id: "A1", source: "fps", payeRef: "", at: new Date() },
  });
/**
 * Oldest first, so that tests can compare the whole list in order. The resolution time is reduced
 * to `isOpen`, because its exact value can't be predicted.
 */
const inboxOf = async ({ user }: SignedInOwner | SignedInMember) => {
  const items = await Notifications.find({ recipientId: user._id }).sort({ _id: 1 }).lean();
  return items.map(({ code, link, resolvedAt }) => ({ code, link, isOpen: !resolvedAt }));
};

describe("the owner", () => {
  test("removes an employee, and restores them with the same payroll ID", async () => {
    const ada = await employ({ payrollId: "A1" });
    expect((await remove(ada, { reason: "twice" })).status).toBe(200);
    expect(await read(ada)).toMatchObject({ status: "inactive", deletedBy: office.user.id });
    const log = await Logs.findOne({ "entity.id": ada._id }).lean();
    expect(log).toMatchObject({
      action: "employee.deleted",
      reason: "twice",
      before: { status: "active" },
    });
    // A second removal finds nothing, since only active employees are loaded for it.
    expect((await remove(ada)).status).toBe(404);
    expect((await restore(ada)).body.data).toEqual({ _id: ada.id, payrollId: "A1" });
    expect(await read(ada)).toMatchObject({ status: "active", deletedAt: null, deletedBy: null });
    // The same holds the other way round: once active again, the employee is no longer there to be
    // restored.
    expect((await restore(ada)).status).toBe(404);
  });

  test("is offered a removed person in place of a second record, except in an import", async () => {
    const nicNumber = "AB123456C";
    const companyId = office.company.id;
    const person = {
      nicNumber,
      firstName: "Ada",
      lastName: "Marsh",
      gender: "female",
      dateOfBirth: "1990-05-14",
      fullAddress: "8 Moor Road\nLeeds",
      payrollType: "M1",
    };
    const post = (path: string, body: object) =>
      api.call("POST", path, { token: office.token, body: { companyId, ...body } });
    // Has the same NI number as `person`, which is what links the new entry to the removed record.
    const ada = await employ({ nicNumber, payrollId: "A1" });
    await remove(ada);

    expect(await post("/employees", person)).toMatchObject({
      status: 409,
      body: { code: "EMPLOYEE_RESTORE_SUGGESTED", data: { employee: { _id: ada.id } } },
    });
    // The import creates the row although the removed record has its number. From then on an
    // active record holds the number, so the next single entry gets NINO_IN_USE and no longer the
    // offer to restore.
    const imported = await post("/employees/bulk-import", { rows: [{ key: 1, payload: person }] });
    expect(imported.body.data).toMatchObject({ results: [{ status: "created" }] });
    expect((await post("/employees", person)).body.code).toBe("NINO_IN_USE");
  });

  test("can't restore an employee whose NI number is in use again", async () => {
    const ada = await employ({ nicNumber: "AB123456C" });
    await remove(ada);
    // Possible because the first holder of the number has been removed; this record now stands in
    // the way of the restore.
    await employ({ nicNumber: "AB123456C" });
    expect(await restore(ada)).toMatchObject({ status: 409, body: { code: "EMPLOYEE_NI_IN_USE" } });
  });

  test("has to confirm where HMRC knows the employee", async () => {
    const ada = await knownToHmrc();
    await makePayRun(office.company, { payDate: "2026-09-30", payrolls: [{ employee: ada }] });
    // The string "true" must count as no confirmation: the handler compares with the boolean
    // `true`.
    for (const confirmHmrcKnown of [undefined, "true"]) {
      expect(await remove(ada, { confirmHmrcKnown })).toMatchObject({
        status: 409,
        body: { code: "EMPLOYEE_DELETE_HMRC_KNOWN", data: { payrollId: "A1", hmrcId: "A1" } },
      });
    }
    // The confirmation gets past the payroll check too, so the employee is removed in spite of the
    // pay run made above.
    expect((await remove(ada, { confirmHmrcKnown: true })).status).toBe(200);
  });

  test("can't remove an employee who has payrolls or manages companies", async () => {
    const paid = await employ();
    const draft = { payDate: "2026-10-30", submissionStatus: "draft" } as const;
    // HMRC has not been told of a draft, so the confirmation sent below has nothing to confirm and
    // the payroll check still refuses.
    await makePayRun(office.company, { ...draft, payrolls: [{ employee: paid }] });
    expect((await remove(paid, { confirmHmrcKnown: true })).body.code).toBe(
      "EMPLOYEE_HAS_PAYROLLS",
    );

    // An ID brought over from previous software needs the confirmation, but unlike an "fps" one it
    // does not skip the payroll check. Hence the two different refusals below, first without and
    // then with the confirmation.
    const moved = await employ({
      payrollId: "A1",
      payrollIdHmrc: { id: "A1", source: "previous-software", payeRef: "", at: new Date() },
    });
    await makePayRun(office.company, { ...draft, payrolls: [{ employee: moved }] });
    expect((await remove(moved)).body.code).toBe("EMPLOYEE_DELETE_HMRC_KNOWN");
    expect((await remove(moved, { confirmHmrcKnown: true })).body.code).toBe(
      "EMPLOYEE_HAS_PAYROLLS",
    );

    // The guard looks for a team membership only where the role is `accountingManager`, so both
    // the role and the linked team record are needed here.
    const manager = await employ({ role: "accountingManager" });
    const { _id } = await makeTeamMember({ agentId: office.user._id, employeeId: manager._id });
    // Makes the new team member the manager of one company, which gives the count of 1 in the
    // refusal.
    await Companies.updateOne({ _id: member.company._id }, { teamID: _id });
    expect(await remove(manager)).toMatchObject({
      status: 400,
      body: { code: "EMPLOYEE_IS_TEAM_MEMBER", data: { managedCompanyCount: 1 } },
    });
    // A membership with the status "removed" no longer blocks, even though the company still
    // points to it.
    await Teams.updateOne({ _id }, { status: "removed" });
    expect((await remove(manager)).status).toBe(200);
  });

  test("waits for a pay run that is being made, and sees what it has made", async () => {
    const ada = await employ();
    // Holds the lock that a pay run would hold, so the removal is refused at once with a 409.
    const lock = await acquire([ada._id]);
    expect(await remove(ada)).toMatchObject({ status: 409, body: { code: "RUN_IN_PROGRESS" } });
    // The check narrows the type: only a successful result has the IDs and the token for the
    // release.
    if (lock.ok) await release(lock.ids, lock.token);
    const draft = { payDate: "2026-10-30", submissionStatus: "draft" } as const;
    // Stages a race: the check answers that there are no payrolls, while one is stored and the
    // revision is bumped behind its back. The conditional save then fails and the attempt starts
    // over. The mock works only once, so the second attempt runs the real query and finds the
    // payroll.
    vi.spyOn(Payrolls, "exists").mockImplementationOnce((async () => {
      await makePayRun(office.company, { ...draft, payrolls: [{ employee: ada }] });
      await bumpPayrollRev([ada._id]);
      return null;
    }) as never);
    expect((await remove(ada)).body.code).toBe("EMPLOYEE_HAS_PAYROLLS");
    // The first attempt must not have left a half-made removal behind.
    expect((await read(ada)).status).toBe("active");
  });
});

describe("a team member", () => {
  test("asks the owner, who removes the employee", async () => {
    const ada = await knownToHmrc();
    expect((await remove(ada, {}, member)).body.code).toBe("EMPLOYEE_DELETE_HMRC_KNOWN");
    // Of the 600 characters, 500 are kept.
    const asked = await remove(ada, { confirmHmrcKnown: true, reason: "r".repeat(600) }, member);
    expect(asked).toMatchObject({ status: 202, body: { code: "EMPLOYEE_DELETE_REQUESTED" } });
    expect(asked.body.data.deletionRequest.reason).toHaveLength(500);
    // The pending request is checked before the guards, so this unconfirmed call gets
    // DELETE_REQUEST_PENDING and not the HMRC refusal again.
    expect((await remove(ada, {}, member)).body.code).toBe("DELETE_REQUEST_PENDING");
    expect((await read(ada)).status).toBe("active");
    const item = { code: "employee_delete_request", link: `/employee/${ada.id}` };
    expect(await inboxOf(office)).toEqual([{ ...item, isOpen: true }]);

    expect((await decide(ada, "approve", member)).body.code).toBe("OWNER_ONLY");
    // The owner sends no confirmation here; the one that the member gave with the request is used.
    expect((await decide(ada, "approve")).body.code).toBe("EMPLOYEE_DELETE_APPROVED");
    expect(await read(ada)).toMatchObject({
      status: "inactive",
      deletionRequest: { status: "approved", decidedBy: office.user.id },
    });
    expect(await inboxOf(office)).toEqual([{ ...item, isOpen: false }]);
    // The approval has no link, whereas a rejection links to the employee's profile.
    const told = { code: "employee_delete_approved", link: null, isOpen: true };
    expect(await inboxOf(member)).toEqual([told]);
  });

  test("may ask again after a refusal; a direct removal by the owner closes the request", async () => {
    const ada = await employ();
    expect((await decide(ada, "reject")).body.code).toBe("NO_DELETE_REQUEST");
    await remove(ada, {}, member);
    expect((await decide(ada, "reject")).body.code).toBe("EMPLOYEE_DELETE_REJECTED");
    expect((await remove(ada, {}, member)).status).toBe(202);
    // The owner need not decide the second request first: removing the employee directly marks it
    // as approved and notifies the member.
    expect((await remove(ada)).status).toBe(200);
    expect((await read(ada)).deletionRequest?.status).toBe("approved");
    expect(await inboxOf(member)).toMatchObject([
      { code: "employee_delete_rejected", link: `/employee/${ada.id}` },
      { code: "employee_delete_approved" },
    ]);
  });

  test("gets a refusal for somebody who has left since", async () => {
    const ada = await employ();
    await remove(ada, {}, member);
    const leavingDetails = { status: true, dateOfLeaving: new Date("2026-10-20") };
    // Written straight to the record, so the employee becomes a leaver while the request stays
    // pending.
    await Employees.updateOne({ _id: ada._id }, { status: "inactive", leavingDetails });
    // Approval loads only active employees, but a rejection accepts inactive ones too, so the
    // owner can still clear the request from the inbox.
    expect((await decide(ada, "approve")).status).toBe(404);
    expect((await decide(ada, "reject")).body.code).toBe("EMPLOYEE_DELETE_REJECTED");
    expect(await inboxOf(office)).toMatchObject([{ isOpen: false }]);
    // The rejection changes only the request, not the status or the leaving details.
    expect(await read(ada)).toMatchObject({ status: "inactive", leavingDetails });
  });

  test("is not notified of a new agent's decision after a transfer", async () => {
    const ada = await employ({ role: "accountingManager" });
    await remove(ada, {}, member);
    // Made after the request, because the guard would have refused the request for a team member.
    // It belongs to the old agent, so it does not block the new agent's approval: the guard
    // searches under the company's current agent.
    await makeTeamMember({ agentId: office.user._id, employeeId: ada._id });
    const next = await signedIn("agent");
    await office.company.set({ agentId: next.user._id, teamID: null }).save();
    expect((await decide(ada, "approve", next)).body.code).toBe("EMPLOYEE_DELETE_APPROVED");
    // The requester is not in the new agent's team, so no result is sent.
    expect(await inboxOf(member)).toEqual([]);
  });

  test("gets one result from two concurrent decisions", async () => {
    const ada = await employ();
    await remove(ada, {}, member);
    // Either decision may win, so the test derives the expected state from whichever answer was
    // 200.
    const answers = await Promise.all([decide(ada, "approve"), decide(ada, "reject")]);
    const statuses = answers.map(({ status }) => status);
    expect(statuses.filter((status) => status === 200)).toHaveLength(1);
    const isRemoved = statuses[0] === 200;
    expect(await read(ada)).toMatchObject({
      status: isRemoved ? "inactive" : "active",
      deletionRequest: { status: isRemoved ? "approved" : "rejected" },
    });
    // The losing decision must not send a notification of its own.
    expect(await inboxOf(member)).toHaveLength(1);
  });
});
