/**
 * An account owner types the name of a server that we then connect to. These rules keep that from
 * reaching our own network (SSRF): only DNS names, only SMTP ports, only public addresses.
 */
import { lookup } from "node:dns/promises";
import { isIPv4 } from "node:net";
import { ALLOWED_PORTS } from "@quorvex/contracts/mail";
import { CodedError } from "../../../platform/codedError.ts";
import { settings } from "../../../platform/settings.ts";
import { within } from "../../../platform/limits/timeLimit.ts";
import { isPrivateAddress } from "./privateAddress.ts";

export const LOOKUP_TIMEOUT_MS = 5_000;
const MAX_HOST_LENGTH = 253;
const LABEL = /^(?!-)[a-z0-9-]{1,63}(?<!-)$/u;

function loopbackAllowed(): boolean {
  const { NODE_ENV, MAIL_SMTP_ALLOW_LOOPBACK_FOR_TESTS } = settings();
  return NODE_ENV === "test" && MAIL_SMTP_ALLOW_LOOPBACK_FOR_TESTS === "1";
}

export function allowedPorts(): readonly number[] {
  const { NODE_ENV, MAIL_SMTP_TEST_PORTS } = settings();
  if (NODE_ENV !== "test") return ALLOWED_PORTS;
  const testPorts = MAIL_SMTP_TEST_PORTS.split(",")
    .map(Number)
    .filter((port) => Number.isInteger(port) && port >= 1 && port <= 65_535);
  return [...ALLOWED_PORTS, ...testPorts];
}

function isDomainName(host: string): boolean {
  const labels = host.split(".");
  return (
    host.length <= MAX_HOST_LENGTH &&
    labels.length >= 2 &&
    labels.every((label) => LABEL.test(label)) &&
    // Refuses IPv4 literals, also in forms such as "0x7f.1". IPv6 literals fail the label rule.
    !/^\d+$/u.test(labels.at(-1) ?? "")
  );
}

export type HostVerdict = { ok: true; host: string } | { ok: false; code: "SMTP_HOST_INVALID" };

export function checkHost(typed: string): HostVerdict {
  const host = typed.trim().toLowerCase().replace(/\.$/u, "");
  const isAllowed = host === "localhost" ? loopbackAllowed() : isDomainName(host);
  return isAllowed ? { ok: true, host } : { ok: false, code: "SMTP_HOST_INVALID" };
}

function isLoopback(address: string): boolean {
  return isIPv4(address) ? address.startsWith("127.") : /^(?:::|(?:0:){7})1$/u.test(address);
}

async function lookUpAll(host: string): Promise<string[]> {
  const answers = await lookup(host, { all: true, verbatim: true });
  return answers.map(({ address }) => address);
}

/** The address to connect to. One private address refuses the whole name, whatever the order. */
export async function resolvePublic(host: string, lookUp = lookUpAll): Promise<string> {
  const addresses = await within(LOOKUP_TIMEOUT_MS, "lookup", lookUp(host)).catch(() => []);
  const [first] = addresses;
  if (first === undefined) throw new CodedError("SMTP_DNS", "dns");
  const isRefused = (address: string): boolean =>
    isPrivateAddress(address) && !(loopbackAllowed() && isLoopback(address));
  if (addresses.some((address) => isRefused(address))) {
    throw new CodedError("SMTP_PRIVATE_ADDRESS", "private");
  }
  // Many mail servers listen on IPv4 only.
  return addresses.find((address) => isIPv4(address)) ?? first;
}
