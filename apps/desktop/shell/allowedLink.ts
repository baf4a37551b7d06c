/** The normalised address if the operating system may open it: https, mailto or whatsapp://send. */
export function allowedLink(address: unknown): string | null {
  const text = String(address);
  if (!URL.canParse(text)) return null;
  const { protocol, host, href } = new URL(text);
  const isAllowed =
    protocol === "https:" ||
    protocol === "mailto:" ||
    (protocol === "whatsapp:" && host === "send");
  return isAllowed ? href : null;
}
