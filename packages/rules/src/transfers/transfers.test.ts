import {
  type CompanyTransfer,
  TRANSFER_STATUSES,
  type TransferFlow,
  type TransferStatus,
} from "@quorvex/contracts/companyTransfer";
import { describe, expect, test } from "vitest";
import { type EpsFacts, openItems, type RunFacts, yearEndOf } from "./openItems.ts";
import { claimRefs, makeAgentCode, maskPayeRef, readAgentCode } from "./references.ts";
import {
  approvalsComplete,
  archiveUntil,
  DAYS,
  daysAfter,
  isUnsentDraft,
  nextAction,
  notTransferable,
  reminderStage,
  toSeesCompany,
  transition,
  type TransferEvent,
} from "./transferRules.ts";

const run = (
  submissionStatus: RunFacts["submissionStatus"],
  payDate: string,
  more = {},
): RunFacts => ({ _id: payDate, submissionStatus, payDate, ...more });
const eps = (submissionStatus: EpsFacts["submissionStatus"], more = {}): EpsFacts => ({
  _id: "eps",
  submissionStatus,
  taxYear: 2026,
  taxMonth: 6,
  ...more,
});
const LAST_RUN = run("accepted", "2027-03-31");

test.each<[string, string, RunFacts[], EpsFacts[], string[], string[]]>([
  [
    "an unsent run paid today",
    "2026-10-26",
    [run("draft", "2026-10-26")],
    [],
    [],
    ["DRAFT_CARRIED"],
  ],
  [
    "an unsent run paid yesterday",
    "2026-10-26",
    [run("ready", "2026-10-25")],
    [],
    ["FPS_OVERDUE_UNSENT"],
    [],
  ],
  [
    "two rejected runs of one day",
    "2026-10-26",
    [run("rejected", "2026-10-01"), run("rejected", "2026-10-01")],
    [],
    [],
    ["LAST_REJECTED"],
  ],
  [
    "a rejected run that was replaced",
    "2026-10-26",
    [run("rejected", "2026-10-01"), run("accepted", "2026-10-01")],
    [],
    [],
    [],
  ],
  ["an EPS due today", "2026-10-19", [], [eps("ready")], [], []],
  ["an EPS due yesterday", "2026-10-20", [], [eps("ready")], ["EPS_OVERDUE_UNSENT"], []],
  ["an EPS with HMRC", "2026-10-10", [], [eps("pending")], ["OPEN_HMRC_RESPONSE"], []],
  ["no final submission on 6 April", "2027-04-06", [LAST_RUN], [], ["YEAR_END_UNSENT"], []],
  ["no final submission on 5 May", "2027-05-05", [LAST_RUN], [], ["YEAR_END_UNSENT"], []],
  ["no final submission on 6 May", "2027-05-06", [LAST_RUN], [], [], []],
  ["a final FPS", "2027-04-20", [{ ...LAST_RUN, finalSubmissionChoice: "year" }], [], [], []],
  ["a final EPS", "2027-04-20", [LAST_RUN], [eps("accepted", { isFinal: true })], [], []],
  [
    "a scheme that ceased with its last run",
    "2027-04-20",
    [run("accepted", "2027-03-31", { finalSubmissionChoice: "ceased" })],
    [],
    [],
    [],
  ],
  [
    "the final EPS of the year before alone",
    "2027-04-20",
    [LAST_RUN],
    [eps("accepted", { isFinal: true, taxYear: 2025 })],
    ["YEAR_END_UNSENT"],
    [],
  ],
  ["no payroll in the year that ended", "2027-04-20", [run("accepted", "2027-04-06")], [], [], []],
])("open work with %s", (_name, today, batches, epsRecords, blockers, warnings) => {
  const facts = { today, batches, eps: epsRecords, locks: 0, targetAgentIdCode: "AG-1" };
  const work = openItems({ ...facts, yearEnd: yearEndOf(facts, false) });
  expect([work.blockers, work.warnings].map((items) => items.map(({ code }) => code))).toEqual([
    blockers,
    warnings,
  ]);
});

