/*
 * Moves companies between two offices through the HTTP API and then looks at what the database,
 * inboxes, mails and live connections hold. In `parties`, `x` is the office that has the company
 * and `y` the one that gets it, and tests that move it back the other way swap the two. A typical
 * test prepares records, runs `moveCompany` or `request` plus an accept, perhaps spoils a write or
 * a moment in between, and compares the stored result. `sweep` stands for the later background
 * pass, which has to finish or repeat what the request left undone. Reverts need both offices, so
 * they go through the `revert` helper.
 */
import { text } from "node:stream/consumers";
import { idText } from "@quorvex/rules/rti/fieldText";
import { describe, expect, test, vi } from "vitest";
import { failNext } from "../../../test/failPoint.ts";
import { eventually } from "../../../test/eventually.ts";
import { connect } from "../../../test/live.ts";
import { uploadFile } from "../../../test/objectStore.ts";
import { makeEps } from "../../../test/epss.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeTeamMember } from "../../../test/people.ts";
import { makeRequest } from "../../../test/phone.ts";
import { beforeNext } from "../../../test/races.ts";
import { withTransferApi } from "../../../test/transferApi.ts";
import {
  dataOf,
  DECLARED,
  holderOf,
  inboxOf,
  inDays,
  makeParties,
  moveCompany,
  type Parties,
  REASON,
  request,
  stored,
} from "../../../test/transfers.ts";
import { raise } from "../../core/notifications/notify.ts";
import { employeeTransferNotice } from "../../core/transferLock/transferNotice.ts";
import { getAgentUsage } from "../../documents/files/storage.ts";
import { downloadObject } from "../../platform/objectStore/r2Service.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { Documents } from "../../records/documents/documents.ts";
import { Files } from "../../records/documents/files.ts";
import { PublicLinks } from "../../records/documents/publicLinks.ts";
import { EpsSubmissions } from "../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { ServiceRequests } from "../../records/phone/serviceRequests.ts";
import { CompanyArchiveAccess } from "../../records/transfers/companyArchiveAccess.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { FormerNames } from "../../records/transfers/formerNames.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { claimForEdit } from "../../workforce/payrollHistory/claimForEdit.ts";
import { sweep } from "../sweep.ts";

const api = withTransferApi();
/**
 * Plain ASCII, so `CONTENT.length` is also the size in bytes. One stored copy therefore counts as
 * 17 in `getAgentUsage`, and a second one would show up as 34.
 */
const CONTENT = "A signed contract";
const COPY_ALL = { copyAll: true };
/**
 * A function, so that the day ahead is counted from the moment of each call. The long loop below
 * would otherwise hand the sweep a time fixed when the module was loaded.
 */
const LATER = () => ({ now: inDays(1) });

/**
 * The upload is made with the old office's token, so the file counts towards that office's storage
 * and `y` starts with nothing.
 */
async function withFile() {
  const parties = await makeParties(api);
  await uploadFile(api, parties.x.token, {
    pool: "documents",
    companyId: parties.company.id,
    content: CONTENT,
  });
  return parties;
}

/**
 * The first office's request only leaves the revert pending, and the second office's post applies
 * it. The second response is returned unchecked, because one test expects it to be a refusal.
 */
async function revert({ x, y }: Parties, id: string) {
  expect(dataOf(await x.post(`/${id}/revert`, REASON)).revertPending).toBe(true);
  return y.post(`/${id}/revert`, REASON);
}

/**
 * With the default pay date the run doesn't stop a move. The test of a blocked transfer passes an
 * earlier one, 2026-10-01, to get `FPS_OVERDUE_UNSENT`.
 */
const unsentRun = async ({ company }: Parties, payDate = "2026-10-30") =>
  (await makePayRun(company, { payDate, submissionStatus: "ready", payrolls: [] })).run;

