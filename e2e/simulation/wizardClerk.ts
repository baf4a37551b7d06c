/** What the clerk does in the steps of the pay run wizard, where the program asks or says what to do. */
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { penceOf } from "@quorvex/rules/money/pounds";
import { sickTimeOf } from "@quorvex/rules/pay/payment/sickHours";
import {
  coverageOfRow,
  withPeriodsCovered,
} from "../../apps/desktop/src/features/payRunWizard/payment/coverage.ts";
import {
  applyHoliday,
  initialDraft,
  priceHoliday,
} from "../../apps/desktop/src/features/payRunWizard/holiday/holidayDraft.ts";
import { leavePayGoesOn } from "../../apps/desktop/src/features/payRunWizard/employees/leavePayGoesOn.ts";
import { withoutBasicPay } from "../../apps/desktop/src/features/payRunWizard/employees/withoutBasicPay.ts";
import { hasUsualPay } from "../../apps/desktop/src/features/payRunWizard/payment/followRecord.ts";
import { withLineTyped } from "../../apps/desktop/src/features/payRunWizard/payment/importedLines.ts";
import type { RunRow } from "../../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import type { WorkedRow } from "../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import {
  type RunSurroundings,
  workedRowsOf,
} from "../../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import * as wizard from "../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import type { Candidate } from "../../apps/desktop/src/features/payRunWizard/run/selection.ts";
import { texts } from "../../apps/desktop/src/features/payRunWizard/texts.ts";
import {
  acceptNotice,
  hoursNoticeOf,
} from "../../apps/desktop/src/features/payRunWizard/warnings/hoursNotice.ts";
import type { WarningName } from "../../apps/desktop/src/features/payRunWizard/warnings/warnings.ts";
import { isAboutDays } from "./judgement.ts";
import type { Ledger } from "./ledger.ts";
import { saidOf } from "./said.ts";
import type { Staff } from "./staff.ts";
import type { Between, Event, EventOf, Item } from "./story.ts";

interface Office {
  events: readonly Event[];
  staff: Staff;
  ledger: Ledger;
}

/** They remind the clerk that the last payment had no basic pay. */
const ASK_AFTER_UNPAID: readonly WarningName[] = ["payAgain", "leftOpen"];

/** Adds an amount to a payment. */
export function withItem(row: RunRow, item: Item, pounds: number): Partial<RunRow> {
  const { nonTaxOrNIC = [], fromNetPay = [], payrollGiving = null } = row.adjustments ?? {};
  const lineIn = (lines: readonly object[], label: string) => ({
    key: lines.length + 1,
    label,
    amount: pounds,
  });
  if (item === "courtOrder") {
    const line = lineIn(fromNetPay, "Court order");
    return { adjustments: { nonTaxOrNIC, fromNetPay: [...fromNetPay, line], payrollGiving } };
  }
  if (item === "expenses") {
    const line = lineIn(nonTaxOrNIC, "Expenses");
    return { adjustments: { nonTaxOrNIC: [...nonTaxOrNIC, line], fromNetPay, payrollGiving } };
  }
  return { [item]: (row[item] ?? 0) + pounds };
}

