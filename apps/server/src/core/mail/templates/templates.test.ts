/*
 * Renders system and user mails and checks the HTML, the plain text and the subject that come out.
 * One group runs every sample through `render`, so a template is covered as soon as it has a
 * sample. The others fix exact results for blocked moves, codes and dates, user mails, delivery
 * notes and the conversion from HTML to text. Most compare the plain text, which also puts
 * `htmlToText` to the test along the way.
 */
import { expect, test } from "vitest";
import { SYSTEM_MAIL_SAMPLES } from "../../../../test/systemMailSamples.ts";
import { codeBlock, fmtDate } from "./blocks.ts";
import { type DeliveryNote, deliveryNoteHtml } from "./deliveryNote.ts";
import { htmlToText } from "./htmlToText.ts";
import { render, renderTenant, type SystemTemplate, type TenantMailVars } from "./render.ts";

/**
 * `Object.keys` returns plain strings, so the cast restores the key type that `render` needs.
 */
const KEYS = Object.keys(SYSTEM_MAIL_SAMPLES) as SystemTemplate[];

test.each(KEYS)("%s escapes its variables and shows no internal code", (key) => {
  const { subject, html, text } = render(key, SYSTEM_MAIL_SAMPLES[key]);
  expect(html).not.toContain("<Joinery>");
  // `\w_\w` finds internal codes such as RUN_LOCKED, "undefined" finds a variable that was not
  // filled in, and `&amp;` finds text that was escaped twice or never decoded.
  expect(`${subject} ${text}`).not.toMatch(/undefined|\w_\w|&amp;/u);
});

test("a blocked move lists each kind of open work once, as a sentence", () => {
  const { text } = render("transfer-blocked", SYSTEM_MAIL_SAMPLES["transfer-blocked"]);
  // The `m` flag makes `^` match at each line, so this collects the bullets. Codes without a
  // sentence of their own share the last one.
  expect(text.match(/^- .*/gmu)).toEqual([
    "- A pay run is past its pay day and has not been sent to HMRC.",
    "- A submission is still waiting for HMRC's answer.",
    "- Other payroll work is still open.",
  ]);
});

test("a code is cleaned and cut, and a date that isn't one is shown as it is", () => {
  // The second code loses its angle brackets and becomes "b1234567890123", 14 characters, of which
  // the first 12 remain.
  const codes = ["12 34-56!", "<b>1234567890123"].map((code) => htmlToText(codeBlock(code)));
  expect(codes).toEqual(["1234-56", "b12345678901"]);
  expect([fmtDate("soon"), fmtDate(undefined)]).toEqual(["soon", ""]);
});

/**
 * The default account name holds a tag, so any place that forgets to escape it shows up in the
 * HTML.
 */
function userMail(changes: Partial<TenantMailVars>) {
  const vars = { bodyHtml: "<p>Hi</p>", accountName: "B <b>", senderName: "A", ...changes };
  return renderTenant("compose", vars);
}

test("a user's mail names its sender and account, and cleans a body that isn't marked clean", () => {
  const { subject, html, text } = userMail({ subject: " ", bodyHtml: "<p onclick=x()>Hi</p>" });
  // A subject of one space is trimmed to nothing and gives way to the account name. It is plain
  // text, so "<b>" stays.
  expect(subject).toBe("Message from B <b>");
  expect(html).not.toMatch(/<b>|onclick/u);
  expect(text.split("\n")).toEqual([
    "B <b>",
    "Sent with Quorvex",
    "",
    "Hi",
    "",
    "--",
    "Sent by A (B <b>) using Quorvex. Reply to this email to contact the sender.",
    "Quorvex will never ask for your password by email.",
  ]);
  // When account and sender are the same, the bracket with the account is left out.
  expect(userMail({ accountName: "A" }).text).toContain("Sent by A using Quorvex.");
  expect(userMail({ subject: "One\r\nline" }).subject).toBe("One line");
});

/**
 * `includeUrl: false` leaves just the sentence about the detail. The row that shows the address
 * sets it to true again.
 */
const link = { delivery: "link", url: "https://a.example/x", includeUrl: false } as const;
const asked = (detail: string) => `You will be asked for ${detail} when you open it.`;

test.each<[DeliveryNote, string]>([
  [{ ...link, isEmployee: true, methods: ["dob"] }, asked("your date of birth")],
  [{ ...link, isEmployee: true, methods: ["ni"] }, asked("your National Insurance number")],
  [{ ...link, isEmployee: true }, asked("your National Insurance number or date of birth")],
  [{ ...link, factorLabel: "the <UTR>" }, asked("the <UTR>")],
  [{ ...link, includeUrl: true }, `https://a.example/x\n\n${asked("an access detail")}`],
  [
    { delivery: "attachment" },
    "The attached PDF is password protected. The password is the detail agreed with the sender.",
  ],
])("the delivery note %j", (note, text) => {
  expect(htmlToText(deliveryNoteHtml(note))).toBe(text);
});

// The rows cover hidden elements, line and paragraph breaks, bullets and table cells, entities,
// and links. `&amp;lt;` must come out as `&lt;`, decoded once and not twice.
test.each([
  ["<!doctype html><title>T</title><style>p>a{}</style><script>1<2</script>Hi<!-- x -->", "Hi"],
  ["<div>a<br>b</div><div>c\n  d</div><p>e</p>", "a\nb\nc d\n\ne"],
  ["<ul><li><p>a</p></li></ul><table><tr><td>b</td><td>c</td></tr></table>", "- a\n\nb c"],
  [`<b title="1 > 0">&amp;lt; &quot;a&#39;&nbsp;&gt;</b>`, `&lt; "a'\u00A0>`],
  [`<a href="https://a.example/?a&amp;b">Open</a>.`, "Open (https://a.example/?a&b)."],
])("the plain text of %j is %j", (html, text) => {
  expect(htmlToText(html)).toBe(text);
});