// One record of each kind that a move touches is set up first. The same `picture` is then taken
// after the move and after the revert, so a field that only one direction handles shows up as a
// difference.
test("a move hands everything over, and its revert hands it back", async () => {
  const parties = await withFile();
  const { x, y, company } = parties;
  const companyId = company._id;
  const [oldClerk, newClerk] = await Promise.all(
    [x, y].map(({ _id }) => makeTeamMember({ agentId: _id })),
  );
  await company.set({ teamID: oldClerk?._id }).save();
  // The email belongs to somebody at the old office. After the move only the status of the request
  // may be left.
  const employee = await makeEmployee(company, {
    deletionRequest: { status: "pending", requestedByEmail: "clerk@old.example" },
  });
  const removalItem = {
    agentId: x._id,
    companyId,
    audience: "user",
    channel: "team.x",
    code: "employee_delete_request",
  } as const;
  await raise({ ...removalItem, dedupeKey: `empdel:${employee.id}` });
  const carried = await unsentRun(parties);
  const sendRequest = { at: new Date(), auditContext: {} };
  // Without `timestamps: false` Mongoose would set a new `updatedAt` here, and the later
  // comparison with `carried.updatedAt` would fail whatever the move does.
  await PayrollBatches.updateOne(
    { _id: carried._id },
    { "hmrc.sendRequest": sendRequest },
    { timestamps: false },
  );
  const summary = await makeEps(company, {
    taxMonth: 12,
    submissionStatus: "ready",
    hmrc: { sendRequest },
  });
  await Documents.create({
    agentId: x._id,
    ownerId: x._id,
    ownerType: "agent",
    company: companyId,
    title: "Offer",
  });
  // The driver's own `insertMany` applies no schema defaults, hence the explicit `revokedAt:
  // null`. The kind at the front keeps the two tokens different.
  await PublicLinks.collection.insertMany(
    ["payslip", "file"].map((kind) => ({
      kind,
      companyId,
      agentId: x._id,
      tokenHash: kind + x.id,
      token: kind + x.id,
      revokedAt: null,
    })),
  );
  const phoneRequest = await makeRequest(company);
  // Connected before the move, so that it can receive the event that `complete` sends to the
  // company's room once the lock is taken.
  const client = await connect(api.url(), x.token);
  // A revoked link appears as its reason, a live one as the agent it belongs to. Sorting by kind
  // puts "file" before "payslip", so `["company_transfer", y.id]` means that the file link was
  // revoked and the payslip link went over to the new office.
  const picture = async () => ({
    ...(await holderOf(parties)),
    member: String((await Companies.findById(companyId))?.teamID),
    links: (await PublicLinks.find({ companyId }).sort("kind").lean()).map(
      (link) => link.revokedReason ?? String(link.agentId),
    ),
    copies: [
      await Files.countDocuments({ agentId: y._id }),
      await Documents.countDocuments({ agentId: y._id }),
      await getAgentUsage(y._id),
    ],
    requestAt: String((await ServiceRequests.findById(phoneRequest._id))?.agentId),
    toReview: (
      await PayrollBatches.distinct("_id", {
        company: companyId,
        carriedOver: { $ne: null },
        "carriedOver.reviewedAt": null,
      })
    ).map(String),
    archive: (await x.call("GET", `/company-archive/${company.id}`)).status,
  });

  const id = await moveCompany(parties, COPY_ALL, { teamId: newClerk?.id });
  expect(await picture()).toEqual({
    agent: y.id,
    marker: null,
    member: newClerk?.id,
    links: ["company_transfer", y.id],
    copies: [1, 1, CONTENT.length],
    requestAt: y.id,
    toReview: [carried.id],
    archive: 200,
  });
  // Counting the copies isn't enough: the new office's record must also lead to an object that can
  // be downloaded with the same content.
  const copy = await Files.findOne({ agentId: y._id }).orFail();
  expect(await text((await downloadObject(copy)).stream)).toBe(CONTENT);
  const moved = await Employees.findById(employee._id).orFail().lean();
  expect(moved.deletionRequest).toEqual({ status: "pending" });
  const movedRun = await PayrollBatches.findById(carried._id).orFail().lean();
  const movedSummary = await EpsSubmissions.findById(summary._id).orFail().lean();
  // A send request that the old office left on a run or a summary must not survive the move, or it
  // would still stand under the new office.
  expect([movedRun, movedSummary].map(({ hmrc }) => hmrc?.sendRequest)).toEqual([null, null]);
  // A move isn't an edit: the employee and the run keep the `updatedAt` that they had before.
  expect([moved.updatedAt, movedRun.updatedAt]).toEqual([employee.updatedAt, carried.updatedAt]);
  expect(await inboxOf(x)).toEqual(["transferAccepted", "transferCompletedOut"]);
  expect((await x.call("GET", `/companies/${company.id}`)).status).toBe(403);
  // The old office's socket is closed independently of the response to the accept, so the test has
  // to wait for it.
  await eventually(() => expect(client.socket.connected).toBe(false));
  expect(client.events("company:transferring")).toEqual([{ companyId: company.id }]);
  // Each side has its own list of steps. `hmrc_auth` is refused for the old office but accepted
  // for the new one, whose answer doesn't contain the old office's `hmrc_remove`.
  expect((await x.post(`/${id}/todo`, { key: "hmrc_auth" })).body.field).toBe("key");
  await x.post(`/${id}/todo`, { key: "hmrc_remove" });
  expect(dataOf(await y.post(`/${id}/todo`, { key: "hmrc_auth" }))).toEqual({
    todoDone: ["hmrc_auth"],
  });

  // Made while `y` has the company, so after the revert this is the run that `x` must review. The
  // run carried over earlier drops out, because `x` made it.
  const madeByY = await unsentRun(parties, "2026-11-30");
  expect(dataOf(await revert(parties, id))).toMatchObject({
    revertPending: false,
    transfer: { status: "reverted" },
  });
  // Not everything returns to its first state: the file link stays revoked. The copies and their
  // storage are taken back from `y`, and the archive that `x` had as the former office is gone.
  expect(await picture()).toEqual({
    agent: x.id,
    marker: null,
    member: oldClerk?.id,
    links: ["company_transfer", x.id],
    copies: [0, 0, 0],
    requestAt: x.id,
    toReview: [madeByY.id],
    archive: 404,
  });
});

