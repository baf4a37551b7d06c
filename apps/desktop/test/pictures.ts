/** Compares pictures of a document. Page breaks and anti-aliasing differ, so it compares bands of ink. */
import { execFile } from "node:child_process";
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { ROOT } from "@quorvex/test-kit/buildOnce";
import type { Page } from "playwright-core";

/** Rows of pixels with ink, between blank rows: a line of text, a table, a card or an image. */
export interface Band {
  left: number;
  right: number;
  height: number;
  /** The blank rows above it; null for the first band of a picture. */
  gap: number | null;
  /** How much of red, green and blue its ink takes from the white, in full pixels. */
  ink: number[];
}

const TOLERANCE_PX = 3;
const INK_TOLERANCE = 0.2;
const SCREENSHOTS = join(ROOT, ".screenshots/desktop");

/** A PNG of each page's printed area, at the screen's resolution. */
export async function picturesOfPdf(pdf: Buffer, password = ""): Promise<Buffer[]> {
  const folder = await mkdtemp(join(tmpdir(), "quorvex-pages-"));
  try {
    await writeFile(join(folder, "in.pdf"), pdf);
    const area = "-png -r 96 -x 92 -y 96 -W 618 -H 934".split(" ");
    await promisify(execFile)("pdftoppm", [...area, "-upw", password, "in.pdf", "page"], {
      cwd: folder,
    });
    const names = (await readdir(folder)).filter((name) => name.endsWith(".png")).toSorted();
    return await Promise.all(names.map((name) => readFile(join(folder, name))));
  } finally {
    await rm(folder, { recursive: true });
  }
}

/** Runs in the page, which can decode a PNG. */
async function findBands(base64: string): Promise<Band[]> {
  const image = new Image();
  image.src = `data:image/png;base64,${base64}`;
  await image.decode();
  const { width, height } = image;
  const pen = new OffscreenCanvas(width, height).getContext("2d");
  if (!pen) throw new Error("no canvas");
  pen.drawImage(image, 0, 0);
  const { data } = pen.getImageData(0, 0, width, height);
  const bands: Band[] = [];
  let lastInkRow = -Infinity;
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const pixel = data.subarray((y * width + x) * 4, (y * width + x) * 4 + 3);
      if (Math.min(...pixel) > 240) continue;
      if (y - lastInkRow > 2) {
        const gap = bands.length > 0 ? y - lastInkRow : null;
        bands.push({ left: x, right: x, height: 1, gap, ink: [0, 0, 0] });
        lastInkRow = y;
      }
      const band = bands.at(-1) as Band;
      band.height += y - lastInkRow;
      lastInkRow = y;
      band.left = Math.min(band.left, x);
      band.right = Math.max(band.right, x);
      band.ink = band.ink.map((sum, channel) => sum + 1 - (pixel[channel] ?? 0) / 255);
    }
  }
  return bands;
}

/** Also saves the pictures among the screenshots. */
export async function bandsOf(page: Page, name: string, pictures: Buffer[]): Promise<Band[]> {
  await mkdir(SCREENSHOTS, { recursive: true });
  const pages = pictures.map(async (picture, index) => {
    await writeFile(join(SCREENSHOTS, `${name}-${index + 1}.png`), picture);
    return page.evaluate(findBands, picture.toString("base64"));
  });
  return (await Promise.all(pages)).flat();
}

function isAlike(one: Band, other: Band | undefined): boolean {
  if (!other) return false;
  const isInPlace = (["left", "right", "height", "gap"] as const).every((measure) => {
    const [a, b] = [one[measure], other[measure]];
    return a === null || b === null || Math.abs(a - b) <= TOLERANCE_PX;
  });
  const most = Math.max(...one.ink);
  const hasSameInk = one.ink.every(
    (ink, channel) => Math.abs(ink - (other.ink[channel] ?? 0)) <= most * INK_TOLERANCE,
  );
  return isInPlace && hasSameInk;
}

/** Empty if the two look alike. */
export function differences(expected: Band[], actual: Band[]): string[] {
  const text = (band?: Band) => JSON.stringify(band && { ...band, ink: band.ink.map(Math.round) });
  const found = expected.flatMap((band, index) =>
    isAlike(band, actual[index]) ? [] : [`band ${index}: ${text(band)} is ${text(actual[index])}`],
  );
  return actual.length > expected.length ? [...found, "extra bands at the end"] : found;
}
