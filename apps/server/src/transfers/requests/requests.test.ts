/*
 * Tests requests, team drafts and claims through the HTTP API, then reads the stored records,
 * mails, audit rows and the company's holder to see what really happened. Most scenarios build
 * their own parties: x is the current agent, y the new one, and company is what moves between
 * them. Claims go on being processed after they are answered, so tests wait with announced before
 * they act on a match. Races are made repeatable with beforeNext, which slips a rival action in
 * just before a database call.
 */
import { describe, expect, test, vi } from "vitest";
import { auditRowsOf } from "../../../test/bureau.ts";
import { failNext } from "../../../test/failPoint.ts";
import { eventually } from "../../../test/eventually.ts";
import { connect } from "../../../test/live.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeTeamMember } from "../../../test/people.ts";
import { beforeNext } from "../../../test/races.ts";
import { withTransferApi } from "../../../test/transferApi.ts";
import {
  type Agent,
  callerWith,
  dataOf,
  DECLARED,
  holderOf,
  inboxOf,
  inDays,
  makeAgent,
  makeDirector,
  makeParties,
  type Parties,
  REASON,
  request,
  requestBody,
  stored,
} from "../../../test/transfers.ts";
import { generateToken } from "../../core/access/signInToken.ts";
import { Users } from "../../records/accounts/users.ts";
import { EmailOutbox } from "../../records/core/emailOutbox.ts";
import { Logs } from "../../records/core/logs.ts";
import { Files } from "../../records/documents/files.ts";
import { MobileLinks } from "../../records/phone/mobileLinks.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { TransferCodes } from "../../records/transfers/transferCodes.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { CLAIMS_PER_DAY, countLookup, LOOKUPS_PER_HOUR } from "../shared/limits.ts";
import { sweep } from "../sweep.ts";

const api = withTransferApi();

/**
 * A claim is answered before its match has been worked through. The time of the open work check
 * shows that this has happened, so tests wait for it before anyone answers the claim.
 */
const announced = (id: string) =>
  eventually(async () => expect((await stored(id)).openItems.checkedAt).not.toBeNull());