describe("the office that has the company must review an unsent run", () => {
  // Each row is a small script, run word by word. In "make move review back edit move", `x` makes
  // the run, `y` reviews it, `x` gets it back and edits it, and `y` must review it again because
  // its review was of the earlier content.
  test.each<[string, string, boolean]>([
    ["that the other office made", "make move", true],
    ["that the other office made, after two reverted moves", "move make back move back", true],
    [
      "that it has reviewed, but not what the other one changed",
      "make move review back edit move",
      true,
    ],
    ["of its own that the other office has changed", "make move edit back", true],
    ["that HMRC rejected for the other office", "make reject move", true],
    ["not if it made the run", "make move back", false],
    ["not if it made the run two moves ago", "make move back move back", false],
    ["not if it has reviewed the run before", "move make back review move back", false],
    ["not twice", "make move review back move", false],
    ["not its own, if an earlier release had moved it", "make move forget back", false],
  ])("%s", async (_name, steps, mustReview) => {
    const parties = await makeParties(api);
    const { x, y, company } = parties;
    let run = { id: "", _id: company._id };
    let transferId = "";
    // Between `move` and `back` the company is with `y`, otherwise with `x`. Reviews and the final
    // submission must come from whoever has it at that point.
    const holder = () => (transferId ? y : x);
    const actions: Record<string, () => Promise<unknown>> = {
      make: async () => (run = await unsentRun(parties)),
      reject: () => PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "rejected" }),
      edit: () => claimForEdit(run, company._id),
      // Leaves a carried run without the two fields that say whom it waits for and who knows it.
      // The office that gets its own run back must still not be asked to review it.
      forget: () =>
        PayrollBatches.updateOne(
          { _id: run._id },
          { $unset: { "carriedOver.agentId": 1, "carriedOver.knownTo": 1 } },
          { timestamps: false },
        ),
      review: async () => dataOf(await holder().post(`/carried/${run.id}/review`)),
      move: async () => (transferId = await moveCompany(parties)),
      back: async () => {
        dataOf(await revert(parties, transferId));
        transferId = "";
      },
    };
    // One after the other, since each step builds on the state that the last one left. A word
    // without an entry in `actions` is skipped silently, so a new step needs its exact name in
    // both places.
    for (const step of steps.split(" ")) await actions[step]?.();
    // A step such as `reject` leaves another status behind. Setting it back makes the submission
    // depend on the review and not on that status.
    await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "ready" });
    const path = `/payroll/company/${company.id}/batch/${run.id}/submit`;
    const { code } = (await holder().call("POST", path)).body;
    // Only this one code matters. Where no review is due, the submission may still end in some
    // other answer.
    expect(code === "BATCH_CARRIED_REVIEW").toBe(mustReview);
  });
});

