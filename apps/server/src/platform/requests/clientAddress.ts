/** The client's IP address, as forwarded by trusted proxies. */
import type { Request } from "express";
import { settings } from "../settings.ts";

/** `TRUST_PROXY` as Express's "trust proxy" value: a hop count, a boolean or a list of addresses. */
export function trustProxySetting(): string | number | boolean {
  const value = settings().TRUST_PROXY.trim();
  if (value === "") return "loopback";
  if (/^\d+$/.test(value)) return Number(value);
  if (value === "true") return true;
  return value === "false" ? false : value;
}

/** Never reads a forwarding header directly: any client can forge one. */
export function clientIp(req: Request): string {
  return req.ip || req.socket.remoteAddress || "unknown";
}

/** True for a local caller, and for users behind a local proxy that doesn't forward their address. */
export function isLoopback(ip: string): boolean {
  return ip.startsWith("127.") || ip.startsWith("::ffff:127.") || ip === "::1";
}
