import { takeDestination } from "./destination";
import { forgetAllKept } from "./keptWork";
import { markLocked } from "./lock";
import { forgetRoles } from "./role";
import { clearAll } from "./session";
import { clearSession } from "./store";

/** Wipes the session from memory and from the device, and closes the signed-in screens. The caller routes. */
export async function endSession(): Promise<void> {
  clearAll();
  forgetAllKept();
  await clearSession();
  markLocked();
  // After the lock, which a screen with typed work answers by remembering itself.
  takeDestination();
  await forgetRoles();
}
