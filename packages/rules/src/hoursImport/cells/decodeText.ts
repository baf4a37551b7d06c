import { likelyCodePage } from "./codePages.ts";

/** Node and browsers both have it, but this package loads the types of neither. */
declare const TextDecoder: new (
  label: string,
  options: { fatal?: boolean; ignoreBOM?: boolean },
) => { decode: (bytes: Uint8Array) => string };

export const UTF_16_LE = [0xff, 0xfe];
export const UTF_16_BE = [0xfe, 0xff];
const UTF_8_MARK = [0xef, 0xbb, 0xbf];

export interface DecodedText {
  text: string;
  encoding: string;
}

export function beginsWith(bytes: Uint8Array, start: readonly number[]): boolean {
  return start.every((byte, index) => bytes[index] === byte);
}

function decodeAs(label: string, bytes: Uint8Array): string {
  return new TextDecoder(label, { ignoreBOM: true }).decode(bytes);
}

/**
 * Windows-1252 characters 0x80 to 0x9F (control codes in Latin-1), such as ’ in O’Brien and the euro sign.
 */
const WINDOWS_80_TO_9F = "€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F\x90‘’“”•–—˜™š›œ\x9DžŸ";

/** Maps these 32 characters explicitly, because some runtime versions decode them as Latin-1. */
function decodeWindows(bytes: Uint8Array): string {
  return decodeAs("windows-1252", bytes).replace(
    /[\x80-\x9F]/gu,
    (char) => WINDOWS_80_TO_9F[char.charCodeAt(0) - 0x80] ?? char,
  );
}

/** Spreadsheets save text in the code page of their Windows unless they are told otherwise. */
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
    const text = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(content);
    return { text, encoding: hasMark ? "utf-8-bom" : "utf-8" };
  } catch {
    const texts = {
      "windows-1252": decodeWindows(content),
      "windows-1254": decodeAs("windows-1254", content),
      "windows-1250": decodeAs("windows-1250", content),
    };
    const encoding = likelyCodePage(texts);
    return { text: texts[encoding], encoding };
  }
}
