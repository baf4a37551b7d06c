/*
 * Runs transfers through the test API and checks what each side hears of them: inbox notices,
 * emails, reminders and phone notifications. In most tests `x` is the agent that has the company
 * and `y` the one that is to get it. Steps are taken through the API, while direct database
 * updates create states that the API wouldn't produce at that moment. `sweep` then does the
 * periodic work, at a later time if `now` is given. Since some notices and mails arrive after the
 * response, such checks are wrapped in `eventually`.
 */
import { ukToday } from "@quorvex/rules/calendar/days";
import { daysAfter } from "@quorvex/rules/transfers/transferRules";
import { describe, expect, test } from "vitest";
import { eventually } from "../../test/eventually.ts";
import { makePayRun } from "../../test/payRuns.ts";
import { makeCompany } from "../../test/people.ts";
import { notifiedTypes } from "../../test/phone.ts";
import { beforeNext } from "../../test/races.ts";
import { withTransferApi } from "../../test/transferApi.ts";
import {
  type Agent,
  dataOf,
  DECLARED,
  inboxOf,
  inDays,
  makeAdmin,
  makeAgent,
  makeDirector,
  makeParties,
  moveCompany,
  type Parties,
  REASON,
  request,
  stored,
} from "../../test/transfers.ts";
import { EmailOutbox } from "../records/core/emailOutbox.ts";
import { Notifications } from "../records/core/notifications.ts";
import { CompanyTransfers } from "../records/transfers/companyTransfers.ts";
import { Companies } from "../records/workforce/companies.ts";
import { sweep } from "./sweep.ts";

const api = withTransferApi();

/**
 * A run that is ready but not sent. It holds up a completion with the blocker
 * `FPS_OVERDUE_UNSENT`.
 */
const overdueRun = async ({ company }: Parties) =>
  (await makePayRun(company, { payDate: "2026-10-01", submissionStatus: "ready", payrolls: [] }))
    .run;
/**
 * A second company with the same references, but already at the new agent. It causes the blocker
 * `DUPLICATE_AT_TARGET`.
 */
const duplicate = ({ y, refs }: Parties) => makeCompany({ agentId: y._id, ...refs });

/**
 * Waits until the current agent has its notice, because that arrives after the claim's response.
 * Without the wait, a later inbox check could run too early.
 */
async function claim({ x, y, claim: body }: Parties): Promise<string> {
  const { id } = dataOf(await y.post("/claim", body));
  await eventually(async () => expect(await inboxOf(x)).toEqual(["transferNeedsApproval"]));
  return id;
}

const blockedNotice = ({ _id }: Agent) =>
  Notifications.findOne({ agentId: _id, code: "transferBlocked" }).lean();
const blockedMails = ({ _id }: Agent) =>
  EmailOutbox.countDocuments({ agentId: _id, source: "transfer.transfer-blocked" });
/**
 * Counts the entries in the transfer's history and not the notices, so it shows whether a check
 * recorded the same block twice.
 */
const timesBlocked = async (id: string) =>
  (await stored(id)).history.filter(({ event }) => event === "blocked").length;

