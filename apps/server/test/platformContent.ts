/** Made-up news, a poll and announcements for the demonstration. Production gets none. */
import { Announcements } from "../src/records/office/announcements.ts";
import { DashboardNews, type NewsItem } from "../src/records/office/dashboardNews.ts";
import { DashboardPolls } from "../src/records/office/dashboardPolls.ts";
import { addPlatformHistory } from "./platformHistory.ts";

/**
 * The order matters: `addNewsAndPoll` dates the items by their position, so the first is the
 * newest. Each item has its text either as HTML in `bodyHtml` or as plain text in `body`, not
 * both.
 */
const NEWS: Partial<NewsItem>[] = [
  {
    category: "HMRC",
    title: "No payday this month? Tell HMRC by the 19th",
    bodyHtml:
      "<p>If a company paid nobody in a tax month, send an <strong>Employer Payment Summary</strong> by the 19th " +
      "after the month ends. Otherwise HMRC may estimate what is owed.</p>" +
      "<p>Your inbox reminds you from the 6th, and the reminder goes once the EPS is sent.</p>",
  },
  {
    category: "Update",
    title: "Import hours from a timesheet file",
    summary: "Upload a CSV or Excel file in the pay run, and check every line before it is used.",
    bodyHtml:
      "<p>Hours no longer have to be typed.</p><ul><li>Map the columns once for each company.</li>" +
      "<li>Problems are listed before anything is paid.</li></ul>",
    link: "/companies",
  },
  {
    category: "Accountant",
    title: "Three dates after the end of the tax year",
    bodyHtml:
      "<ol><li>19 April: the final submission.</li><li>31 May: a P60 for every employee.</li>" +
      "<li>6 July: the P11D(b) for benefits in kind.</li></ol>",
  },
  {
    category: "Finance",
    title: "PAYE due on a weekend must arrive by Friday",
    body: "An electronic payment is due on the 22nd. When that is a Saturday or a Sunday, the dashboard shows the Friday before.",
  },
  {
    category: "System",
    title: "Choose which alerts pop up",
    body: "Switch desktop alerts on or off for HMRC results, deadlines, employees, reminders and chat. The inbox always keeps them all.",
  },
];

/**
 * Votes refer to an option by its `key`, so a label can be reworded but a key has to stay the same
 * once people have voted.
 */
const POLL = {
  question: "Which part of payroll takes most of your time?",
  options: [
    { key: "hours", label: "Collecting hours" },
    { key: "starters", label: "Starters and leavers" },
    { key: "pensions", label: "Pensions" },
    { key: "queries", label: "Answering employees' questions" },
  ],
};

/**
 * `as const` keeps each `level` a literal type, where a plain array would widen it to `string`.
 */
const ANNOUNCEMENTS = [
  {
    title: "Welcome to Quorvex",
    body: "This is a demonstration bureau with made-up companies. Try anything you like.",
    level: "info",
  },
  {
    title: "Submissions stay on this machine",
    body: "A local stand-in answers in place of HMRC, so nothing that you send here is reported.",
    level: "important",
  },
] as const;

/** Idempotent: a collection that already holds something is left alone. */
export async function addNewsAndPoll(): Promise<void> {
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000);
  // A single item of any kind is enough to skip the whole list, so news that somebody added or
  // edited is never mixed with these. With an empty collection, the five items are dated 0, 3, 6,
  // 9 and 12 days ago.
  if (!(await DashboardNews.exists({}))) {
    await DashboardNews.insertMany(
      NEWS.map((item, i) => ({ ...item, publishedAt: daysAgo(3 * i) })),
    );
  }
  // Checked apart from the news, so a database that has news but no poll still gets the poll.
  if (!(await DashboardPolls.exists({}))) await DashboardPolls.create(POLL);
}

export async function addPlatformContent(): Promise<void> {
  await addNewsAndPoll();
  if (!(await Announcements.exists({}))) {
    // The target is added here because it is the same for each of them. Its `as const` stops
    // `kind` from widening to `string`.
    await Announcements.insertMany(
      ANNOUNCEMENTS.map((one) => ({ ...one, target: { kind: "all" as const } })),
    );
  }
  // Has to come last. It adds a closed poll, news and announcements to the same collections, and
  // if it ran first, the checks above would find them and skip the current content.
  await addPlatformHistory();
}
