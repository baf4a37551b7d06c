/** The invitation on paper, for an employee without an e-mail address. It is always in English and Turkish. */
import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";
import { generatePdfFromHtml } from "../../../documents/pdf/printPdf.ts";
import { CodedError } from "../../../platform/codedError.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";

/**
 * Only the code and the address are needed: inviteLetterPdf refuses an empty string for either.
 * The other fields add or drop passages of the letter, so a caller can leave them out.
 */
export interface LetterInput {
  /**
   * Printed as text, for typing into the app.
   */
  code: string;
  /**
   * Goes into the QR code and isn't printed as text.
   */
  url: string;
  name?: string;
  companies?: readonly string[];
  /** Unknown if the invitation has ended already. */
  expiresAt?: Date;
}

/**
 * Room around the page, handed to the printer with the HTML and not set in STYLE.
 */
const MARGIN = { top: "48px", right: "56px", bottom: "48px", left: "56px" };

/** The printer removes any CSS that has a comment or a URL. */
const STYLE = `
  .letter { max-width: 620px; margin: 0 auto; font: 15px/1.5 system-ui, "Noto Sans", sans-serif; color: #1c2333; }
  .letter p { margin: 0; }
  .letter .block { margin-top: 20px; break-inside: avoid; }
  .letter .title { font-size: 32px; font-weight: 700; letter-spacing: -0.5px; }
  .letter .rule { width: 56px; height: 4px; margin: 4px 0 32px; border-radius: 2px; background: #4f46e5; }
  .letter .tr { color: #566078; }
  .letter ul { margin: 4px 0 0; padding-left: 22px; list-style: disc; }
  .letter .box { padding: 20px; border: 1px solid #d5d9e4; border-radius: 12px; }
  .letter .start { display: flex; gap: 24px; align-items: center; font-size: 14px; }
  .letter .start img { flex: none; }
  .letter .heading { font-size: 16px; font-weight: 700; }
  .letter .steps { margin-top: 8px; }
  .letter .code-box { text-align: center; background: #f4f5fb; }
  .letter .caption { font-variant: small-caps; letter-spacing: 1px; color: #566078; }
  .letter .code { font: 700 32px/1.4 "Liberation Mono", monospace; letter-spacing: 5px; }
  .letter .footer { margin-top: 32px; padding-top: 12px; border-top: 1px solid #e4e7ef; font-size: 12px; color: #6b7488; }
`;

/**
 * Both texts go in as raw HTML, because callers pass tags such as <b>. A value from outside
 * therefore has to be escaped before it gets here, as letterHtml does with the name.
 */
function paragraphs(english: string, turkish: string): string {
  return `<div class="block"><p>${english}</p><p class="tr" lang="tr">${turkish}</p></div>`;
}

function companiesBlock(companies: readonly string[]): string {
  // Without this, a letter with no companies would print the heading above an empty list.
  if (companies.length === 0) return "";
  const items = companies.map((company) => `<li>${escapeHtml(company)}</li>`).join("");
  return `<div class="block"><p><b>This invite is for / Bu davet şunlar için:</b></p><ul>${items}</ul></div>`;
}

/**
 * The zone is fixed, so the server's own zone has no effect and both languages show the same
 * moment. An instant of 12:00 UTC on 1 July prints as 13:00, because the UK is on summer time
 * then; on 1 January it prints as 12:00.
 */
function ukTime(instant: Date, locale: string): string {
  return instant.toLocaleString(locale, {
    dateStyle: "long",
    timeStyle: "short",
    timeZone: "Europe/London",
  });
}

/**
 * Puts the image address into the tag as it is, which suits the data URL that inviteLetterPdf
 * makes. The picture is 300 pixels wide but shown at 150, so the printer has two image pixels for
 * each CSS pixel.
 */
