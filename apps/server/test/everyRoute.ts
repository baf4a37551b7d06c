/** Loads the routes of the APIs and ends, so that Node.js keeps what it has compiled: see `scripts/dev/compileCache.ts`. */
import { createMainApi } from "../src/processes/mainApi.ts";
import { ALL_ROUTES, loadTestSettings } from "./settings.ts";

loadTestSettings(ALL_ROUTES);
await createMainApi();
process.exit();
