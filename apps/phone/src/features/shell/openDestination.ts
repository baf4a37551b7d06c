import { router } from "expo-router";
import { resetTo } from "../../lib/navigation";
import { peekRole } from "../../session/role";
import { activeTabFor, roleFor } from "./tabs";

/** Follows a link that waited for the unlock. A tab replaces the home; any other screen opens above it. */
export function openDestination(path: string): void {
  const isTab = activeTabFor(path, roleFor(path, peekRole())) !== null;
  if (isTab) resetTo(path);
  else router.push(path);
}
