/** What became of the latest large inputs, so that a document which many people open is cleaned once. */

const MOST_RESULTS = 200;
const MOST_CHARS = 32 * 1024 * 1024;
const LONGEST_RESULT = 1024 * 1024;
const MOST_REFUSED = 200;
/** Short, because a refusal may be due to a passing load. */
const REFUSED_TTL_MS = 120_000;

const results = new Map<string, string>();
let chars = 0;
/** When each refusal ends, by key; the oldest first. */
const refused = new Map<string, number>();

function forget(key: string): void {
  chars -= results.get(key)?.length ?? 0;
  results.delete(key);
}

/** Null for an input that was refused a moment ago, undefined for an unknown one. */
export function recall(key: string): string | null | undefined {
  if ((refused.get(key) ?? 0) > Date.now()) return null;
  const html = results.get(key);
  if (html !== undefined) {
    results.delete(key);
    results.set(key, html);
  }
  return html;
}

export function rememberResult(key: string, html: string): void {
  if (html.length > LONGEST_RESULT) return;
  forget(key);
  results.set(key, html);
  chars += html.length;
  for (const oldest of results.keys()) {
    if (results.size <= MOST_RESULTS && chars <= MOST_CHARS) return;
    forget(oldest);
  }
}

export function rememberRefusal(key: string): void {
  refused.delete(key);
  refused.set(key, Date.now() + REFUSED_TTL_MS);
  const [oldest] = refused.keys();
  if (refused.size > MOST_REFUSED && oldest !== undefined) refused.delete(oldest);
}