describe("an agent's inbox asks only for what is still open", () => {
  type Inboxes = Record<"x" | "y", string[]>;
  // Each case has a name, the steps to run and the complete inboxes expected afterwards. The
  // comparison is exact, so a question that stays after its answer fails the test just like a
  // missing notice.
  const cases: [string, (p: Parties) => Promise<unknown>, Inboxes][] = [
    ["an offer", (p) => request(p), { x: [], y: ["transferIncoming"] }],
    [
      "its acceptance",
      (p) => moveCompany(p),
      { x: ["transferAccepted", "transferCompletedOut"], y: ["transferCompletedIn"] },
    ],
    ["a claim", claim, { x: ["transferNeedsApproval"], y: [] }],
    [
      "a claim by an agent that has the same company itself",
      async (p) => {
        // The claimant's inbox must stay empty here too. A notice about the duplicate would tell
        // it that its claim had found a company.
        await duplicate(p);
        await claim(p);
      },
      { x: ["transferNeedsApproval"], y: [] },
    ],
    [
      "a claim's approval with an overdue pay run",
      async (p) => {
        // The run is added after the claim, so the approval is the step that meets the blocker.
        // Only the current agent can send the run, and so only its inbox shows the block.
        const id = await claim(p);
        await overdueRun(p);
        return p.x.post(`/${id}/approve`);
      },
      { x: ["transferBlocked"], y: ["transferAccepted"] },
    ],
    [
      "a claim's approval with a duplicate at the new agent",
      async (p) => {
        // In contrast to an overdue run, a duplicate is reported to both agents.
        const id = await claim(p);
        await duplicate(p);
        return p.x.post(`/${id}/approve`);
      },
      { x: ["transferBlocked"], y: ["transferAccepted", "transferBlocked"] },
    ],
    [
      "a concern",
      async (p) => {
        const director = await makeDirector(api, p);
        const { id } = dataOf(await director.act("start", { agentCode: p.y.agentCode })).transfer;
        // Checked halfway to show that both agents had an open question. After the dispute, the
        // review notice has replaced it in each inbox.
        expect([await inboxOf(p.x), await inboxOf(p.y)]).toEqual([
          ["transferDirectorStarted"],
          ["transferIncoming"],
        ]);
        return p.x.post(`/${id}/dispute`, REASON);
      },
      { x: ["transferAdminReview"], y: ["transferAdminReview"] },
    ],
    [
      "a reversal",
      async (p) => {
        const id = await moveCompany(p);
        // The first call only asks for the reversal. The second one, by the other agent, agrees to
        // it, and the request then disappears from that agent's inbox.
        await p.x.post(`/${id}/revert`, REASON);
        expect(await inboxOf(p.y)).toContain("transferRevertRequested");
        return p.y.post(`/${id}/revert`, REASON);
      },
      {
        x: ["transferAccepted", "transferCompletedOut", "transferReverted"],
        y: ["transferCompletedIn", "transferReverted"],
      },
    ],
  ];
  test.each(cases)("after %s", async (_name, steps, expected) => {
    const parties = await makeParties(api);
    await steps(parties);
    expect({ x: await inboxOf(parties.x), y: await inboxOf(parties.y) }).toEqual(expected);
  });

  // Covers three questions that no API answer has removed: a cancelled offer, a reversal whose
  // time is over and a reversal after a new pay run. The sweep has to clear each of them.
  test("also where a notice came after the answer, or nobody can answer any more", async () => {
    const [late, old, sent] = [
      await makeParties(api),
      await makeParties(api),
      await makeParties(api),
    ];
    const id = await request(late);
    // Written directly to the database, so the usual clearing on a cancel doesn't run and the
    // offer's notice is left for the sweep.
    await CompanyTransfers.updateOne({ _id: id }, { status: "cancelled", open: false });
    const movedId = await moveCompany(old);
    await old.x.post(`/${movedId}/revert`, REASON);
    // The reversal was requested while it was still allowed. Only then is the time limit moved to
    // yesterday, which leaves a request that can't be answered any more.
    await CompanyTransfers.updateOne({ _id: movedId }, { revertibleUntil: inDays(-1) });
    await sent.y.post(`/${await moveCompany(sent)}/revert`, REASON);
    expect(await inboxOf(sent.x)).toContain("transferRevertRequested");
    await makePayRun(sent.company, { payDate: "2026-10-30", payrolls: [] });
    await sweep();
    expect([await inboxOf(late.y), await inboxOf(old.y)]).toEqual([[], ["transferCompletedIn"]]);
    expect(await inboxOf(sent.x)).toEqual(["transferAccepted", "transferCompletedOut"]);
  });
});

