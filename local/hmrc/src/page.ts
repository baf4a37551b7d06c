/** An HTML page that lists the received submissions. */
import type { Submission } from "./submissions.ts";

function escapeHtml(text: string): string {
  // The ampersand is replaced first, so that the entities made by the later steps aren't escaped
  // again.
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll('"', "&quot;");
}

function article({
  receivedAt,
  employer,
  taxYear,
  messageClass,
  outcome,
  errors,
  xml,
}: Submission) {
  const reasons = errors.map(({ number, text }) => `<li>${escapeHtml(`${number}: ${text}`)}</li>`);
  // The line breaks are put between adjacent tags before escaping. Afterwards each `<` is `&lt;`,
  // and the search for `><` would find nothing.
  return `<article><h2>${escapeHtml(`${employer}, ${taxYear}: ${outcome}`)}</h2>
<p>${escapeHtml(messageClass)}, ${receivedAt}</p><ul>${reasons.join("")}</ul>
<details><summary>Message</summary><pre>${escapeHtml(xml.replaceAll("><", ">\n<"))}</pre></details></article>`;
}

export function page(submissions: readonly Submission[]): string {
  // Shows the end of the list in reverse: of 130 submissions, number 130 comes first and number 31
  // last. Both calls copy, so the caller's list keeps its order.
  const items = submissions.slice(-100).toReversed().map(article);
  return `<!doctype html><meta charset="utf-8"><title>HMRC on this machine</title>
<style>body{font:15px system-ui;max-width:60rem;margin:2rem auto}article{border-top:1px solid #ccc}pre{white-space:pre-wrap;overflow-wrap:anywhere}</style>
<h1>What HMRC got on this machine</h1>
<p>To say what comes next, post JSON to <code>/next</code>:
<code>{"errors": [{"number": "7801", "text": "…"}]}</code> rejects,
<code>{"drop": "after"}</code> loses the answer, <code>{"status": 500}</code> and <code>{"delayMs": 5000}</code> do what they say;
<code>"on": "poll"</code> and <code>"times": 3</code> say when.</p>
${items.join("\n") || "<p>Nothing yet.</p>"}`;
}
