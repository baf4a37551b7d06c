/** The process that encrypts one PDF. */
import { readFile } from "node:fs/promises";
import { dirname } from "node:path";
import { answerParent } from "../../../platform/childProcesses/answerParent.ts";
import { messageOf } from "../../../platform/log.ts";
import { writePrivate } from "../../../platform/privateFolder.ts";
import { encryptPdf, UnreadablePdf } from "../../pdf/encryptPdf.ts";

export interface EncryptQuestion {
  path: string;
  password: string;
}

export type EncryptAnswer =
  /** The encrypted copy, beside the original. */
  { encryptedPath: string } | { problem: string; isUnreadable: boolean };

answerParent(async ({ path, password }: EncryptQuestion): Promise<EncryptAnswer> => {
  // Read outside the `try`, so a file that can't be read isn't reported as a PDF that can't be
  // encrypted.
  const pdf = await readFile(path);
  try {
    const encrypted = await encryptPdf(pdf, password);
    return { encryptedPath: await writePrivate(dirname(path), "encrypted.pdf", encrypted) };
  } catch (error) {
    // `isUnreadable` chooses what the user is told: true means the PDF is damaged or already
    // protected. Otherwise the parent gives a general message and logs an error instead of a
    // warning.
    return { problem: messageOf(error), isUnreadable: error instanceof UnreadablePdf };
  }
});
