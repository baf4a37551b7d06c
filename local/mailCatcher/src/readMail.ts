/** Reads what a mail says: its subject and its two texts. Attachments are left alone. */

export interface ReadMail {
  subject: string;
  text: string;
  html: string;
}

interface Part {
  headers: ReadonlyMap<string, string>;
  /** One character for each byte. */
  body: string;
}

function fromUtf8(bytes: string): string {
  return Buffer.from(bytes, "latin1").toString("utf8");
}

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
  const end = source.indexOf("\r\n\r\n");
  const head = (end < 0 ? source : source.slice(0, end)).replaceAll(/\r\n[ \t]+/gu, " ");
  const headers = head.split("\r\n").map((line): [string, string] => {
    const colon = line.indexOf(":");
    return [line.slice(0, colon).toLowerCase(), line.slice(colon + 1).trim()];
  });
  return { headers: new Map(headers), body: end < 0 ? "" : source.slice(end + 4) };
}

/** The parts that are texts, however deep they lie in others. */
function textParts(part: Part): Part[] {
  const type = part.headers.get("content-type") ?? "text/plain";
  const boundary = /^multipart\/.*boundary="?([^";]+)/iu.exec(type)?.[1];
  if (!boundary) return /^text\//iu.test(type) ? [part] : [];
  const [, ...inside] = `\r\n${part.body}`.split(`\r\n--${boundary}`);
  return inside
    .filter((source) => !source.startsWith("--"))
    .flatMap((source) => textParts(split(source.replace(/^[ \t]*\r\n/u, ""))));
}

function decoded({ headers, body }: Part): string {
  const encoding = headers.get("content-transfer-encoding")?.toLowerCase();
  if (encoding === "base64") return fromUtf8(fromBase64(body));
  const text = fromUtf8(encoding === "quoted-printable" ? fromQuotedPrintable(body) : body);
  const isFlowed = headers.get("content-type")?.includes("format=flowed");
  return (isFlowed ? text.replaceAll(" \r\n", " ") : text).replaceAll("\r\n", "\n");
}

/** "=?UTF-8?Q?Ma=C3=B1ana?=" and its like. */
function headerText(value: string): string {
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

export function readMail(source: Buffer): ReadMail {
  const mail = split(source.toString("latin1"));
  const parts = textParts(mail);
  const ofType = (type: string): string => {
    const part = parts.find(({ headers }) =>
      (headers.get("content-type") ?? "text/plain").toLowerCase().startsWith(type),
    );
    return part ? decoded(part) : "";
  };
  return {
    subject: headerText(mail.headers.get("subject") ?? ""),
    text: ofType("text/plain"),
    html: ofType("text/html"),
  };
}
