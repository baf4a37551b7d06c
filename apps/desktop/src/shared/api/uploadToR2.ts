import { ApiError } from "./failure.ts";

export const DEFAULT_MIME = "application/octet-stream";

/** The presigned address is valid for as long. */
const UPLOAD_TIMEOUT_MS = 15 * 60_000;

interface UploadOptions {
  mime?: string;
  onProgress?: (percent: number) => void;
}

/** False for a file that was changed, moved or deleted after the user had chosen it. */
const isReadable = (file: Blob): Promise<boolean> =>
  file
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    );

/**
 * Sends a file's bytes straight to the object store, without any of the API's headers.
 * XMLHttpRequest, because `fetch` can't report upload progress.
 */
export function uploadToR2(
  presignedUrl: string,
  file: Blob,
  { mime, onProgress }: UploadOptions = {},
): Promise<void> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const fail = (code: string) =>
      reject(new ApiError({ statusCode: request.status, code, message: "" }));
    request.open("PUT", presignedUrl);
    request.timeout = UPLOAD_TIMEOUT_MS;
    request.setRequestHeader("Content-Type", mime || DEFAULT_MIME);
    request.upload.addEventListener("progress", ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total > 0) onProgress?.(Math.round((loaded / total) * 100));
    });
    request.addEventListener("load", () =>
      request.status < 300 ? resolve() : fail("UPLOAD_REFUSED"),
    );
    request.addEventListener("error", () => {
      void isReadable(file).then((readable) => fail(readable ? "NETWORK_ERROR" : "FILE_CHANGED"));
    });
    request.addEventListener("abort", () => fail("NETWORK_ERROR"));
    request.addEventListener("timeout", () => fail("TIMEOUT"));
    request.send(file);
  });
}
