/*
 * Turns the bytes of a file into text and names the encoding: a byte order mark decides first,
 * then strict UTF-8, and windows-1252 takes what is left.
 */
import { beginsWith, UTF_16_BE, UTF_16_LE } from "./fileKind.ts";

const UTF_8_MARK = [0xef, 0xbb, 0xbf];

export interface DecodedText {
  text: string;
  encoding: string;
}

/**
 * `ignoreBOM` keeps a mark in the text as a character, so callers cut it off beforehand.
 */
function decodeAs(label: string, bytes: Uint8Array): string {
  return new TextDecoder(label, { ignoreBOM: true }).decode(bytes);
}

/** Spreadsheets save text in the code page of Windows unless they are told otherwise. */
export function decodeText(bytes: Uint8Array): DecodedText {
  if (beginsWith(bytes, UTF_16_LE)) {
    return { text: decodeAs("utf-16le", bytes.subarray(2)), encoding: "utf-16le" };
  }
  if (beginsWith(bytes, UTF_16_BE)) {
    return { text: decodeAs("utf-16be", bytes.subarray(2)), encoding: "utf-16be" };
  }
  const hasMark = beginsWith(bytes, UTF_8_MARK);
  const content = hasMark ? bytes.subarray(3) : bytes;
  try {
    // `fatal` makes invalid bytes throw, which leads to the fallback. Without it they would
    // silently become replacement characters.
    const text = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(content);
    return { text, encoding: hasMark ? "utf-8-bom" : "utf-8" };
  } catch {
    return { text: decodeAs("windows-1252", content), encoding: "windows-1252" };
  }
}
