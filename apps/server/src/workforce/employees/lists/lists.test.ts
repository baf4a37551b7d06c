import type { Employee } from "@quorvex/contracts/employee";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
});

const ask = (path: string, as: { token: string } = office) =>
  api.call("GET", `/employees${path}`, { token: as.token });
const names = ({ body }: { body: { data: Employee[] } }) => body.data.map((one) => one.firstName);
const hire = (firstName: string, fields: Partial<Employee> = {}, company = office.company) =>
  makeEmployee(company, { firstName, ...fields });

describe("the account's employees", () => {
  test("are those of its active companies that match the filters", async () => {
    const own = await makeCompany({ agentId: office.user._id, owner: true });
    const { id } = office.company;
    await hire("Ann", { email: "a.b@example.org", role: "accountingManager" });
    await hire("Bob", { email: "axb@example.org" });
    await hire("Cem", { status: "inactive" });
    await hire("Dee", { role: "accountingManager" }, own);
    const closed = await makeCompany({ agentId: office.user._id, status: "inactive" });
    await hire("Eve", {}, closed);
    const stranger = await signedIn("agent");
    await hire("Fay", {}, stranger.company);

    const cases: [string, string[]][] = [
      ["", ["Dee", "Bob", "Ann"]],
      ["?page=abc&limit=2", ["Dee", "Bob"]],
      ["?page=2&limit=2", ["Ann"]],
      ["?status=inactive", ["Cem"]],
      ["?search=a.b", ["Ann"]],
      ["?search=BOB", ["Bob"]],
      ["?search=baker%20%20ann", ["Ann"]],
      [`?companyId=${id.toUpperCase()}`, ["Bob", "Ann"]],
      [`?companyId=${stranger.company.id}`, []],
      ["?role=accountingManager", ["Dee"]],
      [`?role=accountingManager&companyId=${id}`, []],
      ["?role=admin", ["Dee", "Bob", "Ann"]],
    ];
    for (const [query, expected] of cases) {
      expect([query, names(await ask(`/${query}`))]).toEqual([query, expected]);
    }
    const { body } = await ask("/?limit=2");
    expect(body.pagination).toEqual({
      currentPage: 1,
      totalPages: 2,
      totalEmployees: 3,
      hasNext: true,
      hasPrev: false,
    });
    expect(body.data[0].companyId).toEqual({ _id: own.id, companyName: own.companyName });
  });

  test("a search that isn't a string is refused, so it can't act as an operator", async () => {
    const answer = await ask("/?search=a&search=b");
    expect(answer).toMatchObject({ status: 400, body: { code: "INVALID_QUERY", field: "search" } });
  });
});

describe("a company's employees", () => {
  test("come with their last period, what HMRC knows of their leaving, and why they can't be removed", async () => {
    const { company } = office;
    const left = { status: true, dateOfLeaving: new Date("2026-10-23") };
    const weekly = await hire("Wes", { payrollType: "W1", leavingDetails: left });
    const monthly = await hire("Mia");
    const known = { id: "7", source: "fps", payeRef: "", at: new Date() } as const;
    const irregular = await hire("Ira", {
      payrollType: "IR",
      status: "inactive",
      payrollIdHmrc: { ...known, source: "previous-software" },
    });
    await hire("Nia", { payrollIdHmrc: known, password: "secret" });
    const leavingDetails = { dateOfLeaving: "2026-10-23" };
    await makePayRun(company, {
      payDate: "2026-10-23",
      payrolls: [
        { employee: weekly, week: 29, leavingDetails },
        { employee: monthly, week: 29 },
        { employee: irregular, week: 29 },
      ],
    });
    const { body } = await ask(`/company/${company.id}`);
    expect(body.company).toEqual({ _id: company.id, companyName: company.companyName });
    expect(body.data).toMatchObject([
      { firstName: "Nia", lastPeriod: 0, removeBlock: "EMPLOYEE_DELETE_HMRC_KNOWN" },
      { firstName: "Ira", lastPeriod: 0, removeBlock: "EMPLOYEE_HAS_PAYROLLS" },
      { firstName: "Mia", lastPeriod: 10 },
      { firstName: "Wes", lastPeriod: 29, leavingDateReported: true, leaverFpsAvailable: false },
    ]);
    expect(JSON.stringify(body)).not.toMatch(/"password"|"ninoHmac"|"runLock"/u);
    expect(body.data[2]).not.toHaveProperty("palInfo");
    expect(names(await ask(`/company/${company.id}?status=inactive`))).toEqual(["Ira"]);
  });

  test("imported together, each is on one page only", async () => {
    const { company } = office;
    const createdAt = new Date("2026-10-01");
    for (const firstName of ["A", "B", "C", "D"]) {
      const { _id } = await hire(firstName);
      await Employees.collection.updateOne({ _id }, { $set: { createdAt } });
    }
    const pages = [1, 2].map((page) => ask(`/company/${company.id}?limit=2&page=${page}`));
    expect((await Promise.all(pages)).flatMap(names)).toEqual(["D", "C", "B", "A"]);
  });

  test("are shown to nobody else", async () => {
    const { id } = office.company;
    expect((await ask(`/company/${id}`, await signedIn("agent"))).status).toBe(403);
    expect((await ask("/company/here")).body.code).toBe("INVALID_ID");
    await Companies.updateOne({ _id: id }, { status: "inactive" });
    expect(await ask(`/company/${id}`)).toMatchObject({
      status: 404,
      body: { message: "Aktif şirket bulunamadı" },
    });
  });
});

