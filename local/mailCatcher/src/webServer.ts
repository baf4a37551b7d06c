/**
 * Shows the caught mails: a page at `/`, JSON at `/messages`, a mail's HTML at `/messages/:id/html`
 * and its attachments at `/messages/:id/attachments/:index`.
 */
import { createServer, type Server, type ServerResponse } from "node:http";
import { type CaughtMail, URL_PATTERN } from "./caughtMail.ts";

const HTML = "text/html; charset=utf-8";
const STYLE = `body{font:15px/1.5 system-ui;max-width:50rem;margin:2rem auto;padding:0 1rem}
article{border-top:1px solid #ccc;padding:.5rem 0}h2{font-size:1.1rem}
dl{display:grid;grid-template-columns:7rem 1fr;margin:0;font-size:13px}dt{color:#666}dd{margin:0}
pre{white-space:pre-wrap;overflow-wrap:anywhere;background:#f6f6f6;padding:1rem;border-radius:6px}`;

/**
 * "&" must come first, or the "&" of a new "&lt;" would be escaped again. Double quotes are
 * included because values also go into quoted attributes.
 */
function escapeHtml(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll('"', "&quot;");
}

/** A mail for JSON: each attachment has its size and its download path instead of its bytes. */
function summaryOf(mail: CaughtMail) {
  // The index in the path is the position in `mail.attachments`, which `sendPart` uses to find the
  // file again.
  const attachments = mail.attachments.map(({ content, ...file }, index) => ({
    ...file,
    size: content.length,
    url: `/messages/${mail.id}/attachments/${index}`,
  }));
  return { ...mail, attachments };
}

function article(mail: CaughtMail): string {
  const { id, subject, headers, to, receivedAt, text, html, attachments } = summaryOf(mail);
  const files = attachments.map(
    ({ url, filename, size }) => `<a href="${url}">${escapeHtml(filename)}</a> (${size} bytes)`,
  );
  // Values are HTML by this point, so text from the mail has to be escaped here. Rows with an
  // empty value are left out, such as Cc for a mail without copies.
  const rows = Object.entries({
    From: escapeHtml(headers.from),
    "Reply-To": escapeHtml(headers.replyTo),
    To: escapeHtml(headers.to),
    Cc: escapeHtml(headers.cc),
    "Delivered to": escapeHtml(to.join(", ")),
    Received: receivedAt,
    Attachments: files.join(", "),
    HTML: html && `<a href="/messages/${id}/html">Open as the recipient sees it</a>`,
  }).flatMap(([label, value]) => (value ? [`<dt>${label}</dt><dd>${value}</dd>`] : []));
  // Escapes before it links, or the new tags would be escaped too. A URL with "a=1&b=2" holds
  // "&amp;" in both places, which the browser reads as "&".
  const linked = escapeHtml(text).replaceAll(URL_PATTERN, (url) => `<a href="${url}">${url}</a>`);
  return `<article><h2>${escapeHtml(subject)}</h2><dl>${rows.join("")}</dl><pre>${linked}</pre></article>`;
}

function page(messages: readonly CaughtMail[]): string {
  return `<!doctype html><meta charset="utf-8"><meta http-equiv="refresh" content="5"><title>Mail</title>
<style>${STYLE}</style>
<h1>Mail sent on this machine</h1>${messages.map(article).join("\n") || "<p>None yet.</p>"}`;
}

function sendPart(res: ServerResponse, url: string, messages: readonly CaughtMail[]): void {
  // "/messages/7/html" gives id "7" and no index; "/messages/7/attachments/0" gives "7" and "0".
  // Any other path leaves both undefined, and as `Number(undefined)` is NaN, it matches no mail
  // and ends in the 404.
  const [, id, index] = /^\/messages\/(\d+)\/(?:html|attachments\/(\d+))$/u.exec(url) ?? [];
  const mail = messages.find((one) => one.id === Number(id));
  // Without an index this looks up NaN and finds nothing, so a request for the HTML goes on to the
  // next branch.
  const file = mail?.attachments[Number(index)];
  if (file) {
    // Percent-encoding keeps the header valid for names with non-ASCII characters, quotes or line
    // breaks.
    const disposition = `attachment; filename*=UTF-8''${encodeURIComponent(file.filename)}`;
    res.writeHead(200, { "content-type": file.contentType, "content-disposition": disposition });
    // The test for a missing index keeps a mail's unknown attachment number from being answered
    // with its HTML.
    res.end(file.content);
  } else if (mail && index === undefined) {
    // Like a mail program, run none of the mail's scripts.
    res.writeHead(200, { "content-type": HTML, "content-security-policy": "script-src 'none'" });
    res.end(mail.html);
  } else {
    res.writeHead(404).end();
  }
}

/**
 * Takes a function, not a list, because the catcher replaces its array with each new mail. Calling
 * it for each request shows the current one.
 */
export function createWebServer(messages: () => readonly CaughtMail[]): Server {
  return createServer(({ url = "" }, res) => {
    if (url === "/messages") {
      res.setHeader("content-type", "application/json");
      res.end(JSON.stringify(messages().map(summaryOf)));
    } else if (url === "/") {
      res.setHeader("content-type", HTML).end(page(messages()));
    } else {
      sendPart(res, url, messages());
    }
  });
}
