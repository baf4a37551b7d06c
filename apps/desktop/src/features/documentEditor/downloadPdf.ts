import { documentsAPI } from "../../shared/api/services/documents.ts";
import { storedLanguage } from "../../shared/i18n/translate.ts";
import { saveBlob } from "../../shared/saveBlob.ts";
import { pdfFileName } from "./pdfName.ts";
import { pdfHtmlFromDocument } from "./printHtml.ts";
import { texts } from "./texts.ts";

/** Has the server print stored document HTML, and saves the file. Throws if the server refuses. */
export async function downloadDocumentPdf(html: string, title: string): Promise<void> {
  const pdf = await documentsAPI.downloadPdf(pdfHtmlFromDocument(html));
  const defaultName = texts[storedLanguage()]("documentEditor.pdf.defaultName");
  saveBlob(new Blob([pdf], { type: "application/pdf" }), pdfFileName(title, defaultName));
}
