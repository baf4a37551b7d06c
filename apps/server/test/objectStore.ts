/** The object store's stand-in for a test, and an upload as the desktop makes it. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { UploadRequest } from "@quorvex/contracts/api/files";
import type { StoredFile } from "@quorvex/contracts/file";
import { CREDENTIALS, startObjectStore } from "@quorvex/object-store";
import type { Caller } from "./httpCaller.ts";

export interface TestStore {
  url: string;
  /** Pass these to the API or process under test. */
  settings: Readonly<Record<string, string>>;
  stop(): Promise<void>;
}

/** Without `dir`, the objects are in a temporary folder that `stop` removes. */
export async function startTestStore(
  options: { dir?: string; now?: () => number } = {},
): Promise<TestStore> {
  const dir = options.dir ?? (await mkdtemp(join(tmpdir(), "quorvex-objects-")));
  const store = await startObjectStore({ ...options, dir });
  return {
    url: store.url,
    settings: {
      R2_ENDPOINT: store.url,
      R2_ACCESS_KEY_ID: CREDENTIALS.accessKeyId,
      R2_SECRET_ACCESS_KEY: CREDENTIALS.secretAccessKey,
    },
    async stop() {
      await store.stop();
      if (!options.dir) await rm(dir, { recursive: true, force: true });
    },
  };
}

export type TestUpload = Partial<UploadRequest> & { content?: string | Buffer };

/** Presigns and sends the bytes, but doesn't confirm. Returns the pending file's id. */
export async function putFile(
  api: { call: Caller },
  token: string,
  { content = "Some text", ...fields }: TestUpload = {},
): Promise<string> {
  const bytes = new Uint8Array(Buffer.from(content));
  const defaults = { pool: "pool", originalName: "notes.txt", mime: "text/plain" };
  const body = { ...defaults, size: bytes.length, ...fields };
  const presigned = await api.call("POST", "/files/presign-upload", { token, body });
  if (presigned.status !== 200) throw new Error(`presign: ${JSON.stringify(presigned.body)}`);
  const { fileId, uploadUrl } = presigned.body as { fileId: string; uploadUrl: string };
  const headers = { "content-type": body.mime };
  const sent = await fetch(uploadUrl, { method: "PUT", headers, body: bytes });
  if (!sent.ok) throw new Error(`PUT: ${await sent.text()}`);
  return fileId;
}

export async function uploadFile(
  api: { call: Caller },
  token: string,
  upload: TestUpload = {},
): Promise<StoredFile> {
  const body = { fileId: await putFile(api, token, upload) };
  const confirmed = await api.call("POST", "/files/confirm-upload", { token, body });
  if (confirmed.status !== 200) throw new Error(`confirm: ${JSON.stringify(confirmed.body)}`);
  return (confirmed.body as { file: StoredFile }).file;
}
