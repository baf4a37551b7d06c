import { router } from "expo-router";
import { PATHS } from "../../lib/paths";

let isOpen = false;

/** Several calls are usually refused together. They share one code screen. */
export function openEmployerAccess(): void {
  if (isOpen) return;
  isOpen = true;
  router.push(PATHS.totp);
}

export function markEmployerAccessClosed(): void {
  isOpen = false;
}
