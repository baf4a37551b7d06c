/** The real admin API on a free port, in the test's own process, and administrators who call it. */
import { ADMIN_API_PREFIX, type AdminRole } from "@quorvex/contracts/api/admin/shared";
import { createAdminApi } from "../src/admin/app.ts";
import { hashAdminPassword } from "../src/admin/auth/account.ts";
import { signAccessToken } from "../src/admin/auth/jwt.ts";
import { loadAdminSettings } from "../src/admin/config.ts";
import * as redis from "../src/admin/pipeline/redis.ts";
import { listen } from "../src/platform/requests/httpServer.ts";
import { AdminAuditLogs } from "../src/records/admin/adminAuditLogs.ts";
import { AdminUsers } from "../src/records/admin/adminUsers.ts";
import { ADMIN_PASSWORD, ADMIN_TEST_VALUES, newClientAddress } from "./adminProcess.ts";
import { startTestDatabase } from "./database.ts";
import { type Answer, type Caller, callerAt } from "./httpCaller.ts";
import { testEnvironment } from "./settings.ts";

export { ADMIN_PASSWORD } from "./adminProcess.ts";

export interface TestAdmin {
  id: string;
  email: string;
  token: string;
  /** Calls the API as this administrator. Paths are relative to `/api/v1`. */
  call(method: string, path: string, body?: unknown): Promise<Answer>;
}

export type TestAdminApi = Awaited<ReturnType<typeof startTestAdminApi>>;

/** "409 EMAIL_TAKEN" for a refusal, "200" for a success. */
export function outcomeOf({ status, body }: Answer): string {
  return [status, body.error?.code].filter(Boolean).join(" ");
}

/** The audit rows of one record, oldest first. */
export function auditRowsOf(entityId: string) {
  return AdminAuditLogs.find({ entityId }).sort({ _id: 1 }).lean();
}

let admins = 0;

/** A new administrator, whose password is `ADMIN_PASSWORD`, with a valid access token. */
export async function makeSignedInAdmin(role: AdminRole = "super_admin") {
  admins += 1;
  const [email, name] = [`${role}.${admins}@quorvex.example`, `Admin ${admins}`];
  const passwordHash = await hashAdminPassword(ADMIN_PASSWORD);
  const id = String((await AdminUsers.create({ email, name, role, passwordHash }))._id);
  return { id, email, token: await signAccessToken({ sub: id }) };
}

export async function startTestAdminApi(settings: Readonly<Record<string, string>> = {}) {
  const database = await startTestDatabase();
  loadAdminSettings(
    testEnvironment({ ...ADMIN_TEST_VALUES, MONGODB_URI: database.uri, ...settings }),
  );
  const server = await listen(createAdminApi(), 0, "127.0.0.1");
  const url = `http://127.0.0.1:${server.port}${ADMIN_API_PREFIX}`;
  // Each call sends a new client address, so only a test that sets its own reaches a rate limit.
  const call: Caller = (method, path, { headers, ...rest } = {}) =>
    callerAt(url)(method, path, { ...rest, headers: { ...newClientAddress(), ...headers } });

  return {
    url,
    database,
    call,
    async addAdmin(role?: AdminRole): Promise<TestAdmin> {
      const admin = await makeSignedInAdmin(role);
      const { token } = admin;
      return { ...admin, call: (method, path, body) => call(method, path, { token, body }) };
    },
    async stop(): Promise<void> {
      await server.stop();
      await redis.close();
      await database.stop();
    },
  };
}
