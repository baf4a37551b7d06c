import type { ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { normalizeRefs, submissionRefProblems } from "@quorvex/rules/rti/employerRefs";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import { toast } from "@quorvex/ui/toast.ts";
import { useCallback, useMemo, useState } from "react";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useLiveReload } from "../../../shared/realtime/useLive.ts";
import { useKeepUnfinished, useUnfinishedWork } from "../../../shared/session/useUnfinishedWork.ts";
import { texts } from "../texts.ts";
import { finalChoiceOf, newPayRunOf } from "./newPayRun.ts";
import { openingPayday } from "./paydays.ts";
import {
  admitted,
  allToggled,
  chosenOf,
  detailsLeft,
  hasChoices,
  hoursTaken,
  type InterruptedRun,
  interruptedRunOf,
  leftToTick,
  madeAgain,
  newSalariesOf,
  opened,
  recordsChanged,
  reopened,
  rowsPrepared,
  type RunState,
} from "./runState.ts";
import { notAddedReasons } from "./notAdded.ts";
import { runTotals } from "./runTotals.ts";
import {
  type Candidate,
  type ImportSource,
  MAX_MULTI_EMPLOYEES,
  toggleSelectAll,
} from "./selection.ts";
import { importedRowsOf, replacedPay } from "./severalImports.ts";
import { directorToAsk, useDirectorPrompt } from "./useDirectorPrompt.ts";
import { useRunBasis } from "./useRunBasis.ts";
import { useSubmitRun } from "./useSubmitRun.ts";
import type { RunInputs } from "./wizardProps.ts";

/** Where the wizard starts, and a director to ask about before the payment details. */
function startOf(inputs: RunInputs, today: Day, interrupted: InterruptedRun | undefined) {
  const { data, preselectedEmployeeId, initialStep = 1, again, duePayday } = inputs;
  const { employees } = data;
  if (interrupted) return { state: reopened(interrupted, employees, again) };
  if (again) return { state: madeAgain(again, employees) };
  const payday = openingPayday(employees, data.rates, today, {
    employeeId: preselectedEmployeeId,
    named: duePayday,
    withoutRun: data.paydays,
  });
  const state = opened(employees, payday, preselectedEmployeeId);
  const chosen = chosenOf(state);
  if (initialStep < 2 || chosen.length === 0) return { state };
  const directorId = directorToAsk(chosen.map(({ facts }) => facts));
  return directorId ? { state, directorId } : { state: rowsPrepared(state) };
}

/** Dispatches a transition of `runState.ts`: `dispatch(typed, id, { bonus: 100 })`. */
export type Dispatch = <Given extends unknown[]>(
  transition: (state: RunState, ...given: Given) => RunState,
  ...given: Given
) => void;

