import { logFor } from "../../platform/log.ts";
import { R } from "./rooms.ts";
import { emitter, localServer } from "./toRooms.ts";

/**
 * Closes every live connection of a person on every API process, so that the client reconnects and is
 * authenticated again. Does nothing in a process without a socket server.
 */
export async function dropUser(personId: string): Promise<void> {
  const server = localServer();
  if (!server || !personId) return;
  try {
    // This process first: the request to the others goes through Redis, which may be away.
    server.local.in(R.user(personId)).disconnectSockets(true);
    server.in(R.user(personId)).disconnectSockets(true);
  } catch (error) {
    logFor("realtime.dropUser").error(personId, error);
  }
}

/** As `dropUser`, but it also works in the worker, which has no socket server. */
export async function dropUserEverywhere(personId: string): Promise<void> {
  if (localServer()) return dropUser(personId);
  try {
    emitter()?.in(R.user(personId)).disconnectSockets(true);
  } catch (error) {
    logFor("realtime.dropUser").error(personId, error);
  }
}
