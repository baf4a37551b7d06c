/** Why a payment can't be aggregated with the person's pay at associated companies. */
import type { Refusal } from "@quorvex/contracts/refusal";

/**
 * The sentences carry no closing full stop because `aggregationRefusal` adds it before the advice;
 * one written here would show twice. `as const satisfies` checks that each entry has both
 * languages and still keeps the literal keys, from which the code type below is derived.
 */
const TEXTS = {
  AGG_IRREGULAR: {
    tr: "Bu kişinin diğer ödemelerinden biri düzensiz veya tek seferlik; NI birleştirilemez",
    en: "One of this person's payments is irregular or one-off, so NI can't be aggregated",
  },
  AGG_PERIODS_COVERED: {
    tr: "Birden çok dönemi kapsayan bir ödemenin NI tutarı bağlı şirketlerle birleştirilemez",
    en: "NI can't be aggregated on a payment that covers several pay periods",
  },
  AGG_OTHER_MULTI_PERIOD: {
    tr: "Bu kişinin dönemdeki diğer ödemesi birden çok dönemi kapsıyor; NI birleştirilemez",
    en: "This person's other payment in this period covers several pay periods, so NI can't be aggregated",
  },
  AGG_NO_BASIS: {
    tr: "Bu dönemdeki önceki bir ödemenin NI rakamları saklanmamış; NI birleştirilemez",
    en: "An earlier payment in this period kept no NI figures, so NI can't be aggregated",
  },
  AGG_OTHER_OPEN_RUN: {
    tr: "HMRC bu kişinin dönemdeki diğer ödemesini henüz kabul etmedi; önce onu gönderin",
    en: "HMRC hasn't accepted this person's other payment for this period yet: send that one first",
  },
  AGG_LETTER_ORDER: {
    tr: "Dönemdeki ödemeler, HMRC'nin sıra yayımlamadığı farklı NI harfleri taşıyor",
    en: "The period's payments carry different NI letters for which HMRC publishes no order",
  },
  AGG_SUPPLEMENTARY_PERIOD: {
    tr: "Bu dönemdeki önceki ödeme başka bir NI harfi taşıyor; ek ödemenin NI tutarı birleştirilemez",
    en: "The earlier payment of this period carries another NI letter, so the extra payment can't be aggregated",
  },
  AGG_DIRECTOR_AL: {
    tr: "Alternatif yöntemi kullanan bir direktörün NI tutarı bağlı şirketlerle birleştirilemez",
    en: "NI can't be aggregated for a director on the alternative method",
  },
  AGG_LINKED_DIRECTOR_METHOD: {
    tr: "Kişinin diğer kaydında direktör yazıyor, ama orada NI hesaplama yöntemi seçilmemiş",
    en: "The person's other record is a director's, and no NI method has been chosen there",
  },
  AGG_OPENING_YTD: {
    tr: "Bu vergi yılına başka yazılımdan devreden rakamlar var; direktörün NI tutarı birleştirilemez",
    en: "Figures were brought forward from other software this tax year, so a director's NI can't be aggregated",
  },
  AGG_DIRECTOR_LETTERS: {
    tr: "Direktör dönemindeki ödemeler birden çok NI harfi taşıyor; NI birleştirilemez",
    en: "The payments of the director period carry more than one NI letter, so NI can't be aggregated",
  },
} as const satisfies Record<string, Pick<Refusal, "tr" | "en">>;

/**
 * A key added to `TEXTS` joins this union, and `ADVICE` then fails to compile until it has an
 * entry for it. The checks return these codes as literals, so a renamed key shows up there as a
 * type error.
 */
export type AggregationRefusalCode = keyof typeof TEXTS;

/** Why `AGG_OTHER_OPEN_RUN` leaves nothing to send: the other run has been sent, and HMRC hasn't answered yet. */
export const AT_HMRC = "AT_HMRC";

/**
 * Stands in for both the text and the advice of `AGG_OTHER_OPEN_RUN`, which would tell the clerk
 * to send a run that is already submitting or pending. The full stop is added on use.
 */
const AT_HMRC_TEXT = {
  tr: "Bu kişinin dönemdeki diğer ödemesi gönderildi, ama HMRC henüz yanıtlamadı; yanıtı bekleyin",
  en: "This person's other payment for this period has been sent, and HMRC hasn't answered yet: wait for the answer",
};

/** The reason for a director's payment: what refuses it counts until the tax year ends. */
export const DIRECTOR_YEAR = "DIRECTOR_YEAR";

