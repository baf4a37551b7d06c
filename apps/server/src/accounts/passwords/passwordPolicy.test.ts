/*
 * Checks checkPassword against one fixed person: a table pairs passwords with the expected refusal
 * code or "ok", and a last test covers the bilingual message.
 */
import { expect, test } from "vitest";
import { checkPassword } from "./passwordPolicy.ts";

/**
 * The capitals matter: the lower-case address in the table matches only if the policy lower-cases
 * the identity too.
 */
const ANN = { email: "Annabel.Lee@Example.co.uk", firstName: "Annabel", lastName: "Lee-Smith" };

function outcome(password: unknown): string {
  const checked = checkPassword(password, ANN);
  return checked.ok ? "ok" : checked.code;
}

// The long cases lie on both sides of the maximum: 4 + 41 × 3 = 127 characters pass, and "zz"
// makes 129, which is too many.
test.each([
  [undefined, "PASSWORD_REQUIRED"],
  ["", "PASSWORD_REQUIRED"],
  ["quorvex1234", "PASSWORD_TOO_SHORT"],
  // An emoji is one character, but two UTF-16 code units.
  ["eleven chr😀", "PASSWORD_TOO_SHORT"],
  ["eleven chars😀", "ok"],
  ["é".repeat(4) + "x1 ".repeat(41), "ok"],
  ["é".repeat(4) + "x1 ".repeat(41) + "zz", "PASSWORD_TOO_LONG"],
  ["CorrectHorseBatteryStaple", "PASSWORD_TOO_COMMON"],
  ["Quorvex12345", "PASSWORD_TOO_COMMON"],
  ["summersummer", "PASSWORD_TOO_COMMON"],
  ["~".repeat(12), "PASSWORD_TOO_COMMON"],
  ["567890123456", "PASSWORD_TOO_COMMON"],
  ["LMNOPQRSTUVWXYZ", "PASSWORD_TOO_COMMON"],
  ["annabel.lee@example.co.uk", "PASSWORD_MATCHES_IDENTITY"],
  ["Annabel Lee-Smith ", "PASSWORD_MATCHES_IDENTITY"],
  ["lee-smithannabel", "PASSWORD_MATCHES_IDENTITY"],
  ["tea at four, twice", "ok"],
])("%j: %s", (password, expected) => {
  expect(outcome(password)).toBe(expected);
});

test("the refusal carries both languages", () => {
  expect(checkPassword("short")).toMatchObject({
    message: "Şifre en az 12 karakter olmalı / The password must be at least 12 characters",
  });
});
