/** Deductions that contractors took from the employer's own pay under the Construction Industry Scheme. */
import { utrValid } from "./employerRefs.ts";

/** Pounds with at most two decimals, without a sign or an exponent. */
const AMOUNT = /^\d+(?:\.\d{1,2})?$/u;

type CisSuffered = number | string | null | undefined;

function cisText(amount: CisSuffered): string {
  return String(amount ?? "").trim();
}

export function cisEntered(amount: CisSuffered): boolean {
  return cisText(amount) !== "";
}

/** Only a limited company reports an amount, and only under its Corporation Tax reference (rule 7953). */
export function cisErrors(
  amount: CisSuffered,
  company: { limitedCompany: boolean; cotaxRef: string },
): string[] {
  const text = cisText(amount);
  if (text === "") return [];
  const errors: [string, boolean][] = [
    ["EPS_CIS_AMOUNT", !AMOUNT.test(text)],
    ["EPS_CIS_NOT_LIMITED", !company.limitedCompany],
    ["EPS_CIS_NO_COTAXREF", Number(text) > 0 && !utrValid(company.cotaxRef)],
  ];
  return errors.flatMap(([code, applies]) => (applies ? [code] : []));
}
