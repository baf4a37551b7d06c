const KEY = "reloaded-at";
const GAP_MS = 60_000;

/**
 * An upgrade removes the scripts that an open page hasn't loaded yet, so the next click would leave it blank. Loads
 * the page anew then, but at most once a minute: a script that is really missing would reload it for ever.
 */
export function reloadAfterUpgrade(): void {
  window.addEventListener("vite:preloadError", () => {
    if (Date.now() - Number(sessionStorage.getItem(KEY)) < GAP_MS) return;
    sessionStorage.setItem(KEY, String(Date.now()));
    location.reload();
  });
}
