import type { Response } from "express";
import { contentDisposition, type DownloadName } from "../platform/requests/contentDisposition.ts";

export interface Download extends DownloadName {
  buffer: Buffer;
  contentType: string;
}

/** Sends raw bytes as an attachment, in a way that no later layer compresses. */
export function sendDownload(res: Response, download: Download): void {
  const { buffer, contentType } = download;
  res.writeHead(200, {
    "Content-Type": contentType,
    "Content-Disposition": contentDisposition(download),
    "Content-Length": buffer.length,
    "Content-Encoding": "identity",
  });
  res.end(buffer);
}

export function sendPdf(res: Response, buffer: Buffer, filename: string): void {
  sendDownload(res, { buffer, contentType: "application/pdf", filename });
}
