/** Everything here is fixed when the site is built. */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import type { NextConfig } from "next";

const productDomain = process.env["SITE_PRODUCT_DOMAIN"] || "quorvex.example";
const publicApiUrl = process.env["SITE_PUBLIC_API_URL"] || `https://api.${productDomain}`;
const trustedDomains = ["amazonaws.com", productDomain];

const CONTENT_SECURITY_POLICY = [
  "default-src 'self'",
  "img-src * data: blob:",
  "style-src 'self' 'unsafe-inline'",
  "script-src 'self' 'unsafe-inline' 'unsafe-eval'",
  `frame-src 'self' ${trustedDomains.map((domain) => `https://*.${domain}`).join(" ")}`,
  `connect-src 'self' ${publicApiUrl}`,
  "font-src 'self' data:",
].join("; ");

const SECURITY_HEADERS = Object.entries({
  "X-Frame-Options": "DENY",
  "X-Content-Type-Options": "nosniff",
  // A link's address holds its token, so it must never leave as a referrer.
  "Referrer-Policy": "no-referrer",
  "X-Robots-Tag": "noindex, nofollow",
  "Permissions-Policy": "camera=(), microphone=(), geolocation=()",
  "Content-Security-Policy": CONTENT_SECURITY_POLICY,
}).map(([key, value]) => ({ key, value }));

const repositoryRoot = join(process.cwd(), "../..");
const utilityTheme = createRequire(join(process.cwd(), "package.json")).resolve(
  "tailwindcss/theme.css",
);

export default {
  output: "standalone",
  distDir: process.env["SITE_DIST_DIR"] || ".next",
  outputFileTracingRoot: repositoryRoot,
  poweredByHeader: false,
  // `./dev test` checks the types of every workspace.
  typescript: { ignoreBuildErrors: true },
  // The development server would otherwise print addresses with their tokens.
  logging: { incomingRequests: false },
  env: { UTILITY_THEME_CSS: readFileSync(utilityTheme, "utf8") },
  // Switches the image service off: no page uses it, and it fetches pictures for strangers.
  images: { unoptimized: true },
  headers: () => Promise.resolve([{ source: "/:path*", headers: SECURITY_HEADERS }]),
} satisfies NextConfig;