function startBox(qrImage: string): string {
  return `<div class="block box start">
    <img src="${qrImage}" width="150" height="150" alt="QR">
    <div>
      <p class="heading">How to start / Nasıl başlanır</p>
      <div class="steps">
        <p>1. Install <b>Quorvex</b> from the App Store or Google Play.</p>
        <p>2. Scan this QR code, or open the app and choose <b>“Use your code”</b>. If you are signed in already, open “Your companies” in your profile.</p>
      </div>
      <div class="steps tr" lang="tr">
        <p>1. <b>Quorvex</b>'i App Store veya Google Play'den kurun.</p>
        <p>2. Bu QR kodu okutun ya da uygulamada <b>“Kodunuzu kullanın”</b> deyin. Giriş yaptıysanız profilinizde “Şirketleriniz”i açın.</p>
      </div>
    </div>
  </div>`;
}

/**
 * Builds the whole letter as one HTML fragment with its own style element. Optional parts turn
 * into an empty string: no companies means no list, and no expiry date means no sentence about
 * validity.
 */
function letterHtml(
  { code, name = "", companies = [], expiresAt }: LetterInput,
  qrImage: string,
): string {
  // Trimmed before it is tested, so a name of spaces counts as none and the letter opens with
  // "Hello," and "Sayın çalışanımız". Escaped here once, since the name is used in both languages
  // and paragraphs doesn't escape.
  const person = escapeHtml(name.trim());
  return `<div class="letter"><style>${STYLE}</style>
    <p class="title">Quorvex</p><div class="rule"></div>
    ${paragraphs(person ? `Dear ${person},` : "Hello,", `Sayın ${person || "çalışanımız"}, Quorvex uygulamasına davet edildiniz.`)}
    ${paragraphs(
      "You've been invited to see your payslips and documents in the Quorvex app.",
      "Pusulalarınızı ve belgelerinizi Quorvex uygulamasında görebilirsiniz.",
    )}
    ${companiesBlock(companies)}
    ${startBox(qrImage)}
    <div class="block box code-box">
      <p class="caption">Your invite code / Davet kodunuz</p><p class="code">${escapeHtml(code)}</p>
    </div>
    ${paragraphs(
      "To link each company, the app asks for your date of birth and, if your employer has it, your National Insurance number.",
      "Uygulama her şirketi bağlamak için doğum tarihinizi ve işvereninizde kayıtlıysa National Insurance numaranızı sorar.",
    )}
    ${
      expiresAt
        ? paragraphs(
            `This invite is valid until <b>${ukTime(expiresAt, "en-GB")}</b> (UK time).`,
            `Bu davetin geçerli olduğu son tarih: <b>${ukTime(expiresAt, "tr-TR")}</b> (Birleşik Krallık saati).`,
          )
        : ""
    }
    <p class="footer">Keep this letter private — anyone with this code can start linking your record. · Bu mektubu saklayın; bu koda sahip biri kaydınızı bağlamaya başlayabilir.</p>
  </div>`;
}

/** The letter has no title and a fixed file name, so that neither the code nor the address reaches its metadata. */
export async function inviteLetterPdf(
  input: LetterInput,
  account: AnyId,
): Promise<{ buffer: Buffer; filename: string }> {
  // Checked before the QR library is loaded and the printer is called, so a bad request costs
  // nothing. The message names neither value.
  if (!input.code || !input.url)
    throw new CodedError("LETTER_BAD_INPUT", "the letter needs a code and an address");
  // Loaded when a letter is first printed, not when the server starts. Later calls get the module
  // that is loaded already.
  const { toDataURL } = await import("qrcode");
  // The result is a data URL, so the picture travels inside the HTML and the printer has nothing
  // to fetch for it.
  const qrImage = await toDataURL(input.url, { width: 300, margin: 1, errorCorrectionLevel: "M" });
  return {
    buffer: await generatePdfFromHtml(letterHtml(input, qrImage), { account, margin: MARGIN }),
    filename: "Quorvex-invite.pdf",
  };
}
