/** Made-up history for the admin panel: expired content, and a week of usage samples. */
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import { Types } from "mongoose";
import { SLOT_MS } from "../src/office/live/presence/presenceSamples.ts";
import { Announcements } from "../src/records/office/announcements.ts";
import { DashboardNews } from "../src/records/office/dashboardNews.ts";
import { DashboardPolls } from "../src/records/office/dashboardPolls.ts";
import { DashboardPollVotes } from "../src/records/office/dashboardPollVotes.ts";
import { AdminPresenceStats } from "../src/records/office/presenceStats.ts";

/**
 * A negative number gives a date in the future: `daysAgo(-30)` is 30 days from now.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);

async function addPastAnnouncements(): Promise<void> {
  // These ended in two different ways. The first expired a day after it was created, and the
  // second was cancelled after a day and has no expiry date.
  await Announcements.insertMany([
    {
      title: "HMRC's gateway is closed tonight",
      body: "Submissions sent between 22:00 and 02:00 wait and go out afterwards.",
      level: "urgent",
      target: { kind: "role", role: "agent" },
      createdAt: daysAgo(12),
      expiresAt: daysAgo(11),
    },
    {
      title: "Maintenance on Sunday",
      level: "important",
      target: { kind: "all" },
      createdAt: daysAgo(20),
      cancelledAt: daysAgo(19),
    },
  ]);
}

async function addHiddenNews(): Promise<void> {
  // Each is held back for its own reason: the first has a publication date 30 days ahead, and the
  // second is long published but switched off.
  await DashboardNews.insertMany([
    {
      category: "HMRC",
      title: "New rates from 6 April",
      summary: "The thresholds for the next tax year are ready.",
      bodyHtml: "<p>The new thresholds apply from the first payday on or after 6 April.</p>",
      publishedAt: daysAgo(-30),
    },
    {
      category: "System",
      title: "Slow sign-ins this morning",
      body: "Signing in took up to a minute between 08:00 and 08:40. It is fixed.",
      publishedAt: daysAgo(25),
      active: false,
    },
  ]);
}

async function addClosedPoll(): Promise<void> {
  // `votes` only says how many vote records to create, 19 + 12 + 3 = 34 in all. The poll itself is
  // stored without these numbers.
  const options = [
    { key: "phone", label: "In the phone app", votes: 19 },
    { key: "mail", label: "By e-mail", votes: 12 },
    { key: "paper", label: "On paper", votes: 3 },
  ];
  // Created first, because the votes need its id. `active: false` is also what
  // `addPlatformHistory` looks for on its next run.
  const { _id: pollId } = await DashboardPolls.create({
    question: "How do most of your employees get their payslips?",
    options: options.map(({ key, label }) => ({ key, label })),
    active: false,
    createdAt: daysAgo(30),
  });
  // A new random id for each vote makes every one come from a different voter. The ids belong to
  // no user record.
  const voteFor = (key: string) => ({ pollId, voterId: new Types.ObjectId(), optionKeys: [key] });
  await DashboardPollVotes.insertMany(
    options.flatMap(({ key, votes }) => Array.from({ length: votes }, () => voteFor(key))),
  );
}

/** Office hours with a peak around noon, and quiet weekends. */
function sampleAt(at: Date) {
  // The time in UTC as a decimal, so 09:30 is 9.5.
  const hour = at.getUTCHours() + at.getUTCMinutes() / 60;
  // Sunday is 0 and Saturday is 6, and both leave no remainder.
  const isWeekend = at.getUTCDay() % 6 === 0;
  // Half a sine wave from 06:30 to 18:30 with its top at 12:30. The sine is negative at night,
  // which `Math.max` turns into 0.
  const daylight = Math.max(0, Math.sin(((hour - 6.5) / 12) * Math.PI));
  // The last factor adds a ripple of up to 12% either way, so the curve looks less smooth. At
  // 12:30 on a weekday the load is about 0.98, which gives 14 agents and 51 sockets. At the
  // weekend it is about 0.29, which gives 4 and 15.
  const load = daylight * (isWeekend ? 0.3 : 1) * (1 + 0.12 * Math.sin(hour * 3));
  const peopleOf = (peak: number) => Math.round(peak * load);
  const people = { agents: peopleOf(14), employers: peopleOf(6), managers: peopleOf(26) };
  return { at, ...people, sockets: peopleOf(52) };
}

/** The week before the first real sample. */
async function addSamples(): Promise<void> {
  const first = await AdminPresenceStats.findOne().sort({ at: 1 }).lean();
  // Numbers the slot of the earliest stored sample, or the current slot if there is none. Rounding
  // down puts the made-up samples exactly on slot boundaries.
  const firstSlot = Math.floor((first?.at.getTime() ?? Date.now()) / SLOT_MS);
  // Runs backwards from the slot before `firstSlot`: if that is 1000, the samples get slots 999,
  // 998 and so on for seven days. The extra 1 keeps them from overlapping the first real sample.
  const samples = Array.from({ length: (7 * DAY_MS) / SLOT_MS }, (_, slotsAgo) =>
    sampleAt(new Date((firstSlot - slotsAgo - 1) * SLOT_MS)),
  );
  await AdminPresenceStats.insertMany(samples);
}

/** Idempotent: does nothing if a closed poll exists. */
export async function addPlatformHistory(): Promise<void> {
  // Looks for any closed poll, not just the one made below, so closing the demonstration's own
  // poll has the same effect.
  if (await DashboardPolls.exists({ active: false })) return;
  await addClosedPoll();
  await addPastAnnouncements();
  await addHiddenNews();
  await addSamples();
}
