/** Messages for invalid starter information. */
import type { Refusal } from "@quorvex/contracts/refusal";
import {
  OPENING_FIELDS,
  OPENING_NIC_FIELDS,
  type OpeningProblem,
  type OpeningReason,
} from "./openingFields.ts";
import type { SecondedProblem } from "./seconded.ts";
import type { StarterProblem } from "./starterSetup.ts";

type FieldRefusal = Refusal & { field: string };

const SECONDED: Readonly<Record<SecondedProblem, FieldRefusal>> = {
  SECONDED_STAY_REQUIRED: {
    code: "SECONDED_STAY_REQUIRED",
    field: "starter.seconded.stay",
    tr: "Birleşik Krallık'a geçici görevle gelen çalışan için beklenen kalış süresini seçin.",
    en: "Choose how long the seconded worker is expected to stay in the UK.",
  },
  SECONDED_STAY_ONE_ONLY: {
    code: "SECONDED_STAY_ONE_ONLY",
    field: "starter.seconded.stay",
    tr: "Geçici görev için yalnız bir kalış süresi seçilebilir.",
    en: "Only one length of stay can be chosen for a seconded worker.",
  },
  SECONDED_EPM6_UNSUPPORTED: {
    code: "SECONDED_EPM6_UNSUPPORTED",
    field: "starter.seconded.epm6",
    tr: "EPM6 (değiştirilmiş PAYE) düzeni desteklenmiyor.",
    en: "The EPM6 (modified PAYE) scheme is not supported.",
  },
  SECONDED_PENSIONER: {
    code: "SECONDED_PENSIONER",
    field: "pensionPayee",
    tr: "Geçici görevle gelen çalışan aynı kayıtta emekli maaşı alamaz.",
    en: "A seconded worker cannot be a pension payee on the same record.",
  },
};

const SOURCE: FieldRefusal = {
  code: "STARTER_SOURCE",
  field: "starter.source",
  tr: "İşe başlama bilgisinin kaynağını seçin.",
  en: "Choose where the starter information comes from.",
};

const STARTER: Readonly<Record<StarterProblem, FieldRefusal>> = {
  existing: SOURCE,
  badSource: SOURCE,
  badSeconded: SECONDED.SECONDED_STAY_REQUIRED,
  noRefDate: {
    code: "STARTER_REFERENCE_DATE",
    field: "paymentDate",
    tr: "İlk ödeme tarihi gerçek bir tarih olmalı.",
    en: "The date of the first payment must be a real date.",
  },
  noStartDate: {
    code: "STARTER_START_DATE",
    field: "dateStarted",
    tr: "Yeni çalışan için işe başlama tarihi gerekli.",
    en: "A new starter needs a start date.",
  },
  paConfig: {
    code: "STARTER_ALLOWANCE",
    field: "taxCode",
    tr: "Bu vergi yılının Personal Allowance tutarına göre başlangıç vergi kodu henüz tanımlı değil.",
    en: "The starting tax code for this year's personal allowance is not set up yet.",
  },
  badPensionBasis: {
    code: "STARTER_PENSION_BASIS",
    field: "starter.pensionBasis",
    tr: "Yeni emekli için vergi esasını seçin.",
    en: "Choose the tax basis of the new pensioner.",
  },
  badDeclaration: {
    code: "STARTER_DECLARATION",
    field: "starter.declaration",
    tr: "HMRC'nin starter checklist formundaki beyanı (A, B ya da C) seçin.",
    en: "Choose statement A, B or C of HMRC's starter checklist.",
  },
  p45NoDate: {
    code: "STARTER_P45_LEAVING_DATE",
    field: "starter.p45.leavingDate",
    tr: "P45'teki ayrılış tarihini girin.",
    en: "Enter the leaving date on the P45.",
  },
  p45LeftAfterStart: {
    code: "STARTER_P45_LEFT_AFTER_START",
    field: "starter.p45.leavingDate",
    tr: "P45'teki ayrılış tarihi işe başlama tarihinden sonra olamaz.",
    en: "The leaving date on the P45 cannot be after the start date.",
  },
  p45BadCode: {
    code: "STARTER_P45_TAX_CODE",
    field: "starter.p45.taxCode",
    tr: "P45'teki vergi kodu geçersiz (ör. 1257L, K475, BR).",
    en: "The tax code on the P45 is not valid (e.g. 1257L, K475, BR).",
  },
  p45Figures: {
    code: "STARTER_P45_FIGURES",
    field: "starter.p45.payToDate",
    tr: "P45'teki ücret ve vergi toplamları sıfır ya da artı sayı olmalı; vergi ücretten büyük olamaz.",
    en: "The pay and tax to date on the P45 must be numbers of at least 0, and the tax no more than the pay.",
  },
  p45W1M1Figures: {
    code: "STARTER_P45_WEEK1_MONTH1",
    field: "starter.p45.payToDate",
    tr: "Week 1/Month 1 P45'te ücret ve vergi toplamı olmaz. Tutarlar HMRC'nin yazısındaysa kutunun işaretini kaldırın. Değilse HMRC'ye danışın.",
    en: "A week 1/month 1 P45 has no pay and tax to date. If they are from HMRC's notice, untick the box. If not, ask HMRC.",
  },
  p45TooOld: {
    code: "STARTER_P45_TOO_OLD",
    field: "starter.p45.leavingDate",
    tr: "P45 bu vergi yılından ya da bir öncekinden değil; starter checklist kullanın.",
    en: "The P45 is not of this tax year or the one before; use the starter checklist instead.",
  },
};

