/** All validation rules for an employee record, in the order in which their refusals are returned. */
import type { StarterSaveFacts } from "@quorvex/rules/employment/starterInput";
import { applyStarterInput } from "@quorvex/rules/employment/starterInput";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import { addressInput, emailInput, workplacePostcodeInput } from "./contactInput.ts";
import { type DirectorFacts, directorshipInput } from "./directorInput.ts";
import { type EmployeeInput, has, type RecordBefore } from "./employeeInput.ts";
import { identityRules } from "./identityInput.ts";
import {
  applyTaxCodeInput,
  firstDaysInput,
  hoursBandInput,
  niLetterInput,
  niLiableInput,
  payAmountInput,
  payFrequencyInput,
} from "./payInput.ts";
import { pensionPayeeInput, pensionRatesInput, pensionReliefInput } from "./pensionInput.ts";

export type RuleFacts = Omit<StarterSaveFacts, "stored"> & DirectorFacts;

/** Replaces the starter and off-payroll answers in the input with the fields derived from them. */
function starterInput(
  input: EmployeeInput,
  before: RecordBefore,
  facts: RuleFacts,
): Refused | null {
  const save = applyStarterInput(input, { ...facts, stored: before });
  if (!save.ok) return refused(save.refusal.status ?? 400, save.refusal);
  const { starterType, ...changes } = save.changes;
  delete input.starter;
  delete input.starterType;
  Object.assign(input, changes);
  // Merge, to keep the starter-reported flag that is also stored in `starterType`.
  if (starterType) input.starterType = { ...before?.starterType, ...starterType };
  return null;
}

type Rule = (input: EmployeeInput, before: RecordBefore, facts: RuleFacts) => Refused | null;

const RULES: readonly Rule[] = [
  ...identityRules,
  emailInput,
  addressInput,
  applyTaxCodeInput,
  niLetterInput,
  workplacePostcodeInput,
  firstDaysInput,
  (input, before) => (!before || has(input, "payrollType") ? payFrequencyInput(input) : null),
  hoursBandInput,
  payAmountInput,
  pensionReliefInput,
  niLiableInput,
  directorshipInput,
  starterInput,
  pensionRatesInput,
  pensionPayeeInput,
];

/** Every refusal. Each rule runs only when its result is asked for, and normalises `input` on the way. */
export function* employeeRefusals(
  input: EmployeeInput,
  before: RecordBefore,
  facts: RuleFacts,
): Generator<Refused, void> {
  for (const rule of RULES) {
    const refusal = rule(input, before, facts);
    if (refusal) yield refusal;
  }
}

/** Returns the first refusal, or null after normalising `input` to its stored form. */
export function employeeRules(
  input: EmployeeInput,
  before: RecordBefore,
  facts: RuleFacts,
): Refused | null {
  const [first = null] = employeeRefusals(input, before, facts);
  return first;
}
