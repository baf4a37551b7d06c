/** The address that a request came in with, whatever router it has reached. */
import type { Request } from "express";

/**
 * The full path without its query and without slashes at the end. It is the one that routers go by: the address as it
 * was sent may name a host as well.
 */
export function requestPath(req: Request): string {
  const path = req.baseUrl + req.path;
  let end = path.length;
  while (path[end - 1] === "/") end -= 1;
  return path.slice(0, end) || "/";
}
