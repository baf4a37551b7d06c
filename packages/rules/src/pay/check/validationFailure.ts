/** Chooses the single refusal that a pay run returns for a row that failed its check. */
import type { RecordId } from "@quorvex/contracts/employee";
import type { PeriodCoverage } from "@quorvex/contracts/payment";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import { idText, inBothLanguages } from "../../rti/fieldText.ts";
import { calcMismatch } from "./calcMismatch.ts";
import { CALC_REFUSALS, type CalcRefusalFamily } from "./calcRefusals.ts";
import type { PayrollCheck } from "./validatePayrollCalculations.ts";

export interface FailureDetails {
  employee: string;
  employeeId: string;
  errors: Pick<CalculationError, "field" | "frontend" | "backend" | "reason" | "difference">[];
  coverage?: PeriodCoverage;
}

export interface RunRefusal {
  status: number;
  body: {
    success: false;
    code: string;
    message: string;
    details: FailureDetails;
    [extra: string]: unknown;
  };
}

export interface CheckedEmployee {
  _id: RecordId;
  firstName?: string;
  lastName?: string;
}

function detailsOf(
  { errors, coverage }: PayrollCheck,
  employee: string,
  employeeId: string,
): FailureDetails {
  return {
    employee,
    employeeId,
    errors: errors.map(({ field, frontend, backend, reason, difference }) => ({
      field,
      frontend,
      backend,
      ...(reason !== undefined && { reason }),
      ...(difference !== undefined && { difference }),
    })),
    ...(coverage && { coverage }),
  };
}

interface Winner {
  family: CalcRefusalFamily;
  error: CalculationError;
  code: string;
}

/** Drops aggregation errors if the payroll history is unavailable, because aggregation depends on it. */
function countsBeside(errors: readonly CalculationError[]): readonly CalculationError[] {
  const isHistoryMissing = errors.some(({ code }) => code === "PAYROLL_HISTORY_UNAVAILABLE");
  return isHistoryMissing ? errors.filter(({ field }) => field !== "niAggregation") : errors;
}

/** The highest-priority refusal. Any refusal takes priority over a mismatch of figures. */
function winnerOf(errors: readonly CalculationError[]): Winner | null {
  const counted = countsBeside(errors);
  for (const family of CALC_REFUSALS) {
    for (const error of counted) {
      const { code } = error;
      if (code !== undefined && Object.hasOwn(family.codes, code)) return { family, error, code };
    }
  }
  return null;
}

/** The reason and the extra fields come only from the reported refusal, never from another error. */
function refusalBody({ family, error, code }: Winner, employeeName: string) {
  const { tr, en } = family.refusalOf(error, employeeName);
  const { reason } = error;
  return {
    code,
    ...(family.tellsReason && reason && { reason }),
    ...family.extrasOf?.(error),
    message: family.isApart ? tr : inBothLanguages({ tr, en }),
    ...(family.isApart && { messageEn: en }),
  };
}

export function validationFailure(check: PayrollCheck, employee: CheckedEmployee): RunRefusal {
  const name = [employee.firstName, employee.lastName].filter(Boolean).join(" ");
  const employeeId = idText(employee._id);
  const details = detailsOf(check, name, employeeId);
  const winner = winnerOf(check.errors);
  if (winner === null) {
    return { status: 422, body: { success: false, ...calcMismatch(name, check.errors), details } };
  }
  const { family, code } = winner;
  const isPensionItem = code === "PENSION_PAYEE_ITEM_NOT_ALLOWED";
  return {
    status: family.codes[code] ?? 409,
    body: {
      success: false,
      ...refusalBody(winner, name),
      ...(isPensionItem && { data: { employeeId, employeeName: name } }),
      details,
    },
  };
}