test("a company learns that a transfer brings it again, once its agent may know of it", async () => {
  const parties = await makeParties(api);
  const { x, y } = parties;
  // `twin` has the references of the claimed company and `other` doesn't, so the flag must be true
  // for the first alone.
  const twin = await duplicate(parties);
  const other = await makeCompany({ agentId: y._id });
  const isArriving = async ({ id }: { id: string }): Promise<boolean> =>
    dataOf(await y.call("GET", `/companies/${id}`)).isArrivingAgain;
  const id = await claim(parties);
  // Before the approval the flag must stay false. A true value would tell the claimant that its
  // claim matched.
  expect(await isArriving(twin)).toBe(false);
  await x.post(`/${id}/approve`);
  expect([await isArriving(twin), await isArriving(other)]).toEqual([true, false]);
  dataOf(await y.post(`/${id}/cancel`));
  expect(await isArriving(twin)).toBe(false);

  // The new agent has the company already, but its transfer hasn't ended.
  const moved = await makeParties(api);
  // Puts a finished move back to `completing` and open. The company is then already with the new
  // agent while a transfer for it is still open, and it must not be reported as its own second
  // arrival.
  await CompanyTransfers.updateOne(
    { _id: await moveCompany(moved) },
    { status: "completing", open: true },
  );
  const { data } = (await moved.y.call("GET", `/companies/${moved.company.id}`)).body;
  expect(data).toMatchObject({ isArrivingAgain: false });
});

describe("a transfer that can't complete yet", () => {
  // Both blockers are created after the request, and the acceptance then leaves the transfer at
  // `approved` instead of completing it. The first block has therefore been recorded when this
  // returns.
  async function blocked() {
    const parties = await makeParties(api);
    const id = await request(parties);
    const [run, twin] = [await overdueRun(parties), await duplicate(parties)];
    expect(dataOf(await parties.y.post(`/${id}/accept`, DECLARED)).transfer.status).toBe(
      "approved",
    );
    return { ...parties, id, run, twin };
  }

  test("tells each agent once what it can settle, until it has", async () => {
    const parties = await blocked();
    const { x, y, run, twin } = parties;
    // Two sweeps without any change in between must leave `seq` at 1, so a repeated check isn't
    // announced as news.
    await sweep();
    await sweep();
    const notices = async () => [await blockedNotice(x), await blockedNotice(y)];
    expect(await notices()).toMatchObject([
      { seq: 1, params: { blockerCodes: ["FPS_OVERDUE_UNSENT", "DUPLICATE_AT_TARGET"] } },
      { seq: 1, params: { blockerCodes: ["DUPLICATE_AT_TARGET"] } },
    ]);

    // The new agent doesn't hear of the current agent's daily work, which does have news for that agent.
    await Notifications.updateMany(
      { code: "transferBlocked" },
      { dismissedBy: [{ userId: x._id }] },
    );
    // A second overdue run is news for the current agent only. Its notice goes to `seq` 2 and
    // loses the dismissal, while the new agent's notice stays at 1 and dismissed.
    const second = await overdueRun(parties);
    await sweep();
    expect(await notices()).toMatchObject([
      { seq: 2, dismissedBy: [] },
      { seq: 1, dismissedBy: [{}] },
    ]);
    await eventually(async () =>
      expect([await blockedMails(x), await blockedMails(y)]).toEqual([2, 1]),
    );

    // With the duplicate inactive, nothing is left for the new agent to settle, so its inbox
    // empties. The two unsent runs still hold the current agent's notice.
    await twin.set({ status: "inactive" }).save();
    await sweep();
    expect([await inboxOf(x), await inboxOf(y)]).toEqual([
      ["transferAccepted", "transferBlocked"],
      [],
    ]);
    // Both runs must be settled, because either one alone would still block. The next sweep then
    // completes the transfer.
    for (const one of [run, second]) await one.set({ submissionStatus: "accepted" }).save();
    await sweep();
    expect(await inboxOf(x)).toEqual(["transferAccepted", "transferCompletedOut"]);
  });

  test("also tells a new agent whom an earlier release left out, and mails it once", async () => {
    const { x, y } = await blocked();
    // Removes only the new agent's notice, so the sweep finds a block that this agent has no
    // notice of.
    await Notifications.deleteOne({ agentId: y._id, code: "transferBlocked" });
    await sweep();
    await sweep();
    expect([(await blockedNotice(x))?.seq, (await blockedNotice(y))?.seq]).toEqual([1, 1]);
    // The new agent's count is 2 because `blocked` has already caused one mail and the recreated
    // notice sends one more. The second sweep adds none, and the current agent stays at 1.
    await eventually(async () =>
      expect([await blockedMails(x), await blockedMails(y)]).toEqual([1, 2]),
    );
  });

  test("tells of work that was known before the approval", async () => {
    const parties = await makeParties(api);
    await overdueRun(parties);
    const director = await makeDirector(api, parties);
    const { id } = dataOf(await director.act("start", { agentCode: parties.y.agentCode })).transfer;
    await parties.y.post(`/${id}/accept`, DECLARED);
    // The overdue run exists from the start, but the current agent hasn't approved yet. It hears
    // of the blocker only when its own approval makes that the thing that holds up the transfer.
    expect(await blockedNotice(parties.x)).toBeNull();
    await parties.x.post(`/${id}/approve`);
    expect(await inboxOf(parties.x)).toContain("transferBlocked");
  });

  test("two checks at the same time tell the agents once, and a lost lock tells them nothing", async () => {
    const parties = await blocked();
    const { x, company, id } = parties;
    await overdueRun(parties);
    // Lets a complete request run just before the sweep's next `findOneAndUpdate`, so both checks
    // see the same new run. The count of 2 is one block from `blocked` and one for this run. A
    // third would mean that both had recorded it.
    beforeNext(CompanyTransfers, "findOneAndUpdate", () => x.post(`/${id}/complete`));
    await sweep();
    expect([await timesBlocked(id), (await blockedNotice(x))?.seq]).toEqual([2, 2]);

    // The company's `transferState` is replaced by one that names another id, so the transfer no
    // longer holds its lock. The attempt to complete must not be recorded as a block. The original
    // state is put back before the last sweep.
    const { transferState } = await Companies.findById(company._id).orFail().lean();
    await Companies.updateOne(
      { _id: company._id },
      { transferState: { id: company._id, status: "requested" } },
    );
    await x.post(`/${id}/complete`);
    await Companies.updateOne({ _id: company._id }, { transferState });
    await sweep();
    expect(await timesBlocked(id)).toBe(2);
  });
});

