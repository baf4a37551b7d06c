/*
 * Checks which text wins when a failure could be worded in several ways: by its code, by the
 * server's message, by its HTTP status or by the caller's fallback. The table runs each failure
 * through the shared texts in English and Turkish, and the later tests add a feature's own
 * `serverErrors`. No request is made; the failures are plain objects.
 */
import { expect, test } from "vitest";
import { defineTexts, sharedTexts } from "../i18n/translate.ts";
import { serverErrorText } from "./serverErrorText.ts";

// "Failed" is the fallback, which gets its full stop from `asSentence` and appears only where the
// server's message can't be shown in that language. The `$&` in a name is a replacement pattern of
// `String.replace` and must come out unchanged. The dash stands for the absent payroll ID.
test.each([
  {
    what: "two languages, split at the last separator",
    failure: { message: "A / B bulunamadı / Not found" },
    en: "Not found",
    tr: "A / B bulunamadı",
  },
  {
    what: "messageEn",
    failure: { code: "X", message: "Geçersiz", messageEn: "Invalid" },
    en: "Invalid",
    tr: "Geçersiz",
  },
  {
    what: "Turkish alone",
    failure: { statusCode: 403, message: "Bu nota erisim yetkiniz yok" },
    en: "Failed. You don't have permission to do this.",
    tr: "Bu nota erisim yetkiniz yok",
  },
  {
    what: "English alone",
    failure: { statusCode: 404, message: "Employee not found" },
    en: "Employee not found",
    tr: "Failed. Kayıt bulunamadı. Silinmiş olabilir.",
  },
  {
    what: "a limiter",
    failure: { statusCode: 429, message: "Çok fazla istek" },
    en: "Too many requests. Wait a few minutes and try again.",
    tr: "Çok fazla istek gönderildi. Birkaç dakika sonra tekrar deneyin.",
  },
  {
    what: "no answer",
    failure: { statusCode: 0, code: "NETWORK_ERROR", message: "" },
    en: "Failed. The server can't be reached. Check your connection.",
    tr: "Failed. Sunucuya ulaşılamıyor. Bağlantınızı kontrol edin.",
  },
  {
    what: "the server's words name a person",
    failure: { code: "PAYMENT_REPEATED", message: "Ada: aynı ödeme / Ada: the same payment" },
    en: "Ada: the same payment",
    tr: "Ada: aynı ödeme",
  },
  {
    what: "a number in use, with its holder",
    failure: { code: "NINO_IN_USE", message: "", data: { existing: { name: "Ada $&" } } },
    en: "This National Insurance number already belongs to Ada $& (payroll ID —).",
    tr: "Bu National Insurance numarası zaten Ada $& adlı çalışana ait (bordro no: —).",
  },
  {
    what: "a rehire before the leaving date",
    failure: { code: "REHIRE_DATES_OVERLAP", message: "", data: { leavingDate: "2026-05-31" } },
    en: "The new start date must be after the previous leaving date (31/05/2026).",
    tr: "Yeni işe başlama tarihi, önceki ayrılış tarihinden (31/05/2026) sonra olmalı.",
  },
])("$what", ({ failure, en, tr }) => {
  // A row's own status replaces the 400, since it is spread later.
  const error = { statusCode: 400, ...failure };
  expect([sharedTexts.en, sharedTexts.tr].map((t) => serverErrorText(error, t, "Failed"))).toEqual([
    en,
    tr,
  ]);
});

test("a refusal that says more than the feature's own text is shown in the server's words", () => {
  const code = "DIRECTOR_CEASED_ON_REQUIRED";
  const texts = defineTexts(
    { serverErrors: { [code]: "HMRC knows" } },
    { serverErrors: { [code]: "HMRC biliyor" } },
  );
  const refusal = { statusCode: 400, code, message: "Önceki yazılım", messageEn: "Paid elsewhere" };
  // Without a `detail` the feature's text is found by its code. With "openingYtd",
  // `textWithDetails` picks the server's message before that lookup.
  const shown = (more?: object) => serverErrorText({ ...refusal, ...more }, texts.en);
  expect([shown(), shown({ detail: "openingYtd" })]).toEqual(["HMRC knows", "Paid elsewhere"]);
});

test("a feature's own text for a code wins, and a fault in the client shows no technical text", () => {
  const texts = defineTexts({ serverErrors: { GONE: "Gone" } }, { serverErrors: { GONE: "Yok" } });
  expect(serverErrorText({ statusCode: 404, code: "GONE", message: "a / b" }, texts.en)).toBe(
    "Gone",
  );
  // A `TypeError` has no `statusCode`, so `toFailure` logs it and returns `CLIENT_ERROR` with an
  // empty message.
  expect(serverErrorText(new TypeError("x is undefined"), texts.en)).toBe(
    "Something went wrong. Please try again.",
  );
  expect(serverErrorText(null, texts.en)).toBe("");
});
