/** Local storage. It can be full or unavailable, and neither may break a screen. */

/** These keys hold plain text, not JSON. */
const PLAIN_KEYS = new Set(["token", "language", "theme", "rememberedEmail"]);

/** The stored value, or the default if there is none or it can't be read. The type isn't checked. */
// oxlint-disable-next-line typescript/no-unnecessary-type-parameters -- the caller names the type that it stored
export function getItem<Value = unknown>(key: string): Value | null;
export function getItem<Value>(key: string, defaultValue: Value): Value;
export function getItem(key: string, defaultValue: unknown = null): unknown {
  try {
    const text = localStorage.getItem(key);
    if (!text) return defaultValue;
    return PLAIN_KEYS.has(key) ? text : ((JSON.parse(text) as unknown) ?? defaultValue);
  } catch {
    return defaultValue;
  }
}

export function setItem(key: string, value: unknown): void {
  try {
    localStorage.setItem(key, PLAIN_KEYS.has(key) ? String(value) : JSON.stringify(value));
  } catch (error) {
    console.warn(`[storage] "${key}" was not saved:`, error);
  }
}

export function removeItem(key: string): void {
  try {
    localStorage.removeItem(key);
  } catch {
    // Without storage there is nothing to remove.
  }
}
