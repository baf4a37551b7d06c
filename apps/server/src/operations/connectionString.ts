import { isIPv4 } from "node:net";

const SCHEME = /^mongodb(?:\+srv)?:\/\//u;

/** Replaces user and password. A password may contain "@", so the last one ends it. */
export function maskCredentials(uri: string): string {
  return uri.replace(/\/\/.*@/su, "//***:***@");
}

function hostsOf(uri: string): string[] {
  const [authority = ""] = uri.replace(SCHEME, "").split(/[/?]/u);
  return authority
    .slice(authority.lastIndexOf("@") + 1)
    .split(",")
    .map((part) => /^(?:\[[^\]]*\]|[^:]*)/u.exec(part.trim().toLowerCase())?.[0] ?? "")
    .filter(Boolean);
}

function isThisMachine(host: string): boolean {
  return host === "localhost" || host === "[::1]" || (isIPv4(host) && host.startsWith("127."));
}

/** True if every host of the connection string is a loopback address. */
export function isLocalDatabase(uri: string): boolean {
  const hosts = hostsOf(uri);
  return hosts.length > 0 && hosts.every(isThisMachine);
}
