import { presignDownload, type PresignedUrl } from "../../platform/objectStore/r2Service.ts";
import { type FileRow, Files } from "../../records/documents/files.ts";
import { downloadName } from "./fileNames.ts";

/** `ip` is stored as the last download's address, where the caller records one. */
export async function countDownload({ _id }: Pick<FileRow, "_id">, ip?: string): Promise<void> {
  const $set = { lastDownloadAt: new Date(), ...(ip !== undefined && { lastDownloadIp: ip }) };
  await Files.updateOne({ _id }, { $inc: { downloadCount: 1 }, $set });
}

/** A short-lived address that downloads the file under its name. Counts as one download. */
export async function issueDownload(file: FileRow, ip?: string): Promise<PresignedUrl> {
  const address = await presignDownload({ key: file.key, filename: downloadName(file) });
  await countDownload(file, ip);
  return address;
}
