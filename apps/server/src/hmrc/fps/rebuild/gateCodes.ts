/**
 * The reasons for blocking a pay run before its FPS is validated, as stored on the run. The messages name the
 * affected employees or records.
 */
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { Texts } from "@quorvex/rules/rti/fieldText";

/**
 * Both texts begin in lower case because they continue a sentence after a semicolon.
 */
const TRY_AGAIN = {
  tr: "gönderim durduruldu. Lütfen tekrar deneyin.",
  en: "submission stopped. Please try again.",
};
/** The desktop shows the button beside it. */
const MAKE_AGAIN = {
  tr: "Yeniden yapın: girdikleriniz korunur.",
  en: "Make it again: what you entered is kept.",
};
/** For a run that HMRC can't get any more, because it has a later one that doesn't count it. */
export const PAY_IN_NEXT = {
  tr: "Gittiyse bu brüt ücreti sonraki bordroya prim olarak ekleyin, ödenmiş olanı net ücretten düşün ve sonra bu bordroyu silin.",
  en: "Otherwise add this gross pay to the next pay run as a bonus, take off from net pay what was already paid, and then discard this run.",
};

/**
 * Each entry turns the joined names into a Turkish and an English text. Entries for a check that
 * could not run take no names, as nobody in particular is affected. The `satisfies` clause checks
 * the shape of every entry while keeping the keys literal, which FpsGateCode depends on.
 */
