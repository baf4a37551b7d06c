/** The main API as the desktop talks to it: JSON over HTTP, and nothing that a desktop couldn't know. */

/** The revision of the newest desktop, which every gate admits. */
const CLIENT_REVISION = "9999";
const TIMEOUT_MS = 60_000;

export interface Answer<Body> {
  status: number;
  body: Body;
}

/** What the API said when it did not do what it was asked. */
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
  /** Any answer, refusals too. */
  ask<Body>(method: string, path: string, body?: object): Promise<Answer<Body>>;
  /** The answer to a request that has to succeed. */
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
