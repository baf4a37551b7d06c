/**
 * The parts that mails are built from, and the page around them. Inline styles only, nothing to load,
 * and always in English. Whatever comes from a person is escaped here.
 */
const FONT = "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif";
const SYSTEM_FOOTER = "This is an automated message from Quorvex. Please do not reply.";
const SECURITY_LINE = "Quorvex will never ask for your password by email.";

const CHARACTERS: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

export function escapeHtml(text: string): string {
  return text.replaceAll(/[&<>"']/gu, (character) => CHARACTERS[character] ?? "");
}

export function paragraph(text: string): string {
  return `<p style="margin:0 0 12px">${escapeHtml(text)}</p>`;
}

export function hello(name: string): string {
  return paragraph(name ? `Hello ${name},` : "Hello,");
}

/** A link as a button, and its address as text for those whose mail program shows no buttons. */
export function button(url: string, label: string): string {
  const address = escapeHtml(url);
  const look =
    "display:inline-block;padding:10px 20px;border-radius:6px;background:#2563eb;color:#ffffff;font-weight:600;text-decoration:none";
  return `<p style="margin:16px 0"><a href="${address}" style="${look}">${escapeHtml(label)}</a></p>
<p style="margin:0 0 12px;font-size:12px;color:#6b7280;word-break:break-all">If the button does not work, copy this link into your browser:<br>${address}</p>`;
}

const ukTime = new Intl.DateTimeFormat("en-GB", {
  dateStyle: "long",
  timeStyle: "short",
  timeZone: "Europe/London",
});

export function formatTime(instant: Date): string {
  return `${ukTime.format(instant)} (UK time)`;
}

/** The text of HTML that was built from the parts above. */
function toText(html: string): string {
  const lines = html
    .replaceAll(/\s*\n\s*/gu, "")
    .replaceAll("</p>", "\n\n")
    .replaceAll("<br>", "\n")
    .replaceAll(/<[^>]*>/gu, "");
  // The ampersand comes last, or an escaped text would be read twice.
  return Object.entries(CHARACTERS)
    .toReversed()
    .reduce((text, [character, escaped]) => text.replaceAll(escaped, character), lines)
    .trim();
}

/** The page of the system's own mails around HTML that is already safe. */
export function wrap(innerHtml: string): { html: string; text: string } {
  const footer = [SYSTEM_FOOTER, SECURITY_LINE];
  const html = `<!doctype html>
<html lang="en"><body style="margin:0;background:#f3f4f6">
<div style="max-width:600px;margin:0 auto;padding:24px 16px;font-family:${FONT};color:#111827">
<div style="padding-bottom:16px;border-bottom:1px solid #e5e7eb;font-size:18px;font-weight:bold;color:#1d4ed8">Quorvex</div>
<div style="padding:20px 0;font-size:14px;line-height:1.55">${innerHtml}</div>
<div style="padding-top:16px;border-top:1px solid #e5e7eb;font-size:11px;line-height:1.5;color:#6b7280">
${footer.map((line) => `<p style="margin:0 0 4px">${line}</p>`).join("\n")}
</div></div></body></html>`;
  return { html, text: ["Quorvex", "", toText(innerHtml), "", "--", ...footer].join("\n") };
}
