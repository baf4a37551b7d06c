/** Sends apps that are too old to their update screen. */
import type { RequestHandler } from "express";
import { refusal } from "./refusals.ts";
import { guard } from "./router.ts";

function numbersOf(version: string): number[] {
  const pieces = version.split(".");
  return [0, 1, 2].map((index) => Number(/^\d+/u.exec(pieces[index] ?? "")?.[0] ?? 0));
}

/** Compares the first three numbers of two versions: -1, 0 or 1. A pre-release label is ignored. */
export function cmp(a: string, b: string): number {
  const others = numbersOf(b);
  return (
    numbersOf(a)
      .map((number, index) => Math.sign(number - (others[index] ?? 0)))
      .find(Boolean) ?? 0
  );
}

/** A request without `X-App-Version` passes: health probes send none. */
export function minVersion(minAppVersion: string): RequestHandler {
  return guard((req) => {
    const version = req.get("x-app-version");
    if (version && cmp(version, minAppVersion) < 0)
      throw refusal("updateRequired", { minAppVersion });
  });
}
