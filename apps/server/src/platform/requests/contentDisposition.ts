/** The Content-Disposition header, which names a download. */

export interface DownloadName {
  /** Printable ASCII without quotes or backslashes. */
  filename: string;
  /** The real name, where `filename` is only its ASCII fallback (RFC 5987). */
  utf8Filename?: string;
  /** Shown in place instead of saved. */
  inline?: boolean;
}

/** A file name in printable ASCII, with the real one beside it. */
export function named(name: string, fallback = "document"): DownloadName {
  const ascii = name
    .normalize("NFKD")
    .replaceAll(/[^ -~]/gu, "")
    .replaceAll(/["\\]/gu, "_");
  return { filename: ascii || fallback, utf8Filename: name };
}

export function contentDisposition({ filename, utf8Filename, inline }: DownloadName): string {
  // A name that was cut can end with half a character, which can't be encoded.
  const encoded = encodeURIComponent(Buffer.from(utf8Filename ?? "").toString());
  const fullName = encoded && `; filename*=UTF-8''${encoded}`;
  return `${inline ? "inline" : "attachment"}; filename="${filename}"${fullName}`;
}
