/*
 * Shows an account's type as a coloured badge, and renders no badge when the type is null.
 */
import { lookOf, StateBadge, type StateLook } from "../../shared/components/StateBadge.tsx";

const TYPES: Record<string, StateLook> = {
  agent: { label: "agent", tone: "info" },
  employer: { label: "employer", tone: "neutral" },
};

export function TypeBadge({ type }: { type: string | null }) {
  return type && <StateBadge {...lookOf(TYPES, type)} />;
}
