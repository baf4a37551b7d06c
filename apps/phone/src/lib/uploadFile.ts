import type { UploadRequest } from "@quorvex/contracts/api/mobile/shared";
import { errorOf } from "../api/apiError";
import { localFiles } from "../device/localFiles";
import type { PickedFile } from "../device/pickers";

export interface UploadCalls {
  presign: (
    file: UploadRequest,
  ) => Promise<{ uploadUrl: string; fileId: string; headers?: Record<string, string> }>;
  complete: (fileId: string) => Promise<unknown>;
}

/** If the answer was lost, the file may be stored already, and another upload would store it twice. */
async function confirm(complete: UploadCalls["complete"], fileId: string): Promise<void> {
  try {
    await complete(fileId);
  } catch (error) {
    const { status, sessionUnknown } = errorOf(error);
    if (status && !sessionUnknown) throw error;
    await complete(fileId);
  }
}

/** Sends a file straight to the object store, and resolves with its id. */
export async function uploadFile(
  { uri, name, mime, size }: PickedFile,
  { presign, complete }: UploadCalls,
): Promise<string> {
  const { uploadUrl, fileId, headers } = await presign({ name, mime, size });
  const status = await localFiles.put(uploadUrl, uri, { "Content-Type": mime, ...headers });
  if (status < 200 || status > 299) throw new Error(`the object store answered ${status}`);
  await confirm(complete, fileId);
  return fileId;
}
