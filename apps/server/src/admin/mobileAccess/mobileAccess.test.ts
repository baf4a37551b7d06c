/*
 * Calls the mobile-access routes of an admin API that runs together with the main API, which holds
 * the owners and accounts. One server and one admin serve all tests, while waitingOwner supplies
 * the owner each flow works on. The flows check the answers first and then the audit rows, so both
 * the effect of an action and its trace are covered.
 */
import { beforeAll, expect, test } from "vitest";
import { auditRowsOf, outcomeOf, type TestAdmin } from "../../../test/adminApi.ts";
import { type AdminWithMainApi, startAdminWithMainApi } from "../../../test/adminWithMainApi.ts";
import { waitingOwner } from "../../../test/casework.ts";
import { dataOf } from "../../../test/transfers.ts";

let api: AdminWithMainApi;
let admin: TestAdmin;
// Vitest runs the function that beforeAll returns as the teardown.
beforeAll(async () => {
  api = await startAdminWithMainApi();
  admin = await api.addAdmin("admin");
  return () => api.stop();
});

const call = (method: string, path: string) => admin.call(method, `/mobile-access${path}`);
const changesOf = async (id: string) => (await auditRowsOf(id)).map(({ after }) => after);

test.each([
  ["approve", "active"],
  ["reject", "revoked"],
])("%s takes an owner out of the queue, once", async (action, status) => {
  const { linkId } = await waitingOwner(`${action}@example.com`, { companyName: "Mill & Co" });
  const viewer = await api.addAdmin("viewer");
  // The query decodes to "mill &", so the search must ignore case and take the ampersand literally
  // to find "Mill & Co".
  const queue = async () =>
    dataOf(await viewer.call("GET", "/mobile-access/pending-owners?q=mill+%26"));
  expect((await queue()).items).toMatchObject([{ linkId }]);

  dataOf(await call("POST", `/pending-owners/${linkId}/${action}`));
  expect((await queue()).total).toBe(0);
  expect(dataOf(await call("GET", `/pending-owners/${linkId}`)).companyName).toBe("Mill & Co");
  // A second decision is refused after a rejection as well as after an approval, and the single
  // audit row below shows that the refused one leaves no trace.
  expect(outcomeOf(await call("POST", `/pending-owners/${linkId}/approve`))).toBe(
    "409 MOBILE_NOT_PENDING",
  );
  expect(await changesOf(linkId)).toEqual([{ action, company: "Mill & Co", status }]);
});

test("an account is found by its address, signed out, suspended and unlocked", async () => {
  const { accountId } = await waitingOwner("a+b@example.com");
  expect(dataOf(await call("GET", "/accounts?email=+A%2BB@example.com")).id).toBe(accountId);
  for (const action of ["sign-out-all", "suspend", "unlock"]) {
    dataOf(await call("POST", `/accounts/${accountId}/${action}`));
  }
  // The order matters: signing out revokes both sessions, so the suspension that follows finds 0
  // left.
  expect(await changesOf(accountId)).toEqual([
    { action: "sign_out_all", revoked: 2 },
    { action: "suspend", status: "locked", revoked: 0 },
    { action: "unlock", status: "active" },
  ]);
});

// "ab" is one character short of the minimum of 3. `%2F` doesn't split the path when the route is
// matched, so the id rule receives "../accounts" and has to refuse it.
test.each([
  ["GET", "/accounts", "Invalid value"],
  ["GET", "/accounts?email=ab", "Email required"],
  ["POST", "/pending-owners/..%2Faccounts/approve", "Invalid link id"],
  ["POST", "/accounts/x/suspend", "Invalid account id"],
])("%s %s is malformed", async (method, path, message) => {
  expect((await call(method, path)).body.error.details).toMatchObject([{ message }]);
});
