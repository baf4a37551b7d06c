/** The one HTTP client. It never retries, and it keeps no state but the token it reads for each call. */
import {
  type BodyOf,
  type FileResponse,
  type ParamsOf,
  pathOf,
  type QueryOf,
  type ResponseOf,
  type Route,
  type SentOnce,
} from "@quorvex/contracts/api/route";
import { createObservable, createSignal } from "../observable.ts";
import { storedToken } from "../session/storedSession.ts";
import { API_CONFIG, APP_VERSION, CLIENT_REV } from "./config.ts";
import { ApiError, type Failure } from "./failure.ts";

/** The response's JSON body, or a `File` that has the name that the server gave it. */
export type Answer<R extends Route> = ResponseOf<R> extends FileResponse ? File : ResponseOf<R>;

/** The `data` of a response in the usual envelope. */
export interface CallOptions {
  signal?: AbortSignal;
  timeoutMs?: number;
}

/** For calls that compute a whole company, print a PDF or wait for a mail server. */
export const LONG_CALL: CallOptions = { timeoutMs: 300_000 };

/** True if a caller may leave the value out. */
export type IsOptional<Value> = undefined extends Value
  ? true
  : object extends Value
    ? true
    : false;

type Part<Name extends string, Value> =
  IsOptional<Value> extends true ? Partial<Record<Name, Value>> : Record<Name, Value>;

export type CallInput<R extends Route> = Part<"params", ParamsOf<R>> &
  Part<"query", QueryOf<R>> &
  Part<"body", BodyOf<R>> &
  CallOptions;

export interface RequestParts extends CallOptions {
  params?: Record<string, string>;
  query?: object;
  body?: unknown;
}

/** Sent on `window` when a write is refused because its company is moving to another agent. */
export const COMPANY_TRANSFERRING_EVENT = "qv:company-transferring";

const SESSION_END_CODES = new Set<string | undefined>([
  "TOKEN_EXPIRED",
  "TOKEN_INVALID",
  "TOKEN_MISSING",
  "UNAUTHORIZED",
  "TOKEN_REVOKED",
  "ACCOUNT_INACTIVE",
]);

/** The server no longer accepts the current token. The store signs out on it. */
export const tokenRefused = createSignal<Failure>();

/** The server has refused something that this person may not see or do. */
export const accessRefused = createSignal();

/** True once the server has asked for a newer build. */
export const clientOutdated = createObservable(false);

function queryString(query: object = {}): string {
  const search = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) {
    for (const item of [value as string | number | boolean | null | undefined].flat()) {
      if (item !== undefined && item !== null) search.append(name, String(item));
    }
  }
  return search.size > 0 ? `?${search.toString()}` : "";
}

/** A body that holds a file becomes a multipart form, with the files after the other fields. */
function encodeBody(body: unknown): FormData | string | undefined {
  if (body === undefined) return undefined;
  const fields = Object.entries(body ?? {}) as [string, string | Blob | undefined][];
  const files = fields.filter(([, value]) => value instanceof Blob);
  if (files.length === 0) return JSON.stringify(body);
  const form = new FormData();
  for (const [name, value] of [...fields.filter((field) => !files.includes(field)), ...files]) {
    if (value !== undefined) form.append(name, value);
  }
  return form;
}

function fileNameOf(disposition: string): string {
  const encoded = /filename\*=UTF-8''([^;]+)/iu.exec(disposition)?.[1];
  if (encoded) return decodeURIComponent(encoded);
  return /filename="?([^";]+)/iu.exec(disposition)?.[1] ?? "";
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

async function readResponse(response: Response): Promise<unknown> {
  const type = response.headers.get("Content-Type") ?? "";
  const disposition = response.headers.get("Content-Disposition");
  if (response.ok && (disposition !== null || /^(?:application\/(?!json)|text\/csv)/u.test(type))) {
    return new File([await response.blob()], fileNameOf(disposition ?? ""), { type });
  }
  const body = parseJson(await response.text());
  if (response.ok && body !== undefined) return body;
  // A 2xx answer without JSON comes from something in between, such as a hotel's sign-in page.
  if (response.ok) throw new ApiError({ statusCode: 0, code: "NETWORK_ERROR", message: "" });
  const refusal = typeof body === "object" ? body : null;
  throw new ApiError({ message: "", ...refusal, statusCode: response.status });
}

