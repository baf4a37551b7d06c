/** An account's own SMTP server for a test file, with real TLS and a password. */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import tls from "node:tls";
import type { SmtpInput } from "@quorvex/contracts/api/mailSettings";
import type { SmtpSecurity } from "@quorvex/contracts/mail";
import { localhostCertificate } from "@quorvex/mail-catcher";
import { vi } from "vitest";
import { startTestMail, type TestMail } from "./mail.ts";

export interface AccountMailServer extends TestMail {
  /** The body of a save or a connection test that reaches this server. */
  input: SmtpInput & { port: number; password: string };
}

/** The script element checks that the API's input cleaning leaves passwords alone. */
const LOGIN = { username: "payroll", password: "pa55<script>x</script>w0rd" };

export async function startAccountMailServer(security: SmtpSecurity): Promise<AccountMailServer> {
  const server = await startTestMail({ account: { security, ...LOGIN } });
  const sender = { fromEmail: "pay@bureau.example", fromName: "Bureau Payroll" };
  const input = { enabled: true, host: "localhost", port: server.smtpPort, security };
  return { ...server, input: { ...input, ...LOGIN, ...sender } };
}

/** The settings that let the API connect to servers on these local ports. */
export function allowLocalPorts(...ports: number[]): Record<string, string> {
  return { MAIL_SMTP_ALLOW_LOOPBACK_FOR_TESTS: "1", MAIL_SMTP_TEST_PORTS: ports.join(",") };
}

/**
 * Makes the servers' certificate this process's trusted root until the test ends. The certificate and
 * its host name are still verified. For a child process, see `certificateFile`.
 */
export async function trustAccountMailServers(): Promise<void> {
  const { cert } = await localhostCertificate();
  const createContext = tls.createSecureContext;
  vi.spyOn(tls, "createSecureContext").mockImplementation((options) =>
    createContext({ ...options, ca: cert }),
  );
}

/** The servers' certificate as a file, for the NODE_EXTRA_CA_CERTS of a child process. */
export async function certificateFile(): Promise<{ path: string; remove: () => Promise<void> }> {
  const folder = await mkdtemp(join(tmpdir(), "quorvex-certificate-"));
  const path = join(folder, "localhost.pem");
  await writeFile(path, (await localhostCertificate()).cert);
  return { path, remove: () => rm(folder, { recursive: true }) };
}
