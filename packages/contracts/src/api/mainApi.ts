/** Every route of the main API that a client calls, by feature. The route sweep test reads this table. */
import { modulesApi } from "./modules.ts";
import type { Route } from "./route.ts";

export const MAIN_API = {
  modules: modulesApi,
} satisfies Record<string, Record<string, Route>>;
