/**
 * Plays a story on a real API. Records change through their routes, and each payday goes the fast way through the
 * wizard: "Select all, Next, Next, Send".
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollView } from "@quorvex/contracts/payRunViews";
import { addDays } from "@quorvex/rules/calendar/days";
import { penceOf } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { type TestApi, startTestApi } from "@quorvex/server/test/api";
import { signedIn } from "@quorvex/server/test/people";
import { EMPLOYER_REFERENCES } from "@quorvex/server/test/reportableRuns";
import { loadTestSettings } from "@quorvex/server/test/settings";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import {
  coverageOfRow,
  withPeriodsCovered,
} from "../../apps/desktop/src/features/payRunWizard/payment/coverage.ts";
import {
  acceptNotice,
  hoursNoticeOf,
} from "../../apps/desktop/src/features/payRunWizard/warnings/hoursNotice.ts";
import type { Facts } from "../../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import type { WorkedRow } from "../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import { type KeptRun } from "../../apps/desktop/src/features/payRunWizard/run/madeAgain.ts";
import {
  newPayRunOf,
  workedRowsOf,
} from "../../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import * as wizard from "../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { texts } from "../../apps/desktop/src/features/payRunWizard/texts.ts";
import { warningsOf } from "../../apps/desktop/src/features/payRunWizard/warnings/warnings.ts";
import { brokenInvariants } from "../../packages/rules/test/brokenInvariants.ts";
import { type Fault, openLedger, type PaidRun, type Payslip } from "./ledger.ts";
import type { BasicPay, Event, Group, Person, Story } from "./story.ts";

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
}

const payFields = (pay: BasicPay) =>
  pay.type === "fixed"
    ? { salaryType: "fixed", fixedSalary: pay.yearly }
    : { salaryType: "hourly", hourlyPrice: pay.rate, hoursTotal: pay.hours };

function starterOf({ declaration }: Person) {
  return declaration ? { source: "checklist", declaration } : { source: "existing" };
}

function formOf(who: number, person: Person) {
  const number = String(100_000 + who);
  return {
    payrollId: number,
    firstName: "Joan",
    lastName: `Baker ${"ABCDEFGHIJKLMNOPQRSTUVWXYZ"[who % 26] ?? ""}${"abcdefghij"[Math.floor(who / 26)] ?? ""}`,
    gender: "female",
    dateOfBirth: person.born,
    nicNumber: `AB${number}A`,
    jobTitle: person.isDirector ? "Director" : "Joiner",
    ...(person.isDirector && { director: { code: "AN", appointedOn: person.startedOn } }),
    fullAddress: "12 Mill Lane",
    city: "Leeds",
    postcode: "LS6 2AB",
    payrollType: person.group,
    hoursBand: "D",
    dateStarted: person.startedOn,
    starter: starterOf(person),
    taxCode: person.declaration === "C" ? "BR" : "1257L",
    basisNonCumulative: person.declaration === "B",
    nicCategory: person.letter,
    workplacePension: "opt-out",
    ...(person.loan === "postgraduate" && { pgLoan: true }),
    ...(person.loan &&
      person.loan !== "postgraduate" && { studentLoan: "yes", studentLoanPlan: person.loan }),
    ...payFields(person.pay),
  };
}

/** A week 1 or month 1 basis ends with its tax year, and the server stamps it with the real time. */
const stampTaxBasis = (_id: string, day: Day) =>
  Employees.updateOne({ _id }, { basisNonCumulativeSetAt: new Date(day) });

/** Thrown when the server refuses what the story or the wizard sends. */
class Refused extends Error {}

/** Each company has a PAYE scheme of its own, in which NI numbers are unique. */
let played = 0;

