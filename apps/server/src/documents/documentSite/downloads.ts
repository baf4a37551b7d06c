/** The files that a visitor downloads: a PDF, or the HTML as a web page or a Word document. */
import type { DownloadFormat } from "@quorvex/contracts/publicLink";
import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";
import { docName, type DocumentReference, pdfFor } from "../pdf/documentPdf.ts";
import { named } from "../../platform/requests/contentDisposition.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { Download } from "../sendDownload.ts";
import { cleanHtmlOf, htmlOf, type HtmlResource } from "./publicDocument.ts";

/** Word opens HTML with these namespaces and settings as one of its own documents. */
const WORD = {
  root: ' xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:w="urn:schemas-microsoft-com:office:word" xmlns="http://www.w3.org/TR/REC-html40"',
  head: "<!--[if gte mso 9]><xml><w:WordDocument><w:View>Print</w:View><w:Zoom>100</w:Zoom></w:WordDocument></xml><![endif]--><style>body{font-family:Calibri,Arial,sans-serif;font-size:11pt}</style>",
  extension: "doc",
  contentType: "application/msword",
};
const WEB_PAGE = { root: "", head: "", extension: "html", contentType: "text/html; charset=utf-8" };

/**
 * Forms such as a P45 come here straight from the controller, and `htmlDownload` comes here for
 * its `pdf` format.
 */
export async function pdfDownload(reference: DocumentReference, account: AnyId): Promise<Download> {
  const { buffer, filename } = await pdfFor(reference, account);
  return { buffer, contentType: "application/pdf", ...named(filename) };
}

export async function htmlDownload(
  linked: HtmlResource,
  format: DownloadFormat,
  account: AnyId,
): Promise<Download> {
  // Puts the text of `htmlOf` in `html`, so that each kind is printed from the right field: a
  // payslip keeps its text in `payslipHtml`, and a document needs its highlights resolved.
  if (format === "pdf") return pdfDownload({ ...linked, html: htmlOf(linked) }, account);
  // The `docx` format is really HTML that Word can open, hence the `doc` extension. Whatever is
  // neither `pdf` nor `docx` becomes a web page.
  const { root, head, extension, contentType } = format === "docx" ? WORD : WEB_PAGE;
  const name = docName(linked);
  // The name is plain text and is escaped for the title. The body is markup and goes through the
  // sanitiser instead; if that refuses, the file has an empty body.
  const page = [
    `<!DOCTYPE html><html${root}>`,
    `<head><meta charset="utf-8"><title>${escapeHtml(name)}</title>${head}</head>`,
    `<body>${await cleanHtmlOf(linked, account)}</body></html>`,
  ].join("\n");
  // A document named `Payslip` is saved as `Payslip.doc` or `Payslip.html`.
  return { buffer: Buffer.from(page), contentType, ...named(`${name}.${extension}`) };
}