/** The pay run of one wizard. It lives as long as the wizard is mounted, so nothing carries over to the next run. */
export function usePayrollRun(inputs: RunInputs) {
  const { companyId, data, again } = inputs;
  const t = useT(texts);
  const [today] = useState(ukToday);
  const path = `/payroll/${companyId}/new${again ? `?again=${again._id}` : ""}`;
  const interrupted = useUnfinishedWork(path) as InterruptedRun | undefined;
  const [start] = useState(() => startOf(inputs, today, interrupted));
  const [state, setState] = useState<RunState>(start.state);
  const dispatch = useCallback<Dispatch>(
    (transition, ...given) => setState((current) => transition(current, ...given)),
    [],
  );
  const { paymentDate, step, rows, imports, candidates, ticks } = state;
  const { calculator, chosen, ...phone } = useRunBasis(state, { ...data, companyId, today });
  const worked = useMemo(
    () => (step === "employees" ? [] : rows.map(calculator)),
    [step, rows, calculator],
  );
  const totals = useMemo(() => runTotals(worked.map(({ summary }) => summary)), [worked]);
  const importedRows = useMemo(() => importedRowsOf({ imports }), [imports]);
  const newSalaries = useMemo(() => newSalariesOf({ imports }), [imports]);
  const notAdded = useMemo(() => notAddedReasons({ candidates, ticks }, t), [candidates, ticks, t]);
  const taxYear = taxYearOf(paymentDate);
  const ratesMissingYear = data.rates[taxYear.label] ? null : formatTaxYear(taxYear.startYear);

  async function refresh() {
    const employees = await inputs.refresh();
    if (employees) dispatch(recordsChanged, employees);
    return employees;
  }

  // Somebody may be waiting for HMRC's answer to another run. A run that can be sent reads the records when it is.
  const mayWait = step === "employees" || totals.refused > 0;
  useLiveReload("submission:update", () => mayWait && void refresh());

  const director = useDirectorPrompt({
    initial: start.directorId,
    chosenIds: () => new Set(chosen.map(({ id }) => id)),
    refresh,
    proceed: () => dispatch(rowsPrepared),
  });
  const newRun = () => newPayRunOf(state, worked, data.company);
  /** The company's fields that HMRC needs. Until they are entered, the run can be saved but not sent. */
  const missingReferences = submissionRefProblems(normalizeRefs(data.company)).map(
    ({ field }) => field,
  );
  const savesOnly = missingReferences.length > 0;
  const submit = useSubmitRun({ ...inputs, refresh, worked, newRun, savesOnly });
  const keep = useKeepUnfinished(path, () =>
    (rows.length > 0 || ticks.size > 0) && !submit.isStored ? interruptedRunOf(state) : null,
  );

  const runLimitText = t("createPayrollModal.employeeSearch.runLimit", {
    max: MAX_MULTI_EMPLOYEES,
  });

  function leaveEmployees() {
    if (chosen.length > MAX_MULTI_EMPLOYEES) toast.error(runLimitText);
    else director.start(chosen.map(({ facts }) => facts));
  }

  const canGoOn =
    !ratesMissingYear &&
    { employees: chosen.length > 0, details: true, review: totals.refused === 0 }[step];
  return {
    ...state,
    ...phone,
    dispatch,
    companyId,
    data,
    refresh,
    preselectedEmployeeId: inputs.preselectedEmployeeId,
    today,
    chosen,
    calculator,
    importedRows,
    newSalaries,
    notAdded,
    worked,
    totals,
    finalChoice: finalChoiceOf(state, data.company),
    missingReferences,
    ratesMissingYear,
    isLate: isLateReported(paymentDate, today),
    /** True while leaving the wizard would lose what was typed or chosen. */
    isUnsaved:
      (state.hasEdits || interrupted !== undefined || hasChoices(state, start.state)) &&
      !submit.isStored &&
      submit.state?.phase !== "loading",
    keep,
    director,
    submit,
    toggleAll: (listed: readonly Candidate[]) => {
      dispatch(allToggled, listed);
      if (toggleSelectAll(candidates, listed, ticks).isOverLimit) toast.info(runLimitText);
    },
    applyImport: (imported: readonly ImportedPayRow[], source: ImportSource) => {
      dispatch(hoursTaken, imported, source);
      const { tickable, notSelectable } = admitted(state, imported, source);
      const leftOut = [...notSelectable, ...leftToTick(state, source)];
      const replaced = replacedPay(hoursTaken(state, imported, source).imports).filter(
        ({ importId }) => importId === source.importId,
      );
      const selected = tickable.length + (source.salaries?.length ?? 0);
      return { selected, leftOut, replaced };
    },
    canGoOn,
    /** Goes to the next step; on the last one it asks whether to send. */
    handleNext: () => {
      if (!canGoOn) return;
      if (step === "employees") leaveEmployees();
      else if (step === "details") dispatch(detailsLeft, worked);
      else submit.ask();
    },
  };
}

export type PayrollRun = ReturnType<typeof usePayrollRun>;