export async function play(api: TestApi, { events }: Story): Promise<Outcome> {
  const office = await signedIn("agent");
  const { company, token } = office;
  played += 1;
  await company.set({ ...EMPLOYER_REFERENCES, payeReference2: `S${played}` }).save();
  const ledger = openLedger();
  const ids = new Map<number, string>();
  const absences = new Map<number, Map<Day, object>>();
  const warnings = new Map<string, number>();
  const faults: Fault[] = [];
  let payments = 0;

  async function ask<Data>(method: string, path: string, body?: object): Promise<Data> {
    const answer = await api.call(method, path, { token, ...(body && { body }) });
    if (answer.status >= 400) {
      throw new Refused(`${method} ${path}: ${answer.status} ${JSON.stringify(answer.body)}`);
    }
    return (answer.body as { data: Data }).data;
  }
  const runs = `/payroll/company/${company.id}`;
  const employees = () => ask<Facts[]>("GET", `/employees/company/${company.id}/payroll-create`);

  async function record(event: Exclude<Event, { kind: "payday" }>): Promise<void> {
    if (event.kind === "hired") {
      const form = { companyId: company.id, ...formOf(event.who, event.person) };
      const { _id } = await ask<{ _id: string }>("POST", "/employees", form);
      ids.set(event.who, _id);
      await stampTaxBasis(_id, event.day);
      return;
    }
    const path = `/employees/${ids.get(event.who) ?? ""}`;
    switch (event.kind) {
      case "newPay":
        await ask("PUT", path, payFields(event.pay));
        break;
      case "newTaxCode":
        await ask("PUT", path, { taxCode: event.code, basisNonCumulative: event.isNonCumulative });
        await stampTaxBasis(ids.get(event.who) ?? "", event.day);
        break;
      case "left":
        await ask("PUT", `${path}/mark-leaver`, {
          dateOfLeaving: event.lastDay,
          reasonForLeaving: "RES",
        });
        break;
      case "maternity":
        await ask("PUT", `${path}/statutory-maternity-pay`, {
          statutoryMaternityPay: {
            status: true,
            startDate: event.start,
            totalWeeks: 39,
            relevantDate: addDays(event.start, 35),
            manualAwe: event.awe / 100,
          },
        });
        break;
      case "sick":
      case "notSick": {
        const known = absences.get(event.who) ?? new Map<Day, object>();
        absences.set(event.who, known);
        const { start } = event;
        if (event.kind === "sick") {
          known.set(start, { start, end: event.end, manualAwe: event.awe / 100 });
        } else known.delete(start);
        const statutorySickPay = { qualifyingDays: [1, 2, 3, 4, 5], absences: [...known.values()] };
        await ask("PUT", `${path}/statutory-sick-pay`, { statutorySickPay });
        break;
      }
    }
  }

  const whoOf = (id: unknown) =>
    [...ids].find(([, one]) => one === idText(id as string))?.[0] ?? -1;

  const typedFor = (payday: Day) =>
    events.filter((event) => event.kind === "typed" && event.payday === payday) as Extract<
      Event,
      { kind: "typed" }
    >[];

  /** What the clerk enters on step 2. */
  function entered(state: wizard.RunState): wizard.RunState {
    let next = state;
    for (const { who, item, pounds } of typedFor(state.paymentDate)) {
      const id = ids.get(who) ?? "";
      next = wizard.typed(next, id, (row) => {
        if (item !== "courtOrder") return { [item]: (row[item] ?? 0) + pounds };
        const { nonTaxOrNIC = [], fromNetPay = [], payrollGiving = null } = row.adjustments ?? {};
        const line = { key: fromNetPay.length + 1, label: "Court order", amount: pounds };
        return { adjustments: { nonTaxOrNIC, fromNetPay: [...fromNetPay, line], payrollGiving } };
      });
    }
    return next;
  }

  function opened(facts: Facts[], payday: Day, group: Group): wizard.RunState {
    const state = wizard.opened(facts, payday);
    const listed = state.candidates.filter((one) => one.facts.payrollType === group);
    return entered(wizard.rowsPrepared(wizard.allToggled(state, listed)));
  }

  function payslipOf(who: number, payroll: PayrollView, found: readonly string[]): Payslip {
    const { payment, additions = {}, deductions = {} } = payroll;
    const leave = [payment.smpPeriod, payment.sapPeriod, payment.sppPeriod, payment.shPPPeriod];
    return {
      who,
      gross: penceOf(payroll.grossSalary),
      typed: {
        bonus: penceOf(additions.bonus),
        overtimePay: penceOf(additions.overtimePay),
        commission: penceOf(additions.commission),
        courtOrder: penceOf(payment.dednsFromNetPay),
      },
      sickPay: penceOf(payment.sspPeriod),
      leavePay: leave.reduce<number>((sum, pounds) => sum + penceOf(pounds), 0),
      tax: penceOf(deductions.incomeTax),
      ni: penceOf(deductions.nino),
      employerNi: penceOf(payroll.employerNIC),
      loan: penceOf(deductions.studentLoan) + penceOf(deductions.pgLoan),
      warnings: found,
    };
  }

  function checked({ facts, payment }: WorkedRow): readonly string[] {
    return facts && payment ? brokenInvariants(facts, payment) : [];
  }

  /** The clerk follows the review where it says what to do. */
  function heeded(state: wizard.RunState, worked: readonly WorkedRow[]): wizard.RunState {
    let next = state;
    for (const one of worked) {
      const { row, facts } = one;
      const names = warningsOf(one, "details", texts.en).map(({ name }) => name);
      const who = whoOf(row.id);
      const part = names.includes("overpay") && ledger.partPay(who, state.paymentDate);
      if (part) next = wizard.typed(next, row.id, part);
      if (names.includes("missed") && facts) {
        const coverage = coverageOfRow(row, facts, state.paymentDate);
        if (coverage?.allowMulti) {
          next = wizard.typed(next, row.id, (now) =>
            withPeriodsCovered(now, facts, coverage.maxPeriodsCovered),
          );
        }
      }
      const notice = hoursNoticeOf(one);
      if (notice && !part) next = wizard.typed(next, row.id, (now) => acceptNotice(now, notice));
    }
    return next;
  }

  /** Sends the run, and returns it as the ledger reads it. */
  async function send(
    prepared: wizard.RunState,
    today: Day,
    group: Group,
  ): Promise<{ id: string; run: PaidRun } | null> {
    const { paymentDate: payday } = prepared;
    const basis = { rates: config, today, t: texts.en };
    const state = heeded(prepared, workedRowsOf(prepared, basis));
    const worked = workedRowsOf(state, basis);
    const refused = new Map(
      worked.flatMap(({ row, refusal }) => (refusal ? [[whoOf(row.id), refusal.code]] : [])),
    );
    const named = new Map(
      worked.map((one) => [
        whoOf(one.row.id),
        warningsOf(one, "review", texts.en).map(({ name }) => name),
      ]),
    );
    for (const one of worked) {
      for (const broken of checked(one)) {
        faults.push({
          who: whoOf(one.row.id),
          payday,
          what: "sums",
          expected: "",
          found: broken,
          warnings: [],
        });
      }
    }
    const body = newPayRunOf(state, worked, company);
    if (body.employees.length === 0) return null;
    const { batch, payrolls } = await ask<{ batch: { _id: string }; payrolls: PayrollView[] }>(
      "POST",
      `${runs}/multi`,
      body,
    );
    const payslips = payrolls.map((payroll) => {
      const who = whoOf(payroll.employee);
      return payslipOf(who, payroll, named.get(who) ?? []);
    });
    return { id: batch._id, run: { group, payday, payslips, refused } };
  }

  const answered = (id: string, submissionStatus: "accepted" | "rejected") =>
    PayrollBatches.updateOne({ _id: id }, { submissionStatus });

  async function payday({ day, group, payday: on, fate }: Extract<Event, { kind: "payday" }>) {
    if (fate === "skipped") return;
    let sent = await send(opened(await employees(), on, group), day, group);
    if (sent && fate !== "accepted") {
      if (fate === "rejected, made again") await answered(sent.id, "rejected");
      if (fate === "discarded, typed anew") {
        await ask("DELETE", `${runs}/batch/${sent.id}`);
        sent = await send(opened(await employees(), on, group), day, group);
      } else {
        await ask("POST", `${runs}/batch/${sent.id}/make-again`);
        const kept = await ask<KeptRun>("GET", `${runs}/kept-runs/${sent.id}`);
        sent = await send(wizard.madeAgain(kept, await employees()), day, group);
      }
    }
    if (!sent) return;
    await answered(sent.id, "accepted");
    payments += sent.run.payslips.length;
    for (const name of sent.run.payslips.flatMap((one) => one.warnings)) {
      warnings.set(name, (warnings.get(name) ?? 0) + 1);
    }
    faults.push(...ledger.judge(sent.run));
  }

  async function live(event: Event): Promise<void> {
    loadTestSettings({ ...SETTINGS, QUORVEX_TODAY: event.day });
    if (event.kind === "payday") return payday(event);
    // A shortened story can lack somebody.
    if (event.kind !== "hired" && !ids.has(event.who)) return;
    await record(event);
    ledger.enter(event);
  }

  for (const event of events) {
    try {
      await live(event);
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
      const who = "who" in event ? event.who : -1;
      faults.push({
        who,
        payday: event.day,
        what: event.kind,
        expected: "",
        found: error.message,
        warnings: [],
      });
    }
  }
  return { payments, warnings, faults };
}
