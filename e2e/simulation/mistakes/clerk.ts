/** This clerk knows no more than what the program says: after a refusal, they do what its text says, step by step. */
import type { Day } from "@quorvex/contracts/payPeriod";
import * as wizard from "../../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { texts } from "../../../apps/desktop/src/features/payRunWizard/texts.ts";
import { warningsOf } from "../../../apps/desktop/src/features/payRunWizard/warnings/warnings.ts";
import { saidOf } from "../said.ts";
import { ADVICE, type Advice, type RefusalCode, type Step, type Way } from "../advice.ts";
import { type Desk, isRefusal, type OpenRun, type People, type Refusal } from "./desk.ts";
import type { HmrcAnswer } from "./plot.ts";

const t = texts.en;

export interface Fault {
  who: number;
  what: string;
  expected: string;
  found: string;
}

/** What the clerk knows from the employer, and not from the program. */
export interface Papers {
  today: () => Day;
  /** True for two jobs of one person. */
  isSame: (one: number, other: number) => boolean;
  correct: (who: readonly number[]) => Promise<void>;
  leaveEmpty: (who: readonly number[]) => Promise<void>;
  /** For a director, in every job that goes on. */
  chooseAnnual: (who: readonly number[]) => Promise<void>;
  /** The account owner does so. */
  workOutAlone: (who: readonly number[]) => Promise<void>;
  /** Changes the frequency back, pays, and changes it again. */
  payIrregularly: (who: readonly number[]) => Promise<void>;
  hireAgain: (who: readonly number[]) => Promise<void>;
  /** Those that the payday's run was worked out with, and the new ones again. */
  putCodesBack: (payday: Day) => Promise<void>;
  enterNewCodes: () => Promise<void>;
  /** Types what nobody has typed yet for this payday. */
  type: (state: wizard.RunState) => wizard.RunState;
  /** What this run would have paid belongs to the next one. */
  payLater: (payday: Day, who: readonly number[]) => Promise<void>;
  /** Nothing of it is paid now. */
  payNext: (who: readonly number[]) => void;
  /** The money of this payday is taken off again. */
  takeOff: (payday: Day, who: readonly number[]) => void;
  hear: (who: number, text: string) => void;
  /** The review says that a value of the record has changed since the last payment. */
  compare: (who: number) => Promise<void>;
  /** What HMRC answers to a run with these people. */
  answerTo: (who: readonly number[]) => HmrcAnswer;
  report: (fault: Fault) => void;
}

/** What was refused isn't done after these steps, and needn't be. */
const IN_ANOTHER_WAY: readonly Step[] = [
  "pay it in the next period",
  "pay it at the old frequency",
  "enter a new starter",
  "leave it",
];

type Act<Done> = () => Promise<Done | Refusal>;

/** They can begin a sentence. */
const hasWords = ({ text }: Refusal, words: string) =>
  text.toLowerCase().includes(words.toLowerCase());

const namesOf = (error: Refusal) => `${error.code}: ${error.text}`;

export class Clerk {
  readonly log: string[] = [];
  readonly #desk: Desk;
  readonly #people: People;
  readonly #papers: Papers;
  /** What is being dealt with. An advice that leads back to it never ends. */
  readonly #open: string[] = [];
  /** False once the program has refused the choice of a final submission. */
  #isFinal = true;

  constructor(desk: Desk, people: People, papers: Papers) {
    this.#desk = desk;
    this.#people = people;
    this.#papers = papers;
  }

  /** Tries until it is done, and follows the text of each refusal. Null if none helps. */
  async overcome<Done extends object>(what: string, act: Act<Done>): Promise<Done | null> {
    const tried = new Map<string, number>();
    let done = await act();
    while (isRefusal(done)) {
      const refusal: Refusal = done;
      const key = `${refusal.code} ${what}`;
      this.log.push(`  ${what}: ${namesOf(refusal)}`);
      for (const who of refusal.who) this.#papers.hear(who, refusal.text);
      const ways = await this.#waysOf(refusal);
      const way = ways[tried.get(refusal.code) ?? 0];
      const isCircle = this.#open.includes(key);
      if (!way || isCircle) {
        const isNew = ways.length === 0;
        const problem = isNew ? "text without a way out" : "advice that doesn't help";
        this.#blame(refusal, isCircle ? "advice that leads back" : problem, what);
        return null;
      }
      tried.set(refusal.code, (tried.get(refusal.code) ?? 0) + 1);
      this.#open.push(key);
      const next = await this.#follow(way, refusal, act);
      this.#open.pop();
      if (next === null) return null;
      done = next;
    }
    return done;
  }