export function wizardClerkOf({ events, staff, ledger }: Office) {
  /** Bonuses that had to wait for the payday. */
  const postponed: Event[] = [];

  /** What the holiday panel shows of each employee. */
  let holidayFacts: ReadonlyMap<string, HolidayFacts> = new Map();

  /** Not by dates: the panel's pay period may not be the employer's. */
  function withHoliday(
    state: wizard.RunState,
    id: string,
    { days, hours }: EventOf<"holiday">,
  ): wizard.RunState {
    const row = state.rows.find((one) => one.id === id);
    const info = holidayFacts.get(id);
    if (!row || !info) return state;
    const length = days
      ? { mode: "days" as const, days, dayHours: hours / days }
      : { mode: "hours" as const, hours };
    const draft = { ...initialDraft(row, null, info), ...length };
    const priced = priceHoliday(draft, info, {}, row, periodRange(state.paymentDate, info.freq));
    return priced ? wizard.typed(state, id, (now) => applyHoliday(now, priced.holiday)) : state;
  }

  const hasRun = (day: Day) =>
    events.some(
      (event) => event.kind === "payday" && event.payday === day && event.fate !== "skipped",
    );

  /** What the clerk enters on step 2, for everybody or for one of them. */
  function entered(state: wizard.RunState, only?: string): wizard.RunState {
    let next = state;
    const here = [...events, ...postponed].filter((event) =>
      event.kind === "unpaid"
        ? event.isAnnounced && event.paydays.find(hasRun) === next.paymentDate
        : "payday" in event && event.payday === next.paymentDate,
    );
    for (const event of here) {
      if (!("who" in event)) continue;
      const id = staff.idOf(event.who);
      if (only && id !== only) continue;
      const isPaidAs = (type: string) =>
        next.rows.some((row) => row.id === id && row.salaryType === type);
      if (event.kind === "salary" && isPaidAs("fixed")) {
        next = wizard.typed(next, id, { salary: event.pounds });
      } else if (event.kind === "unpaid" && isPaidAs("fixed")) {
        next = wizard.typed(next, id, { salary: 0 });
      } else if (event.kind === "hours" && event.source === "typed" && isPaidAs("hourly")) {
        next = wizard.typed(next, id, { workingHours: event.hours });
      } else if (event.kind === "holiday" && isPaidAs("hourly")) {
        next = withHoliday(next, id, event);
      } else if (event.kind === "typed") {
        const { item, pounds } = event;
        next = wizard.typed(next, id, (row) => withItem(row, item, pounds));
      }
    }
    return next;
  }

  /** What somebody gets between the paydays. The box opens with the usual pay, which a forgotten payday still owes. */
  function typedBetween(state: wizard.RunState, payment: Between): wizard.RunState {
    const { who, item } = payment;
    if (item === "forgotten") {
      const row = state.rows.find(({ id }) => id === staff.idOf(who));
      return row ? basicPayTyped(state, row, payment.missed) : state;
    }
    const { pounds } = payment;
    return wizard.typed(state, staff.idOf(who), (row) => {
      const basicPay = item === "owed" ? pounds : 0;
      const typed =
        row.salaryType === "fixed"
          ? { salary: basicPay }
          : { workingHours: Math.round((basicPay * 100) / (row.hourlyPrice || 1)) / 100 };
      return { ...typed, ...(item !== "owed" && withItem(row, item, pounds)) };
    });
  }

  /** True if the money has to wait for the payday, because the program refuses it or says that the salary couldn't follow. */
  function waits(worked: WorkedRow, item: Between["item"]): boolean {
    const names = saidOf(worked, "details").map(({ name }) => name);
    const isAsked = (some: readonly WarningName[]) => names.some((name) => some.includes(name));
    if (worked.refusal !== null || isAsked(["onlyPayment"])) return true;
    // What is paid is for another payday, as the clerk knows.
    if (item === "forgotten") return false;
    // The clerk wants to pay this amount alone.
    return (
      Boolean(worked.summary?.sspPeriod) ||
      isAsked(["leftOpen", "missed"]) ||
      (item !== "owed" && isAsked(["tooSoon"]))
    );
  }

  /** People who had only a bonus in this period. The list of employees says how to pay the rest. */
  function basicPayTicked(state: wizard.RunState, listed: readonly Candidate[]): wizard.RunState {
    const left = listed.filter(({ id }) => !state.ticks.has(id));
    const without = withoutBasicPay(left, state.paymentDate, texts.en, state.candidates);
    const named = new Set(without.map((one) => one.id));
    let next = state;
    for (const { id, extraOffer } of left) {
      if (!named.has(id) || ledger.clerk.isUnpaid(staff.whoIs(id), state.paymentDate)) continue;
      if (extraOffer?.ok) next = wizard.ticked(next, id, "extra");
      else ledger.payLater(staff.whoIs(id), state.paymentDate);
    }
    return next;
  }

  /** Leavers whose leave pay goes on. The office ends the leave in the record if it doesn't. */
  function leaversTicked(state: wizard.RunState, listed: readonly Candidate[]): wizard.RunState {
    const owed = leavePayGoesOn(listed, state.paymentDate, texts.en);
    const ids = new Set(owed.flatMap(({ id }) => id ?? []));
    return [...ids].reduce((next, id) => wizard.ticked(next, id, "normal"), state);
  }

  /** An extra payment has no basic pay by itself. */
  function basicPayTyped(
    state: wizard.RunState,
    { id, supplementary, salaryType, hourlyPrice }: RunRow,
    payday = state.paymentDate,
  ): wizard.RunState {
    if (!supplementary) return state;
    const pence = ledger.clerk.basicPay(staff.whoIs(id), payday);
    const workingHours = Math.round(pence / (hourlyPrice || 1)) / 100;
    // Files don't reach extra payments.
    const overtimePay = ledger.clerk.overtimePay(staff.whoIs(id), state.paymentDate) / 100;
    const basicPay = salaryType === "fixed" ? { salary: pence / 100 } : { workingHours };
    return wizard.typed(state, id, { ...basicPay, overtimePay });
  }

  /** Hours that can be reduced for sick days with one click. */
  function withHoursReduced(state: wizard.RunState, worked: readonly WorkedRow[]): wizard.RunState {
    let next = state;
    for (const one of worked) {
      const { id } = one.row;
      const notice = hoursNoticeOf(one);
      const isEntered = events.some(
        (event) =>
          event.kind === "hours" &&
          event.payday === state.paymentDate &&
          event.day <= one.basis.today &&
          event.hours !== one.facts?.hoursTotal &&
          staff.idOf(event.who) === id,
      );
      // Holiday that is owed on leaving comes on top of the hours.
      const isOwed = events.some(
        (event) =>
          event.kind === "holiday" &&
          event.isOwed &&
          event.payday === state.paymentDate &&
          staff.idOf(event.who) === id,
      );
      // An early payday asks about the sick days of the month before. If that month's hours were entered, they are right.
      const sickTime = one.payment && sickTimeOf(one.payment.payroll.payment);
      const isForOtherDays =
        sickTime !== null && ledger.clerk.hadEnteredHours(staff.whoIs(id), sickTime);
      const isRight =
        isEntered || isOwed || isForOtherDays || ledger.clerk.isOnTimesheet(staff.whoIs(id));
      if (notice && !isRight) next = wizard.typed(next, id, (row) => acceptNotice(row, notice));
    }
    return next;
  }

  /** Hours that were typed, or are in a file, are right as they are. */
  const hasOtherHours = (id: string, payday: Day) =>
    events.some(
      (event) =>
        event.kind === "hours" &&
        event.source !== "phone" &&
        event.payday === payday &&
        staff.idOf(event.who) === id,
    );

  /** Edits the imported hours. The ledger has priced the overtime when it was entered. */
  function withNormalHours(
    state: wizard.RunState,
    id: string,
    { rate, off = 0 }: { rate?: number; off?: number },
  ): wizard.RunState {
    if (!state.rows.find((one) => one.id === id)?.hourLines) return state;
    return wizard.typed(state, id, (row) =>
      (row.hourLines ?? []).reduce((now, line, index) => {
        const hours = Math.round(Math.max(0, (line.hours ?? 0) - off) * 100) / 100;
        return line.kind === "normal"
          ? withLineTyped(now, index, { hours, rate: rate ?? line.rate ?? 0 })
          : now;
      }, row),
    );
  }

  /** The hours of sick days come off the hours, or off the salary that has taken their place. */
  function withoutSickHours(state: wizard.RunState, id: string, pence: number): wizard.RunState {
    const row = state.rows.find((one) => one.id === id);
    if (row?.salaryType === "fixed") {
      return wizard.typed(state, id, { salary: Math.max(0, penceOf(row.salary) - pence) / 100 });
    }
    const off = Math.round(pence / (row?.hourlyPrice || 1)) / 100;
    // Otherwise the clerk has worked out the hours already.
    const isEntered = ledger.clerk.hasEnteredPay(staff.whoIs(id), state.paymentDate);
    if (row?.hourLines || !isEntered) return withNormalHours(state, id, { off });
    return wizard.typed(state, id, ({ workingHours }) => ({
      workingHours: Math.round(Math.max(0, (workingHours ?? 0) - off) * 100) / 100,
    }));
  }

  /** The clerk follows the review where it says what to do. */
  function heeded(state: wizard.RunState, worked: readonly WorkedRow[]): wizard.RunState {
    let next = state;
    for (const one of worked) {
      const { row, facts } = one;
      const names = saidOf(one, "details").map(({ name }) => name);
      const ofPhone = one.owedHours.find(({ isOwn }) => isOwn);
      if (ofPhone && !hasOtherHours(row.id, state.paymentDate)) {
        next = wizard.typed(next, row.id, { workingHours: ofPhone.hours });
      }
      const who = staff.whoIs(row.id);
      // The payday after a bonus was skipped.
      if (names.includes("leftOpen")) ledger.payLater(who, state.paymentDate);
      const part = ledger.clerk.partPay(who, state.paymentDate, names.some(isAboutDays));
      if (part) next = wizard.typed(next, row.id, part);
      if (
        row.salaryType === "fixed" &&
        ledger.clerk.isUnpaid(who, state.paymentDate) &&
        names.some((name) => isAboutDays(name) || ASK_AFTER_UNPAID.includes(name))
      ) {
        next = wizard.typed(next, row.id, { salary: 0 });
      }
      if (names.includes("keptHours")) {
        next = withoutSickHours(next, row.id, ledger.clerk.paidForSickHours(who));
      }
      if (names.includes("leaver") && ledger.clerk.isLastPayment(who, state.paymentDate)) {
        next = wizard.typed(next, row.id, { finalPayment: true });
      }
      const coverage = facts && coverageOfRow(row, facts, state.paymentDate);
      // Pay that is kept from a run made again was entered for its own period.
      const isKept = row.recordChanged === true;
      if (
        names.includes("missed") &&
        ledger.clerk.hasMissedPay(who, state.paymentDate) &&
        !part &&
        !isKept &&
        facts &&
        coverage?.allowMulti
      ) {
        next = wizard.typed(next, row.id, (now) =>
          withPeriodsCovered(now, facts, state.paymentDate, coverage.maxPeriodsCovered),
        );
      }
    }
    return next;
  }

  /** Sick days come off a typed salary too. The clerk looks at what is left, and types more until that is right. */
  function withSickDaysAllowed(
    state: wizard.RunState,
    worked: readonly WorkedRow[],
    basis: RunSurroundings,
  ): wizard.RunState {
    let next = state;
    for (const one of worked) {
      const { id } = one.row;
      const names = saidOf(one, "details").map(({ name }) => name);
      const due = ledger.clerk.basicPayLeft(staff.whoIs(id), state.paymentDate);
      if (due === null || !names.includes("sickDaysOffTypedSalary")) continue;
      let before: { typed: number; left: number } | null = null;
      for (let attempts = 0; attempts < 4; attempts += 1) {
        const rows = next.rows.filter((row) => row.id === id);
        const [now] = workedRowsOf({ ...next, rows }, basis);
        const { basicPay = 0, sickDeduction = 0 } = now?.summary ?? {};
        const [left, typed] = [penceOf(basicPay - sickDeduction), now?.row.salary ?? 0];
        // With nothing left, the program takes off what it can.
        if (left === due || left <= 0) break;
        // Days of this period take a share of the salary, and earlier ones a fixed sum. A salary of 0 has no sick pay beside it.
        const guess = due > 0 ? left / typed : 100;
        const byPound: number =
          before && typed !== before.typed ? (left - before.left) / (typed - before.typed) : guess;
        before = { typed, left };
        // Whole days come off, so a rest can stay whatever is typed but 0.
        const isNothing = due === 0 && attempts === 3;
        const salary = isNothing ? 0 : Math.round((typed + (due - left) / byPound) * 100) / 100;
        next = wizard.typed(next, id, { salary });
      }
    }
    return next;
  }

  /** Sick pay counts as earnings, and the pay of a leave doesn't (Attachment of Earnings Act 1971, s. 24). */
  function withCourtOrders(state: wizard.RunState, worked: readonly WorkedRow[]): wizard.RunState {
    let next = state;
    for (const one of worked) {
      const { id, adjustments } = one.row;
      const order = ledger.clerk.standingOrderOn(staff.whoIs(id), state.paymentDate);
      const { basicPay = 0, sickDeduction = 0, sspPeriod = 0 } = one.summary ?? {};
      const isPaid = basicPay - sickDeduction + sspPeriod > 0;
      const { fromNetPay = [] } = adjustments ?? {};
      const isAsked = saidOf(one, "details").some(({ name }) => name === "endedDeductions");
      if (order && isPaid && fromNetPay.length === 0 && (order.isNew || isAsked)) {
        next = wizard.typed(next, id, (row) => withItem(row, "courtOrder", order.pounds));
      }
      // A leave that was entered since then has taken the place of the salary.
      const typed = fromNetPay.findLast(({ amount }) => amount === order?.pounds);
      if (adjustments && typed && !isPaid) {
        const others = fromNetPay.filter((line) => line !== typed);
        next = wizard.typed(next, id, { adjustments: { ...adjustments, fromNetPay: others } });
      }
    }
    return next;
  }

  /** What the clerk knows of missed months, and what the program asks about them. */
  function withSalaryForSeveral(
    state: wizard.RunState,
    worked: readonly WorkedRow[],
  ): wizard.RunState {
    let next = state;
    for (const one of worked) {
      const { id, periodsCovered } = one.row;
      const isAsked = saidOf(one, "details").some(({ name }) => name === "payBesideLeave");
      const terms = { periodsCovered, isAsked };
      const salary = ledger.clerk.salaryForSeveral(staff.whoIs(id), state.paymentDate, terms);
      if (salary !== null) next = wizard.typed(next, id, { salary });
    }
    return next;
  }

  /** The clerk goes through these payments and does what the program says. */
  function checked(
    state: wizard.RunState,
    ids: ReadonlySet<string>,
    basis: RunSurroundings,
  ): wizard.RunState {
    const rowsOf = (now: wizard.RunState) =>
      workedRowsOf(now, basis).filter(({ row }) => ids.has(row.id));
    const reduced = withHoursReduced(state, rowsOf(state));
    const next = heeded(reduced, rowsOf(reduced));
    // A payment that covers missed periods leaves the sick days to the next one, and the program offers their hours back.
    const covering = rowsOf(next).filter(({ row }) => row.periodsCovered > 1);
    const restored = withHoursReduced(withSalaryForSeveral(next, covering), covering);
    const allowed = withSickDaysAllowed(restored, rowsOf(restored), basis);
    return withCourtOrders(allowed, rowsOf(allowed));
  }

  /** Imported hours keep their rate, and the review says so. */
  function withNewRate(state: wizard.RunState, id: string): wizard.RunState {
    const rate = state.candidates.find((one) => one.id === id)?.facts.hourlyPrice;
    const { recordChanged } = state.rows.find((one) => one.id === id) ?? {};
    // A salary has none.
    return recordChanged && rate ? withNormalHours(state, id, { rate }) : state;
  }

  /** The clerk enters a payment anew whose basic pay was worked out on another record. */
  function retyped(state: wizard.RunState, { row, ...worked }: WorkedRow): wizard.RunState {
    const { id, recordChanged, supplementary, periodsCovered } = row;
    const isOwn = ledger.clerk.hasEnteredPay(staff.whoIs(id), state.paymentDate);
    const isRight =
      !recordChanged && periodsCovered === 1 && (isOwn || hasUsualPay({ row, ...worked }));
    const candidate = state.candidates.find((one) => one.id === id);
    if (supplementary) return basicPayTyped(state, row);
    if (isRight || !candidate) return state;
    return withNewRate(entered(wizard.added(wizard.removed(state, id), candidate), id), id);
  }

  return {
    readHolidayFacts: (facts: typeof holidayFacts) => (holidayFacts = facts),
    /** A bonus that has to wait for the payday. */
    postpone: (event: Event) => postponed.push(event),
    entered,
    typedBetween,
    waits,
    basicPayTicked,
    leaversTicked,
    basicPayTyped,
    checked,
    retyped,
  };
}
