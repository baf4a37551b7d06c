/** The payroll ID refusals: code, HTTP status and messages. */
import type { PayrollIdSending } from "@quorvex/contracts/employee";
import type { PayIdReason, PayrollIdState } from "@quorvex/contracts/payrollIds";
import type { Refusal } from "@quorvex/contracts/refusal";
import { quotable } from "@quorvex/rules/rti/fieldText";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import type { IdOwner } from "./usedIds.ts";

type Texts = Omit<Refusal, "code">;

const ERRORS = {
  PAYROLL_ID_LOCKED: {
    status: 409,
    tr: "Bu bordro numarası HMRC'ye bildirildi (ya da önceki yazılımdan geldi); buradan değiştirilemez. \"Bordro numarasını değiştir\" ekranını kullanın — HMRC'ye değişiklik doğru bildirilsin.",
    en: 'This payroll ID is known to HMRC (or came from the previous software); change it with "Change payroll ID" so HMRC is told correctly.',
  },
  PAYROLL_ID_IN_FLIGHT: {
    status: 409,
    tr: "Bu numarayla bir FPS HMRC'ye gönderiliyor ya da yanıt bekliyor; HMRC yanıt verene kadar numara değiştirilemez.",
    en: "An FPS with this ID is being sent or awaits HMRC; the ID cannot change until HMRC answers.",
  },
  PAYROLL_ID_MAYBE_SENT: {
    status: 409,
    tr: "Bu çalışanın HMRC'ye ulaşıp ulaşmadığı belirsiz bir gönderimi var; önce onu çözün (\"HMRC almadı\" onayı ya da sonraki FPS'in kabulü).",
    en: "A submission for this employee may or may not have reached HMRC; resolve it first.",
  },
  PAYROLL_ID_LEAVER_REPORTED: {
    status: 409,
    tr: "Ayrılış HMRC'ye bildirildi; bordro numarası artık değişmez (geç ayrılış ve ayrıldıktan sonra ödeme aynı numarayla bildirilir).",
    en: "The leaving date was reported to HMRC; the payroll ID no longer changes (late leaving details and payments after leaving use the same ID).",
  },
  PAYROLL_ID_REASON_REQUIRED: {
    status: 400,
    tr: "Değişikliğin nedenini yazın (denetim kaydında saklanır).",
    en: "Give the reason for the change (kept in the audit log).",
  },
  PAYROLL_ID_MODE_NOT_ALLOWED: {
    status: 400,
    tr: "Bu seçenek yalnız önceki yazılımdan gelen ve bu uygulamadan henüz FPS'i kabul edilmemiş çalışan için.",
    en: "This option is only for an employee from previous software with no accepted FPS from this app yet.",
  },
  PAYROLL_ID_FIRST_MONTH_CONFIRM: {
    status: 400,
    tr: "Vergi yılının ilk ayındasınız: eski numarasız bir değişiklikte HMRC çalışanı eşleştiremez ve ikinci bir kayıt açar (RTI DIG Ek 1.6). Yine de devam etmek için ayrıca onaylayın.",
    en: "It is the first month of the tax year: without the old ID HMRC cannot match the employee and opens a second record (RTI DIG App. 1.6). Confirm separately to go ahead.",
  },
  PAYROLL_ID_NO_FREE_NUMBER: {
    status: 409,
    tr: "Bu numaralandırmada boş numara bulunamadı; Şirket ayarları → Bordro sekmesinden sıradaki numarayı ya da biçimi değiştirin veya numarayı yazın.",
    en: "No free number in this numbering; change the next number or format in Company settings → Payroll, or type the ID.",
  },
  PAYROLL_ID_UNCHANGED: {
    status: 400,
    tr: "Yeni numara mevcut numarayla aynı.",
    en: "The new ID is the same as the current one.",
  },
  EMPLOYEE_NOT_FOUND: { status: 404, tr: "Çalışan bulunamadı", en: "Employee not found" },
  COMPANY_NOT_FOUND: {
    status: 400,
    tr: "Bordro numarası kaydedilemedi",
    en: "The payroll ID could not be saved",
  },
  PAYROLL_ID_CHANGED_MEANWHILE: {
    status: 409,
    tr: "Bordro numarası bu sırada değişti; sayfayı yenileyip yeniden deneyin.",
    en: "The payroll ID changed in the meantime; reload and try again.",
  },
} as const satisfies Record<string, Texts & { status: number }>;

export type PayrollIdRefusal =
  | {
      ok: false;
      code: "PAYROLL_ID_TAKEN";
      owner: IdOwner | null;
      /** HMRC doesn't know the employee yet, so any other ID will do. */
      isNewHere?: boolean;
    }
  | { ok: false; code: "PAYROLL_ID_INVALID"; reason: PayIdReason; bad?: string }
  | {
      ok: false;
      code: keyof typeof ERRORS;
      /** The submissions that block the change. */
      inFlight?: readonly object[];
      maybeSent?: readonly PayrollIdSending[];
      payrollIdState?: PayrollIdState;
    };

/** An ID stays with the first one who had it, so two people can't exchange theirs. */
const CHOOSE_NEW: Texts = {
  tr: " Yeni bir numara girin; iki çalışanda birbirinin numarası varsa ikisine de.",
  en: " Enter a new one; if two employees have each other's, enter a new one for both.",
};

function takenText(owner: IdOwner | null, isNewHere = false): Texts {
  const advice = isNewHere ? CHOOSE_NEW : { tr: "", en: "" };
  const name = quotable(owner?.name ?? "");
  const holder = name ? `${name} adlı çalışanda ` : "başka bir çalışanda ";
  return {
    tr: `Bu bordro numarası (ya da büyük/küçük harf, ayraç veya baştaki sıfırlar dışında aynısı) ${holder}kullanılıyor ya da kullanılmış; bir numara iki çalışana verilmez.${advice.tr}`,
    en: `This payroll ID (or one that differs only in case, separators or leading zeros) is or was used by ${name || "another employee"}; an ID is never given to two employees.${advice.en}`,
  };
}

function invalidText(reason: PayIdReason, bad = ""): Texts {
  switch (reason) {
    case "empty":
      return { tr: "Bordro numarası boş olamaz", en: "The payroll ID cannot be empty" };
    case "tooLong":
      return {
        tr: "Bordro numarası en fazla 35 karakter olabilir",
        en: "A payroll ID can be at most 35 characters",
      };
    case "charset":
      return {
        tr: `HMRC bu karakterleri kabul etmiyor: ${bad} (Türkçe harf, _ # @ yok)`,
        en: `HMRC does not accept these characters: ${bad}`,
      };
  }
}

/** The status and body that the routes send for a refusal. */
export function payrollIdError(refusal: PayrollIdRefusal): Refused {
  const { code } = refusal;
  if (code === "PAYROLL_ID_TAKEN") {
    const { owner, isNewHere } = refusal;
    return refused(409, { code, ...takenText(owner, isNewHere) }, { owner });
  }
  if (code === "PAYROLL_ID_INVALID") {
    const { reason, bad } = refusal;
    return refused(400, { code, ...invalidText(reason, bad) }, { reason, ...(bad && { bad }) });
  }
  const { inFlight, maybeSent, payrollIdState } = refusal;
  const { status, ...texts } = ERRORS[code];
  return refused(status, { code, ...texts }, { inFlight, maybeSent, payrollIdState });
}
