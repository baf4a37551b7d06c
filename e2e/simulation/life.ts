/**
 * Plays a story on a real API. Records change through their routes, and each payday goes the fast way through the
 * wizard: "Select all, Next, Next, Send". The clerk does what the review says where that is a matter of one click or
 * one amount.
 */
import type { Company } from "@quorvex/contracts/company";
import type { P60Figures } from "@quorvex/contracts/p60";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { PayrollView } from "@quorvex/contracts/payRunViews";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { EpsSubmissions } from "@quorvex/server/records/hmrc/epsSubmissions";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { type TestApi, startTestApi } from "@quorvex/server/test/api";
import { signedIn } from "@quorvex/server/test/people";
import { EMPLOYER_REFERENCES } from "@quorvex/server/test/reportableRuns";
import { loadTestSettings } from "@quorvex/server/test/settings";
import { daysChoices } from "../../apps/desktop/src/features/payRunWizard/payment/daysPaid.ts";
import {
  enteredByEmployee,
  phoneImportsOf,
} from "../../apps/desktop/src/features/payRunWizard/payment/phoneHours.ts";
import type { Facts } from "../../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import type { WorkedRow } from "../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import { changedPayments } from "../../apps/desktop/src/features/payRunWizard/run/changedPayments.ts";
import type { KeptRun } from "../../apps/desktop/src/features/payRunWizard/run/madeAgain.ts";
import {
  newPayRunOf,
  type RunSurroundings,
  workedRowsOf,
} from "../../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import * as wizard from "../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import {
  isBulkSelectable,
  isSelectionFull,
} from "../../apps/desktop/src/features/payRunWizard/run/selection.ts";
import { texts } from "../../apps/desktop/src/features/payRunWizard/texts.ts";
import { brokenInvariants } from "../../packages/rules/test/brokenInvariants.ts";
import { EMPLOYERS, FIRST_YEAR, YEARS } from "./employer.ts";
import { Hours } from "./hours.ts";
import type { Fault, YearFigures } from "./judgement.ts";
import { openLedger, type PaidRun } from "./ledger.ts";
import { obeyed } from "./obeyed.ts";
import { type Sent, paidRunOf } from "./payslips.ts";
import { openRecord, type Said } from "./record.ts";
import { isReportable, Refused, yearOfP60 } from "./reports.ts";
import { saidOf } from "./said.ts";
import { askerOf, Staff } from "./staff.ts";
import type { Event, EventOf, Group, Story } from "./story.ts";
import { wizardClerkOf } from "./wizardClerk.ts";

/** A story makes more requests in a minute than an office does in a day. */
export const SETTINGS = {
  GENERAL_RATE_MAX: "10000000",
  PAYROLL_RATE_MAX: "10000000",
  API_RATE_MAX: "10000000",
};

export const startSimulation = (): Promise<TestApi> => startTestApi(SETTINGS);

export interface Outcome {
  /** The payments that the ledger judged. */
  payments: number;
  /** How many payments had which warning. */
  warnings: ReadonlyMap<string, number>;
  faults: readonly Fault[];
  /** Every payslip, with what the wizard said of it. */
  record: string;
}

/** Each company has a PAYE scheme of its own, in which NI numbers are unique. */
let companies = 0;

export async function newOffice() {
  const office = await signedIn("agent");
  companies += 1;
  await office.company.set({ ...EMPLOYER_REFERENCES, payeReference2: `S${companies}` }).save();
  return office;
}

