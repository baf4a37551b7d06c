/*
 * Pins which addresses yield a key: letter case, spaces and trailing padding don't matter and the
 * first `secret` wins, while another scheme, a stray character, a broken escape or a short key
 * gives null.
 */
import { expect, test } from "vitest";
import { secretFromOtpauth } from "./otpauth";

const KEY = "ABCDEFGHIJKLMNOP";

test.each([
  [`OTPAUTH://totp/Q?issuer=Q&secret=${KEY}&secret=other`, KEY],
  ["otpauth://totp/Q?secret=abcdefgh%20ijklmnop%3D%3D", KEY],
  [`https://totp/Q?secret=${KEY}`, null],
  [`otpauth://totp/Q?notsecret=${KEY}`, null],
  [`otpauth://totp/Q?secret=${KEY}1`, null],
  [`otpauth://totp/Q?secret=${KEY}%`, null],
  ["otpauth://totp/Q?secret=ABCD", null],
  [undefined, null],
])("%s", (url, key) => {
  expect(secretFromOtpauth(url)).toBe(key);
});
