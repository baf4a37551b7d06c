/** Time-based one-time codes (RFC 6238 over RFC 4226), and the base32 of their secrets (RFC 4648, unpadded). */
import { createHmac, timingSafeEqual } from "node:crypto";

export const PERIOD = 30;
export const DIGITS = 6;
/** Steps accepted on either side of the current one, for a phone whose clock is off. */
const WINDOW = 1;
const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567";

const bitsOf = (value: number, width: number): string => value.toString(2).padStart(width, "0");

export function toBase32(bytes: Uint8Array): string {
  const groups =
    Array.from(bytes, (byte) => bitsOf(byte, 8))
      .join("")
      .match(/.{1,5}/gu) ?? [];
  return groups.map((bits) => ALPHABET.charAt(Number.parseInt(bits.padEnd(5, "0"), 2))).join("");
}

/** Upper case, without blanks, hyphens or padding. */
export function normaliseBase32(text: string): string {
  return text.toUpperCase().replaceAll(/[^A-Z2-7]/gu, "");
}

export function fromBase32(text: string): Buffer {
  const bytes =
    Array.from(normaliseBase32(text), (letter) => bitsOf(ALPHABET.indexOf(letter), 5))
      .join("")
      .match(/.{8}/gu) ?? [];
  return Buffer.from(bytes.map((bits) => Number.parseInt(bits, 2)));
}

export function hotp(secret: Buffer, counter: number): string {
  const message = Buffer.alloc(8);
  message.writeBigUInt64BE(BigInt(counter));
  const mac = createHmac("sha1", secret).update(message).digest();
  const value = mac.readUInt32BE(mac.readUInt8(19) & 0x0f) & 0x7f_ff_ff_ff;
  return String(value % 10 ** DIGITS).padStart(DIGITS, "0");
}

export function currentStep(nowMs = Date.now()): number {
  return Math.floor(nowMs / 1000 / PERIOD);
}

/** The step whose code this is, if it is later than `lastStep`; otherwise null. */
export function checkCode(
  secret: Buffer,
  code: string,
  lastStep = -1,
  now = currentStep(),
): number | null {
  if (secret.length === 0 || !/^\d{6}$/u.test(code)) return null;
  for (let step = Math.max(now - WINDOW, lastStep + 1); step <= now + WINDOW; step += 1) {
    if (timingSafeEqual(Buffer.from(hotp(secret, step)), Buffer.from(code))) return step;
  }
  return null;
}
