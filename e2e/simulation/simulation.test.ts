/** `./dev simulate SEED COUNT [FILE]` plays other seeds than these. */
import { appendFileSync, writeFileSync } from "node:fs";
import { isDeepStrictEqual } from "node:util";
import type { TestApi } from "@quorvex/server/test/api";
import { afterAll, beforeAll, expect, test } from "vitest";
import { DIRECTOR, HOTEL } from "./firstPayments.ts";
import { type Outcome, play, startSimulation } from "./life.ts";
import { shrunk, told } from "./shrink.ts";
import type { Story } from "./story.ts";
import { storyOf, type StoryOptions } from "./storyOf.ts";

/** Between them, they have every theme, and employers of every kind. */
const FIXED: readonly StoryOptions[] = [
  {
    seed: 1,
    employer: "month's end",
    people: 8,
    themes: ["starters", "movedFromElsewhere", "leavers", "newTaxCodes", "failedRuns", "extras"],
  },
  {
    seed: 2,
    employer: "28th",
    people: 8,
    themes: [
      "lateSickness",
      "openSickness",
      "leaves",
      "newWeekdays",
      "rises",
      "typedPay",
      "partTimeSalaries",
    ],
  },
  {
    seed: 3,
    employer: "tax months",
    people: 8,
    themes: ["sickness", "deletedSickness", "skippedPaydays", "hoursFiles", "phoneHours"],
  },
  {
    seed: 4,
    employer: "28th",
    habits: { weekInHand: false },
    people: 5,
    themes: ["paidMonthly", "newPayTypes", "newHours", "holidays"],
  },
  {
    seed: 6,
    employer: "28th",
    people: 6,
    themes: ["movedOnLeave", "resignedOnLeave", "bonusRuns", "openRuns"],
  },
  {
    seed: 42,
    employer: "10th for the month before",
    habits: { weekInHand: true, paysHmrc: "quarterly" },
    people: 6,
    themes: ["openSickness", "lateLeaves", "leavesInBlocks", "casualStaff", "allowances"],
  },
  {
    seed: 63,
    employer: "month's end",
    people: 6,
    themes: [
      "betweenPaydays",
      "forgottenPaydays",
      "unpaidMonths",
      "standingOrders",
      "sickUntilLeave",
      "rises",
    ],
  },
];

/** Paid on the 10th for the month before. Two paydays are skipped after a last day on leave, and September is still owed. */
const LEAVER_AFTER_SKIPPED_PAYDAYS: Story = {
  seed: 771208,
  employer: "10th for the month before",
  habits: { weekInHand: false, paysHmrc: "monthly", isSmall: false },
  themes: ["skippedPaydays", "resignedOnLeave"],
  events: [
    {
      day: "2027-08-02",
      kind: "hired",
      who: 0,
      person: {
        group: "M1",
        pay: { type: "fixed", yearly: 43_210 },
        born: "1988-06-14",
        letter: "A",
        startedOn: "2027-08-02",
        declaration: "A",
      },
    },
    { day: "2027-09-05", kind: "leave", who: 0, type: "sncp", start: "2027-09-19", awe: 83_096 },
    { day: "2027-09-08", kind: "payday", group: "M1", payday: "2027-09-10", fate: "accepted" },
    { day: "2027-09-27", kind: "left", who: 0, lastDay: "2027-09-24" },
    { day: "2027-12-08", kind: "payday", group: "M1", payday: "2027-12-10", fate: "accepted" },
  ],
};

/** April's file had the hours up to 5 May, so the payday after it takes nothing off them for sick days of that time. */
const SICK_AFTER_HOURS_FILE: Story = {
  seed: 109,
  employer: "15th",
  habits: { weekInHand: false, paysHmrc: "monthly", isSmall: false },
  themes: ["hoursFiles", "sickness"],
  events: [
    {
      day: "2026-04-06",
      kind: "hired",
      who: 0,
      person: {
        group: "M1",
        pay: { type: "hourly", rate: 13.1, hours: 162.5 },
        born: "1988-06-14",
        letter: "A",
        startedOn: "2021-09-01",
      },
    },
    {
      day: "2026-04-13",
      kind: "hours",
      who: 0,
      payday: "2026-04-15",
      hours: 170.63,
      source: "file",
    },
    { day: "2026-04-13", kind: "payday", group: "M1", payday: "2026-04-15", fate: "accepted" },
    {
      day: "2026-05-13",
      kind: "sick",
      who: 0,
      start: "2026-05-01",
      end: "2026-05-12",
      awe: 49_125,
    },
    { day: "2026-05-13", kind: "payday", group: "M1", payday: "2026-05-15", fate: "accepted" },
    { day: "2026-06-13", kind: "payday", group: "M1", payday: "2026-06-15", fate: "accepted" },
  ],
};

