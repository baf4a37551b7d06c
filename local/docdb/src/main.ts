/*
 * Starts a server from command line options, prints its address, and closes it on SIGTERM or
 * SIGINT.
 */
import { parseArgs } from "node:util";
import { start } from "./index.ts";

/** `--port`, `--host`, `--dir <folder>` and `--auth`; prints its address once it can be reached. */
const { values } = parseArgs({
  options: {
    port: { type: "string", default: "27017" },
    host: { type: "string", default: "127.0.0.1" },
    dir: { type: "string" },
    auth: { type: "boolean", default: false },
  },
});

try {
  const { dir, host, auth } = values;
  // Omits `dir` altogether when it is missing or empty.
  const server = await start({ port: Number(values.port), host, auth, ...(dir && { dir }) });
  for (const signal of ["SIGTERM", "SIGINT"] as const) {
    process.once(signal, () => void server.close());
  }
  console.log(server.uri);
} catch (error) {
  console.error(`[docdb] ${error instanceof Error ? error.message : String(error)}`);
  // A failed start ends with code 1, its message on stderr and no address on stdout.
  process.exitCode = 1;
}
