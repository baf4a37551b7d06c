/*
 * Checks the helpers of this folder as plain functions, with no page and no server. Most cases are
 * tables of input and expected result, and the messages are compared with the English texts.
 */
import type { Delivery } from "@quorvex/contracts/api/emails";
import type { ProtectionOptions } from "@quorvex/contracts/publicLink";
import { expect, test } from "vitest";
import { mailLinkTarget, parseAddresses, whatsappNumber } from "./addresses.ts";
import { mailFailureText } from "./linkErrors.ts";
import { type ProtectionChoice, protectionValid } from "./protection.ts";
import { shareTargetOf } from "./shareTarget.ts";
import { texts } from "./texts.ts";

const ONLY_NI: ProtectionOptions = { mode: "employee", methods: ["ni"] };
const COMPANY: ProtectionOptions = { mode: "company", options: ["companyNumber", "code"] };

// An employee's link needs some listed method, whichever was chosen, while an attachment needs the
// chosen one to be listed. That is why an empty choice passes by link and "dob" fails as an
// attachment. For a company, "utr" fails because `COMPANY` doesn't list it.
test.for<[ProtectionOptions, ProtectionChoice, Delivery, boolean]>([
  [ONLY_NI, {}, "link", true],
  [ONLY_NI, { method: "dob" }, "attachment", false],
  [ONLY_NI, { method: "ni" }, "attachment", true],
  [{ mode: "employee", methods: [] }, {}, "link", false],
  [COMPANY, {}, "link", false],
  [COMPANY, { protection: { type: "utr" } }, "link", false],
  [COMPANY, { protection: { type: "code", code: "a b c   " } }, "link", false],
  [COMPANY, { protection: { type: "code", code: "abcd 1234" } }, "link", true],
])("protection %j with %j by %s: %s", ([options, choice, delivery, valid]) => {
  expect(protectionValid(options, choice, delivery)).toBe(valid);
});

test("addresses are read as mail programs copy them", () => {
  // The comma in "Reed, Tom" must not split the entry, and the repeated first address must come
  // out once.
  const typed = `a@x.example b@x.example; Jo Bloggs <jo@x.example>, "Reed, Tom" <tom@x.example>,a@x.example`;
  expect(parseAddresses(typed)).toEqual([
    "a@x.example",
    "b@x.example",
    "jo@x.example",
    "tom@x.example",
  ]);
});

// "(0)" is dropped after a country code, and a leading 0 becomes 44. "0770" turns into 44770,
// which is shorter than the eight digits required. The "&" case must give "", or it could add a
// parameter to the WhatsApp address.
test.for([
  ["07700 900123", "447700900123"],
  ["+44 (0)7700 900123", "447700900123"],
  ["0090 532 123 45 67", "905321234567"],
  ["0770", ""],
  ["07700&text=x", ""],
])("the phone number %s is %j", ([typed = "", number]) => {
  expect(whatsappNumber(typed)).toBe(number);
});

test.for([
  [" www.x.example ", "https://www.x.example"],
  ["HTTP://x.example", "HTTP://x.example"],
  ["mailto:a@x.example", "mailto:a@x.example"],
  ["{{documentLink}}", "{{documentLink}}"],
  ["https://", null],
])("the link %j leads to %j", ([typed, target]) => {
  expect(mailLinkTarget(typed ?? "")).toBe(target);
});

test("a failure of the account's mail server gives its reason", () => {
  // "SMTP_AUTH" has a text of its own; "SMTP_NEW" has none, so the English half of `message` must
  // appear.
  const failure = { statusCode: 502, code: "TENANT_SMTP_FAILED", message: "Olmadı / It failed" };
  expect(mailFailureText({ ...failure, smtpCode: "SMTP_AUTH" }, texts.en)).toMatch(
    /password was refused/u,
  );
  expect(mailFailureText({ ...failure, smtpCode: "SMTP_NEW" }, texts.en)).toMatch(/It failed$/u);
});

test.for([
  ["Priya O'Shah", "<p>Priya O&#39;Shah</p>"],
  ["", "<p>{{senderName}}</p>"],
])("a mail opens with the name of its sender, %j", ([sender = "", signature]) => {
  // The P45's own employee supplies the greeting, as no other is given.
  const p45 = { employeeId: "1", employee: { firstName: "Sam" } };
  const { body } = shareTargetOf({ p45 }, texts.en, sender).draft;
  expect(body).toMatch(/^<p>Hello Sam,<\/p>/u);
  expect(body.slice(body.lastIndexOf("<p>"))).toBe(signature);
});
