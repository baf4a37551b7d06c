import { listen } from "../src/platform/requests/httpServer.ts";
import { createMainApi } from "../src/processes/mainApi.ts";
import { startTestAdminApi } from "./adminApi.ts";
import { callerAt } from "./httpCaller.ts";
import { freePort } from "./redis.ts";
import { TRANSFER_SETTINGS } from "./transfers.ts";

export type AdminWithMainApi = Awaited<ReturnType<typeof startAdminWithMainApi>>;

/** The admin API and the main API in the test's own process, on one database. `main` calls the main API. */
export async function startAdminWithMainApi() {
  const port = await freePort();
  const mainUrl = `http://127.0.0.1:${port}`;
  const api = await startTestAdminApi({ ...TRANSFER_SETTINGS, MAIN_API_INTERNAL_URL: mainUrl });
  const server = await listen(await createMainApi(), port, "127.0.0.1");
  return {
    ...api,
    main: { call: callerAt(mainUrl) },
    async stop(): Promise<void> {
      await server.stop();
      await api.stop();
    },
  };
}
