/** Letters for the phone app, as PDFs in the object store: phones open the address of a shared file in a browser. */
import type { mobileInternalApi } from "@quorvex/contracts/api/mobileInternal";
import { pdfFor } from "../../../documents/pdf/documentPdf.ts";
import { resolveDocumentHighlights } from "../../../documents/pdf/highlights.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { presignDownload, storeObject } from "../../../platform/objectStore/r2Service.ts";
import { Documents } from "../../../records/documents/documents.ts";
import { PhoneError } from "../../services/phoneError.ts";
import { BAD_REQUEST, dataHandler, failWith, SERVER_ERROR } from "../phoneHandler.ts";
import { NOT_FOUND } from "./documents.ts";

const PDF = "application/pdf";

export const letterDownload = dataHandler<typeof mobileInternalApi.letterDownload>(
  "internal/mobile/letter-download",
  async ({ body: { letterId: _id, companyId: company } }) => {
    if (!isRecordId(_id) || !isRecordId(company)) throw new PhoneError(BAD_REQUEST);
    const resource = await Documents.findOne({ _id, company, inPhoneApp: true }).lean();
    if (!resource) throw new PhoneError(NOT_FOUND);
    const html = resolveDocumentHighlights(resource.html);
    const { buffer, filename } = await pdfFor(
      { kind: "document", resource, html },
      resource.agentId,
    );
    // One object for each saved version: an address that was given out goes on showing what its reader was meant to see.
    // The bucket has a rule that deletes old objects with this prefix.
    const key = `mobile-exports/letters/${_id}-${resource.updatedAt.getTime()}.pdf`;
    await storeObject({ key, mime: PDF, bytes: Uint8Array.from(buffer) });
    const { url, expiresAt } = await presignDownload({ key, filename });
    return { url, filename, mime: PDF, expiresAt };
  },
  failWith(SERVER_ERROR),
);
