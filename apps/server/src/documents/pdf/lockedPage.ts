/**
 * The page in which untrusted HTML is printed. Three overlapping layers keep it off the network: the
 * request interception, the content security policy, and a proxy address at which nothing answers.
 */
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import type { Page, Route } from "playwright-core";

export const UNSANDBOXED_ARGS = ["--no-sandbox", "--disable-setuid-sandbox"];

export const LOCKED_ARGS = [
  ...UNSANDBOXED_ARGS,
  "--proxy-server=http://127.0.0.1:9",
  // Removes Chromium's implicit proxy bypass for loopback addresses.
  "--proxy-bypass-list=<-loopback>",
  "--force-webrtc-ip-handling-policy=disable_non_proxied_udp",
  // The WebUIOmnibox features start a renderer for an address bar with every print.
  "--disable-features=NetworkPrediction,DnsOverHttps,WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup",
  "--dns-prefetch-disable",
];

/**
 * The only script that may run: it styles the utility classes of the editor's documents. Its address
 * doesn't exist; the interception answers with the installed package. Update the digest with the package.
 */
const STYLE_SCRIPT = {
  package: "@tailwindcss/browser",
  url: "https://print.invalid/styles.js",
  integrity: "sha384-t+qLIxS5zM/KF99/doWY+dxTsavdvgayaZt8A9ntLsUjEkiXzYl5M3Ij8zVFPL9j",
};

const POLICY = [
  "default-src 'none'",
  `script-src ${STYLE_SCRIPT.url}`,
  "style-src 'unsafe-inline' data:",
  "img-src data: blob:",
  "font-src data:",
  "media-src data:",
  "connect-src 'none'",
  "frame-src 'none'",
  "child-src 'none'",
  "worker-src 'none'",
  "object-src 'none'",
  "form-action 'none'",
  "base-uri 'none'",
].join("; ");

const HEAD = [
  `<meta http-equiv="Content-Security-Policy" content="${POLICY}">`,
  `<script src="${STYLE_SCRIPT.url}" integrity="${STYLE_SCRIPT.integrity}" crossorigin></script>`,
  "<style>html,body{margin:0!important;padding-left:4px!important;box-sizing:border-box!important}</style>",
].join("");

const LOCAL_SCHEME = /^(?:data|blob|about):/iu;

/** Whole tags, so that a match never starts in a text or an attribute's value. */
const TAG = /<[a-z][^>"]*(?:"[^"]*"[^>"]*)*>/giu;
const IMAGE = /^<img\s/iu;
const WEB_SOURCE = /\ssrc="(?!data:)[^"]*"/iu;

/**
 * The page may not load a picture from the web. Chromium sometimes waits for a blocked one until the
 * print's time is over, so the address is removed; the picture's place and its alternative text stay.
 */
export function withoutWebPictures(cleanHtml: string): string {
  return cleanHtml.replaceAll(TAG, (tag) => (IMAGE.test(tag) ? tag.replace(WEB_SOURCE, "") : tag));
}

export function buildPage(cleanHtml: string): string {
  return `<!DOCTYPE html><html><head>${HEAD}</head><body>${cleanHtml}</body></html>`;
}

function intercept(route: Route, script: Buffer): Promise<void> {
  const request = route.request();
  if (LOCAL_SCHEME.test(request.url())) return route.continue();
  if (request.url() !== STYLE_SCRIPT.url || request.resourceType() !== "script") {
    return route.abort("blockedbyclient");
  }
  // Without this header the integrity check fails silently, and the page prints unstyled.
  const headers = { "access-control-allow-origin": "*" };
  return route.fulfill({ body: script, contentType: "text/javascript", headers });
}

export async function lockDownPage(page: Page): Promise<void> {
  const script = await readFile(createRequire(import.meta.url).resolve(STYLE_SCRIPT.package));
  // A request can outlive its page.
  await page.route("**", (route) => intercept(route, script).catch(() => undefined));
}
