import type { UploadRequest } from "@quorvex/contracts/api/mobile/shared";
import { localFiles } from "../device/localFiles";
import type { PickedFile } from "../device/pickers";

export interface UploadCalls {
  presign: (
    file: UploadRequest,
  ) => Promise<{ uploadUrl: string; fileId: string; headers?: Record<string, string> }>;
  complete: (fileId: string) => Promise<unknown>;
}

/** Sends a file straight to the object store, and resolves with its id. The upload has to be completed then. */
export async function storeFile(
  { uri, name, mime, size }: PickedFile,
  { presign }: Pick<UploadCalls, "presign">,
): Promise<string> {
  const { uploadUrl, fileId, headers } = await presign({ name, mime, size });
  const status = await localFiles.put(uploadUrl, uri, { "Content-Type": mime, ...headers });
  if (status < 200 || status > 299) throw new Error(`the object store answered ${status}`);
  return fileId;
}