test("a year end that is handed over is only a warning", () => {
  const facts = { today: "2027-04-20", batches: [LAST_RUN], eps: [], locks: 0 };
  expect(openItems({ ...facts, yearEnd: yearEndOf(facts, true) })).toMatchObject({
    blockers: [],
    warnings: [{ code: "YEAR_END_UNSENT" }, { code: "AGENT_ID_MISSING" }],
  });
});

const UNFINISHED = "draft requested accepted approved disputed unmatched";

test.each<[TransferEvent, from: string, to: TransferStatus]>([
  ["submit", "draft", "requested"],
  ["accept", "requested", "accepted"],
  ["approve", "requested accepted", "approved"],
  ["reject", "requested accepted disputed", "rejected"],
  ["cancel", UNFINISHED, "cancelled"],
  ["expire", UNFINISHED, "expired"],
])("%s is possible for: %s", (event, from, to) => {
  const outcomes = TRANSFER_STATUSES.map((status) => [status, transition(status, event)]);
  const expected = TRANSFER_STATUSES.map((status) => [
    status,
    from.split(" ").includes(status) ? to : null,
  ]);
  expect(outcomes).toEqual(expected);
});

describe("who has to answer", () => {
  type States = Record<keyof CompanyTransfer["approvals"], string>;

  /** The director is asked only if a state is given. */
  function transfer(flow: TransferFlow, states: Partial<States> = {}, status = "requested") {
    const { toAgent = "pending", fromAgent = "pending", director = "not_required" } = states;
    const approvals = {
      toAgent: { state: toAgent },
      fromAgent: { state: fromAgent },
      director: { state: director, required: director !== "not_required" },
    };
    return { flow, status, approvals } as CompanyTransfer;
  }

  const toAgent = "approved";
  const fromAgent = "approved";
  const director = "approved";
  test.each<[TransferFlow, Partial<States>, clientInstruction: boolean, complete: boolean]>([
    ["from_agent", { toAgent, fromAgent }, true, true],
    ["from_agent", { toAgent, fromAgent }, false, false],
    ["from_agent", { toAgent, fromAgent, director }, false, true],
    ["from_agent", { toAgent, fromAgent, director: "pending" }, true, false],
    ["from_agent", { fromAgent, director }, true, false],
    ["to_agent", { toAgent, fromAgent }, false, true],
    ["to_agent", { toAgent, fromAgent: "admin" }, false, true],
    ["to_agent", { toAgent }, true, false],
    ["to_agent", { toAgent, director }, true, false],
    ["to_agent", { toAgent, fromAgent, director }, false, true],
    ["to_agent", { toAgent, fromAgent, director: "pending" }, true, false],
    ["director", { toAgent, fromAgent, director }, false, true],
    ["director", { toAgent, fromAgent: "admin", director }, false, true],
    ["director", { toAgent, director }, true, false],
    ["director", { fromAgent, director }, true, false],
    ["director", { toAgent, fromAgent }, true, false],
  ])("%s with %j, client's instruction %s: complete %s", (flow, states, instructed, complete) => {
    const attestation = { clientInstruction: instructed, by: null, at: null };
    expect(approvalsComplete({ ...transfer(flow, states), attestation })).toBe(complete);
  });

  test.each<[TransferFlow, TransferStatus, Partial<States>, from: string, to: string]>([
    ["from_agent", "draft", {}, "submit", "wait"],
    ["from_agent", "requested", {}, "wait", "accept"],
    ["from_agent", "accepted", { toAgent }, "wait", "wait"],
    ["to_agent", "requested", { toAgent }, "approve", "wait"],
    ["to_agent", "requested", { toAgent, fromAgent }, "wait", "wait"],
    ["to_agent", "unmatched", { toAgent }, "none", "wait"],
    ["director", "requested", { director }, "approve", "accept"],
    ["director", "accepted", { director }, "approve", "wait"],
    ["director", "disputed", { director }, "wait", "wait"],
    ["director", "completing", { director, toAgent, fromAgent }, "wait", "wait"],
    ["director", "completed", { director }, "none", "none"],
  ])("%s, %s, %j: the agents' next steps are %s and %s", (flow, status, states, from, to) => {
    const asked = transfer(flow, states, status);
    expect([nextAction(asked, "from"), nextAction(asked, "to")]).toEqual([from, to]);
  });

  test("a claimant sees the company once the current agent or the platform has agreed", () => {
    const seen = ["pending", "rejected", "approved", "admin"].map((state) =>
      toSeesCompany(transfer("to_agent", { fromAgent: state })),
    );
    expect(seen).toEqual([false, false, true, true]);
    expect(toSeesCompany(transfer("director"))).toBe(true);
  });

  test("only a draft that its owner never sent is an unsent draft", () => {
    expect(isUnsentDraft(transfer("from_agent", {}, "cancelled"))).toBe(true);
    expect(isUnsentDraft(transfer("from_agent", { fromAgent }, "cancelled"))).toBe(false);
    expect(isUnsentDraft(transfer("to_agent"))).toBe(false);
  });
});

