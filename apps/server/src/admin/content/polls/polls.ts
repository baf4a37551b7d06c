/** The only writer of polls. The votes are the main API's; they are only counted here. */
import type { PollState } from "@quorvex/contracts/api/admin/polls";
import type { Types } from "mongoose";
import { type DashboardPoll, DashboardPolls } from "../../../records/office/dashboardPolls.ts";
import { DashboardPollVotes } from "../../../records/office/dashboardPollVotes.ts";
import { ApiError } from "../../pipeline/ApiError.ts";
import { type Draft, normalise } from "./pollRules.ts";

export function stateOf({ active, expiresAt }: DashboardPoll, now: Date): PollState {
  if (!active) return "closed";
  return expiresAt && expiresAt <= now ? "ended" : "active";
}

interface Tally {
  voters: { _id: Types.ObjectId; count: number }[];
  options: { _id: { pollId: Types.ObjectId; key: string }; count: number }[];
}

/** One aggregation for all the polls. */
async function resultsOf(pollIds: Types.ObjectId[]) {
  const count = { $sum: 1 };
  const [tally] = await DashboardPollVotes.aggregate<Tally>([
    { $match: { pollId: { $in: pollIds } } },
    {
      $facet: {
        voters: [{ $group: { _id: "$pollId", count } }],
        options: [
          { $unwind: "$optionKeys" },
          { $group: { _id: { pollId: "$pollId", key: "$optionKeys" }, count } },
        ],
      },
    },
  ]);
  const nameOf = (pollId: Types.ObjectId, key = "") => `${String(pollId)} ${key}`;
  const voters = new Map(tally?.voters.map((row) => [nameOf(row._id), row.count]));
  const votes = new Map(
    tally?.options.map((row) => [nameOf(row._id.pollId, row._id.key), row.count]),
  );
  return {
    votersOf: (pollId: Types.ObjectId) => voters.get(nameOf(pollId)) ?? 0,
    votesFor: (pollId: Types.ObjectId, key: string) => votes.get(nameOf(pollId, key)) ?? 0,
  };
}

export async function list(limit: number) {
  const polls = await DashboardPolls.find().sort({ createdAt: -1, _id: -1 }).limit(limit).lean();
  if (polls.length === 0) return [];
  const { votersOf, votesFor } = await resultsOf(polls.map(({ _id }) => _id));
  const now = new Date();
  return polls.map((poll) => {
    const totalVotes = votersOf(poll._id);
    const options = poll.options.map(({ key, label }) => {
      const count = votesFor(poll._id, key);
      // Plain rounding on purpose: unlike on the desktop, equal counts show equal percentages.
      const percent = totalVotes === 0 ? 0 : Math.round((count * 100) / totalVotes);
      return { key, label, count, percent };
    });
    return { ...poll, options, totalVotes, state: stateOf(poll, now) };
  });
}

/**
 * Stores first and closes the others afterwards; the other order could leave two polls active. Two polls
 * that are opened at once may close each other, so the new one is read back for its real state.
 */
export async function create(draft: Draft, createdBy: Types.ObjectId) {
  const stored = await DashboardPolls.create({ ...normalise(draft, new Date()), createdBy });
  const others = { _id: { $ne: stored._id }, active: true };
  const { modifiedCount } = await DashboardPolls.updateMany(others, { active: false });
  const poll: DashboardPoll =
    (await DashboardPolls.findById(stored._id).lean()) ?? stored.toObject();
  return { poll, closedOthers: modifiedCount };
}

/** Idempotent. */
export async function close(id: string): Promise<{ after: DashboardPoll; changed: boolean }> {
  const written = await DashboardPolls.updateOne({ _id: id, active: true }, { active: false });
  const after = await DashboardPolls.findById(id).lean();
  if (!after) throw ApiError.notFound("Poll not found", "NOT_FOUND");
  return { after, changed: written.modifiedCount > 0 };
}
