/** The site's environment. `NEXT_PUBLIC_*` values are fixed by the build; the others are read on each call. */

export const BUILT_IN_SUPPORT_EMAIL = "support@quorvex.example";
export const BRAND_URL = process.env.NEXT_PUBLIC_BRAND_URL ?? "https://quorvex.example";
export const SUPPORT_EMAIL = process.env.NEXT_PUBLIC_SUPPORT_EMAIL ?? BUILT_IN_SUPPORT_EMAIL;

/** The main API's address and shared secret, or null when it isn't configured. */
export function backend(): { baseUrl: string; secret: string } | null {
  const { QUORVEX_API_URL: url, PUBLIC_VIEWER_SECRET: secret } = process.env;
  if (!url || url === "mock://" || !secret) return null;
  return { baseUrl: url.replace(/\/$/u, ""), secret };
}

/** True when a content delivery network stands in front and writes `CF-Connecting-IP` itself. */
export function isBehindCdn(): boolean {
  return process.env.TRUST_CF_CONNECTING_IP === "1";
}
