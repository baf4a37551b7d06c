/*
 * Reads the theme colours out of `tokens.css` as text and works out the contrast of each listed
 * pair, once for light and once for dark. Pairs below their minimum are gathered by name, so one
 * run reports them all.
 */
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";

const css = readFileSync(new URL("tokens.css", import.meta.url), "utf8");
const SURFACES = ["canvas", "surface", "raised", "sunken"];
const TINTS = ["hover", "accent-soft", "success-soft", "warning-soft", "danger-soft"];

/** Foregrounds, the backgrounds that they stand on, and the contrast that WCAG 2.2 AA asks for. */
const PAIRS: [string[], string[], number][] = [
  [["ink", "muted", "subtle", "accent-ink"], [...SURFACES, ...TINTS], 4.5],
  [["success", "warning", "danger"], [...SURFACES, ...TINTS], 4.5],
  [["white"], ["accent", "accent-hover", "danger-solid"], 4.5],
  [["control", "focus"], ["surface"], 3],
];

/**
 * A missing colour gives NaN here, not 0: `parseInt` of an empty slice is NaN, and the defaults
 * replace only `undefined`.
 */
function luminance(hex = ""): number {
  const [red = 0, green = 0, blue = 0] = [0, 2, 4]
    .map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255)
    .map((part) => (part <= 0.040_45 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4));
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

test.for(["light", "dark"])("the %s tokens have enough contrast", (theme) => {
  const block = css.split(`\n.${theme} {`)[1]?.split("}")[0] ?? "";
  const level = (name: string) =>
    luminance(name === "white" ? "ffffff" : new RegExp(`--${name}: #(\\w+)`).exec(block)?.[1]) +
    0.05;
  const contrast = (a: string, b: string) => Math.max(level(a) / level(b), level(b) / level(a));

  // The comparison is negated so that NaN counts as failing. Written as `<`, a missing or misspelt
  // token would pass unnoticed.
  const failing = PAIRS.flatMap(([fronts, backs, least]) =>
    fronts.flatMap((front) =>
      backs
        .filter((back) => !(contrast(front, back) >= least))
        .map((back) => `${front} on ${back}`),
    ),
  );
  expect(failing).toEqual([]);
});
