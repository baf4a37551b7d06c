/** Encrypts an attachment in a process of its own: a stored PDF can be large or hostile. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { extname } from "node:path";
import { buffer } from "node:stream/consumers";
import { fileURLToPath } from "node:url";
import { CodedError } from "../../../platform/codedError.ts";
import { logFor } from "../../../platform/log.ts";
import { TaskLimit } from "../../../platform/taskLimit.ts";
import { NOT_ENCRYPTABLE } from "../../pdf/encryptPdf.ts";

/** Few mail servers accept more, and the whole file is held in memory. */
const MAX_ATTACHMENT_MB = 25;
const TIMEOUT_MS = 60_000;
const HEAP_MB = 512;

const log = logFor("encryptAttachment");
const processes = new TaskLimit({ atOnce: 2, maxWaiting: 32 });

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

/** Running from source needs tsx, and the shared packages' sources. */
function programArguments(): string[] {
  const ending = extname(import.meta.url);
  const file = fileURLToPath(new URL(`./encryptProcess${ending}`, import.meta.url));
  const fromSource = ending === ".ts" ? ["--conditions=quorvex", "--import", "tsx"] : [];
  return [`--max-old-space-size=${HEAP_MB}`, ...fromSource, file];
}

async function encryptInProcess(pdf: Buffer, password: string) {
  const child = spawn(process.execPath, programArguments(), {
    cwd: fileURLToPath(new URL(".", import.meta.url)),
    env: {},
    stdio: ["pipe", "pipe", "ignore"],
    timeout: TIMEOUT_MS,
    killSignal: "SIGKILL",
  });
  // A process that ends early closes its input. The exit code says why.
  child.stdin.on("error", () => undefined);
  child.stdin.write(`${JSON.stringify(password)}\n`);
  child.stdin.end(pdf);
  const [encrypted] = await Promise.all([buffer(child.stdout), once(child, "close")]);
  return { encrypted, exitCode: child.exitCode };
}

/** Throws a 400 for a PDF that can't be encrypted: it must never be attached unprotected. */
export async function encryptAttachment(pdf: Buffer, password: string): Promise<Buffer> {
  assertAttachmentSize(pdf.length);
  const { encrypted, exitCode } = await processes.run(() => encryptInProcess(pdf, password));
  if (exitCode === 0 && encrypted.length > 0) return encrypted;
  if (exitCode === NOT_ENCRYPTABLE) {
    throw new CodedError(
      "ATTACHMENT_NOT_ENCRYPTABLE",
      "Bu PDF bozuk ya da zaten şifreli olduğu için şifrelenemedi; bağlantı ile gönderin. / This PDF could not be encrypted because it is damaged or already protected; send it as a link.",
      400,
    );
  }
  // Out of memory or out of time: nothing is wrong with the file.
  log.warn(`gave up on a PDF of ${pdf.length} bytes: exit code ${exitCode}`);
  throw tooLarge(
    "Bu PDF şifrelenemeyecek kadar büyük veya karmaşık",
    "This PDF is too large or too complex to encrypt",
  );
}
