/** The process that encrypts one PDF. */
import { readFile } from "node:fs/promises";
import { dirname } from "node:path";
import { answerParent } from "../../../platform/childTask.ts";
import { writePrivate } from "../../../platform/privateFolder.ts";
import { encryptPdf } from "../../pdf/encryptPdf.ts";

export interface EncryptQuestion {
  path: string;
  password: string;
}

export interface EncryptAnswer {
  /** The encrypted copy, beside the original; null for a PDF that is damaged, or encrypted already. */
  encryptedPath: string | null;
}

answerParent(async ({ path, password }: EncryptQuestion): Promise<EncryptAnswer> => {
  const encrypted = await encryptPdf(await readFile(path), password).catch(() => null);
  if (!encrypted) return { encryptedPath: null };
  return { encryptedPath: await writePrivate(dirname(path), "encrypted.pdf", encrypted) };
});
