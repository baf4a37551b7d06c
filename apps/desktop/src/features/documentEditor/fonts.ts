/** Font classes, such as `font-['Times_New_Roman']`, and the inline family that goes with each. */
const SERIF = new Set(["ui-serif", "Georgia", "Cambria", "Times New Roman", "Times", "serif"]);
const MONOSPACE = new Set([
  "ui-monospace",
  "SFMono-Regular",
  "Menlo",
  "Monaco",
  "Consolas",
  "Liberation Mono",
  "Courier New",
  "monospace",
]);

const NAMES = [
  "ui-sans-serif",
  "system-ui",
  "sans-serif",
  "Apple Color Emoji",
  "Segoe UI Emoji",
  "Segoe UI Symbol",
  "Noto Color Emoji",
  ...SERIF,
  ...MONOSPACE,
];

export const fontFamilies = NAMES.map((label) => ({
  label,
  value: `font-['${label.replaceAll(" ", "_")}']`,
  preview: `Aa Bb Cc (${label})`,
}));

export function extractFontInfo(fontClass: string) {
  const fontName = /font-\['([^']+)'\]/u.exec(fontClass)?.[1]?.replaceAll("_", " ") ?? null;
  if (fontName && SERIF.has(fontName)) return { fontName, generic: "serif" };
  return { fontName, generic: fontName && MONOSPACE.has(fontName) ? "monospace" : "sans-serif" };
}

/** The value for `font-family`; "" if the text holds no font class. */
export function inlineFamily(fontClass: string): string {
  const { fontName, generic } = extractFontInfo(fontClass);
  if (!fontName) return "";
  return `${fontName.includes(" ") ? `"${fontName}"` : fontName}, ${generic}`;
}
