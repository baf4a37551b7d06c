/*
 * Picks an icon and a colour for a file from its MIME type. iconForMime returns the kind of the
 * first rule that matches, or "generic", and FILE_ICONS turns that kind into what is drawn.
 */
import {
  File,
  FileArchive,
  FileImage,
  FileSpreadsheet,
  FileText,
  FileType,
  type LucideIcon,
  Presentation,
  ScrollText,
  Table,
} from "lucide-react";

/**
 * The order counts, because the first match wins. The archive pattern is unanchored, which is how
 * "application/gzip" matches through its "zip".
 */
const RULES = [
  ["picture", /^image\//u],
  ["pdf", /^application\/pdf$/u],
  ["word", /wordprocessingml|^application\/msword$/u],
  ["spreadsheet", /spreadsheetml|^application\/vnd\.ms-excel$/u],
  ["presentation", /presentationml|^application\/vnd\.ms-powerpoint$/u],
  ["archive", /zip|rar|7z/u],
  ["csv", /^text\/csv$/u],
  ["text", /^text\/plain$/u],
] as const;

/**
 * Taken from RULES, so a new rule there makes the compiler demand its entry in FILE_ICONS.
 */
export type FileIconKind = (typeof RULES)[number][0] | "generic";

export function iconForMime(mime: string | undefined): FileIconKind {
  return RULES.find(([, pattern]) => pattern.test(mime ?? ""))?.[0] ?? "generic";
}

export const FILE_ICONS: Record<FileIconKind, { icon: LucideIcon; colour: string }> = {
  picture: { icon: FileImage, colour: "text-hue-purple" },
  pdf: { icon: FileText, colour: "text-hue-red" },
  word: { icon: FileType, colour: "text-hue-blue" },
  spreadsheet: { icon: FileSpreadsheet, colour: "text-hue-green" },
  presentation: { icon: Presentation, colour: "text-hue-orange" },
  archive: { icon: FileArchive, colour: "text-hue-yellow" },
  csv: { icon: Table, colour: "text-hue-green" },
  text: { icon: ScrollText, colour: "text-hue-gray" },
  generic: { icon: File, colour: "text-hue-gray" },
};