test("an office knows the names of a client that it has lost as they were on that day", async () => {
  const parties = await makeParties(api);
  const { x, y, company } = parties;
  const employee = await makeEmployee(company, { firstName: "Ann", lastName: "Low" });
  const subject = { company: company.id, employee: employee.id };
  const about = { ...subject, template: "company", type: "company", title: "Call" };
  const event = { ...about, type: "meeting", startDate: "2026-11-02T09:00:00.000Z" };
  async function addRecords(who: typeof x): Promise<void> {
    for (const [path, body] of [
      ["/tasks", about],
      ["/notes", about],
      ["/events", event],
      ["/documents", { title: "Offer", ...subject }],
    ] as const) {
      expect((await who.call("POST", path, body)).body).toMatchObject({ success: true });
    }
  }
  async function rename(companyName: string, firstName: string): Promise<void> {
    await Companies.updateOne({ _id: company._id }, { companyName });
    await Employees.updateOne({ _id: employee._id }, { firstName });
  }
  /** Each list's only record that names the company. */
  async function namesFor(who: typeof x): Promise<string[]> {
    // The lists answer either with a plain array or with `items`. The set merges equal names, so a
    // result with a single entry proves that all four lists show the same company and employee.
    const lists = ["/tasks", "/notes", "/events", "/documents"].map(async (path) => {
      const { data } = (await who.call("GET", path)).body;
      const rows = (Array.isArray(data) ? data : data.items) as (typeof data)[];
      return rows.map((row) => `${row.company.companyName}: ${row.employee.firstName}`);
    });
    return [...new Set((await Promise.all(lists)).flat())];
  }
  await addRecords(x);
  // The names on the day of the move. `x` must go on seeing these after the next rename, while `y`
  // follows the current ones.
  await rename("Brontë Ltd", "Anna");
  const id = await moveCompany(parties);
  const transferFor = async (who: typeof x) => dataOf(await who.get(`/${id}`)).transfer.company;
  await addRecords(y);
  await rename("Calder Ltd", "Annie");
  expect(await namesFor(x)).toEqual(["Brontë Ltd: Anna"]);
  expect(await namesFor(y)).toEqual(["Calder Ltd: Annie"]);
  // `toEqual` also rules out extra fields: the former office gets no `employeeCount`, which the
  // present one does.
  expect(await transferFor(x)).toEqual({
    id: company.id,
    name: "Brontë Ltd",
    payeRefMasked: expect.any(String),
  });
  expect(await transferFor(y)).toMatchObject({ name: "Calder Ltd", employeeCount: 1 });

  // Earlier releases stored no names of people: the office keeps those that it could see until now.
  await FormerNames.deleteMany({ agentId: x._id });
  expect(await namesFor(x)).toEqual(["Brontë Ltd: Annie"]);
  await rename("Calder Ltd", "Annette");
  expect(await namesFor(x)).toEqual(["Brontë Ltd: Annie"]);

  // Now the sides change places: `x` sees current names again, and `y` keeps those of the day of
  // the revert, "Calder Ltd" and "Annette".
  await revert(parties, id);
  await rename("Airton Ltd", "Nan");
  expect(await namesFor(x)).toEqual(["Airton Ltd: Nan"]);
  expect(await namesFor(y)).toEqual(["Calder Ltd: Annette"]);
  expect(await transferFor(x)).toMatchObject({ name: "Airton Ltd", employeeCount: 1 });
  expect(await transferFor(y)).not.toHaveProperty("employeeCount");
});

test("an agent who declined a company isn't told its later name", async () => {
  const parties = await makeParties(api, { companyName: "Brontë Ltd" });
  const { y, company } = parties;
  const id = await request(parties);
  expect(dataOf(await y.post(`/${id}/reject`, REASON)).transfer.status).toBe("rejected");
  // Renamed only after the rejection, so the name that `y` may still see differs from the current
  // one.
  await Companies.updateOne({ _id: company._id }, { companyName: "Calder Ltd" });
  const { transfer } = dataOf(await y.get(`/${id}`));
  expect(transfer.company.name).toBe("Brontë Ltd");
  expect(transfer.company).not.toHaveProperty("employeeCount");
});

