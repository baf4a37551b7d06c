import { type FolderColor, VALID_COLORS } from "@quorvex/contracts/file";

const TINTS: Record<FolderColor, string> = {
  blue: "text-hue-blue",
  emerald: "text-hue-green",
  amber: "text-hue-yellow",
  purple: "text-hue-purple",
  rose: "text-hue-pink",
  gray: "text-hue-gray",
  cyan: "text-hue-cyan",
  orange: "text-hue-orange",
};

/** An unknown colour is drawn as blue. */
export function knownColor(color: string | undefined): FolderColor {
  return VALID_COLORS.find((known) => known === color) ?? "blue";
}

/** The class that sets `currentColor` to a folder's colour. */
export const folderTint = (color: string | undefined): string => TINTS[knownColor(color)];
