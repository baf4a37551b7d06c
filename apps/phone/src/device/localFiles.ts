import { FileSystemUploadType, getInfoAsync, uploadAsync } from "expo-file-system/legacy";

/** Files that a picker has handed over. */
export const localFiles = {
  /** In bytes. A picker may report the size before compression, or none. */
  async measure(uri: string): Promise<number> {
    const info = await getInfoAsync(uri);
    if (!info.exists) throw new Error("the picked file is gone");
    return info.size;
  },
  /** Sends the bytes as the request's body, and resolves with the response's status. */
  async put(url: string, uri: string, headers: Record<string, string>): Promise<number> {
    const options = {
      httpMethod: "PUT",
      uploadType: FileSystemUploadType.BINARY_CONTENT,
      headers,
    } as const;
    return (await uploadAsync(url, uri, options)).status;
  },
};
