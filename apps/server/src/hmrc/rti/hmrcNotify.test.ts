/*
 * Checks what a submission's outcome sets off, against a real test database but with live events
 * and phone messages mocked. Each test gets its own company and a stored, rejected run, passes
 * that run to the notifier, and then looks at the mock calls or at the stored notifications. The
 * mocks and the listener list are shared by the whole file, so tests clear or reset them where
 * counts or later tests depend on it.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { notifyEmployers } from "../../core/notifications/notifyLinks.ts";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makePayRun } from "../../../test/payRuns.ts";
import { signedIn } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { acceptanceListeners } from "./acceptanceListeners.ts";
import { hmrcOutcome, type Notified, submissionChanged } from "./hmrcNotify.ts";
import type { Submission } from "./lifecycle/submissionRecords.ts";

// Vitest hoists these mocks above the imports, so the notifier gets them too. The true returned
// here is what submissionChanged passes on.
vi.mock("../../core/realtime/toRooms.ts", () => ({ toRooms: vi.fn(() => Promise.resolve(true)) }));

vi.mock("../../core/notifications/notifyLinks.ts", () => ({
  notifyEmployers: vi.fn(() => Promise.resolve(0)),
}));

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

/**
 * The submission time of 1,000 ms matters: it becomes the attempt number in the deduplication key.
 */
async function runOfTeam() {
  const { company, owner, user } = await signedIn("team");
  const { run } = await makePayRun(company, {
    payDate: "2026-10-30",
    submissionStatus: "rejected",
    hmrc: { submittedAt: new Date(1_000) },
    payrolls: [],
  });
  // The owner comes first, because the assertions compare the array in order.
  const rooms = [`user:${owner.id}`, `user:${user.id}`];
  const stored = await PayrollBatches.findById(run._id).lean<Submission>().orFail();
  return { run: stored, company, rooms };
}

test("the live event carries the current database status", async () => {
  const { run, company, rooms } = await runOfTeam();
  const event = { type: "fps", id: String(run._id), companyId: company.id };
  expect(await submissionChanged("fps", run)).toBe(true);
  expect(toRooms).toHaveBeenLastCalledWith(rooms, "submission:update", {
    ...event,
    status: "rejected",
  });
  // The run passed in still says "rejected", so a null status proves that the status is read from
  // the database.
  await PayrollBatches.deleteOne({ _id: run._id });
  await submissionChanged("fps", run);
  expect(toRooms).toHaveBeenLastCalledWith(rooms, "submission:update", { ...event, status: null });
  // A failed emit must come back as false, not as an exception.
  vi.mocked(toRooms).mockRejectedValueOnce(new Error("away"));
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await submissionChanged("fps", run)).toBe(false);
  log.mockRestore();
});

test.each([
  ["a pay run", {}, 1],
  ["a leaver's own FPS", { batchId: "leaver_1_2_a" }, 0],
  ["a correction", { closedYearCorrection: { sourceBatchId: "PR-1" } }, 0],
])("the employers' phones hear of %s: %j, %d", async (_name, fields, times) => {
  // Drops calls left by earlier cases, which would spoil the count.
  vi.mocked(notifyEmployers).mockClear();
  await hmrcOutcome("fps", { ...(await runOfTeam()).run, ...fields } as Notified, "accepted");
  expect(notifyEmployers).toHaveBeenCalledTimes(times);
});

test("each attempt has one problem notification, which an acceptance resolves", async () => {
  const { run, company } = await runOfTeam();
  const open = async () => {
    const items = await Notifications.find({ companyId: company._id, resolvedAt: null }).lean();
    return items.map(({ dedupeKey }) => dedupeKey).toSorted();
  };
  const key = (attempt: number) => `fps.problem:${String(run._id)}:uncertain:${attempt}`;
  // The same run sent again one second later, which makes it a second attempt with its own key.
  const again = { ...run, hmrc: { submittedAt: new Date(2_000) } };
  await hmrcOutcome("fps", run, "uncertain");
  await hmrcOutcome("fps", run, "uncertain");
  await hmrcOutcome("fps", again, "uncertain");
  // Three calls leave two notifications, because the first two share a key.
  expect(await open()).toEqual([key(1_000), key(2_000)]);

  const heard = vi.fn();
  // The submission must not count as settled before this is done.
  const hear = async (...what: unknown[]) => {
    // Finishes a turn later, so the listener would still be unheard below if the notifier didn't
    // wait for it.
    await new Promise(setImmediate);
    heard(...what);
  };
  const failing = () => Promise.reject(new Error("no"));
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // The failing listener goes first to show that it doesn't keep the next one from being called.
  acceptanceListeners.set([failing, hear]);
  await hmrcOutcome("fps", again, "accepted");
  acceptanceListeners.set([]);
  // The acceptance resolves the problems of both attempts, since its prefix stops before the kind
  // and attempt.
  expect(await open()).toEqual([`fps.accepted:${String(run._id)}`]);
  expect(heard).toHaveBeenCalledExactlyOnceWith("fps", again);
  log.mockRestore();
});
