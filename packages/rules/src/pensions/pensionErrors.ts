/** The refusals of everything that concerns a pension payee. */
import type { StatusRefusal } from "@quorvex/contracts/refusal";

/** `{field}` is replaced with the `detail` argument of `pensionError`. */
const PENSION_MESSAGES = {
  TCP_TYPE_INVALID: {
    status: 400,
    tr: "Toplu ödemenin türü A, B ya da C olmalı.",
    en: "The type of the lump sum must be A, B or C.",
  },
  TCP_AMOUNT_INVALID: {
    status: 400,
    tr: "Toplu ödeme 1 ile 99,999 arasında tam sterlin olmalı.",
    en: "The lump sum must be whole pounds from 1 to 99,999.",
  },
  TCP_FUND_INVALID: {
    status: 400,
    tr: "Fonun durumunu seçin; karma fonda kullanılmamış kısım 0 ile toplu ödeme arasında tam sterlin olmalı.",
    en: "Choose the state of the fund; the uncrystallised part of a mixed fund must be whole pounds from 0 to the lump sum.",
  },
  FLEX_TYPE_INVALID: {
    status: 400,
    tr: "Esnek emeklilik ödemesinin türü geçersiz.",
    en: "The type of the flexible pension payment is not valid.",
  },
  FLEX_AMOUNT_INVALID: {
    status: 400,
    tr: "Tutarlar 0 ile 999,999,999.99 arasında ve en çok iki ondalıklı olmalı.",
    en: "The amounts must be from 0 to 999,999,999.99 with at most two decimals.",
  },
  FLEX_AMOUNT_REQUIRED: {
    status: 400,
    tr: "Bir tutar girin; fazlalık ödemesinde vergilenebilir kısım gerekli.",
    en: "Enter an amount; a surplus payment needs a taxable part.",
  },
  FLEX_DB_SURPLUS_NONTAX: {
    status: 400,
    tr: "Tanımlanmış fayda fazlalık ödemesinin vergisiz kısmı olamaz.",
    en: "A defined benefits surplus payment cannot have a non-taxable part.",
  },
  TCP_LOCKED: {
    status: 409,
    tr: "Bu toplu ödeme bir bordroda ya da HMRC'ye gönderildi; silinemez.",
    en: "This lump sum is in a payroll or was sent to HMRC; it cannot be deleted.",
  },
  FLEX_LOCKED: {
    status: 409,
    tr: "Bu esnek ödeme bir bordroda ya da HMRC'ye gönderildi; silinemez.",
    en: "This flexible payment is in a payroll or was sent to HMRC; it cannot be deleted.",
  },
  PENSION_PAYEE_REQUIRED: {
    status: 400,
    tr: "Bu işlem yalnız emekli maaşı alan kişiler içindir.",
    en: "This is only for a person who is paid a pension.",
  },
  TCP_DUPLICATE_TYPE: {
    status: 409,
    tr: "Aynı türden iki toplu ödeme bekliyor; bir bordroda her türden bir tane olabilir. Biri reddedilen bir bordrodaysa önce Bordro sayfasında o bordro için “Yeniden yap”ı seçip kapatın. Sonra ödenmeyecek olanı çalışanın profilinde silin.",
    en: "Two lump sums of one type are waiting; a payroll can take one of each type. If one is in a rejected pay run, first choose “Make again” for that run on the Payroll page, and close it. Then delete the one that isn't due on the employee's profile.",
  },
  FLEX_DUPLICATE: {
    status: 409,
    tr: "Birden çok esnek emeklilik ödemesi bekliyor; bir bordroda yalnız bir tane olabilir. Biri reddedilen bir bordrodaysa önce Bordro sayfasında o bordro için “Yeniden yap”ı seçip kapatın. Sonra ödenmeyecek olanı çalışanın profilinde silin.",
    en: "More than one flexible pension payment is waiting; a payroll can take one. If one is in a rejected pay run, first choose “Make again” for that run on the Payroll page, and close it. Then delete the one that isn't due on the employee's profile.",
  },
  FLEX_TYPE_NOT_IN_YEAR: {
    status: 409,
    tr: "Bekleyen esnek emeklilik ödemesinin türü, ödemenin vergi yılında yok.",
    en: "The type of the waiting flexible pension payment does not exist in the tax year of the payment.",
  },
  PENSION_PAYEE_ITEM_NOT_ALLOWED: {
    status: 409,
    tr: "Emekli maaşı alan kişinin bordrosunda bu kalem olamaz: {field}.",
    en: "The payroll of a pension payee cannot have this item: {field}.",
  },
  PENSION_PAYEE_CONFLICT: {
    status: 400,
    tr: "Emekli maaşı alan kişi için bu ayar kullanılamaz: {field}.",
    en: "This setting cannot be used for a pension payee: {field}.",
  },
  OCC_PENSION_AMOUNT_INVALID: {
    status: 400,
    tr: "Yıllık emekli maaşı 0.01 ile 999,999,999.99 arasında ve en çok iki ondalıklı olmalı.",
    en: "The annual pension must be from 0.01 to 999,999,999.99 with at most two decimals.",
  },
} as const;

/** The `detail` of `PENSION_PAYEE_ITEM_NOT_ALLOWED` for benefits that are ticked for the payroll. */
export const BENEFITS_ITEM = "BIK";
/**
 * Stands in for the usual texts when the refused item is benefits, since the code word alone
 * wouldn't say what to do. It has no `{field}`, so the replacement in `pensionError` leaves it
 * unchanged. Both languages are needed, because `pensionError` reads `tr` and `en` from it.
 */
const BENEFITS_TEXTS = {
  tr: "Emekli maaşıyla birlikte yan hak olamaz. Yan haklar sekmesinde, süresi bitenler dahil, her birinin “Bordroya dahil et” işaretini kaldırın.",
  en: "A pension can't have benefits. On the Benefits tab, untick “Include in the payroll” for each, also if it is over.",
};

/**
 * Derived from the table's keys, so a new entry extends the type by itself and a call with a code
 * that has no entry doesn't compile. The unions in the validators write the same codes as plain
 * strings, so a renamed key has to be renamed there too.
 */
export type PensionErrorCode = keyof typeof PENSION_MESSAGES;

/** `detail` names the field or item that is refused. */
export function pensionError(code: PensionErrorCode, detail?: string): StatusRefusal {
  // Taking `status` off leaves only the two languages in `texts`, which can then be exchanged
  // without touching the status. The status is the table's default for the code:
  // `PENSION_PAYEE_REQUIRED` gives 400 here, but `pendingPaymentError` spreads the result and puts
  // 409 over it.
  const { status, ...texts } = PENSION_MESSAGES[code];
  // The choice depends on `detail` alone, not on `code`, so the value `BIK` must stay reserved for
  // benefits. `PENSION_PAYEE_ITEM_NOT_ALLOWED` with `BIK` is still a 409 with its own code, but
  // its text says to untick the benefits; with another detail the text names that detail.
  const { tr, en } = detail === BENEFITS_ITEM ? BENEFITS_TEXTS : texts;
  // `replace` with a string changes only the first `{field}`, which is enough while a text has at
  // most one. Without a `detail` the placeholder becomes empty, so callers of the messages that
  // contain it have to pass one. The `detail` key is left out when undefined, whereas an empty
  // string is kept.
  return {
    code,
    status,
    tr: tr.replace("{field}", detail ?? ""),
    en: en.replace("{field}", detail ?? ""),
    ...(detail !== undefined && { detail }),
  };
}