export function starterRefusal(reason: StarterProblem): FieldRefusal {
  return STARTER[reason];
}

export function secondedRefusal(problem: SecondedProblem): FieldRefusal {
  return SECONDED[problem];
}

const OPENING: Readonly<Record<OpeningReason, Pick<Refusal, "tr" | "en">>> = {
  missing: {
    tr: "Önceki yazılımdan devreden toplamları girin.",
    en: "Enter the figures brought forward from the previous software.",
  },
  lastPayDate: {
    tr: "Önceki yazılımdaki son ödeme tarihi YYYY-AA-GG biçiminde gerçek bir tarih olmalı.",
    en: "The last payday in the previous software must be a real date written YYYY-MM-DD.",
  },
  lastPayDateFuture: {
    tr: "Önceki yazılımdaki son ödeme tarihi bugünden sonra olamaz.",
    en: "The last payday in the previous software cannot be after today.",
  },
  lastPayDateBeforeStart: {
    tr: "Önceki yazılımdaki son ödeme tarihi işe başlama tarihinden önce olamaz.",
    en: "The last payday in the previous software cannot be before the start date.",
  },
  money: {
    tr: "En fazla iki ondalıklı bir tutar girin.",
    en: "Enter an amount with at most two decimals.",
  },
  negative: { tr: "Tutar eksi olamaz.", en: "The amount cannot be negative." },
  loanWhole: {
    tr: "Öğrenim kredisi toplamı tam sterlin olmalı.",
    en: "Loan deductions to date must be whole pounds.",
  },
  atLELWhole: {
    tr: "LEL'deki kazanç tam sterlin olmalı.",
    en: "Earnings at the LEL must be whole pounds.",
  },
  bandTooLarge: {
    tr: "NI kazanç dilimlerinden biri FPS'in kabul ettiği sınırı aşıyor.",
    en: "One of the NI earnings bands is above what the FPS takes.",
  },
  nicLetterNoEmployeeNic: {
    tr: "C, K ve S harflerinde çalışan NI kesintisi olmaz.",
    en: "There are no employee NICs under letters C, K and S.",
  },
  nicLetterGender: {
    tr: "B, E, I ve T harfleri erkek çalışanda kullanılamaz.",
    en: "Letters B, E, I and T cannot be used for a man.",
  },
  bandsOverEarnings: {
    tr: "NI kazanç dilimlerinin toplamı NI'ye tabi kazançtan büyük.",
    en: "The NI earnings bands add up to more than the earnings for NICs.",
  },
  nicEarningsMissing: {
    tr: "NI'ye tabi brüt kazancı girin.",
    en: "Enter the gross earnings for NICs.",
  },
  earlierLetter: {
    tr: "Yılın önceki NI harfi geçersiz.",
    en: "The earlier NI letter is not valid.",
  },
  earlierLetterDuplicate: {
    tr: "Bu NI harfi zaten girildi; her harf bir kez yazılır.",
    en: "This NI letter is entered already; each letter stands once.",
  },
  earlierTooMany: {
    tr: "Bir vergi yılında en fazla üç önceki NI harfi olabilir.",
    en: "A tax year can have at most three earlier NI letters.",
  },
};

const FIELD_LABELS: ReadonlyMap<string, string> = new Map(
  [...OPENING_FIELDS, ...OPENING_NIC_FIELDS].map(({ key, label }) => [key, label]),
);

/** A message about an amount names the field, because the form has more than twenty amounts. */
export function openingRefusal({
  reason,
  field,
}: Pick<OpeningProblem, "reason" | "field">): FieldRefusal & { detail: OpeningReason } {
  const { tr, en } = OPENING[reason];
  const label = FIELD_LABELS.get(field?.split(".").at(-1) ?? "");
  const isAboutAmount = label !== undefined && (reason === "money" || reason === "negative");
  const intro = isAboutAmount ? `${label}: ` : "";
  return {
    code: "OPENING_YTD_INVALID",
    field: field === undefined ? "starter.opening" : `starter.opening.${field}`,
    tr: intro + tr,
    en: intro + en,
    detail: reason,
  };
}

const RUN_WITHOUT = {
  tr: "Bu toplamlar girilmeden önce bir bordro yapıldı.",
  en: "A pay run was made without these figures.",
};
const RUN_WITH = {
  tr: "Bir bordro bu toplamları kullanıyor.",
  en: "A pay run already uses these figures.",
};

/** `isFirst`: the record has had no figures until now. */
export function openingLockedRefusal(isFirst = false): FieldRefusal {
  const { tr, en } = isFirst ? RUN_WITHOUT : RUN_WITH;
  return {
    code: "OPENING_YTD_LOCKED",
    field: "starter.opening",
    tr: `${tr} HMRC henüz hiçbirini kabul etmediyse Bordro sayfasında “Yeniden yap”ı seçin, o bordroyu kapatın, toplamları düzeltin ve “Devam et”i seçin. Kabul ettiyse toplamlar kalır: yılın son ödeme gününden sonra doğru toplamları başka bir RTI yazılımıyla HMRC'ye gönderin (HMRC'nin ücretsiz bir yazılımı var).`,
    en: `${en} If HMRC has accepted none yet, choose “Make again” on the Payroll page, close that run, correct the figures, and choose “Go on”. Otherwise they stay: after the year's last payday, send HMRC the right totals with other RTI software (HMRC has a free one).`,
  };
}
