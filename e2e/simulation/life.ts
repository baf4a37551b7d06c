/**
 * Plays a story on a real API. Records change through their routes, and each payday goes the fast way through the
 * wizard: "Select all, Next, Next, Send". The clerk does what the review says where that is a matter of one click or
 * one amount.
 */
import type { UploadResult } from "@quorvex/contracts/api/timesheetImports";
import type { ColumnMapping, ImportApplied } from "@quorvex/contracts/hoursImport";
import type { P60Figures } from "@quorvex/contracts/p60";
import type { PayFrequencyPlan } from "@quorvex/contracts/payFrequencyPlan";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollView } from "@quorvex/contracts/payRunViews";
import type { SickDayOutcome } from "@quorvex/contracts/statutoryPay";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { penceOf } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { type TestApi, startTestApi } from "@quorvex/server/test/api";
import { uploadHours } from "@quorvex/server/test/hoursFiles";
import { signedIn, type SignedInOwner } from "@quorvex/server/test/people";
import { EMPLOYER_REFERENCES } from "@quorvex/server/test/reportableRuns";
import { loadTestSettings } from "@quorvex/server/test/settings";
import { savePhoneEntry } from "@quorvex/server/workforce/hoursImport/phoneEntries";
import {
  coverageOfRow,
  withPeriodsCovered,
} from "../../apps/desktop/src/features/payRunWizard/payment/coverage.ts";
import {
  enteredByEmployee,
  phoneImportsOf,
} from "../../apps/desktop/src/features/payRunWizard/payment/phoneHours.ts";
import { leavePayGoesOn } from "../../apps/desktop/src/features/payRunWizard/employees/leavePayGoesOn.ts";
import { withoutBasicPay } from "../../apps/desktop/src/features/payRunWizard/employees/withoutBasicPay.ts";
import { hasUsualPay } from "../../apps/desktop/src/features/payRunWizard/payment/followRecord.ts";
import type { Facts, RunRow } from "../../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import { changedPayments } from "../../apps/desktop/src/features/payRunWizard/run/changedPayments.ts";
import {
  type Candidate,
  isBulkSelectable,
} from "../../apps/desktop/src/features/payRunWizard/run/selection.ts";
import type { WorkedRow } from "../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import type { KeptRun } from "../../apps/desktop/src/features/payRunWizard/run/madeAgain.ts";
import {
  newPayRunOf,
  type RunSurroundings,
  workedRowsOf,
} from "../../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import * as wizard from "../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { texts } from "../../apps/desktop/src/features/payRunWizard/texts.ts";
import {
  acceptNotice,
  hoursNoticeOf,
} from "../../apps/desktop/src/features/payRunWizard/warnings/hoursNotice.ts";
import {
  type FoundWarning,
  warningsOf,
} from "../../apps/desktop/src/features/payRunWizard/warnings/warnings.ts";
import { brokenInvariants } from "../../packages/rules/test/brokenInvariants.ts";
import { EMPLOYERS } from "./employer.ts";
import { type Fault, isAboutDays, type Payslip, type YearFigures } from "./judgement.ts";
import { openLedger, type PaidRun } from "./ledger.ts";
import { openRecord, type Said } from "./record.ts";
import { changeOf, formOf, payrollIdOf, type SickRecord } from "./records.ts";
import { isReportable, Refused, reportedIn, yearOfP60 } from "./reports.ts";
import type { Event, Group, Story } from "./story.ts";

