import type { EmployeeView } from "@quorvex/contracts/api/employees";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { useRef, useState } from "react";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import {
  DIRECTOR_TITLE,
  type EmployeeForm,
  formFromEmployee,
  type FormOverrides,
  hasDirectorTitle,
  withOverrides,
} from "../form/employeeForm.ts";
import { stepOfField } from "../form/fieldSteps.ts";
import { useEmployeeForm } from "../form/useEmployeeForm.ts";
import { withStoredChanges } from "./editRules.ts";

export type EditedRecord = ReturnType<typeof useEditedRecord>;

/** The form of an existing employee, and the values that the record filled it with. */
export function useEditedRecord(
  employee: EmployeeView,
  overrides: FormOverrides = {},
  focusField?: string,
) {
  const [opening, setOpening] = useState(() => formFromEmployee(employee));
  const latestOpening = useRef(opening);
  const { payrollType: askedFrequency, ...requested } = overrides;
  const untouched = withOverrides(opening, {
    ...(opening.payrollType ? requested : overrides),
    // An import may have stored "DIRECTOR", which the NIC rules don't know. Saving mends it.
    ...(hasDirectorTitle(opening) && { jobTitle: DIRECTOR_TITLE }),
  });
  const form = useEmployeeForm({
    initial: () => untouched,
    step: focusField === undefined ? undefined : stepOfField(focusField),
    focusField,
    requested,
  });
  const idState = useLoad(() => employeesAPI.getPayrollIdState(employee._id), [employee._id]);

  function rebase(fresh: EmployeeForm) {
    const before = latestOpening.current;
    latestOpening.current = fresh;
    setOpening(fresh);
    form.setValues((values) => withStoredChanges(values, before, fresh, overrides));
  }

  /** After a dialog has written to the record. `known` is what its answer says has changed. */
  async function takeStoredChanges(known: FormOverrides) {
    rebase(withOverrides(latestOpening.current, known));
    form.showErrors({});
    idState.reload();
    // If the record can't be read, the form is still right about what the answer named.
    const answer = await employeesAPI.getById(employee._id).catch(() => null);
    if (answer) rebase(formFromEmployee(answer.data.employee));
  }

  const isFrequencyPending = opening.payrollType !== "" && askedFrequency !== opening.payrollType;
  return {
    form,
    opening,
    isChanged: hasChanges(form.values, untouched),
    takeStoredChanges,
    /** The requested frequency, while the record has another one. Finish can't store it. */
    pendingFrequency: (isFrequencyPending && askedFrequency) || undefined,
    idLock: idState.data?.data?.state,
    reloadIdLock: idState.reload,
  };
}
