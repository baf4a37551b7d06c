/**
 * The twenty most used calls and screens, for a bureau of 250 companies beside one of 5 on the same platform.
 * They must not get slower as the bureau grows, unless their answer grows too. Also how much memory the API
 * needs for it.
 */
import type { Session } from "@quorvex/server/test/wholeSystem/system";
import { atMost, inMs, median, type Report, underMb } from "@quorvex/server/bench/report";
import { Companies } from "@quorvex/server/records/workforce/companies";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import {
  fillInboxes,
  growBureau,
  type GrownBureau,
  PAY_DAYS,
} from "@quorvex/server/test/grownBureau";
import { callerAt } from "@quorvex/server/test/httpCaller";
import { addPayHistory, hire, paidExamples } from "@quorvex/server/test/payHistory";
import { PASSWORD } from "@quorvex/server/test/people";
import { loadTestSettings } from "@quorvex/server/test/settings";
import type { ClientWindow } from "../test/window.ts";
import { type RunningClient, withClient } from "./withClient.ts";

/**
 * How many times as long the large bureau may take as the small one.
 */
const LIMIT = 3;
const CALL_ROUNDS = 15;
const SCREEN_ROUNDS = 7;
/** An answer this much longer takes longer for a good reason, so its time has no limit. */
const LARGER_ANSWER = 1.5;
const CLERKS = 3;
const LARGE_STAFF = 2_000;
/** Where the process manager restarts the API, from ecosystem.config.cjs. */
const API_LIMIT_MB = 400;

/**
 * One bureau with its owner signed in, and the company and pay run that the paths below point to.
 */
interface Office {
  bureau: GrownBureau;
  session: Session;
  companyId: string;
  runId: string;
}

/**
 * The two bureaus have different ids, so a path is worked out for the office that is being
 * measured.
 */
type PathOf = (office: Office) => string;

/**
 * These calls have a time limit, unless the large bureau's answer turns out to be clearly longer.
 * The names are used as labels in the report.
 */
const CALLS: Readonly<Record<string, PathOf>> = {
  "the companies": () => "/companies?limit=1000",
  "the inbox": () => "/notifications",
  "the task board": () => "/tasks?limit=500",
  "the calendar's month": () => "/events?from=2026-09-28T00:00:00Z&to=2026-11-01T23:59:59Z",
  "the chat's conversations": () => "/chat/conversations",
  "the team": () => "/team/list",
  "a company's employees": ({ companyId }) => `/employees/company/${companyId}`,
  "an employee's profile": ({ bureau }) => `/employees/${bureau.employeeId}`,
  "the pay-run wizard's rows": ({ companyId }) => `/employees/company/${companyId}/payroll-create`,
  "a tax year's pay runs": ({ companyId }) => `/payroll/company/${companyId}/runs?taxYear=2026`,
  "one pay run": ({ companyId, runId }) => `/payroll/company/${companyId}/batch/${runId}`,
  "the payments to HMRC": ({ companyId }) => `/companies/${companyId}/hmrc-payments`,
};

/** These count over all the bureau's companies, so their time may grow with them. */
const COUNTS: Readonly<Record<string, PathOf>> = {
  "the activity log": () => "/logs",
  "the dashboard's figures": () => "/dashboard/summary",
};

/** With what shows that the screen is ready. */
const SCREENS: Readonly<Record<string, { pathOf: PathOf; ready: string }>> = {
  Dashboard: { pathOf: () => "/", ready: "main section[aria-label]" },
  Companies: { pathOf: () => "/companies", ready: "article a[href*='company-details']" },
  Tasks: { pathOf: () => "/tasks", ready: "main li[draggable]" },
  Calendar: { pathOf: () => "/calendar", ready: "[data-day] button[draggable]" },
  Payroll: { pathOf: ({ companyId }) => `/payroll/${companyId}`, ready: "tbody tr" },
  "a new pay run": {
    pathOf: ({ companyId }) => `/payroll/${companyId}/new`,
    ready: "main input[type=checkbox], main [role=checkbox]",
  },
};

