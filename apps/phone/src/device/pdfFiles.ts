import { randomUUID } from "expo-crypto";
import {
  cacheDirectory,
  deleteAsync,
  documentDirectory,
  downloadAsync,
  makeDirectoryAsync,
} from "expo-file-system/legacy";
import { Platform } from "react-native";

export interface FetchedFile {
  uri: string;
  status: number;
  headers: Record<string, string>;
}

/** Android's share call returns before the receiving app has read the file. */
const ANDROID_READ_TIME_MS = 600_000;

/** Deletes the file with its folder. Never rejects: the system clears the cache anyway. */
const remove = (uri: string): Promise<void> =>
  deleteAsync(uri.slice(0, uri.lastIndexOf("/")), { idempotent: true }).catch(() => {});

/** Local copies of PDFs. */
export const pdfFiles = {
  /** Stores whatever the server answers. Each copy has its own folder, because file names repeat. */
  async fetch(
    url: string,
    filename: string,
    headers: Record<string, string>,
  ): Promise<FetchedFile> {
    const folder = `${cacheDirectory ?? documentDirectory}pdf/${randomUUID()}/`;
    const target = folder + encodeURIComponent(filename);
    await makeDirectoryAsync(folder, { intermediates: true });
    try {
      return await downloadAsync(url, target, { headers });
    } catch (error) {
      await remove(target);
      throw error;
    }
  },
  remove,
  /** Opens the share sheet and deletes the copy afterwards. Rejects if there is no share sheet. */
  async handOver(uri: string, filename: string): Promise<void> {
    try {
      const { shareAsync } = await import("expo-sharing");
      const type = { mimeType: "application/pdf", UTI: "com.adobe.pdf" };
      await shareAsync(uri, { ...type, dialogTitle: filename });
    } catch (error) {
      await remove(uri);
      throw error;
    }
    if (Platform.OS === "android") setTimeout(() => void remove(uri), ANDROID_READ_TIME_MS);
    else await remove(uri);
  },
};
