import { randomBytes } from "node:crypto";

/**
 * AES-256 (ISO 32000-2, revision 6). The reader may print and copy. The owner password is random and
 * discarded, so nobody can lift the other restrictions.
 */
export async function encryptPdf(buffer: Uint8Array, userPassword: string): Promise<Buffer> {
  if (!userPassword) throw new Error("encryptPdf: password required");
  const { PDFDocument } = await import("@cantoo/pdf-lib");
  const pdf = await PDFDocument.load(buffer, { updateMetadata: false });
  pdf.encrypt({
    algorithm: "AES-256",
    userPassword,
    ownerPassword: randomBytes(24).toString("hex"),
    permissions: {
      printing: "highResolution",
      copying: true,
      contentAccessibility: true,
      modifying: false,
      annotating: false,
    },
  });
  return Buffer.from(await pdf.save({ useObjectStreams: false }));
}
