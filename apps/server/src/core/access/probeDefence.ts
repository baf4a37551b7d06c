/**
 * Rejects scanners. Known bots get a plain 404, and this process temporarily blocks an IP address that
 * keeps probing for server scripts. Requests to our own paths never count as probes.
 */
import type { RequestHandler, Response } from "express";
import { refused } from "../../platform/requests/refused.ts";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { logFor } from "../../platform/log.ts";
import { isInternalCall } from "./rateLimits.ts";

const log = logFor("probe");
/**
 * Twenty probes that fall within one 60,000 ms window earn a block of 900,000 ms, which is 15
 * minutes.
 */
const PROBE_LIMIT = 20;
const PROBE_WINDOW_MS = 60_000;
const BLOCK_MS = 900_000;
const MOST_COUNTERS = 20_000;
const SWEEP_MS = 600_000;

const words = (text: string): string[] => text.trim().split(/\s+/u);

/** Vulnerability scanners and fuzzers, crawlers, and plain script clients. */
export const suspiciousUserAgents = new Set(
  words(`
    sqlmap nikto nmap masscan zmap zgrab zgrab2 nuclei acunetix netsparker nessus openvas qualys w3af
    skipfish wafw00f whatweb dirb dirbuster gobuster feroxbuster wfuzz ffuf wpscan joomscan havij fimap
    hydra medusa metasploit jaeles arachni commix xsstrike burpcollaborator interactsh censysinspect expanse

    googlebot bingbot slurp duckduckbot baiduspider yandexbot ahrefsbot semrushbot mj12bot dotbot petalbot
    bytespider gptbot ccbot scrapy

    curl wget python-requests python-urllib python-httpx aiohttp go-http-client libwww-perl lwp-trivial java
    okhttp httpclient masscan-ng
  `),
);

/**
 * Keep the entries in lower case, because the path is lowered before it is compared with them.
 * They match the end of the path, so "/.env" counts and "/a.php/b" doesn't.
 */
export const suspiciousExtensions = words(
  ".php .asp .aspx .jsp .py .rb .pl .sh .bat .cmd .exe .dll .so .cgi .env",
);

/** When each IP address's block ends, in epoch milliseconds. */
export const blockedIPs = new Map<string, number>();
export const suspiciousIPs = new Map<string, { count: number; firstSeen: number }>();

/**
 * A counter exactly 60,000 ms old still counts. The window starts at the first probe and later
 * ones don't move it.
 */
const hasEnded = (counter: { firstSeen: number }, now: number): boolean =>
  now - counter.firstSeen > PROBE_WINDOW_MS;

/**
 * Without this sweep, an address that never comes back would keep its entry. Deleting from a Map
 * while iterating over it is allowed.
 */
function forgetWhatHasEnded(): void {
  const now = Date.now();
  for (const [address, until] of blockedIPs) if (until <= now) blockedIPs.delete(address);
  for (const [address, counter] of suspiciousIPs) {
    if (hasEnded(counter, now)) suspiciousIPs.delete(address);
  }
}
// `unref` lets the process exit although the timer is still set.
setInterval(forgetWhatHasEnded, SWEEP_MS).unref();

/** Counts one probe of the address. */
export function trackSuspiciousIP(address: string): void {
  const now = Date.now();
  const known = suspiciousIPs.get(address);
  // A counter whose window has ended isn't continued: a new one starts at 0, so slow probing
  // doesn't add up.
  const counter = known && !hasEnded(known, now) ? known : { count: 0, firstSeen: now };
  counter.count += 1;
  suspiciousIPs.set(address, counter);
  // An address that already has an entry keeps its end time, so further probes don't prolong the
  // block.
  if (counter.count >= PROBE_LIMIT && !blockedIPs.has(address)) {
    blockedIPs.set(address, now + BLOCK_MS);
    log.warn(`${address} blocked after ${counter.count} probe requests`);
  }
  // Bounds the memory when probes come from very many addresses. All counts start again, but the
  // blocks stay.
  if (suspiciousIPs.size > MOST_COUNTERS) suspiciousIPs.clear();
}

function isBlocked(address: string): boolean {
  const until = blockedIPs.get(address);
  if (until === undefined) return false;
  if (until > Date.now()) return true;
  blockedIPs.delete(address);
  return false;
}

export const ipBlockingMiddleware: RequestHandler = (req, res, next) => {
  const address = clientIp(req);
  // Calls to /internal/ from this machine pass even if the loopback address is blocked; otherwise,
  // probes counted under that address would cut off our own processes.
  if (isBlocked(address) && !isInternalCall(req)) {
    refused(403, {
      code: "IP_BLOCKED",
      tr: "Erişim geçici olarak engellendi",
      en: "Access is temporarily blocked",
    }).send(res);
    return;
  }
  // `req.path` has no query string, so "/search?q=a.php" isn't a probe.
  const path = req.path.toLowerCase();
  if (!suspiciousExtensions.some((extension) => path.endsWith(extension))) {
    next();
    return;
  }
  log.warn(`${address} ${req.method} ${req.path}: probe for a server file`);
  trackSuspiciousIP(address);
  refused(403, { code: "FORBIDDEN", tr: "Erişim engellendi", en: "Access denied" }).send(res);
};

/** Matches whole words only: "curling" is not "curl". */
export function isSuspiciousUserAgent(agent: string): boolean {
  // Hyphens don't split, so that entries such as "python-requests" stay in one piece; a slash
  // before a version number does.
  return agent
    .toLowerCase()
    .split(/[^a-z0-9-]+/u)
    .some((piece) => suspiciousUserAgents.has(piece));
}

/** A generic 404 that reveals nothing about the API. */
export function answerDecoy(res: Response): void {
  res.status(404).json({
    error: "Not Found",
    message: "The requested resource was not found on this server.",
    status: 404,
  });
}

export const botDetectionMiddleware: RequestHandler = (req, res, next) => {
  const agent = req.get("user-agent") ?? "";
  if (!isSuspiciousUserAgent(agent)) {
    next();
    return;
  }
  const address = clientIp(req);
  log.warn(`${address} ${req.method} ${req.path}: bot ${agent.slice(0, 120)}`);
  // Bot requests share the counter with file probes, so 15 of one and 5 of the other within a
  // minute also block the address.
  trackSuspiciousIP(address);
  answerDecoy(res);
};
