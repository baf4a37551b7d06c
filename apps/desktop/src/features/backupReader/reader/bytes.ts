/** What can be said about data without knowing its format. Every function is linear in its size. */

const SPACE = 0x20;
const DOT = 0x2e;
const MIN_TEXT_RUN = 4;
const PREVIEW_BYTES = 64;
const ENCRYPTED_ABOVE_BITS = 7.5;
/**
 * Kept as bytes, so that a dump is filled in as one byte array and decoded once instead of joining
 * millions of small strings.
 */
const HEX_DIGITS = new TextEncoder().encode("0123456789abcdef");

function isPrintable(byte: number): boolean {
  return byte >= SPACE && byte <= 0x7e;
}

const asciiDecoder = new TextDecoder();

/** One character for each byte, so that offsets are kept. */
export function printableText(bytes: Uint8Array, filler: number = DOT): string {
  // The bytes left after the replacement are all ASCII, so decoding them as UTF-8 gives exactly
  // one character each. The filler has to be ASCII too, or that no longer holds.
  return asciiDecoder.decode(bytes.map((byte) => (isPrintable(byte) ? byte : filler)));
}

export function hexDump(bytes: Uint8Array): string {
  // Two digits and a space for each byte, without the last space: 0x0a 0xff gives the five
  // characters "0a ff". For empty input the length would be -1, which the typed array rejects,
  // hence the maximum.
  const digits = new Uint8Array(Math.max(0, bytes.length * 3 - 1)).fill(SPACE);
  bytes.forEach((byte, at) => {
    digits[at * 3] = HEX_DIGITS[byte >> 4] ?? 0;
    digits[at * 3 + 1] = HEX_DIGITS[byte & 0xf] ?? 0;
  });
  return asciiDecoder.decode(digits);
}

/** The printable characters, with one space for every run of spaces and other bytes. */
export function backupText(bytes: Uint8Array): string {
  // The result is never longer than the input, so one buffer of that size is enough.
  const kept = new Uint8Array(bytes.length);
  let length = 0;
  for (const byte of bytes) {
    // The bytes of "A", two zeros, a space and "B" become "A B": the first zero writes a space,
    // and the next two see that space and write nothing. At the start nothing is written, so the
    // text has no leading space.
    if (byte !== SPACE && isPrintable(byte)) kept[length++] = byte;
    else if (length > 0 && kept[length - 1] !== SPACE) kept[length++] = SPACE;
  }
  return asciiDecoder.decode(kept.subarray(0, length)).trimEnd();
}

export function startsWith(bytes: Uint8Array, signature: readonly number[]): boolean {
  // Data shorter than the signature yields undefined at the missing positions and so doesn't
  // match.
  return signature.every((byte, at) => bytes[at] === byte);
}

/** Pairs of a byte value and its count, in the order of first occurrence. */
function countBytes(bytes: Uint8Array): [value: number, count: number][] {
  const counts = new Uint32Array(256);
  const order: number[] = [];
  for (const byte of bytes) {
    const seen = counts[byte] ?? 0;
    if (seen === 0) order.push(byte);
    counts[byte] = seen + 1;
  }
  return order.map((value) => [value, counts[value] ?? 0]);
}

/** Shannon entropy in bits per byte, from 0 to 8. */
export function calculateEntropy(bytes: Uint8Array): number {
  // Two values that occur equally often have shares of 0.5 and give 1 bit. Empty input has no
  // shares, so nothing is divided by zero and the result is 0. Values that don't occur are absent,
  // which keeps log2(0) out of the sum.
  const shares = countBytes(bytes).map(([, count]) => count / bytes.length);
  return shares.reduce((bits, share) => bits - share * Math.log2(share), 0);
}

export function findBinaryPatterns(bytes: Uint8Array) {
  const counts = countBytes(bytes);
  return {
    repeatedBytes: counts.toSorted((a, b) => b[1] - a[1]).slice(0, 5),
    nullBytes: counts.find(([value]) => value === 0)?.[1] ?? 0,
    /** Built on each read: there can be millions. */
    get textStrings(): string[] {
      // A line feed isn't printable, so as filler it can't be confused with a character of a run.
      return printableText(bytes, 0x0a)
        .split(/\n+/u)
        .filter((run) => run.length >= MIN_TEXT_RUN);
    },
  };
}

export function detectSpecialBinaryFormat(bytes: Uint8Array) {
  const isCompressed = startsWith(bytes, [0x1f, 0x8b]);
  const isArchive = startsWith(bytes, [0x50, 0x4b]);
  // Entropy can't exceed log2 of the length, so data of 181 bytes or fewer never passes 7.5.
  // Compressed data may pass it as well, and then several formats are listed together.
  const isEncrypted = calculateEntropy(bytes) > ENCRYPTED_ABOVE_BITS;
  const isDatabase = /SQLite|CREATE TABLE/u.test(printableText(bytes.subarray(0, 100)));
  const named = [
    isCompressed && "GZIP",
    isArchive && "ZIP",
    isEncrypted && "Encrypted",
    isDatabase && "SQLite",
  ] as const;
  const possibleFormats = named.filter((name) => name !== false);
  return { isCompressed, isArchive, isEncrypted, isDatabase, possibleFormats };
}

export function hasReadableText(bytes: Uint8Array): boolean {
  let run = 0;
  // The run grows with each printable byte and falls back to 0 at any other. The search stops at
  // the fourth in a row.
  return bytes.some((byte) => (run = isPrintable(byte) ? run + 1 : 0) >= MIN_TEXT_RUN);
}

export function hasNullBytes(bytes: Uint8Array): boolean {
  return bytes.includes(0);
}

export function getByteDistribution(bytes: Uint8Array) {
  const distribution = { printable: 0, control: 0, high: 0 };
  for (const [value, count] of countBytes(bytes)) {
    // Only looked at for unprintable values: 0x7f counts as control, 0x80 and above as high.
    const other = value > 0x7f ? "high" : "control";
    distribution[isPrintable(value) ? "printable" : other] += count;
  }
  return distribution;
}

export function previewBinary(bytes: Uint8Array) {
  // A view of the first 64 bytes, not a copy. Only the two dumps are limited to it; the statistics
  // cover the whole file.
  const start = bytes.subarray(0, PREVIEW_BYTES);
  return {
    type: "binary" as const,
    size: bytes.length,
    hexPreview: hexDump(start),
    asciiPreview: printableText(start),
    patterns: findBinaryPatterns(bytes),
    specialFormat: detectSpecialBinaryFormat(bytes),
    analysis: {
      hasText: hasReadableText(bytes),
      hasNullBytes: hasNullBytes(bytes),
      entropy: calculateEntropy(bytes),
      byteDistribution: getByteDistribution(bytes),
    },
  };
}
