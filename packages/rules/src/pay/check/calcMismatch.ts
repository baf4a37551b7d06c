/** The response for a row whose figures differ from the server's. Lists each figure with both amounts. */
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import { inBothLanguages, quotable, type Texts } from "../../rti/fieldText.ts";

/** No label may contain " / ": clients split the message there into its two languages. */
const LABELS: Readonly<Partial<Record<string, Texts>>> = {
  incomeTax: { tr: "Gelir vergisi", en: "Income tax" },
  nino: { tr: "NI", en: "NI" },
  pension: { tr: "Emeklilik", en: "Pension" },
  studentLoan: { tr: "Öğrenim kredisi", en: "Student loan" },
  pgLoan: { tr: "PG kredisi", en: "PG loan" },
  arrearsTax: { tr: "Önceki yıl vergisi", en: "Previous-year tax" },
  employerNIC: { tr: "İşveren NI", en: "Employer NI" },
  netSalary: { tr: "Net", en: "Net" },
  ssp: { tr: "SSP", en: "SSP" },
};

const BENEFITS_CHANGED: Texts = {
  tr: "Yan hak kayıtları değişmiş olabilir; çalışan kayıtlarını yenileyip tekrar deneyin.",
  en: "The benefit records may have changed; refresh the employee records and try again.",
};

function money(figure: unknown): string {
  return typeof figure === "number" && Number.isFinite(figure) ? `£${figure.toFixed(2)}` : "—";
}

function partOf({ field, frontend, backend, reason }: CalculationError): Texts {
  const label = LABELS[field] ?? { tr: field, en: field };
  if (reason === "NOT_A_NUMBER") {
    return {
      tr: `${label.tr} sayı olarak gönderilmedi`,
      en: `${label.en} was not sent as a number`,
    };
  }
  const [screen, server] = [money(frontend), money(backend)];
  return {
    tr: `${label.tr}: ekran ${screen} ≠ sunucu ${server}`,
    en: `${label.en}: screen ${screen} ≠ server ${server}`,
  };
}

function mismatchTexts(employeeName: string, errors: readonly CalculationError[]): Texts {
  const name = quotable(employeeName);
  const parts = errors.map(partOf);
  const tr = parts.map((part) => part.tr).join("; ");
  const en = parts.map((part) => part.en).join("; ");
  return {
    tr: `${name}: hesaplama sunucuyla uyuşmadı (${tr}). Çalışan bilgileri ekran açıldıktan sonra değişmiş olabilir — ekranı kapatıp yeniden açın.`,
    en: `${name}: calculation did not match the server (${en}); employee data may have changed since the screen was opened — reopen it.`,
  };
}

/** The response body, without `details`. */
export function calcMismatch(employeeName: string, errors: readonly CalculationError[]) {
  const benefit = errors.find(({ field }) => field.startsWith("benefitsTotalFor"));
  const told = benefit ?? errors[0];
  const reason = benefit ? undefined : told?.reason;
  return {
    code: "CALC_MISMATCH",
    ...(told && { field: told.field }),
    ...(reason && { reason }),
    ...(benefit && { hint: inBothLanguages(BENEFITS_CHANGED) }),
    message: inBothLanguages(mismatchTexts(employeeName, errors)),
  };
}
