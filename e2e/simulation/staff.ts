/** The company's employees on the server, and the changes of their records. */
import type { PayFrequencyPlan } from "@quorvex/contracts/payFrequencyPlan";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Employees } from "@quorvex/server/records/workforce/employees";
import type { TestApi } from "@quorvex/server/test/api";
import { isInPlaceOfSalary } from "./account.ts";
import { changeOf, formOf, type SickRecord } from "./records.ts";
import { Refused } from "./reports.ts";
import { type Event, MONDAY_TO_FRIDAY } from "./story.ts";

export type Ask = <Data>(method: string, path: string, body?: object) => Promise<Data>;

/** Returns the answer's `data`, or all of it where a route has none. */
export function askerOf(api: TestApi, token: string): Ask {
  return async <Data>(method: string, path: string, body?: object) => {
    const answer = await api.call(method, path, { token, ...(body && { body }) });
    if (answer.status >= 400) {
      throw new Refused(`${method} ${path}: ${answer.status} ${JSON.stringify(answer.body)}`);
    }
    const all = answer.body as { data?: Data };
    return all.data ?? (all as Data);
  };
}

/** A week 1 or month 1 basis ends with its tax year, and the server stamps it with the real time. */
export const stampTaxBasis = (_id: string, day: Day) =>
  Employees.updateOne({ _id }, { basisNonCumulativeSetAt: new Date(day) });

interface KnownSickness {
  weekdays: readonly number[];
  days: Map<Day, { start: Day; end: Day | null; manualAwe: number }>;
  /** The first days of leaves that end a sickness. */
  leaves: Day[];
}

/** With everything that the plan asks to confirm. */
export async function changeFrequency(ask: Ask, id: string, to: PayFrequency): Promise<void> {
  const path = `/employees/${id}/pay-frequency`;
  const { plan } = await ask<{ plan: PayFrequencyPlan }>("GET", `${path}/plan?to=${to}`);
  const acknowledged = plan.warnings.flatMap(({ code, mustAck }) => (mustAck ? code : []));
  await ask("PUT", path, { to, expectedRev: plan.rev, acknowledged });
}

/** The company's staff, by their number in the story. */
export class Staff {
  readonly #ids = new Map<number, string>();
  readonly #sickness = new Map<number, KnownSickness>();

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
    if (event.kind === "paidMonthly") await changeFrequency(this.#ask, id, "M1");
    const changed = changeOf(event, this.#sickRecordAfter(event));
    if (changed) await this.#ask("PUT", `/employees/${id}${changed.path}`, changed.body);
    if (event.kind === "newTaxCode") await stampTaxBasis(id, event.day);
  }

  #sickRecordAfter(event: Event & { who: number }): SickRecord {
    const known: KnownSickness = this.#sickness.get(event.who) ?? {
      weekdays: MONDAY_TO_FRIDAY,
      days: new Map(),
      leaves: [],
    };
    this.#sickness.set(event.who, known);
    if (event.kind === "hired" && event.person.weekdays) known.weekdays = event.person.weekdays;
    if (event.kind === "newWeekdays") known.weekdays = event.weekdays;
    if (event.kind === "notSick") known.days.delete(event.start);
    if (event.kind === "sick") {
      const { start, end, awe } = event;
      known.days.set(start, { start, end, manualAwe: awe / 100 });
    }
    if (event.kind === "leave" && isInPlaceOfSalary(event.type)) known.leaves.push(event.start);
    // The form shows a sickness that a leave has ended with its last day, and saves it so.
    const absences = [...known.days.values()].map((one) => {
      const leave = known.leaves.find((start) => start > one.start && start <= event.day);
      return one.end || !leave ? one : { ...one, end: addDays(leave, -1) };
    });
    return { qualifyingDays: known.weekdays, absences };
  }
}
