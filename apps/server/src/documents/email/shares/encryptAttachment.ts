/** Encrypts an attachment off the request thread: a stored PDF can be large or hostile. */
import { CodedError } from "../../../platform/codedError.ts";
import { codeOf, logFor } from "../../../platform/log.ts";
import { TaskLimit } from "../../../platform/taskLimit.ts";
import { WorkerThread } from "../../../platform/workerThread.ts";
import type { EncryptAnswer, EncryptQuestion } from "./encryptWorker.ts";

/** Few mail servers accept more, and the whole file is held in memory. */
const MAX_ATTACHMENT_MB = 25;
const TIMEOUT_MS = 60_000;
const THREAD_LIMITS = { heapMb: 512, startMs: 30_000 };

const log = logFor("encryptAttachment");
const threads = new TaskLimit({ atOnce: 2, maxWaiting: 32 });

export function assertAttachmentSize(bytes: number): void {
  if (bytes <= MAX_ATTACHMENT_MB * 1024 * 1024) return;
  throw new CodedError(
    "ATTACHMENT_TOO_LARGE",
    `${MAX_ATTACHMENT_MB} MB üzerindeki bir PDF ek olarak gönderilemez; bağlantı ile gönderin. / A PDF larger than ${MAX_ATTACHMENT_MB} MB cannot be attached; send it as a link.`,
    400,
  );
}

async function encryptInThread(question: EncryptQuestion): Promise<EncryptAnswer> {
  const thread = new WorkerThread<EncryptQuestion, EncryptAnswer>(
    "./encryptWorker",
    import.meta.url,
    THREAD_LIMITS,
  );
  try {
    return await thread.ask(question, TIMEOUT_MS);
  } catch (error) {
    log.warn(`gave up on a PDF: ${codeOf(error)}`);
    return null;
  } finally {
    await thread.end();
  }
}

/** Throws a 400 for a PDF that can't be encrypted: it must never be attached unprotected. */
export async function encryptAttachment(pdf: Buffer, password: string): Promise<Buffer> {
  assertAttachmentSize(pdf.length);
  const encrypted = await threads.run(() => encryptInThread({ pdf, password }));
  if (encrypted) return Buffer.from(encrypted.buffer, encrypted.byteOffset, encrypted.length);
  throw new CodedError(
    "ATTACHMENT_NOT_ENCRYPTABLE",
    "Bu PDF bozuk ya da zaten şifreli olduğu için şifrelenemedi; bağlantı ile gönderin. / This PDF could not be encrypted because it is damaged or already protected; send it as a link.",
    400,
  );
}
