import type { SMTPServerEnvelope } from "smtp-server";
import { type ReadMail, readMail } from "./readMail.ts";

export interface CaughtMail extends ReadMail {
  id: number;
  receivedAt: string;
  /** The envelope's sender and recipients. `to` includes Cc and Bcc. */
  from: string;
  to: string[];
  /** Every URL in the plain text, in order. */
  links: string[];
}

export const URL_PATTERN = /https?:\/\/[^\s)]+/gu;

export function catchMail(id: number, source: Buffer, envelope: SMTPServerEnvelope): CaughtMail {
  const mail = readMail(source);
  return {
    ...mail,
    id,
    receivedAt: new Date().toISOString(),
    from: envelope.mailFrom ? envelope.mailFrom.address : "",
    to: envelope.rcptTo.map(({ address }) => address),
    links: mail.text.match(URL_PATTERN) ?? [],
  };
}