/** Refusals that concern the whole client, whichever screen made the call. */
function announce(failure: Failure, sentToken: string | null): void {
  const { statusCode, code } = failure;
  // The refusal of an older token says nothing about the current one.
  const isCurrent = sentToken !== null && sentToken === storedToken();
  if (statusCode === 401 && SESSION_END_CODES.has(code) && isCurrent) tokenRefused.emit(failure);
  if (statusCode === 403) accessRefused.emit();
  if (statusCode === 426) clientOutdated.set(true);
  if (statusCode === 423 && code === "COMPANY_TRANSFERRING") {
    window.dispatchEvent(new Event(COMPANY_TRANSFERRING_EVENT));
  }
}

/**
 * True if a write may have been carried out: after a fault of the server, and if the answer is from something in between.
 * The server's own 502 has a code, and says that somebody else's server has refused, such as the user's mail server.
 */
function leavesOpen({ statusCode, code }: Failure): boolean {
  return [0, 500].includes(statusCode) || (code === undefined && [502, 504].includes(statusCode));
}

/** What a write without an answer leaves open. Some PUTs add to a list, so they aren't repeatable. */
function unconfirmedBy({ method, changesNothing }: Route, { body }: RequestParts) {
  if (method === "GET" || changesNothing) return undefined;
  const hasSendId = (body as SentOnce | undefined)?.clientId !== undefined;
  return hasSendId || method === "PATCH" || method === "DELETE" ? "repeatable" : "lookFirst";
}

function urlOf(route: Route, { params = {}, query }: RequestParts): string {
  try {
    return API_CONFIG.BASE_URL + pathOf(route, params) + queryString(query);
  } catch {
    // Ids come from addresses and links, so a bad one is bad input and not a fault in the client.
    throw new ApiError({ statusCode: 404, message: "" });
  }
}

/** `call` without its types. */
export async function send(route: Route, parts: RequestParts): Promise<unknown> {
  const url = urlOf(route, parts);
  const token = storedToken();
  const body = encodeBody(parts.body);
  const timeout = AbortSignal.timeout(parts.timeoutMs ?? API_CONFIG.TIMEOUT_MS);
  const signal = parts.signal ? AbortSignal.any([parts.signal, timeout]) : timeout;
  const headers = {
    "X-Client-Rev": String(CLIENT_REV),
    "X-Client-Version": APP_VERSION,
    ...(token && { Authorization: `Bearer ${token}` }),
    ...(typeof body === "string" && { "Content-Type": "application/json" }),
  };
  const unconfirmed = unconfirmedBy(route, parts);
  // Without any network, nothing leaves this computer.
  const isOffline = !navigator.onLine;
  try {
    return await readResponse(await fetch(url, { method: route.method, headers, body, signal }));
  } catch (error) {
    if (error instanceof ApiError) {
      const { failure } = error;
      announce(failure, token);
      throw leavesOpen(failure) ? new ApiError({ ...failure, unconfirmed }) : error;
    }
    const code = parts.signal?.aborted ? "ABORTED" : timeout.aborted ? "TIMEOUT" : "NETWORK_ERROR";
    throw new ApiError({
      statusCode: 0,
      code,
      message: "",
      unconfirmed: isOffline ? undefined : unconfirmed,
    });
  }
}

/** Calls a declared route. Rejects with an `ApiError`; `toFailure` reads it. */
export function call<R extends Route>(
  route: R,
  ...[input]: object extends CallInput<R> ? [input?: CallInput<R>] : [input: CallInput<R>]
): Promise<Answer<R>> {
  return send(route, input ?? {}) as Promise<Answer<R>>;
}
