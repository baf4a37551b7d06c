import { Avatar } from "@quorvex/ui/Avatar";
import { usePresence } from "../presence/presence.ts";

const TONES = { online: "success", away: "warning", offline: "neutral" } as const;

/** A colleague's initials, with a presence dot if the signed-in person may see it. */
export function PersonAvatar({
  id,
  name,
  size,
}: {
  id?: string;
  name: string;
  size?: "sm" | "md" | "lg";
}) {
  const state = usePresence().people[id ?? ""]?.state;
  return <Avatar name={name} size={size} status={state && TONES[state]} />;
}
