import { takeDestination } from "./destination";
import { markLocked } from "./lock";
import { forgetRoles } from "./role";
import { clearAll } from "./session";
import { clearSession } from "./store";

/** Wipes the session from memory and from the device, and closes the signed-in screens. The caller routes. */
export async function endSession(): Promise<void> {
  clearAll();
  await clearSession();
  takeDestination();
  markLocked();
  await forgetRoles();
}
