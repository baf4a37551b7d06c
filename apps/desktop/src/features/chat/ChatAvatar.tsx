/*
 * Draws the avatar for a chat, with presence given both as a tooltip and as text for screen
 * readers.
 */
import { IconTile } from "@quorvex/ui/IconTile";
import { Users } from "lucide-react";
import { PersonAvatar } from "../../shared/components/PersonAvatar.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { usePresence } from "../../shared/presence/presence.ts";
import { presenceLabel } from "../../shared/presence/presenceLabel.ts";
import { texts } from "./texts.ts";

/** A person with their presence, or the team's symbol when there is no id. */
export function ChatAvatar({ id, name }: { id: string | null; name: string }) {
  // Both hooks run before the early return, because React needs the same hooks in each render.
  // Without an id the lookup uses an empty key and its result is not shown.
  const presence = presenceLabel(usePresence().people[id ?? ""], useT(texts));
  if (!id) return <IconTile icon={Users} className="size-8 rounded-full" />;
  return (
    <span title={presence} className="relative flex">
      <PersonAvatar id={id} name={name} />
      <span className="sr-only">{presence}</span>
    </span>
  );
}
