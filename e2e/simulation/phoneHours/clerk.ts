/** The clerk of a small firm, who knows from the employer what was worked, and does with a pay run what the wizard offers. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { lateHoursIn } from "@quorvex/rules/hours/lateHours";
import {
  daysChoices,
  importsDue,
  type OnPayday,
} from "../../../apps/desktop/src/features/payRunWizard/payment/daysPaid.ts";
import { withLineTyped } from "../../../apps/desktop/src/features/payRunWizard/payment/importedLines.ts";
import type { PhoneImport } from "../../../apps/desktop/src/features/payRunWizard/payment/phoneHours.ts";
import type { WorkedRow } from "../../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import { daysNoteOf } from "../../../apps/desktop/src/features/payRunWizard/run/daysNote.ts";
import {
  contextOf,
  type RunSurroundings,
  workedRowsOf,
} from "../../../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import * as wizard from "../../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import type { FoundWarning } from "../../../apps/desktop/src/features/payRunWizard/warnings/warnings.ts";
import { saidOf } from "../said.ts";
import type { EventOf, Firm, Frequency } from "./firm.ts";
import { addHours, type HoursByPeriod, type HoursLedger, totalOf } from "./ledger.ts";

/** More answers than a run can need. */
const MOST_ANSWERS = 60;

/** What the clerk reads and does, and what is wrong with it. `who` is -1 where it is about everybody. */
export interface Notes {
  note: (text: string) => void;
  blame: (who: number, what: string, text: string) => void;
}

interface People {
  whoIs: (id: string) => number;
  /** What the employer says on the telephone if nothing was entered. */
  usualHours: (who: number) => number;
}

export type Payday = Pick<EventOf<"payday">, "freq" | "pays" | "payday"> & { day: Day };

/** Imported hours are typed in their line. */
const withHoursTyped = (state: wizard.RunState, id: string, hours: number) =>
  wizard.typed(state, id, (row) =>
    row.hourLines ? withLineTyped(row, 0, { hours }) : { workingHours: hours },
  );

export class PhoneClerk {
  readonly #firm: Firm;
  readonly #ledger: HoursLedger;
  readonly #people: People;
  readonly #notes: Notes;
  readonly #answered = new Set<Frequency>();
  /** On how many more paydays the clerk gets the days wrong. Typed hours are right then, and what the review says of them is left. */
  readonly #misledFor = new Map<Frequency, number>();
  #isMisled = false;
  /** The company's record has the wrong answer. What the program says can be wrong, but in the end all hours have to be right. */
  #hasMisled = false;
  /** The sentences about hours that were answered in this run, and in those that HMRC has. None may come back. */
  #answers = new Set<string>();
  readonly #settled = new Set<string>();
  /** Whose hours were typed, so that the program can ask what they are for. */
  readonly #typed = new Set<number>();
  /** Of these, late hours were typed in one sum with some that the phone didn't have, so that nobody can tell them apart. */
  readonly #untold = new Set<number>();

  constructor(firm: Firm, ledger: HoursLedger, people: People, notes: Notes) {
    this.#firm = firm;
    this.#ledger = ledger;
    this.#people = people;
    this.#notes = notes;
  }

  /** What the payments of this run pay, by employee, as the clerk understands them. */
  paying = new Map<number, HoursByPeriod>();

