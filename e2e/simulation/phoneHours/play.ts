/** Lives through some months of a small firm, on a real API, and tells whose hours weren't paid once. */
import type { Company, HoursWait } from "@quorvex/contracts/company";
import type { UploadResult } from "@quorvex/contracts/api/timesheetImports";
import type { ImportApplied } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { daysPaidAfter } from "@quorvex/rules/hours/hoursWait";
import { lateHoursIn } from "@quorvex/rules/hours/lateHours";
import { idText } from "@quorvex/rules/rti/fieldText";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { saveHours } from "@quorvex/server/phone/api/employer/hours";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import type { EmployeeRecord } from "@quorvex/server/records/workforce/employees";
import type { TestApi } from "@quorvex/server/test/api";
import { uploadHours } from "@quorvex/server/test/hoursFiles";
import { makeLink } from "@quorvex/server/test/phone";
import { reportableEmployee } from "@quorvex/server/test/reportableRuns";
import { loadTestSettings } from "@quorvex/server/test/settings";
import {
  enteredByEmployee,
  phoneImportsOf,
} from "../../../apps/desktop/src/features/payRunWizard/payment/phoneHours.ts";
import type { Facts } from "../../../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import type { KeptRun } from "../../../apps/desktop/src/features/payRunWizard/run/madeAgain.ts";
import {
  newPayRunOf,
  type RunSurroundings,
  workedRowsOf,
} from "../../../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import * as wizard from "../../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { texts } from "../../../apps/desktop/src/features/payRunWizard/texts.ts";
import { newOffice, SETTINGS } from "../life.ts";
import { askerOf, changeFrequency } from "../staff.ts";
import { type Payday, PhoneClerk } from "./clerk.ts";
import type { EventOf, Firm, PhoneEvent } from "./firm.ts";
import { HoursLedger, totalOf } from "./ledger.ts";

/**
 * Two plays of the same firm are compared by whole faults, so `what` stays a fixed phrase. Amounts
 * and dates go to the log, where a shortened life may differ.
 */
export interface HoursFault {
  who: number;
  what: string;
}

export interface HoursOutcome {
  /**
   * Counts the rows of accepted runs, extra payments included, and not the runs. One run for three
   * people adds 3.
   */
  payments: number;
  faults: readonly HoursFault[];
  /** What happened, and what the clerk read and did. */
  log: readonly string[];
}

type Pending = NonNullable<Parameters<typeof phoneImportsOf>[0]>;

/**
 * The hiring as it was planned, with the stored record. `freq` and `hours` are replaced when the
 * person moves to another frequency, so they hold what applies today.
 */
interface Worker extends EventOf<"hired"> {
  record: EmployeeRecord;
}

/**
 * Plays the events in order of day and compares the ledger with what was paid at the end. A
 * request that fails rejects the whole promise, which the search for a shorter life takes as "not
 * the same fault".
 */