test("both agents are mailed their next steps, and employees get a notice until they close it", async () => {
  const parties = await makeParties(api);
  const id = await moveCompany(parties);
  expect(JSON.stringify(await api.nextMail(parties.x.email))).toContain("Remove yourself");
  // The new office gets two mails. They are searched together, so the test doesn't depend on which
  // arrives first.
  const toNewAgent = [await api.nextMail(parties.y.email), await api.nextMail(parties.y.email)];
  expect(JSON.stringify(toNewAgent)).toContain("pension provider");
  expect(await employeeTransferNotice(parties.company.id)).toMatchObject({
    id,
    fromAgentName: "Old Office",
    toAgentName: "New Office",
  });
  // The second argument lists the transfers whose notice the employee has closed.
  expect(await employeeTransferNotice(parties.company.id, [id])).toBeNull();
});

test("a member who has left is not assigned, and a revert restores the member of the moment of the move", async () => {
  const parties = await makeParties(api);
  const { x, y, company } = parties;
  const id = await request(parties);
  const [latest, leaver] = await Promise.all(
    [x, y].map(({ _id }) => makeTeamMember({ agentId: _id })),
  );
  // Assigned after the request, so a revert that restored the member of that earlier moment would
  // fail. It also has to run before the hook below is set, which would otherwise fire on this very
  // update.
  await Companies.updateOne({ _id: company._id }, { teamID: latest?._id });
  // The member leaves just before the accept writes to the company, so a check made earlier in the
  // request would still have found an active member.
  beforeNext(Companies, "updateOne", () =>
    Teams.updateOne({ _id: leaver?._id }, { status: "removed" }),
  );
  await y.post(`/${id}/accept`, { ...DECLARED, teamId: leaver?.id });
  expect((await Companies.findById(company._id))?.teamID).toBeNull();
  await revert(parties, id);
  expect((await Companies.findById(company._id))?.teamID).toEqual(latest?._id);
});

test("a blocked transfer tells its agent once, and completes when the work is done", async () => {
  const parties = await makeParties(api);
  const id = await request(parties);
  // Made after the request, so the overdue run is first met when the transfer is accepted.
  const overdue = await unsentRun(parties, "2026-10-01");
  expect(dataOf(await parties.y.post(`/${id}/accept`, DECLARED)).transfer.status).toBe("approved");
  await sweep();
  expect((await parties.x.post(`/${id}/complete`)).body.blockers).toEqual([
    { code: "FPS_OVERDUE_UNSENT", ref: overdue.id },
  ]);
  // The accept, the sweep and the direct call have all met the same blocker by now.
  // `storeBlockers` adds a history entry only for the first list or a changed one, so there is one
  // entry and not three.
  expect((await stored(id)).history.filter(({ event }) => event === "blocked")).toHaveLength(1);
  expect(await holderOf(parties)).toEqual({ agent: parties.x.id, marker: "approved" });
  await overdue.set({ submissionStatus: "accepted" }).save();
  expect((await sweep()).completed).toBe(1);
});

// A lost marker doesn't hold up the accept. One of another transfer makes `complete` return the
// transfer to `approved` with only the lock given up, and the sweep a day later completes it.
test.each([
  ["was lost", null, "completed"],
  ["is another transfer's", { id: "a".repeat(24), status: "requested" }, "approved"],
])("a completion whose company marker %s", async (_name, transferState, status) => {
  const parties = await makeParties(api);
  const id = await request(parties);
  await Companies.updateOne({ _id: parties.company._id }, { transferState });
  expect(dataOf(await parties.y.post(`/${id}/accept`, DECLARED)).transfer.status).toBe(status);
  await sweep(LATER());
  expect(await holderOf(parties)).toEqual({ agent: parties.y.id, marker: null });
});

