/** The refusals that particular malformed requests get. The route sweep only checks that none is a 500. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../test/api.ts";
import { makeEmployee, makePayRun } from "../../test/payRuns.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../test/people.ts";

const NO_TEXT = { toString: 1 };

let api: TestApi;
let owner: SignedInOwner;
let employeeId: string;

beforeAll(async () => {
  api = await startTestApi();
  owner = await signedIn("agent");
  employeeId = (await makeEmployee(owner.company)).id;
});
afterAll(() => api.stop());

function call(request: string, body?: unknown) {
  const [method = "", path = ""] = request.split(" ");
  const url = path.replace(":employee", employeeId).replace(":company", owner.company.id);
  return api.call(method, url, { token: owner.token, body });
}

test.each(["gzip", "deflate", "br", "unheard-of"])(
  "a body that isn't really %s is refused, before sign-in too",
  async (encoding) => {
    const sent = { body: "x", headers: { "content-encoding": encoding } };
    const refused = { status: 400, body: { code: "VALIDATION_FAILED", fields: ["body"] } };
    expect(await api.call("POST", "/auth/login", sent)).toMatchObject(refused);
    expect(await api.call("POST", "/companies", { ...sent, token: owner.token })).toMatchObject(
      refused,
    );
  },
);

test.each([
  ["NUL", "\0"],
  ["a line separator", "\u2028"],
  ["a paragraph separator", "\u2029"],
])("a search with %s finds exactly the records that contain it", async (_name, character) => {
  const text = `a${character}b`;
  const company = await makeCompany({ agentId: owner.user._id, companyName: text });
  const employee = await makeEmployee(owner.company, { lastName: text });
  await makePayRun(owner.company, { payDate: "2026-10-23", batchId: text, payrolls: [] });
  const search = async (path: string) =>
    (await call(`GET ${path}?search=${encodeURIComponent(text)}`)).body.data;
  expect(await search("/companies")).toMatchObject([{ _id: company.id }]);
  expect(await search("/employees")).toMatchObject([{ _id: employee.id }]);
  expect(await search("/employees/company/:company")).toMatchObject([{ _id: employee.id }]);
  expect((await search("/payroll/company/:company/batch")).batches).toMatchObject([
    { batchId: text },
  ]);
});

test("a search ignores accents and the Turkish dots, and a very long one is refused", async () => {
  const company = await makeCompany({ agentId: owner.user._id, companyName: "İZİN Şirketi" });
  const found = await call("GET /companies?search=izin%20sirket");
  expect(found.body.data).toMatchObject([{ _id: company.id }]);

  const lists = ["/companies", "/employees", "/notes", "/tasks", "/events"];
  const paths = [...lists, "/payroll/company/:company/batch"];
  const outcomes = await Promise.all(
    paths.map(async (path) => {
      const { status, body } = await call(`GET ${path}?search=${"a".repeat(40_000)}`);
      return [path, status, body.code];
    }),
  );
  expect(outcomes).toEqual(paths.map((path) => [path, 400, "SEARCH_TOO_LONG"]));
});

const leave = (relevantDate: string) => ({
  statutoryMaternityPay: { status: true, startDate: "2026-11-02", relevantDate },
});

test.each<[string, object, object]>([
  [
    "PUT /employees/:employee/statutory-maternity-pay",
    leave("0000-01-01"),
    { code: "STATUTORY_INPUT_INVALID" },
  ],
  [
    "PUT /employees/:employee/statutory-maternity-pay",
    leave("0026-06-01"),
    { code: "STATUTORY_INPUT_INVALID" },
  ],
  ["PUT /team/member/password", { memberId: NO_TEXT, newPassword: "x" }, { code: "INVALID_ID" }],
  [
    "PUT /employees/:employee/car-benefits",
    { carId: NO_TEXT, carBenefits: {} },
    { code: "INVALID_ID" },
  ],
  [
    "PUT /employees/:employee/trivial-commutation-payments",
    { itemId: NO_TEXT },
    { code: "INVALID_ID" },
  ],
  [
    "POST /api/pension-contributions/batch-payment/:company",
    { contributionIds: [NO_TEXT] },
    { code: "INVALID_ID" },
  ],
  ["POST /employees/:employee/p60", { taxYear: NO_TEXT }, { code: "P60_BAD_YEAR" }],
  ["PUT /auth/profile", { title: "Sir" }, { code: "VALIDATION_FAILED", fields: ["title"] }],
  ["PUT /auth/profile", { gender: "none" }, { code: "VALIDATION_FAILED", fields: ["gender"] }],
  [
    "PUT /auth/profile",
    { firstName: NO_TEXT },
    { code: "VALIDATION_FAILED", fields: ["firstName"] },
  ],
])("%s refuses %j", async (request, sent, body) => {
  expect(await call(request, sent)).toMatchObject({ status: 400, body });
});
