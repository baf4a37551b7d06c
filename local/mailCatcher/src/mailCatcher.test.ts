/*
 * Sends real mails over SMTP with nodemailer to a catcher on free ports, then reads them back
 * through its web server. The first test runs one mail through several encodings and structures
 * and expects the same text, links and HTML each time. The second covers address headers, blind
 * copies, a hard filename and binary content. Both use the same catcher, so mails pile up between
 * cases and each test looks only at the newest.
 */
import { createTransport, type SendMailOptions } from "nodemailer";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type MailCatcher, startMailCatcher } from "./mailCatcher.ts";

let catcher: MailCatcher;
beforeAll(async () => {
  catcher = await startMailCatcher();
});
afterAll(() => catcher.stop());

/**
 * 174 characters, longer than an encoded mail line may be, so the encodings must break it and the
 * reader must join it again without a gap.
 */
const LONG_LINK = `https://site.example/#t=${"a1b2-".repeat(30)}`;

// The options are spread over the default mail. In the "plain" case `html: undefined` removes the
// HTML, which leaves a mail with a single part, and the expected HTML becomes "".
test.each<[string, SendMailOptions]>([
  ["quoted-printable", { textEncoding: "quoted-printable" }],
  ["base64", { textEncoding: "base64" }],
  ["with an attachment", { attachments: [{ filename: "a.txt", content: "not this text" }] }],
  ["plain", { html: undefined, text: `Hello,\n\n${LONG_LINK}\n` }],
])("%s: the mail reads as it was written", async (_how, options) => {
  const written = {
    subject: "Maaş bordrosu için hazır mısınız? £1,200 ve ₺40.000 ödendi, lütfen kontrol edin",
    text: `Günaydın,\n\n${LONG_LINK}\n`,
    html: "<p>Günaydın</p>",
    ...options,
  };
  await createTransport({ host: "127.0.0.1", port: catcher.smtpPort }).sendMail({
    from: "a@example.com",
    to: ["b@example.com", "c@example.com"],
    ...written,
  });
  const answer = await fetch(`http://127.0.0.1:${catcher.webPort}/messages`);
  // The list is newest first, so this is the mail just sent, whatever earlier cases left behind.
  const [newest] = (await answer.json()) as unknown[];
  expect(newest).toMatchObject({
    from: "a@example.com",
    to: ["b@example.com", "c@example.com"],
    subject: written.subject,
    text: written.text,
    html: written.html ?? "",
    links: [LONG_LINK],
  });
  const page = await (await fetch(`http://127.0.0.1:${catcher.webPort}/`)).text();
  expect(page).toContain(`<a href="${LONG_LINK}">`);
});

test("shows the headers and the HTML, and serves an attachment byte for byte", async () => {
  // Each byte value from 0 to 255 once, so any text decoding or line-ending change on the way
  // would show.
  const content = Buffer.from(Array.from({ length: 256 }, (_, byte) => byte));
  // Non-ASCII and 82 characters long, so that it arrives as several encoded pieces.
  const filename = `Maaş bordrosu ${"uzun ".repeat(12)}Ekim.pdf`;
  await createTransport({ host: "127.0.0.1", port: catcher.smtpPort }).sendMail({
    from: { name: "Çelik & Sons", address: "a@example.com" },
    replyTo: "reply@example.com",
    to: "b@example.com",
    cc: "c@example.com",
    bcc: "d@example.com",
    html: "<p>Hello</p>",
    attachments: [{ filename, content }],
  });
  const get = (path: string) => fetch(`http://127.0.0.1:${catcher.webPort}${path}`);
  const [newest] = (await (await get("/messages")).json()) as [{ id: number }];
  const url = `/messages/${newest.id}/attachments/0`;
  // The blind copy appears in `to`, which comes from the SMTP envelope, but not among the headers.
  expect(newest).toMatchObject({
    to: ["b@example.com", "c@example.com", "d@example.com"],
    headers: {
      from: "Çelik & Sons <a@example.com>",
      replyTo: "reply@example.com",
      cc: "c@example.com",
    },
    attachments: [{ filename, contentType: "application/pdf", size: 256, url }],
  });
  expect(Buffer.from(await (await get(url)).arrayBuffer())).toEqual(content);
  expect(await (await get(`/messages/${newest.id}/html`)).text()).toBe("<p>Hello</p>");
  // The mail has one attachment, at index 0, so index 1 must not fall back to the HTML.
  expect((await get(`/messages/${newest.id}/attachments/1`)).status).toBe(404);
});
