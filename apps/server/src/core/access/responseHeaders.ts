/** Security and CORS headers for every response. */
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

/** Answers hold pay data: no browser, phone or proxy may keep a copy. */
export const neverStored: RequestHandler = (_req, res, next) => {
  res.set("Cache-Control", "no-store");
  next();
};

/**
 * The desktop loads its pages from files, so every call is cross-origin. Allowing any origin is safe:
 * callers authenticate with a bearer token, never with a cookie that the browser would add.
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