/**
 * Needs a bureau whose first company has a pay run: `orFail` rejects otherwise. The run with the
 * latest pay date is taken.
 */
async function openOffice({ system }: RunningClient, bureau: GrownBureau): Promise<Office> {
  const [company] = bureau.companies;
  const run = await PayrollBatches.findOne({ company: company?._id })
    .sort({ payDate: -1 })
    .orFail();
  const session = await system.signIn({ email: String(bureau.owner.email), password: PASSWORD });
  type Modules = { data: { _id: string }[] };
  const { data } = await session.api.call<Modules>("GET", "/modules");
  // Switches on the modules that the API lists, before a window opens for this session.
  const preferences = data.map(({ _id }) => ({ moduleId: _id, isActive: true }));
  await session.api.call("PUT", "/users/me/modules", { preferences });
  return { bureau, session, companyId: company?.id ?? "", runId: run.id };
}

interface Measured {
  ms: number;
  length: number;
}

/**
 * The clock stops after the whole body has been read, not at the headers, so a long answer counts
 * in full.
 */
async function timedCall(url: string, token: string): Promise<Measured> {
  const startedAt = performance.now();
  const response = await fetch(url, { headers: { authorization: `Bearer ${token}` } });
  // Counted in characters of the text, not in bytes. It serves to compare two answers with each
  // other.
  const { length } = await response.text();
  // A refusal is often quicker than a real answer, so it ends the bench instead of entering the
  // median.
  if (!response.ok) throw new Error(`${url}: ${response.status}`);
  return { ms: performance.now() - startedAt, length };
}

/** The small and the large one in turn, so that other load on the machine affects both alike. */
async function inTurn<Result>(
  rounds: number,
  offices: readonly [Office, Office],
  measure: (office: Office) => Promise<Result>,
): Promise<[Result[], Result[]]> {
  // Place 0 is the small office and place 1 the large one. The callers below rely on that order
  // for their ratios.
  const results: [Result[], Result[]] = [[], []];
  for (let round = 0; round < rounds; round += 1) {
    // One call is awaited before the next begins, so the two offices don't compete: 15 rounds make
    // 30 calls in a row.
    results[0].push(await measure(offices[0]));
    results[1].push(await measure(offices[1]));
  }
  return results;
}

function reportRatio(
  report: Report,
  what: string,
  [small, large]: readonly [number, number],
  hasLimit: boolean,
): void {
  // 20 ms and 50 ms give 2.50, within the limit of 3; 20 ms and 70 ms give 3.50, over it.
  const ratio = large / small;
  const figure = `${inMs(small)}, ${inMs(large)}: ${ratio.toFixed(2)} times`;
  // Without a limit the figure is still reported, but there is nothing for it to fail.
  report(what, figure, hasLimit ? atMost(ratio, LIMIT) : undefined);
}

async function benchCalls(
  { system }: RunningClient,
  offices: readonly [Office, Office],
  report: Report,
): Promise<void> {
  // Both tables run in one loop. Their names must differ, or the entry of the second would replace
  // that of the first.
  for (const [name, pathOf] of Object.entries({ ...CALLS, ...COUNTS })) {
    const results = await inTurn(CALL_ROUNDS, offices, (office) =>
      timedCall(system.apiUrl + pathOf(office), office.session.token),
    );
    // Lengths are compared by their medians too, so one odd answer doesn't decide whether the
    // limit holds.
    const [small, large] = results.map((own) => median(own.map(({ length }) => length)));
    // 4,000 characters against 200,000 is a growth of 50, so the time has no limit and the label
    // says "50 times as long". 4,000 against 5,000 is 1.25, and the limit stays.
    const growth = (large ?? 0) / (small ?? 1);
    const isLarger = growth > LARGER_ANSWER;
    // The cast is needed because `map` turns the pair into a plain array. It still holds two
    // numbers, the small office's first.
    const times = results.map((own) => median(own.map(({ ms }) => ms))) as [number, number];
    const what = isLarger ? `${name} (the answer is ${growth.toFixed(0)} times as long)` : name;
    // Either reason is enough to lift the limit: a longer answer, or a name among the counts.
    reportRatio(report, what, times, !isLarger && !(name in COUNTS));
  }
}