describe("an employee's profile", () => {
  test("has the record with its notes, every payroll and the history", async () => {
    const { company } = office;
    const nicNumber = "AB200001C";
    const ada = await hire("Ada", { nicNumber, status: "inactive" });
    const other = await makeCompany({ agentId: office.user._id, companyName: "Other Ltd" });
    await hire("Ada", { nicNumber }, other);
    const paid = { from: "2026-09-07", pence: 100, childKey: null, leaveStart: "2026-09-07" };
    const pay = (payDate: string, to: string, submissionStatus: "accepted" | "rejected") =>
      makePayRun(company, {
        payDate,
        submissionStatus,
        payrolls: [{ employee: ada, payment: { statutoryPaid: { smp: { ...paid, to } } } }],
      });
    await pay("2026-09-30", "2026-09-30", "accepted");
    await pay("2026-10-30", "2026-10-30", "rejected");

    const { data } = (await ask(`/${ada.id}`)).body;
    expect(data.employee).toMatchObject({
      firstName: "Ada",
      statutoryPaidTo: { smp: { leaveStart: "2026-09-07", to: "2026-09-30" } },
      removeBlock: "EMPLOYEE_HAS_PAYROLLS",
      niLinkedActive: false,
      niAggregationCanEdit: true,
      niElsewhere: { companies: ["Other Ltd"] },
    });
    expect(data.company).toMatchObject({ _id: company.id, status: "active", owner: false });
    expect(data.payrolls).toMatchObject([
      { payment: { paymentDate: "2026-10-30" }, company: { companyName: company.companyName } },
      { payment: { paymentDate: "2026-09-30" }, submissionStatus: "accepted" },
    ]);
    expect(data).toMatchObject({ logs: [], summary: { totalPayrolls: 2, lastLogDate: null } });

    // The payments of a removed record can stop a pay run, so the note has to offer a way out.
    const removed = await hire("Ada", { nicNumber, status: "inactive" });
    await makePayRun(company, { payDate: "2026-09-30", payrolls: [{ employee: removed }] });
    expect((await ask(`/${ada.id}`)).body.data.employee.niLinkedActive).toBe(true);

    const member = await signedIn("team", { agentId: office.user._id });
    await Companies.updateOne({ _id: company._id }, { teamID: member.user._id });
    const seen = (await ask(`/${ada.id}`, member)).body.data.employee;
    expect(seen).toMatchObject({ niAggregationCanEdit: false, niElsewhere: { companies: null } });
  });

  test("has only the current agent's history", async () => {
    const ada = await hire("Ada");
    const successor = await signedIn("agent");
    const rename = (as: { token: string }, lastName: string) =>
      api.call("PUT", `/employees/${ada.id}`, { token: as.token, body: { lastName } });
    await rename(office, "Low");
    await Companies.updateOne({ _id: office.company._id }, { agentId: successor.user._id });
    await rename(successor, "King");
    const { data } = (await ask(`/${ada.id}`, successor)).body;
    expect(data.logs).toMatchObject([{ after: { lastName: "King" } }]);
  });

  test("of an unknown, removed or other account's employee isn't shown", async () => {
    const ada = await hire("Ada");
    expect((await ask(`/${ada.id}`, await signedIn("agent"))).status).toBe(403);
    expect((await ask(`/${office.company.id}`)).status).toBe(404);
    expect((await ask("/ada")).body.code).toBe("INVALID_ID");
  });
});