  #blame({ who, ...refusal }: Refusal, what: string, expected: string): void {
    const found = namesOf({ ...refusal, who });
    this.#papers.report({ who: who[0] ?? -1, what, expected, found });
  }

  /** Those that fit. */
  async #waysOf(refusal: Refusal): Promise<readonly Way[]> {
    const ways = ADVICE[refusal.code as RefusalCode] ?? [];
    const fitting: Way[] = [];
    for (const way of ways) {
      if (await this.#isFitting(way, refusal)) fitting.push(way);
    }
    return fitting;
  }

  async #isFitting({ if: condition, steps }: Way, refusal: Refusal): Promise<boolean> {
    switch (condition) {
      case undefined:
        return true;
      case "paid": {
        // The text names this way only if a tax code has changed.
        const { payday = "9" } = (await this.#about(refusal)) ?? {};
        return payday <= this.#papers.today() && hasWords(refusal, steps[0]?.[0] ?? "");
      }
      case "none accepted":
        return !(await this.#desk.isAtHmrc(refusal.who));
      case "earlier":
      case "later":
        return (await this.#runsOf(refusal, condition)).length > 0;
    }
  }

  /** Null if a step can't be done. */
  async #follow<Done extends object>(
    { steps }: Way,
    refusal: Refusal,
    act: Act<Done>,
  ): Promise<Done | Refusal | null> {
    let done: Done | Refusal | null = null;
    const isClosed = steps.some(([, step]) => step === "close it");
    for (const advice of steps) {
      const [words, step] = advice;
      this.log.push(`    ${step}${advice[2] ? ` (${advice[2]})` : ""}`);
      if (!hasWords(refusal, words)) this.#blame(refusal, "words that are missing", words);
      if (step === "do it now") {
        done = await act();
        if (isRefusal(done)) return done;
      } else if (!(await this.#take(advice, refusal, isClosed))) return null;
    }
    return done ?? act();
  }

  async #about({ run }: Refusal): Promise<OpenRun | undefined> {
    return run ? (await this.#desk.openRuns()).find(({ id }) => id === run) : undefined;
  }

  /** The run that was refused, or other ones of the same people. */
  async #runsOf(refusal: Refusal, which?: Advice[2]): Promise<OpenRun[]> {
    const own = await this.#about(refusal);
    const { isSame } = this.#papers;
    if (!which) return own ? [own] : [];
    const all = (await this.#desk.openRuns()).filter(({ id }) => id !== refusal.run);
    if (which === "all") return all;
    const others = all.filter(({ people }) =>
      people.some((one) => refusal.who.some((who) => isSame(one, who))),
    );
    const payday = own?.payday;
    if (!payday || which === "other") return others;
    return others.filter((one) =>
      which === "earlier" ? one.payday <= payday : one.payday >= payday,
    );
  }

  /** False if what was refused can't be done now. */
  async #take([, step, which]: Advice, refusal: Refusal, isClosed: boolean): Promise<boolean> {
    const { who } = refusal;
    const papers = this.#papers;
    const runs = await this.#runsOf(refusal, which);
    const isLost = ({ id, status }: OpenRun) => status === "submitting" && id !== refusal.run;
    const lost = (await this.#desk.openRuns()).filter(isLost);
    const each = async (act: (run: OpenRun) => unknown, inTurn = runs) => {
      for (const run of inTurn) if ((await act(run)) === false) return false;
      return true;
    };
    const take: Readonly<Record<Exclude<Step, "do it now">, () => unknown>> = {
      "send it": () => each((run) => this.settle(run)),
      "say that HMRC has it": () => each((run) => this.#desk.sayReceived(run)),
      "discard it": () => each((run) => this.#done("discard", run, () => this.#desk.discard(run))),
      // The last one goes first, because the others are in its figures. A run on its way to HMRC has no such button.
      "make it again": () =>
        each(
          (run) => (isClosed ? this.close(run) : this.#makeAgain(run)),
          runs.filter(({ status }) => status !== "submitting").toReversed(),
        ),
      "close it": () => true,
      "go on": () => this.goOn(),
      // The answer stands on the Payroll page.
      "check it again": () => each((run) => this.#desk.check(run)),
      "correct the record": () => papers.correct(who),
      "leave the appointment date empty": () => papers.leaveEmpty(who),
      "choose the annual method": () => papers.chooseAnnual(who),
      "choose “Not practicable”": () => papers.workOutAlone(who),
      "choose “Not a final submission”": () => void (this.#isFinal = false),
      "put the old tax code back": () => each(({ payday }) => papers.putCodesBack(payday)),
      "enter the new tax code": () => papers.enterNewCodes(),
      "add it to the next run": () => each(({ payday, people }) => papers.payLater(payday, people)),
      "take off what was paid": () => each(({ payday, people }) => papers.takeOff(payday, people)),
      "pay it in the next period": () => papers.payNext(who),
      "pay it at the old frequency": () => papers.payIrregularly(who),
      "enter a new starter": () => papers.hireAgain(who),
      "leave it": () => true,
      // Meanwhile, the Payroll page says which answers were lost.
      wait: () => each((run) => this.settle(run), lost),
    };
    if (step === "do it now") return true;
    return (await take[step]()) !== false && !IN_ANOTHER_WAY.includes(step);
  }

  /** An advice on the way can have sent the run, or replaced it. */
  async #done(what: string, { id, payday }: OpenRun, act: Act<object>): Promise<boolean> {
    const done = await this.overcome(`${what} ${payday}`, async () => {
      const isThere = (await this.#desk.openRuns()).some((one) => one.id === id);
      return isThere ? act() : {};
    });
    return done !== null;
  }

  /** “Make again”, and the clerk leaves the wizard. */
  close = (run: OpenRun): Promise<boolean> =>
    this.#done("make again", run, () => this.#desk.makeAgain(run));

  async #makeAgain(run: OpenRun): Promise<boolean> {
    const isMade = await this.close(run);
    // An advice on the way can have sent it instead.
    if ((await this.#desk.kept()).includes(run.id)) await this.#finish(run.id);
    return isMade;
  }

  /** The wizard saves the run and sends it. */
  async #finish(kept: string): Promise<void> {
    const id = await this.#save(await this.#desk.reopened(kept));
    const run = (await this.#desk.openRuns()).find((one) => one.id === id);
    if (run) await this.settle(run);
  }

  /** Finishes the runs that were closed: all, or those for this payday or later. */
  async goOn(from?: Day): Promise<void> {
    for (const kept of await this.#desk.kept(from)) await this.#finish(kept);
  }

  /** Makes a run for these people. Whoever can't be paid is left out. */
  async pay(payday: Day, people: readonly number[]): Promise<void> {
    const payable: number[] = [];
    for (const who of people) {
      const isPayable = await this.overcome(
        `pay ${who} on ${payday}`,
        async () => (await this.#desk.whyNotPayable(who, payday)) ?? {},
      );
      if (isPayable) payable.push(who);
    }
    if (payable.length === 0) return;
    const opened = await this.#desk.opened(payday, payable);
    // Nobody thinks of a run whose payday is over: people have had the money.
    const today = this.#papers.today();
    const closed = await this.#desk.kept(today);
    if (closed.length > 0 && this.#isPaydayMissed(opened)) {
      await this.goOn(today);
      if ((await this.#desk.kept(today)).length < closed.length) return this.pay(payday, people);
    }
    await this.#save(this.#papers.type(opened));
  }

  /** The review says "make its pay run first". */
  #isPaydayMissed(state: wizard.RunState): boolean {
    return this.#desk
      .worked(state, this.#papers.today())
      .some((worked) => saidOf(worked, "details").some(({ name }) => name === "missed"));
  }

  /** The review: everybody's warnings, and whoever is still refused. */
  async #reviewed(start: wizard.RunState): Promise<wizard.RunState> {
    const { today, hear, compare } = this.#papers;
    let state = start;
    for (const row of start.rows) {
      const who = this.#people.whoIs(row.id);
      const isPayable = await this.overcome(`pay ${who} on ${state.paymentDate}`, async () => {
        state = wizard.recordsChanged(state, await this.#desk.employees());
        const worked = this.#desk.worked(state, today()).find((one) => one.row.id === row.id);
        return worked?.refusal ? { ...worked.refusal, who: [who] } : {};
      });
      if (!isPayable) state = wizard.removed(state, row.id);
    }
    for (const worked of this.#desk.worked(state, today())) {
      const who = this.#people.whoIs(worked.row.id);
      const found = [...warningsOf(worked, "details", t), ...warningsOf(worked, "review", t)];
      for (const { name, text } of found) {
        hear(who, text);
        if (name === "leaver") state = wizard.typed(state, worked.row.id, { finalPayment: true });
        if (/ before, .* now/u.test(text)) await compare(who);
      }
    }
    return state;
  }

  async #save(start: wizard.RunState): Promise<string | undefined> {
    const state = await this.#reviewed(start);
    if (state.rows.length === 0) return undefined;
    const saved = await this.overcome(`save the run of ${state.paymentDate}`, async () => {
      const fresh = wizard.recordsChanged(state, await this.#desk.employees());
      const now = this.#isFinal ? fresh : wizard.finalChosen(fresh, "none");
      return this.#desk.save(now, this.#desk.worked(now, this.#papers.today()));
    });
    this.#isFinal = true;
    return saved?.batch._id;
  }

  /** Until HMRC has the run, or nothing of it is left to send. The Payroll page shows what was closed on the way. */
  async settle(run: OpenRun): Promise<boolean> {
    const closedBefore = await this.#desk.kept();
    const done = await this.overcome(`send ${run.payday}`, async () => {
      const why = await this.#desk.whyNotSent(run);
      if (why) return why === "done" ? {} : why;
      const refusal =
        (await this.#desk.send(run, this.#papers.answerTo(run.people))) ??
        (await this.#desk.whyNotSent(run));
      return refusal === "done" ? {} : (refusal ?? { code: "NOT_SENT", text: "", who: run.people });
    });
    for (const kept of await this.#desk.kept())
      if (!closedBefore.includes(kept)) await this.#finish(kept);
    return done !== null;
  }
}
