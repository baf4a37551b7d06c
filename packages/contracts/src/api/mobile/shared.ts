/** Shapes that several families of the mobile API use. */
import type { Success } from "../route.ts";

/** The response of a route that has nothing to report. */
export type Done = Success<Record<string, never>>;
export type Items<Item> = Success<{ items: Item[] }>;

/** One of the caller's own active links. */
export interface OnLink {
  linkId: string;
}

/** `url` works once, for 60 seconds, with the access token of the device that asked for it. */
export interface DownloadAddress {
  url: string;
  expiresAt: string;
  filename: string;
}

/** A presigned address of the object store: it needs no token. */
export interface FileAddress {
  url: string;
  expiresAt: string;
}

export interface UploadRequest {
  name: string;
  mime: string;
  /** Bytes. */
  size: number;
}

/** PUT the bytes to `uploadUrl` with the declared content type, then complete the upload. */
export interface UploadAddress {
  uploadUrl: string;
  fileId: string;
  expiresAt: string;
}
