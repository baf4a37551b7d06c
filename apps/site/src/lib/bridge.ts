/** The one way to the main API. Calls are never cached and never retried. */
import type { LinkRefusal } from "@quorvex/contracts/api/documentSite";
import type { BodyOf, ResponseOf, Route } from "@quorvex/contracts/api/route";
import { backend } from "./settings.ts";
import type { ViewerContext } from "./viewer.ts";

const TIMEOUT_MS = 45_000;

/** The visitor is described in `X-Viewer-*` only. The usual headers would make the API distrust the site. */
export function headersFor(secret: string, context: ViewerContext): Record<string, string> {
  return {
    Authorization: `Bearer ${secret}`,
    "Content-Type": "application/json",
    "X-Viewer-IP": context.ip ?? "",
    "X-Viewer-UA": context.userAgent ?? "",
    "X-Viewer-Lang": context.locale ?? "",
  };
}

/** Returns null when the main API isn't configured. Throws when it can't be reached. */
export async function post<R extends Route>(
  route: R,
  body: BodyOf<R>,
  context: ViewerContext,
  timeoutMs = TIMEOUT_MS,
): Promise<Response | null> {
  const api = backend();
  if (!api) return null;
  return fetch(api.baseUrl + route.path, {
    method: "POST",
    headers: headersFor(api.secret, context),
    body: JSON.stringify(body),
    cache: "no-store",
    signal: AbortSignal.timeout(timeoutMs),
  });
}

export interface Answer<R extends Route> {
  status: number;
  body: ResponseOf<R> | LinkRefusal;
}

const SERVER_ERROR: LinkRefusal = { success: false, code: "SERVER_ERROR" };

/** Never throws: 503 when the main API isn't configured, 502 when it gives no usable answer. */
export async function ask<R extends Route>(
  route: R,
  body: BodyOf<R>,
  context: ViewerContext,
): Promise<Answer<R>> {
  try {
    const response = await post(route, body, context);
    if (!response) return { status: 503, body: SERVER_ERROR };
    const json = (await response.json()) as { success?: unknown } | null;
    if (typeof json?.success !== "boolean") return { status: 502, body: SERVER_ERROR };
    return { status: response.status, body: json as Answer<R>["body"] };
  } catch {
    return { status: 502, body: SERVER_ERROR };
  }
}
