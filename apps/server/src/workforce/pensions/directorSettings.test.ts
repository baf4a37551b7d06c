/*
 * Exercises the director-settings endpoint over HTTP, checking both the answers and what ends up
 * in the database. One API instance serves the whole run, while a new agent signs in before each
 * test, and the helpers read that agent's company and token at call time, so they work only inside
 * a test. Reads are checked first, then malformed queries, then changes and refusals. Within a
 * test the order matters, because later requests build on what earlier ones stored.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
});

const PATH = "/employees/director-settings";
const hire = (fields: Partial<Employee>) => makeEmployee(office.company, fields);
/**
 * The query goes into the URL unencoded, so a test can send repeated keys or bracket operators
 * exactly as written.
 */
const read = (query: string, as: { token: string } = office) =>
  api.call("GET", `${PATH}?${query}`, { token: as.token });
const change = (employeeId: unknown, director: unknown, as: { token: string } = office) =>
  api.call("PUT", PATH, { token: as.token, body: { employeeId, director } });

test("a company's directors, and anybody who was one", async () => {
  const ann = await hire({ firstName: "Ann", jobTitle: "Director" });
  const former = { code: "AN", ceasedOn: new Date("2026-08-31") } as const;
  const ben = await hire({ firstName: "Ben", jobTitle: "Adviser", director: former });
  const cat = await hire({ firstName: "Cat", jobTitle: "Baker" });

  const { companyName } = office.company;
  // `toMatchObject` still compares array lengths, so the single entry also proves that Ben, who
  // has ceased, and Cat are left out. Ann was hired without director fields and reads back with an
  // empty code and week 1.
  expect((await read(`type=company&id=${office.company.id}`)).body.data).toMatchObject({
    company: { _id: office.company.id, companyName },
    directors: [{ _id: ann.id, director: { code: "", taxWkOfApptOfDirector: 1 } }],
  });
  expect((await read(`type=employee&id=${ben.id}`)).body.data.directors).toMatchObject([
    { _id: ben.id, jobTitle: "Adviser", director: { code: "AN" } },
  ]);
  expect(await read(`type=employee&id=${cat.id}`)).toMatchObject({
    status: 400,
    body: { message: expect.stringContaining("not a director"), jobTitle: "Baker" },
  });
});

test("an invalid query never reaches the database", async () => {
  const { id } = office.company;
  // An undefined code means the answer is a 400 that carries no `code`.
  for (const [query, code] of [
    ["type=company&id[$gte]=0", "INVALID_QUERY"],
    [`type=company&id=${id}&id=${id}`, "INVALID_QUERY"],
    ["id=x", "INVALID_QUERY"],
    ["type=company", undefined],
    [`id=${id}`, undefined],
    [`type=team&id=${id}`, undefined],
  ] as const) {
    const { status, body } = await read(query);
    // The query is part of the compared tuple so that a failure shows which row broke.
    expect([query, status, body.code]).toEqual([query, 400, code]);
  }
  // This company has no directors, so its own agent gets 404. Another agent gets 403 for the same
  // id, so missing access takes precedence over the empty result.
  expect((await read(`type=company&id=${id}`)).status).toBe(404);
  expect((await read(`type=company&id=${id}`, await signedIn("agent"))).status).toBe(403);
});

test("changes what was sent; the tax week follows the date", async () => {
  const ann = await hire({ jobTitle: "Director" });
  // The week sent, 50, must be ignored: 1 August is 117 days after 6 April, and 117 / 7 gives 16
  // full weeks, hence week 17.
  const sent = { code: "AL", appointedOn: "2026-08-01", taxWkOfApptOfDirector: 50 };
  const { body } = await change(ann.id, sent);
  const director = {
    code: "AL",
    appointedOn: "2026-08-01T00:00:00.000Z",
    ceasedOn: null,
    taxWkOfApptOfDirector: 17,
  };
  const { firstName, lastName } = ann;
  expect(body.data).toEqual({ employee: { _id: ann.id, firstName, lastName }, director });
  expect(await Logs.findOne({ "entity.id": ann._id }).lean()).toMatchObject({
    action: "employee.director-settings.updated",
    meta: { director: { code: "AL" } },
  });

  // The last row sends no appointment date: 31 July is refused because it precedes the stored 1
  // August.
  for (const [wrong, code, field] of [
    [{ code: "XX" }, "DIRECTOR_BAD_CODE", "director.code"],
    [{ appointedOn: "2026-02-30" }, "DIRECTOR_BAD_DATE", "director.appointedOn"],
    [{ code: "AN", ceasedOn: "2026-07-31" }, "DIRECTOR_DATES_INVALID", "director.ceasedOn"],
  ] as const) {
    expect(await change(ann.id, wrong)).toMatchObject({ status: 400, body: { code, field } });
  }
  // Spreading `director` also proves that the refused changes stored nothing: the code is still
  // "AL" and `ceasedOn` still null. Clearing the date clears the week with it.
  const cleared = await change(ann.id, { appointedOn: null });
  expect(cleared.body.data.director).toEqual({
    ...director,
    appointedOn: null,
    taxWkOfApptOfDirector: null,
  });
});

test("is refused for pension payees, without access, and during a company transfer", async () => {
  const ann = await hire({
    jobTitle: "Adviser",
    director: { appointedOn: new Date("2020-01-01") },
  });
  await Employees.updateOne({ _id: ann._id }, { pensionPayee: true });
  expect(await change(ann.id, { code: "AN" })).toMatchObject({
    status: 400,
    body: { code: "PENSION_PAYEE_CONFLICT", detail: "director", messageEn: expect.any(String) },
  });
  // The refused code must not have been stored either.
  expect((await Employees.findById(ann._id).lean())?.director?.code).toBe("");
  expect((await change(ann.id, { code: "" }, await signedIn("agent"))).status).toBe(403);
  expect((await change(ann.id, undefined)).status).toBe(400);
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect((await change("ann", { code: "" })).body.code).toBe("INVALID_ID");
  log.mockRestore();

  // Set last, because from here on a change to this company's employee is answered with 423.
  const transferState = { id: new Types.ObjectId(), status: "completing" };
  await Companies.updateOne({ _id: office.company._id }, { transferState });
  expect(await change(ann.id, { ceasedOn: "2026-09-30" })).toMatchObject({
    status: 423,
    body: { code: "COMPANY_TRANSFERRING" },
  });
});
