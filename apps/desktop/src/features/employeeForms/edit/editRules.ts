import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { letterAllowed } from "@quorvex/rules/ni/niLetters";
import {
  type EmployeeForm,
  type FieldName,
  type FormOverrides,
  hasDirectorTitle,
} from "../form/employeeForm.ts";
import { addressProblems, type FieldErrors, identityErrors } from "../form/identity.ts";
import { changedFields, isAddressChanged, pickFields } from "../form/payloads.ts";
import type { T } from "../texts.ts";

/** An older record's address is checked only when it is changed. */
export function editErrors(form: EmployeeForm, opening: EmployeeForm, t: T): FieldErrors {
  const endsDirectorship = hasDirectorTitle(opening) && !hasDirectorTitle(form);
  return {
    ...identityErrors(form, t),
    ...(isAddressChanged(form, opening) && addressProblems(form, t)),
    ...(endsDirectorship && !form.ceasedOn && { ceasedOn: t("problems.ceasedOnRequired") }),
  };
}

/**
 * True if this year's starter without a P45 turns cumulative. HMRC's notice then also has the pay and tax of the year's earlier
 * job. Without them, the next payment gives back the allowance of those months.
 */
export function mayHavePreviousPay(
  { basisNonCumulative, starter, dateStarted }: EmployeeForm,
  opening: EmployeeForm,
  today: Day,
): boolean {
  const isWithoutP45 = starter.source === "checklist" || starter.source === "none";
  const turnsCumulative = opening.basisNonCumulative && !basisNonCumulative;
  return isWithoutP45 && turnsCumulative && dateStarted >= taxYearOf(today).start;
}

export function niLetterError(form: EmployeeForm, t: T): string | null {
  const { nicCategory: letter, gender, dateOfBirth } = form;
  if (letterAllowed({ letter, gender, dateOfBirth })) return null;
  return t("createEmployeeModal.form.errors.niLetterNotAllowed", { letter });
}

/** The frequency and ID dialogs write these, so the stored value replaces even a typed one. */
const WRITTEN_BY_DIALOGS: ReadonlySet<FieldName> = new Set([
  "payrollType",
  "hoursTotal",
  "payrollId",
] as const);

/**
 * The form after the record changed from `opening` to `fresh`. The user's other edits stay, and so do
 * the hours that a phone-app request asked for together with the new frequency.
 */
export function withStoredChanges(
  form: EmployeeForm,
  opening: EmployeeForm,
  fresh: EmployeeForm,
  asked: FormOverrides = {},
): EmployeeForm {
  const edited = changedFields(form, opening);
  const hasAskedHours = asked.hoursTotal !== undefined && asked.payrollType === fresh.payrollType;
  const taken = changedFields(fresh, opening).filter(
    (name) =>
      !(name === "hoursTotal" && hasAskedHours) &&
      (WRITTEN_BY_DIALOGS.has(name) || !edited.includes(name)),
  );
  return { ...form, ...pickFields(fresh, taken) };
}
