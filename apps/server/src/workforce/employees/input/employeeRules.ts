/** All validation rules for an employee record, in the order in which their refusals are returned. */
import type { StarterSaveFacts } from "@quorvex/rules/employment/starterInput";
import { applyStarterInput } from "@quorvex/rules/employment/starterInput";
import { type RefusalAnswer, refusedWith } from "../refusalAnswer.ts";
import { addressInput, emailInput, workplacePostcodeInput } from "./contactInput.ts";
import { directorshipInput } from "./directorInput.ts";
import { type EmployeeInput, has, type RecordBefore } from "./employeeInput.ts";
import { identityInput } from "./identityInput.ts";
import {
  applyTaxCodeInput,
  firstDaysInput,
  hoursBandInput,
  niLetterInput,
  niLiableInput,
  payFrequencyInput,
} from "./payInput.ts";
import { pensionPayeeInput, pensionRatesInput, pensionReliefInput } from "./pensionInput.ts";

export type RuleFacts = Omit<StarterSaveFacts, "stored">;

/** Replaces the starter and off-payroll answers in the input with the fields derived from them. */
function starterInput(
  input: EmployeeInput,
  before: RecordBefore,
  facts: RuleFacts,
): RefusalAnswer | null {
  const save = applyStarterInput(input, { ...facts, stored: before });
  if (!save.ok) return refusedWith(save.refusal);
  const { starterType, ...changes } = save.changes;
  delete input.starter;
  delete input.starterType;
  Object.assign(input, changes);
  // Merge, to keep the starter-reported flag that is also stored in `starterType`.
  if (starterType) input.starterType = { ...before?.starterType, ...starterType };
  return null;
}

/** Returns the first refusal, or null after normalising `input` to its stored form. */
export function employeeRules(
  input: EmployeeInput,
  before: RecordBefore,
  facts: RuleFacts,
): RefusalAnswer | null {
  const needsFrequency = !before || has(input, "payrollType");
  return (
    identityInput(input, before, facts.today) ??
    emailInput(input) ??
    addressInput(input, before) ??
    applyTaxCodeInput(input) ??
    niLetterInput(input, before) ??
    workplacePostcodeInput(input, before) ??
    firstDaysInput(input) ??
    (needsFrequency ? payFrequencyInput(input) : null) ??
    hoursBandInput(input) ??
    pensionReliefInput(input) ??
    niLiableInput(input) ??
    directorshipInput(input, before) ??
    starterInput(input, before, facts) ??
    pensionRatesInput(input, before) ??
    pensionPayeeInput(input, before)
  );
}
