/** What browsers are told with every answer. */
import type { RequestHandler } from "express";

export const securityHeaders: RequestHandler = (_req, res, next) => {
  res.set({
    "X-Content-Type-Options": "nosniff",
    "X-Frame-Options": "DENY",
    "X-XSS-Protection": "1; mode=block",
    "Referrer-Policy": "strict-origin-when-cross-origin",
  });
  next();
};

/**
 * The desktop's pages are loaded from files, so to a browser every call comes from a foreign origin. Any may
 * call: a caller is known by the token that it sends itself, never by something that a browser adds.
 */
export const crossOrigin: RequestHandler = (req, res, next) => {
  res.set({
    "Access-Control-Allow-Origin": "*",
    "Access-Control-Expose-Headers": "Content-Disposition, Retry-After",
  });
  if (req.method !== "OPTIONS") {
    next();
    return;
  }
  res
    .set({
      "Access-Control-Allow-Methods": "GET, POST, PUT, PATCH, DELETE",
      "Access-Control-Allow-Headers": "Authorization, Content-Type, X-Client-Rev, X-Client-Version",
      "Access-Control-Max-Age": "7200",
    })
    .sendStatus(204);
};
