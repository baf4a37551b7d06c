/** Resolves a look (mode and accent) and the design tokens into the `Theme` that screens read. */
import { tokens } from "./design";
import { parseShadow } from "./shadows";

export const MODES = ["light", "dark", "system"] as const;
export const ACCENTS = ["indigo", "teal"] as const;

export type Mode = (typeof MODES)[number];
export type Accent = (typeof ACCENTS)[number];
export type Scheme = "light" | "dark";
export type TextRole = keyof typeof tokens.type;

/** Each weight is a font of its own. A `fontWeight` on top of one would be synthesised, so none is ever set. */
const FACES = {
  400: "PlusJakartaSans_400Regular",
  500: "PlusJakartaSans_500Medium",
  600: "PlusJakartaSans_600SemiBold",
  700: "PlusJakartaSans_700Bold",
  800: "PlusJakartaSans_800ExtraBold",
} as const;

export type Weight = keyof typeof FACES;

interface RoleToken {
  size: number;
  line?: number;
  weight: Weight;
  letterSpacing?: number;
}

/**
 * In em, so it grows with the font size. A role that brings its own `letterSpacing` replaces it,
 * also with 0.
 */
const BASE_LETTER_SPACING_EM = -0.01;

/**
 * Turns the em spacing into the absolute number that the style needs, rounded to two decimals: at
 * size 16 the default gives -0.01 * 16 = -0.16. Without `line` the `lineHeight` key is left out
 * entirely, not set to undefined.
 */
function textStyle({ size, line, weight, letterSpacing = BASE_LETTER_SPACING_EM }: RoleToken) {
  return {
    fontFamily: FACES[weight] as string,
    fontSize: size,
    letterSpacing: Math.round(letterSpacing * size * 100) / 100,
    ...(line !== undefined && { lineHeight: line }),
  };
}

/**
 * Built once when the module loads and shared by all themes, so nobody may change a style in
 * place. The cast brings back the role names, which `Object.fromEntries` widens to plain strings.
 */
const TYPE = Object.fromEntries(
  Object.entries(tokens.type).map(([role, token]) => [role, textStyle(token)]),
) as Record<TextRole, ReturnType<typeof textStyle>>;

/**
 * In the light scheme `nav` and `navCss` come from the same string. In the dark one they come from
 * two different tokens, so a change to one doesn't reach the other.
 */
function shadowsOf(scheme: Scheme, glow: string) {
  const { shadow, shadowStrings } = tokens;
  const isDark = scheme === "dark";
  const cardCss: string = isDark ? shadow.cardDark : shadow.cardLight;
  const navCss: string = isDark ? shadow.navDarkBar : shadow.navLight;
  return {
    card: parseShadow(cardCss),
    cardCss,
    nav: parseShadow(isDark ? shadow.navDark : shadow.navLight),
    navCss,
    button: parseShadow(shadowStrings.button, glow),
    logoXl: parseShadow(shadowStrings.logoXl),
    logoMd: parseShadow(shadowStrings.logoMd),
    sheet: parseShadow(shadowStrings.bsheet),
  };
}

export function resolveTheme(mode: Mode, accent: Accent, systemScheme: Scheme) {
  // Only `scheme` is settled here. The returned `mode` can still be "system", so code that needs
  // light or dark has to read `scheme`.
  const scheme: Scheme = mode === "system" ? systemScheme : mode;
  // `glow` is taken out first because it only tints the button's shadow. Left in, it would become
  // a colour name of the theme.
  const { glow, ...accentColors } = tokens.accent[accent][scheme];
  // The later spread wins, so an accent colour replaces a scheme colour of the same name.
  const colors = { ...tokens[scheme], ...accentColors, onAccent: tokens.onAccent };
  const { brand, font, radius, size, border, opacity, space } = tokens;
  return {
    scheme,
    mode,
    accent,
    colors: colors as Record<keyof typeof colors, string>,
    gradient: {
      colors: [colors.b1, colors.bm, colors.b2] as string[],
      locations: tokens.stops.map((percent) => percent / 100),
      start: { x: 0, y: 0 },
      end: { x: 1, y: 1 },
    },
    type: TYPE,
    faces: FACES,
    shadow: shadowsOf(scheme, glow),
    brand,
    font,
    radius,
    size,
    border,
    opacity,
    space,
  };
}

export type Theme = ReturnType<typeof resolveTheme>;
export type ColorName = keyof Theme["colors"];

export type Tone = "violet" | "amber" | "blue" | "green" | "rose" | "muted";

/** The fill and glyph colours of icon tiles. "violet" is the accent's own pair, whichever accent is chosen. */
export function toneColors({
  colors,
}: Theme): Record<Tone, { bg: string; fg: string; border?: string }> {
  // Only "muted" has a border. Callers must expect `border` to be undefined for the other tones.
  return {
    violet: { bg: colors.accentSoft, fg: colors.accent },
    amber: { bg: colors.amberSoft, fg: colors.amber },
    blue: { bg: colors.blueSoft, fg: colors.blue },
    green: { bg: colors.greenSoft, fg: colors.green },
    rose: { bg: colors.roseSoft, fg: colors.rose },
    muted: { bg: colors.surface, fg: colors.text2, border: colors.line },
  };
}
