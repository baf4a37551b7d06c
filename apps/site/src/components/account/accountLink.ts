/** What the two account forms share. Their token arrives in the fragment and leaves only in a POST body. */
import { useEffect, useEffectEvent } from "react";
import type { AccountAnswer } from "../../lib/accountBridge.ts";
import { readJsonBody } from "../../lib/http.ts";

export const NETWORK_TEXT = "The server could not be reached. Check your connection and try again.";
export const BUSY_TEXT = "Too many attempts. Wait a few minutes and try again.";
export const CHECKING_TEXT = "Checking the link…";

/** Returns null when no answer came. */
export async function postToSite(path: string, body: object): Promise<AccountAnswer | null> {
  try {
    const response = await fetch(path, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(body),
      cache: "no-store",
      credentials: "omit",
      referrerPolicy: "no-referrer",
    });
    return { status: response.status, body: await readJsonBody(response) };
  } catch {
    return null;
  }
}

export function removeFragment(): void {
  if (location.hash) history.replaceState(history.state, "", location.pathname);
}

/** Reports the fragment's token (or "") on load, and again when another link is opened in the same tab. */
export function useFragmentToken(onToken: (token: string) => void): void {
  const report = useEffectEvent(onToken);
  useEffect(() => {
    const read = (): void => report(new URLSearchParams(location.hash.slice(1)).get("t") ?? "");
    read();
    window.addEventListener("hashchange", read);
    return () => window.removeEventListener("hashchange", read);
  }, []);
}
