import type { TypedIdCheck } from "@quorvex/contracts/api/payrollIds";
import type { PayIdCheck } from "@quorvex/rules/rti/payId";
import type { T } from "../texts.ts";

export function idTakenText(ownerName: string | undefined, t: T): string {
  return ownerName ? t("payrollId.takenBy", { name: ownerName }) : t("payrollId.taken");
}

/** What is wrong with a typed payroll ID; undefined if nothing is, or nothing is known yet. */
export function idCheckText(check: TypedIdCheck | PayIdCheck | undefined, t: T) {
  if (!check || check.ok) return undefined;
  if (check.reason === "taken") return idTakenText(check.owner?.name, t);
  return check.reason === "charset"
    ? t("payrollId.charset", { bad: check.bad ?? "" })
    : t(`payrollId.${check.reason}`);
}
