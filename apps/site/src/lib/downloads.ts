/** Which downloads a document offers, and their names. */
import type { DownloadFormat } from "@quorvex/contracts/publicLink";
import type { PublicDocument } from "../types/document.ts";
import { downloadRouteFor } from "./documentTypes.ts";

/** The Word download is HTML that Word can read, so its extension is "doc". */
export const EXTENSIONS = { pdf: "pdf", docx: "doc", html: "html" } satisfies Record<
  DownloadFormat,
  string
>;

export function externalDownloadUrlOf(doc: PublicDocument): string | null {
  return doc.downloadUrl || (doc.format === "pdf" && doc.pdfUrl) || null;
}

export function canDownloadDocument(doc: PublicDocument): boolean {
  return externalDownloadUrlOf(doc) !== null || (doc.format === "html" && Boolean(doc.content));
}

export function safeBasename(title: string): string {
  const words = title.replaceAll(/[^\w\s-]/gu, "").trim();
  return words.replaceAll(/\s+/gu, "-").slice(0, 80) || "document";
}

/** A P45 or P60 downloads as a PDF only. */
export function asTaxForm(doc: PublicDocument, type: "p45" | "p60", token: string): PublicDocument {
  const downloadUrl = downloadRouteFor(type, token, "pdf");
  return { ...doc, type, format: "pdf", content: null, pdfUrl: null, downloadUrl };
}