  #onPayday(state: wizard.RunState, basis: RunSurroundings): OnPayday {
    const { paymentDate } = state;
    const factsById = wizard.factsOf(state);
    return { ...basis, paymentDate, factsById, context: contextOf(state, factsById) };
  }

  /** A step can ask which hours the payday pays, or say it in a line that can be wrong. */
  sayDays(
    state: wizard.RunState,
    basis: RunSurroundings,
    { freq, pays, day }: Payday,
  ): wizard.RunState {
    const { step, hoursWait } = state;
    const choice = daysChoices(this.#onPayday(state, basis)).find((one) => one.freq === freq);
    const worked = step === "employees" ? [] : workedRowsOf(state, basis);
    const shown = choice && daysNoteOf(choice, { step, hoursWait, worked });
    const isRight = shown === "line" && choice?.paid?.start === pays.start;
    if (!shown || isRight || this.#isMisled) return state;
    const { note, blame } = this.#notes;
    const right = choice.periods.find(({ start }) => start === pays.start);
    const wrong = choice.periods.find(({ start }) => start !== pays.start);
    if (!right || !wrong) {
      blame(-1, "no button for the days", `The payday pays the hours from ${pays.start}`);
      return state;
    }
    if (this.#firm.isTidy) blame(-1, "a tidy firm is asked", "Which hours does this payday pay?");
    if (shown === "line") {
      note(`  Changes the days to those from ${right.start}`);
      this.#understand();
      return wizard.hoursDaysChosen(state, freq, right);
    }
    const isKept = day >= this.#firm.updatedOn;
    // An older desktop has asked about the hours themselves.
    if (isKept && day < this.#firm.answersFrom) {
      note("  Passes over “Which hours does this payday pay?”");
      return state;
    }
    if (this.#answered.has(freq))
      blame(-1, "asked again for the days", "Which hours does this payday pay?");
    if (isKept && !this.#answered.has(freq) && day < this.#firm.calmFrom)
      this.#isMisled = this.#firm.misledFor > 0;
    if (this.#isMisled) this.#misledFor.set(freq, this.#firm.misledFor - 1);
    const answer = this.#isMisled ? wrong : right;
    if (this.#isMisled) this.#hasMisled = true;
    else this.#understand();
    const mistake = this.#isMisled ? ", which is wrong" : "";
    note(`  “Which hours does this payday pay?” Those from ${answer.start}${mistake}`);
    return wizard.hoursDaysChosen(state, freq, answer);
  }

  /** What was answered before was about other days. */
  #understand(): void {
    this.#hasMisled = false;
    this.#settled.clear();
  }

  /** The phone's hours that step 1 offers, if this clerk uses them. */
  importsToUse(
    state: wizard.RunState,
    basis: RunSurroundings,
    imports: readonly PhoneImport[],
  ): PhoneImport[] {
    if (this.#firm.clerk !== "uses the phone's hours") return [];
    return importsDue(imports, this.#onPayday(state, basis));
  }

  begin({ freq, day }: Payday): void {
    const misledFor = this.#misledFor.get(freq) ?? 0;
    this.#isMisled = misledFor > 0 && day < this.#firm.calmFrom;
    this.#misledFor.set(freq, misledFor - 1);
    this.#answers = new Set();
  }

  accepted(): void {
    for (const answer of this.#answers) this.#settled.add(answer);
  }

  /** The answer goes to the company's record with the run. An older desktop doesn't send it. */
  saved({ hoursWait = {} }: wizard.RunState): void {
    for (const freq of Object.keys(hoursWait)) this.#answered.add(freq as Frequency);
  }

  /** Goes on from step 1, and types the hours if this clerk does so. */
  enter(state: wizard.RunState, { pays: { start } }: Payday): wizard.RunState {
    this.paying = new Map();
    let next = wizard.rowsPrepared(state);
    for (const { id, workingHours, salaryType, hoursPeriod } of next.rows) {
      const who = this.#people.whoIs(id);
      const payment: HoursByPeriod = new Map();
      this.paying.set(who, payment);
      if (salaryType !== "hourly") continue;
      addHours(payment, hoursPeriod?.start ?? start, workingHours ?? 0);
      const isUsed = this.#isMisled && hoursPeriod;
      if (isUsed || (this.#firm.clerk !== "types the hours" && !this.#isMisled)) continue;
      const late = this.#isMisled ? [] : this.#ledger.periodsOf(who).filter((one) => one < start);
      const isEntered = this.#ledger.hasEntered(who, start);
      payment.set(start, isEntered ? 0 : (workingHours ?? this.#people.usualHours(who)));
      for (const one of [start, ...late]) {
        const owed = this.#ledger.owed(who, one, payment);
        if (owed > 0) addHours(payment, one, owed);
      }
      const hours = totalOf(payment);
      // With late hours, the sum can be the usual one by chance.
      if (payment.size > 1) this.#typed.add(who);
      if (payment.size > 1 && !isEntered) this.#untold.add(who);
      if (hours === workingHours) continue;
      this.#notes.note(`  Types ${hours} hours for employee ${who}`);
      this.#typed.add(who);
      next = withHoursTyped(next, id, hours);
    }
    return next;
  }

  /** Answers what the review says of hours, one sentence after the other. */
  review(start: wizard.RunState, basis: RunSurroundings, payday: Payday): wizard.RunState {
    let state = this.sayDays({ ...start, step: "review" }, basis, payday);
    for (let answers = 0; answers < MOST_ANSWERS; answers += 1) {
      const next = this.#nextAnswer(state, basis, payday);
      if (!next) return state;
      state = next;
    }
    this.#notes.blame(-1, "endless questions", payday.payday);
    return state;
  }

  #nextAnswer(
    state: wizard.RunState,
    basis: RunSurroundings,
    payday: Payday,
  ): wizard.RunState | null {
    for (const worked of workedRowsOf(state, basis)) {
      const who = this.#people.whoIs(worked.row.id);
      const said = saidOf(worked, "review");
      if (this.#firm.clerk === "follows the review from its end") said.reverse();
      if (worked.refusal) this.#notes.blame(who, "refused", worked.refusal.text);
      for (const warning of said) {
        const next = this.#answer(state, worked, { warning, payday });
        if (next) return next;
      }
    }
    return null;
  }

  #answer(
    state: wizard.RunState,
    worked: WorkedRow,
    { warning, payday: { pays } }: { warning: FoundWarning; payday: Payday },
  ): wizard.RunState | null {
    const { id } = worked.row;
    const { name, advice, text } = warning;
    const who = this.#people.whoIs(id);
    const payment = this.paying.get(who) ?? new Map<Day, number>();
    const { note } = this.#notes;
    if (name === "phoneHours") {
      if (this.#isMisled) return null;
      note(`  Employee ${who}: “${text}”`);
      return this.#answerPhoneHours(state, worked, warning);
    }
    if (name === "noBasicPay") {
      const isEntered = this.#ledger.hasEntered(who, pays.start);
      const hours = isEntered
        ? Math.max(0, this.#ledger.owed(who, pays.start, payment))
        : this.#people.usualHours(who);
      note(`  Employee ${who}: “${text}” Types ${hours}`);
      this.#typed.add(who);
      addHours(payment, pays.start, hours);
      return wizard.typed(state, id, { workingHours: hours });
    }
    // A payday was missed. The phone's hours are asked about by themselves.
    if (name === "missed" && advice)
      return wizard.adviceSettled(state, id, { about: advice.about });
    if (name === "outdatedAdvice") this.#notes.blame(who, "outdated advice", text);
    return null;
  }

  #answerPhoneHours(
    state: wizard.RunState,
    { row, facts }: WorkedRow,
    { advice, text }: FoundWarning,
  ): wizard.RunState {
    const { note, blame } = this.#notes;
    const who = this.#people.whoIs(row.id);
    const payment = this.paying.get(who) ?? new Map<Day, number>();
    const named = advice && lateHoursIn(advice.about)?.start;
    if (!advice || !named) throw new Error(`no advice: ${text}`);
    const { about, changes } = advice;
    const owedFor = (one: Day) => this.#ledger.owed(who, one, payment);
    // If the payment has fewer hours than were paid too much, the next one is asked about the rest.
    const changeFor = (one: Day) =>
      changes.find(({ workingHours = 0 }) => {
        const isPart = workingHours < 0 && workingHours > owedFor(one);
        return workingHours !== 0 && (workingHours === owedFor(one) || isPart);
      });
    // Typed hours can pass for those of another period that has as many. The sum is right then.
    const others = this.#typed.has(who) ? this.#ledger.periodsOf(who) : [];
    const start = [named, ...others].find(changeFor) ?? named;
    const owed = owedFor(start);
    const settled = { about };
    const answer = `${who} ${about}`;
    const blameUnlessMisled = this.#hasMisled ? () => note("    It goes by a wrong answer") : blame;
    if (this.#settled.has(answer)) blameUnlessMisled(who, "asked again after an answer", text);
    if (this.#firm.isTidy) blame(who, "a tidy firm is asked", text);
    const change = changeFor(start);
    // A leaver's payment can have no hours to take them off.
    const isEmpty = row.salaryType === "hourly" && !row.workingHours;
    if (owed === 0 || (owed < 0 && isEmpty)) {
      const isMistake = this.#ledger.isMistyped(who, start);
      if (owed === 0 && !this.#typed.has(who) && !isMistake)
        blameUnlessMisled(who, "nothing is owed", text);
      note("    No change needed");
      this.#answers.add(answer);
      return wizard.adviceSettled(state, row.id, settled);
    }
    if (change?.workingHours) {
      note(`    Presses ${change.workingHours}`);
      if (change.workingHours === owed) this.#answers.add(answer);
      addHours(payment, start, change.workingHours);
      return wizard.adviceSettled(state, row.id, { ...settled, ...change });
    }
    if (row.salaryType === "fixed") {
      note(`    Adds ${owed} hours to the salary`);
      addHours(payment, start, owed);
      const salary = (row.salary ?? 0) + owed * (facts?.hourlyPrice ?? 0);
      return wizard.adviceSettled(wizard.typed(state, row.id, { salary }), row.id, settled);
    }
    const offered = changes.map(({ workingHours }) => workingHours).join(" or ");
    const sentence = `${owed} hours are owed, and ${offered || "nothing"} is offered: ${text}`;
    if (!this.#untold.has(who)) blameUnlessMisled(who, "wrong sum", sentence);
    const hours = Math.max(0, (row.workingHours ?? 0) + owed);
    note(`    Types ${hours}`);
    this.#typed.add(who);
    addHours(payment, start, hours - (row.workingHours ?? 0));
    return withHoursTyped(state, row.id, hours);
  }
}
