/*
 * Sends requests through the whole API to check which ones the transfer lock stops. Setup gives
 * the signed-in agent a second company whose transfer is completing, while its own company stays
 * unlocked for contrast. The tests share both, and the last one clears the transfer state, so it
 * has to stay at the end.
 */
import { request } from "node:http";
import mongoose, { Types } from "mongoose";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeCompany, type SignedInOwner, signedIn } from "../../../test/people.ts";

let api: TestApi;
let agent: SignedInOwner;
let moving: CompanyRecord;
beforeAll(async () => {
  api = await startTestApi();
  agent = await signedIn("agent");
  const transferState = { id: new Types.ObjectId(), status: "completing" };
  moving = await makeCompany({ agentId: agent.user._id, transferState });
});
afterAll(() => api.stop());

async function isLocked(method: string, path: string, body?: unknown): Promise<boolean> {
  const call = { token: agent.token, ...(body !== undefined && { body }) };
  const { status, body: answer } = await api.call(method, path, call);
  // Both must match, so a 404 or a validation error from the route itself counts as not locked.
  return status === 423 && answer.code === "COMPANY_TRANSFERRING";
}

/**
 * Skips the Mongoose models, so a record needs just the field that leads the lock to its company.
 */
async function insert(collection: string, fields: Record<string, unknown>): Promise<string> {
  const { insertedId } = await mongoose.connection.collection(collection).insertOne(fields);
  return String(insertedId);
}

test("nothing about a company changes while it moves to another agent", async () => {
  const id = moving.id;
  const employee = await insert("employees", { companyId: moving._id });
  const benefit = await insert("employeebenefits", { company: moving._id });
  const contribution = await insert("pensioncontributions", { company: moving._id });
  // The lock must find the company however the path is written: an id that starts with 6 goes out
  // as `%36` in the second row, and the third has capitals, a trailing slash and a query. The
  // benefits path with an employee's id finds no benefit and falls back to the employee.
  const writes: [string, string, unknown?][] = [
    ["PUT", `/companies/${id}`, {}],
    ["PUT", `/companies/%${id.charCodeAt(0).toString(16)}${id.slice(1)}`, {}],
    ["DELETE", `/COMPANIES/${id.toUpperCase()}/scheme-ceased/?now=1`],
    ["POST", `/payroll/company/${id}/anything`, {}],
    ["POST", `/eps/company/${id}`, {}],
    ["PUT", `/employees/${employee}`, {}],
    ["POST", "/employees/", { companyId: id }],
    ["POST", "/employees/bulk-import", { companyId: id }],
    ["DELETE", `/api/benefits/${benefit}`],
    ["POST", `/api/benefits/${employee}`, {}],
    ["POST", `/api/pension-contributions/batch-payment/${id}`, {}],
    ["PATCH", `/api/pension-contributions/${contribution}/mark-paid`, {}],
  ];
  for (const [method, path, body] of writes) {
    // The path is part of the comparison so that a failure names the request.
    expect([path, await isLocked(method, path, body)]).toEqual([path, true]);
  }
});

test("an address that names its host is about the same company", async () => {
  const status = await new Promise((resolve, reject) => {
    const headers = { authorization: `Bearer ${agent.token}` };
    // HTTP lets a request line carry a full URL instead of a path, and the lock must still
    // recognise the company in it.
    const path = `http://api.example/companies/${moving.id}`;
    const sent = request(api.url, { method: "PUT", path, headers }, (answer) => {
      answer.resume();
      resolve(answer.statusCode);
    });
    sent.on("error", reject).end();
  });
  expect(status).toBe(423);
});

test("reads and other companies go on", async () => {
  const other = agent.company.id;
  const gone = new Types.ObjectId().toHexString();
  expect(await isLocked("GET", `/companies/${moving.id}`)).toBe(false);
  expect(await isLocked("PUT", `/companies/${other}`, {})).toBe(false);
  expect(await isLocked("PUT", `/employees/${gone}`, {})).toBe(false);
  // An object is no record id, so it yields no company and doesn't reach the query as a condition.
  expect(await isLocked("POST", "/employees", { companyId: { $ne: "" } })).toBe(false);
});

test("a fault of the lock itself stops no work", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // The lock's first query throws here; `guard` logs the error and lets the request pass.
  const read = vi.spyOn(Companies, "exists").mockImplementation(() => {
    throw new Error("away");
  });
  expect(await isLocked("PUT", `/companies/${moving.id}`, {})).toBe(false);
  expect(String(log.mock.calls[0])).toContain("[transferLock]");
  read.mockRestore();
  log.mockRestore();
});

test("the lock ends with the move", async () => {
  await Companies.updateOne({ _id: moving._id }, { transferState: null });
  expect(await isLocked("PUT", `/companies/${moving.id}`, {})).toBe(false);
  await Employees.deleteMany({});
});
