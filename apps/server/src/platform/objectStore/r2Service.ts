/** The operations on the object store. Clients move the bytes themselves, through presigned addresses. */
import { AwsV4Signer } from "aws4fetch";
import { contentDisposition, named } from "../requests/contentDisposition.ts";
import { settings } from "../settings.ts";
import { encodeKey, getBucketName, getR2Client, objectUrl } from "./r2Client.ts";

export const UPLOAD_TTL_SEC = 900;
export const DOWNLOAD_TTL_SEC = 900;
export const TRASH_PREFIX = "_trash";
export const UNKNOWN_MIME = "application/octet-stream";

const MAX_NAME_LENGTH = 200;

/** The address is a secret: never log it. */
export interface PresignedUrl {
  url: string;
  expiresInSec: number;
  expiresAt: Date;
}

interface StoreRequest {
  method: "GET" | "HEAD" | "PUT" | "DELETE";
  key: string;
  query?: Record<string, string>;
  headers?: Record<string, string>;
}

async function sign({ method, key, query, headers }: StoreRequest, signQuery: boolean) {
  const { accessKeyId, secretAccessKey, service, region, cache } = getR2Client();
  const url = `${objectUrl(key).href}?${new URLSearchParams(query).toString()}`;
  const client = { accessKeyId, secretAccessKey, service, region, cache };
  // Without `allHeaders` the content type and length stay unsigned.
  return new AwsV4Signer({ ...client, method, url, headers, signQuery, allHeaders: true }).sign();
}

async function presign(request: StoreRequest, ttl: number): Promise<PresignedUrl> {
  const query = { ...request.query, "X-Amz-Expires": String(ttl) };
  const { url } = await sign({ ...request, query }, true);
  // The signature covers a space as %20, and not every store reads "+" as one.
  url.search = url.search.replaceAll("+", "%20");
  return { url: url.href, expiresInSec: ttl, expiresAt: new Date(Date.now() + ttl * 1000) };
}

/** Throws unless the status is 2xx or `alsoAccepted`. */
async function send(request: StoreRequest, alsoAccepted?: number): Promise<Response> {
  const { method, url, headers } = await sign(request, false);
  // A compressed response would report another length than the object's.
  headers.set("accept-encoding", "identity");
  const signal = AbortSignal.timeout(settings().R2_TIMEOUT_MS);
  const response = await fetch(url, { method, headers, signal, redirect: "error" });
  if (response.ok || response.status === alsoAccepted) return response;
  await response.body?.cancel();
  throw new Error(`R2 ${method} failed with status ${response.status}`);
}

/** The PUT must send exactly this content type and, if a size is given, this many bytes. */
export function presignUpload(upload: {
  key: string;
  mime?: string;
  size?: number;
  ttl?: number;
}): Promise<PresignedUrl> {
  const { key, mime, size = -1, ttl = UPLOAD_TTL_SEC } = upload;
  const signsSize =
    Number.isSafeInteger(size) && size >= 0 && settings().R2_SIGN_CONTENT_LENGTH !== "0";
  const headers = {
    "content-type": mime || UNKNOWN_MIME,
    ...(signsSize && { "content-length": String(size) }),
  };
  return presign({ method: "PUT", key, headers }, ttl);
}

export async function storeObject(object: {
  key: string;
  mime: string;
  bytes: Uint8Array<ArrayBuffer>;
}): Promise<void> {
  const { key, mime, bytes: body } = object;
  const { url } = await presignUpload({ key, mime, size: body.length });
  const signal = AbortSignal.timeout(settings().R2_TIMEOUT_MS);
  const headers = { "content-type": mime };
  const response = await fetch(url, { method: "PUT", headers, body, signal, redirect: "error" });
  await response.body?.cancel();
  if (!response.ok) throw new Error(`R2 PUT failed with status ${response.status}`);
}

export function presignDownload(download: {
  key: string;
  filename?: string;
  ttl?: number;
}): Promise<PresignedUrl> {
  const { key, filename, ttl = DOWNLOAD_TTL_SEC } = download;
  const name = (filename || "download").replaceAll(/[\r\n"\\]/gu, "_").slice(0, MAX_NAME_LENGTH);
  // Some stores refuse to answer with a header that isn't ASCII.
  const isPlain = /^[ -~]*$/u.test(name);
  const header = contentDisposition(isPlain ? { filename: name } : named(name, "download"));
  const query = { "response-content-disposition": header, "response-cache-control": "no-store" };
  return presign({ method: "GET", key, query }, ttl);
}

export async function headObject({
  key,
}: {
  key: string;
}): Promise<{ exists: boolean; size: number; mime: string }> {
  const { ok, headers } = await send({ method: "HEAD", key }, 404);
  if (!ok) return { exists: false, size: 0, mime: "" };
  const size = Math.max(Number(headers.get("content-length")) || 0, 0);
  return { exists: true, size, mime: headers.get("content-type") ?? "" };
}

export async function deleteObject({ key }: { key: string }): Promise<void> {
  await send({ method: "DELETE", key });
}

/** A stream, as several large objects would fill the process's memory. */
export async function downloadObject({
  key,
}: {
  key: string;
}): Promise<{ stream: AsyncIterable<Uint8Array>; mime: string }> {
  const response = await send({ method: "GET", key });
  if (!response.body) throw new Error(`R2 object body empty: ${key}`);
  const mime = response.headers.get("content-type") || UNKNOWN_MIME;
  return { stream: response.body, mime };
}

export async function copyObject({ from, to }: { from: string; to: string }): Promise<void> {
  const headers = { "x-amz-copy-source": `${getBucketName()}/${encodeKey(from)}` };
  const response = await send({ method: "PUT", key: to, headers });
  // S3 reports a copy that failed midway with status 200 and an error in the body.
  if ((await response.text()).includes("<Error>")) throw new Error("R2 copy failed");
}

/** Copies, then deletes. If the copy fails, nothing is deleted. */
export async function moveToTrash({
  key,
  fileId,
}: {
  key: string;
  fileId: string;
}): Promise<{ trashKey: string }> {
  const trashKey = `${TRASH_PREFIX}/${fileId}/${key}`;
  await copyObject({ from: key, to: trashKey });
  await deleteObject({ key });
  return { trashKey };
}
