/** Stands in for the system transport when no mail server is configured: prints and sends nothing. */
import { randomInt } from "node:crypto";
import { connectionQueue, formatList, type Payload, type Transport } from "./transport.ts";

const PREVIEW_LENGTH = 200;
const RULE = "-".repeat(60);

function summaryOf(payload: Payload): string[] {
  const { kind, templateKey, fromName = "", to, cc, bcc, subject, html } = payload;
  const { attachments = [] } = payload;
  const bytes = attachments.reduce((sum, { size }) => sum + size, 0);
  const preview = html.length > PREVIEW_LENGTH ? `${html.slice(0, PREVIEW_LENGTH)}…` : html;
  return [
    `[MOCK EMAIL] ${kind} ${templateKey} ${RULE}`,
    `From: ${fromName}`,
    `To: ${formatList(to)}`,
    cc.length > 0 ? `Cc: ${formatList(cc)}` : "",
    bcc.length > 0 ? `Bcc: ${formatList(bcc)}` : "",
    `Subject: ${subject}`,
    // The body of a system mail can hold a password-reset link.
    kind === "system" ? "" : `Body: ${preview}`,
    `Attachments: ${attachments.length} (${bytes} bytes)`,
    RULE,
  ].filter(Boolean);
}

export const mockTransport: Transport = {
  name: "mock",
  queue: connectionQueue(1),
  send(payload) {
    console.log(summaryOf(payload).join("\n"));
    const suffix = Array.from({ length: 6 }, () => randomInt(36).toString(36)).join("");
    return Promise.resolve({ messageId: `mock-${Date.now()}-${suffix}`, rejected: [] });
  },
};
