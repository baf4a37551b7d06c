/*
 * Runs the health rules on values that aren't saved yet. The form is first reshaped like a record:
 * empty values are dropped, the starter letter is worked out by the starter rule, and what the
 * form doesn't hold is taken from the stored record.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import {
  type HealthCompany,
  type HealthIssue,
  sortBySeverity,
} from "@quorvex/rules/employment/employeeHealth";
import { healthOf } from "../../employeeHealth/healthOf.ts";
import { ruleDayOf, starterResult } from "../starter/starterChecks.ts";
import type { EmployeeForm, StoredEmployee } from "./employeeForm.ts";

type WithoutNull<Values> = { [Name in keyof Values]?: NonNullable<Values[Name]> };

function withoutEmptyNumbers(form: EmployeeForm): WithoutNull<EmployeeForm> {
  // Only null goes; 0, false and "" stay, so 0 holiday days still reach the rules while an empty
  // rate is absent.
  return Object.fromEntries(Object.entries(form).filter(([, value]) => value !== null));
}

/** The issues that the record would have if the form were saved now, today or on the payday of a pay run. */
export function formHealth(
  form: EmployeeForm,
  company: HealthCompany | undefined,
  stored: StoredEmployee = {},
  payday?: Day,
): HealthIssue[] {
  const { starter } = form;
  const rule = starterResult(starter, form.dateStarted, form.payrollType, ruleDayOf(stored));
  // The form is spread first so that the keys after it win: a gender of "" becomes undefined, and
  // `starterType` gets a letter only if the rule succeeded.
  const issues = healthOf(
    {
      ...withoutEmptyNumbers(form),
      gender: form.gender || undefined,
      payrollType: form.payrollType || undefined,
      pensionReliefMethod: stored.pensionReliefMethod,
      occupationalPension: stored.occupationalPension,
      leavingDetails: stored.leavingDetails,
      director: { code: form.directorCode, appointedOn: form.appointedOn, ceasedOn: form.ceasedOn },
      occPension: { amount: Number(starter.occPension.amount) },
      starterType: {
        source: starter.source,
        letter: (rule?.ok && rule.startDec) || "",
        seconded: { stay: starter.seconded.stay || undefined },
        isSended: stored.starterType?.isSended,
      },
    },
    company,
    payday,
  );
  return sortBySeverity(issues);
}
