/** Pays both twins of each life for a tax year, and compares what they had. Amounts are pence. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { penceOf } from "@quorvex/rules/money/pounds";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { signedIn } from "@quorvex/server/test/people";
import { EMPLOYER_REFERENCES } from "@quorvex/server/test/reportableRuns";
import { loadTestSettings } from "@quorvex/server/test/settings";
import type { WorkedRow } from "../../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import * as wizard from "../../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { texts } from "../../../apps/desktop/src/features/payRunWizard/texts.ts";
import { nicsOn, taxOn } from "../deductions.ts";
import { EMPLOYERS, monthlyPaydays } from "../employer.ts";
import { SETTINGS } from "../life.ts";
import { type Bureau, Desk, isRefusal } from "../mistakes/desk.ts";
import { isQuestion, obeyed, withBasicPay } from "../obeyed.ts";
import { formOf } from "../records.ts";
import { saidOf } from "../said.ts";
import type { Person } from "../story.ts";
import type { Change, Life } from "./lives.ts";

const PAYDAYS = monthlyPaydays(EMPLOYERS["28th"]).slice(0, 12);
const FIRST_DAY = "2026-04-07";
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

/** Each company has a PAYE scheme of its own, in which NI numbers are unique. */
let played = 0;

export async function playTwins(
  bureau: Pick<Bureau, "api" | "hmrc">,
  lives: Readonly<Record<string, Life>>,
) {
  const { company, token } = await signedIn("agent");
  played += 1;
  await company.set({ ...EMPLOYER_REFERENCES, payeReference2: `T${played}` }).save();
  // Whoever is told of late has an even number, and the twin the next one.
  const people = Object.entries(lives).flatMap(([name, { heard, known }]) => [
    { name, ...heard, id: "", gross: 0, tax: 0, ni: 0, monthlyNi: 0 },
    { name: `${name}'s twin`, ...known, id: "", gross: 0, tax: 0, ni: 0, monthlyNi: 0 },
  ]);
  type Somebody = (typeof people)[number];
  const whoIs = (id: string) => people.findIndex((one) => one.id === id);
  const desk = new Desk(
    { ...bureau, token, company },
    { idOf: (who) => people[who]?.id ?? "", whoIs },
  );
  const faults: string[] = [];
  const log: string[] = [];
  let today = "";

  async function send({ id, name }: Somebody, { method = "PUT", path, body }: Change) {
    const done = await desk.ask(method, path.replace(":id", id), { body });
    if (isRefusal(done)) faults.push(`${name}, ${today}: ${done.text}`);
    // The server stamps it with the real time.
    await Employees.updateOne({ _id: id }, { basisNonCumulativeSetAt: new Date(today) });
  }

  async function hire(one: Somebody): Promise<void> {
    const body = { companyId: company.id, ...formOf(people.indexOf(one), one.person), ...one.form };
    const created = await desk.ask<{ _id: string }>("POST", "/employees", { body });
    if (isRefusal(created)) throw new Error(`${one.name}: ${created.text}`);
    one.id = created._id;
    await Employees.updateOne({ _id: one.id }, { basisNonCumulativeSetAt: new Date(today) });
  }

  const grossOf = (worked?: WorkedRow) => penceOf(worked?.summary?.grossSalaryForTax);

  /** Where the review asks about somebody's pay without a sum, the clerk finds out what is right. */
  function settled(state: wizard.RunState, asked: ReadonlySet<number>): wizard.RunState {
    const worked = desk.worked(state, today);
    const dueTo = (who: number) =>
      (people[who]?.gross ?? 0) + grossOf(worked.find(({ row }) => row.id === people[who]?.id));
    return [...asked].reduce((next, who) => {
      const missing = dueTo(who + 1) - dueTo(who);
      const id = people[who]?.id ?? "";
      return Math.abs(missing) > TOLERANCE
        ? wizard.typed(next, id, (row) => withBasicPay(row, missing / 100))
        : next;
    }, state);
  }

  async function save(state: wizard.RunState): Promise<string> {
    const saved = await desk.save(state, desk.worked(state, today));
    if (isRefusal(saved)) throw new Error(`${state.paymentDate}: ${saved.text}`);
    return saved.batch._id;
  }

  /** Nothing has changed since the run was saved, so everybody gets the same. */
  async function madeAgain(first: wizard.RunState): Promise<wizard.RunState> {
    const id = await save(first);
    await desk.makeAgain({ id, payday: first.paymentDate, status: "ready", people: [] });
    const state = await desk.reopened(id);
    const netOf = (now: wizard.RunState) =>
      new Map(desk.worked(now, today).map(({ row, summary }) => [row.id, summary?.netSalary]));
    const after = netOf(state);
    for (const [employee, net] of netOf(first)) {
      const found = after.get(employee);
      const name = people[whoIs(employee)]?.name;
      if (found !== net) faults.push(`${name}, ${today}: ${found} after “Make again”, not ${net}`);
    }
    return state;
  }

  async function opened(payday: Day): Promise<wizard.RunState> {
    const hired = people.flatMap(({ id }, who) => (id ? who : []));
    const start = await desk.opened(payday, hired);
    const state = payday === PAYDAYS.at(-1) ? wizard.finalChosen(start, "year") : start;
    return people.reduce(
      (next, { id, typed }) => (id && typed ? wizard.typed(next, id, typed(payday)) : next),
      state,
    );
  }

  /** Whose pay the clerk is to put right after the leave. */
  const remembered = new Set<number>();

  /** Reads the review, answers its questions about the record, and gives those whose pay it asks about. */
  async function read(state: wizard.RunState): Promise<Set<number>> {
    const asked = new Set(remembered);
    for (const worked of desk.worked(state, today)) {
      const who = whoIs(worked.row.id);
      const one = people[who];
      const said = saidOf(worked, "review").map(({ text }) => text);
      const [words, change] = one?.answer ?? [];
      if (one && words && change && said.some((text) => text.includes(words))) {
        await send(one, change);
      }
      // Until the news comes, the office knows no more than the program.
      const isTold = who % 2 === 0 && one?.steps?.every(([day]) => day <= today);
      if (isTold && said.some(isQuestion)) asked.add(who);
      if (isTold && said.some((text) => text.includes("after the leave."))) remembered.add(who);
    }
    return asked;
  }

  async function pay(payday: Day): Promise<void> {
    const asked = await read(await opened(payday));
    const { state, left } = obeyed(await opened(payday), { rates: config, today, t: texts.en });
    for (const { id, text } of left) {
      faults.push(`${people[whoIs(id)]?.name}, ${today}: asked again after it was done: ${text}`);
    }
    const final = await madeAgain(settled(state, asked));
    const submissionStatus = "accepted" as const;
    await PayrollBatches.updateOne({ _id: await save(final) }, { submissionStatus });
    for (const worked of desk.worked(final, today)) {
      const one = people[whoIs(worked.row.id)];
      const { incomeTax = 0, nino = 0 } = worked.summary ?? {};
      if (!one) continue;
      one.gross += grossOf(worked);
      one.tax += penceOf(incomeTax);
      one.ni += penceOf(nino);
      one.monthlyNi += nicsOn(grossOf(worked), one.person.letter, "M1").employee;
      const said = saidOf(worked, "review").map(({ text }) => `\n    ${text}`);
      log.push(
        `  ${one.name}, ${payday}: ${grossOf(worked) / 100}, tax ${incomeTax}${said.join("")}`,
      );
    }
  }

  const events = people.flatMap((one) => {
    const { person, steps = [] } = one;
    const movedOn = person.opening && addDays(person.opening.lastPayday, 7);
    const hiredOn = movedOn ?? (person.startedOn > FIRST_DAY ? person.startedOn : FIRST_DAY);
    const changes = steps.map(([day, change]) => {
      const happen = async () => {
        if (typeof change !== "function") return send(one, change);
        const path = `/employees/${one.id}`;
        const found = await desk.ask<{ employee: Parameters<typeof change>[0] }>("GET", path);
        return isRefusal(found) ? undefined : send(one, change(found.employee));
      };
      return [day, happen] as const;
    });
    return [[hiredOn, () => hire(one)] as const, ...changes];
  });
  const runs = PAYDAYS.map((payday) => [addDays(payday, -2), () => pay(payday)] as const);
  for (const [day, happen] of [...events, ...runs].toSorted(([a], [b]) => a.localeCompare(b))) {
    today = day;
    loadTestSettings({ ...SETTINGS, QUORVEX_TODAY: day });
    await happen();
  }

  const compare = (one: Somebody, what: "gross" | "tax" | "ni", due: number) => {
    if (Math.abs(one[what] - due) <= TOLERANCE) return;
    faults.push(`${one.name}: ${what} of the year ${one[what] / 100}, not ${due / 100}`);
  };
  for (const [index, { compared = COMPARED }] of Object.values(lives).entries()) {
    const [own, twin] = people.slice(2 * index);
    if (!own || !twin) continue;
    for (const what of compared) compare(own, what, twin[what]);
    const { tax, ni } = byLaw(twin);
    if (tax !== null) compare(twin, "tax", tax);
    compare(twin, "ni", ni);
  }
  return { payments: log.length, faults, log: log.toSorted() };
}
