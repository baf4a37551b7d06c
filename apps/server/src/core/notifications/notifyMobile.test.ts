/*
 * Sends phone notifications through `notifyMobile` with a live API, its database and its Redis,
 * then counts the stored records and the queued push jobs. The tests share one queue and one
 * company, so each makes its own link and looks only at that link's records or at the jobs of the
 * returned ids.
 */
import { Queue } from "bullmq";
import { Types } from "mongoose";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { type LiveApi, startLiveApi } from "../../../test/live.ts";
import {
  makeLink,
  makePhoneAccount,
  notifiedTypes,
  LONG_QUEUE_TIMEOUT,
  queuedJobs,
} from "../../../test/phone.ts";
import { QUEUE_PAUSE_MS } from "../../platform/redis/bestEffortQueue.ts";
import { notifyMobile } from "./notifyMobile.ts";

let api: LiveApi;

beforeAll(async () => {
  api = await startLiveApi(LONG_QUEUE_TIMEOUT);
});
afterEach(() => void vi.useRealTimers());
afterAll(() => api.stop());

const companyId = new Types.ObjectId();

async function jobsFor({ notificationIds }: { notificationIds: string[] }) {
  const jobs = await queuedJobs(api.redis.url, "mobile-push");
  return jobs.filter(({ id }) =>
    notificationIds.some((notificationId) => id === `push-${notificationId}`),
  );
}

test("a repeated event gives an account one record and one job", async () => {
  const link = await makeLink({ companyId });
  const notice = {
    type: "request_reply",
    accountIds: [link.accountId],
    linkIds: [link._id],
    dedupeKey: "reply:1",
  } as const;
  // The account is named twice, directly and by its link, but receives once. The call that loses
  // the insert returns the winner's id and adds no job.
  const [first, second] = await Promise.all([notifyMobile(notice), notifyMobile(notice)]);
  expect(second).toEqual(first);
  expect(await notifiedTypes(link)).toEqual(["request_reply"]);
  expect(await jobsFor(first)).toMatchObject([
    { opts: { attempts: 6, backoff: { type: "custom" } } },
  ]);
});

// The last column is the number of records expected. The Viewer rows differ only in the role: the
// key is checked for "employer" alone.
test.each([
  ["a locked account", { status: "locked" }, "transfer_update", "employer", 0],
  ["a muted type", { notificationPrefs: { chat_message: false } }, "chat_message", "employee", 0],
  [
    "a type that can't be muted",
    { notificationPrefs: { permissions_updated: false } },
    "permissions_updated",
    "employer",
    1,
  ],
  ["a Viewer without the key", {}, "chat_message", "employer", 0],
  ["the same Viewer as an employee", {}, "chat_message", "employee", 1],
] as const)("%s", async (_case, account, type, role, expected) => {
  const link = await makeLink({
    companyId,
    role: "viewer",
    accountId: (await makePhoneAccount(account))._id,
  });
  // `linkIds` names the receiver, while `linkId` supplies the company whose Viewer rights are
  // checked.
  await notifyMobile({ type, role, linkIds: [link._id], linkId: link._id });
  expect(await notifiedTypes(link)).toHaveLength(expected);
});

test("after a failed add the queue is skipped for a while, and then used again", async () => {
  const link = await makeLink({ companyId });
  const notify = () => notifyMobile({ type: "p60_ready", accountIds: [link.accountId] });
  // Only the date is faked; real timers must keep running for the database and Redis.
  vi.useFakeTimers({ toFake: ["Date"] });
  vi.spyOn(Queue.prototype, "add").mockRejectedValueOnce(new Error("Redis is down"));
  // One after the other: the first add fails, and the second falls into the pause that this
  // starts.
  const [failed, skipped] = [await notify(), await notify()];
  vi.setSystemTime(Date.now() + QUEUE_PAUSE_MS);
  const jobs = await Promise.all([failed, skipped, await notify()].map(jobsFor));
  expect(jobs.map(({ length }) => length)).toEqual([0, 0, 1]);
  // The record is written before the job, so all three exist.
  expect(await notifiedTypes(link)).toHaveLength(3);
});
