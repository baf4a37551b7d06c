import type { PresenceState } from "@quorvex/contracts/live";
import { Dot } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { Scroller } from "@quorvex/ui/Scroller";
import type { Tone } from "@quorvex/ui/tone.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { usePresence } from "../../shared/presence/presence.ts";
import { presenceLabel, presenceSummary } from "../../shared/presence/presenceLabel.ts";
import { useRealtimeStatus } from "../../shared/realtime/useLive.ts";
import { texts } from "./texts.ts";

const PRESENCE_TONES: Record<PresenceState, Tone> = {
  online: "success",
  away: "warning",
  offline: "neutral",
};

export function PresenceBadge({ compact = false }: { compact?: boolean }) {
  const t = useT(texts);
  const snapshot = usePresence();
  const isConnected = useRealtimeStatus() === "connected";
  if (!snapshot.canSeeTeam) return null;
  const { ownState, others, count } = presenceSummary(snapshot, isConnected, t.language);

  return (
    <section
      aria-label={t("presence.title")}
      title={t("presence.title")}
      className={cn("text-xs text-muted", !compact && "px-3")}
    >
      <p className={cn("flex items-center gap-2 font-medium", compact && "justify-center")}>
        <Dot tone={isConnected ? "success" : "neutral"} />
        {compact && <span aria-hidden>{count}</span>}
        <span className={cn(compact && "sr-only")}>{t("presence.badge", { count })}</span>
      </p>
      {!compact && (
        <Scroller className="mt-1.5 max-h-20 [@media(height<700px)]:hidden">
          <ul>
            <PersonRow
              state={ownState}
              name={t("presence.self")}
              detail={t(isConnected ? `presence.${ownState}` : "presence.notConnected")}
            />
            {others.map((person) => (
              <PersonRow
                key={person.id}
                state={person.state}
                name={person.name}
                detail={presenceLabel(person, t)}
              />
            ))}
          </ul>
        </Scroller>
      )}
    </section>
  );
}

function PersonRow(props: { state: PresenceState; name: string; detail: string }) {
  return (
    <li className="flex h-5 items-center gap-2">
      <Dot tone={PRESENCE_TONES[props.state]} className="mx-px size-1.5" />
      <span className="mr-auto max-w-28 shrink-0 truncate">{props.name}</span>
      <span title={props.detail} className="truncate text-2xs text-subtle">
        {props.detail}
      </span>
    </li>
  );
}
