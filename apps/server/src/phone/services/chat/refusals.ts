/** The refusals of client chats. The phone's and the desktop's differ in code and wording. */
import type { PhoneRefusal } from "../phoneError.ts";

/**
 * checkedText picks one of the two sets by the sender's side, so a new text rule needs an entry in
 * both.
 */
export interface TextRefusals {
  required: PhoneRefusal;
  tooLong: PhoneRefusal;
}

/**
 * The order is status, code, text. openConversation also throws this for an inactive company or
 * one whose agent has no office with chat, not just for the switched-off setting.
 */
export const CHAT_OFF: PhoneRefusal = [
  403,
  "MOBILE_CHAT_OFF",
  "Bu şirkette sohbet kapalı. / Chat is turned off for this company.",
];
export const READ_ONLY: PhoneRefusal = [
  409,
  "MOBILE_CHAT_ARCHIVED",
  "Bu sohbet artık salt okunur. / This chat is now read-only.",
];
export const NOT_OWN: PhoneRefusal = [
  403,
  "MOBILE_CHAT_NOT_OWN",
  "Yalnız kendi mesajınızı değiştirebilirsiniz. / You can change only your own message.",
];
export const DELETED: PhoneRefusal = [
  409,
  "MOBILE_CHAT_DELETED",
  "Mesaj silinmiş. / The message was deleted.",
];
/**
 * The 15 minutes are spelled out in both languages, so a different window means changing both
 * texts.
 */
export const EDIT_WINDOW: PhoneRefusal = [
  409,
  "MOBILE_CHAT_EDIT_WINDOW",
  "Mesaj yalnız ilk 15 dakikada değiştirilebilir. / A message can be changed only in its first 15 minutes.",
];
export const CLIENT_TEXT: TextRefusals = {
  required: [400, "MOBILE_CHAT_TEXT_REQUIRED", "Mesaj boş. / The message is empty."],
  tooLong: [400, "MOBILE_CHAT_TEXT_TOO_LONG", "Mesaj çok uzun. / The message is too long."],
};

/**
 * The code is the one that markRead and relayTyping return for a conversation that can't be
 * reached.
 */
export const AGENT_NOT_FOUND: PhoneRefusal = [
  404,
  "CHAT_NOT_FOUND",
  "Konuşma bulunamadı / Conversation not found",
];
export const AGENT_READ_ONLY: PhoneRefusal = [
  409,
  "CHAT_ARCHIVED",
  "Bu sohbet salt okunur / This chat is read-only",
];
export const AGENT_TEXT: TextRefusals = {
  required: [400, "CHAT_TEXT_REQUIRED", "Mesaj boş / The message is empty"],
  tooLong: [400, "CHAT_TEXT_TOO_LONG", "Mesaj çok uzun / The message is too long"],
};
