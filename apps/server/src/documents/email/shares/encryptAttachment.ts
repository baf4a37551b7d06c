/** Encrypts an attachment in a process of its own: a stored PDF can be large or hostile. */
import { stat } from "node:fs/promises";
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { askChild, ChildFailure } from "../../../platform/childProcesses/workerProcess.ts";
import { CodedError } from "../../../platform/codedError.ts";
import { logFor } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { EncryptAnswer, EncryptQuestion } from "./encryptProcess.ts";

/** Few mail servers accept more, and the whole file is in memory while it is sent. */
const MAX_ATTACHMENT_MB = 25;
const LIMITS = { heapMb: 512, timeoutMs: 60_000 };

const log = logFor("encryptAttachment");
const processes = new AccountTaskLimit({ atOnce: 2, maxWaiting: 32 });

function tooLarge(tr: string, en: string): CodedError {
  const message = `${tr}; bağlantı ile gönderin. / ${en}; send it as a link.`;
  return new CodedError("ATTACHMENT_TOO_LARGE", message, 400);
}

export function assertAttachmentSize(bytes: number): void {
  if (bytes <= MAX_ATTACHMENT_MB * 1024 * 1024) return;
  throw tooLarge(
    `${MAX_ATTACHMENT_MB} MB üzerindeki bir PDF ek olarak gönderilemez`,
    `A PDF larger than ${MAX_ATTACHMENT_MB} MB cannot be attached`,
  );
}

/**
 * Returns the path of the encrypted copy. Throws a 400 for a PDF that can't be encrypted: it must never be attached
 * unprotected.
 */
export async function encryptAttachment(
  path: string,
  password: string,
  account: AnyId,
): Promise<string> {
  const { size } = await stat(path);
  assertAttachmentSize(size);
  const question: EncryptQuestion = { path, password };
  const answer = await processes.run(account, () =>
    askChild<EncryptAnswer>("./encryptProcess", import.meta.url, question, LIMITS).catch(
      (error: unknown) => {
        if (!(error instanceof ChildFailure) || error.reason === "exit") throw error;
        // Nothing is wrong with the file.
        log.warn(`gave up on a PDF of ${size} bytes: ${error.message}`);
        throw tooLarge(
          "Bu PDF şifrelenemeyecek kadar büyük veya karmaşık",
          "This PDF is too large or too complex to encrypt",
        );
      },
    ),
  );
  if ("encryptedPath" in answer) return answer.encryptedPath;
  const { problem, isUnreadable } = answer;
  log[isUnreadable ? "warn" : "error"](`a PDF of ${size} bytes isn't encrypted: ${problem}`);
  const [tr, en] = isUnreadable
    ? [
        "Bu PDF bozuk ya da zaten şifreli olduğu için şifrelenemedi",
        "This PDF could not be encrypted because it is damaged or already protected",
      ]
    : ["Bu PDF şifrelenemedi", "This PDF could not be encrypted"];
  const message = `${tr}; bağlantı ile gönderin. / ${en}; send it as a link.`;
  throw new CodedError("ATTACHMENT_NOT_ENCRYPTABLE", message, 400);
}
