/** The real main API on a free port with its own database; tests talk HTTP to it. */
import { createMainApi } from "../processes/mainApi.ts";
import { listen } from "../platform/httpServer.ts";
import { startTestDatabase, type TestDatabase } from "./database.ts";
import { useTestSettings } from "./settings.ts";

export interface Answer {
  status: number;
  headers: Headers;
  // Tests assert on what came; a wrong shape fails them.
  // eslint-disable-next-line typescript/no-explicit-any
  body: any;
}

export interface Call {
  body?: unknown;
  token?: string;
  headers?: Readonly<Record<string, string>>;
}

export interface TestApi {
  url: string;
  database: TestDatabase;
  call(method: string, path: string, call?: Call): Promise<Answer>;
  stop(): Promise<void>;
}

async function send(url: string, method: string, { body, token, headers }: Call): Promise<Answer> {
  const response = await fetch(url, {
    method,
    headers: {
      // The revision of the newest desktop, which every gate admits.
      "x-client-rev": "9999",
      "user-agent": "Quorvex-Desktop",
      ...(body !== undefined && { "content-type": "application/json" }),
      ...(token !== undefined && { authorization: `Bearer ${token}` }),
      ...headers,
    },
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

/** Calls an API that runs at this address. */
export function callerAt(url: string): TestApi["call"] {
  return (method, path, call = {}) => send(url + path, method, call);
}

export async function startTestApi(
  settings: Readonly<Record<string, string>> = {},
): Promise<TestApi> {
  useTestSettings(settings);
  const database = await startTestDatabase();
  const server = await listen(createMainApi(), 0, "127.0.0.1");
  const url = `http://127.0.0.1:${server.port}`;
  return {
    url,
    database,
    call: callerAt(url),
    stop: async () => {
      await server.stop();
      await database.stop();
    },
  };
}