describe("a process that dies before any one of its writes", () => {
  // Only the methods in `WRITES` on these models are counted and made to fail. If a move starts to
  // write to another collection, add its model here, or a crash at that write stays untested.
  const MODELS = [
    CompanyTransfers,
    Companies,
    CompanyArchiveAccess,
    PayrollBatches,
    PublicLinks,
    Employees,
    ServiceRequests,
    Documents,
  ];
  const WRITES = [
    "updateOne",
    "updateMany",
    "findOneAndUpdate",
    "deleteMany",
    "bulkWrite",
  ] as const;
  type Native = Record<(typeof WRITES)[number], (...args: unknown[]) => Promise<unknown>>;

  /** Lets `allowed` writes through and fails all later ones. True if any failed. */
  async function dieAfter(allowed: number, work: () => Promise<unknown>): Promise<boolean> {
    let writes = 0;
    // Failed attempts count too, so once the limit is passed no later write gets through. With
    // `allowed` at 2, writes 1 and 2 succeed and the third and all after it fail, as after a real
    // crash.
    const isAlive = () => (writes += 1) <= allowed;
    vi.spyOn(console, "error").mockReturnValue();
    for (const collection of MODELS.map((model) => model.collection as unknown as Native)) {
      for (const write of WRITES) {
        // Taken before the spy replaces the method, and bound because the driver's methods need
        // their collection as `this`.
        const original = collection[write].bind(collection);
        vi.spyOn(collection, write).mockImplementation((...args) =>
          isAlive() ? original(...args) : Promise.reject(new Error("killed")),
        );
      }
    }
    await work();
    // Must come before the sweep that follows in the test, whose own writes would otherwise be
    // killed as well.
    vi.restoreAllMocks();
    return writes > allowed;
  }

  test("is finished by the sweep, in a move and in a revert", { timeout: 600_000 }, async () => {
    let allowed = 0;
    // Each round uses new parties and lets one more write through. The loop ends after the first
    // round in which the acceptance ran out of writes before it reached the limit. The revert in
    // the same round doesn't decide this.
    for (let died = true; died; allowed += 1) {
      const parties = await withFile();
      const { x, y, company } = parties;
      const { _id: requestId } = await makeRequest(company);
      const run = await unsentRun(parties);
      /** Whom the run waits for, and who has made or reviewed it. */
      const reviewOf = async () => {
        const { carriedOver } = await PayrollBatches.findById(run._id).orFail().lean();
        const knownTo = carriedOver?.knownTo?.map(({ agentId }) => idText(agentId));
        return [carriedOver?.reviewedAt ? "nobody" : idText(carriedOver?.agentId), knownTo];
      };
      const outcome = async () => ({
        ...(await holderOf(parties)),
        usage: await getAgentUsage(y._id),
        archives: await CompanyArchiveAccess.countDocuments({ agentId: x._id, revokedAt: null }),
        requestAt: String((await ServiceRequests.findById(requestId))?.agentId),
        review: await reviewOf(),
      });
      const id = await request(parties, COPY_ALL);
      // The first write is the acceptance itself, or the revert's hold.
      died = await dieAfter(allowed + 1, () => y.post(`/${id}/accept`, DECLARED));
      await sweep(LATER());
      // `allowed` stands on both sides only so that a failure shows at which write the process
      // died.
      expect({ allowed, ...(await outcome()) }).toEqual({
        allowed,
        agent: y.id,
        marker: null,
        usage: CONTENT.length,
        archives: 1,
        requestAt: y.id,
        review: [y.id, [x.id]],
      });
      expect(await inboxOf(y)).toContain("transferCompletedIn");

      // The first office's request stays outside `dieAfter`, so that the limit counts only the
      // writes of the post that applies the revert.
      await x.post(`/${id}/revert`, REASON);
      await dieAfter(allowed + 1, () => y.post(`/${id}/revert`, REASON));
      await sweep(LATER());
      expect({ allowed, ...(await outcome()) }).toEqual({
        allowed,
        agent: x.id,
        marker: null,
        usage: 0,
        archives: 0,
        requestAt: x.id,
        review: ["nobody", [x.id]],
      });
      expect((await stored(id)).status).toBe("reverted");
    }
    // `allowed` ends as the number of rounds, which is the number of counted writes in the last
    // acceptance. Should the spies stop catching writes, the loop would end after one round with
    // 1, and the test would pass without having killed anything.
    expect(allowed).toBeGreaterThan(15);
  });
});

test("the sweep repeats a phone hook that failed, after a move and after a revert", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const parties = await makeParties(api);
  const { _id } = await makeRequest(parties.company);
  const agentOfRequest = async () => String((await ServiceRequests.findById(_id))?.agentId);
  // The failed hook must not undo or stop the move: the transfer goes through while the phone
  // request stays with the old office until the sweep.
  await failNext(ServiceRequests, "update", { errorCode: 8 });
  const id = await moveCompany(parties);
  expect(await agentOfRequest()).toBe(parties.x.id);
  await sweep();
  expect(await agentOfRequest()).toBe(parties.y.id);
  await failNext(ServiceRequests, "update", { errorCode: 8 });
  await revert(parties, id);
  expect(await agentOfRequest()).toBe(parties.y.id);
  await sweep();
  expect(await agentOfRequest()).toBe(parties.x.id);
});

