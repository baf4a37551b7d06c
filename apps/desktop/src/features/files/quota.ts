import type { StorageReport } from "@quorvex/contracts/api/files";
import type { Tone } from "@quorvex/ui/tone.ts";

const WARNING_PERCENT = 80;
const DANGER_PERCENT = 95;

/** A quota of 0 counts as one byte, so that any use shows as full. */
export function quotaUse({ used, bytes }: Pick<StorageReport["quota"], "used" | "bytes">): {
  percent: number;
  tone: Tone;
} {
  const percent = Math.min(100, Math.round((used * 100) / (bytes || 1)));
  if (percent >= DANGER_PERCENT) return { percent, tone: "danger" };
  return { percent, tone: percent >= WARNING_PERCENT ? "warning" : "info" };
}
