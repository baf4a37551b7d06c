/** The page around every mail: always English, with inline styles and nothing to load. */
import type { MailOrigin } from "@quorvex/contracts/mail";
import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";
import { htmlToText } from "./htmlToText.ts";

/**
 * Stands inside a double-quoted `style` attribute, so a font name with a space takes single
 * quotes. Double quotes would end the attribute early.
 */
const FONT = "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif";
const SYSTEM_FOOTER = "This is an automated message from Quorvex. Please do not reply.";
const SECURITY_LINE = "Quorvex will never ask for your password by email.";
const SENT_WITH = "Sent with Quorvex";

/**
 * `headerHtml` is inserted as it is and must be escaped by whoever builds the frame. `headerText`
 * and `footerLine` are plain text, and `wrap` escapes the footer for the HTML part.
 */
interface Frame {
  headerHtml: string;
  headerText: string;
  footerLine: string;
}

const SYSTEM_FRAME: Frame = {
  headerHtml: `<div style="font-size:18px;font-weight:bold;color:#1d4ed8">Quorvex</div>`,
  headerText: "Quorvex",
  footerLine: SYSTEM_FOOTER,
};

function tenantFrame(accountName: string, senderName: string): Frame {
  const title = accountName || "Quorvex";
  // With the account "Acme" and no sender name, the sender becomes "Acme" and the bracket is
  // dropped, giving "Sent by Acme using Quorvex." and not "Sent by Acme (Acme)".
  const sender = senderName || accountName || "a Quorvex user";
  const account = accountName && accountName !== sender ? ` (${accountName})` : "";
  return {
    headerHtml: `<div style="font-size:18px;font-weight:bold;color:#111827">${escapeHtml(title)}</div>
<div style="font-size:11px;color:#6b7280">${SENT_WITH}</div>`,
    headerText: `${title}\n${SENT_WITH}`,
    footerLine: `Sent by ${sender}${account} using Quorvex. Reply to this email to contact the sender.`,
  };
}

interface Content {
  /** Inserted as it is, so it must be escaped or sanitised already. */
  innerHtml: string;
  accountName?: string;
  senderName?: string;
}

export function wrap(
  kind: MailOrigin,
  { innerHtml, accountName = "", senderName = "" }: Content,
): { html: string; text: string } {
  const frame = kind === "system" ? SYSTEM_FRAME : tenantFrame(accountName, senderName);
  const footer = [frame.footerLine, SECURITY_LINE];
  const html = `<!doctype html>
<html lang="en"><body style="margin:0;background:#f3f4f6">
<div style="max-width:600px;margin:0 auto;padding:24px 16px;font-family:${FONT};color:#111827">
<div style="padding-bottom:16px;border-bottom:1px solid #e5e7eb">${frame.headerHtml}</div>
<div style="padding:20px 0;font-size:14px;line-height:1.55">${innerHtml}</div>
<div style="padding-top:16px;border-top:1px solid #e5e7eb;font-size:11px;line-height:1.5;color:#6b7280">
${footer.map((line) => `<p style="margin:0 0 4px">${escapeHtml(line)}</p>`).join("\n")}
</div></div></body></html>`;
  // Only the inner HTML is converted. Header and footer are joined from their plain strings, so
  // names in them need no unescaping.
  const text = [frame.headerText, "", htmlToText(innerHtml), "", "--", ...footer].join("\n");
  return { html, text };
}