describe("the current agent's request", () => {
  const blockedBy = (code: string) => ({ code: "TRANSFER_BLOCKED", blockers: [{ code }] });
  // Each case has a name, a preparation and the expected refusal. A preparation either returns
  // fields for the request body or returns a promise while it changes the database.
  const cases: [string, (p: Parties) => Promise<unknown> | object, object][] = [
    [
      "an unknown agent code",
      () => ({ agentCode: "QV-2222-2222" }),
      { code: "TRANSFER_TARGET_NOT_FOUND" },
    ],
    [
      "the agent's own code",
      ({ x }) => ({ agentCode: x.agentCode.toLowerCase() }),
      { code: "TRANSFER_ALREADY_YOURS" },
    ],
    [
      "no declaration",
      () => ({ clientInstruction: "true" }),
      { code: "TRANSFER_DECLARATION_REQUIRED" },
    ],
    [
      "the agent's own firm",
      ({ company }) => company.set({ owner: true }).save(),
      { code: "TRANSFER_NOT_TRANSFERABLE", reason: "OWNER" },
    ],
    [
      "an overdue pay run",
      ({ company }) =>
        makePayRun(company, { payDate: "2026-10-25", submissionStatus: "ready", payrolls: [] }),
      blockedBy("FPS_OVERDUE_UNSENT"),
    ],
    [
      "a pay run being created",
      ({ company }) =>
        Employees.collection.insertOne({
          companyId: company._id,
          runLock: { token: "t", at: new Date() },
        }),
      blockedBy("RUN_LOCKED"),
    ],
    [
      "the same scheme at the new agent",
      ({ y, refs }) => makeCompany({ agentId: y._id, ...refs }),
      blockedBy("DUPLICATE_AT_TARGET"),
    ],
    [
      "files one byte too large for the new agent",
      async ({ x, y, company }) => {
        // A quota of 9 bytes against a file of 10. The file counts because the request below asks
        // for copyAll.
        await Users.updateOne({ _id: y._id }, { "storageQuota.bytes": 9 });
        const owner = { agentId: x._id, ownerId: x._id, ownerType: "agent" } as const;
        await Files.create({
          ...owner,
          company: company._id,
          pool: "pool",
          originalName: "a",
          key: x.id,
          size: 10,
          status: "uploaded",
        });
      },
      blockedBy("TARGET_STORAGE"),
    ],
  ];
  test.each(cases)("is refused, with nothing stored, for %s", async (_name, prepare, refusal) => {
    const parties = await makeParties(api);
    const prepared = prepare(parties);
    // The result of a database change is dropped, so that a saved document doesn't end up in the
    // request body. Only a real Promise is recognised; a bare Mongoose query would be spread into
    // the body instead of being run.
    const options = prepared instanceof Promise ? await prepared.then(() => ({})) : prepared;
    const { body } = await parties.x.post("", requestBody(parties, { copyAll: true, ...options }));
    expect(body).toMatchObject(refusal);
    // Looks for a record in any status, so a refused request that was stored as closed would fail
    // here too.
    expect(await CompanyTransfers.exists({ fromAgentId: parties.x._id })).toBeNull();
    expect(await holderOf(parties)).toEqual({ agent: parties.x.id, marker: null });
  });

  test("of a company whose PAYE scheme has ceased waits until people are paid again", async () => {
    const parties = await makeParties(api);
    const { company, x } = parties;
    await company.set({ schemeCeased: { status: true, date: new Date("2026-07-15") } }).save();
    const employee = await makeEmployee(company);
    // Each pay run really pays somebody, with a salary of 500. The test is about payment after the
    // scheme has ceased, not about a pay run that merely exists.
    const pay = (payDate: string) =>
      makePayRun(company, { payDate, payrolls: [{ employee, salary: 500 }] });
    const preflight = async () =>
      dataOf(await x.get(`/preflight?companyId=${String(company._id)}`));
    // The scheme ceased on 15 July. A pay run on 31 July doesn't lift the refusal although it is
    // later, while the one on 30 September does.
    await pay("2026-07-31");
    expect(await preflight()).toMatchObject({ transferable: false, reason: "CEASED" });
    await pay("2026-09-30");
    expect(await preflight()).toMatchObject({ transferable: true, reason: null });
    expect((await x.post("", requestBody(parties))).status).toBe(201);
  });

  test("of two at once, one is stored", async () => {
    const parties = await makeParties(api);
    // Both are sent before either is answered, so both may pass assertNoneOpen. Storing the record
    // and taking the marker must then let one through.
    const answers = await Promise.all([1, 2].map(() => parties.x.post("", requestBody(parties))));
    // Which of the two wins isn't fixed, so the order is left open. With two answers, finding both
    // statuses means exactly one of each.
    expect(answers.map(({ status }) => status)).toEqual(expect.arrayContaining([201, 409]));
    const preflight = dataOf(await parties.x.get(`/preflight?companyId=${parties.company.id}`));
    expect(preflight).toMatchObject({ transferable: false, reason: "OPEN" });
  });

  test("fails when the director's link can't be read, instead of dropping the director's consent", async () => {
    // Keeps the expected server error out of the test output.
    vi.spyOn(console, "error").mockReturnValue();
    const parties = await makeParties(api);
    // If a failed read counted as "no director", the owner's declaration would be enough and the
    // request would go through. It has to fail as a whole and leave the company unmarked.
    await failNext(MobileLinks, "find", { errorCode: 8 });
    expect((await parties.x.post("", requestBody(parties))).body.code).toBe(
      "TRANSFER_SERVER_ERROR",
    );
    expect(await holderOf(parties)).toMatchObject({ marker: null });
  });

  test("only the right side may answer, and a rejection tells both without naming the other's person", async () => {
    const parties = await makeParties(api);
    const { x, y } = parties;
    const id = await request(parties);
    expect((await api.nextMail(y.email)).subject).toMatch(/needs your answer/u);
    expect(dataOf(await y.get("/summary"))).toEqual({ actionCount: 1 });
    const removed = await makeTeamMember({ agentId: y._id, status: "removed" });
    // Five answers that must fail: x accepts its own request, y cancels it, y accepts without a
    // declaration, y picks a removed team member, and y rejects with a blank reason. None may
    // change the request, since y's proper rejection below still has to work.
    const refusals = await Promise.all([
      x.post(`/${id}/accept`, DECLARED),
      y.post(`/${id}/cancel`),
      y.post(`/${id}/accept`),
      y.post(`/${id}/accept`, { ...DECLARED, teamId: removed.id }),
      y.post(`/${id}/reject`, { reason: " " }),
    ]);
    // Promise.all keeps the order of the calls, so each code belongs to the answer in the same
    // place above.
    expect(refusals.map(({ body }) => body.code.replace("TRANSFER_", ""))).toEqual([
      "FORBIDDEN",
      "FORBIDDEN",
      "DECLARATION_REQUIRED",
      "BAD_TEAM",
      "BAD_REASON",
    ]);

    expect(dataOf(await y.post(`/${id}/reject`, REASON)).transfer).toMatchObject({
      status: "rejected",
      closedReason: REASON.reason,
    });
    expect(await holderOf(parties)).toEqual({ agent: x.id, marker: null });
    expect((await api.nextMail(x.email)).subject).toMatch(/was declined/u);
    // Only the rows that x can read. They may say that the other agent acted, but must not contain
    // that person's email address.
    const ofX = (await auditRowsOf(id)).filter(({ agentId }) => String(agentId) === x.id);
    expect(ofX.at(-1)).toMatchObject({
      action: "company.transfer.rejected",
      meta: { byOtherAgent: true },
    });
    expect(JSON.stringify(ofX)).not.toContain(y.email);
  });
});

