/** Every rule on an employee's record, in the order in which their refusals are told. */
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

/** Takes what follows from the starter and off-payroll answers into the input, in place of the answers. */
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
  // The mark of a reported start stands there too, and stays.
  if (starterType) input.starterType = { ...before?.starterType, ...starterType };
  return null;
}

/** The first refusal, or null with the input in the form in which it is stored. */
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
