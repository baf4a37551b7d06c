import type { ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { defaultFinalChoice } from "@quorvex/rules/rti/finalSubmission";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import { toast } from "@quorvex/ui/toast.ts";
import { useCallback, useMemo, useState } from "react";
import { holidayAPI, timesheetImportsAPI } from "../../../shared/api/services/hours.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useKeepUnfinished, useUnfinishedWork } from "../../../shared/session/useUnfinishedWork.ts";
import { dataOf } from "../../../shared/state/lists.ts";
import { runTotals } from "../review/runTotals.ts";
import { useSubmitRun } from "../submit/useSubmitRun.ts";
import { texts } from "../texts.ts";
import { followCoverage } from "./coverage.ts";
import { followRecord } from "./followRecord.ts";
import { rowOfKept, rowsOfKept, selectionOfKept } from "./madeAgain.ts";
import type { InterruptedRun } from "./interruptedRun.ts";
import { enteredByEmployee, phoneImportsOf } from "./phoneHours.ts";
import { changedRow, newRow, type RowChange, type RunRow, withImported } from "./runRow.ts";
import {
  type Candidate,
  candidateOf,
  MAX_MULTI_EMPLOYEES,
  rowSelectable,
  type RunImport,
} from "./selection.ts";
import { directorToAsk, useDirectorPrompt } from "./useDirectorPrompt.ts";
import { useSelection } from "./useSelection.ts";
import type { RunInputs } from "./wizardProps.ts";
import { rowCalculator } from "./workRow.ts";

export const STEPS = ["employees", "details", "review"] as const;
export type Step = (typeof STEPS)[number];

interface Opening extends Omit<InterruptedRun, "factsById"> {
  /** A director to ask about before the payment details. */
  directorId?: string | undefined;
}

/** Where a wizard starts that wasn't interrupted: afresh, with one employee, or to make a run again. */
function openingOf(inputs: RunInputs, today: Day): Opening {
  const { data, preselectedEmployeeId: id, initialStep = 1, again } = inputs;
  if (again) {
    const rows = rowsOfKept(again, data.employees);
    return {
      ...selectionOfKept(again),
      rows,
      step: rows.length > 0 ? "details" : "employees",
      paymentDate: again.payDate,
      hasEdits: false,
      finalChoice: again.finalSubmissionChoice ?? null,
    };
  }
  const facts = data.employees.find(({ _id }) => _id === id);
  const advances = facts && initialStep >= 2 && rowSelectable(candidateOf(facts, today));
  const directorId = advances ? directorToAsk([facts]) : undefined;
  const rows = advances && !directorId ? [newRow(facts, today)] : [];
  return {
    ticks: new Map(id ? [[id, "normal"]] : []),
    imports: [],
    rows,
    step: rows.length > 0 ? "details" : "employees",
    paymentDate: today,
    hasEdits: false,
    finalChoice: null,
    directorId,
  };
}

/** The state of one pay run. It lives as long as the wizard is mounted, so nothing carries over to the next run. */
export function usePayrollRun(inputs: RunInputs) {
  const { companyId, data, refresh, preselectedEmployeeId, again } = inputs;
  const { employees, rates } = data;
  const t = useT(texts);
  const [today] = useState(ukToday);
  const path = `/payroll/${companyId}/new${again ? `?again=${again._id}` : ""}`;
  const interrupted = useUnfinishedWork(path) as InterruptedRun | undefined;
  const [opening] = useState<Opening>(() => interrupted ?? openingOf(inputs, today));
  const [paymentDate, setPaymentDate] = useState(opening.paymentDate);
  const [step, setStep] = useState<Step>(opening.step);
  const [rows, setRows] = useState<readonly RunRow[]>(opening.rows);
  const [hasEdits, setHasEdits] = useState(opening.hasEdits);
  const [asksToGoBack, setAsksToGoBack] = useState(false);
  const [activeId, setActiveId] = useState(
    opening.rows.length === 1 ? (opening.rows[0]?.id ?? null) : null,
  );
  const [chosenFinal, setFinalChoice] = useState(opening.finalChoice);
  const [kept] = useState(() => again && selectionOfKept(again));
  const selection = useSelection(employees, paymentDate, opening);
  const { chosen, ticks, setTick, importedRows } = selection;
  const employeeIds = useMemo(() => chosen.map(({ id }) => id), [chosen]);

  const factsById = useMemo(
    () => new Map(employees.map((facts) => [facts._id, facts])),
    [employees],
  );
  const phoneHours = useLoad(
    () => dataOf(timesheetImportsAPI.discoverMobile(companyId, paymentDate)),
    [companyId, paymentDate],
    // The employer may have entered hours while the amounts were typed.
    { view: step === "review" },
  );
  const phoneImports = useMemo(() => phoneImportsOf(phoneHours.data), [phoneHours.data]);
  const notWorked = phoneHours.data?.notWorked;
  const entered = useMemo(
    () => enteredByEmployee(phoneImports, notWorked),
    [phoneImports, notWorked],
  );
  const calculator = useMemo(
    () => rowCalculator({ factsById, paymentDate, rates, today, t, entered }),
    [factsById, paymentDate, rates, today, t, entered],
  );
  const [followed, setFollowed] = useState({
    factsById: interrupted?.factsById ?? factsById,
    paymentDate,
  });
  if (followed.factsById !== factsById || followed.paymentDate !== paymentDate) {
    setFollowed({ factsById, paymentDate });
    setRows(
      rows.map((row) => {
        const facts = factsById.get(row.id);
        const current = followRecord(row, followed.factsById.get(row.id), facts);
        return followCoverage(current, facts, paymentDate);
      }),
    );
  }
  const ratesMissingYear = rates[taxYearOf(paymentDate).label]
    ? null
    : formatTaxYear(taxYearOf(paymentDate).startYear);
  const worked = useMemo(
    () => (step === "employees" ? [] : rows.map(calculator)),
    [step, rows, calculator],
  );
  const totals = useMemo(() => runTotals(worked.map(({ summary }) => summary)), [worked]);
  const finalChoice =
    chosenFinal ??
    defaultFinalChoice({ payDate: paymentDate, schemeCeased: data.company.schemeCeased });

  const changeRow = useCallback((id: string, change: RowChange) => {
    setHasEdits(true);
    setRows((current) =>
      current.map((row) =>
        row.id === id ? changedRow(row, typeof change === "function" ? change(row) : change) : row,
      ),
    );
  }, []);
  const removeRow = useCallback(
    (id: string) => {
      setRows((current) => current.filter((row) => row.id !== id));
      setTick(id, null);
    },
    [setTick],
  );
  if (step !== "employees" && rows.length === 0) setStep("employees");

  function rowOf({ id, facts }: Candidate, isExtra: boolean): RunRow {
    const earlier = again?.payments.find(({ employeeId }) => employeeId === id);
    const row =
      earlier && kept?.ticks.get(id) === (isExtra ? "extra" : "normal")
        ? rowOfKept(earlier, facts, paymentDate)
        : newRow(facts, paymentDate, isExtra);
    return withImported(row, importedRows.get(id));
  }

  /** After step 1, the hours only go to people who are in the run. */
  function applyImport(imported: readonly ImportedPayRow[], source: Omit<RunImport, "rows">) {
    if (step === "employees") return selection.applyImport(imported, source);
    const wanted = imported.filter(({ employeeId }) => rows.some(({ id }) => id === employeeId));
    const applied = selection.applyImport(wanted, source);
    setHasEdits(true);
    setRows((current) => current.map((row) => withImported(row, applied.rows.get(row.id))));
    return applied;
  }

  /** Going on from step 1 builds the rows anew, so going back there asks first if something was typed. */
  function goTo(wanted: Step) {
    if (wanted === "employees" && hasEdits) setAsksToGoBack(true);
    else setStep(wanted);
  }

  /** Builds the rows anew: amounts that were typed on step 2 are dropped. */
  function proceedToDetails() {
    setHasEdits(false);
    const earlier = new Map(rows.map((row) => [row.id, row]));
    setRows(
      chosen.map((candidate) => {
        const row = rowOf(candidate, ticks.get(candidate.id) === "extra");
        const { visibleFields = [], irregularDates, lateReason } = earlier.get(row.id) ?? {};
        return {
          ...row,
          irregularDates,
          lateReason,
          visibleFields: [...new Set([...visibleFields, ...row.visibleFields])],
        };
      }),
    );
    selection.dropIdleTicks();
    setActiveId(chosen.length === 1 ? (chosen[0]?.id ?? null) : null);
    setStep("details");
  }

  const director = useDirectorPrompt({
    initial: opening.directorId,
    chosenIds: () => new Set(employeeIds),
    refresh,
    proceed: proceedToDetails,
  });
  const plans = useLoad(
    () => dataOf(holidayAPI.planned(companyId, { payDate: paymentDate, employeeIds })),
    [companyId, paymentDate],
    {
      enabled: step !== "employees" && employeeIds.length > 0,
      view: employeeIds.length,
    },
  );
  const submit = useSubmitRun({ ...inputs, worked, paymentDate, finalChoice });
  const { imports } = selection;
  const isBegun = rows.length > 0 || ticks.size > 0;
  useKeepUnfinished(path, (): InterruptedRun | null =>
    isBegun && !submit.isStored
      ? { paymentDate, step, ticks, imports, rows, hasEdits, finalChoice: chosenFinal, factsById }
      : null,
  );

  function leaveEmployees() {
    if (chosen.length > MAX_MULTI_EMPLOYEES)
      toast.error(t("createPayrollModal.employeeSearch.runLimit", { max: MAX_MULTI_EMPLOYEES }));
    else director.start(chosen.map(({ facts }) => facts));
  }

  function leaveDetails() {
    const unbalanced = worked.find(({ split }) => split?.mismatch);
    if (unbalanced) setActiveId(unbalanced.row.id);
    else setStep("review");
  }

  const canGoOn =
    !ratesMissingYear &&
    { employees: chosen.length > 0, details: true, review: totals.refused === 0 }[step];
  return {
    ...selection,
    applyImport,
    phoneHours,
    phoneImports,
    companyId,
    data,
    refresh,
    preselectedEmployeeId,
    today,
    step,
    goTo,
    asksToGoBack,
    answerGoBack: (isWanted: boolean) => {
      setAsksToGoBack(false);
      if (!isWanted) return;
      setHasEdits(false);
      setStep("employees");
    },
    /** True while leaving the wizard would lose what was typed. */
    isUnsaved: hasEdits && (submit.state === null || submit.state.phase === "confirm"),
    paymentDate,
    setPaymentDate,
    ratesMissingYear,
    isLate: isLateReported(paymentDate, today),
    finalChoice,
    setFinalChoice,
    worked,
    totals,
    activeId,
    setActiveId,
    changeRow,
    removeRow,
    director,
    submit,
    canGoOn,
    holidayPlans: plans.data,
    addRow: (candidate: Candidate) => {
      setRows((current) => [...current, rowOf(candidate, false)]);
      setTick(candidate.id, "normal");
      setActiveId(candidate.id);
    },
    setAllLateReasons: (lateReason: string) =>
      setRows((current) => current.map((row) => ({ ...row, lateReason }))),
    /** Goes to the next step; on the last one it asks whether to send. */
    handleNext: () => {
      if (canGoOn)
        ({ employees: leaveEmployees, details: leaveDetails, review: submit.ask })[step]();
    },
  };
}

export type PayrollRun = ReturnType<typeof usePayrollRun>;