describe("a team member's draft", () => {
  // The company is given to the team member, who then asks with their own token. Declaring false
  // and still getting a draft shows that create asks no consent of a team member.
  async function draft() {
    const parties = await makeParties(api);
    const member = await makeTeamMember({ agentId: parties.x._id });
    await parties.company.set({ teamID: member._id }).save();
    const clerk = callerWith(api, await generateToken(member));
    const id: string = dataOf(
      await clerk.post("", requestBody(parties, { clientInstruction: false })),
    ).transfer.id;
    return { ...parties, clerk, id };
  }

  // The member is refused even with a declaration, and the owner is refused without one. Only the
  // third attempt sends the draft, and it then appears at the new agent as something to accept.
  test("is sent by the owner only", async () => {
    const { x, y, clerk, id } = await draft();
    expect((await clerk.post(`/${id}/submit`, { clientInstruction: true })).status).toBe(403);
    expect((await x.post(`/${id}/submit`)).body.code).toBe("TRANSFER_DECLARATION_REQUIRED");
    dataOf(await x.post(`/${id}/submit`, { clientInstruction: true }));
    expect(dataOf(await y.get("")).items).toMatchObject([{ id, nextAction: "accept" }]);
  });

  test.each(["cancelled", "expired"])(
    "stays unknown to the new agent and the director when %s",
    async (status) => {
      const parties = await draft();
      const { x, y, clerk, id } = parties;
      const director = await makeDirector(api, parties);
      // The sweep is handed a time 15 days ahead, so the draft expires without any waiting.
      if (status === "cancelled") await clerk.post(`/${id}/cancel`);
      else await sweep({ now: inDays(15) });

      expect(dataOf(await x.get("?box=history")).items).toMatchObject([{ id, status }]);
      // Waits for the owner's mail about the end of the draft. Without it, the empty results below
      // might only mean that the notices hadn't been written yet.
      await api.nextMail(x.email);
      expect((await y.get(`/${id}`)).status).toBe(404);
      expect(dataOf(await y.get("?box=history")).total).toBe(0);
      expect(await inboxOf(y)).toEqual([]);
      // Not even the audit log or the mail queue of the new agent may hold a trace, as either
      // would reveal that a draft had existed.
      expect([
        await Logs.exists({ agentId: y._id }),
        await EmailOutbox.exists({ agentId: y._id }),
      ]).toEqual([null, null]);
      expect(dataOf(await director.act("list")).items).toEqual([]);
      expect((await director.act("get", { id })).status).toBe(404);
    },
  );
});

