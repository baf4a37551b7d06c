/*
 * Pins down how loosely shaped recipient input becomes a list, which addresses are refused, and
 * how display and sender names are cleaned. The cases call the functions directly, without a
 * server or a database.
 */
import { expect, test } from "vitest";
import { assertRecipients, normalizeRecipients } from "./recipients.ts";
import { viaName } from "./sender.ts";

test.each<[given: unknown, addresses: string[]]>([
  [" a@b.example ", ["a@b.example"]],
  [{ email: "a@b.example" }, ["a@b.example"]],
  [{ 10: "c", 0: "a", 1: "b" }, ["a", "b", "c"]],
  [[null, 7, { name: "No address" }], []],
  [{}, []],
  ["", []],
])("%j is read as %j", (given, addresses) => {
  expect(normalizeRecipients(given).map(({ email }) => email)).toEqual(addresses);
});

// The last string is 245 + 10 = 255 characters, one over the limit. The object is turned into JSON
// text, which then fails the address pattern.
test.each([
  "a@b.example, c@d.example",
  "a@b.example\r\nBcc: c@d.example",
  "Ada <a@b.example>",
  "a@b@c.example",
  "a@example",
  "a@example.",
  `${"a".repeat(245)}@b.example`,
  { email: { nested: true } },
])("refuses the address %j in one short line", (address) => {
  // `.` matches no line break, so a CR or LF echoed from the address would fail this.
  expect(() => assertRecipients({ to: "ok@b.example", bcc: [address] })).toThrow(
    /^Geçersiz e-posta adresi: .{1,80} \/ Invalid e-mail address$/u,
  );
});

test("counts To, Cc and Bcc together, before any address is judged", () => {
  const to = Array.from({ length: 49 }, (_, index) => `p${index}@b.example`);
  expect(assertRecipients({ to, cc: "c@b.example" }).cc).toHaveLength(1);
  // With 51 entries, the count error must win over the invalid "bad".
  expect(() => assertRecipients({ to, cc: "c@b.example", bcc: "bad" })).toThrow("At most 50");
});

test("a display name can't break out of its header", () => {
  // Each forbidden character becomes a space; a name with nothing left is dropped.
  const names = ['Ada"\nBcc: <x>', '<">', "n".repeat(150)];
  const { to } = assertRecipients({ to: names.map((name) => ({ email: "a@b.example", name })) });
  expect(to.map(({ name }) => name)).toEqual(["Ada  Bcc:  x", undefined, "n".repeat(100)]);
});

test.each([
  ['Kaya "&"\r\n<Co>', "Kaya & Co via Quorvex"],
  ["x".repeat(70), `${"x".repeat(60)} via Quorvex`],
  ["HmRc Refunds", "Quorvex"],
  ["QUORVEX Security", "Quorvex"],
  ["<>", "Quorvex"],
])("the account %j sends as %j", (account, sender) => {
  // The cut to 60 characters comes before the suffix, and reserved names match in any case.
  expect(viaName(account)).toBe(sender);
});
