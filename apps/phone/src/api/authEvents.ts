/** The API client never navigates. It reports here, and the layouts route. */
import { createListeners } from "../lib/listeners";

const listeners = {
  signedOut: createListeners(),
  updateRequired: createListeners(),
  /** The employer area needs a fresh authenticator code. */
  mfaRequired: createListeners(),
};

export type AuthEvent = keyof typeof listeners;

export const authEvents = {
  on: (event: AuthEvent, listener: () => void) => listeners[event].add(listener),
  emit: (event: AuthEvent) => listeners[event].emit(),
};
