/*
 * Runs whole transfers over a test API, from the side of the company's director and from that of
 * the administrators, and checks the statuses, codes and views that result. `x` is the agent who
 * holds the company and `y` the one who is to get it. Time passes by giving `sweep` a later `now`
 * or by storing dates in the past, so the order of the sweeps and calls in a test matters.
 */
import { describe, expect, test } from "vitest";
import { makePayRun } from "../../../test/payRuns.ts";
import { makeCompany } from "../../../test/people.ts";
import { withTransferApi } from "../../../test/transferApi.ts";
import {
  dataOf,
  DECLARED,
  holderOf,
  inboxOf,
  inDays,
  makeAdmin,
  makeAgent,
  makeDirector,
  makeParties,
  moveCompany,
  REASON,
  request,
  stored,
} from "../../../test/transfers.ts";
import { AdminUsers } from "../../records/admin/adminUsers.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { MobileLinks } from "../../records/phone/mobileLinks.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { sweep } from "../sweep.ts";

const api = withTransferApi();

/**
 * The start counts as the director's own approval, so only the two agents still have to confirm.
 */
async function startedByDirector() {
  const parties = await makeParties(api);
  const director = await makeDirector(api, parties);
  const id: string = dataOf(await director.act("start", { agentCode: parties.y.agentCode }))
    .transfer.id;
  return { ...parties, director, id, admin: await makeAdmin(api) };
}

describe("the director", () => {
  test("starts a move that both agents confirm, and can end the old agent's archive", async () => {
    const { x, y, company, director, id } = await startedByDirector();
    // The old agent may approve or dispute a director's request, but not reject it.
    expect((await x.post(`/${id}/reject`, REASON)).body.code).toBe("TRANSFER_FORBIDDEN");
    // One confirmation isn't enough: the status stays `requested` until the new agent accepts,
    // too.
    expect(dataOf(await x.post(`/${id}/approve`)).transfer.status).toBe("requested");
    expect(dataOf(await y.post(`/${id}/accept`, DECLARED)).transfer.status).toBe("completed");

    const { items, archives } = dataOf(await director.act("list"));
    expect(items).toMatchObject([
      { status: "completed", fromOffice: "Old Office", canCancel: false },
    ]);
    // Ends the old agent's reading at once. A second revocation finds no archive to end.
    dataOf(await director.act("revokeArchive", { id: archives[0].id }));
    expect((await x.call("GET", `/company-archive/${company.id}`)).status).toBe(404);
    expect((await director.act("revokeArchive", { id: archives[0].id })).status).toBe(404);
  });

  // Each row breaks one condition of a start. The first sends the step-up as the string "true",
  // which must not pass for the boolean, and the last shows that 13 days are still too few for a
  // link.
  test.each([
    ["without a step-up", {}, { stepUp: "true" }, "TRANSFER_STEP_UP_REQUIRED"],
    ["as a Viewer", { role: "viewer" }, { stepUp: true }, "TRANSFER_FORBIDDEN"],
    [
      "with a link of 13 days",
      { linkedAt: inDays(-13) },
      { stepUp: true },
      "TRANSFER_DIRECTOR_TOO_NEW",
    ],
  ] as const)("can't start %s", async (_name, link, opts, code) => {
    const parties = await makeParties(api);
    const director = await makeDirector(api, parties, link);
    expect((await director.act("start", { agentCode: parties.y.agentCode }, opts)).body.code).toBe(
      code,
    );
  });

  test("cancels and rejects only the own company's requests", async () => {
    const { director, id } = await startedByDirector();
    const other = await makeParties(api);
    const otherDirector = await makeDirector(api, other);
    // Another company's request is answered as if it didn't exist.
    expect((await otherDirector.act("cancel", { id })).status).toBe(404);
    expect(dataOf(await director.act("cancel", { id })).transfer.status).toBe("cancelled");
    // This request came from the new agent. The director's refusal closes it at once, unlike that
    // of a newly linked Owner, which is tested below.
    const rejected = dataOf(
      await otherDirector.act("reject", { id: await request(other), ...REASON }),
    );
    expect(rejected.transfer).toMatchObject({
      status: "rejected",
      approvals: { director: "rejected" },
    });
  });

  test("writes a note that only the new agent reads", async () => {
    const parties = await makeParties(api);
    const { x, y } = parties;
    const director = await makeDirector(api, parties);
    const note = "Our payday is the 15th";
    const started = await director.act("start", { agentCode: y.agentCode, note });
    const { id } = dataOf(started).transfer;
    expect(dataOf(await y.get(`/${id}`)).transfer).toMatchObject({ directorNote: note });
    // Searches the whole answer as text, so the note would be found in any field.
    expect(JSON.stringify((await x.get(`/${id}`)).body)).not.toContain(note);
  });

  test("makes a code that ends with the link", async () => {
    const parties = await makeParties(api);
    const { act, link } = await makeDirector(api, parties);
    const { code } = dataOf(await act("createCode"));
    // The code was made while the link was active, and is used only after the link has been
    // revoked.
    await MobileLinks.updateOne({ _id: link._id }, { status: "revoked" });
    const { id } = dataOf(await parties.y.post("/claim", { method: "code", code, ...DECLARED }));
    // The claim isn't refused: it gets an id like any other, but the dead code leads to no
    // company.
    expect((await stored(id)).status).toBe("unmatched");
  });
});

