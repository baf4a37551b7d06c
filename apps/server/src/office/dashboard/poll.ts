/** The quick poll. Only counts and the caller's own vote ever leave the API. */
import type { PollView } from "@quorvex/contracts/api/dashboard";
import type { Refusal } from "@quorvex/contracts/refusal";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { isoOrNull } from "../../platform/isoTime.ts";
import { type DashboardPoll, DashboardPolls } from "../../records/office/dashboardPolls.ts";
import { DashboardPollVotes } from "../../records/office/dashboardPollVotes.ts";
import { notExpired } from "../notExpired.ts";
import type { Scope } from "../viewer.ts";

/**
 * `ok: false` sets a refusal apart from a vote that was counted, so that a caller of `vote` can
 * tell the two by that field alone.
 */
type VoteRefusal = Refusal & { ok: false; status: number };

function refusal(status: number, code: string, tr: string, en: string): VoteRefusal {
  return { ok: false, status, code, tr, en };
}

export const POLL_NOT_FOUND = refusal(404, "POLL_NOT_FOUND", "Anket bulunamadı", "Poll not found");
const CLOSED = refusal(409, "POLL_CLOSED", "Anket kapatıldı", "The poll is closed");
const EXPIRED = refusal(409, "POLL_EXPIRED", "Anketin süresi doldu", "The poll has ended");
const BAD_OPTION = refusal(400, "POLL_BAD_OPTION", "Geçersiz seçenek", "Invalid option");
const SINGLE_CHOICE = refusal(
  400,
  "POLL_SINGLE_CHOICE",
  "Bu ankette tek seçenek seçilebilir",
  "This poll takes one option",
);

const sum = (numbers: readonly number[]) => numbers.reduce((total, one) => total + one, 0);

/**
 * Whole percentages. Where every voter chose one option, the largest remainder method makes them add up to 100.
 * The remainders are whole numbers, because floats would break ties such as that of 1, 1 and 4.
 */
export function percentsOf(counts: readonly number[], totalVotes: number): number[] {
  // Without this return, a poll that nobody has answered would divide by zero and show NaN.
  if (totalVotes <= 0) return counts.map(() => 0);
  // The counts exceed the voters where people chose several options. With 2 voters and counts of 2
  // and 1, the result is 100 and 50: each is a share of the voters, so the sum may pass 100.
  if (sum(counts) !== totalVotes) return counts.map((n) => Math.round((n * 100) / totalVotes));
  const whole = counts.map((count) => Math.floor((count * 100) / totalVotes));
  // The points lost by rounding down go to the largest remainders, one each. Counts of 1, 1 and 4
  // give 16, 16 and 66, which is 98, and every remainder is 4. The sort is stable, so the two
  // missing points go to the earlier options: 17, 17, 66.
  const roundedUp = counts
    .map((count, index) => ({ index, remainder: (count * 100) % totalVotes }))
    .toSorted((a, b) => b.remainder - a.remainder)
    .slice(0, 100 - sum(whole));
  return whole.map((percent, i) => percent + Number(roundedUp.some(({ index }) => index === i)));
}

interface Tally {
  options: { _id: string; count: number }[];
  voters: { count: number }[];
  own: { optionKeys: string[] }[];
}

/**
 * One aggregation counts the votes per option, counts the voters and finds the caller's own vote,
 * so all three come from the same matched votes. A voter has one document, whatever the number of
 * options in it, hence the separate count of voters.
 */
async function viewFor(poll: DashboardPoll, { userId }: Scope): Promise<PollView> {
  const [tally] = await DashboardPollVotes.aggregate<Tally>([
    { $match: { pollId: poll._id } },
    {
      $facet: {
        options: [
          { $unwind: "$optionKeys" },
          { $group: { _id: "$optionKeys", count: { $sum: 1 } } },
        ],
        voters: [{ $count: "count" }],
        own: [{ $match: { voterId: userId } }],
      },
    },
  ]);
  // `$count` returns no document at all when nothing matches, so a poll without votes needs the
  // zero here.
  const totalVotes = tally?.voters[0]?.count ?? 0;
  const countOf = (key: string) => tally?.options.find(({ _id }) => _id === key)?.count ?? 0;
  // Built from the poll's options and not from the votes, which keeps the poll's order and shows
  // an option that nobody chose with a count of 0.
  const counted = poll.options.map(({ key, label }) => ({ key, label, count: countOf(key) }));
  const percents = percentsOf(
    counted.map(({ count }) => count),
    totalVotes,
  );
  return {
    id: String(poll._id),
    question: poll.question ?? "",
    options: counted.map((option, index) => ({ ...option, percent: percents[index] ?? 0 })),
    totalVotes,
    multi: poll.multi ?? false,
    expiresAt: isoOrNull(poll.expiresAt),
    myVote: tally?.own[0]?.optionKeys ?? [],
  };
}

/** The newest one: two are active for a moment while an administrator replaces a poll. */
export async function currentPoll(scope: Scope): Promise<{ poll: PollView | null }> {
  const poll = await DashboardPolls.findOne({ active: true, ...notExpired(new Date()) })
    .sort({ createdAt: -1 })
    .lean();
  return { poll: poll && (await viewFor(poll, scope)) };
}

/** Voting again replaces the person's earlier vote. */
export async function vote(
  scope: Scope,
  pollId: string,
  keys: readonly string[],
): Promise<{ ok: true; results: PollView } | VoteRefusal> {
  const poll = await DashboardPolls.findById(pollId).lean();
  if (!poll) return POLL_NOT_FOUND;
  if (!poll.active) return CLOSED;
  if (poll.expiresAt && poll.expiresAt <= new Date()) return EXPIRED;
  // Repeated keys are merged before the single-choice check, so the same option sent twice counts
  // as one choice.
  const optionKeys = [...new Set(keys)];
  const isOption = (chosen: string) => poll.options.some(({ key }) => key === chosen);
  // `every` is true for an empty list, so the length has to be tested as well.
  if (optionKeys.length === 0 || !optionKeys.every(isOption)) return BAD_OPTION;
  if (optionKeys.length > 1 && !poll.multi) return SINGLE_CHOICE;
  // The filter names the poll and the voter, so a later vote overwrites `optionKeys` instead of
  // adding a document. Two first votes at the same moment can both try to insert. The update sets
  // the same values however often it runs, so it can be repeated.
  await retryDuplicate(() =>
    DashboardPollVotes.updateOne(
      { pollId: poll._id, voterId: scope.userId },
      { $set: { optionKeys, voterType: scope.userType } },
      { upsert: true },
    ),
  );
  // Read after the write, so the results include the vote just cast.
  return { ok: true, results: await viewFor(poll, scope) };
}