describe("after an administrator's decision, each agent that still has to answer is told the new date", () => {
  // Returns the promised dates and leaves out resolved reminders, so an outdated date in an inbox
  // shows up as an extra entry.
  const reminders = async ({ _id }: Agent) =>
    (
      await Notifications.find({ agentId: _id, code: "transferReminder", resolvedAt: null }).lean()
    ).map(({ params }) => params.dueDate);
  const dayOf = (instant: Date | null) => instant && ukToday(instant);
  const endOf = async (id: string) => dayOf((await stored(id)).deadlines.expiresAt);

  async function startedByDirector() {
    const parties = await makeParties(api);
    const director = await makeDirector(api, parties);
    const { id } = dataOf(await director.act("start", { agentCode: parties.y.agentCode })).transfer;
    return { ...parties, id, admin: await makeAdmin(api) };
  }

  test("a settled concern: once, with another reminder before the end", async () => {
    const { x, y, id, admin } = await startedByDirector();
    // An end one day away makes the sweep send the new agent a reminder. The dispute then has to
    // withdraw it, since its date no longer applies.
    await CompanyTransfers.updateOne({ _id: id }, { "deadlines.expiresAt": inDays(1) });
    await sweep();
    expect(await reminders(y)).toHaveLength(1);
    await x.post(`/${id}/dispute`, REASON);
    expect(await reminders(y)).toEqual([]);
    dataOf(await admin.post(`/${id}/resolve-dispute`, { outcome: "continue" }));
    await sweep();
    const end = await endOf(id);
    // One reminder each, although a sweep has run since the decision: the decision's own notice
    // and the sweep must not both announce the date.
    expect([await reminders(x), await reminders(y)]).toEqual([[end], [end]]);
    // Six days later the end is near again, so a second reminder with the same date joins the
    // first.
    await sweep({ now: inDays(6) });
    expect(await reminders(y)).toEqual([end, end]);
  });

  test("a settled concern: the request keeps its later end, and the current agent has a week to answer", async () => {
    const { x, y, id, admin } = await startedByDirector();
    // Read before the dispute, so the test can show that the decision leaves this later end as it
    // was.
    const promised = await endOf(id);
    await x.post(`/${id}/dispute`, REASON);
    dataOf(await admin.post(`/${id}/resolve-dispute`, { outcome: "continue" }));
    const { resolvedAt } = (await stored(id)).dispute;
    // The current agent's week counts from the moment the concern was resolved and not from the
    // start of the request. The new agent is still told the end of the whole request.
    const inAWeek = dayOf(resolvedAt && daysAfter(resolvedAt, 7));
    expect([await endOf(id), await reminders(x), await reminders(y)]).toEqual([
      promised,
      [inAWeek],
      [promised],
    ]);
    // Day 8 lies after that week but before the end of the request, so the transfer goes to an
    // administrator because of the silent agent.
    await sweep({ now: inDays(8) });
    expect((await stored(id)).adminReason).toBe("from_agent_silent");
  });

  test("an approval for a silent agent, even if the request's date had passed", async () => {
    const { x, y, id, admin } = await startedByDirector();
    await sweep({ now: inDays(8) });
    expect(await inboxOf(x)).toContain("transferAdminReview");
    // Moves the request's end into the past before the decision. If the approval didn't set a new
    // end, the following sweep would find the request expired and its status wouldn't be
    // `requested`.
    await CompanyTransfers.updateOne({ _id: id }, { "deadlines.expiresAt": inDays(-1) });
    dataOf(await admin.post(`/${id}/admin-decide`, { decision: "approve" }));
    await sweep();
    expect((await stored(id)).status).toBe("requested");
    expect(await reminders(y)).toEqual([await endOf(id)]);
    // The administrator has answered in the current agent's place, so nothing in its inbox may
    // still ask for an answer.
    expect(await inboxOf(x)).toEqual([]);
  });
});

