/** Calls the main API's internal routes for a signed-in administrator. The main API checks every rule again. */
import { type DataOf, type ParamsOf, pathOf, type Route } from "@quorvex/contracts/api/route";
import { settings } from "../../platform/settings.ts";
import type { AdminUser } from "../../records/admin/adminUsers.ts";
import { ApiError } from "../pipeline/ApiError.ts";

const TIMEOUT_MS = 20_000;

interface Input<R extends Route> {
  params?: ParamsOf<R>;
  /** Only texts that aren't empty are passed on. */
  query?: Readonly<Record<string, unknown>>;
  body?: object;
}

interface Answer {
  status: number;
  /** Empty if the answer wasn't JSON. */
  body: { success?: unknown; data?: unknown; message?: string; code?: string; blockers?: unknown };
}

function searchOf(query: Input<Route>["query"] = {}): string {
  const search = new URLSearchParams();
  for (const [key, value] of Object.entries(query)) {
    if (typeof value === "string" && value) search.set(key, value);
  }
  return search.size > 0 ? `?${search.toString()}` : "";
}

function parse(text: string): Answer["body"] {
  try {
    return (JSON.parse(text) as Answer["body"] | null) ?? {};
  } catch {
    return {};
  }
}

/** The request's signal also ends an answer whose body stalls. */
async function send(url: string, request: RequestInit): Promise<Answer> {
  try {
    const response = await fetch(url, request);
    return { status: response.status, body: parse(await response.text()) };
  } catch {
    throw new ApiError(502, "Main API unreachable", "MAIN_API_UNREACHABLE");
  }
}

function dataOf({ status, body }: Answer): unknown {
  const isOk = status >= 200 && status < 300;
  if (isOk && body.success === true) return body.data;
  // Passed on as it is, a 401 would end the administrator's own sign-in.
  if (status === 401) {
    const message = "Main API refused the panel (check ADMIN_INTERNAL_SECRET)";
    throw new ApiError(502, message, "MAIN_API_AUTH");
  }
  const { message, code, blockers } = body;
  throw new ApiError(
    isOk ? 502 : status,
    message || "Main API error",
    code || "MAIN_API_ERROR",
    blockers ? { blockers } : undefined,
  );
}

/**
 * The request function for one family of routes. It gives the answer's `data`, or throws an `ApiError`.
 * `notConfigured` is the family's refusal while the main API's address or the secret is not set.
 */
export function mainApiBridge(
  notConfigured: { code: string; message: string },
  timeoutMs = TIMEOUT_MS,
) {
  return async function call<R extends Route>(
    admin: Pick<AdminUser, "_id" | "role">,
    route: R,
    { params = {} as ParamsOf<R>, query, body = {} }: Input<R> = {},
  ): Promise<DataOf<R>> {
    const { MAIN_API_INTERNAL_URL: base, ADMIN_INTERNAL_SECRET: secret } = settings();
    if (!base || !secret) throw new ApiError(503, notConfigured.message, notConfigured.code);
    const url = base.replace(/\/+$/u, "") + pathOf(route, params) + searchOf(query);
    const hasBody = route.method !== "GET";
    const answer = await send(url, {
      method: route.method,
      headers: {
        Authorization: `Bearer ${secret}`,
        "X-Admin-Id": String(admin._id),
        "X-Admin-Role": admin.role,
        ...(hasBody && { "Content-Type": "application/json" }),
      },
      ...(hasBody && { body: JSON.stringify(body) }),
      signal: AbortSignal.timeout(timeoutMs),
    });
    return dataOf(answer) as DataOf<R>;
  };
}
