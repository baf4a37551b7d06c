import { type Caller, callerAt } from "@quorvex/server/test/httpCaller";
import { inDatabase } from "@quorvex/server/test/inDatabase";
import { loadTestSettings } from "@quorvex/server/test/settings";
import type { Panel } from "./panel.ts";

/** Runs the server's test fixtures (`@quorvex/server/test/casework`) on the panel's database and main API. */
export function withFixtures<Made>(
  { system }: Panel,
  make: (mainApi: { call: Caller }) => Promise<Made>,
): Promise<Made> {
  loadTestSettings();
  return inDatabase(system, () => make({ call: callerAt(system.apiUrl) }));
}
