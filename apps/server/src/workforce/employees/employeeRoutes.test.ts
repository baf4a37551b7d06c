/*
 * Calls the employee routes of a running test API and checks how they are matched and guarded:
 * fixed paths against ids, the client's revision, and the lock on a company in transfer. The API
 * is started once, with 7 as the minimum client revision, and shared by the tests. Each test signs
 * in and makes an employee of its own.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { Companies } from "../../records/workforce/companies.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { signedIn } from "../../../test/people.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi({ MIN_CLIENT_REV: "7" });
});
afterAll(() => api.stop());

test("routes with a fixed path are not taken for an employee's id", async () => {
  const { token, company } = await signedIn("agent");
  const { id } = await makeEmployee(company);
  const get = async (path: string) => (await api.call("GET", `/employees${path}`, { token })).body;
  // The message says that the type and id parameters are required, so the answer is about missing
  // parameters and not about an employee who wasn't found.
  expect((await get("/director-settings")).message).toBe("type ve id parametreleri gereklidir");
  expect((await get(`/company/${company.id}/next-payroll-id`)).data).toHaveProperty("payrollId");
  expect((await get(`/company/${company.id}/payroll-create`)).data).toHaveLength(1);
  expect((await get(`/${id}/payroll-id`)).data).toHaveProperty("state");
  // The id belongs to a real employee, so the refusal is due to the missing token alone.
  expect((await api.call("GET", `/employees/${id}`)).body.code).toBe("TOKEN_MISSING");
});

test("a desktop that states no revision can't change a pay frequency", async () => {
  const { token, company } = await signedIn("agent");
  const { id } = await makeEmployee(company);
  const headers = { "x-client-rev": "" };
  const call = { token, body: {}, headers };
  const answer = await api.call("PUT", `/employees/${id}/pay-frequency`, call);
  expect(answer).toMatchObject({ status: 426, body: { code: "CLIENT_OUTDATED" } });
  // The same headers and empty body pass on the plain update, so the revision check belongs to the
  // pay frequency route and not to the whole router.
  expect((await api.call("PUT", `/employees/${id}`, call)).status).toBe(200);
});

test("an employee can't be changed during a company transfer", async () => {
  const { token, company } = await signedIn("agent");
  const { id } = await makeEmployee(company);
  const transferState = { id: company._id, status: "completing" };
  await Companies.updateOne({ _id: company._id }, { transferState });
  const body = { companyId: company.id };
  const statusOf = async (method: string, path: string) =>
    (await api.call(method, path, { token, ...(method !== "GET" && { body }) })).status;
  expect(await statusOf("PUT", `/employees/${id}`)).toBe(423);
  expect(await statusOf("POST", "/employees")).toBe(423);
  expect(await statusOf("POST", "/employees/bulk-import")).toBe(423);
  // Non-string values that Mongoose would cast to the company's id.
  for (const companyId of [[company.id], { _id: company.id }]) {
    const answer = await api.call("POST", "/employees", { token, body: { companyId } });
    expect(answer.body.code).toBe("INVALID_ID");
  }
  // A transfer blocks changes only; the employee can still be read.
  expect(await statusOf("GET", `/employees/${id}`)).toBe(200);
  // Ends the transfer, so that no locked company is left behind in the API that the tests share.
  await Companies.updateOne({ _id: company._id }, { transferState: null });
});
