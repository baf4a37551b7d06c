/** Numbers are written the British way in both languages, like the money beside them. */
import { NO_VALUE } from "./money.ts";

const SIZE_UNITS = ["B", "KB", "MB", "GB", "TB"];

/** "1,234.5": at most `decimals` places, without trailing zeros. */
export function formatNumber(value: number | null | undefined, decimals = 2): string {
  if (typeof value !== "number" || !Number.isFinite(value)) return NO_VALUE;
  return value.toLocaleString("en-GB", {
    maximumFractionDigits: decimals,
    signDisplay: "negative",
  });
}

/** "12.5%" for 12.5. */
export function formatPercent(percent: number | null | undefined, decimals = 2): string {
  const number = formatNumber(percent, decimals);
  return number === NO_VALUE ? number : `${number}%`;
}

/** "1.5 MB", in steps of 1024. */
export function formatFileSize(bytes: number): string {
  let size = bytes;
  let unit = 0;
  while (size >= 1024 && unit < SIZE_UNITS.length - 1) {
    size /= 1024;
    unit += 1;
  }
  return `${formatNumber(size, 1)} ${SIZE_UNITS[unit]}`;
}
