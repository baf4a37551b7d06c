import { type Accent, ACCENTS, type Mode, MODES } from "./tokens";

export const DEFAULT_MODE: Mode = "dark";
export const DEFAULT_ACCENT: Accent = "teal";

export interface Look {
  mode: Mode;
  accent: Accent;
}

/** Each axis is checked on its own. `chosen` is true if either was valid. */
export function parseStoredLook(text: string | null): Look & { chosen: boolean } {
  let stored: Partial<Record<keyof Look, unknown>> | null = null;
  try {
    stored = JSON.parse(text ?? "null") as Partial<Look> | null;
  } catch {
    // A damaged value counts as no value.
  }
  const mode = MODES.find((one) => one === stored?.mode);
  const accent = ACCENTS.find((one) => one === stored?.accent);
  return {
    mode: mode ?? DEFAULT_MODE,
    accent: accent ?? DEFAULT_ACCENT,
    chosen: Boolean(mode ?? accent),
  };
}
