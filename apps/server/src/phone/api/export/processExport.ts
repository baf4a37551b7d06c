/** The export job: packs a person's data, stores the archive and mails a link to it. */
import { createReadStream } from "node:fs";
import { stat } from "node:fs/promises";
import { join } from "node:path";
import { sendSystem } from "../../../core/mail/mailService.ts";
import { notifyMobile } from "../../../core/notifications/notifyMobile.ts";
import { toAccount } from "../../../core/realtime/mobileEmit.ts";
import { logFor, logged } from "../../../platform/log.ts";
import { presignDownload, presignUpload } from "../../../platform/objectStore/r2Service.ts";
import { inPrivateFolder } from "../../../platform/privateFolder.ts";
import { type Account, findById } from "../accounts/accounts.ts";
import { addDataOf } from "./collect.ts";
import type { ExportJob } from "./exportQueue.ts";
import { writeZip } from "./zipFile.ts";

/**
 * Sets both the link's lifetime (24 * 3,600 = 86,400 seconds) and the hours named in the mail, so
 * the two agree.
 */
const LINK_HOURS = 24;
const UPLOAD_TIMEOUT_MS = 10 * 60_000;
const ZIP = "application/zip";

/** Keeps a job that runs again in this process from mailing twice. */
const mailed = new Set<string>();

/**
 * A skipped export is returned, not thrown, so the queue counts the job as done and doesn't retry
 * it.
 */
export type ExportResult =
  | { ok: true; key: string; bytes: number }
  | { ok: false; skipped: "no_account" | "account_gone" };

/** Returns the archive's size. */
async function store(key: string, path: string): Promise<number> {
  // The presigned request and the `content-length` header must name the same size, so it is read
  // once from the finished file.
  const { size } = await stat(path);
  const { url } = await presignUpload({ key, mime: ZIP, size });
  // Node's `fetch` rejects a stream as the body unless `duplex` is "half".
  const upload = {
    method: "PUT",
    headers: { "content-type": ZIP, "content-length": String(size) },
    body: createReadStream(path),
    duplex: "half",
  };
  const response = await fetch(url, {
    ...upload,
    redirect: "error",
    signal: AbortSignal.timeout(UPLOAD_TIMEOUT_MS),
  } as unknown as RequestInit);
  // The answer's body isn't read. Cancelling it before the status check frees the connection on
  // failure too.
  await response.body?.cancel();
  if (!response.ok) throw new Error(`r2 put ${response.status}`);
  return size;
}

async function deliver(account: Account, exportId: string): Promise<ExportResult> {
  // The same key for every attempt, so that a retry overwrites the object.
  const key = `mobile-exports/${String(account._id)}/${exportId}.zip`;
  const bytes = await inPrivateFolder(async (folder) => {
    // `writeZip` opens its file with "wx", which fails if the file exists, so each attempt needs a
    // folder without an `export.zip`.
    const path = join(folder, "export.zip");
    await writeZip(path, (zip) => addDataOf(account, zip));
    return store(key, path);
  });
  const { url } = await presignDownload({
    key,
    filename: "quorvex-data.zip",
    ttl: LINK_HOURS * 3_600,
  });
  if (!mailed.has(exportId)) {
    await sendSystem({
      template: "mobile_export_ready",
      to: account.email,
      vars: { url, expiresHours: LINK_HOURS },
      account: { model: "MobileAccount", id: account._id },
      source: "mobile.export",
    });
    // Added after the mail is sent: if sending throws, the id stays out and the next attempt mails
    // again.
    mailed.add(exportId);
  }
  return { ok: true, key, bytes };
}

export async function processExport(job: {
  data: ExportJob;
  attemptsMade: number;
  opts: { attempts?: number };
}): Promise<ExportResult> {
  const { accountId, exportId } = job.data;
  if (!accountId) return { ok: false, skipped: "no_account" };
  try {
    const account = await findById(accountId);
    return account?.status === "active"
      ? await deliver(account, exportId)
      : { ok: false, skipped: "account_gone" };
  } catch (error) {
    logFor("mobile export").error("failed (will retry if attempts left):", error);
    // `attemptsMade` doesn't include the current run. With 3 attempts it is 0, 1 and 2, and 2 >= 3
    // - 1 marks the last. Without `attempts`, the first failure is the last.
    if (job.attemptsMade >= (job.opts.attempts ?? 1) - 1) {
      toAccount(accountId, "export:failed", {});
      await notifyMobile({
        type: "export_failed",
        accountIds: [accountId],
        dedupeKey: `export_failed:${exportId}`,
      }).catch(logged("mobile export", "failure not told:"));
    }
    // Thrown again so that the queue sees the failure and can retry. A failed notification is
    // caught above and can't replace this error.
    throw error;
  }
}
