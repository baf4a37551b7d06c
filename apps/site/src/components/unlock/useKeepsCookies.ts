import { useSyncExternalStore } from "react";

const subscribe = () => () => undefined;
let areKept: boolean | undefined;

function keepsCookies(): boolean {
  document.cookie = "qv_check=1; path=/; SameSite=Lax";
  const isKept = document.cookie.includes("qv_check=1");
  document.cookie = "qv_check=; path=/; max-age=0";
  return isKept;
}

/**
 * False if the visitor has blocked this site's cookies; tried once a page load. `navigator.cookieEnabled` can't
 * tell: Chromium's is true all the same.
 */
export function useKeepsCookies(): boolean {
  return useSyncExternalStore(
    subscribe,
    () => (areKept ??= keepsCookies()),
    () => true,
  );
}
