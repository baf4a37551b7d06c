/** Pays both twins of each life for a tax year, and compares what they had. Amounts are pence. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { penceOf } from "@quorvex/rules/money/pounds";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { loadTestSettings } from "@quorvex/server/test/settings";
import type { WorkedRow } from "../../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import * as wizard from "../../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { texts } from "../../../apps/desktop/src/features/payRunWizard/texts.ts";
import { sum } from "../account.ts";
import { nicsOn, taxOn } from "../deductions.ts";
import { newOffice } from "../life.ts";
import { Desk, isRefusal, type Refusal } from "../mistakes/desk.ts";
import type { MishapWorld } from "../mistakes/play.ts";
import { FIRST_DAY, PAYDAYS } from "../mistakes/themes.ts";
import { isQuestion, obeyed, withBasicPay } from "../obeyed.ts";
import { formOf } from "../records.ts";
import { saidOf } from "../said.ts";
import { stampTaxBasis } from "../staff.ts";
import type { Person } from "../story.ts";
import type { Change, Life, Telling } from "./lives.ts";

const YEAR = PAYDAYS.slice(0, 12);
/** Each payment is rounded by itself. */
const TOLERANCE = 100;

const COMPARED = ["gross", "tax"] as const;

/** The year's tax and NI on this pay, by the published formulas. A week 1 or month 1 basis has no formula for the year. */
function byLaw({ person, gross, monthlyNi }: { person: Person; gross: number; monthlyNi: number }) {
  const { p45, opening, declaration, letter, isDirector } = person;
  const elsewhere = p45 ?? opening ?? { pay: 0, tax: 0 };
  const [pay, taxBefore] = [gross + elsewhere.pay * 100, Math.round(elsewhere.tax * 100)];
  return {
    tax: declaration === "B" ? null : taxOn(pay, "1257L", "M1", 12) - taxBefore,
    ni: isDirector ? nicsOn(gross, letter, "year").employee : monthlyNi,
  };
}

/** Nothing may be refused here. */
function done<Data extends object>(data: Data | Refusal, what: string): Data {
  if (isRefusal(data)) throw new Error(`${what}: ${data.text}`);
  return data;
}

const employeeOf = (name: string, telling: Telling) => ({
  name,
  ...telling,
  id: "",
  gross: 0,
  tax: 0,
  ni: 0,
  monthlyNi: 0,
  payslips: [] as string[],
  faults: [] as string[],
});
type Employee = ReturnType<typeof employeeOf>;

