/** Swaps the refresh cookie for a new access token. */
import { adminAuthApi, type AdminSession } from "@quorvex/contracts/api/admin/auth";
import { API_BASE } from "./address.ts";

/** After this long the browser holds the cookie of the tab that won the race. */
const RACE_WAIT_MS = 500;

interface Answer {
  data?: Partial<AdminSession>;
  error?: { code?: string };
}

async function send(): Promise<{ ok: boolean; body: Answer | null }> {
  const { method, path } = adminAuthApi.refresh;
  const response = await fetch(API_BASE + path, { method, credentials: "include" });
  return { ok: response.ok, body: (await response.json().catch(() => null)) as Answer | null };
}

async function attempt(): Promise<AdminSession | null> {
  let answer = await send();
  if (!answer.ok && answer.body?.error?.code === "REFRESH_RACE") {
    await new Promise((resolve) => setTimeout(resolve, RACE_WAIT_MS));
    answer = await send();
  }
  const { accessToken, user } = answer.body?.data ?? {};
  return answer.ok && accessToken && user ? { accessToken, user } : null;
}

let running: Promise<AdminSession | null> | null = null;

/** Never rejects. Concurrent callers share one request, because each refresh rotates the cookie. */
export function refreshSession(): Promise<AdminSession | null> {
  running ??= attempt()
    .catch(() => null)
    .finally(() => {
      running = null;
    });
  return running;
}