export async function play(
  api: TestApi,
  { seed, employer, habits, events }: Story,
): Promise<Outcome> {
  const office = await newOffice();
  const { company, token } = office;
  const ask = askerOf(api, token);
  const staff = new Staff(ask, company.id);
  const hours = new Hours(api, office, ask, staff);
  const ledger = openLedger({ ...EMPLOYERS[employer], ...habits }, events);
  const warnings = new Map<string, number>();
  const faults: Fault[] = [];
  const record = openRecord(seed, employer);
  const clerk = wizardClerkOf({ events, staff, ledger });
  const past = new Set<Event>();
  let payments = 0;

  const runs = `/payroll/company/${company.id}`;
  const employees = () => ask<Facts[]>("GET", `/employees/company/${company.id}/payroll-create`);

  /** Of those who were on holiday. */
  async function holidayFactsOn(payday: Day): Promise<Map<string, HolidayFacts>> {
    const found = new Map<string, HolidayFacts>();
    for (const event of events) {
      if (event.kind !== "holiday" || event.payday !== payday || !staff.has(event.who)) continue;
      const id = staff.idOf(event.who);
      const path = `/holiday/company/${company.id}/employees/${id}?payDate=${payday}`;
      found.set(id, await ask<HolidayFacts>("GET", path));
    }
    return found;
  }

  async function opened(payday: Day, group: Group): Promise<wizard.RunState> {
    const state = wizard.opened(await employees(), payday);
    const lines = events.filter(
      (event): event is EventOf<"hours"> =>
        event.kind === "hours" && event.source.endsWith("file") && event.payday === payday,
    );
    const known = lines.filter(({ who }) => staff.has(who));
    const withHours = await hours.ofPhone(await hours.ofFile(state, group, known));
    const listed = withHours.candidates.filter((one) => one.facts.payrollType === group);
    const isAll = isSelectionFull(withHours.candidates, listed, withHours.ticks);
    const ticked = isAll ? withHours : wizard.allToggled(withHours, listed);
    // Late hours from the phone also tick people whose payday is another.
    const others = withHours.candidates.filter(
      (one) =>
        !listed.includes(one) ||
        !ledger.clerk.isPaidYet(staff.whoIs(one.id), payday) ||
        ledger.clerk.isLeftOut(staff.whoIs(one.id), payday),
    );
    const paid = others.reduce((next, { id }) => wizard.ticked(next, id, null), ticked);
    const withOthers = clerk.leaversTicked(clerk.basicPayTicked(paid, listed), listed);
    clerk.readHolidayFacts(await holidayFactsOn(payday));
    const prepared = clerk.entered(wizard.rowsPrepared(withOthers));
    return prepared.rows.reduce((next, row) => clerk.basicPayTyped(next, row), prepared);
  }

  /**
   * Other people change records while the review is open. Before the clerk confirms, the wizard reads the records again and
   * shows whose payments they have changed.
   */
  async function readAgain(
    state: wizard.RunState,
    basis: RunSurroundings,
  ): Promise<{ state: wizard.RunState; changed: readonly WorkedRow[] }> {
    const { paymentDate: payday } = state;
    const seen = workedRowsOf(state, basis);
    const meanwhile = events.filter((event) => event.duringRun === payday && !past.has(event));
    for (const event of meanwhile) await happen(event);
    const now = wizard.recordsChanged(state, await employees());
    const worked = workedRowsOf(now, basis);
    const changed = changedPayments(seen, worked, texts.en).map((one) => one.now);
    for (const one of worked) {
      const who = staff.whoIs(one.row.id);
      const isNamed = changed.includes(one);
      const before = seen.find(({ row }) => row.id === one.row.id)?.summary?.netSalary;
      const isOther = one.summary?.netSalary !== before;
      const hasCause = meanwhile.some(
        (event) => "who" in event && event.who === who && event.kind !== "newAddress",
      );
      if (isNamed ? hasCause : !isOther) continue;
      const [expected, found] = isNamed ? ["none", "named"] : ["named", "none"];
      faults.push({ who, payday, what: "changed payment", expected, found, warnings: [] });
    }
    if (changed.length === 0) return { state: now, changed };
    const ids = new Set(changed.map(({ row }) => row.id));
    return { state: clerk.checked(changed.reduce(clerk.retyped, now), ids, basis), changed };
  }

  /** The review names the first day of a leave that is paid here. The clerk knows better how far the others have paid. */
  async function withLeavesCorrected(
    state: wizard.RunState,
    found: readonly WorkedRow[],
  ): Promise<wizard.RunState> {
    const asked = found.filter((one) =>
      saidOf(one, "details").some(({ name }) => name === "leaveGoesOn"),
    );
    const leaves = asked.flatMap(({ row }) => ledger.clerk.leavePaidElsewhere(staff.whoIs(row.id)));
    for (const event of leaves) await staff.record(event);
    return leaves.length > 0 ? wizard.recordsChanged(state, await employees()) : state;
  }

  /** "Select all" also ticks monthly staff in a run for the weekly ones. The program has to ask about them. */
  async function askedOfMonthlyStaff(payday: Day, today: Day): Promise<Fault[]> {
    const start = wizard.opened(await employees(), payday);
    const all = wizard.rowsPrepared(wizard.allToggled(start, start.candidates));
    const worked = workedRowsOf(all, await basisOn(payday, today));
    // A leaver's payment can be empty.
    const paid = worked.filter(({ summary }) => summary && summary.grossSalaryForTax > 0);
    const asked = paid.map((one) => {
      const names = saidOf(one, "details").map(({ name }) => name);
      return [staff.whoIs(one.row.id), names.includes("tooSoon")] as const;
    });
    return ledger.judgeSelection(payday, new Map(asked));
  }

  async function basisOn(payday: Day, today: Day): Promise<RunSurroundings> {
    const phone = await hours.pending(payday);
    const entries = enteredByEmployee(phoneImportsOf(phone), phone.notWorked);
    const { hoursWait } = await ask<Pick<Company, "hoursWait">>("GET", `/companies/${company.id}`);
    return { rates: config, today, t: texts.en, entered: entries, hoursWait };
  }

  /** These employers enter the hours of the payday's own period on the phone. */
  function withDaysSaid(state: wizard.RunState, basis: RunSurroundings): wizard.RunState {
    const { paymentDate, hoursWait } = state;
    const factsById = wizard.factsOf(state);
    const choices = daysChoices({ ...basis, paymentDate, factsById, context: { hoursWait } });
    return choices.reduce(
      (next, { freq, paid, periods: [, own] }) =>
        paid ? next : wizard.hoursDaysChosen(next, freq, own),
      state,
    );
  }

  /** Sends the run. Null if nobody is in it. */
  async function send(ticked: wizard.RunState, today: Day): Promise<Sent | null> {
    const basis = await basisOn(ticked.paymentDate, today);
    const prepared = withDaysSaid(ticked, basis);
    const first = workedRowsOf(prepared, basis);
    const all = new Set(first.map(({ row }) => row.id));
    const corrected = await withLeavesCorrected(prepared, first);
    const { state, changed } = await readAgain(clerk.checked(corrected, all, basis), basis);
    return store(state, [...first, ...changed], basis);
  }

  async function store(
    state: wizard.RunState,
    found: readonly WorkedRow[],
    basis: RunSurroundings,
  ): Promise<Sent | null> {
    const worked = workedRowsOf(state, basis);
    for (const { row, facts, payment } of worked) {
      const broken = facts && payment ? brokenInvariants(facts, payment) : [];
      const [who, payday] = [staff.whoIs(row.id), state.paymentDate];
      for (const one of broken) {
        faults.push({ who, payday, what: "sums", expected: "", found: one, warnings: [] });
      }
    }
    for (const { id, text } of obeyed(state, basis).left) {
      const [who, payday] = [staff.whoIs(id), state.paymentDate];
      faults.push({ who, payday, what: "asked twice", expected: "", found: text, warnings: [] });
    }
    const body = newPayRunOf(state, worked, company);
    if (body.employees.length === 0) return null;
    const { batch, payrolls } = await ask<{ batch: { _id: string }; payrolls: PayrollView[] }>(
      "POST",
      `${runs}/multi`,
      body,
    );
    return { id: batch._id, payrolls, worked, found };
  }

  function write({ payslips, refused, payday }: PaidRun, { found, worked }: Sent): void {
    const said = (rows: readonly WorkedRow[], who: number, step: keyof Said) => {
      const own = rows.filter((one) => one.row.id === staff.idOf(who));
      return own.flatMap((row) => saidOf(row, step));
    };
    for (const payslip of payslips) {
      const { who } = payslip;
      const details = said(found, who, "details");
      record.payslip(payday, payslip, { details, review: said(worked, who, "review") });
    }
    for (const [who, code] of refused) record.refused(payday, who, code);
  }

  const answered = (id: string, submissionStatus: "accepted" | "rejected") =>
    PayrollBatches.updateOne({ _id: id }, { submissionStatus });

  /** Runs that HMRC rejected, and that were typed anew. */
  const replaced = new Set<string>();

  /** Nobody can leave while a rejected run pays them after that day. The message says to delete it. */
  async function deleteReplaced(): Promise<void> {
    for (const id of replaced) await ask("DELETE", `${runs}/batch/${id}`);
    replaced.clear();
  }

  async function pay({ day, group, payday, fate }: EventOf<"payday">): Promise<void> {
    if (fate === "skipped") return;
    if (group === "W1") faults.push(...(await askedOfMonthlyStaff(payday, day)));
    const first = await send(await opened(payday, group), day);
    let sent = first;
    if (sent && fate !== "accepted") {
      if (fate.startsWith("rejected")) await answered(sent.id, "rejected");
      if (fate.endsWith("typed anew")) {
        if (fate.startsWith("discarded")) await ask("DELETE", `${runs}/batch/${sent.id}`);
        sent = await send(await opened(payday, group), day);
      } else {
        await ask("POST", `${runs}/batch/${sent.id}/make-again`);
        const kept = await ask<KeptRun>("GET", `${runs}/kept-runs/${sent.id}`);
        sent = await send(wizard.madeAgain(kept, await employees()), day);
      }
    }
    if (sent && first && fate === "rejected, typed anew" && !(await isReportable(sent.id))) {
      // HMRC must hear of a starter's first payment first. The message says to delete the rejected run that has it.
      for (const { id } of [sent, first]) await ask("DELETE", `${runs}/batch/${id}`);
      sent = await send(await opened(payday, group), day);
    } else if (first && fate === "rejected, typed anew") {
      replaced.add(first.id);
    }
    if (sent) await accept(sent, await paidRunOf(staff, sent, group, payday));
  }

  async function accept(sent: Sent, run: PaidRun): Promise<void> {
    write(run, sent);
    await answered(sent.id, "accepted");
    payments += run.payslips.length;
    for (const name of run.payslips.flatMap((one) => [...one.warnings.keys()])) {
      warnings.set(name, (warnings.get(name) ?? 0) + 1);
    }
    faults.push(...ledger.judge(run));
    const { startYear } = taxYearOf(run.payday);
    const path = `/companies/${company.id}/hmrc-payments?taxYear=${startYear}`;
    const due = await ask<HmrcLiability>("GET", path);
    faults.push(...ledger.judgeDue(run.payday, run.payslips, due));
  }

  /** Pays some people on a day of their own. Whoever's salary couldn't follow gets the money on the payday. */
  async function payBetween(event: EventOf<"betweenPaydays">): Promise<void> {
    const { day, group, payday } = event;
    const basis = await basisOn(payday, day);
    const wanted = event.payments.filter(({ who, ...one }) => {
      const isDue = one.item !== "forgotten" || ledger.clerk.isStillForgotten(who, one.missed);
      return staff.has(who) && ledger.groupOf(who) === group && isDue;
    });
    const people = new Set(wanted.map(({ who }) => staff.idOf(who)));
    const start = wizard.opened(await employees(), payday);
    const ticked = start.candidates.reduce((next, candidate) => {
      const { id, extraOffer } = candidate;
      if (!people.has(id)) return next;
      if (isBulkSelectable(candidate)) return wizard.ticked(next, id, "normal");
      return extraOffer?.ok ? wizard.ticked(next, id, "extra") : next;
    }, start);
    const typed = wanted.reduce(clerk.typedBetween, wizard.rowsPrepared(ticked));
    const found = workedRowsOf(typed, basis);
    const paid = wanted.filter(({ who, item }) => {
      const worked = found.find(({ row }) => row.id === staff.idOf(who));
      return worked && !clerk.waits(worked, item);
    });
    const state = wanted
      .filter((one) => !paid.includes(one))
      .reduce((next, { who }) => wizard.removed(next, staff.idOf(who)), typed);

    const nextRun = events.find(
      (one): one is EventOf<"payday"> =>
        one.kind === "payday" &&
        one.group === group &&
        one.fate !== "skipped" &&
        one.payday > payday,
    );
    for (const one of wanted) {
      const { who, item } = one;
      if (item === "forgotten") continue;
      const { pounds } = one;
      const isPaid = paid.includes(one);
      const paidOn = isPaid ? payday : nextRun?.payday;
      if (isPaid && item === "owed") ledger.payOwed(who, Math.round(pounds * 100));
      else if (paidOn) {
        // The clerk doesn't add to a salary that the program has worked out.
        const line = item === "owed" ? "bonus" : item;
        const later = { day, kind: "typed", who, payday: paidOn, item: line, pounds } as const;
        ledger.enter(later);
        if (!isPaid) clerk.postpone(later);
      }
    }
    const sent = await store(state, found, basis);
    if (!sent) return;
    const madeUp = new Map(
      paid.flatMap((one) => (one.item === "forgotten" ? [[one.who, one.missed] as const] : [])),
    );
    await accept(sent, { ...(await paidRunOf(staff, sent, group, payday)), madeUp });
  }

  async function endYear({ day, year }: EventOf<"yearEnd">): Promise<void> {
    const forms = new Map<number, YearFigures | null>();
    for (const [who, id] of staff.all()) {
      const path = `/employees/${id}/p60?taxYear=${year}`;
      const answer = await api.call("GET", path, { token });
      const { data } = answer.body as { data: P60Figures };
      forms.set(who, answer.status === 200 ? yearOfP60(data) : null);
    }
    faults.push(...ledger.judgeYear(day, year, forms));
  }

  /** The EPS with the employer's choice about the Employment Allowance. */
  async function reportAllowance({ day, ...eps }: EventOf<"allowance">): Promise<void> {
    const { year: taxYearStart, month: taxMonth, isClaimed } = eps;
    const empAllce = isClaimed ? "yes" : "no";
    const path = `/eps/company/${company.id}`;
    const { _id } = await ask<{ _id: string }>("POST", path, { taxYearStart, taxMonth, empAllce });
    await EpsSubmissions.updateOne({ _id }, { submissionStatus: "accepted", sentOn: day });
  }

  /** There is no leave pay below the Lower Earnings Limit, and the program has to know. */
  async function refuseLeave(event: EventOf<"leave">): Promise<void> {
    const refusal = await staff.record(event).then(
      () => "none",
      (error: unknown) => String(error),
    );
    if (refusal.includes("STATUTORY_BELOW_LEL")) return;
    const { who, day: payday } = event;
    const what = "right to leave pay";
    faults.push({ who, payday, what, expected: "none", found: refusal, warnings: [] });
  }

  async function live(event: Event): Promise<void> {
    loadTestSettings({ ...SETTINGS, QUORVEX_TODAY: event.day });
    if (event.kind === "payday") return pay(event);
    if (event.kind === "betweenPaydays") return payBetween(event);
    if (event.kind === "yearEnd") return endYear(event);
    if (event.kind === "allowance") {
      await reportAllowance(event);
      return ledger.enter(event);
    }
    // A shortened story can lack somebody.
    if (event.kind !== "hired" && !staff.has(event.who)) return undefined;
    if (event.kind === "left") await deleteReplaced();
    if (event.kind === "leave" && !ledger.clerk.earnsEnough(event)) return refuseLeave(event);
    await staff.record(event);
    if (event.kind === "hours" && event.source === "phone") {
      await hours.enterOnPhone(event, ledger.groupOf(event.who));
    }
    return ledger.enter(event);
  }

  async function happen(event: Event): Promise<void> {
    past.add(event);
    record.event(event);
    try {
      await live(event);
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
      const who = "who" in event ? event.who : -1;
      const { day: payday, kind: what } = event;
      faults.push({ who, payday, what, expected: "", found: error.message, warnings: [] });
    }
  }

  const { paysHmrc: frequency, isSmall: eligible } = habits;
  await ask("PUT", `/companies/${company.id}/hmrc-payment-frequency`, { frequency });
  const serByYear = Object.fromEntries(
    Array.from({ length: YEARS }, (_, index) => [FIRST_YEAR + index, { eligible }]),
  );
  await ask("PUT", `/eps/company/${company.id}/settings`, {
    payePaymentFrequency: frequency,
    serByYear,
  });

  // A run that is open has its own events.
  for (const event of events) if (!past.has(event)) await happen(event);
  return { payments, warnings, faults, record: record.text() };
}
