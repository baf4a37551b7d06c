/*
 * Checks that a stored look falls back axis by axis, that theme shadows come out with the expected
 * numbers, and that text stays readable on its ground in every accent and mode.
 */
import { expect, test } from "vitest";
import { parseStoredLook } from "./storedLook";
import { ACCENTS, type ColorName, resolveTheme } from "./tokens";

test.each([
  [null, "dark", "teal", false],
  ["{broken", "dark", "teal", false],
  ['"light"', "dark", "teal", false],
  ['{"mode":"light","accent":"purple"}', "light", "teal", true],
  ['{"accent":"indigo"}', "dark", "indigo", true],
])("the stored look %s gives %s and %s", (text, mode, accent, chosen) => {
  expect(parseStoredLook(text)).toEqual({ mode, accent, chosen });
});

// After the colour come opacity, radius, offset height and elevation. Elevation is half the
// radius, rounded: 10.4 gives 5.
test.each([
  ["light", "card", "rgb(15, 23, 42)", 0.012, 12, 1, 6],
  ["dark", "card", "rgb(255, 255, 255)", 0.0075, 4, 1, 2],
  ["light", "nav", "rgb(15, 23, 42)", 0.0176, 4, 1, 2],
  ["light", "sheet", "rgb(0, 0, 0)", 0.03675, 10.4, 1, 5],
  ["dark", "button", "rgb(15, 118, 110)", 0.035, 6, 2, 3],
] as const)("the %s %s shadow", (mode, name, color, opacity, radius, height, elevation) => {
  expect(resolveTheme(mode, "teal", "light").shadow[name]).toEqual({
    color,
    opacity: expect.closeTo(opacity, 5),
    radius: expect.closeTo(radius, 5),
    offset: { width: 0, height },
    elevation,
  });
});

/**
 * Takes "#RRGGBB": each channel is scaled to 0..1, made linear and then weighted. White gives 1,
 * black 0.
 */
function luminance(hex: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5]
    .map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255)
    .map((value) => (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4));
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

const TEXT_ON_GROUND: readonly [ColorName, ColorName][] = [
  ["text2", "bg"],
  ["text2", "surface"],
  ["text2OnSurface2", "surface2"],
  ["accent", "accentSoft"],
  ["accent", "bg"],
  ["accent", "amberSoft"],
  ["amber", "amberSoft"],
  ["green", "greenSoft"],
  ["rose", "roseSoft"],
  ["blue", "blueSoft"],
  ["err", "surface"],
  ["onFill", "err"],
  ["onFill", "accent"],
  ["onAccent", "b1"],
  ["onAccent", "bm"],
  ["onAccent", "b2"],
];

test.each(
  ACCENTS.flatMap((accent) => (["light", "dark"] as const).map((mode) => [mode, accent] as const)),
)("text meets WCAG AA contrast in %s %s", (mode, accent) => {
  const { colors } = resolveTheme(mode, accent, "light");
  const tooFaint = TEXT_ON_GROUND.filter((pair) => {
    // Sorting makes the ratio independent of which colour is the text. Black with white gives 1.05
    // / 0.05 = 21; two equal colours give 1 and count as too faint.
    const [darker = 0, lighter = 0] = pair
      .map((name) => luminance(colors[name]) + 0.05)
      .toSorted((a, b) => a - b);
    return lighter / darker < 4.5;
  });
  // Comparing the pairs themselves, not their number, lets a failure name them.
  expect(tooFaint).toEqual([]);
});
