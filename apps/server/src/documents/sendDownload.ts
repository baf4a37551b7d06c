import type { Response } from "express";

export interface Download {
  buffer: Buffer;
  contentType: string;
  /** Printable ASCII without quotes or backslashes. */
  filename: string;
  /** The real name, where `filename` is only its ASCII fallback (RFC 5987). */
  utf8Filename?: string;
  /** Shown in place instead of saved. */
  inline?: boolean;
}

/** A file name in printable ASCII, with the real one beside it. */
export function named(
  name: string,
  fallback = "document",
): Pick<Download, "filename" | "utf8Filename"> {
  const ascii = name
    .normalize("NFKD")
    .replaceAll(/[^ -~]/gu, "")
    .replaceAll(/["\\]/gu, "_");
  return { filename: ascii || fallback, utf8Filename: name };
}

/** Sends raw bytes as an attachment, in a way that no later layer compresses or caches. */
export function sendDownload(res: Response, download: Download): void {
  const { buffer, contentType, filename, utf8Filename, inline } = download;
  const fullName = utf8Filename ? `; filename*=UTF-8''${encodeURIComponent(utf8Filename)}` : "";
  res.writeHead(200, {
    "Content-Type": contentType,
    "Content-Disposition": `${inline ? "inline" : "attachment"}; filename="${filename}"${fullName}`,
    "Content-Length": buffer.length,
    "Cache-Control": "no-store",
    "Content-Encoding": "identity",
  });
  res.end(buffer);
}

export function sendPdf(res: Response, buffer: Buffer, filename: string): void {
  sendDownload(res, { buffer, contentType: "application/pdf", filename });
}
