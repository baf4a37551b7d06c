/**
 * Notices that somebody else has changed a list or a text since a client loaded it. The client sends a digest
 * of what it had loaded, and the server compares it with what is stored.
 */
import type { Refusal } from "@quorvex/contracts/refusal";

export const CHANGED_MEANWHILE: Refusal = {
  code: "CHANGED_MEANWHILE",
  tr: "Bu sırada başka biri bunu değiştirdi",
  en: "Somebody has changed this meanwhile",
};

function isFilled(value: unknown): boolean {
  return value !== undefined && value !== null && value !== "";
}

/** A record read over HTTP can have its keys in another order, and lack the empty ones. */
function withSortedKeys(_key: string, value: unknown): unknown {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return value;
  const filled = Object.entries(value).filter(([, one]) => isFilled(one));
  return Object.fromEntries(filled.toSorted(([a], [b]) => (a < b ? -1 : 1)));
}

/** A 64-bit hash. It only has to be short and the same on both sides: it protects nothing. */
function hashOf(text: string): string {
  let [high, low] = [0xdeadbeef, 0x41c6ce57];
  for (let index = 0; index < text.length; index += 1) {
    const code = text.charCodeAt(index);
    high = Math.imul(high ^ code, 0x9e3779b1);
    low = Math.imul(low ^ code, 0x5f356495);
  }
  // Mixes the upper bits into the lower ones, which the loop alone would leave weak.
  const mixed = (one: number, other: number) =>
    Math.imul(one ^ (one >>> 16), 0x85ebca6b) ^ Math.imul(other ^ (other >>> 13), 0xc2b2ae35);
  return [mixed(high, low), mixed(low, high)]
    .map((part) => (part >>> 0).toString(16).padStart(8, "0"))
    .join("");
}

export function digestOf(value: unknown): string {
  return hashOf(JSON.stringify(isFilled(value) ? value : null, withSortedKeys));
}

interface Save {
  /** As the client sent it. Older desktops send none (`savesWithoutDigest`). */
  loadedDigest: unknown;
  stored: unknown;
  /** What would be stored. */
  wanted: unknown;
}

/** False also if the same save comes again because its answer was lost. */
export function isChangedMeanwhile({ loadedDigest, stored, wanted }: Save): boolean {
  if (loadedDigest === undefined) return false;
  const storedDigest = digestOf(stored);
  return loadedDigest !== storedDigest && storedDigest !== digestOf(wanted);
}
