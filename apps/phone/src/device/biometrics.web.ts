/*
 * Answers no to everything: no prompt, no sensor, and each confirmation fails without rejecting.
 */
import type * as Native from "./biometrics";

export const biometrics: typeof Native.biometrics = {
  hasPrompt: false,
  isAvailable: () => Promise.resolve(false),
  confirm: () => Promise.resolve(false),
};