describe("a claim", () => {
  /** Everything that the claimant can observe, without what differs between any two claims. */
  async function observe(y: Agent, body: object, meanwhile?: (id: string) => Promise<unknown>) {
    // Connected before the claim is sent, so that events caused by the claim itself are seen as
    // well.
    const client = await connect(api.url(), y.token);
    const answer = await y.post("/claim", body);
    const id: string = answer.body.data.id;
    // Lets the other side act after the claim and before the claimant looks around.
    await meanwhile?.(id);
    const steps = ["accept", "approve", "complete", "reject", "revert", "dispute", "todo"];
    // Each step is sent with both a declaration and a reason, so a refusal can't be put down to
    // missing input. Steps that the claimant may not take are included on purpose, because their
    // errors could differ too.
    const responses = await Promise.all([
      ...["", "?box=outgoing", "?box=history", "/summary", `/${id}`].map(y.get),
      ...steps.map((step) => y.post(`/${id}/${step}`, { ...DECLARED, ...REASON })),
    ]);
    await client.flush();
    const seen = {
      responses: [answer, ...responses].map((response) => [response.status, response.body]),
      log: await Logs.find({ agentId: y._id }).select("action entity meta companyId").lean(),
      outbox: await EmailOutbox.countDocuments({ agentId: y._id }),
      inbox: await inboxOf(y),
      events: client.events("transfer:update"),
    };
    // Hides what differs between any two claims: 24-digit record ids, transfer references, masked
    // endings and full timestamps. A date without a time stays visible, and so does every status,
    // code and count, so a difference in those still fails the comparison.
    return JSON.stringify(seen).replaceAll(
      /[\da-f]{24}|TR-[\d-]+|•••\w*|\d{4}-[\d-]+T[\d:.]+Z/gu,
      "*",
    );
  }

  test("looks the same whether it matched nothing, matched, or was approved by the director and disputed", async () => {
    // Separate parties for each scenario, so that the log, mail and inbox counts of one can't leak
    // into another.
    const [none, matched, disputed] = await Promise.all([
      makeParties(api),
      makeParties(api),
      makeParties(api),
    ]);
    const director = await makeDirector(api, disputed);
    // The claim that matches nothing is the yardstick. The two others must give exactly the same
    // text.
    const unmatched = await observe(none.y, { ...none.claim, employerPayeRef: "123/ZZ99" });

    // Waits until the match has been worked through; observed earlier, it might look unmatched
    // simply because nothing had happened yet.
    expect(await observe(matched.y, matched.claim, announced)).toBe(unmatched);
    const afterDispute = await observe(disputed.y, disputed.claim, async (id) => {
      await announced(id);
      dataOf(await director.act("approve", { id }));
      expect(dataOf(await disputed.x.post(`/${id}/dispute`, REASON)).transfer.status).toBe(
        "disputed",
      );
      // The administrators' mail shows that the dispute has been announced, so whatever it might
      // send to the claimant would be there by now.
      await api.nextMail("admins@example.com");
    });
    expect(afterDispute).toBe(unmatched);
  });

  // The claimant still gets an ordinary answer with an id, so the outcome can only be read from
  // the stored record. In the last case no transfer exists at all: the marker alone has to keep
  // the company from being matched.
  test.each<[string, (p: Parties) => Promise<unknown>]>([
    ["has an open transfer", (p) => request(p)],
    ["is the claimant's own", ({ y, company }) => company.set({ agentId: y._id }).save()],
    ["is inactive", ({ company }) => company.set({ status: "inactive" }).save()],
    [
      "has another transfer's marker",
      ({ company }) =>
        company.set({ transferState: { id: company._id, status: "requested" } }).save(),
    ],
  ])("is stored as unmatched if the company %s", async (_name, prepare) => {
    const parties = await makeParties(api);
    await prepare(parties);
    const { id } = dataOf(await parties.y.post("/claim", parties.claim));
    expect(await stored(id)).toMatchObject({ status: "unmatched", open: false, companyId: null });
  });

  test("by code works once, only with the newest code, and moves the company when the agent approves", async () => {
    const parties = await makeParties(api);
    const { x, y, company } = parties;
    const newCode = async (): Promise<string> => dataOf(await x.post(`/codes/${company.id}`)).code;
    const claimWith = async (code: string) =>
      stored(dataOf(await y.post("/claim", { method: "code", code, ...DECLARED })).id);
    // The calls run in this order, so the first code is the one that the second replaces.
    const [replaced, code] = [await newCode(), await newCode()];
    // The newest code must not be found in the stored records as it was shown to the agent.
    expect(JSON.stringify(await TransferCodes.find().lean())).not.toContain(code);
    expect((await claimWith(replaced)).status).toBe("unmatched");

    // Typed in lower case on purpose: the code has to match all the same.
    const id = String((await claimWith(code.toLowerCase()))._id);
    await announced(id);
    // There is no director here, so the current agent's approval is the last one needed and the
    // company moves at once.
    expect(dataOf(await x.post(`/${id}/approve`)).transfer.status).toBe("completed");
    expect(await holderOf(parties)).toEqual({ agent: y.id, marker: null });
    const third = await makeAgent(api, "Third Office");
    // A third office tries the used code. It gets a claim like any other, but one that matched
    // nothing.
    const reused = dataOf(await third.post("/claim", { method: "code", code, ...DECLARED }));
    expect((await stored(reused.id)).status).toBe("unmatched");
  });

  // The director is linked before the claim is made, so the claim starts out needing that
  // approval. The wait makes sure that the match is ready to be answered.
  async function claimWithDirector() {
    const parties = await makeParties(api);
    const director = await makeDirector(api, parties);
    const id: string = dataOf(await parties.y.post("/claim", parties.claim)).id;
    await announced(id);
    return { ...parties, director, id };
  }

  test("waits for the director's approval, but not for a director whose link is gone", async () => {
    const [there, gone] = await Promise.all([claimWithDirector(), claimWithDirector()]);
    // Removed after the claim had already asked for the director. The approval must not wait for
    // somebody who can no longer give it.
    await MobileLinks.deleteOne({ _id: gone.director.link._id });
    const statusAfter = async ({ x, id }: typeof there) =>
      dataOf(await x.post(`/${id}/approve`)).transfer.status;
    // The same approval leaves one claim waiting and completes the other; the director's link is
    // all that differs.
    expect([await statusAfter(there), await statusAfter(gone)]).toEqual(["requested", "completed"]);
    expect(await holderOf(there)).toMatchObject({ agent: there.x.id });
    dataOf(await there.director.act("approve", { id: there.id }));
    expect(await holderOf(there)).toEqual({ agent: there.y.id, marker: null });
  });

  test("keeps the first of two answers given at the same moment", async () => {
    const { x, id } = await claimWithDirector();
    const approve = (note: string) => x.post(`/${id}/approve`, { note });
    // The second answer has already read the claim as unanswered when the first is stored, just
    // before its own write. Checking the state only on reading would let it overwrite the first
    // note.
    beforeNext(CompanyTransfers, "findOneAndUpdate", () => approve("first"));
    expect((await approve("second")).body.code).toBe("TRANSFER_STATE");
    expect((await stored(id)).approvals.fromAgent.note).toBe("first");
  });

  test("can't be rejected at the moment in which the director approves it", async () => {
    const { x, director, id } = await claimWithDirector();
    // The rejection was started while the director had not yet answered. The approval arrives
    // before its write, so the rejection must fail and the claim stay open.
    beforeNext(CompanyTransfers, "findOneAndUpdate", () => director.act("approve", { id }));
    expect((await x.post(`/${id}/reject`, REASON)).body.code).toBe("TRANSFER_STATE");
    expect((await stored(id)).open).toBe(true);
  });

  test("and a request take no approval once they have expired", async () => {
    const [claim, parties] = await Promise.all([claimWithDirector(), makeParties(api)]);
    const id = await request(parties);
    // Puts the deadline in the past directly and runs no sweep. The answers themselves must notice
    // that the time is over, whatever status is still stored.
    await CompanyTransfers.updateMany(
      { _id: { $in: [claim.id, id] } },
      { "deadlines.expiresAt": inDays(-1) },
    );
    const answers = await Promise.all([
      parties.y.post(`/${id}/accept`, DECLARED),
      claim.x.post(`/${claim.id}/approve`),
      claim.director.act("approve", { id: claim.id }),
    ]);
    expect(answers.map(({ body }) => body.code)).toEqual(Array(3).fill("TRANSFER_STATE"));
    expect(await holderOf(parties)).toMatchObject({ agent: parties.x.id });
  });

  test("is limited each day, most strictly by references, and shows the end of a typed code", async () => {
    const { y, claim } = await makeParties(api);
    const byCode = () => y.post("/claim", { method: "code", code: "2222-abcd", ...DECLARED });
    const byRefs = () => y.post("/claim", { ...claim, employerPayeRef: "123/ZZ99" });
    // Three times as many as allowed, all at once. Exactly the permitted number may succeed, which
    // a plain count before storing couldn't guarantee.
    const answers = await Promise.all(Array.from({ length: 3 * CLAIMS_PER_DAY.refs }, byRefs));
    expect(answers.filter(({ body }) => body.success)).toHaveLength(CLAIMS_PER_DAY.refs);
    expect((await byRefs()).body).toMatchObject({ code: "TRANSFER_RATE", retryAfter: 3_600 });
    // A claim by code still goes through although the limit for references has been reached.
    const { id } = dataOf(await byCode());
    // Typed as "2222-abcd" and shown as "•••ABCD": the last four characters, in capitals.
    expect(dataOf(await y.get(`/${id}`)).transfer.company).toEqual({ payeRefMasked: "•••ABCD" });
    // One claim by code was sent above, so these bring the number to CLAIMS_PER_DAY.code, and the
    // next one has to be refused.
    await Promise.all(Array.from({ length: CLAIMS_PER_DAY.code - 1 }, byCode));
    expect((await byCode()).body).toMatchObject({ code: "TRANSFER_RATE" });
  });
});