/** The last weekly payment is for the days up to 19 April, so the first monthly one pays the whole leave, and the pension on it. */
const PAID_MONTHLY_ON_LEAVE: Story = {
  seed: 3017,
  employer: "month's end",
  habits: { weekInHand: false, paysHmrc: "monthly", isSmall: false },
  themes: ["paidMonthly", "resignedOnLeave"],
  events: [
    {
      day: "2027-01-25",
      kind: "hired",
      who: 2,
      person: {
        group: "W1",
        pay: { type: "fixed", yearly: 24_000 },
        born: "1988-06-14",
        letter: "A",
        startedOn: "2027-02-01",
        declaration: "A",
        pension: { employee: 8, employer: 5, relief: "net_pay" },
      },
    },
    { day: "2027-04-16", kind: "payday", group: "W1", payday: "2027-04-18", fate: "accepted" },
    { day: "2027-04-19", kind: "leave", who: 2, type: "sncp", start: "2027-05-03", awe: 46_154 },
    { day: "2027-04-21", kind: "paidMonthly", who: 2 },
    { day: "2027-05-21", kind: "left", who: 2, lastDay: "2027-05-18" },
    { day: "2027-05-26", kind: "payday", group: "M1", payday: "2027-05-28", fate: "accepted" },
  ],
};

/**
 * Unset, this stays undefined, and that alone decides between drawn stories and the fixed list.
 * "100 3" becomes [100, 3].
 */
const asked = process.env["QUORVEX_SEEDS"]?.split(" ").map(Number);
/**
 * A seed without a count plays one story: "100" gives first = 100 and count = 1.
 */
const [first = 1, count = 1] = asked ?? [];
/**
 * Built while the file loads, because test.each needs the whole list before any hook or test runs.
 * With "100 3" the seeds are 100, 101 and 102. Only the seed is passed on, so storyOf draws
 * employer, habits and themes from it and takes its default number of people. The handwritten
 * stories are played only when no seeds are asked for.
 */
const stories = asked
  ? Array.from({ length: count }, (_, index) => storyOf({ seed: first + index }))
  : [
      ...FIXED.map(storyOf),
      LEAVER_AFTER_SKIPPED_PAYDAYS,
      SICK_AFTER_HOURS_FILE,
      PAID_MONTHLY_ON_LEAVE,
      HOTEL,
      DIRECTOR,
    ];

/** To compare two versions of the program. Short stories aren't looked for then. */
const recordFile = process.env["QUORVEX_PAYSLIPS_FILE"];

/**
 * One server for all stories and for each replay of the search. It's set in beforeAll, so only
 * code that runs inside a test or a later hook may use it.
 */
let api: TestApi;
beforeAll(async () => {
  // Emptied once for the whole run, since each story appends to it. Otherwise the payslips of an
  // earlier run would stay in front and spoil the comparison.
  if (recordFile) writeFileSync(recordFile, "");
  api = await startSimulation();
});
afterAll(() => api.stop());

/** The first fault, with the shortest story that still has it. */
async function explained(story: Story, { faults: [fault] }: Outcome): Promise<string | null> {
  // Only the first fault decides the result, and null means that the story passed. Further faults
  // are seen only in what report prints for asked seeds.
  if (!fault) return null;
  // Without events, told gives just the heading and the expected and found amounts. Nothing is
  // played again, so the record file gets each story once.
  if (recordFile) return told({ ...story, events: [] }, fault);
  // Each call plays a whole story on the server. The search calls this once for the employee alone
  // and then at most 60 times while it drops events, so one fault can cost 61 more plays.
  const stillFails = async (shorter: Story) => {
    const { faults } = await play(api, shorter);
    // Every play makes new fault objects, so they're compared by content. All fields must agree,
    // the amounts and warnings too. If dropping a pay rise changes the expected amount, the
    // shorter story doesn't count, and the event stays in. A looser comparison could let the
    // search drift to a different fault from the one that is told.
    return faults.some((one) => isDeepStrictEqual(one, fault));
  };
  // The original fault can be printed beside the shortened story, because a shortening is kept
  // only if it gives an equal fault.
  return told(await shrunk(story, fault, stillFails), fault);
}

function report({ seed, employer, themes }: Story, { payments, warnings, faults }: Outcome): void {
  // The warnings come as pairs of name and number of times. With no pairs the text is empty, and
  // the next line prints "none" in its place.
  const counts = [...warnings].map(([name, times]) => `${name} ${times}`).join(", ");
  const text = `${payments} payments, ${faults.length} faults; warnings: ${counts || "none"}`;
  process.stdout.write(`seed ${seed} (${employer}; ${themes.join(", ")}): ${text}\n`);
  // The search for a short story can take minutes.
  for (const fault of faults) process.stdout.write(`  ${JSON.stringify(fault)}\n`);
}

// Vitest fills in $seed from the story's own field. The timeout is 30 minutes, because it covers
// the search as well as the first play: a failing story is played dozens of times within its one
// test.
test.each(stories)(
  "everybody is paid once and rightly: seed $seed",
  { timeout: 1_800_000 },
  async (story) => {
    const outcome = await play(api, story);
    // Printed before the search starts, so that the counts and faults are there even if the search
    // runs into the timeout.
    if (asked) report(story, outcome);
    // Written before the expectation can fail, so the record has the stories with faults too. The
    // tests run one after another, which keeps the stories in the order of the list.
    if (recordFile) appendFileSync(recordFile, outcome.record);
    const fault = await explained(story, outcome);
    // Plain output keeps one event to a line, each with a comma after it, so the lines can be
    // copied into the events of a new story.
    if (fault) process.stdout.write(`${fault}\n`);
    expect(fault).toBeNull();
  },
);
