import type { Day } from "@quorvex/contracts/payPeriod";
import { letterAllowed } from "@quorvex/rules/ni/niLetters";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { hasNoPension } from "../form/changes.ts";
import type { EmployeeForm, FieldName, FormOverrides } from "../form/employeeForm.ts";
import { addressProblems, type FieldErrors, identityErrors } from "../form/identity.ts";
import { changedFields, isAddressChanged, pickFields } from "../form/payloads.ts";
import { type StarterDecision, starterResult } from "../starter/starterChecks.ts";
import type { T } from "../texts.ts";

/** Once a box is unticked, the answers that it had replaced are open. Without them, the next pay run would take nothing. */
function openAnswers(form: EmployeeForm, opening: EmployeeForm, t: T): FieldErrors {
  const joinsPension = hasNoPension(opening) && !hasNoPension(form);
  const mayHaveLoans = opening.offPayrollWorker && !form.offPayrollWorker;
  return {
    ...(joinsPension &&
      !form.workplacePension && { workplacePension: t("problems.choosePension") }),
    ...(mayHaveLoans && !form.studentLoan && { studentLoan: t("problems.chooseLoan") }),
  };
}

/** An older record's address is checked only when it is changed. */
export function editErrors(form: EmployeeForm, opening: EmployeeForm, t: T): FieldErrors {
  return {
    ...identityErrors(form, t),
    ...(isAddressChanged(form, opening) && addressProblems(form, t)),
    ...openAnswers(form, opening, t),
  };
}

/**
 * The code of a P45 that was entered or changed in this form, if the form has another one. A one-off payment is on 0T, whatever
 * the P45 says.
 */
export function differingP45Code(
  form: EmployeeForm,
  opening: EmployeeForm,
  ruleDay: Day,
): StarterDecision | null {
  const { starter, taxCode, basisNonCumulative } = form;
  if (starter.source !== "p45" || !changedFields(form, opening).includes("starter")) return null;
  const rule = starterResult(starter, form.dateStarted, form.payrollType, ruleDay);
  if (!rule?.ok || rule.rule === "oneOff") return null;
  const read = normaliseTaxCode(taxCode);
  const isSame =
    read.ok && read.code === rule.taxCode && basisNonCumulative === rule.basisNonCumulative;
  return isSame ? null : rule;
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
