/** Turns a CSS box shadow into a single soft shadow without spread. */

export interface Shadow {
  color: string;
  opacity: number;
  radius: number;
  offset: { width: number; height: number };
  elevation: number;
}

const GLOW = "var(--glow)";
const COLOR = /#[\da-f]{3,8}|rgba?\([^)]*\)/iu;

function splitColor(color: string): { color: string; alpha: number } {
  if (color.startsWith("#")) return { color, alpha: 1 };
  const [red, green, blue, alpha = "1"] = color.match(/[\d.]+/gu) ?? [];
  return { color: `rgb(${red}, ${green}, ${blue})`, alpha: Number(alpha) };
}

/** A negative spread holds the shadow in: it is folded into a smaller radius, opacity and offset. */
export function parseShadow(css: string, glowColor?: string): Shadow {
  const isGlow = css.includes(GLOW);
  const [layer = ""] = css.replace(GLOW, glowColor ?? GLOW).split(/(?<=\)),/u);
  const { color, alpha } = splitColor(COLOR.exec(layer)?.[0] ?? "#000000");
  const lengths = layer.replace(COLOR, "").match(/-?[\d.]+/gu) ?? [];
  const [x = 0, y = 0, blur = 0, spread = 0] = lengths.map(Number);
  const contain = Math.min(Math.max(1 + spread / Math.max(blur, 1), 0.3), 1);
  const radius = Math.max(isGlow ? 6 : 4, blur / 2 + spread * 0.8);
  return {
    color,
    opacity: alpha * contain * (isGlow ? 0.2 : 0.15),
    radius,
    offset: { width: x, height: Math.max(1, Math.round(y * contain * (isGlow ? 0.4 : 0.08))) },
    elevation: Math.max(1, Math.round(radius / 2)),
  };
}

/** `color` is "#RRGGBB" or "rgb(r, g, b)". */
export function withAlpha(color: string, alpha: number): string {
  if (!color.startsWith("#")) return color.replace("rgb(", "rgba(").replace(")", `, ${alpha})`);
  return (
    color +
    Math.round(alpha * 255)
      .toString(16)
      .padStart(2, "0")
  );
}

/** The value for a `boxShadow` style, which iOS, Android and the web all draw. */
export function boxShadowOf({ color, opacity, radius, offset }: Shadow): string {
  return `${offset.width}px ${offset.height}px ${radius * 2}px ${withAlpha(color, opacity)}`;
}