/** The time from the click until the screen shows its content. */
async function openingMs(app: ClientWindow, path: string, ready: string): Promise<number> {
  // Starts from another screen, so that setting the hash below is a real change of page, also in
  // the rounds after the first.
  await app.goto("/modules");
  return app.page.evaluate(
    async ([to, selector]) => {
      const start = performance.now();
      location.hash = to;
      // The browser puts "#" before the path, hence `endsWith`. If the app sends the window
      // elsewhere, the loop goes on instead of timing the wrong screen.
      while (!location.hash.endsWith(to) || !document.querySelector(selector)) {
        await new Promise(requestAnimationFrame);
      }
      return performance.now() - start;
    },
    [path, ready] as const,
  );
}

async function benchScreens(
  { open, system }: RunningClient,
  offices: readonly [Office, Office],
  report: Report,
): Promise<void> {
  const windows = new Map<Office, ClientWindow>();
  // One window an office, kept for all the screens, so the times don't include starting the
  // client.
  for (const office of offices) windows.set(office, await open(system.today(), office.session));
  for (const [name, { pathOf, ready }] of Object.entries(SCREENS)) {
    const times = await inTurn(SCREEN_ROUNDS, offices, (office) =>
      openingMs(windows.get(office) as ClientWindow, pathOf(office), ready),
    );
    // Screens have no exception for longer answers: the limit holds for all of them.
    reportRatio(report, `screen: ${name}`, [median(times[0]), median(times[1])], true);
  }
}

/** The largest answer of the API, for several clerks at once. */
async function benchWizards({ system }: RunningClient, office: Office): Promise<number> {
  // The same call as "the pay-run wizard's rows", now for a company with a far larger staff.
  const path = `/employees/company/${office.companyId}/payroll-create`;
  // The requests start together and share one token. They stand for clerks working at the same
  // moment.
  const answers = await Promise.all(
    Array.from({ length: CLERKS }, () => timedCall(system.apiUrl + path, office.session.token)),
  );
  // The slowest counts, as that is how long the last clerk waits.
  return Math.max(...answers.map(({ ms }) => ms));
}

export default function bench(report: Report): Promise<void> {
  return withClient(async (running) => {
    const { system } = running;
    // This process writes records through the models itself, so it needs the settings of the
    // running system before the bureaus are grown.
    loadTestSettings({ ...system.settings(), REDIS_URL: "" });
    const examples = await paidExamples({ call: callerAt(system.apiUrl) });
    // Both bureaus grow from the same examples with the same number for `employees`, so the number
    // of companies is what sets them apart, 5 against 250.
    const small = await growBureau({ companies: 5, employees: 12 }, examples);
    const large = await growBureau({ companies: 250, employees: 12 }, examples);
    await fillInboxes();
    // Restarted once the data is in, so that the calls that made the examples don't weigh on the
    // measurements. The sign-ins come after it.
    await system.restart();
    // Small first: the order that `inTurn` and the ratios expect.
    const offices = [await openOffice(running, small), await openOffice(running, large)] as const;
    await benchCalls(running, offices, report);
    await benchScreens(running, offices, report);

    // Has to follow the comparisons. The new staff join the company that the large office's paths
    // use, and would lengthen its answers.
    const company = await Companies.findById(offices[1].companyId).orFail();
    const newStaff = await hire(company, LARGE_STAFF);
    await addPayHistory(company, newStaff, PAY_DAYS, examples);
    const slowestMs = await benchWizards(running, offices[1]);
    report(`the wizard's rows of 2,000 employees, for ${CLERKS} clerks at once`, inMs(slowestMs));
    // Read at the very end, so that the peak covers the wizard's large answers. Bytes divided by
    // 1024 squared give the megabytes.
    const peakMb = Math.round((system.apiPeakMemory() ?? 0) / 1024 ** 2);
    report("the API's peak memory", `${peakMb} MB`, underMb(peakMb, API_LIMIT_MB));
  });
}
