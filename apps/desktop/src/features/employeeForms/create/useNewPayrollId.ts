/*
 * Decides whether a new employee's payroll ID is numbered automatically or typed. One load fetches
 * the next ID for the company, and a second checks the typed ID, but only in manual mode and when
 * it isn't blank.
 */
import { useState } from "react";
import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import type { EmployeeForm } from "../form/employeeForm.ts";

const TYPING_PAUSE_MS = 300;

export type NewPayrollId = ReturnType<typeof useNewPayrollId>;

/** Automatic numbering wherever it is possible, unless the user chose to type the ID. */
export function useNewPayrollId(companyId: string, { payrollId, starter }: EmployeeForm) {
  // Read on the first render only: a form that opens with an ID starts in manual mode.
  const [choseManual, setChoseManual] = useState(payrollId !== "");
  const next = useLoad(() => employeesAPI.getNextPayrollId(companyId), [companyId]);
  const { payrollId: preview = "", auto = false, ambiguous = false } = next.data?.data ?? {};
  const isExisting = starter.source === "existing";
  // choseManual is left alone while automatic numbering is impossible, so the user's mode returns
  // when the source is no longer "existing".
  const canBeAutomatic = auto && !ambiguous && !isExisting;
  const isAutomatic = canBeAutomatic && !choseManual;

  const id = payrollId.trim();
  const check = useLoad(
    async (signal) => {
      // The request goes out 300 ms after its load starts.
      await new Promise((resolve) => setTimeout(resolve, TYPING_PAUSE_MS));
      return companiesAPI.checkPayrollId(companyId, { id, isMoving: isExisting }, { signal });
    },
    [companyId, id, isExisting],
    { enabled: !isAutomatic && id !== "" },
  );

  return {
    isLoading: next.status === "loading",
    isAutomatic,
    canBeAutomatic,
    isExisting,
    ambiguous,
    preview,
    /** The server's opinion of the text that is in the field now. */
    check: check.data?.data,
    setChoseManual,
  };
}
