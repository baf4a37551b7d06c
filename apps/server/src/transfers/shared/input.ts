/** Reads the free text of transfer requests. */
import { REASON_MAX } from "@quorvex/contracts/companyTransfer";
import { cleanText } from "../../office/chat/chatInput.ts";
import { refusal } from "./transferError.ts";

/** A note is never refused: it is cut to its limit. */
export function noteOf(value: unknown, maxLength = REASON_MAX): string {
  return cleanText(value).slice(0, maxLength);
}

export function optionalReasonOf(value: unknown): string {
  const reason = cleanText(value);
  if (typeof (value ?? "") !== "string" || reason.length > REASON_MAX) throw refusal.reason();
  return reason;
}

export function reasonOf(value: unknown): string {
  const reason = optionalReasonOf(value);
  if (!reason) throw refusal.reason();
  return reason;
}
