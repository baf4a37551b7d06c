import { createCipheriv, randomBytes } from "node:crypto";
import type * as PdfLib from "@cantoo/pdf-lib";
import { messageOf } from "../../platform/log.ts";

/**
 * Replaces the library's AES, which is written in JavaScript and needs twenty times the file's size in
 * memory. With AES-256 one key encrypts every object (ISO 32000-2, 7.6.3.3).
 */
function installNativeAes({ context }: PdfLib.PDFDocument): void {
  const { security } = context;
  if (!security) throw new Error("encryptPdf: encryption is not set up");
  const { encryptionKey } = security as unknown as { encryptionKey: Uint8Array };
  const encrypt = (content: Uint8Array): Uint8Array => {
    const iv = randomBytes(16);
    const cipher = createCipheriv("aes-256-cbc", encryptionKey, iv);
    return Buffer.concat([iv, cipher.update(content), cipher.final()]);
  };
  security.getEncryptFn = () => encrypt;
}

/**
 * The library encrypts streams only. Strings (the title, form values, comments, link addresses) would
 * stay readable without the password, and show as garbage with it (ISO 32000-2, 7.6.2).
 */
function encryptStrings(lib: typeof PdfLib, { context }: PdfLib.PDFDocument): void {
  const { security, trailerInfo } = context;
  if (!security) throw new Error("encryptPdf: encryption is not set up");
  for (const [ref, object] of context.enumerateIndirectObjects()) {
    if (ref === trailerInfo.Encrypt) continue;
    const encrypt = security.getEncryptFn(ref.objectNumber, ref.generationNumber);
    const encrypted = (value: PdfLib.PDFObject): PdfLib.PDFObject => {
      if (value instanceof lib.PDFString || value instanceof lib.PDFHexString) {
        return lib.PDFHexString.of(Buffer.from(encrypt(value.asBytes())).toString("hex"));
      }
      if (value instanceof lib.PDFStream) encrypted(value.dict);
      if (value instanceof lib.PDFDict) {
        for (const [key, item] of value.entries()) value.set(key, encrypted(item));
      }
      if (value instanceof lib.PDFArray) {
        for (const [index, item] of value.asArray().entries()) value.set(index, encrypted(item));
      }
      return value;
    };
    context.assign(ref, encrypted(object));
  }
}

/** A PDF that is damaged, or encrypted already. */
export class UnreadablePdf extends Error {}

async function readPdf(lib: typeof PdfLib, buffer: Uint8Array): Promise<PdfLib.PDFDocument> {
  try {
    // An object that can't be parsed would be copied as it is, without encryption.
    const options = { updateMetadata: false, throwOnInvalidObject: true };
    const pdf = await lib.PDFDocument.load(buffer, options);
    // Fails if the file ends before its list of pages.
    pdf.getPages();
    return pdf;
  } catch (error) {
    throw new UnreadablePdf(messageOf(error), { cause: error });
  }
}

/**
 * AES-256 (ISO 32000-2, revision 6). The reader may print and copy. The owner password is random and
 * discarded, so nobody can lift the other restrictions.
 */
export async function encryptPdf(buffer: Uint8Array, userPassword: string): Promise<Buffer> {
  if (!userPassword) throw new Error("encryptPdf: password required");
  const lib = await import("@cantoo/pdf-lib");
  const pdf = await readPdf(lib, buffer);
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
  installNativeAes(pdf);
  encryptStrings(lib, pdf);
  return Buffer.from(await pdf.save({ useObjectStreams: false }));
}
