/** E-mail addresses, phone numbers and links as people type them. */

const DOCUMENT_LINK = "{{documentLink}}";

/** Takes lists with commas, semicolons or spaces, and "Name <address>". */
export function parseAddresses(typed: string): string[] {
  const bare = typed.replaceAll(/(?:"[^"]*"|[^,;<>@]*)\s*<([^<>]*)>/gu, " $1 ");
  return [...new Set(bare.split(/[\s,;]+/u).filter(Boolean))];
}

export function looksLikeEmail(address: string): boolean {
  return /^[^@\s]+@[^@\s.]+(?:\.[^@\s.]+)+$/u.test(address);
}

/** The international digits that WhatsApp takes; "" if it isn't a phone number. A leading 0 means the UK. */
export function whatsappNumber(typed: string): string {
  const compact = typed
    .replace("(0)", typed.trim().startsWith("(0)") ? "0" : "")
    .replaceAll(/[\s().-]/gu, "");
  const digits = compact.replace(/^(?:\+|00)/u, "").replace(/^0/u, "44");
  return /^[1-9]\d{7,14}$/u.test(digits) ? digits : "";
}

export type WhatsappClient = "desktop" | "web";

export function whatsappAddress(client: WhatsappClient, number: string, text: string): string {
  const message = `text=${encodeURIComponent(text)}`;
  return client === "desktop"
    ? `whatsapp://send?phone=${number}&${message}`
    : `https://wa.me/${number}?${message}`;
}

/** The target of a link in a mail's body; null removes the link. */
export function mailLinkTarget(typed: string): string | null {
  const address = typed.trim();
  if (address === "" || address === "https://") return null;
  return address === DOCUMENT_LINK || /^(?:https?|mailto):/iu.test(address)
    ? address
    : `https://${address}`;
}