export async function playTwins(
  { settings, ...world }: MishapWorld,
  lives: Readonly<Record<string, Life>>,
) {
  const { company, token } = await newOffice();
  // Whoever is told of late has an even number, and the twin the next one.
  const people = Object.entries(lives).flatMap(([name, { heard, known }]) => [
    employeeOf(name, heard),
    employeeOf(`${name}'s twin`, known),
  ]);
  const whoIs = (id: string) => people.findIndex((one) => one.id === id);
  const idOf = (who: number) => people[who]?.id ?? "";
  const desk = new Desk({ ...world, token, company }, { idOf, whoIs });
  let today = "";
  const blame = (id: string, what: string) =>
    void people[whoIs(id)]?.faults.push(`${today}: ${what}`);

  async function hire(one: Employee): Promise<void> {
    const body = { companyId: company.id, ...formOf(people.indexOf(one), one.person), ...one.form };
    const { _id } = done(await desk.ask<{ _id: string }>("POST", "/employees", { body }), one.name);
    one.id = _id;
    await stampTaxBasis(_id, today);
  }

  async function change({ id }: Employee, { method = "PUT", path, body }: Change): Promise<void> {
    const changed = await desk.ask(method, path.replace(":id", id), { body });
    if (isRefusal(changed)) blame(id, changed.text);
    await stampTaxBasis(id, today);
  }

  const worked = (state: wizard.RunState) => desk.worked(state, today);
  const grossOf = (payment?: WorkedRow) => penceOf(payment?.summary?.grossSalaryForTax);

  async function opened(payday: Day): Promise<wizard.RunState> {
    const hired = people.flatMap(({ id }, who) => (id ? who : []));
    const start = await desk.opened(payday, hired);
    const state = payday === YEAR.at(-1) ? wizard.finalChosen(start, "year") : start;
    return people.reduce(
      (next, { id, typed }) => (id && typed ? wizard.typed(next, id, typed(payday)) : next),
      state,
    );
  }

  /** Whoever had too much, and can pay it back only after a leave. */
  const toSettle = new Set<number>();

  /** The clerk answers the questions about records, and notes whose pay the review asks about without a sum. */
  async function read(state: wizard.RunState): Promise<Set<number>> {
    const asked = new Set(toSettle);
    for (const payment of worked(state)) {
      const who = whoIs(payment.row.id);
      const one = people[who];
      if (!one) continue;
      const said = saidOf(payment, "review").map(({ text }) => text);
      const [words, answer] = one.answer ?? [];
      if (words && answer && said.some((text) => text.includes(words))) await change(one, answer);
      // Until all the news has come, the office knows no more than the program.
      const isTold = who % 2 === 0 && one.steps?.every(([day]) => day <= today);
      if (isTold && said.some(isQuestion)) asked.add(who);
      if (isTold && said.some((text) => text.includes("after the leave."))) toSettle.add(who);
    }
    return asked;
  }

  /** The clerk finds out what these people should have had by now: as much as their twins. */
  function settled(state: wizard.RunState, asked: ReadonlySet<number>): wizard.RunState {
    const payments = worked(state);
    const paidTo = (who: number) =>
      (people[who]?.gross ?? 0) + grossOf(payments.find(({ row }) => row.id === idOf(who)));
    return [...asked].reduce((next, who) => {
      const missing = paidTo(who + 1) - paidTo(who);
      if (Math.abs(missing) <= TOLERANCE) return next;
      return wizard.typed(next, idOf(who), (row) => withBasicPay(row, missing / 100));
    }, state);
  }

  async function save(state: wizard.RunState) {
    const { batch } = done(await desk.save(state, worked(state)), state.paymentDate);
    return { id: batch._id, payday: state.paymentDate, status: "ready", people: [] };
  }

  /** Nothing has changed since the run was saved, so everybody gets the same. */
  async function madeAgain(first: wizard.RunState): Promise<wizard.RunState> {
    const run = await save(first);
    done(await desk.makeAgain(run), "make again");
    const again = await desk.reopened(run.id);
    const payments = worked(again);
    for (const { row, summary } of worked(first)) {
      const found = payments.find((one) => one.row.id === row.id)?.summary?.netSalary;
      const net = summary?.netSalary;
      if (found !== net) blame(row.id, `${found} after “Make again”, not ${net}`);
    }
    return again;
  }

  async function pay(payday: Day): Promise<void> {
    const asked = await read(await opened(payday));
    const { state, left } = obeyed(await opened(payday), { rates: config, today, t: texts.en });
    for (const { id, text } of left) blame(id, `asked again after it was done: ${text}`);
    const final = await madeAgain(settled(state, asked));
    // HMRC's checks of the FPS would take most of the time.
    const submissionStatus = "accepted" as const;
    await PayrollBatches.updateOne({ _id: (await save(final)).id }, { submissionStatus });
    for (const payment of worked(final)) {
      const one = people[whoIs(payment.row.id)];
      if (!one) continue;
      const { incomeTax = 0, nino = 0 } = payment.summary ?? {};
      const gross = grossOf(payment);
      one.gross += gross;
      one.tax += penceOf(incomeTax);
      one.ni += penceOf(nino);
      one.monthlyNi += nicsOn(gross, one.person.letter, "M1").employee;
      const said = saidOf(payment, "review").map(({ text }) => text);
      const [words] = one.answer ?? [];
      const again = said.find((text) => words && text.includes(words));
      if (again) blame(one.id, `asked again after it was answered: ${again}`);
      one.payslips.push([`  ${payday}: ${gross / 100}, tax ${incomeTax}`, ...said].join("\n    "));
    }
    for (const who of toSettle) {
      const difference = (people[who]?.gross ?? 0) - (people[who + 1]?.gross ?? 0);
      if (Math.abs(difference) <= TOLERANCE) toSettle.delete(who);
    }
  }

  const news = people.flatMap((one) => {
    const { person, steps = [] } = one;
    const movedOn = person.opening && addDays(person.opening.lastPayday, 7);
    const hiredOn = movedOn ?? (person.startedOn > FIRST_DAY ? person.startedOn : FIRST_DAY);
    const changes = steps.map(([day, step]) => {
      const happen = async () => {
        if (typeof step !== "function") return change(one, step);
        const path = `/employees/${one.id}`;
        const found = await desk.ask<{ employee: Parameters<typeof step>[0] }>("GET", path);
        return change(one, step(done(found, path).employee));
      };
      return [day, happen] as const;
    });
    return [[hiredOn, () => hire(one)] as const, ...changes];
  });
  const runs = YEAR.map((payday) => [addDays(payday, -2), () => pay(payday)] as const);
  for (const [day, happen] of [...news, ...runs].toSorted(([a], [b]) => a.localeCompare(b))) {
    today = day;
    loadTestSettings({ ...settings, QUORVEX_TODAY: day });
    await happen();
  }

  const compare = ({ faults, ...had }: Employee, what: "gross" | "tax" | "ni", due: number) => {
    if (Math.abs(had[what] - due) <= TOLERANCE) return;
    faults.push(`${what} of the year: ${had[what] / 100}, not ${due / 100}`);
  };
  const told: string[] = [];
  for (const [index, { compared = COMPARED }] of Object.values(lives).entries()) {
    const [own, twin] = people.slice(2 * index);
    if (!own || !twin) continue;
    for (const what of compared) compare(own, what, twin[what]);
    const { tax, ni } = byLaw(twin);
    if (tax !== null) compare(twin, "tax", tax);
    compare(twin, "ni", ni);
    if (own.faults.length + twin.faults.length === 0) continue;
    for (const { name, faults, payslips } of [own, twin]) told.push(name, ...faults, ...payslips);
  }
  return {
    payments: sum(people.map(({ payslips }) => payslips.length)),
    faults: sum(people.map(({ faults }) => faults.length)),
    /** Each life that has one, with the payslips of both twins and what the review said of them. */
    told,
  };
}
