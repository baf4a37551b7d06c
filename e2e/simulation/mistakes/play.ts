/** Plays a story of mistakes, and compares what people had with what they are owed and with what HMRC knows. */
import type { PayFrequencyPlan } from "@quorvex/contracts/payFrequencyPlan";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { penceOf } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { Payrolls } from "@quorvex/server/records/payRuns/payrolls";
import { startTestApi } from "@quorvex/server/test/api";
import { startTestHmrc } from "@quorvex/server/test/hmrc";
import { startTestRedis } from "@quorvex/server/test/redis";
import { loadTestSettings } from "@quorvex/server/test/settings";
import * as wizard from "../../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { PUTS_RIGHT } from "../advice.ts";
import { shareOf, sum } from "../account.ts";
import { nicsOn } from "../deductions.ts";
import type { Fault } from "../judgement.ts";
import { firstOfMonth } from "../employer.ts";
import { newOffice, SETTINGS } from "../life.ts";
import { employeeContribution } from "../pension.ts";
import { formOf, payrollIdOf } from "../records.ts";
import { reportedIn } from "../reports.ts";
import type { BasicPay, Group, Person } from "../story.ts";
import { Books, type Slip } from "./books.ts";
import { Clerk } from "./clerk.ts";
import { type Bureau, Desk, isRefusal } from "./desk.ts";
import type { Fields, HmrcAnswer, Job, Mishap, MishapOf, Plot } from "./plot.ts";

/** One job, as it really is. */
interface Employment {
  id: string;
  job: Job;
  right: Fields;
  /** The values that the clerk has typed wrongly. */
  wrong: Set<string>;
  isOverlooked: boolean;
  pay: BasicPay;
  frequency: PayFrequency;
  /** The first and the last day of the salary. */
  from: Day;
  lastDay: Day | null;
}

type ChangeOfRecord = Exclude<Extract<Mishap, { who: number }>, { kind: "hired" }>;

interface Item {
  who: number;
  payday: Day;
  pence: number;
  /** True if the salary isn't due with it. */
  isAlone: boolean;
}

export interface MishapWorld extends Omit<Bureau, "token" | "company"> {
  settings: Readonly<Record<string, string>>;
  stop: () => Promise<void>;
}

export async function startMishapWorld(): Promise<MishapWorld> {
  const [hmrc, redis] = await Promise.all([startTestHmrc(), startTestRedis()]);
  const settings = { ...SETTINGS, ...hmrc.settings, REDIS_URL: redis.url };
  const api = await startTestApi(settings);
  const stop = async () => {
    await api.stop();
    await Promise.all([hmrc.stop(), redis.stop()]);
  };
  return { api, hmrc, settings, stop };
}

export interface MishapOutcome {
  payments: number;
  faults: readonly Fault[];
  /** What happened, and what the clerk read and did. */
  log: readonly string[];
}

/** What the form has where a person's values say nothing. */
const EMPTY: Fields = {
  studentLoan: "no",
  studentLoanPlan: "",
  pensionPayee: false,
  offPayrollWorker: false,
};

/** The number of somebody's second record, less the first one's. */
const LATER_RECORDS = 500;

const NOTHING = { pay: 0, tax: 0, ni: 0 };
const FIGURES = ["pay", "tax", "ni"] as const;
/** Nobody misses less. */
const TOLERANCE = 1_000;

/** What should have come off these payments. All payments of a period count together. */
function deductionsOn(person: Person, paid: readonly Slip[]): { ni: number; pension: number } {
  const { letter, pension, group } = person;
  const periods = new Map<Day, number>();
  for (const { payday, gross } of paid) {
    const { start } = periodRange(payday, group);
    periods.set(start, (periods.get(start) ?? 0) + gross);
  }
  const each = [...periods.values()].map((gross) => {
    const slip = { gross, leavePay: 0, holidayPay: 0, extras: {}, pension: 0 };
    const ofPeriod = { group, periods: 1 };
    return {
      ni: nicsOn(gross, letter, group).employee,
      pension: pension ? employeeContribution(pension, [slip], ofPeriod) : 0,
    };
  });
  return {
    ni: sum(each.map(({ ni }) => ni)),
    pension: sum(each.map((one) => one.pension)),
  };
}

