/**
 * A payroll clerk on a bad line who can't wait: one who hangs up, asks again, asks twice, discards what is just being
 * sent, and changes the staff in between.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { payRunWizard } from "../payRunWizard.ts";
import type { Run } from "./audit.ts";
import { impatientCaller } from "./callers.ts";
import type { Dice } from "./dice.ts";
import { canBeLookedUp, lookUp, NOT_RECEIVED } from "./lookUp.ts";
import { runCaller } from "./runCalls.ts";
import { type Office, personnelOf } from "./staff.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

/** A Friday. */
const FIRST_PAYDAY: Day = "2026-04-10";
/** With more of them open, a clerk hardly ever makes another run. */
const MANY_RUNS = 3;

function lastPayDayOf(runs: readonly Run[]): Day | undefined {
  const payDays = runs.map(({ payDate = "" }) => payDate);
  return payDays.toSorted().at(-1);
}

export interface Clerk {
  /** Does one thing of those that seem sensible just now. It fails whenever the answer gets lost. */
  act: () => Promise<unknown>;
}

export function clerkOf(
  office: Office,
  { apis, hmrc }: Pick<TroubledSystem, "apis" | "hmrc">,
  dice: Dice,
): Clerk {
  const { token, company } = office;
  const call = impatientCaller(apis, dice);
  const ask = runCaller(office, call);
  const wizard = payRunWizard({ call }, office);
  const personnel = personnelOf(office, call, dice);

  async function listedRuns(): Promise<Run[]> {
    const path = `/payroll/company/${company.id}/batch?limit=1000`;
    const { body } = await call("GET", path, { token });
    return (body as { data: { batches: Run[] } }).data.batches;
  }

  async function employed(): Promise<PayrollCreateRow[]> {
    return [...(await wizard.rows()).values()].filter(({ status }) => status === "active");
  }

  /** Nearly everybody, so that some are paid by a second run of the same day. */
  async function pay(payDay: Day): Promise<unknown> {
    const people = (await employed()).filter(() => dice.chance(0.9));
    if (people.length === 0) return personnel.hire(payDay);
    const entries = people.map(({ _id }) => [idText(_id), { salary: dice.between(200, 900) }]);
    return wizard.pay(payDay, Object.fromEntries(entries) as Record<string, { salary: number }>);
  }

  function send(run: Run): Promise<unknown> {
    const sent = ask(run, "POST", "/submit");
    return dice.chance(0.05) ? Promise.allSettled([sent, ask(run, "DELETE")]) : sent;
  }

  async function settleUncertain(run: Run): Promise<unknown> {
    return (await lookUp(run, hmrc)) || ask(run, "POST", "/resolve-stuck", NOT_RECEIVED);
  }

  function goOnWith(run: Run): Promise<unknown> {
    const { submissionStatus: status } = run;
    if (status === "ready") return send(run);
    if (canBeLookedUp(run)) return settleUncertain(run);
    if (dice.chance(0.2)) return ask(run, "DELETE");
    return status === "draft" || status === "rejected"
      ? ask(run, "POST", "/revalidate")
      : ask(run, "GET", "/poll-status");
  }

  return {
    async act() {
      const runs = await listedRuns();
      const lastPayDay = lastPayDayOf(runs);
      const next = lastPayDay ? addDays(lastPayDay, 7) : FIRST_PAYDAY;
      if (dice.chance(lastPayDay ? 0.1 : 0.5)) return personnel.change(await employed(), next);
      const [run, ...others] = runs.filter((one) => one.submissionStatus !== "accepted");
      const isBusy = dice.chance(others.length + 1 >= MANY_RUNS ? 0.98 : 0.8);
      if (run && isBusy) return goOnWith(dice.oneOf([run, ...others]));
      return pay(lastPayDay && dice.chance(0.15) ? lastPayDay : next);
    },
  };
}
