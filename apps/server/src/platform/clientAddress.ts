/** Whose request it is: the client's address behind the proxies that we trust. */
import type { Request } from "express";
import { settings } from "./settings.ts";

/** What `TRUST_PROXY` means to the HTTP layer: hops, a flag, or a list of addresses. */
export function trustProxySetting(): string | number | boolean {
  const value = settings().TRUST_PROXY.trim();
  if (value === "") return "loopback";
  if (/^\d+$/.test(value)) return Number(value);
  if (value === "true") return true;
  return value === "false" ? false : value;
}

/** Never read from a raw header: anybody can write one. */
export function clientIp(req: Request): string {
  return req.ip || req.socket.remoteAddress || "unknown";
}

/** A local caller, or users behind the local proxy whose own address is not known. */
export function isLoopback(ip: string): boolean {
  return ip.startsWith("127.") || ip.startsWith("::ffff:127.") || ip === "::1";
}