/** A story makes more requests in a minute than an office does in a day. */
const SETTINGS = {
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

type EventOf<Kind extends Event["kind"]> = Extract<Event, { kind: Kind }>;
type Ask = <Data>(method: string, path: string, body?: object) => Promise<Data>;

/** A week 1 or month 1 basis ends with its tax year, and the server stamps it with the real time. */
const stampTaxBasis = (_id: string, day: Day) =>
  Employees.updateOne({ _id }, { basisNonCumulativeSetAt: new Date(day) });

/** A warning can have several sentences. */
function sumsOf(found: readonly FoundWarning[]): Map<string, number> {
  const sums = new Map<string, number>();
  for (const { name, pence = 0 } of found) sums.set(name, (sums.get(name) ?? 0) + pence);
  return sums;
}

/** A stored run, with the wizard's rows that it came from. */
interface Sent {
  id: string;
  payrolls: readonly PayrollView[];
  worked: readonly WorkedRow[];
  /** The rows as the clerk found them. */
  found: readonly WorkedRow[];
}

/** Returns the answer's `data`, or all of it where a route has none. */
function askerOf(api: TestApi, token: string): Ask {
  return async <Data>(method: string, path: string, body?: object) => {
    const answer = await api.call(method, path, { token, ...(body && { body }) });
    if (answer.status >= 400) {
      throw new Refused(`${method} ${path}: ${answer.status} ${JSON.stringify(answer.body)}`);
    }
    const all = answer.body as { data?: Data };
    return all.data ?? (all as Data);
  };
}

/** The company's staff, by their number in the story. */
class Staff {
  readonly #ids = new Map<number, string>();
  readonly #sickness = new Map<number, { weekdays: readonly number[]; days: Map<Day, object> }>();

  readonly #ask: Ask;
  readonly #companyId: string;

  constructor(ask: Ask, companyId: string) {
    this.#ask = ask;
    this.#companyId = companyId;
  }

  has = (who: number): boolean => this.#ids.has(who);
  idOf = (who: number): string => this.#ids.get(who) ?? "";
  whoIs = (id: unknown): number =>
    [...this.#ids].find(([, one]) => one === idText(id as string))?.[0] ?? -1;
  all = (): readonly [number, string][] => [...this.#ids];

  async record(event: Event): Promise<void> {
    if (event.kind === "hired") {
      const form = { companyId: this.#companyId, ...formOf(event.who, event.person) };
      const { _id } = await this.#ask<{ _id: string }>("POST", "/employees", form);
      this.#ids.set(event.who, _id);
      await stampTaxBasis(_id, event.day);
    }
    if (!("who" in event)) return;
    const id = this.idOf(event.who);
    if (event.kind === "paidMonthly") await this.#payMonthly(id);
    const changed = changeOf(event, this.#sickRecordAfter(event));
    if (changed) await this.#ask("PUT", `/employees/${id}${changed.path}`, changed.body);
    if (event.kind === "newTaxCode") await stampTaxBasis(id, event.day);
  }

  /** With everything that the plan asks to confirm. */
  async #payMonthly(id: string): Promise<void> {
    const path = `/employees/${id}/pay-frequency`;
    const { plan } = await this.#ask<{ plan: PayFrequencyPlan }>("GET", `${path}/plan?to=M1`);
    const acknowledged = plan.warnings.flatMap(({ code, mustAck }) => (mustAck ? code : []));
    await this.#ask("PUT", path, { to: "M1", expectedRev: plan.rev, acknowledged });
  }

  #sickRecordAfter(event: Event & { who: number }): SickRecord {
    const known = this.#sickness.get(event.who) ?? { weekdays: [1, 2, 3, 4, 5], days: new Map() };
    this.#sickness.set(event.who, known);
    if (event.kind === "newWeekdays") known.weekdays = event.weekdays;
    if (event.kind === "notSick") known.days.delete(event.start);
    if (event.kind === "sick") {
      const { start, end, awe } = event;
      known.days.set(start, { start, end, manualAwe: awe / 100 });
    }
    return { qualifyingDays: known.weekdays, absences: [...known.days.values()] };
  }
}

const OVERTIME = { target: "hours", kind: "overtime", multiplier: 1.5 } as const;

const withOvertime = (mapping: ColumnMapping): ColumnMapping => ({
  ...mapping,
  columns: [
    ...mapping.columns.filter(({ source }) => source !== "Overtime"),
    { source: "Overtime", ...OVERTIME },
  ],
});

/** Hours from files and from the employer's phone, as the run takes them. */
class Hours {
  readonly #api: TestApi;
  readonly #office: SignedInOwner;
  readonly #ask: Ask;
  readonly #staff: Staff;

  constructor(api: TestApi, office: SignedInOwner, ask: Ask, staff: Staff) {
    this.#api = api;
    this.#office = office;
    this.#ask = ask;
    this.#staff = staff;
  }

  get #path(): string {
    return `/timesheet-imports/company/${this.#office.company.id}`;
  }

  async enterOnPhone({ who, payday, hours }: EventOf<"hours">, group: Group): Promise<void> {
    const { company, user } = this.#office;
    const period = { freq: group, ...periodRange(payday, group), arrears: 0 } as const;
    const employee = await Employees.findById(this.#staff.idOf(who)).orFail();
    await savePhoneEntry(
      { companyId: company._id, uploadedBy: user._id, period },
      { employeeId: employee._id, name: "Joan", centi: Math.round(hours * 100) },
    );
  }

  pending = (payday: Day) =>
    this.#ask<Parameters<typeof phoneImportsOf>[0] & object>(
      "GET",
      `${this.#path}/mobile/pending?payDate=${payday}`,
    );

  async #taken(state: wizard.RunState, importId: string, isFromPhone: boolean) {
    const path = `${this.#path}/${importId}/apply`;
    const { rows, skipped } = await this.#ask<ImportApplied>("POST", path, {});
    const fileName = isFromPhone ? "Phone" : "hours.csv";
    return rows.length > 0
      ? wizard.hoursTaken(state, rows, { importId, fileName, isFromPhone, skipped })
      : state;
  }

  /** The employer's file, mapped as the desktop proposes, or with its overtime. */
  async ofFile(
    state: wizard.RunState,
    group: Group,
    lines: readonly EventOf<"hours">[],
  ): Promise<wizard.RunState> {
    if (lines.length === 0) return state;
    const hasOvertime = lines.some(({ overtime }) => overtime !== undefined);
    const rows = lines.map(({ who, hours, overtime = 0 }) =>
      [payrollIdOf(who), hours, ...(hasOvertime ? [overtime] : [])].join(","),
    );
    const file = [`Payroll ID,Hours${hasOvertime ? ",Overtime" : ""}`, ...rows, ""].join("\n");
    const { paymentDate: payDate } = state;
    const sent = await uploadHours(this.#api, this.#office, { file, payDate, freq: group });
    const { import: stored, suggestion } = (sent.body as { data: UploadResult }).data;
    const importId = idText(stored._id);
    const { start, end } = periodRange(payDate, group);
    const isMapped = hasOvertime && lines.some(({ source }) => source === "mapped file");
    const mapping = isMapped ? withOvertime(suggestion.mapping) : suggestion.mapping;
    const input = { mapping, start, end, freq: group };
    await this.#ask("POST", `${this.#path}/${importId}/map`, input);
    return this.#taken(state, importId, false);
  }

  /** What the employer entered for the payday's own period. */
  async ofPhone(state: wizard.RunState): Promise<wizard.RunState> {
    const { items } = await this.pending(state.paymentDate);
    let next = state;
    for (const { importId } of items) next = await this.#taken(next, importId, true);
    return next;
  }
}

/** Each company has a PAYE scheme of its own, in which NI numbers are unique. */
let played = 0;

export async function play(api: TestApi, { seed, employer, events }: Story): Promise<Outcome> {
  const office = await signedIn("agent");
  const { company, token } = office;
  played += 1;
  await company.set({ ...EMPLOYER_REFERENCES, payeReference2: `S${played}` }).save();
  const ask = askerOf(api, token);
  const staff = new Staff(ask, company.id);
  const hours = new Hours(api, office, ask, staff);
  const ledger = openLedger(EMPLOYERS[employer]);
  const warnings = new Map<string, number>();
  const faults: Fault[] = [];
  const record = openRecord(seed, employer);
  const past = new Set<Event>();
  let payments = 0;

  const runs = `/payroll/company/${company.id}`;
  const employees = () => ask<Facts[]>("GET", `/employees/company/${company.id}/payroll-create`);

  /** Bonuses that had to wait for the payday. */
  const postponed: Event[] = [];

  /** What the clerk enters on step 2, for everybody or for one of them. */
  function entered(state: wizard.RunState, only?: string): wizard.RunState {
    let next = state;
    const here = [...events, ...postponed].filter(
      (event) => "payday" in event && event.payday === next.paymentDate,
    );
    for (const event of here) {
      if (!("who" in event)) continue;
      const id = staff.idOf(event.who);
      if (only && id !== only) continue;
      const isPaidAs = (type: string) =>
        next.rows.some((row) => row.id === id && row.salaryType === type);
      if (event.kind === "salary" && isPaidAs("fixed")) {
        next = wizard.typed(next, id, { salary: event.pounds });
      } else if (event.kind === "hours" && event.source === "typed" && isPaidAs("hourly")) {
        next = wizard.typed(next, id, { workingHours: event.hours });
      } else if (event.kind === "typed") {
        const { item, pounds } = event;
        next = wizard.typed(next, id, (row) => {
          if (item !== "courtOrder") return { [item]: (row[item] ?? 0) + pounds };
          const { nonTaxOrNIC = [], fromNetPay = [], payrollGiving = null } = row.adjustments ?? {};
          const line = { key: fromNetPay.length + 1, label: "Court order", amount: pounds };
          return { adjustments: { nonTaxOrNIC, fromNetPay: [...fromNetPay, line], payrollGiving } };
        });
      }
    }
    return next;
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
    const isAll = listed.every((one) => withHours.ticks.has(one.id));
    const ticked = isAll ? withHours : wizard.allToggled(withHours, listed);
    // Late hours from the phone also tick people whose payday is another.
    const others = withHours.candidates.filter(
      (one) => !listed.includes(one) || !ledger.clerk.isPaidYet(staff.whoIs(one.id), payday),
    );
    const paid = others.reduce((next, { id }) => wizard.ticked(next, id, null), ticked);
    const withOthers = leaversTicked(basicPayTicked(paid, listed), listed);
    const prepared = entered(wizard.rowsPrepared(withOthers));
    return prepared.rows.reduce(basicPayTyped, prepared);
  }

  /** People who had only a bonus in this period. The list of employees says how to pay the rest. */
  function basicPayTicked(state: wizard.RunState, listed: readonly Candidate[]): wizard.RunState {
    const left = listed.filter(({ id }) => !state.ticks.has(id));
    const named = new Set([...withoutBasicPay(left, state.paymentDate, texts.en).values()].flat());
    let next = state;
    for (const { id, name, extraOffer } of left) {
      if (!named.has(name)) continue;
      if (extraOffer?.ok) next = wizard.ticked(next, id, "extra");
      else ledger.payLater(staff.whoIs(id), state.paymentDate);
    }
    return next;
  }

  /** Leavers whose leave pay goes on. The office ends the leave in the record if it doesn't. */
  function leaversTicked(state: wizard.RunState, listed: readonly Candidate[]): wizard.RunState {
    const named = new Set([...leavePayGoesOn(listed, state.paymentDate, texts.en).values()].flat());
    return listed
      .filter(({ name }) => named.has(name))
      .reduce((next, { id }) => wizard.ticked(next, id, "normal"), state);
  }

  /** An extra payment has no basic pay by itself. */
  function basicPayTyped(
    state: wizard.RunState,
    { id, supplementary, salaryType, hourlyPrice }: RunRow,
  ): wizard.RunState {
    if (!supplementary) return state;
    const pence = ledger.clerk.basicPay(staff.whoIs(id), state.paymentDate);
    const workingHours = Math.round(pence / (hourlyPrice || 1)) / 100;
    return wizard.typed(
      state,
      id,
      salaryType === "fixed" ? { salary: pence / 100 } : { workingHours },
    );
  }

  function payslipOf(
    who: number,
    payroll: PayrollView,
    reported: Payslip["reported"],
    worked: WorkedRow | undefined,
    questions: Payslip["questions"],
  ): Payslip {
    const found = worked ? warningsOf(worked, "review", texts.en) : [];
    const { payment, additions = {}, deductions = {} } = payroll;
    const { sickDays = [], period } = payment;
    const earlier = sickDays.filter(({ day }) => day < (period?.start ?? ""));
    const daysOf = (some: typeof earlier, wanted: SickDayOutcome) =>
      some.flatMap(({ day, outcome }) => (outcome === wanted ? day : []));
    const leaves = [
      payment.smpPeriod,
      payment.sapPeriod,
      payment.sppPeriod,
      payment.shPPPeriod,
      payment.spbpPeriod,
      payment.sncpPeriod,
    ];
    return {
      who,
      gross: penceOf(payroll.grossSalary),
      extras: {
        bonus: penceOf(additions.bonus),
        overtimePay: penceOf(additions.overtimePay),
        commission: penceOf(additions.commission),
        courtOrder: penceOf(payment.dednsFromNetPay),
      },
      sickPay: penceOf(payment.sspPeriod),
      leavePay: leaves.reduce<number>((sum, pounds) => sum + penceOf(pounds), 0),
      tax: penceOf(deductions.incomeTax),
      ni: penceOf(deductions.nino),
      employerNi: penceOf(payroll.employerNIC),
      loan: penceOf(deductions.studentLoan) + penceOf(deductions.pgLoan),
      periodsCovered: payment.periodsCovered ?? 1,
      earlierSickDays: {
        waiting: daysOf(earlier, "open"),
        withoutDeduction: daysOf(
          earlier.filter(({ takenPence }) => !takenPence),
          "paid",
        ),
        named: daysOf(earlier, "named"),
        removed: daysOf(sickDays, "removed"),
      },
      isExtra: payment.supplementary === true,
      hasTypedPay: (payment.typedPay?.workingHours ?? payment.typedPay?.salary) !== undefined,
      reported,
      questions,
      warnings: sumsOf(found),
      unusedHours: worked?.unusedHours ?? [],
    };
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
      if (notice && !isEntered) next = wizard.typed(next, id, (row) => acceptNotice(row, notice));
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

  /** The clerk follows the review where it says what to do. */
  function heeded(state: wizard.RunState, worked: readonly WorkedRow[]): wizard.RunState {
    let next = state;
    for (const one of worked) {
      const { row, facts } = one;
      const names = warningsOf(one, "details", texts.en).map(({ name }) => name);
      const ofPhone = one.unusedHours.find(({ end }) => end >= state.paymentDate);
      if (ofPhone && !hasOtherHours(row.id, state.paymentDate)) {
        next = wizard.typed(next, row.id, { workingHours: ofPhone.hours });
      }
      const who = staff.whoIs(row.id);
      const part = ledger.clerk.partPay(who, state.paymentDate, names.some(isAboutDays));
      if (part) next = wizard.typed(next, row.id, part);
      if (names.includes("leaver") && ledger.clerk.isLastPayment(who, state.paymentDate)) {
        next = wizard.typed(next, row.id, { finalPayment: true });
      }
      const coverage = facts && coverageOfRow(row, facts, state.paymentDate);
      // Pay that is kept from a run made again was entered for its own period.
      const isKept = row.recordChanged === true;
      if (
        names.includes("missed") &&
        ledger.clerk.hasBeenPaid(who) &&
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
      const names = warningsOf(one, "details", texts.en).map(({ name }) => name);
      const due = ledger.clerk.basicPayLeft(staff.whoIs(id), state.paymentDate);
      // With nothing left, the program takes off what it can.
      if (!due || !names.includes("sickDaysOffTypedSalary")) continue;
      for (let attempts = 0; attempts < 3; attempts += 1) {
        const rows = next.rows.filter((row) => row.id === id);
        const [now] = workedRowsOf({ ...next, rows }, basis);
        const { basicPay = 0, sickDeduction = 0 } = now?.summary ?? {};
        const [left, typed] = [penceOf(basicPay - sickDeduction), now?.row.salary ?? 0];
        if (left === due || left <= 0) break;
        next = wizard.typed(next, id, { salary: Math.round((typed * due * 100) / left) / 100 });
      }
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
    return withSickDaysAllowed(next, rowsOf(next), basis);
  }

  /** The clerk enters a payment anew whose basic pay was worked out on another record. */
  function retyped(state: wizard.RunState, { row, ...worked }: WorkedRow): wizard.RunState {
    const { id, recordChanged, supplementary } = row;
    const isOwn = ledger.clerk.hasEnteredPay(staff.whoIs(id), state.paymentDate);
    const isRight = !recordChanged && (isOwn || hasUsualPay({ row, ...worked }));
    const candidate = state.candidates.find((one) => one.id === id);
    if (supplementary) return basicPayTyped(state, row);
    if (isRight || !candidate) return state;
    return entered(wizard.added(wizard.removed(state, id), candidate), id);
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
      const hasCause = meanwhile.some((event) => "who" in event && event.who === who);
      if (isNamed ? hasCause : !isOther) continue;
      const [expected, found] = isNamed ? ["none", "named"] : ["named", "none"];
      faults.push({ who, payday, what: "changed payment", expected, found, warnings: [] });
    }
    if (changed.length === 0) return { state: now, changed };
    const ids = new Set(changed.map(({ row }) => row.id));
    return { state: checked(changed.reduce(retyped, now), ids, basis), changed };
  }

  /** The review names the first day of a leave that is paid here. The clerk knows better how far the others have paid. */
  async function withLeavesCorrected(
    state: wizard.RunState,
    found: readonly WorkedRow[],
  ): Promise<wizard.RunState> {
    const asked = found.filter((one) =>
      warningsOf(one, "details", texts.en).some(({ name }) => name === "leaveGoesOn"),
    );
    const leaves = asked.flatMap(({ row }) => ledger.clerk.leavePaidElsewhere(staff.whoIs(row.id)));
    for (const event of leaves) await staff.record(event);
    return leaves.length > 0 ? wizard.recordsChanged(state, await employees()) : state;
  }

  async function basisOn(payday: Day, today: Day): Promise<RunSurroundings> {
    const phone = await hours.pending(payday);
    const entries = enteredByEmployee(phoneImportsOf(phone), phone.notWorked);
    return { rates: config, today, t: texts.en, entered: entries };
  }

  /** Sends the run. Null if nobody is in it. */
  async function send(prepared: wizard.RunState, today: Day): Promise<Sent | null> {
    const basis = await basisOn(prepared.paymentDate, today);
    const first = workedRowsOf(prepared, basis);
    const all = new Set(first.map(({ row }) => row.id));
    const corrected = await withLeavesCorrected(prepared, first);
    const { state, changed } = await readAgain(checked(corrected, all, basis), basis);
    const found = first.map((one) => changed.find(({ row }) => row.id === one.row.id) ?? one);
    return store(state, found, basis);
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
    const body = newPayRunOf(state, worked, company);
    if (body.employees.length === 0) return null;
    const { batch, payrolls } = await ask<{ batch: { _id: string }; payrolls: PayrollView[] }>(
      "POST",
      `${runs}/multi`,
      body,
    );
    return { id: batch._id, payrolls, worked, found };
  }

  /** The run as the ledger reads it. */
  async function paidRunOf(
    { id, payrolls, worked, found }: Sent,
    group: Group,
    payday: Day,
  ): Promise<PaidRun> {
    const reported = await reportedIn(id);
    const refused = worked.flatMap(({ row, refusal }) =>
      refusal ? [[staff.whoIs(row.id), refusal.code] as const] : [],
    );
    const rows = new Map(worked.map((one) => [one.row.id, one]));
    const payslips = payrolls.map((payroll) => {
      const who = staff.whoIs(payroll.employee);
      const form = reported.get(payrollIdOf(who)) ?? null;
      const employeeId = staff.idOf(who);
      const first = found.find(({ row }) => row.id === employeeId);
      const questions = first ? warningsOf(first, "details", texts.en).map(({ name }) => name) : [];
      return payslipOf(who, payroll, form, rows.get(employeeId), questions);
    });
    return { group, payday, payslips, refused: new Map(refused) };
  }

  function write({ payslips, refused, payday }: PaidRun, { found, worked }: Sent): void {
    const said = (rows: readonly WorkedRow[], who: number, step: keyof Said) => {
      const row = rows.find((one) => one.row.id === staff.idOf(who));
      return row ? warningsOf(row, step, texts.en) : [];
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
    if (sent) await accept(sent, await paidRunOf(sent, group, payday));
  }

  async function accept(sent: Sent, run: PaidRun): Promise<void> {
    write(run, sent);
    await answered(sent.id, "accepted");
    payments += run.payslips.length;
    for (const name of run.payslips.flatMap((one) => [...one.warnings.keys()])) {
      warnings.set(name, (warnings.get(name) ?? 0) + 1);
    }
    faults.push(...ledger.judge(run));
  }

  /** Whoever can't have a bonus now, because the salary couldn't follow, gets it on the payday. */
  async function payBonuses({ day, payday, bonuses }: EventOf<"bonuses">): Promise<void> {
    const basis = await basisOn(payday, day);
    const pounds = new Map(bonuses.map((one) => [staff.idOf(one.who), one.pounds]));
    const start = wizard.opened(await employees(), payday);
    const ticked = start.candidates.reduce((next, candidate) => {
      const { id, extraOffer } = candidate;
      if (!pounds.has(id)) return next;
      if (isBulkSelectable(candidate)) return wizard.ticked(next, id, "normal");
      return extraOffer?.ok ? wizard.ticked(next, id, "extra") : next;
    }, start);
    const prepared = wizard.rowsPrepared(ticked);
    const typed = prepared.rows.reduce((next, { id, salaryType }) => {
      const noBasicPay = salaryType === "fixed" ? { salary: 0 } : { workingHours: 0 };
      return wizard.typed(next, id, { ...noBasicPay, bonus: pounds.get(id) ?? 0 });
    }, prepared);
    const found = workedRowsOf(typed, basis);
    const waits = (one: WorkedRow) =>
      one.refusal !== null ||
      // The clerk wants to pay a bonus alone.
      Boolean(one.summary?.sspPeriod) ||
      warningsOf(one, "details", texts.en).some(({ name }) =>
        ["onlyPayment", "tooSoon"].includes(name),
      );
    const state = found
      .filter(waits)
      .reduce((next, { row }) => wizard.removed(next, row.id), typed);

    const nextRun = events.find(
      (event): event is EventOf<"payday"> =>
        event.kind === "payday" &&
        event.group === "M1" &&
        event.fate !== "skipped" &&
        event.payday > payday,
    );
    for (const { who, pounds: amount } of bonuses) {
      const isPaid = state.rows.some(({ id }) => id === staff.idOf(who));
      const paidOn = isPaid ? payday : nextRun?.payday;
      if (!staff.has(who) || !paidOn) continue;
      const event = {
        day,
        kind: "typed",
        who,
        payday: paidOn,
        item: "bonus",
        pounds: amount,
      } as const;
      ledger.enter(event);
      if (!isPaid) postponed.push(event);
    }
    const sent = await store(state, found, basis);
    if (!sent) return;
    const run = await paidRunOf(sent, "M1", payday);
    await accept(sent, { ...run, isBonusRun: true });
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

  async function live(event: Event): Promise<void> {
    loadTestSettings({ ...SETTINGS, QUORVEX_TODAY: event.day });
    if (event.kind === "payday") return pay(event);
    if (event.kind === "bonuses") return payBonuses(event);
    if (event.kind === "yearEnd") return endYear(event);
    // A shortened story can lack somebody.
    if (event.kind !== "hired" && !staff.has(event.who)) return undefined;
    if (event.kind === "left") await deleteReplaced();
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

  // A run that is open has its own events.
  for (const event of events) if (!past.has(event)) await happen(event);
  return { payments, warnings, faults, record: record.text() };
}
