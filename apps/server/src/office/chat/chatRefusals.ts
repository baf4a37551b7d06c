/** The refusals of the desktop's chat routes, by code. */
import { MAX_REFS, CHAT_LIMITS } from "@quorvex/contracts/chat";
import { type Refused, refused, refusedByCode } from "../../platform/requests/refused.ts";

/**
 * Each key is a code that `chatRefusal` accepts, each value the HTTP status and the text in both
 * languages. `as const` keeps the keys and pairs literal, and `satisfies` checks every entry's
 * shape without widening the keys to `string`, so a misspelt code doesn't compile. The 15 minutes
 * and the 2–100 characters are written out here, so they must change together with
 * `EDIT_WINDOW_MS` and `SEARCH_TERM_LENGTH`.
 */
const REFUSALS = {
  USER_NOT_FOUND: [404, "Kullanıcı bulunamadı / User not found"],
  CHAT_NOT_AVAILABLE: [
    403,
    "Takım sohbeti bu hesapta yok / Team chat is not available for this account",
  ],
  CHAT_NOT_FOUND: [404, "Konuşma bulunamadı / Conversation not found"],
  CHAT_PEER_NOT_FOUND: [404, "Kişi bulunamadı / Person not found"],
  CHAT_PEER_INACTIVE: [409, "Bu kişi artık takımda değil / This person is no longer in the team"],
  CHAT_BAD_QUERY: [400, "Geçersiz sorgu / Invalid query"],
  CHAT_BAD_SEQ: [400, "Geçersiz sıra / Invalid position"],
  CHAT_TEXT_INVALID: [400, "Mesaj metin olmalı / The message must be text"],
  CHAT_TEXT_REQUIRED: [400, "Mesaj boş / The message is empty"],
  CHAT_TEXT_TOO_LONG: [
    400,
    `Mesaj en çok ${CHAT_LIMITS.text} karakter / At most ${CHAT_LIMITS.text} characters`,
  ],
  CHAT_REFS_INVALID: [
    400,
    `En çok ${MAX_REFS} şirket / çalışan bağlantısı / At most ${MAX_REFS} company / employee links`,
  ],
  CHAT_REF_FORBIDDEN: [
    403,
    "Bu şirkete / çalışana erişiminiz yok / You have no access to this company / employee",
  ],
  CHAT_CLIENT_ID_USED: [409, "Bu gönderim kimliği kullanıldı / This send id was already used"],
  CHAT_MESSAGE_NOT_FOUND: [404, "Mesaj bulunamadı / Message not found"],
  CHAT_NOT_OWN: [
    403,
    "Yalnız kendi mesajınızı değiştirebilirsiniz / You can change only your own message",
  ],
  CHAT_MESSAGE_DELETED: [409, "Mesaj silinmiş / The message was deleted"],
  CHAT_EDIT_WINDOW_PASSED: [
    409,
    "Mesaj yalnız ilk 15 dakikada değiştirilebilir / A message can be changed only in its first 15 minutes",
  ],
  CHAT_SEARCH_TERM: [400, "Arama 2–100 karakter / Search 2–100 characters"],
  CHAT_SEARCH_SLOW: [
    503,
    "Arama çok uzun sürdü; daha belirgin bir kelime deneyin / The search took too long; try a more specific word",
  ],
} as const satisfies Record<string, readonly [status: number, message: string]>;

/**
 * Returns the refusal and doesn't throw it, so a handler has to `return` the result. For example,
 * `CHAT_NOT_OWN` gives status 403, the code itself and its text.
 */
export function chatRefusal(code: keyof typeof REFUSALS): Refused {
  const [status, message] = REFUSALS[code];
  return refusedByCode(status, code, { message: message });
}

/**
 * Built once when the module loads, and shared by every request that gets it.
 */
export const SENDING_TOO_FAST = refused(429, {
  code: "CHAT_RATE_LIMITED",
  tr: "Çok hızlı mesaj gönderiyorsunuz; biraz bekleyin",
  en: "You are sending messages too fast; wait a moment",
});
/**
 * Has the same code and status as `SENDING_TOO_FAST`, so a client that must tell them apart has
 * only the text.
 */
export const CHANGING_TOO_FAST = refused(429, {
  code: "CHAT_RATE_LIMITED",
  tr: "Çok hızlı değişiklik yapıyorsunuz; biraz bekleyin",
  en: "Too many changes; wait a moment",
});
