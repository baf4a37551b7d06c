/** Draws the images in `assets` from the brand mark. Run it again after `LOGO` has changed. */
import { fileURLToPath } from "node:url";
import { launchBrowser } from "@quorvex/test-kit/browser";
import { LOGO } from "../src/components/icons/icons.ts";
import { tokens } from "../src/theme/design.ts";

const { b1, bm, b2 } = tokens.accent.indigo.light;
const WHITE = tokens.onAccent;

/** `share` is the part of the image's width that the mark's grid takes. */
const IMAGES = [
  {
    name: "icon",
    side: 1024,
    share: 0.64,
    ink: WHITE,
    ground: `background: linear-gradient(135deg, ${b1}, ${bm} 55%, ${b2})`,
  },
  // Android's masks keep only the middle two thirds.
  { name: "adaptive-icon", side: 1024, share: 0.44, ink: WHITE, ground: "" },
  { name: "notification-icon", side: 96, share: 0.96, ink: WHITE, ground: "" },
  {
    name: "launch",
    side: 512,
    share: 0.64,
    ink: b1,
    ground: `background: ${WHITE}; border-radius: 32%`,
  },
];

function htmlOf({ side, share, ink, ground }: (typeof IMAGES)[number]): string {
  const { cx, cy, r } = LOGO.dot;
  return `<body style="margin: 0"><div style="width: ${side}px; height: ${side}px; display: grid; place-items: center; ${ground}">
    <svg viewBox="0 0 32 32" width="${side * share}">
      <path d="${LOGO.stem}" fill="none" stroke="${ink}" stroke-width="${LOGO.strokeWidth}" stroke-linecap="round" stroke-linejoin="round"/>
      <circle cx="${cx}" cy="${cy}" r="${r}" fill="${ink}"/>
    </svg></div></body>`;
}

const browser = await launchBrowser();
await Promise.all(
  IMAGES.map(async (image) => {
    const page = await browser.newPage({ viewport: { width: image.side, height: image.side } });
    await page.setContent(htmlOf(image));
    const path = fileURLToPath(new URL(`../assets/${image.name}.png`, import.meta.url));
    // The App Store refuses an icon with an alpha channel.
    await page.screenshot({ path, omitBackground: image.name !== "icon" });
  }),
);
await browser.close();
