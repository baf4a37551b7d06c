/** The building blocks of system mails. Each takes plain text and escapes it. */
import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";

export function paragraph(text: string): string {
  const lines = escapeHtml(text).replaceAll(/\r\n?|\n/gu, "<br>");
  return `<p style="margin:0 0 12px">${lines}</p>`;
}

/** A paragraph of somebody else's words, set off from the template's own. */
export function quotation(text: string): string {
  return `<div style="padding-left:12px;border-left:3px solid #d1d5db">${paragraph(text)}</div>`;
}

export function hello(name = ""): string {
  return paragraph(name ? `Hello ${name},` : "Hello,");
}

/** A link as a button, followed by its address for mail programs that show no buttons. */
export function button(url: string, label: string): string {
  const address = escapeHtml(url);
  const style =
    "display:inline-block;padding:10px 20px;border-radius:6px;background:#2563eb;color:#ffffff;font-weight:600;text-decoration:none";
  return `<p style="margin:16px 0"><a href="${address}" style="${style}">${escapeHtml(label)}</a></p>
<p style="margin:0 0 12px;font-size:12px;color:#6b7280;word-break:break-all">If the button does not work, copy this link into your browser:<br>${address}</p>`;
}

export function codeBlock(code: string): string {
  const shown = code.replaceAll(/[^A-Za-z0-9-]/gu, "").slice(0, 12);
  const style =
    "display:inline-block;padding:12px 20px;border-radius:8px;background:#e5e7eb;font-family:Menlo, Consolas, monospace;font-size:28px;font-weight:bold;letter-spacing:6px";
  return `<p style="margin:16px 0"><span style="${style}">${shown}</span></p>`;
}

/** A label with a bulleted list under it; nothing at all when there are no items. */
export function labelledList(label: string, items: readonly string[] | undefined): string {
  const bullets = (items ?? []).filter(Boolean).map((item) => `<li>${escapeHtml(item)}</li>`);
  if (bullets.length === 0) return "";
  return `${paragraph(label)}<ul style="margin:0 0 12px;padding-left:20px">${bullets.join("")}</ul>`;
}

const UK_TIME = new Intl.DateTimeFormat("en-GB", {
  dateStyle: "long",
  timeStyle: "short",
  timeZone: "Europe/London",
});

/** A value that isn't a date is shown as it is. */
export function fmtDate(value: Date | string | null | undefined): string {
  const instant = new Date(value ?? "");
  if (Number.isNaN(instant.getTime())) return String(value ?? "");
  return `${UK_TIME.format(instant)} (UK time)`;
}
