import { randomBytes } from "node:crypto";

/** Without 0, O, 1, I and l, which are easily confused. */
const ALPHABET = "ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789";
const LENGTH = 16;
/** Bytes from here on are dropped, so that every character is equally likely. */
const BYTE_LIMIT = 256 - (256 % ALPHABET.length);

export function generateTempPassword(draw: (count: number) => Uint8Array = randomBytes): string {
  let password = "";
  while (password.length < LENGTH) {
    for (const byte of draw(LENGTH)) {
      if (byte < BYTE_LIMIT) password += ALPHABET.charAt(byte % ALPHABET.length);
    }
  }
  return password.slice(0, LENGTH);
}
