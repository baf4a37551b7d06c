/**
 * A payroll clerk on a bad line who can't wait: one who hangs up, asks again, asks twice, discards what is just being
 * sent, and changes the staff in between.
 */
import { setTimeout as delay } from "node:timers/promises";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { type Caller, callerAt } from "../httpCaller.ts";
import { payRunWizard } from "../payRunWizard.ts";
import type { SignedInOwner } from "../people.ts";
import type { Run } from "./audit.ts";
import type { Dice } from "./dice.ts";
import { canBeLookedUp, lookUp, NOT_RECEIVED } from "./lookUp.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

/** A Friday. Everybody is paid by the week. */
const FIRST_PAYDAY: Day = "2026-04-10";
const LONG_ENOUGH_MS = 15_000;
const PERSON = {
  payrollType: "W1",
  salaryType: "fixed",
  fixedSalary: 26_000,
  hoursBand: "D",
  taxCode: "1257L",
  nicCategory: "A",
  workplacePension: "opt-out",
  gender: "female",
  dateOfBirth: "1990-02-28",
  fullAddress: "12 High Street",
  city: "Leeds",
  postcode: "LS6 2AB",
};

export interface Office extends SignedInOwner {
  /** Tells its staff from those of other companies. */
  number: number;
}

/** Answers get lost, and whoever misses one asks again, or doesn't. */
function impatientCaller(urls: readonly [string, ...string[]], dice: Dice): Caller {
  return async (method, path, call) => {
    const ask = () => {
      const timeoutMs = dice.chance(0.15) ? dice.between(20, 1_500) : LONG_ENOUGH_MS;
      return callerAt(dice.oneOf(urls))(method, path, { ...call, timeoutMs });
    };
    if (method === "GET") return ask();
    const isDoubled = dice.chance(0.1);
    const [first, second] = await Promise.allSettled(isDoubled ? [ask(), ask()] : [ask()]);
    if (first?.status === "fulfilled") return first.value;
    if (second?.status === "fulfilled") return second.value;
    await delay(dice.between(0, 1_000));
    return ask();
  };
}

export interface Clerk {
  /** Does one thing of those that seem sensible just now. It fails whenever the answer gets lost. */
  act(): Promise<unknown>;
}

export function clerkOf(
  office: Office,
  { urls, hmrc }: Pick<TroubledSystem, "urls" | "hmrc">,
  dice: Dice,
): Clerk {
  const { token, company, number } = office;
  const call = impatientCaller(urls, dice);
  const wizard = payRunWizard({ call }, office);
  let hired = 0;

  async function listedRuns(): Promise<Run[]> {
    const path = `/payroll/company/${company.id}/batch?limit=1000`;
    const { body } = await call("GET", path, { token });
    return (body as { data: { batches: Run[] } }).data.batches;
  }

  const ask = (run: Run, method: string, action = "", body: object = {}) =>
    call(method, `/payroll/company/${company.id}/batch/${idText(run._id)}${action}`, {
      token,
      ...(method !== "GET" && { body }),
    });

  function hire(payDay: Day): Promise<unknown> {
    hired += 1;
    const starts = dice.chance(0.5);
    const id = String(number * 1_000 + hired).padStart(6, "0");
    const body = {
      ...PERSON,
      companyId: company.id,
      firstName: starts ? "Nora" : "Olive",
      lastName: `Baker ${"ABCDEFGHIJKLMNOPQRSTUVWXYZ"[hired % 26]}`,
      nicNumber: `AB${id}C`,
      ...(starts
        ? {
            starter: { source: "checklist", declaration: "A" },
            payrollIdMode: "auto",
            dateStarted: addDays(payDay, -3),
          }
        : { starter: { source: "existing" }, payrollId: `OLD${id}`, dateStarted: "2021-09-01" }),
    };
    return call("POST", "/employees", { token, body });
  }

  async function changeStaff(payDay: Day): Promise<unknown> {
    const staff = [...(await wizard.rows()).values()].filter(({ status }) => status === "active");
    const [first, ...others] = staff;
    if (!first || others.length === 0 || (staff.length < 6 && dice.chance(0.5)))
      return hire(payDay);
    const path = `/employees/${idText(dice.oneOf([first, ...others])._id)}`;
    if (dice.chance(0.4)) {
      const body = { dateOfLeaving: addDays(payDay, -2), reasonForLeaving: "RES" };
      return call("PUT", `${path}/mark-leaver`, { token, body });
    }
    const body = { newId: `N${number}-${dice.between(1, 99_999)}`, reason: "A new series" };
    return call("PUT", `${path}/payroll-id`, { token, body });
  }

  /** Nearly everybody, so that some are paid by a second run of the same day. */
  async function pay(payDay: Day): Promise<unknown> {
    const isPaid = ({ status }: PayrollCreateRow) => status === "active" && dice.chance(0.9);
    const people = [...(await wizard.rows()).values()].filter(isPaid);
    if (people.length === 0) return hire(payDay);
    return wizard.pay(
      payDay,
      Object.fromEntries(
        people.map(({ _id }) => [idText(_id), { salary: dice.between(200, 900) }]),
      ),
    );
  }

  const discardWhileSending = (run: Run) =>
    Promise.allSettled([ask(run, "POST", "/submit"), ask(run, "DELETE")]);

  async function settleUncertain(run: Run): Promise<unknown> {
    return (await lookUp(run, hmrc)) || ask(run, "POST", "/resolve-stuck", NOT_RECEIVED);
  }

  function goOnWith(run: Run): Promise<unknown> {
    switch (run.submissionStatus) {
      case "ready":
        if (dice.chance(0.05)) return discardWhileSending(run);
        return ask(run, "POST", "/submit");
      case "rejected":
      case "draft":
        return dice.chance(0.2) ? ask(run, "DELETE") : ask(run, "POST", "/revalidate");
      case "submitting":
        if (canBeLookedUp(run)) return settleUncertain(run);
        return dice.chance(0.2) ? ask(run, "DELETE") : ask(run, "GET", "/poll-status");
      case "pending":
      case "accepted":
      case undefined:
        return dice.chance(0.2) ? ask(run, "DELETE") : ask(run, "GET", "/poll-status");
    }
  }

  return {
    async act() {
      const runs = await listedRuns();
      const lastPayDay = runs
        .map(({ payDate = "" }) => payDate)
        .toSorted()
        .at(-1);
      const next = lastPayDay ? addDays(lastPayDay, 7) : FIRST_PAYDAY;
      if (dice.chance(lastPayDay ? 0.1 : 0.5)) return changeStaff(next);
      const open = runs.filter(({ submissionStatus }) => submissionStatus !== "accepted");
      const [run, ...others] = open;
      if (run && dice.chance(open.length > 2 ? 0.98 : 0.8))
        return goOnWith(dice.oneOf([run, ...others]));
      return pay(lastPayDay && dice.chance(0.15) ? lastPayDay : next);
    },
  };
}
