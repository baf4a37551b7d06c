import { Badge } from "@quorvex/ui/Badge";
import type { Tone } from "@quorvex/ui/tone.ts";

export interface StateLook {
  label: string;
  /** "outline" is for a state that needs nobody's attention any more. */
  tone: Tone | "outline";
}

/** The look of `state` in `table`. An unknown state shows its stored value. */
export function lookOf(table: Readonly<Record<string, StateLook>>, state: string): StateLook {
  return (Object.hasOwn(table, state) && table[state]) || { label: state, tone: "outline" };
}

export function StateBadge({ label, tone }: StateLook) {
  if (tone === "outline") return <Badge className="border bg-transparent">{label}</Badge>;
  return <Badge tone={tone}>{label}</Badge>;
}
