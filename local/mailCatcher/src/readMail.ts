/** A small MIME reader for the mails that the server sends: headers, both bodies and attachments. */

export interface Attachment {
  filename: string;
  contentType: string;
  content: Buffer;
}

export interface ReadMail {
  subject: string;
  /** The address headers as the recipient sees them; empty when absent. */
  headers: { from: string; replyTo: string; to: string; cc: string };
  text: string;
  html: string;
  attachments: Attachment[];
}

interface Part {
  headers: ReadonlyMap<string, string>;
  /** Latin-1: one character for each byte. */
  body: string;
}

function fromUtf8(bytes: string): string {
  return Buffer.from(bytes, "latin1").toString("utf8");
}

/**
 * Gives one character for each byte: "=C5=9F" becomes two characters, which only a later UTF-8
 * step turns into "ş". Soft line breaks must go first. In the other order, "=3D" at the end of a
 * line would become "=" and be mistaken for one.
 */
function fromQuotedPrintable(text: string): string {
  return text
    .replaceAll(/=\r\n/gu, "")
    .replaceAll(/=([0-9A-F]{2})/giu, (_, hex: string) =>
      String.fromCharCode(Number.parseInt(hex, 16)),
    );
}

function fromBase64(text: string): string {
  return Buffer.from(text, "base64").toString("latin1");
}

function split(source: string): Part {
  // The first blank line ends the headers. Without one, the whole source counts as headers and the
  // body is empty.
  const end = source.indexOf("\r\n\r\n");
  // Joins folded headers, whose continuation lines start with a space or tab, so that each header
  // is one line.
  const head = (end < 0 ? source : source.slice(0, end)).replaceAll(/\r\n[ \t]+/gu, " ");
  const headers = head.split("\r\n").map((line): [string, string] => {
    const colon = line.indexOf(":");
    return [line.slice(0, colon).toLowerCase(), line.slice(colon + 1).trim()];
  });
  // Names are in lower case for lookup. If a header is repeated, the last one wins.
  return { headers: new Map(headers), body: end < 0 ? "" : source.slice(end + 4) };
}

function contentType({ headers }: Part): string {
  return headers.get("content-type") ?? "text/plain";
}

/** The parts with content, at any depth of multipart nesting. */
function leafParts(part: Part): Part[] {
  const boundary = /^multipart\/.*boundary="?([^";]+)/iu.exec(contentType(part))?.[1];
  if (!boundary) return [part];
  // The added line break lets a boundary on the body's first line match like the others. The piece
  // before the first boundary is a preamble and is dropped.
  const [, ...inside] = `\r\n${part.body}`.split(`\r\n--${boundary}`);
  // The closing boundary ends in "--", so the piece after it starts with "--" and is no part. For
  // the others, the rest of the boundary line is cut off before the headers are read.
  return inside
    .filter((source) => !source.startsWith("--"))
    .flatMap((source) => leafParts(split(source.replace(/^[ \t]*\r\n/u, ""))));
}

function bytesOf({ headers, body }: Part): Buffer {
  const encoding = headers.get("content-transfer-encoding")?.toLowerCase();
  if (encoding === "base64") return Buffer.from(body, "base64");
  // Other encodings, or none, mean that the body already holds the plain bytes.
  return Buffer.from(encoding === "quoted-printable" ? fromQuotedPrintable(body) : body, "latin1");
}

function textOf(part: Part): string {
  const text = bytesOf(part).toString("utf8");
  // In flowed text, a space before a line break marks a wrap by the sender: "one \r\ntwo" reads
  // "one two". Other line breaks are kept as "\n".
  const isFlowed = contentType(part).includes("format=flowed");
  return (isFlowed ? text.replaceAll(" \r\n", " ") : text).replaceAll("\r\n", "\n");
}

/** Decodes encoded words (RFC 2047), such as "=?UTF-8?Q?Ma=C3=B1ana?=". */
function headerText(value: string): string {
  // White space between two adjacent encoded words only separates them, so it goes before
  // decoding. Words in charsets other than UTF-8 stay as they are.
  return value
    .replaceAll(/\?=\s+=\?/gu, "?==?")
    .replaceAll(/=\?utf-8\?([bq])\?([^?]*)\?=/giu, (_, encoding: string, text: string) =>
      fromUtf8(
        encoding.toLowerCase() === "b"
          ? fromBase64(text)
          : fromQuotedPrintable(text.replaceAll("_", " ")),
      ),
    );
}

function dispositionOf({ headers }: Part): string {
  return headers.get("content-disposition") ?? "";
}

/** A long or non-ASCII name comes in numbered, percent-encoded pieces (RFC 2231). */
function filenameOf(part: Part): string {
  // For `filename*0*=utf-8''Maa%C5%9F; filename*1*=%20a.pdf` the pieces join to
  // "utf-8''Maa%C5%9F%20a.pdf", which decodes to "Maaş a.pdf". The second group is "*" for an
  // encoded piece and "" otherwise, so a plain `filename="50%.txt"` is never percent-decoded.
  const pieces = [
    ...dispositionOf(part).matchAll(/filename(?:\*\d+)?(\*?)=(?:"([^"]*)"|([^;]*))/gu),
  ];
  const name = pieces.map(([, , quoted, bare]) => quoted ?? bare).join("");
  const isEncoded = pieces.some(([, star]) => star);
  return isEncoded ? decodeURIComponent(name.replace(/^utf-8''/iu, "")) : name;
}

export function readMail(source: Buffer): ReadMail {
  // Latin-1 keeps one character for each byte, so parts can be cut as strings and attachments
  // still come out unchanged.
  const mail = split(source.toString("latin1"));
  const header = (name: string): string => headerText(mail.headers.get(name) ?? "");
  const parts = leafParts(mail);
  const isAttachment = (part: Part): boolean => dispositionOf(part).startsWith("attachment");
  const body = (type: string): string => {
    // The first match wins. Attachments are skipped, so an attached text file can't pass for the
    // body. The prefix test allows parameters such as a charset.
    const part = parts.find((one) => !isAttachment(one) && contentType(one).startsWith(type));
    return part ? textOf(part) : "";
  };
  return {
    subject: header("subject"),
    headers: {
      from: header("from"),
      replyTo: header("reply-to"),
      to: header("to"),
      cc: header("cc"),
    },
    text: body("text/plain"),
    html: body("text/html"),
    attachments: parts.filter(isAttachment).map((part) => ({
      filename: filenameOf(part),
      contentType: contentType(part).split(";")[0] ?? "",
      content: bytesOf(part),
    })),
  };
}