export async function playMishaps(
  { settings, ...world }: MishapWorld,
  { events }: Plot,
): Promise<MishapOutcome> {
  const { company, token } = await newOffice();
  const jobs = new Map<number, Employment>();
  const books = new Books();
  const heard = new Map<number, Set<string>>();
  const faults: Fault[] = [];
  let toType: Item[] = [];
  /** Also what is in runs that HMRC doesn't have. */
  const typedItems: Item[] = [];
  /** Those of the payday whose run is being made. */
  let salaries: { who: number; payday: Day; pence: number }[] = [];
  let today = "";

  const people = {
    idOf: (who: number) => jobs.get(who)?.id ?? "",
    whoIs: (id: string) => [...jobs].find(([, one]) => one.id === id)?.[0] ?? -1,
  };
  const report = (fault: Omit<Fault, "payday" | "warnings">) =>
    void faults.push({ ...fault, payday: today, warnings: [] });
  const desk = new Desk({ ...world, token, company }, people);

  const put = (who: number, body: object, action = "") =>
    desk.ask("PUT", `/employees/${people.idOf(who)}${action}`, { body, who: [who] });

  /** Enters the right values where others were typed. */
  async function correct(some: readonly number[]): Promise<void> {
    for (const who of some) {
      const { wrong = new Set<string>(), right = {} } = jobs.get(who) ?? {};
      if (wrong.size === 0) continue;
      const names = [...wrong];
      const fields = Object.fromEntries(names.map((name) => [name, right[name]]));
      const done = await clerk.overcome(`correct ${names.join(", ")}`, () => put(who, fields));
      if (done) wrong.clear();
    }
  }

  const withOldCode: number[] = [];

  async function slips() {
    const paid = await Payrolls.find({ company: company._id }).sort({ createdAt: 1 }).lean();
    return paid
      .filter(({ payment }) => !payment.leaverOnly)
      .map(({ employee, payment, grossSalary, deductions }) => {
        const { paymentDate, supplementary = false, pmtAfterLeaving = false } = payment;
        const payday = toYmd(paymentDate) ?? "";
        return {
          who: people.whoIs(idText(employee)),
          payday,
          isExtra: supplementary,
          isAfterLeaving: pmtAfterLeaving,
          gross: penceOf(grossSalary),
          tax: penceOf(deductions?.incomeTax),
          ni: penceOf(deductions?.nino),
          pension: penceOf(deductions?.pension),
          taxCode: payment.taxCode,
        };
      });
  }

  function typeItems(state: wizard.RunState): wizard.RunState {
    const isHere = ({ who, payday }: Item) =>
      payday <= state.paymentDate && state.rows.some(({ id }) => id === people.idOf(who));
    const here = toType.filter(isHere);
    toType = toType.filter((one) => !here.includes(one));
    typedItems.push(...here.filter((one) => !typedItems.includes(one)));
    // An extra payment has no salary by itself, and neither has one after leaving.
    const withSalaries = salaries.reduce((next, { who, payday, pence }) => {
      const row = next.rows.find(({ id }) => id === people.idOf(who));
      // The run can have another date by mistake.
      const workingHours = hoursOn.get(`${who} ${payday}`);
      if (row && workingHours !== undefined) return wizard.typed(next, row.id, { workingHours });
      const isEmpty = row?.supplementary || row?.pal;
      return isEmpty ? wizard.typed(next, row.id, { salary: pence / 100 }) : next;
    }, state);
    const isLastOfYear = /-03-[12]/u.test(state.paymentDate);
    const start = isLastOfYear ? wizard.finalChosen(withSalaries, "year") : withSalaries;
    return here.reduce(
      (next, { who, pence, isAlone }) =>
        wizard.typed(next, people.idOf(who), (row) => ({
          bonus: (row.bonus ?? 0) + pence / 100,
          ...(isAlone && { salary: 0 }),
        })),
      start,
    );
  }

  const answerTo = (some: readonly number[]): HmrcAnswer =>
    some.some((who) => jobs.get(who)?.wrong.has("nicNumber")) ? "rejected" : "accepted";

  const clerk: Clerk = new Clerk(desk, people, {
    today: () => today,
    isSame: (one, other) => jobs.get(one)?.job.human === jobs.get(other)?.job.human,
    correct,
    leaveEmpty: async ([who = -1]) => {
      const director = jobs.get(who)?.right["director"] ?? {};
      await put(who, { director: { ...director, appointedOn: null } });
    },
    chooseAnnual: async (some) => {
      for (const [who, { right, lastDay }] of jobs) {
        const isSame = some.some((one) => jobs.get(one)?.job.human === jobs.get(who)?.job.human);
        const director = { ...(right["director"] as object), code: "AN" };
        if (isSame && !lastDay) await put(who, { director });
      }
    },
    workOutAlone: async (some) => {
      const body = { notPracticable: true, reason: "Paid by two offices" };
      for (const who of some) await put(who, body, "/ni-aggregation");
    },
    hireAgain: async (some) => {
      for (const who of some) {
        const { job, lastDay } = jobs.get(who) ?? {};
        if (!job || !lastDay) continue;
        const person = { ...job.person, startedOn: firstOfMonth(lastDay, 1), declaration: "B" };
        const event = { who: who + LATER_RECORDS, job: { ...job, person } } as const;
        await hire({ ...event, day: today, kind: "hired" } as MishapOf<"hired">);
      }
    },
    payIrregularly: async (some) => {
      const late = salaries.filter(({ who }) => some.includes(who));
      salaries = salaries.filter((one) => !late.includes(one));
      toType.push(...late.map((one) => ({ ...one, isAlone: true })));
      for (const { who, payday } of toType.filter((one) => one.isAlone && some.includes(one.who))) {
        await changeFrequency(who, "IR");
        await clerk.pay(payday, [who]);
        await changeFrequency(who, "M1");
      }
    },
    putCodesBack: async (payday) => {
      for (const { who, payday: day, taxCode } of await slips()) {
        if (day !== payday || taxCode === jobs.get(who)?.right["taxCode"]) continue;
        withOldCode.push(who);
        await put(who, { taxCode });
      }
    },
    enterNewCodes: async () => {
      for (const who of withOldCode.splice(0))
        await put(who, { taxCode: jobs.get(who)?.right["taxCode"] });
    },
    type: typeItems,
    payLater: async (payday, some) => {
      for (const slip of await slips()) {
        if (slip.payday !== payday || !some.includes(slip.who)) continue;
        toType.push({ who: slip.who, payday, pence: slip.gross, isAlone: false });
      }
    },
    payNext: (some) => {
      const late = salaries.filter(({ who }) => some.includes(who));
      // The next payment has a salary, too.
      toType = toType.map((one) => (some.includes(one.who) ? { ...one, isAlone: false } : one));
      toType.push(...late.map((one) => ({ ...one, isAlone: false })));
      salaries = salaries.filter((one) => !late.includes(one));
    },
    compare: async (who) => {
      if (!jobs.get(who)?.isOverlooked) await correct([who]);
    },
    answerTo,
    takeOff: (payday, some) => books.takeOff(payday, some),
    hear: (who, text) => void heard.set(who, (heard.get(who) ?? new Set()).add(text)),
    report,
  });

  const isPutRight = (who: number, figure: "pay" | "tax" | "ni" | "pension") =>
    [...(heard.get(who) ?? [])].some((text) =>
      Object.entries(PUTS_RIGHT).some(
        ([words, figures]) => text.includes(words) && figures.includes(figure),
      ),
    );

  const paydays: Readonly<Record<Group, Day[]>> = { M1: [], W1: [] };

  /** Whoever was owed pay on the last payday but one has it by now, and nobody has more. */
  async function judgePay(isEnd = false): Promise<void> {
    books.payOut(await slips(), today);
    for (const [who, { frequency }] of jobs) {
      const before = isEnd ? today : (paydays[frequency === "W1" ? "W1" : "M1"].at(-2) ?? "");
      for (const { what, expected, found } of books.judge(who, { before, today }))
        report({ who, what, expected, found });
    }
  }

  /** A salary is for the payday's calendar month or week. */
  function isPaidOn({ frequency, from, lastDay }: Employment, payday: Day): boolean {
    if (frequency === "W1") return from <= payday && (lastDay ?? payday) >= addDays(payday, -6);
    const month = payday.slice(0, 7);
    return from.slice(0, 7) <= month && (lastDay ?? month) >= month;
  }

  const hoursOn = new Map<string, number>();

  /** What is due on a payday, without what is typed beside it. */
  function salaryOn(who: number, own: Employment, payday: Day): number {
    const { pay, frequency } = own;
    const hours = hoursOn.get(`${who} ${payday}`);
    const isTyped = pay.type === "hourly" && hours !== undefined;
    return shareOf(isTyped ? { ...pay, hours } : pay, frequency === "W1" ? "W1" : "M1", 1, 1);
  }

  async function makeRun(event: MishapOf<"made">): Promise<void> {
    const { payday, typed = payday, without, group = "M1" } = event;
    await judgePay();
    paydays[group].push(payday);
    salaries = [...jobs].flatMap(([who, own]) =>
      own.frequency === group && isPaidOn(own, payday)
        ? { who, payday, pence: salaryOn(who, own, payday) }
        : [],
    );
    for (const one of salaries) books.owe(one);
    const isDue = (one: Item) => one.payday <= payday && jobs.get(one.who)?.frequency === group;
    const others = toType.filter(isDue);
    const some = new Set([...salaries, ...others].map(({ who }) => who));
    const isNoticed = typed !== payday && (await desk.doubts(typed, today));
    const ticked = [...some].filter((who) => who !== without);
    await clerk.pay(isNoticed ? payday : typed, ticked);
  }

  const openRunOf = async (payday: Day) =>
    (await desk.openRuns()).find((run) => run.payday === payday && run.status !== "submitting");

  async function typeAnew({ payday }: MishapOf<"typedAnew">): Promise<void> {
    const run = await openRunOf(payday);
    if (!run) return;
    if (run.status !== "rejected") await desk.discard(run);
    const isInRun = (one: Item) => one.payday === payday && run.people.includes(one.who);
    toType.push(...typedItems.filter(isInRun));
    await clerk.pay(payday, run.people);
  }

  /** "Send" for every run that is ready, unless the page has a question about it. */
  async function send(fate?: HmrcAnswer): Promise<void> {
    for (const run of await desk.openRuns()) {
      if (run.status !== "ready") continue;
      const why = await desk.whyNotSent(run);
      // Beside “Send”, the page asks whether the pay is still right.
      const isAsked = why !== null && (!fate || (why !== "done" && why.code === "OLD_PAY"));
      if (isAsked) await clerk.settle(run);
      else await desk.send(run, fate ?? answerTo(run.people));
    }
  }

  /** The clerk looks at the Payroll page until nothing stands there. */
  async function tidy(): Promise<void> {
    for (const run of await desk.openRuns()) await clerk.settle(run);
    if ((await desk.kept()).length === 0) return;
    await clerk.goOn();
    for (const run of await desk.openRuns()) await clerk.settle(run);
  }

  /** HMRC's figures are those of the last payday's FPS. */
  async function knownToHmrc(year: number): Promise<Map<string, typeof NOTHING>> {
    const filter = { company: company._id, submissionStatus: "accepted" as const };
    const runs = await PayrollBatches.find(filter).sort({ payDate: 1, createdAt: 1 }).lean();
    const known = new Map<string, typeof NOTHING>();
    for (const { _id, payDate } of runs) {
      if (taxYearOf(payDate ?? today).startYear !== year) continue;
      for (const [id, one] of await reportedIn(String(_id))) if (one) known.set(id, one.toDate);
    }
    return known;
  }

  async function endYear({ year }: MishapOf<"yearEnd">): Promise<void> {
    await judgePay(true);
    const known = await knownToHmrc(year);
    for (const [who, { job }] of jobs) {
      const { person, frequency } = job;
      const { opening } = person;
      const elsewhere =
        opening && taxYearOf(opening.lastPayday).startYear === year ? opening : NOTHING;
      const paid = books.paidIn(who, year);
      const sumOf = (figure: "gross" | "tax" | "ni" | "pension") =>
        sum(paid.map((slip) => slip[figure]));
      const had = { pay: sumOf("gross"), tax: sumOf("tax"), ni: sumOf("ni") };
      const hmrc = known.get(payrollIdOf(who)) ?? NOTHING;
      for (const figure of FIGURES) {
        const expected = had[figure] + Math.round(elsewhere[figure] * 100);
        if (Math.abs(expected - hmrc[figure]) > 1 && !isPutRight(who, figure))
          report({ who, what: `${figure} at HMRC`, expected, found: hmrc[figure] });
      }
      const { right = {} } = jobs.get(who) ?? {};
      const isPaidAfterLeaving = paid.some((slip) => slip.isAfterLeaving);
      const isDirector = person.isDirector ?? Boolean(right["director"]);
      const isOrdinary = !frequency && !isDirector && !isPaidAfterLeaving;
      if (!isOrdinary) continue;
      const due = deductionsOn(person, paid);
      for (const figure of ["ni", "pension"] as const) {
        const found = sumOf(figure);
        if (Math.abs(due[figure] - found) > TOLERANCE && !isPutRight(who, figure))
          report({ who, what: `${figure} of the year`, expected: due[figure], found });
      }
    }
  }

  async function hire({ who, job, typed = {} }: MishapOf<"hired">): Promise<void> {
    const { person, frequency = person.group, human, also = {} } = job;
    const right: Fields = {
      ...EMPTY,
      ...formOf(human, person),
      payrollId: payrollIdOf(who),
      payrollType: frequency,
      ...also,
      ...(typeof also["email"] === "string" && { email: `${company.id}.${also["email"]}` }),
    };
    const body = { companyId: company.id, ...right, ...typed };
    const created = await clerk.overcome(`hire ${who}`, () =>
      desk.ask<{ _id: string }>("POST", "/employees", { body, who: [who] }),
    );
    if (!created) return;
    jobs.set(who, {
      id: created._id,
      job,
      right,
      wrong: new Set(Object.keys(typed)),
      isOverlooked: false,
      pay: person.pay,
      frequency,
      from: person.startedOn,
      lastDay: null,
    });
  }

  async function changeFrequency(who: number, to: PayFrequency): Promise<void> {
    const path = `/employees/${people.idOf(who)}/pay-frequency`;
    const found = await desk.ask<{ plan: PayFrequencyPlan }>("GET", `${path}/plan?to=${to}`);
    if (isRefusal(found)) return;
    const { rev, warnings } = found.plan;
    const acknowledged = warnings.flatMap(({ code, mustAck }) => (mustAck ? code : []));
    const body = { to, expectedRev: rev, acknowledged };
    await clerk.overcome(`pay ${who} as ${to}`, () => put(who, body, "/pay-frequency"));
  }

  async function payMonthly(own: Employment, event: MishapOf<"permanent">): Promise<void> {
    const { who, from, yearly } = event;
    await put(who, { salaryType: "fixed", fixedSalary: yearly });
    await changeFrequency(who, "M1");
    Object.assign(own, { frequency: "M1", pay: { type: "fixed", yearly }, from });
  }

  async function changeRecord(own: Employment, event: ChangeOfRecord): Promise<void> {
    const { who } = event;
    switch (event.kind) {
      case "mistyped":
        await put(who, event.typed);
        for (const name of Object.keys(event.typed)) own.wrong.add(name);
        own.isOverlooked = event.isOverlooked === true;
        return;
      case "corrected":
        return correct([who]);
      case "changed":
        own.right = { ...own.right, ...event.fields };
        await clerk.overcome(`change ${who}`, () => put(who, event.fields));
        return;
      case "left": {
        // A wrong last day that is at HMRC stays.
        if (own.lastDay) return;
        const body = { dateOfLeaving: event.typed ?? event.lastDay, reasonForLeaving: "RES" };
        await clerk.overcome(`mark ${who} as a leaver`, () => put(who, body, "/mark-leaver"));
        own.lastDay = event.lastDay;
        return;
      }
      case "stayed": {
        if (!own.lastDay) return;
        const act = () => put(who, {}, "/cancel-leaver");
        const isCancelled = await clerk.overcome(`cancel the leaving of ${who}`, act);
        if (isCancelled) own.lastDay = null;
        return;
      }
      case "covered": {
        const cover = { category: "medical_insurance", paymentFrequency: "monthly" };
        const body = { ...cover, amount: event.pounds, effectiveDate: event.day };
        await clerk.overcome(`add the cover of ${who}`, () =>
          desk.ask("POST", `/api/benefits/${own.id}`, { body, who: [who] }),
        );
        return;
      }
      case "permanent":
        return payMonthly(own, event);
      case "hours":
        hoursOn.set(`${who} ${event.payday}`, event.hours);
        return;
      case "added":
        return clerk.pay(event.payday, [who]);
      case "bonus":
      case "worked": {
        const { payday, pounds } = event;
        const isAlone = event.kind === "worked";
        toType.push({ who, payday, pence: pounds * 100, isAlone });
        books.owe({ who, payday, pence: pounds * 100 });
        salaries = [];
        if (isAlone) await clerk.pay(payday, [who]);
        return;
      }
    }
  }

  async function live(event: Mishap): Promise<void> {
    if ("who" in event && event.kind !== "hired") {
      // A shortened story can lack somebody.
      const own = jobs.get(event.who);
      return own && changeRecord(own, event);
    }
    switch (event.kind) {
      case "hired":
        return hire(event);
      case "made":
        return makeRun(event);
      case "typedAnew":
        return typeAnew(event);
      case "closed": {
        const run = await openRunOf(event.payday);
        if (run) await clerk.close(run);
        return;
      }
      case "sent":
        return send(event.fate);
      case "tidied":
        return tidy();
      case "yearEnd":
        return endYear(event);
    }
  }

  for (const event of events) {
    const { day, ...rest } = event;
    // The office pays on the payday itself.
    if (today && day !== today) books.payOut(await slips(), day);
    today = day;
    loadTestSettings({ ...settings, QUORVEX_TODAY: day });
    clerk.log.push(`${day} ${JSON.stringify(rest)}`);
    await live(event);
  }
  return { payments: (await slips()).length, faults, log: clerk.log };
}
