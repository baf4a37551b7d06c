/** A client of the main API that uses only what the desktop uses: JSON over HTTP. */

/** Higher than any route's minimum client revision. */
const CLIENT_REVISION = "9999";
const TIMEOUT_MS = 60_000;

export interface Answer<Body> {
  status: number;
  body: Body;
}

/** Thrown by `call` when the API responds with an error status. */
export class Refused extends Error {
  readonly status: number;
  readonly body: unknown;

  constructor(request: string, { status, body }: Answer<unknown>) {
    super(`${request}: ${status} ${JSON.stringify(body)}`);
    this.status = status;
    this.body = body;
  }
}

export interface Api {
  url: string;
  /** Returns the response, whatever its status. */
  ask<Body>(method: string, path: string, body?: object): Promise<Answer<Body>>;
  /** Returns the body, or throws `Refused`. */
  call<Body>(method: string, path: string, body?: object): Promise<Body>;
}

export function apiAt(url: string, token?: string): Api {
  const headers = {
    "content-type": "application/json",
    "user-agent": "Quorvex-Desktop",
    "x-client-rev": CLIENT_REVISION,
    ...(token && { authorization: `Bearer ${token}` }),
  };
  const api: Api = {
    url,
    async ask<Body>(method: string, path: string, body?: object): Promise<Answer<Body>> {
      const response = await fetch(url + path, {
        method,
        headers,
        signal: AbortSignal.timeout(TIMEOUT_MS),
        ...(body && { body: JSON.stringify(body) }),
      });
      return { status: response.status, body: (await response.json()) as Body };
    },
    async call<Body>(method: string, path: string, body?: object) {
      const answer = await api.ask<Body>(method, path, body);
      if (answer.status >= 400) throw new Refused(`${method} ${path}`, answer);
      return answer.body;
    },
  };
  return api;
}
