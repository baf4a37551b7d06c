/** Shares a library document or a stored file by e-mail. */
import type { emailsApi } from "@quorvex/contracts/api/emails";
import { clientIp } from "../../../platform/requests/clientAddress.ts";
import { CodedError } from "../../../platform/codedError.ts";
import { downloadObject } from "../../../platform/objectStore/r2Service.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { FileRow } from "../../../records/documents/files.ts";
import { countDownload } from "../../files/fileDownload.ts";
import { safe } from "../../pdf/documentPdf.ts";
import { resolveDocumentHighlights } from "../../pdf/highlights.ts";
import { generatePdfFromHtml } from "../../pdf/printPdf.ts";
import { refused } from "../../../platform/requests/refused.ts";
import { mailHandler } from "../mailHandler.ts";
import { assertAttachmentSize } from "./encryptAttachment.ts";
import { sendShare } from "./sendShare.ts";
import { loadParties } from "./shareContext.ts";
import { loadTarget, missingField, readShareRequest } from "./shareRequest.ts";
import { textIn } from "../../../platform/requests/texts.ts";

const PDF_ENDING = /\.pdf$/iu;

const ATTACHMENT_NOT_PDF = refused(400, {
  code: "ATTACHMENT_NOT_PDF",
  tr: "Yalnız PDF dosyalar şifreli ek olarak gönderilebilir; bu dosyayı bağlantı ile gönderin.",
  en: "Only PDF files can be sent as an encrypted attachment; send this file as a link.",
});

async function printDocument(title: string, html: string | null | undefined, account: AnyId) {
  if (!html) {
    throw new CodedError(
      "PDF_NO_CONTENT",
      "PDF üretimi için içerik yok / No content for the PDF",
      400,
    );
  }
  const buffer = await generatePdfFromHtml(resolveDocumentHighlights(html), { account });
  return { buffer, filename: `${safe(title, "dokuman")}.pdf` };
}

export const shareDocument = mailHandler<typeof emailsApi.sendDocumentShare>(
  "/emails document-share",
  async (req, res) => {
    const request = readShareRequest(req);
    const { documentId, html } = req.body;
    const refusal = missingField(request, { documentId });
    if (refusal) return refusal;
    const target = await loadTarget(req, "document", documentId);
    const { _id, title, type, html: storedHtml } = target.resource;
    const response = await sendShare(request, {
      target,
      parties: await loadParties(target, req.body),
      document: { title, type },
      template: "document-share",
      source: "documents.share",
      metadata: { documentId: String(_id), documentTitle: title, documentType: type },
      makePdf: (account) => printDocument(title, textIn(html) || storedHtml, account),
    });
    return res.json(response);
  },
);

/** By the record only. Content that is no PDF after all fails to encrypt, and is refused then. */
function isPdf({ mime, originalName }: FileRow): boolean {
  return mime.toLowerCase() === "application/pdf" || PDF_ENDING.test(originalName);
}

async function readStoredPdf({ key, size, originalName }: FileRow) {
  assertAttachmentSize(size);
  const { stream } = await downloadObject({ key });
  return { stream, filename: `${safe(originalName.replace(PDF_ENDING, ""), "file")}.pdf` };
}

export const shareFile = mailHandler<typeof emailsApi.sendFileShare>(
  "/emails file-share",
  async (req, res) => {
    const request = readShareRequest(req);
    const { fileId } = req.body;
    const refusal = missingField(request, { fileId }, "to zorunlu");
    if (refusal) return refusal;
    const target = await loadTarget(req, "file", fileId);
    const file = target.resource;
    const isAttached = request.delivery === "attachment";
    if (isAttached && !isPdf(file)) return ATTACHMENT_NOT_PDF;
    const { originalName: fileName, mime: fileMime, size: fileSize, pool } = file;
    const response = await sendShare(request, {
      target,
      parties: await loadParties(target, req.body),
      document: { title: fileName, type: pool || "file" },
      template: "file-share",
      source: "files.share",
      metadata: { fileId: String(file._id), fileName, fileMime, fileSize, pool },
      makePdf: () => readStoredPdf(file),
    });
    // The mail has left, so a failure to count it must not fail the request.
    if (isAttached) await countDownload(file, clientIp(req)).catch(() => {});
    return res.json(response);
  },
);
