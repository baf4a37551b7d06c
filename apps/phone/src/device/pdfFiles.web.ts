/*
 * Holds each response as a Blob behind an object URL, whatever the status, so the caller has to
 * check that. The Blob stays in memory until the URL is revoked, by `remove` or by the timer that
 * `handOver` starts.
 */
import type * as Native from "./pdfFiles";

/** The browser reads the Blob some time after the click. */
const READ_TIME_MS = 60_000;

export const pdfFiles: typeof Native.pdfFiles = {
  async fetch(url, _filename, headers) {
    const response = await fetch(url, { headers });
    return {
      uri: URL.createObjectURL(await response.blob()),
      status: response.status,
      headers: { "content-type": response.headers.get("content-type") ?? "" },
    };
  },
  remove: (uri) => Promise.resolve(URL.revokeObjectURL(uri)),
  handOver(uri, filename) {
    Object.assign(document.createElement("a"), { href: uri, download: filename }).click();
    setTimeout(() => URL.revokeObjectURL(uri), READ_TIME_MS);
    return Promise.resolve();
  },
};
