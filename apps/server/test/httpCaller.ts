/** Calls an API over HTTP as the desktop does. An error status is returned, not thrown. */

export interface Answer {
  status: number;
  headers: Headers;
  // Untyped on purpose: a body of the wrong shape fails the test's assertions.
  body: any;
}

export interface Call {
  body?: unknown;
  token?: string;
  headers?: Readonly<Record<string, string>>;
  /** Aborts the request if the whole response hasn't arrived by then. */
  timeoutMs?: number;
}

export type Caller = (method: string, path: string, call?: Call) => Promise<Answer>;

async function send(url: string, method: string, call: Call): Promise<Answer> {
  const { body, token, headers, timeoutMs } = call;
  const response = await fetch(url, {
    method,
    headers: {
      // Higher than any route's minimum client revision.
      "x-client-rev": "9999",
      "user-agent": "Quorvex-Desktop",
      ...(body !== undefined && { "content-type": "application/json" }),
      ...(token !== undefined && { authorization: `Bearer ${token}` }),
      ...headers,
    },
    ...(timeoutMs !== undefined && { signal: AbortSignal.timeout(timeoutMs) }),
    ...(body !== undefined && { body: typeof body === "string" ? body : JSON.stringify(body) }),
  });
  const text = await response.text();
  const isJson = response.headers.get("content-type")?.includes("json");
  return {
    status: response.status,
    headers: response.headers,
    body: isJson ? (JSON.parse(text) as unknown) : text,
  };
}

export function callerAt(url: string): Caller {
  return (method, path, call = {}) => send(url + path, method, call);
}