describe("the Owners' phones", () => {
  type Director = Awaited<ReturnType<typeof makeDirector>>;
  // Sets up three phone links: an Owner, an Owner linked only yesterday and a viewer. `counts`
  // gives their notifications in this order, and the viewer's must stay 0 throughout.
  async function withOwners() {
    const parties = await makeParties(api);
    const owner = await makeDirector(api, parties);
    const newOwner = await makeDirector(api, parties, { linkedAt: inDays(-1) });
    const viewer = await makeDirector(api, parties, { role: "viewer" });
    const counts = () =>
      Promise.all(
        [owner, newOwner, viewer].map(
          async ({ link }: Director) => (await notifiedTypes(link)).length,
        ),
      );
    return { ...parties, owner, newOwner, counts };
  }

  test("are asked after an offer, and told of its refusal and of a later move", async () => {
    const parties = await withOwners();
    const { y, owner, counts } = parties;
    const id = await request(parties);
    await sweep();
    // The offer itself asks both Owners once, and the sweep doesn't repeat the question.
    expect(await counts()).toEqual([1, 1, 0]);
    await y.post(`/${id}/reject`, REASON);
    expect(await counts()).toEqual([2, 2, 0]);

    const secondId = await request(parties);
    await owner.act("approve", { id: secondId });
    expect(dataOf(await y.post(`/${secondId}/accept`, DECLARED)).transfer.status).toBe("completed");
    // The refused offer accounts for 2 each. The second offer's question makes it 3 and the
    // completed move 4. The Owner's own approval adds none.
    expect(await counts()).toEqual([4, 4, 0]);
  });

  test("are asked again after a review, and who refuses isn't told of it", async () => {
    const parties = await withOwners();
    const { owner, newOwner, counts } = parties;
    const id = await claim(parties);
    await eventually(async () => expect(await counts()).toEqual([1, 1, 0]));
    // The link is one day old, so this rejection raises a concern instead of closing the claim.
    // The administrator's decision to continue then asks both Owners a second time.
    await newOwner.act("reject", { id, ...REASON });
    const admin = await makeAdmin(api);
    dataOf(await admin.post(`/${id}/resolve-dispute`, { outcome: "continue" }));
    expect(await counts()).toEqual([2, 2, 0]);
    dataOf(await owner.act("reject", { id, ...REASON }));
    // Now an established Owner rejects, which closes the claim. The other Owner is told and goes
    // to 3, while the one who refused stays at 2.
    expect(await counts()).toEqual([2, 3, 0]);
  });

  test("stay silent once the setting is off", async () => {
    const parties = await withOwners();
    const id = await request(parties);
    api.changeSettings({ TRANSFER_DIRECTOR_APPROVAL: "off" });
    await parties.y.post(`/${id}/reject`, REASON);
    api.changeSettings();
    // The one notification each comes from the offer, which was made before the setting changed.
    // The refusal added none.
    expect(await parties.counts()).toEqual([1, 1, 0]);
  });
});