test("chosen files that have left the company since aren't copied", async () => {
  const parties = await withFile();
  const { x, y, company } = parties;
  const owner = { agentId: x._id, ownerId: x._id, ownerType: "agent" } as const;
  await Documents.create({ ...owner, company: company._id, title: "Offer" });
  const id = await request(parties, COPY_ALL);
  await Files.updateMany({ agentId: x._id }, { company: null });
  await Documents.updateMany({ agentId: x._id }, { company: null });
  expect(dataOf(await y.post(`/${id}/accept`, DECLARED)).transfer.status).toBe("completed");
  // One file and one document were chosen and neither can be copied, which makes 2. The transfer
  // completes all the same.
  const nothing = { filesCopied: 0, documentsCopied: 0, copyFailed: 2 };
  expect((await stored(id)).carry).toMatchObject(nothing);
});

test("the client's own uploads aren't offered for copying, and one that was chosen earlier isn't missed", async () => {
  const parties = await withFile();
  const { x, y, company } = parties;
  const id = await request(parties, COPY_ALL);
  await Files.updateMany({ agentId: x._id }, { ownerType: "client" });
  const { files } = dataOf(await x.get(`/preflight?companyId=${company.id}`));
  expect(files).toEqual([]);
  expect(dataOf(await y.post(`/${id}/accept`, DECLARED)).transfer.status).toBe("completed");
  // The client's file is neither copied nor counted as failed, unlike the files in the test
  // before. It changes hands with the company itself, as the next check shows.
  expect((await stored(id)).carry).toMatchObject({ filesCopied: 0, copyFailed: 0 });
  expect(await Files.distinct("agentId", { company: company._id })).toEqual([y._id]);
});

test("an agent that gets a company back needs no second copy of what it has", async () => {
  const parties = await withFile();
  const { x, y, company } = parties;
  const letter = { title: "Offer", html: "<p>Dear Ann</p>", company: company.id };
  dataOf(await x.call("POST", "/documents", letter));
  const back = { ...parties, x: y, y: x };
  const kept = () =>
    Promise.all(
      [x, y].map(async ({ _id: agentId }) => [
        await Files.countDocuments({ agentId }),
        await Documents.countDocuments({ agentId }),
        await getAgentUsage(agentId),
      ]),
    );
  const one = [1, 1, CONTENT.length];
  // There, back and there again. `filesCopied` is 1 each time, even when the office already has
  // the file, but neither office ever holds more than one file, one document and 17 bytes.
  for (const sides of [parties, back, parties]) {
    const id = await moveCompany(sides, COPY_ALL);
    expect((await stored(id)).carry).toMatchObject({ filesCopied: 1, copyFailed: 0 });
    expect(await kept()).toEqual([one, one]);
  }

  // Full storage is no hindrance, and an edited document is another one.
  await Users.updateOne({ _id: x._id }, { "storageQuota.bytes": 1 });
  await Documents.updateOne({ agentId: y._id }, { html: "<p>Dear Bob</p>" });
  await moveCompany(back, COPY_ALL);
  expect(await kept()).toEqual([[1, 2, CONTENT.length], one]);
});

test("a claim isn't approved with files that are too large for the new agent", async () => {
  const parties = await withFile();
  const { id } = dataOf(await parties.y.post("/claim", parties.claim));
  // The claim is answered before its open items have been checked. Waiting ensures that this first
  // check still sees enough storage, so the refusal must come from the check at the approval.
  await eventually(async () => expect((await stored(id)).openItems.checkedAt).not.toBeNull());
  await Users.updateOne({ _id: parties.y._id }, { "storageQuota.bytes": 1 });
  expect((await parties.x.post(`/${id}/approve`, COPY_ALL)).body).toMatchObject({
    code: "TRANSFER_BLOCKED",
    blockers: [{ code: "TARGET_STORAGE" }],
  });
});