test("an acceptance and the director's approval at the same moment complete the transfer once", async () => {
  const parties = await makeParties(api);
  const director = await makeDirector(api, parties);
  // The owner declares nothing, which is accepted because the company has a director to consent.
  const id = await request(parties, { clientInstruction: false });
  beforeNext(CompanyTransfers, "findOneAndUpdate", () => director.act("approve", { id }));
  expect(dataOf(await parties.y.post(`/${id}/accept`, DECLARED)).transfer.status).toBe("completed");
  // Both answers could see themselves as the last one needed. A single "lock" entry shows that the
  // completion began once.
  expect((await stored(id)).history.filter(({ event }) => event === "lock")).toHaveLength(1);
  expect(
    await Companies.exists({ _id: parties.company._id, agentId: parties.y._id }),
  ).not.toBeNull();
});

test("the lookup limit frees a try when the oldest lookup is an hour old", () => {
  // Uses up the limit with lookups at 0 s, 1 s, 2 s and so on.
  for (let second = 0; second < LOOKUPS_PER_HOUR; second += 1)
    countLookup("caller", second * 1_000);
  // At 600 s the oldest lookup, made at 0 s, needs another 3,000 s to become an hour old, and that
  // is the wait reported.
  expect(() => countLookup("caller", 600_000)).toThrow(
    expect.objectContaining({ extra: { retryAfter: 3_000 } }),
  );
  // At exactly 3,600 s the first lookup no longer counts. This also shows that the refused try at
  // 600 s took no place, or the limit would still be full.
  expect(() => countLookup("caller", 3_600_000)).not.toThrow();
});
