/** The request's full path, in whichever router it is handled. */
import type { Request } from "express";

/**
 * The path without query and trailing slashes, as the routers match it. `req.originalUrl` won't do: it
 * can be an absolute URL with a host.
 */
export function requestPath(req: Request): string {
  const path = req.baseUrl + req.path;
  let end = path.length;
  while (path[end - 1] === "/") end -= 1;
  return path.slice(0, end) || "/";
}