describe("the administrators' queue", () => {
  test("gets a silent agent's request, which then never expires, and an approval completes it", async () => {
    const { y, id, admin } = await startedByDirector();
    await y.post(`/${id}/accept`, DECLARED);
    // The old agent still has time to answer, so the administrator can't yet decide in its place.
    expect((await admin.post(`/${id}/admin-decide`, { decision: "approve" })).body.code).toBe(
      "TRANSFER_STATE",
    );
    // By day 8 the silence has put the request into the queue. Day 20 is past the time at which a
    // request outside the queue expires.
    await sweep({ now: inDays(8) });
    await sweep({ now: inDays(20) });
    await api.nextMail("admins@example.com");
    // The administrator's approval takes the place of the old agent's, and is recorded as such.
    // The new agent has already accepted, so nothing else is missing and the move completes.
    const decided = dataOf(await admin.post(`/${id}/admin-decide`, { decision: "approve" }));
    expect(decided).toMatchObject({
      status: "completed",
      adminQueue: false,
      approvals: { fromAgent: { state: "admin" } },
    });
    // Two sweeps have seen the silent agent, but the event may be in the history only once.
    expect(
      decided.history.filter(({ event }: { event: string }) => event === "from_agent_silent"),
    ).toHaveLength(1);
  });

  test("loses a request that the silent agent approves after all", async () => {
    const { x, id } = await startedByDirector();
    await sweep({ now: inDays(8) });
    expect((await stored(id)).adminQueue).toBe(true);
    // The late approval takes the request out of the queue. The new agent hasn't accepted here, so
    // the request stays open.
    dataOf(await x.post(`/${id}/approve`));
    expect(await stored(id)).toMatchObject({ status: "requested", adminQueue: false });
  });

  test("lets a disputed request go on, and the agent can't dispute it again", async () => {
    const started = await startedByDirector();
    const { x, id, admin } = started;
    dataOf(await x.post(`/${id}/dispute`, REASON));
    expect(dataOf(await admin.get(`/${id}`)).dispute).toMatchObject({ byType: "from", ...REASON });
    // The outcome `continue` puts the request back on its way, and the company is marked as
    // requested again.
    dataOf(await admin.post(`/${id}/resolve-dispute`, { outcome: "continue" }));
    expect((await holderOf(started)).marker).toBe("requested");
    // The dispute has been decided, so the same agent can't stop the request a second time.
    expect((await x.post(`/${id}/dispute`, REASON)).body.code).toBe("TRANSFER_STATE");
  });

  test("gets a young Owner's refusal, and closes it without showing the administrator's words", async () => {
    const parties = await makeParties(api);
    // The link is one day old, so the refusal below doesn't close the request but makes it a
    // dispute for the administrators.
    const director = await makeDirector(api, parties, { linkedAt: inDays(-1) });
    const id = await request(parties);
    expect(dataOf(await director.act("reject", { id, ...REASON })).transfer.status).toBe(
      "disputed",
    );
    dataOf(
      await (await makeAdmin(api, "admin")).post(`/${id}/resolve-dispute`, { outcome: "close" }),
    );
    // The agent gets the platform's name as the reason, as `closeAsAdmin` sets it. The
    // administrator's note goes to the history, so neither the agent's log nor its mail may
    // contain it.
    expect(dataOf(await parties.x.get(`/${id}`)).transfer).toMatchObject({
      status: "rejected",
      closedReason: "Quorvex",
    });
    expect(
      JSON.stringify([await parties.x.call("GET", "/logs"), await api.nextMail(parties.x.email)]),
    ).not.toContain("Private words");
  });

  test("gets a claim that matches at two agents, and a forced completion waits for open work", async () => {
    const { x, y, company, refs, claim } = await makeParties(api);
    const admin = await makeAdmin(api);
    // A third agent gets a company with the same references, so the claim fits two companies and
    // can't be matched without an administrator.
    await makeCompany({ agentId: (await makeAgent(api, "Third Office"))._id, ...refs });
    const { id, ref } = dataOf(await y.post("/claim", claim));
    // The reference is typed in lower case, which the search must accept.
    expect(dataOf(await admin.get(`?adminQueue=true&q=${ref.toLowerCase()}`)).items).toMatchObject([
      { id, adminReason: "multi_match" },
    ]);
    expect(dataOf(await admin.get(`/${id}`)).candidates).toHaveLength(2);
    // An id that isn't among the candidates is refused, and the error names the field.
    expect((await admin.post(`/${id}/assign-match`, { companyId: x.id })).body.field).toBe(
      "companyId",
    );
    // With the company chosen, the claim goes on as a normal request, and the agent who holds the
    // company is asked to approve.
    dataOf(await admin.post(`/${id}/assign-match`, { companyId: company.id }));
    expect(await inboxOf(x)).toEqual(["transferNeedsApproval"]);

    // A submission still waiting for its answer is open work, and blocks even a forced completion.
    const { run } = await makePayRun(company, {
      payDate: "2026-10-01",
      submissionStatus: "pending",
      payrolls: [],
    });
    const force = () => admin.post(`/${id}/force-complete`, { evidenceNote: "A signed letter" });
    expect((await force()).body.blockers).toMatchObject([{ code: "OPEN_HMRC_RESPONSE" }]);
    // Once the run is accepted the same call goes through, although the old agent has never
    // approved.
    await run.set({ submissionStatus: "accepted" }).save();
    expect(dataOf(await force()).status).toBe("completed");
  });
});

