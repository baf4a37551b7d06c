/** Caches the results for recent large inputs, so that a document many people open is sanitised once. */

const MOST_RESULTS = 200;
const MOST_CHARS = 32 * 1024 * 1024;
const LONGEST_RESULT = 1024 * 1024;
const MOST_REFUSED = 200;
/** Short, because a timeout may be caused by temporary load. */
const REFUSED_TTL_MS = 120_000;

const results = new Map<string, string>();
let chars = 0;
/** When each cached refusal expires, by key; oldest first. */
const refused = new Map<string, number>();

function forget(key: string): void {
  chars -= results.get(key)?.length ?? 0;
  results.delete(key);
}

/** The cached HTML; null for a recently refused input; undefined on a cache miss. */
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
