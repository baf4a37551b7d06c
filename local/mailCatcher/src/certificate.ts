/** A self-signed certificate for "localhost", created once per process with the `openssl` tool. */
import { execFile } from "node:child_process";
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

/** Both in PEM form. */
interface Certificate {
  key: string;
  cert: string;
}

/**
 * Split at each space before use, so no argument may contain one. The two output names are
 * relative and land in the temporary folder.
 */
const ARGUMENTS =
  "req -x509 -newkey rsa:2048 -nodes -days 30 -subj /CN=localhost -addext subjectAltName=DNS:localhost -keyout key.pem -out cert.pem";

async function createCertificate(): Promise<Certificate> {
  const cwd = await mkdtemp(join(tmpdir(), "mail-catcher-"));
  try {
    await promisify(execFile)("openssl", ARGUMENTS.split(" "), { cwd });
    const read = (file: string) => readFile(join(cwd, file), "utf8");
    return { key: await read("key.pem"), cert: await read("cert.pem") };
  } finally {
    // Runs even if `openssl` fails, so no private key stays on disk.
    await rm(cwd, { recursive: true });
  }
}

let certificate: Promise<Certificate> | undefined;

export function localhostCertificate(): Promise<Certificate> {
  // Keeps the promise, not its result, so callers that arrive while `openssl` runs share the same
  // certificate.
  certificate ??= createCertificate();
  return certificate;
}
