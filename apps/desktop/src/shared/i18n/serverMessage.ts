/** The server writes "Türkçe / English", or a Turkish `message` with a `messageEn`, or one language only. */
import type { Language } from "./dictionary.ts";

const SEPARATOR = " / ";
const TURKISH_LETTER = /[çğıöşüÇĞİÖŞÜ]/u;
const ENGLISH_WORD =
  /\b(?:the|is|are|was|has|be|to|of|for|must|cannot|required|invalid|failed|found|already|missing|error|successfully)\b/iu;

export interface ServerMessage {
  message?: string;
  messageEn?: string;
}

/** The user's half of a two-language message. A message in one language comes back whole. */
export function half(message: string | null | undefined, language: Language): string {
  const text = message ?? "";
  const at = text.lastIndexOf(SEPARATOR);
  if (at < 0) return text;
  return language === "en" ? text.slice(at + SEPARATOR.length) : text.slice(0, at);
}

function languageOf(text: string): Language {
  return !TURKISH_LETTER.test(text) && ENGLISH_WORD.test(text) ? "en" : "tr";
}

/** Like `half`, but gives the fallback if there is no message or it is only in the other language. */
export function pickLanguage(
  message: string | null | undefined,
  language: Language,
  fallback = "",
): string {
  if (!message) return fallback;
  const hasLanguage = message.includes(SEPARATOR) || languageOf(message) === language;
  return hasLanguage ? half(message, language) : fallback;
}

/** The message of an answer or a refusal in the user's language; "" if it has none in that language. */
export function pickServerMessage(
  body: ServerMessage | null | undefined,
  language: Language,
): string {
  if (!body?.messageEn) return pickLanguage(body?.message, language);
  if (language === "en") return body.messageEn;
  // Some refusals repeat the English text at the end of `message`.
  const repeated = SEPARATOR + body.messageEn;
  const message = body.message ?? "";
  return message.endsWith(repeated) ? message.slice(0, -repeated.length) : message;
}
