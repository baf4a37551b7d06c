/*
 * Reads the picked file by fetching its URI, once to measure it and again to send it.
 */
import type * as Native from "./localFiles";

const read = async (uri: string): Promise<Blob> => (await fetch(uri)).blob();

export const localFiles: typeof Native.localFiles = {
  measure: async (uri) => (await read(uri)).size,
  put: async (url, uri, headers) =>
    (await fetch(url, { method: "PUT", headers, body: await read(uri) })).status,
};
