import { filesAPI } from "./api/services/files.ts";

/** Downloads a stored file. The object store serves the signed address as an attachment. */
export async function downloadFile(file: { _id: string; originalName?: string }): Promise<void> {
  const { downloadUrl, filename } = await filesAPI.download(file._id);
  const link = document.createElement("a");
  link.href = downloadUrl;
  link.download = filename || file.originalName || "document";
  link.click();
}