export const FPS_GATE_CODES = {
  // The plan is judged against the tax year of the FPS, so a plan that is right for the employee
  // today can still be wrong for a 2025-26 payment.
  STUDENT_LOAN_PLAN_NOT_IN_YEAR: (who) => ({
    tr: `Öğrenim kredisi planı bu FPS'in vergi yılında yok: ${who}. HMRC Plan 5 kesintisini 6 Nisan 2026'dan itibaren başlatır; 2025-26 FPS'i yalnız Plan 1, 2 ya da 4 taşır. Bordroyu (ya da çalışanın planını) kontrol edin.`,
    en: `The student loan plan does not exist in this FPS's tax year: ${who}. HMRC starts Plan 5 deductions from 6 April 2026; a 2025-26 FPS carries only Plan 1, 2 or 4. Check the payroll (or the employee's plan).`,
  }),
  // Making the run again helps only if it has other people; for somebody already paid in the
  // period there is nothing left to send.
  PERIOD_ALREADY_PAID: (who) => ({
    tr: `Bu ödeme dönemi başka bir bordroyla zaten ödendi: ${who}. Aynı dönem için ikinci bir FPS gönderilemez. Bordroda başkaları da varsa onlar için yeniden yapın; yoksa silin.`,
    en: `Another payroll has already paid this pay period: ${who}. A second FPS cannot be sent for the same period. If this pay run has other people too, make it again for them; otherwise discard it.`,
  }),
  // The order of the remedies matters: this payroll continues from the earlier one, so checking it
  // again first would compare it with figures that are still wrong.
  YEAR_TO_DATE_MOVED: (who) => ({
    tr: `Vergi yılı toplamları artık önceki bordrodan devam etmiyor: ${who}. HMRC önceki bir bordroyu reddettiyse önce onda, sonra bunda “Yeniden kontrol et”i seçin. Sorun sürüyor mu? ${MAKE_AGAIN.tr}`,
    en: `The year-to-date figures no longer continue from the payroll before: ${who}. If HMRC rejected an earlier one, choose “Check again” for that one first, and then for this one. Does this message stay? ${MAKE_AGAIN.en}`,
  }),
  // The reverse of YEAR_TO_DATE_MOVED: here a later run was worked out without this one. The first
  // remedy works only while HMRC doesn't have that later run; PAY_IN_NEXT covers the other case.
  YEAR_TO_DATE_SKIPPED: (who) => ({
    tr: `Sonraki bir bordro bunu hesaba katmıyor: ${who}. Sonraki bordro henüz HMRC'ye gitmediyse onda “Yeniden yap”ı seçip kapatın, bu bordroyu gönderin ve sonra “Devam et”i seçin. ${PAY_IN_NEXT.tr}`,
    en: `A later pay run doesn't count this one: ${who}. If HMRC doesn't have the later one yet, choose “Make again” for it, close it, send this one, and then choose “Go on”. ${PAY_IN_NEXT.en}`,
  }),
  // The remedy is making the run again, not checking it again, because the stored NI was worked
  // out from the old earnings.
  NI_AGGREGATION_CHANGED: (who) => ({
    tr: `Bağlı şirketlerdeki kazançlar ya da şirketlerin bağlantısı bordro oluşturulduktan sonra değişti; NI yeniden hesaplanmalı: ${who}. ${MAKE_AGAIN.tr}`,
    en: `Earnings at linked companies, or the link between the companies, changed after the payroll was created, so its NI has to be worked out again: ${who}. ${MAKE_AGAIN.en}`,
  }),
  FINAL_CHECK_FAILED: () => ({
    tr: `Son gönderim kontrolü yapılamadı; ${TRY_AGAIN.tr}`,
    en: `The final submission check could not run; ${TRY_AGAIN.en}`,
  }),
  // Sending this payroll first would separate the start from the earliest payment, so the earlier
  // one has to go first.
  STARTER_EARLIER_UNSENT: (who) => ({
    tr: `Yeni çalışanın daha önceki tarihli bir bordrosu henüz HMRC'ye gönderilmedi: ${who}. İşe başlama bilgisi o bordroyla bildirilir. Önce onu gönderin, sonra bunu yeniden kontrol edin.`,
    en: `A new starter has an earlier payroll not sent to HMRC yet: ${who}. The start is reported with that payroll. Send that one first, then check this one again.`,
  }),
  // Differs from STARTER_EARLIER_UNSENT in that the other payroll has already gone out. The
  // Turkish text adds why waiting is needed: if HMRC rejects that one, the start has not been
  // reported.
  STARTER_PENDING: (who) => ({
    tr: `Yeni çalışanın başka bir bordrosu HMRC'ye gönderildi ve yanıt bekleniyor: ${who}. İşe başlama bilgisi o bordroyla gidiyor; HMRC kabul edene kadar bunu gönderemezsiniz (reddedilirse işe başlama bildirilmemiş olur). Sonra bunu yeniden kontrol edin.`,
    en: `Another payroll of a new starter was sent to HMRC and is awaiting a response: ${who}. Wait until HMRC accepts it, then check this one again.`,
  }),
  // The Turkish text lists what counts as starter information: start date, declaration and loan.
  // The tax code and its basis are derived from it, so the payroll has to be made again.
  STARTER_CHANGED: (who) => ({
    tr: `Yeni çalışanın başlangıç bilgisi (başlama tarihi, beyan, kredi) bordro oluşturulduktan sonra değişti: ${who}. Vergi kodu ve baz bu bilgiden türetilir. ${MAKE_AGAIN.tr}`,
    en: `A new starter's starter information changed after the payroll was created: ${who}. ${MAKE_AGAIN.en}`,
  }),
  // Kept apart from STARTER_CHANGED because here it is the previous pay and tax that moved, and
  // the tax was calculated with the old amounts.
  STARTER_P45_CHANGED: (who) => ({
    tr: `Çalışanın P45 bilgileri (önceki ücret/vergi) bordro oluşturulduktan sonra değişti: ${who}. Vergi eski tutarlarla hesaplandı. ${MAKE_AGAIN.tr}`,
    en: `The P45 previous pay/tax changed after the payroll was created: ${who}. ${MAKE_AGAIN.en}`,
  }),
  // Each entry of `who` needs a day in brackets, because the text refers to it. For a start on 31
  // July the first possible day is 1 July, 30 days before.
  STARTER_TOO_FAR_AHEAD: (who) => ({
    tr: `HMRC işe başlama tarihini en fazla 30 gün önceden kabul eder. Bordroyu parantezdeki günden itibaren yeniden kontrol edin: ${who}. Tarih yanlışsa düzeltip bordroyu yeniden yapın.`,
    en: `HMRC takes a start date at most 30 days ahead. Check this payroll again from the day in brackets: ${who}. If the start date is wrong, correct it and make the payroll again.`,
  }),
  STARTER_CHECK_FAILED: () => ({
    tr: `Yeni çalışan bildirimi kontrolü yapılamadı; ${TRY_AGAIN.tr}`,
    en: `The new-starter check could not run; ${TRY_AGAIN.en}`,
  }),
  // Applies to the first month of the tax year only. There are two ways out: find the old ID, or
  // confirm that month separately.
  PAY_ID_UNKNOWN_OLD_MONTH1: (who) => ({
    tr: `Vergi yılının ilk ayında eski bordro numarası olmadan değişiklik bildiriliyor: ${who}. HMRC bu durumda çalışanı eşleştiremez ve ikinci kayıt açar (RTI DIG Ek 1.6). Önceki yazılımdaki numarayı bulun ya da "Bordro numarasını değiştir" ekranında ilk ay için ayrıca onaylayın.`,
    en: `A payroll ID change without the old ID in the first month of the tax year: ${who}. HMRC cannot match the employee then and opens a second record (RTI DIG App. 1.6). Find the previous software's ID, or confirm the first month separately on the "Change payroll ID" screen.`,
  }),
  // IDs that differ only in case, separators or leading zeros count as the same, such as "A-01"
  // and "a1". The ID to change is the one HMRC doesn't know yet, as changing a known one would
  // itself have to be reported.
  PAY_ID_SHARED: (who) => ({
    tr: `Aynı bordro numarası (büyük/küçük harf, ayraç, baştaki sıfır dışında aynı) iki çalışanda: ${who}. Biri HMRC'de hiç yokken gönderilirse HMRC ikisini aynı kişi sayabilir — HMRC'de olmayanın numarasını değiştirin.`,
    en: `The same payroll ID (apart from case, separators or leading zeros) is on two employees: ${who}. Change the ID of the one HMRC does not know yet.`,
  }),
  PAY_ID_CHECK_FAILED: () => ({
    tr: `Bordro numarası kontrolü yapılamadı; ${TRY_AGAIN.tr}`,
    en: `The payroll ID check could not run; ${TRY_AGAIN.en}`,
  }),
  // Covers two situations with different remedies: a wrong number, which is corrected, and one
  // person with two records, who has to be paid in two runs, the second after HMRC has accepted
  // the first.
  DUPLICATE_EMPLOYMENT_NINO: (who) => ({
    tr: `Aynı NI numarasıyla iki istihdam var: ${who}. Numara ya da bordro numarası yanlışsa düzeltin. Bu kişinin burada iki kaydı varsa “Yeniden yap”ı seçin, iki satırdan birini kaldırın ve HMRC diğer ödemeyi kabul ettikten sonra onu ödeyin.`,
    en: `Two employments have the same NI number: ${who}. If that number or a payroll ID is wrong, correct it. If this person has two records here, choose “Make again”, remove one of the two rows, and pay it after HMRC has accepted the other payment.`,
  }),
  EMPLOYMENT_LIMIT: (who) => ({
    tr: `HMRC bir kişi için bir FPS'te en çok 15 istihdam kabul eder: ${who}.`,
    en: `HMRC takes at most 15 employments of one person on an FPS: ${who}.`,
  }),
  // The Turkish text also names characters that are often tried but not accepted: Turkish letters,
  // _, # and @.
  PAY_ID_INVALID: (who) => ({
    tr: `Bordro numarası HMRC'nin biçiminde değil (en çok 35 karakter; harf, rakam, boşluk ve "'.,-()=!%&*;<>+:?/ işaretleri; Türkçe harf, _ # @ yok): ${who}.`,
    en: `The payroll ID is not in HMRC's form (at most 35 characters: letters without accents, digits, spaces and the marks "'.,-()=!%&*;<>+:?/): ${who}.`,
  }),
  // buildAndValidateFps returns this for anything thrown while building or checking, so it doesn't
  // say that the FPS itself is wrong.
  FPS_BUILD_FAILED: () => ({
    tr: "FPS doğrulaması çalıştırılamadı (sistem/üretim hatası). Gönderim öncesi kontrol edilemedi.",
    en: "FPS validation could not run (a system/generation error). The submission was not pre-checked.",
  }),
  PAY_ID_PLAN_MISMATCH: () => ({
    tr: `Bordro numaraları FPS ile uyuşmuyor; ${TRY_AGAIN.tr}`,
    en: `The payroll IDs do not match the FPS; ${TRY_AGAIN.en}`,
  }),
} as const satisfies Record<string, (who: string) => Texts>;

/**
 * Derived from the table, so a new entry is accepted by `stop` at once and a misspelled code fails
 * to compile.
 */
export type FpsGateCode = keyof typeof FPS_GATE_CODES;

/**
 * The common form of a blocked run: not validated, with an error and both texts. `detail` is left
 * out altogether when it isn't given, rather than stored as undefined.
 */
export function stoppedWith({ tr, en }: Texts, detail?: string): FpsValidation {
  const reasons = { reason: tr, reasonEn: en };
  return { validated: false, error: true, ...reasons, ...(detail !== undefined && { detail }) };
}

/**
 * Names are joined with "; ", so ["A", "B"] appears as "A; B" in the message. The code goes into
 * `detail`; unlike changedValidation, this sets no `code` field.
 */
export function stop(code: FpsGateCode, who: readonly string[] = []): FpsValidation {
  return stoppedWith(FPS_GATE_CODES[code](who.join("; ")), code);
}

/** Null if `who` is empty. */
export function stopNaming(code: FpsGateCode, who: readonly string[]): FpsValidation | null {
  // Lets a check pass on whatever it found: an empty list blocks nothing, and no message appears
  // with its names missing.
  return who.length > 0 ? stop(code, who) : null;
}
