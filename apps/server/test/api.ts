/** Runs the main API in the test's process, on a free port and with a new database. */
import { promisify } from "node:util";
import { createMainApi } from "../src/processes/mainApi.ts";
import { type ListeningServer, listen } from "../src/platform/requests/httpServer.ts";
import { startTestDatabase, type TestDatabase } from "./database.ts";
import { type Caller, callerAt } from "./httpCaller.ts";
import { loadTestSettings } from "./settings.ts";

export type { Answer } from "./httpCaller.ts";

export interface TestApi {
  url: string;
  database: TestDatabase;
  call: Caller;
  /** How many connections clients have to this API. */
  connections(): Promise<number>;
  stop(): Promise<void>;
}

export const connectionsTo = ({ server }: ListeningServer) =>
  promisify(server.getConnections.bind(server));

export async function startTestApi(
  settings: Readonly<Record<string, string>> = {},
): Promise<TestApi> {
  loadTestSettings(settings);
  const database = await startTestDatabase();
  const server = await listen(await createMainApi(), 0, "127.0.0.1");
  const url = `http://127.0.0.1:${server.port}`;
  return {
    url,
    database,
    call: callerAt(url),
    connections: connectionsTo(server),
    stop: async () => {
      await server.stop();
      await database.stop();
    },
  };
}
