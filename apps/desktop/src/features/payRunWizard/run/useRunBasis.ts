import type { Day } from "@quorvex/contracts/payPeriod";
import { useMemo } from "react";
import { holidayAPI, timesheetImportsAPI } from "../../../shared/api/services/hours.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { dataOf } from "../../../shared/state/lists.ts";
import { daysChoices, importsDue } from "../payment/daysPaid.ts";
import { enteredByEmployee, phoneImportsOf } from "../payment/phoneHours.ts";
import { rowCalculator, type RunContext } from "../payment/workRow.ts";
import { texts } from "../texts.ts";
import { contextOf } from "./newPayRun.ts";
import { chosenOf, factsOf, type RunState } from "./runState.ts";
import type { RunData } from "./useRunData.ts";

/** The server reads no more. */
const MOST_WITH_PLANS = 5_000;

interface Options extends Pick<RunData, "rates" | "company"> {
  companyId: string;
  today: Day;
}

/** Loads the hours from the phone and the planned holidays, and works out payments with them. */
export function useRunBasis(state: RunState, { companyId, rates, company, today }: Options) {
  const { hoursWait } = company;
  const t = useT(texts);
  const { paymentDate, step, candidates, ticks } = state;
  const phoneHours = useLoad(
    () => dataOf(timesheetImportsAPI.discoverMobile(companyId, paymentDate, state.hoursWait)),
    [companyId, paymentDate],
    // The employer may have entered hours while the amounts were typed, and other days can have other hours open.
    { view: [step === "review", state.hoursWait] },
  );
  const phoneImports = useMemo(() => phoneImportsOf(phoneHours.data), [phoneHours.data]);
  const entered = useMemo(
    () => phoneHours.data && enteredByEmployee(phoneImports, phoneHours.data.notWorked),
    [phoneImports, phoneHours.data],
  );
  const chosen = useMemo(() => chosenOf({ candidates, ticks }), [candidates, ticks]);
  // The review names whoever is on holiday and was left out.
  const ids = new Set([...chosen, ...candidates].map(({ id }) => id));
  const employeeIds = [...ids].slice(0, MOST_WITH_PLANS);
  const { data: plans } = useLoad(
    () => dataOf(holidayAPI.planned(companyId, { payDate: paymentDate, employeeIds })),
    [companyId, paymentDate],
    { enabled: step !== "employees" && employeeIds.length > 0, view: employeeIds.length },
  );
  const factsById = useMemo(() => factsOf({ candidates }), [candidates]);
  // The same object until something in it changes, so that a keystroke works out one payment.
  const contextText = JSON.stringify(contextOf(state, factsById));
  const context = useMemo(() => JSON.parse(contextText) as RunContext, [contextText]);
  const basis = useMemo(
    () => ({ factsById, paymentDate, rates, today, t, entered, hoursWait, plans, context }),
    [factsById, paymentDate, rates, today, t, entered, hoursWait, plans, context],
  );
  const calculator = useMemo(() => rowCalculator(basis), [basis]);
  return {
    calculator,
    chosen,
    phoneHours,
    phoneImports: useMemo(() => importsDue(phoneImports, basis), [phoneImports, basis]),
    daysChoices: useMemo(() => daysChoices(basis), [basis]),
  };
}
