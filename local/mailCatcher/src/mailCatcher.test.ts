import { createTransport, type SendMailOptions } from "nodemailer";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type MailCatcher, startMailCatcher } from "./mailCatcher.ts";

let catcher: MailCatcher;
beforeAll(async () => {
  catcher = await startMailCatcher();
});
afterAll(() => catcher.stop());

const LONG_LINK = `https://site.example/#t=${"a1b2-".repeat(30)}`;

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
