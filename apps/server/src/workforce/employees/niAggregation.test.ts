import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { signedIn } from "../../../test/people.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

const judge = ({ token }: { token: string }, id: string, notPracticable: unknown, reason = "") =>
  api.call("PUT", `/employees/${id}/ni-aggregation`, { token, body: { notPracticable, reason } });

test("only the account owner can mark aggregation as not practicable, with a reason", async () => {
  const agent = await signedIn("agent");
  const member = await signedIn("team", { agentId: agent.user._id });
  const joan = await makeEmployee(member.company);
  const reason = "Two payroll offices that share no data";

  expect(await judge(agent, joan.id, true, ` ${reason} `)).toMatchObject({
    status: 200,
    body: { success: true, data: { niAggregationOff: { reason } } },
  });
  expect((await Employees.findById(joan._id).orFail()).niAggregationOff).toMatchObject({
    reason,
    setBy: agent.user.id,
  });
  expect((await judge(agent, joan.id, "true")).body.code).toBe("NI_AGGREGATION_INVALID");
  expect((await judge(agent, joan.id, true, "too short")).body.code).toBe(
    "NI_AGGREGATION_REASON_REQUIRED",
  );
  expect(await judge(member, joan.id, false)).toMatchObject({
    status: 403,
    body: { code: "SETTINGS_NOT_ALLOWED" },
  });
  expect((await judge(agent, joan.id, false)).body.data).toEqual({ niAggregationOff: null });
  expect((await Employees.findById(joan._id).lean())?.niAggregationOff).toBeUndefined();
  expect(await Logs.find({ "entity.id": joan._id }).sort({ _id: 1 }).lean()).toMatchObject([
    { action: "employee.ni-aggregation.updated", before: null, after: { reason } },
    { before: { reason }, after: null },
  ]);

  const stranger = await signedIn("agent");
  for (const id of [joan.id, new Types.ObjectId().toHexString(), "joan"]) {
    expect(await judge(stranger, id, false)).toMatchObject({
      status: 404,
      body: { code: "EMPLOYEE_NOT_FOUND" },
    });
  }
});
