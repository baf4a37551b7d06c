/**
 * Gives each tone its Tailwind class for text, for a soft background and for a solid fill. The
 * class names are written whole because Tailwind finds them by scanning the source.
 */
export type Tone = "neutral" | "info" | "success" | "warning" | "danger";

export const TONE_TEXT = {
  neutral: "text-muted",
  info: "text-accent-ink",
  success: "text-success",
  warning: "text-warning",
  danger: "text-danger",
} satisfies Record<Tone, string>;

export const TONE_TINT = {
  neutral: "bg-hover",
  info: "bg-accent-soft",
  success: "bg-success-soft",
  warning: "bg-warning-soft",
  danger: "bg-danger-soft",
} satisfies Record<Tone, string>;

export const TONE_FILL = {
  neutral: "bg-control",
  info: "bg-accent",
  success: "bg-hue-green",
  warning: "bg-hue-yellow",
  danger: "bg-danger-solid",
} satisfies Record<Tone, string>;