/**
 * Holds whole advice sentences in `ADVICE`, but an unfinished clause when passed to
 * `notPracticable`.
 */
type Text = Pick<Refusal, "tr" | "en">;

/**
 * “Not practicable” holds until somebody takes it back: each job keeps thresholds of its own, and too little NI is paid. So the
 * advice also says when to go back. Sooner, the payment would be refused again.
 */
function notPracticable(until: Text): Text {
  // `until` opens the last sentence, so it needs a capital and no end punctuation. English adds a
  // comma after it and Turkish doesn't: "From 6 April" becomes "From 6 April, choose “Add together
  // again”."
  return {
    tr: `Hesap sahibi, çalışanın profilinde “Uygulanabilir değil” seçeneğini seçebilir: NI o zaman yalnızca bu işin ücretinden hesaplanır. ${until.tr} “Yeniden birleştir” seçeneğini seçin.`,
    en: `The account owner can choose “Not practicable” on the employee's profile: NI is then worked out on this job's pay alone. ${until.en}, choose “Add together again”.`,
  };
}

/**
 * For causes tied to the payments of one pay period, which a later period leaves behind.
 */
const UNTIL_ACCEPTED = notPracticable({
  tr: "HMRC bu ödemeyi kabul ettikten sonra",
  en: "Once HMRC has accepted this payment",
});
/**
 * 6 April starts a new tax year. A brought-forward year to date then stops matching in
 * `directorRefusal`, which compares its year with that of the pay day.
 */
const UNTIL_APRIL = notPracticable({ tr: "6 Nisan'dan itibaren", en: "From 6 April" });

/** What the clerk can do. The names of the buttons are those on the employee's profile. */
const ADVICE: Readonly<Record<AggregationRefusalCode, Text>> = {
  AGG_IRREGULAR: notPracticable({
    tr: "HMRC bu ödemeyi kabul ettikten ve düzensiz veya tek seferlik iş bittikten sonra",
    en: "Once HMRC has accepted this payment and the irregular or one-off work has ended",
  }),
  AGG_PERIODS_COVERED: {
    tr: "Her dönemi kendi tarihiyle ödeyin.",
    en: "Pay each period with its own date.",
  },
  AGG_OTHER_MULTI_PERIOD: UNTIL_ACCEPTED,
  AGG_NO_BASIS: UNTIL_ACCEPTED,
  AGG_OTHER_OPEN_RUN: {
    tr: "Göremiyorsanız hesap sahibine sorun.",
    en: "If you can't see it, ask the account owner.",
  },
  AGG_LETTER_ORDER: notPracticable({
    tr: "Harflerden biri değiştikten sonra",
    en: "Once one of the letters has changed",
  }),
  AGG_SUPPLEMENTARY_PERIOD: UNTIL_ACCEPTED,
  AGG_DIRECTOR_AL: {
    tr: "Bu direktör için, devam eden her işte yıllık yöntemi seçin.",
    en: "Choose the annual method for this director in every job that goes on.",
  },
  AGG_LINKED_DIRECTOR_METHOD: { tr: "Orada birini seçin.", en: "Choose one there." },
  AGG_OPENING_YTD: UNTIL_APRIL,
  AGG_DIRECTOR_LETTERS: UNTIL_APRIL,
};

/** The texts are whole sentences. */
export function aggregationRefusal(code: AggregationRefusalCode, reason?: string): Refusal {
  // Tests the reason alone, since `reasonOf` pairs it with `AGG_OTHER_OPEN_RUN`. The code is
  // returned unchanged, so callers still see which refusal it was.
  if (reason === AT_HMRC) return { code, tr: `${AT_HMRC_TEXT.tr}.`, en: `${AT_HMRC_TEXT.en}.` };
  // `reason` is a plain string: an unknown value or none falls through to the code's ordinary
  // advice.
  const { tr, en } = TEXTS[code];
  // `AGG_NO_BASIS` normally says to go back once HMRC has accepted this payment. With
  // `DIRECTOR_YEAR` it says from 6 April, as the same earlier payment would refuse the director's
  // next one too.
  const advice = reason === DIRECTOR_YEAR ? UNTIL_APRIL : ADVICE[code];
  // `AGG_LINKED_DIRECTOR_METHOD` ends as "…no NI method has been chosen there. Choose one there."
  // Advice therefore brings its own full stop.
  return { code, tr: `${tr}. ${advice.tr}`, en: `${en}. ${advice.en}` };
}
