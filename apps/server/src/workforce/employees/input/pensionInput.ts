/** Pension settings: the workplace pension's rates and tax relief, and people who are paid a pension here. */
import type { Employee } from "@quorvex/contracts/employee";
import { secondedRefusal } from "@quorvex/rules/employment/starterRefusals";
import { answersIn, isYes } from "@quorvex/rules/employment/typedAnswers";
import { poundsTyped } from "@quorvex/rules/money/typedAmounts";
import { occPensionAmountOk, pensionPayeeConflict } from "@quorvex/rules/pensions/pensionPayee";
import { PENSION_RATE_MSG, ratesFor } from "@quorvex/rules/pensions/pensionRates";
import { isValidChoice, reliefMethodInvalidRefusal } from "@quorvex/rules/pensions/pensionRelief";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import { type EmployeeInput, has, isBlank, type RecordBefore, saved } from "./employeeInput.ts";
import { pensionRefused } from "../../pensions/pensionRefused.ts";

export function pensionReliefInput(input: EmployeeInput): Refused | null {
  if (!has(input, "pensionReliefMethod")) return null;
  if (!isValidChoice(input.pensionReliefMethod)) return refused(400, reliefMethodInvalidRefusal);
  input.pensionReliefMethod ??= "";
  return null;
}

/** Replaces the submitted rates in `input` with the rates to store. */
export function pensionRatesInput(input: EmployeeInput, before: RecordBefore): Refused | null {
  const { employeeRate: ee, employerRate: er, workplacePension } = input;
  const status = isBlank(workplacePension) ? before?.workplacePension : workplacePension;
  const rates = ratesFor({ status, ee, er, cur: before });
  if ("error" in rates) return refused(400, PENSION_RATE_MSG[rates.error]);
  delete input.employeeRate;
  delete input.employerRate;
  Object.assign(input, rates);
  return null;
}

/** The annual pension of a new pensioner. An invalid amount is omitted. */
function readOccPension(sent: unknown): Employee["occPension"] {
  const { amount, bereaved } = answersIn(sent);
  const pounds = isBlank(amount) ? Number.NaN : poundsTyped(amount);
  return { ...(Number.isFinite(pounds) && { amount: pounds }), bereaved: isYes(bereaved) };
}

/** Names the conflicting setting. For an off-payroll worker who becomes a payee, names `pensionPayee`. */
function conflictRefusal(input: EmployeeInput, before: RecordBefore): Refused | null {
  const conflict = pensionPayeeConflict({ ...before, ...input } as Employee);
  if (!conflict) return null;
  const isNewPayee = before?.offPayrollWorker === true && before.pensionPayee !== true;
  const detail = conflict === "offPayrollWorker" && isNewPayee ? "pensionPayee" : conflict;
  return pensionRefused("PENSION_PAYEE_CONFLICT", detail);
}

/**
 * Pension payees (DIG 145) and the starter details of a new one (DIG 33 and 34). Runs after the starter
 * rules.
 */
export function pensionPayeeInput(input: EmployeeInput, before: RecordBefore): Refused | null {
  for (const field of ["pensionPayee", "aggregatedEarnings"] as const) {
    if (has(input, field)) input[field] = isYes(input[field]);
  }
  if (has(input, "occPension")) input.occPension = readOccPension(input.occPension);
  const conflict = conflictRefusal(input, before);
  if (conflict) return conflict;

  const isPayee = saved(input, before, "pensionPayee") === true;
  const source = answersIn(input.starterType)["source"] ?? before?.starterType?.source;
  if (source === "seconded" && isPayee) return refused(400, secondedRefusal("SECONDED_PENSIONER"));
  if (source !== "pension" || before?.starterType?.isSended === true) return null;
  if (!isPayee) return pensionRefused("PENSION_PAYEE_REQUIRED");
  const { amount } = answersIn(saved(input, before, "occPension"));
  return occPensionAmountOk(amount) ? null : pensionRefused("OCC_PENSION_AMOUNT_INVALID");
}