export async function playFirm(api: TestApi, firm: Firm): Promise<HoursOutcome> {
  const { company, token } = await newOffice();
  const link = await makeLink({ companyId: company._id });
  const ask = askerOf(api, token);
  const runs = `/payroll/company/${company.id}`;
  const imports = `/timesheet-imports/company/${company.id}`;
  const ledger = new HoursLedger();
  const workers = new Map<number, Worker>();
  // Leavers stay in `workers` too, because hours entered for them can still be owed.
  const leavers = new Set<number>();
  const faults: HoursFault[] = [];
  const log: string[] = [];
  let payments = 0;

  const note = (text: string) => void log.push(text);
  // A `who` below 0 stands for nobody known, and the log then names no employee.
  const blame = (who: number, what: string, text: string) => {
    faults.push({ who, what });
    note(`  FAULT, ${what}${who < 0 ? "" : ` (employee ${who})`}: ${text}`);
  };
  const whoIs = (id: string) =>
    [...workers.values()].find(({ record }) => record.id === id)?.who ?? -1;
  const usualHours = (who: number) => (leavers.has(who) ? 0 : (workers.get(who)?.hours ?? 0));
  // The clerk gets the ledger object itself, not a copy, and writes to the same log, so what it
  // reads and does stands between the events in their order.
  const clerk = new PhoneClerk(firm, ledger, { whoIs, usualHours }, { note, blame });

  const employees = () => ask<Facts[]>("GET", `/employees/company/${company.id}/payroll-create`);
  // `said` holds answers about the days that are in the wizard's state but perhaps not yet in the
  // company's record. It travels as JSON in the query, so it has to be encoded.
  const pending = (payday: Day, said: HoursWait = {}) =>
    ask<Pending>(
      "GET",
      `${imports}/mobile/pending?payDate=${payday}&hoursWait=${encodeURIComponent(JSON.stringify(said))}`,
    );

  // Asks the API anew at each call, because answers, payments and entries change what waits on the
  // phone. A basis kept from before one of them would be out of date.
  async function basisOn(payday: Day, today: Day, said?: HoursWait): Promise<RunSurroundings> {
    const phone = await pending(payday, said);
    const onPhone = enteredByEmployee(phoneImportsOf(phone), phone.notWorked);
    const { hoursWait } = await ask<Pick<Company, "hoursWait">>("GET", `/companies/${company.id}`);
    return { rates: config, today, t: texts.en, entered: onPhone, hoursWait };
  }

  // Usual hours go into the record for `isUsual` people alone. `withFile` leaves out the same
  // people, so nobody gets hours from both the record and the file.
  async function hire(event: EventOf<"hired">): Promise<void> {
    const record = await reportableEmployee(company, {
      payrollType: event.freq,
      salaryType: "hourly",
      hourlyPrice: 14,
      hoursBand: "D",
      dateStarted: event.isNew ? event.day : "2025-04-07",
      ...(event.isUsual && { hoursTotal: event.hours }),
    });
    workers.set(event.who, { ...event, record });
  }

  /** "Use these hours". */
  async function used(
    state: wizard.RunState,
    { importId, period, people }: ReturnType<PhoneClerk["importsToUse"]>[number],
  ): Promise<wizard.RunState> {
    note(`  Uses the hours for ${period.start} of the phone`);
    const { rows, skipped } = await ask<ImportApplied>("POST", `${imports}/${importId}/apply`, {});
    const { start = "", end = "" } = period;
    const source = {
      importId,
      fileName: "Phone",
      isFromPhone: true,
      period: { start, end },
      skipped,
    };
    // The rows cover the whole import, while the clerk may use it for some of its people. The
    // others must not get hours in this run.
    const own = rows.filter((row) =>
      people.some(({ employeeId }) => employeeId === row.employeeId),
    );
    return wizard.hoursTaken(state, own, source);
  }

  /** Whoever changes to monthly pay is in the weekly runs until the first month begins. */
  function isPaidOn(worker: Worker, { pays, ...payday }: EventOf<"payday">): boolean {
    // Days are compared as text, year first. With a move to monthly pay since 1 June, the weekly
    // period that ends on 30 May is still paid weekly. The month that ends on 31 May isn't paid
    // monthly, and the one that ends on 30 June is.
    const { who, freq, isNew, day } = worker;
    // A starter who hasn't worked in the period.
    if (isNew && day > pays.end) return false;
    // Searches the whole plan and not just the past, so a move that is still ahead already ends
    // the weekly pay at `since`.
    const moves = firm.events.filter((one) => one.kind === "moved");
    const moved = moves.find((one) => one.who === who);
    if (freq !== payday.freq || !moved) return freq === payday.freq;
    return freq === moved.freq ? pays.end >= moved.since : pays.end < moved.since;
  }

  /** The employer's file of hours. It lacks those whose record has usual ones, and doesn't know what was corrected on the phone. */
  async function withFile(
    state: wizard.RunState,
    event: EventOf<"payday">,
  ): Promise<wizard.RunState> {
    const { payday: payDate, pays: period, freq } = event;
    const people = [...workers.values()].filter(
      (one) => isPaidOn(one, event) && !one.isUsual && !leavers.has(one.who),
    );
    if (people.length === 0) return state;
    // One line per person, such as "100003,38", with the hours that the worker has now and not
    // what was entered on the phone.
    const lines = people.map(({ record, hours }) => `${record.payrollId},${hours}`);
    const file = ["Payroll ID,Hours", ...lines, ""].join("\n");
    const sent = await uploadHours(api, { token, company }, { file, payDate, freq });
    const { import: stored, suggestion } = (sent.body as { data: UploadResult }).data;
    const importId = idText(stored._id);
    const { mapping } = suggestion;
    // The suggested columns are sent back unchanged, as by an employer who agrees with them. This
    // has to come before the import is applied, since it tells the server the columns, period and
    // frequency.
    await ask("POST", `${imports}/${importId}/map`, { ...period, mapping, freq });
    const { rows, skipped } = await ask<ImportApplied>("POST", `${imports}/${importId}/apply`, {});
    for (const { who, hours } of people) note(`  A file has ${hours} hours for employee ${who}`);
    const source = { importId, fileName: "hours.csv", isFromPhone: false, period, skipped };
    return wizard.hoursTaken(state, rows, source);
  }

  /** An answer about the days can bring other hours, so the review is read again after one. */
  async function reviewed(state: wizard.RunState, event: Payday): Promise<wizard.RunState> {
    const basis = await basisOn(event.payday, event.day, state.hoursWait);
    const next = clerk.review(state, basis, event);
    // Compares the objects themselves, not their content. The clerk must hand back the same
    // `hoursWait` when it has nothing to answer, or the review would be read again without end.
    return next.hoursWait === state.hoursWait ? next : reviewed(next, event);
  }

  /** Everybody who is paid as often, and whom the clerk doesn't forget. */
  async function entered(event: EventOf<"payday">): Promise<wizard.RunState> {
    // The days are answered first, and what waits is then read again with those answers. Only
    // after that are hours taken, people ticked and the rest entered, so that each step sees the
    // result of the one before.
    const { payday, without, day } = event;
    const first = await basisOn(payday, day);
    clerk.begin(event);
    let state = clerk.sayDays(wizard.opened(await employees(), payday), first, event);
    const basis = await basisOn(payday, day, state.hoursWait);
    const waiting = phoneImportsOf(await pending(payday, state.hoursWait));
    if (firm.hasFiles) state = await withFile(state, event);
    // Which imports to use is asked once, with the state before the first of them is taken. Each
    // use then builds on the state that the last one returned.
    for (const one of clerk.importsToUse(state, basis, waiting)) state = await used(state, one);
    for (const worker of workers.values()) {
      const { who, record } = worker;
      // A leaver is paid while some period has more worked than paid. With 38 hours entered and 30
      // paid, 8 are owed and the leaver is ticked. At 38 paid, or 40, there is no further payment.
      const isOwed =
        !leavers.has(who) || ledger.periodsOf(who).some((one) => ledger.owed(who, one) > 0);
      const isPaid = isPaidOn(worker, event) && who !== without && isOwed;
      state = wizard.ticked(state, record.id, isPaid ? "normal" : null);
    }
    return reviewed(clerk.enter(state, event), event);
  }

  /** Null if nobody can be paid. */
  async function save(state: wizard.RunState, day: Day): Promise<string | null> {
    // Takes the date from the state and not from the event, because a run that is made again can
    // have moved to the day before.
    const basis = await basisOn(state.paymentDate, day, state.hoursWait);
    const run = newPayRunOf(state, workedRowsOf(state, basis), company);
    if (run.employees.length === 0) return null;
    // Until the firm's `updatedOn`, the run goes out as from a wizard that doesn't say which
    // periods it pays, and the clerk isn't told of the save. So one life can have runs of both
    // kinds.
    if (day >= firm.updatedOn) clerk.saved(state);
    else {
      delete run.hoursWait;
      // The first period has to be read before `paidHours` is deleted. If that is the one from 8
      // May, advice on late hours from 8 May is dropped, and advice on those from 1 May stays.
      for (const one of run.employees) {
        // It offers to use the payday's own hours, and has advice for earlier ones alone.
        const own = one.paidHours?.[0]?.start;
        one.advice = one.advice?.filter(({ about }) => lateHoursIn(about)?.start !== own) ?? [];
        delete one.paidHours;
      }
    }
    return (await ask<{ batch: { _id: string } }>("POST", `${runs}/multi`, run)).batch._id;
  }

  /** Nothing has changed, so the run has the same hours, and nothing is asked again. */
  async function madeAgain(
    first: wizard.RunState,
    id: string,
    { payday, ...event }: Payday,
  ): Promise<wizard.RunState> {
    await ask("POST", `${runs}/batch/${id}/make-again`);
    const kept = await ask<KeptRun>("GET", `${runs}/kept-runs/${id}`);
    const state = wizard.paydayMoved(wizard.madeAgain(kept, await employees()), payday);
    const again = await reviewed(state, { payday, ...event });
    // Missing hours count as 0 on both sides, so somebody with a salary gives no fault. Whoever
    // had 38 hours and now has 30 is blamed with "30, not 38".
    for (const { id: employee, workingHours } of again.rows) {
      const before = first.rows.find((row) => row.id === employee)?.workingHours ?? 0;
      if ((workingHours ?? 0) !== before)
        blame(whoIs(employee), "other hours after “Make again”", `${workingHours}, not ${before}`);
    }
    return again;
  }

  // The start of `fate` tells what becomes of the first run, and its end how the second is made:
  // entered anew, or made again on the same day or the day before. An accepted one skips all of
  // this.
  async function pay(event: EventOf<"payday">): Promise<void> {
    const { payday, pays, fate, day, freq } = event;
    note(
      `Payday ${payday}, for the hours from ${pays.start}${fate === "accepted" ? "" : `, ${fate}`}`,
    );
    let state = await entered(event);
    let id = await save(state, day);
    if (!id) return;
    // Written straight to the database, as `accept` does with its status, so no submission has to
    // be answered during the play.
    if (fate.startsWith("rejected"))
      await PayrollBatches.updateOne({ _id: id }, { submissionStatus: "rejected" });
    if (fate.startsWith("discarded")) await ask("DELETE", `${runs}/batch/${id}`);
    if (fate.endsWith("entered anew")) {
      state = await entered(event);
      id = await save(state, day);
    } else if (fate !== "accepted") {
      const before = addDays(payday, -1);
      // A payday on the first day of its period keeps its date, since the day before would belong
      // to another period.
      const isEarlier = fate.endsWith("day before") && before >= periodRange(payday, freq).start;
      const date = isEarlier ? before : payday;
      state = await madeAgain(state, id, { ...event, payday: date });
      id = await save(state, day);
    }
    await accept(state, id);
  }

  // Does nothing without a saved run. Otherwise the rows go into the ledger as the clerk splits
  // them by period, and the wizard's own total is checked against that split.
  async function accept(state: wizard.RunState, _id: string | null): Promise<void> {
    if (!_id) return;
    await PayrollBatches.updateOne({ _id }, { submissionStatus: "accepted" });
    clerk.accepted();
    for (const { id, workingHours, salaryType } of state.rows) {
      const who = whoIs(id);
      const payment = clerk.paying.get(who) ?? new Map<Day, number>();
      payments += 1;
      // Periods with 0 hours are booked as well, though the log leaves them out. The ledger calls
      // a period settled only if it has a payment for it, even one of 0.
      ledger.pay(who, payment);
      const hours = [...payment]
        .filter(([, some]) => some !== 0)
        .map(([start, some]) => `${some} for ${start}`)
        .join(", ");
      note(`  Employee ${who} is paid ${hours || "a salary"}`);
      // The clerk's periods must add up to the hours in the row: 38 for this week and 4 late ones
      // need a row of 42.
      if (salaryType === "hourly" && totalOf(payment) !== (workingHours ?? 0))
        blame(who, "other hours than the clerk thinks", `${workingHours}`);
    }
  }

  /** Pays at once what was entered since the payday. */
  async function payExtra({ day, freq, pays }: EventOf<"extra">): Promise<void> {
    // Candidates are fetched again for every worker, because an extra payment to one may change
    // what the wizard offers next. If 42 hours are entered for the period and 38 paid, the extra
    // payment has 4.
    for (const { who, record, freq: own } of workers.values()) {
      const owed = ledger.owed(who, pays.start);
      const opened = wizard.opened(await employees(), day);
      const candidate = opened.candidates.find((one) => one.id === record.id);
      if (own !== freq || owed <= 0 || !candidate?.extraOffer?.ok) continue;
      // An extra payment to somebody with a salary has no hours.
      if (record.salaryType !== "hourly") continue;
      note(`Extra payment on ${day}: ${owed} hours for employee ${who}`);
      const state = wizard.typed(
        wizard.rowsPrepared(wizard.ticked(opened, record.id, "extra")),
        record.id,
        { workingHours: owed },
      );
      // No review has run here to fill `paying`, so it is set by hand. It must be there before
      // `accept` books the payment.
      clerk.paying = new Map([[who, new Map([[pays.start, owed]])]]);
      await accept(state, await save(state, day));
    }
  }

  async function enter({
    day,
    who,
    period: { start },
    ...event
  }: EventOf<"entered">): Promise<void> {
    const { id, salaryType } = workers.get(who)?.record ?? {};
    // A shortened life can be without the hiring, or without the return to hourly pay.
    if (!id || salaryType !== "hourly") return;
    // The phone shows the hours of a period, so whoever adds some to open ones enters the total.
    const hours = ledger.isSettled(who, start) ? event.hours : event.total;
    const worked = hours === event.total ? "" : `, and worked ${event.total}`;
    note(`${day}: employee ${who} has ${hours} hours for ${start} on the phone${worked}`);
    await saveHours(link, id, { periodStart: start, hours });
    // The ledger gets the true total even if the phone was told something else. With 42 hours
    // worked and 24 typed, 42 remain to be paid, and the period counts as mistyped.
    ledger.enter(who, start, { hours, total: event.total });
  }

  async function leave({ day, who }: PhoneEvent & { who: number }): Promise<void> {
    const id = workers.get(who)?.record.id;
    if (!id) return;
    note(`${day}: employee ${who} leaves`);
    const body = { dateOfLeaving: day, reasonForLeaving: "RES" };
    await ask("PUT", `/employees/${id}/mark-leaver`, body);
    leavers.add(who);
  }

  async function move({ day, who, freq, hours }: EventOf<"moved">): Promise<void> {
    const worker = workers.get(who);
    if (!worker) return;
    note(`${day}: employee ${who} is paid ${freq} from now on`);
    await changeFrequency(ask, worker.record.id, freq);
    // A new object, because the events of a firm are played again when a fault is explained and
    // must not change. The record stays the same one.
    workers.set(who, { ...worker, freq, hours });
  }

  async function happen(event: PhoneEvent): Promise<void> {
    switch (event.kind) {
      case "hired":
        return hire(event);
      case "salaried":
        note(`${event.day}: employee ${event.who} has a salary from now on`);
        // Changes the very record that `workers` holds, so `enter` and `payExtra` see the new
        // salary type at once. Somebody whose hiring was cut from the life is passed over.
        await workers
          .get(event.who)
          ?.record.set({ salaryType: "fixed", fixedSalary: 24_000 })
          .save();
        return;
      case "moved":
        return move(event);
      case "entered":
        return enter(event);
      case "left":
        return leave(event);
      case "hourlyAgain":
        note(`${event.day}: employee ${event.who} is paid by the hour again`);
        await workers.get(event.who)?.record.set({ salaryType: "hourly" }).save();
        return;
      case "payday":
        return pay(event);
      case "extra":
        return payExtra(event);
    }
  }

  // Sorting keeps the order of events on one day, with the firm's own before those of its ending.
  const events = [...firm.events, ...firm.ending].toSorted((a, b) => a.day.localeCompare(b.day));
  for (const event of events) {
    // Today's date is a setting of the whole process. It has to be set before the event, and the
    // events have to run one after another, or the server would work with another day.
    loadTestSettings({ ...SETTINGS, QUORVEX_TODAY: event.day });
    await happen(event);
  }

  // Judged period by period, so 4 hours too many in one week can't hide 4 too few in the next.
  // With 38 worked, 30 paid gives 8 "never paid", and 76 paid gives 38 "paid twice".
  for (const who of workers.keys())
    for (const start of ledger.periodsOf(who)) {
      const owed = ledger.owed(who, start);
      // Nothing can be taken off after the last payment.
      if (owed === 0 || (owed < 0 && leavers.has(who))) continue;
      const what = owed > 0 ? "hours never paid" : "hours paid twice";
      blame(who, what, `${Math.abs(owed)} of ${start}`);
    }
  // The Payroll page. Until the record says rightly which days a payday pays, typed hours can be for others.
  const { hoursWait = {} } = await ask<Pick<Company, "hoursWait">>(
    "GET",
    `/companies/${company.id}`,
  );
  // True if the company's record leads to the same first day that the last payday of this
  // frequency really paid. Without that payday or the worker, the check below is skipped.
  const areDaysSaid = (who: number) => {
    const freq = workers.get(who)?.freq;
    const last = firm.ending.findLast((one) => one.kind === "payday" && one.freq === freq);
    if (!freq || last?.kind !== "payday") return false;
    return daysPaidAfter(hoursWait[freq], last.payday, freq)?.start === last.pays.start;
  };
  const { items, earlier } = await pending(addDays(events.at(-1)?.day ?? "", 2));
  for (const { period, people } of [...items, ...earlier])
    for (const { employeeId, hours } of people) {
      const who = whoIs(employeeId);
      // Hours that are still owed wait rightly, and were blamed above if they should have been
      // paid. The fault here is a period that is fully paid and yet offered again.
      if (areDaysSaid(who) && ledger.owed(who, period.start ?? "") === 0)
        blame(who, "paid hours still wait", `${hours} of ${period.start}`);
    }
  return { payments, faults, log };
}
