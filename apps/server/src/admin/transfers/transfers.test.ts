import { beforeAll, expect, test } from "vitest";
import { auditRowsOf, outcomeOf, type TestAdmin } from "../../../test/adminApi.ts";
import { type AdminWithMainApi, startAdminWithMainApi } from "../../../test/adminWithMainApi.ts";
import { ambiguousClaim, awaitHmrc, disputedTransfer } from "../../../test/casework.ts";
import {
  dataOf,
  DECLARED,
  holderOf,
  inDays,
  makeDirector,
  makeParties,
} from "../../../test/transfers.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { sweep } from "../../transfers/sweep.ts";

let api: AdminWithMainApi;
let admin: TestAdmin;
beforeAll(async () => {
  api = await startAdminWithMainApi();
  admin = await api.addAdmin();
  return () => api.stop();
});

const ID = "a".repeat(24);
const post = (path: string, body: object = {}, as = admin) =>
  as.call("POST", `/transfers/${path}`, { reason: " Checked ", ...body });
const changesOf = async (id: string) => (await auditRowsOf(id)).map(({ after }) => after);

test("a claim is matched, extended, forced through and reversed, each with its audit row", async () => {
  const claim = await ambiguousClaim(api.main);
  const { id, ref, company, x, y } = claim;
  const viewer = await api.addAdmin("viewer");
  const listed = dataOf(await viewer.call("GET", `/transfers?adminQueue=true&q=${ref}&flow=`));
  expect(listed).toMatchObject({ total: 1, items: [{ id, adminReason: "multi_match" }] });
  expect(dataOf(await viewer.call("GET", `/transfers/${id}`)).candidates).toHaveLength(2);

  dataOf(await post(`${id}/assign-match`, { companyId: company.id, days: 3 }));
  dataOf(await post(`${id}/extend`, { days: 3 }));
  dataOf(await post(`${id}/force-complete`, { evidenceNote: " Letter " }));
  expect((await holderOf(claim)).agent).toBe(y.id);
  dataOf(await post(`${id}/revert`));
  expect((await holderOf(claim)).agent).toBe(x.id);
  expect(await changesOf(id)).toEqual([
    { action: "assign-match", reason: "Checked", companyId: company.id, status: "requested" },
    { action: "extend", reason: "Checked", days: 3, status: "requested" },
    { action: "force-complete", reason: "Checked", evidenceNote: "Letter", status: "completed" },
    { action: "revert", reason: "Checked", status: "reverted" },
  ]);
});

test("an admin decides for a silent agent, and retries a reversal that stopped", async () => {
  const parties = await makeParties(api.main);
  const { x, y } = parties;
  const director = await makeDirector(api.main, parties);
  const { id } = dataOf(await director.act("start", { agentCode: y.agentCode })).transfer;
  dataOf(await y.post(`/${id}/accept`, DECLARED));
  await sweep({ now: inDays(8) });
  const plain = await api.addAdmin("admin");

  dataOf(await post(`${id}/admin-decide`, { decision: "approve" }, plain));
  expect((await holderOf(parties)).agent).toBe(y.id);
  await CompanyTransfers.updateOne(
    { _id: id },
    { revertApplyingAt: inDays(-1), revertBy: "admin" },
  );
  dataOf(await post(`${id}/retry`, {}, plain));
  expect((await holderOf(parties)).agent).toBe(x.id);
  expect(await changesOf(id)).toEqual([
    { action: "admin-decide", reason: "Checked", decision: "approve", status: "completed" },
    { action: "retry", reason: "Checked", status: "reverted" },
  ]);
});

test("the engine's refusals arrive with their blockers, and leave no audit row", async () => {
  const { id, company } = await disputedTransfer(api.main);
  const both = await Promise.all(
    [1, 2].map(() => post(`${id}/resolve-dispute`, { outcome: "continue" })),
  );
  expect(both.map(outcomeOf).toSorted()).toEqual(["200", "409 TRANSFER_STATE"]);
  expect(outcomeOf(await post(`${id}/retry`))).toBe("409 TRANSFER_STATE");
  expect(outcomeOf(await post(`${id}/admin-decide`, { decision: "approve" }))).toBe(
    "409 TRANSFER_STATE",
  );
  await awaitHmrc(company);
  expect((await post(`${id}/force-complete`, { evidenceNote: "Letter" })).body.error).toMatchObject(
    {
      code: "TRANSFER_BLOCKED",
      details: { blockers: [{ code: "OPEN_HMRC_RESPONSE" }] },
    },
  );
  expect(await changesOf(id)).toHaveLength(1);
  expect(dataOf(await post(`${id}/cancel`)).status).toBe("cancelled");
});

test("a ban cancels the agent's claims, and only a super admin may ban, force or reverse", async () => {
  const { id, y } = await ambiguousClaim(api.main);
  const plain = await api.addAdmin("admin");
  for (const path of [`agents/${y.id}/ban`, `${id}/force-complete`, `${id}/revert`]) {
    expect(outcomeOf(await post(path, {}, plain))).toBe("403 FORBIDDEN_ROLE");
  }
  expect(dataOf(await post(`agents/${y.id}/ban`, { days: 30 }))).toMatchObject({ by: admin.id });
  expect(dataOf(await admin.call("GET", `/transfers/${id}`)).status).toBe("cancelled");
  expect(await changesOf(y.id)).toEqual([{ action: "claim-ban", days: 30, reason: "Checked" }]);
});

test.each([
  ["x/extend", { reason: [], days: 15 }, ["Invalid id", "A reason is required", "Days: 1–14"]],
  [`${ID}/extend`, { reason: "  ", days: 1.5 }, ["Reason: 1–500 characters", "Days: 1–14"]],
  [`${ID}/assign-match`, {}, ["Company id"]],
  [`${ID}/admin-decide`, { decision: "maybe" }, ["Decision: approve or reject"]],
  [`${ID}/resolve-dispute`, {}, ["Outcome: continue or close"]],
  [`${ID}/force-complete`, { evidenceNote: " ab " }, ["Evidence: 3–300 characters"]],
  ["agents/x/ban", { days: 366 }, ["Invalid agent id", "Days: 0–365 (0 lifts the ban)"]],
])("%s refuses %j", async (path, body, messages) => {
  expect((await post(path, body)).body.error.details).toMatchObject(
    messages.map((message) => ({ message })),
  );
});
