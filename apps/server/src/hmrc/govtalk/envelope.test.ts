import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import { beforeEach, describe, expect, test } from "vitest";
import { loadTestSettings } from "../../../test/settings.ts";
import { canonicalXml } from "./canonicalXml.ts";
import { formatTimestamp, generateTransactionId, govTalkMessage, periodEndOf } from "./envelope.ts";
import { generateIRmark } from "./irMark.ts";
import { formatMonetaryValue } from "./money.ts";
import { textElement } from "./xml.ts";

beforeEach(
  () => void loadTestSettings({ HMRC_TEST_SENDER_ID: "ISV1", HMRC_TEST_PASSWORD: "a&<b" }),
);

function bySomebodyElse(xml: string): string {
  return execFileSync("xmllint", ["--c14n", "-"], { input: xml, encoding: "utf8" });
}

describe("canonical XML matches xmllint's", () => {
  test.each([
    [
      "entities and quotes",
      `<a b='"x" &apos; &lt;'>&quot;it&apos;s&quot; &amp; &lt; &gt; &#233; é 😀</a>`,
    ],
    ["empty elements", "<a><b/><c></c><d x=''/></a>"],
    [
      "attribute order",
      `<a z="1" Z="2" xmlns:y="urn:1" xmlns:x="urn:2" y:a="3" x:a="4" xml:lang="en"/>`,
    ],
    ["white space in values", "<a b='1\n2\t3 &#10;&#9;&#13;'> &#13; \n\t </a>"],
    [
      "repeated declarations",
      `<a xmlns="urn:u" xmlns:p="urn:v"><b xmlns="urn:u" xmlns:p="urn:v"><p:c xmlns:p="urn:w"/></b></a>`,
    ],
    [
      "a namespace taken away",
      `<a xmlns="urn:u"><b xmlns=""><c xmlns=""/><d xmlns="urn:u"/></b></a>`,
    ],
    [
      "the namespace of xml",
      `<a xmlns:xml="http://www.w3.org/XML/1998/namespace" xml:space="preserve"/>`,
    ],
    ["character data", "<a><![CDATA[1 < 2 && 3 > 2]]>\r\nnext\rlast</a>"],
    ["instructions", "<a><?one   two ?><?three?></a>"],
  ])("%s", (_what, xml) => {
    expect(canonicalXml(xml)).toBe(bySomebodyElse(xml));
  });

  test("without comments and content outside the document element", () => {
    expect(canonicalXml("<?xml version='1.0'?><!-- 1 --><?p?><a>x<!-- 2 -->y</a>\n")).toBe(
      "<a>xy</a>",
    );
  });

  test.each([
    ["<a>", "unclosed tag"],
    ["<a><b></a></b>", "unexpected close tag"],
    ["<!DOCTYPE a [<!ENTITY b 'c'>]><a/>", "document type"],
    ["<a>&b;</a>", "undefined entity"],
  ])("throws for %s", (xml, reason) => {
    expect(() => canonicalXml(xml)).toThrow(reason);
  });
});

describe("the message", () => {
  const MESSAGE = {
    kind: "EPS",
    taxYear: "26-27",
    schemaVersion: 1,
    taxOfficeNumber: "123",
    taxOfficeReference: "A&B",
    sender: "Employer",
    submission: textElement("EmployerPaymentSummary", 'O\'Neil & "Co"'),
  } as const;

  test("has its parts in HMRC's order, and is well formed for any text", () => {
    const xml = govTalkMessage(MESSAGE);
    expect(bySomebodyElse(xml)).toContain("<Value>a&amp;&lt;b</Value>");
    expect([...xml.matchAll(/<(\w+)/gu)].map(([, name]) => name).join(" ")).toBe(
      "GovTalkMessage EnvelopeVersion Header MessageDetails Class Qualifier Function TransactionID " +
        "CorrelationID Transformation GatewayTest SenderDetails IDAuthentication SenderID Authentication " +
        "Method Role Value GovTalkDetails Keys Key Key TargetDetails Organisation ChannelRouting Channel " +
        "URI Product Version Timestamp Body IRenvelope IRheader Keys Key Key PeriodEnd DefaultCurrency " +
        "IRmark Sender EmployerPaymentSummary",
    );
  });

  test("says live or test", () => {
    expect(govTalkMessage(MESSAGE)).toMatch(/<Class>HMRC-PAYE-RTI-EPS-TIL<.*<GatewayTest>1</u);
    loadTestSettings({ QUORVEX_TODAY: "", HMRC_ENV: "live", HMRC_SENDER_ID: "LIVE" });
    const live = govTalkMessage(MESSAGE);
    expect(live).toMatch(/<Class>HMRC-PAYE-RTI-EPS<.*<SenderID>LIVE</u);
    expect(live).not.toContain("GatewayTest");
  });

  test.each([
    ["quotes in its text", MESSAGE.submission],
    ["an attribute", textElement("Loan", 12, { PlanType: "02" })],
    ["attributes in another order", textElement("Loan", 12, { b: "2", a: "1" })],
    ["quotes in an attribute", textElement("Loan", `'"`, { PlanType: `'"` })],
    ["an empty element", "<EmployerPaymentSummary/>"],
    ["a repeated namespace", `<a xmlns="urn:1"><b xmlns="urn:1"/></a>`],
  ])("has its Body's IRmark, with %s", (_what, submission) => {
    const xml = govTalkMessage({ ...MESSAGE, submission });
    const [mark, digest] = /<IRmark Type="generic">(.{28})<\/IRmark>/u.exec(xml) ?? [];
    const [body = ""] = /<Body .*<\/Body>/u.exec(xml) ?? [];
    const canonical = bySomebodyElse(body.replace(mark ?? "", ""));
    expect(digest).toBe(createHash("sha1").update(canonical).digest("base64"));
  });

  test("has the same IRmark for any line endings", () => {
    expect(generateIRmark("<a>1\r\n2\r3</a>")).toBe(generateIRmark("<a>1\n2\n3</a>"));
  });
});

test.each([
  ["2026-07-01T12:00:00Z", "2026-07-01T13:00:00"],
  ["2026-01-15T00:30:59Z", "2026-01-15T00:30:59"],
  ["2026-07-01T23:30:00Z", "2026-07-02T00:30:00"],
])("%s is %s in London", (moment, written) => {
  expect(formatTimestamp(new Date(moment))).toBe(written);
});

test("a transaction id is 32 hexadecimal digits, never the same", () => {
  const ids = Array.from({ length: 50 }, generateTransactionId);
  expect(new Set(ids).size).toBe(50);
  expect(ids.every((id) => /^[0-9A-F]{32}$/u.test(id))).toBe(true);
});

test("a tax year ends on its 5 April", () => {
  expect(periodEndOf("26-27")).toBe("2027-04-05");
});

test.each([
  [390.2, "390.20"],
  [12.345, "12.35"],
  [-12.345, "-12.34"],
  [1.005, "1.00"],
  [-0.005, "0.00"],
  [" 12.5 ", "12.50"],
  ["none", "0.00"],
  [null, "0.00"],
  [true, "0.00"],
  [Number.POSITIVE_INFINITY, "0.00"],
])("%j pounds are written %s", (value, written) => {
  expect(formatMonetaryValue(value)).toBe(written);
});
