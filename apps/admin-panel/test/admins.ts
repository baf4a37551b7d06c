/** Administrators for a browser test, one for each role, created through the API. */
import type { AdminRole } from "@quorvex/contracts/api/admin/shared";
import {
  ADMIN_PASSWORD,
  ADMIN_TEST_VALUES,
  newClientAddress,
} from "@quorvex/server/test/adminProcess";
import { type Answer, callerAt } from "@quorvex/server/test/httpCaller";

export interface Login {
  email: string;
  password: string;
}

export function adminsOf(apiUrl: string) {
  const api = callerAt(apiUrl);
  const seeded = { email: ADMIN_TEST_VALUES.SEED_ADMIN_EMAIL, password: ADMIN_PASSWORD };
  const logins = new Map<AdminRole, Promise<Login>>([["super_admin", Promise.resolve(seeded)]]);

  /** Signs in for each call, so that a short token lifetime doesn't matter. */
  async function send(
    method: string,
    path: string,
    body?: unknown,
    as: AdminRole = "super_admin",
  ): Promise<Answer> {
    const headers = newClientAddress();
    const session = await api("POST", "/auth/login", { body: await loginOf(as), headers });
    return api(method, path, { body, headers, token: session.body.data.accessToken });
  }

  /** Returns the answer's `data`, and throws on a refusal. */
  async function call(...request: Parameters<typeof send>): Promise<Answer["body"]> {
    const { status, body } = await send(...request);
    if (status >= 400) throw new Error(`${request[1]}: ${status} ${JSON.stringify(body)}`);
    return body.data;
  }

  async function create(role: AdminRole): Promise<Login> {
    const login = { email: `the.${role}@quorvex.example`, password: ADMIN_PASSWORD };
    const name = role === "viewer" ? "Vera Okafor" : "Adam Whitlock";
    await call("POST", "/admins", { ...login, name, role });
    return login;
  }

  function loginOf(role: AdminRole): Promise<Login> {
    const login = logins.get(role) ?? create(role);
    logins.set(role, login);
    return login;
  }

  return { send, call, loginOf };
}
