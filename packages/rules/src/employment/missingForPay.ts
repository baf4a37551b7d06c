/** The fields that an employee's record must have before a payment can be calculated. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { Refusal } from "@quorvex/contracts/refusal";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { normaliseTaxCode } from "../paye/taxCode.ts";
import { naming } from "../rti/fieldText.ts";
import { P11_MSG } from "../rti/recordMessages.ts";

export type MissingForPay = "PAY_FREQUENCY_MISSING" | "TAX_CODE_REQUIRED";

export function missingForPayRefusal(code: MissingForPay, employeeName: string): Refusal {
  if (code === "TAX_CODE_REQUIRED") {
    const { message: tr, messageEn: en } = P11_MSG.TAX_CODE_REQUIRED(employeeName);
    return { code, tr, en };
  }
  return naming(employeeName, {
    code,
    tr: "ödeme sıklığı yok; çalışan kaydında seçin.",
    en: "there is no pay frequency; choose it on the employee record.",
  });
}

/** A payment after leaving doesn't need the employee's tax code, because it uses its own. */
export function missingForPay(
  { payrollType, taxCode }: Pick<PayrollCreateRow, "payrollType" | "taxCode">,
  { paymentAfterLeaving }: Pick<PayRunEntry, "paymentAfterLeaving">,
): MissingForPay | null {
  if (normaliseFreq(payrollType) === null) return "PAY_FREQUENCY_MISSING";
  const isTaxable = Boolean(paymentAfterLeaving) || normaliseTaxCode(taxCode).ok;
  return isTaxable ? null : "TAX_CODE_REQUIRED";
}