test.each([
  ["2026-10-02T11:59:59Z", null],
  ["2026-10-02T12:00:00Z", "d1"],
  ["2026-10-06T11:59:59Z", "d1"],
  ["2026-10-06T12:00:00Z", "d5"],
  ["2026-10-08T11:59:59Z", "d5"],
  ["2026-10-08T12:00:00Z", "d7"],
  ["2026-10-12T12:00:00Z", "d7"],
  ["2026-10-12T12:00:01Z", "last"],
])("at %s a request of noon on 1 October is due the reminder %s", (now, stage) => {
  const created = new Date("2026-10-01T12:00:00Z");
  expect(reminderStage(created, daysAfter(created, DAYS.life), new Date(now))).toBe(stage);
});

test.each([
  [{ owner: true, status: "inactive" }, "OWNER"],
  [null, "INACTIVE"],
  [{ status: "inactive" }, "INACTIVE"],
  [{ registryType: "employer", status: "active" }, "EMPLOYER"],
  [{ status: "active", disabledAt: "2026-01-01" }, "INACTIVE"],
  [{ status: "active", schemeCeased: { status: true } }, "CEASED"],
  [{ status: "active", schemeCeased: { status: false } }, null],
])("why %o can't move: %s", (company, reason) => {
  expect(notTransferable(company)).toBe(reason);
});

test.each([
  ["2027-04-05T22:59:00Z", "2028-04-05"],
  ["2027-04-05T23:30:00Z", "2029-04-05"],
])("the archive of a move at %s, by London's clock, lasts until %s", (movedAt, until) => {
  expect(archiveUntil(new Date(movedAt))).toBe(until);
});

test.each([
  ["123 / ab456", "123pa00012345", { officeNo: "123", payeRef: "AB456", aoRef: "123PA00012345" }],
  ["12/AB456", "123PA00012345", null],
  ["123/AB456", "123PA0001234", null],
  ["123/AB456", "123PA0001234.", null],
])("a claim with %s and %s", (payeRef, aoRef, refs) => {
  expect(claimRefs(payeRef, aoRef)).toEqual(refs);
});

test("a masked reference hides most of it, however short", () => {
  expect(["A", "A24", "AB456"].map((ref) => maskPayeRef("123", ref))).toEqual([
    "123/•••",
    "123/•••4",
    "123/•••56",
  ]);
});

test("an agent code is found however it is typed", () => {
  const code = makeAgentCode(Uint8Array.of(0, 7, 8, 31, 32, 100, 200, 255));
  expect(readAgentCode(` ${code.toLowerCase().replaceAll("-", " ")}`)).toBe(code);
});
