/** Starts the object store by itself: `--port`, `--dir`. */
import { parseArgs } from "node:util";
import { startObjectStore } from "./objectStore.ts";

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "9100" },
    dir: { type: "string", default: ".data/objects" },
  },
});
const store = await startObjectStore({ dir: values.dir, port: Number(values.port) });
console.log(`object store at ${store.url}`);
/**
 * Exits only after the store has stopped.
 */
const shutDown = (): void => void store.stop().then(() => process.exit(0));
// Each handler runs once; a second signal of the same kind then ends the process at once, even if
// stopping hangs.
process.once("SIGTERM", shutDown);
process.once("SIGINT", shutDown);