test("each role has its own level, and a disabled administrator has none", async () => {
  const id = await request(await makeParties(api));
  const [viewer, admin] = [await makeAdmin(api, "viewer"), await makeAdmin(api, "admin")];
  // The calls run one after the other on the same transfer. A viewer may read the figures but not
  // cancel, and an `admin` may extend but not revert. An extension of 15 days is too long, and 14
  // is allowed. The retry gets 409 because nothing is stuck, and a wrong token gets 401.
  const answers = [
    await viewer.get("/stats"),
    await viewer.post(`/${id}/cancel`),
    await admin.post(`/${id}/revert`),
    await admin.post(`/${id}/extend`, { days: 15 }),
    await admin.post(`/${id}/extend`, { days: 14 }),
    await admin.post(`/${id}/retry`),
    await api.call("GET", "/internal/company-transfers", { token: "wrong" }),
  ];
  expect(answers.map(({ status }) => status)).toEqual([200, 403, 403, 400, 200, 409, 401]);
  // The same administrator was let in a moment ago, so the account's status must be read again
  // with the request.
  await AdminUsers.updateOne({ _id: admin.id }, { status: "disabled" });
  expect((await admin.get("")).body.code).toBe("TRANSFER_FORBIDDEN");
});

test("an administrator retries a stuck revert after the agents' time is over", async () => {
  const parties = await makeParties(api);
  const [id, admin] = [await moveCompany(parties), await makeAdmin(api)];
  // A revert that began a day ago and has been tried four times, while the agents' time to revert
  // is over as well.
  const stuck = {
    revertibleUntil: inDays(-1),
    revertApplyingAt: inDays(-1),
    revertAttempts: 4,
    revertBy: "admin",
  };
  await CompanyTransfers.updateOne({ _id: id }, stuck);
  // The sweep leaves this revert alone, so it is still listed as stuck and waits for an
  // administrator.
  await sweep();
  expect(dataOf(await admin.get("?stuck=true")).items).toMatchObject([{ id, revertStuck: true }]);
  expect(dataOf(await admin.post(`/${id}/retry`)).status).toBe("reverted");
  // The revert has put the company back, so it can move again. This time the administrator reverts
  // directly.
  expect(dataOf(await admin.post(`/${await moveCompany(parties)}/revert`)).status).toBe("reverted");
});

test("a ban cancels the agent's claims and refuses new ones until it is lifted", async () => {
  const { y, claim } = await makeParties(api);
  const admin = await makeAdmin(api);
  const { id } = dataOf(await y.post("/claim", claim));
  dataOf(await admin.post(`/agents/${y.id}/ban`, { days: 30 }));
  // The ban also reaches back to a claim that was made before it.
  expect((await stored(id)).status).toBe("cancelled");
  expect((await y.post("/claim", claim)).status).toBe(403);
  // Zero days lift the ban, and the same claim is taken again.
  expect(dataOf(await admin.post(`/agents/${y.id}/ban`, { days: 0 })).banUntil).toBeNull();
  expect((await y.post("/claim", claim)).status).toBe(202);
});

test("the sweep sends each reminder once, then expires the request and an unmatched claim alike", async () => {
  const parties = await makeParties(api);
  const { y } = parties;
  const id = await request(parties);
  // No company belongs to this code, so the claim stays unmatched and has to expire by itself.
  const claimId = dataOf(await y.post("/claim", { method: "code", code: "x", ...DECLARED })).id;
  // Eight sweeps must give just four reminders. The one on day 0 is too early for any, and the one
  // on day 2 must not repeat the `d1` reminder. By day 15 both transfers have expired.
  for (const days of [0, 1.5, 2, 5.5, 7.5, 12, 13, 15]) await sweep({ now: inDays(days) });
  const reminders = await Notifications.find({ agentId: y._id, code: "transferReminder" })
    .sort("_id")
    .lean();
  // The last part of the key names the reminder, and sorting by `_id` gives the order in which
  // they were made.
  expect(reminders.map(({ dedupeKey }) => dedupeKey.split(":").at(-1))).toEqual([
    "d1",
    "d5",
    "d7",
    "last",
  ]);
  expect([(await stored(id)).status, (await stored(claimId)).status]).toEqual([
    "expired",
    "expired",
  ]);
  // Expiry also takes the mark off the company.
  expect((await holderOf(parties)).marker).toBeNull();
});