describe("a copy that failed", () => {
  async function moveWithoutCopy() {
    vi.spyOn(console, "error").mockReturnValue();
    const parties = await withFile();
    // Set after the upload in `withFile`, so that the failure hits the insert of the copy and not
    // that of the first file.
    await failNext(Files, "insert", { errorCode: 8 });
    return { ...parties, id: await moveCompany(parties, COPY_ALL) };
  }

  test("is made by the sweep, and counted once", async () => {
    const { y, id } = await moveWithoutCopy();
    // Both sweeps can find the same missing copy. The count and the usage must still be those of
    // one copy, 17 bytes and not 34.
    await Promise.all([sweep(), sweep()]);
    expect((await stored(id)).carry).toMatchObject({ filesCopied: 1, copyFailed: 0 });
    expect(await getAgentUsage(y._id)).toBe(CONTENT.length);
  });

  test("is removed if it lands after a revert", async () => {
    const moved = await moveWithoutCopy();
    const insert = Files.collection.insertOne.bind(Files.collection);
    // Holds back the sweep's insert until a whole revert has run, so the copy arrives when the
    // transfer is already reverted. It applies once, and later inserts run as usual.
    vi.spyOn(Files.collection, "insertOne").mockImplementationOnce(async (...args) => {
      dataOf(await revert(moved, moved.id));
      return insert(...args);
    });
    await sweep();
    expect((await stored(moved.id)).status).toBe("reverted");
    expect([
      await Files.countDocuments({ agentId: moved.y._id }),
      await getAgentUsage(moved.y._id),
    ]).toEqual([0, 0]);
  });
});

describe("a revert", () => {
  // Leaves the status to `makePayRun`, unlike `unsentRun`. A revert takes such a run as sent.
  const send = ({ company }: Parties) =>
    makePayRun(company, { payDate: "2026-10-30", payrolls: [] });

  // Each row gives what happens after the move, the code that refuses the revert and the obstacle
  // that the transfer then shows.
  test.each<[string, (p: Parties, id: string) => Promise<unknown>, string, string]>([
    [
      "its time is over",
      (_p, id) => CompanyTransfers.updateOne({ _id: id }, { revertibleUntil: inDays(-1) }),
      "TRANSFER_REVERT_CLOSED",
      "TIME_OVER",
    ],
    ["the new agent has sent a run", send, "TRANSFER_REVERT_CLOSED", "SENT"],
    [
      "the new agent has sent a run that the old one had made",
      async (p) => {
        const { run } = await send(p);
        const createdAt = inDays(-1);
        const changes = { createdAt, "hmrc.submittedAt": new Date() };
        // Dates the run to the day before the move but its submission to now, so the refusal must
        // go by when a run was sent and not by when it was made. The driver's collection is used
        // because Mongoose guards `createdAt` against updates.
        await PayrollBatches.collection.updateOne({ _id: run._id }, { $set: changes });
      },
      "TRANSFER_REVERT_CLOSED",
      "SENT",
    ],
    [
      "another transfer is open",
      (p) => request({ ...p, x: p.y, y: p.x }),
      "TRANSFER_ALREADY_OPEN",
      "OPEN",
    ],
    [
      "the company has moved again",
      (p) => moveCompany({ ...p, x: p.y, y: p.x }),
      "TRANSFER_REVERT_CLOSED",
      "MOVED_ON",
    ],
  ])("is refused when %s", async (_name, prepare, code, revertObstacle) => {
    const parties = await makeParties(api);
    const id = await moveCompany(parties);
    await prepare(parties, id);
    expect((await parties.x.post(`/${id}/revert`, REASON)).body.code).toBe(code);
    const view = async () => dataOf(await parties.x.get(`/${id}`)).transfer;
    const unasked = { canRevert: false, revertRequest: null, revertObstacle: null };
    // Until somebody has asked for a revert, the view says only that none is possible and not why.
    expect(await view()).toMatchObject(unasked);
    // Somebody had asked before.
    await CompanyTransfers.updateOne({ _id: id }, { "revertRequest.byType": "to" });
    expect(await view()).toMatchObject({ canRevert: false, revertObstacle });
  });

  test("that a submission overtakes leaves neither its hold nor its lock", async () => {
    const parties = await makeParties(api);
    const id = await moveCompany(parties);
    // The run is sent just before the revert's write to the company, so the revert has already
    // begun when it becomes impossible.
    beforeNext(Companies, "updateOne", () => send(parties));
    expect((await revert(parties, id)).body.code).toBe("TRANSFER_REVERT_CLOSED");
    // Refused halfway, the revert must clear up after itself: a marker left on the company would
    // keep it locked, and a `revertApplyingAt` left on the transfer would look like a revert still
    // in progress.
    expect(await holderOf(parties)).toEqual({ agent: parties.y.id, marker: null });
    expect(await stored(id)).toMatchObject({ status: "completed", revertApplyingAt: null });
  });
});
