/** Sends one request. It knows nothing of sessions. */
import { pathOf, type Route } from "@quorvex/contracts/api/route";
import { getInstallId } from "../session/store";
import { ApiError, type ErrorRecord } from "./apiError";
import { API_ORIGIN, APP_VERSION } from "./buildConfig";
import { watchForSilence } from "./connection";

/** Long, because a shorter one loses more answers. */
const TIMEOUT_MS = 20_000;

export interface ApiRequest {
  route: Route;
  params?: Record<string, string>;
  query?: object;
  body?: unknown;
  accessToken?: string | null;
  stepUpToken?: string;
}

/** Resolves with the body of a 2xx response, and rejects with an `ApiError`. */
export type Transport = (request: ApiRequest) => Promise<unknown>;

function urlOf({ route, params = {}, query = {} }: ApiRequest): string {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== "")
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`);
  return API_ORIGIN + pathOf(route, params) + (pairs.length > 0 ? `?${pairs.join("&")}` : "");
}

/** The headers that every request to the mobile API carries, downloads included. */
export async function headersFor(accessToken?: string | null): Promise<Record<string, string>> {
  return {
    "X-App-Version": APP_VERSION,
    "X-Install-Id": await getInstallId(),
    ...(accessToken && { Authorization: `Bearer ${accessToken}` }),
  };
}

async function exchange(url: string, init: RequestInit) {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), TIMEOUT_MS);
  try {
    const response = await fetch(url, { ...init, signal: controller.signal });
    return { status: response.status, isOk: response.ok, text: await response.text() };
  } catch {
    throw new ApiError();
  } finally {
    clearTimeout(timer);
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

async function network(request: ApiRequest): Promise<unknown> {
  const { route, accessToken, stepUpToken } = request;
  const body = request.body ?? (route.method === "POST" ? {} : undefined);
  const headers = {
    "Content-Type": "application/json",
    ...(await headersFor(accessToken)),
    ...(stepUpToken && { "X-Step-Up": stepUpToken }),
  };
  const { status, isOk, text } = await watchForSilence(
    exchange(urlOf(request), {
      method: route.method,
      headers,
      body: body === undefined ? undefined : JSON.stringify(body),
    }),
  );
  const parsed = parseJson(text);
  if (!isOk) throw new ApiError({ ...(parsed as ErrorRecord | undefined), status });
  // A Wi-Fi sign-in page answers 200 with HTML: the service was not reached.
  if (parsed === undefined) throw new ApiError();
  return parsed;
}

let transport: Transport = network;

/** For the design build, which has no network. */
export function setMockAdapter(replacement: Transport): void {
  transport = replacement;
}

export function unwrap(body: unknown): unknown {
  return typeof body === "object" && body !== null && "data" in body ? body.data : body;
}

export async function send<Data>(request: ApiRequest): Promise<Data> {
  return unwrap(await transport(request)) as Data;
}