test("a claim that matches several companies is mailed to the administrators alone", async () => {
  const to = "claims@example.com";
  api.changeSettings({ ADMIN_ALERT_EMAIL: to });
  // Gives the claimed references to a second company, either at a third agent or at the same
  // current agent. Neither agent's inbox may show anything, as only an administrator can tell
  // which company is meant.
  async function mailAfter(isElsewhere: boolean): Promise<string> {
    const { x, y, refs, claim: body } = await makeParties(api);
    const holder = isElsewhere ? await makeAgent(api, "Third Office") : x;
    await makeCompany({ agentId: holder._id, ...refs });
    dataOf(await y.post("/claim", body));
    expect([await inboxOf(x), await inboxOf(y)]).toEqual([[], []]);
    return (await api.nextMail(to)).text;
  }
  // The two runs are awaited one after the other, because both mails go to the same address and
  // `nextMail` has to return the one that belongs to its run.
  const [several, one] = [await mailAfter(true), await mailAfter(false)];
  api.changeSettings();
  expect(several).toContain("A claim matches companies of more than one agent.");
  expect(one).toContain("A claim matches more than one company.");
  expect(several + one).not.toContain("does not expire");
});

test("an expired claim asks the claimant to check the references, matched or not, until it is agreed", async () => {
  const [matched, unmatched, agreed] = [
    await makeParties(api),
    await makeParties(api),
    await makeParties(api),
  ];
  await claim(matched);
  const agreedId = await claim(agreed);
  // The overdue run keeps the approved claim from completing. It is thus still open when the sweep
  // runs with a date 15 days ahead, and it can expire although it was agreed.
  await overdueRun(agreed);
  dataOf(await agreed.x.post(`/${agreedId}/approve`));
  // With this reference the claim finds no company. Its claimant must get the same advice as the
  // one whose claim matched, so the mail doesn't give away whether there was a match.
  dataOf(await unmatched.y.post("/claim", { ...unmatched.claim, employerPayeRef: "999/NONE" }));
  await sweep({ now: inDays(15) });
  const advice = "a new request can be started in Quorvex. Check both references.";
  for (const { y } of [matched, unmatched])
    expect((await api.nextMail(y.email)).text).toContain(advice);
  // The current agent's first mail comes from before the expiry, so it is taken out of the way and
  // the next one is checked. That agent didn't enter any references and gets no advice about them.
  await api.nextMail(matched.x.email);
  expect((await api.nextMail(matched.x.email)).text).not.toContain(advice);
  // The approval has already confirmed the match, so this claimant is told of the expiry without
  // being asked to check the references.
  const { text } = await api.nextMail(agreed.y.email);
  expect(text).toContain("has expired");
  expect(text).not.toContain(advice);
});
