/**
 * Single-use download addresses. The token binds an address to one device. The record in Redis makes it work
 * only once across all instances, so there is no fallback to this process's memory.
 */
import { randomBytes } from "node:crypto";
import { mobileDownloadApi as api } from "@quorvex/contracts/api/mobile/employee";
import type { DownloadAddress } from "@quorvex/contracts/api/mobile/shared";
import { pathOf } from "@quorvex/contracts/api/route";
import type { Request } from "express";
import type { Redis } from "ioredis";
import { sendDownload } from "../../../documents/sendDownload.ts";
import { named } from "../../../platform/requests/contentDisposition.ts";
import { withKeyStore } from "../../push/keyStore.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { sessionOf } from "../access/session.ts";
import { DOWNLOAD_TTL_SEC, inSeconds, signDownload, verifyDownload } from "../access/tokens.ts";
import { employeeKey, limiters, limitPdfs } from "../frame/rateLimits.ts";
import { refusal } from "../frame/refusals.ts";
import { mobileRouter } from "../frame/router.ts";
import { fetchPdf } from "../mainApiCalls.ts";
import type { DocumentReference } from "./references.ts";
import { textIn } from "../../../platform/requests/texts.ts";

const STORE_TIMEOUT_MS = 5_000;

interface DownloadRecord extends DocumentReference {
  accountId: string;
  deviceId: string;
  /** A preview. */
  inline: boolean;
}

const keyOf = (jti: string): string => `mdl:${jti}`;

function inStore<T>(command: (redis: Redis) => Promise<T>): Promise<T> {
  return withKeyStore(STORE_TIMEOUT_MS, command).catch(() => {
    throw refusal("downloadUnavailable");
  });
}

export async function issueAddress(
  req: Pick<Request, "protocol" | "headers">,
  ref: DocumentReference,
  { inline = false } = {},
): Promise<DownloadAddress> {
  const { accountId, deviceId } = sessionOf(req);
  const jti = randomBytes(16).toString("hex");
  const record: DownloadRecord = { ...ref, accountId, deviceId, inline };
  await inStore((redis) => redis.set(keyOf(jti), JSON.stringify(record), "EX", DOWNLOAD_TTL_SEC));
  const token = await signDownload({ sub: accountId, did: deviceId, jti });
  return {
    url: `${req.protocol}://${req.headers.host}${pathOf(api.download, { token })}`,
    expiresAt: inSeconds(DOWNLOAD_TTL_SEC),
    filename: ref.filename,
  };
}

/**
 * Only `fetchOnce` uses the address up: after another device's attempt, or when a limit refuses the PDF, the right device
 * can still use it.
 */
async function readAddress(
  token: string,
  deviceId: string,
): Promise<{ key: string; record: DownloadRecord }> {
  const claims = await verifyDownload(token);
  if (claims === "expired") throw refusal("downloadExpired");
  if (claims === "invalid") throw refusal("downloadInvalid");
  if (claims.did !== deviceId) throw refusal("downloadOtherDevice");
  const key = keyOf(claims.jti);
  const stored = await inStore((redis) => redis.get(key));
  if (!stored) throw refusal("downloadUsed");
  return { key, record: JSON.parse(stored) as DownloadRecord };
}

async function fetchOnce(key: string, record: DownloadRecord): Promise<Buffer> {
  if ((await inStore((redis) => redis.del(key))) === 0) throw refusal("downloadUsed");
  const buffer = await fetchPdf(record);
  if (typeof buffer !== "number") return buffer;
  throw refusal(buffer === 404 ? "documentMissing" : "documentUnavailable");
}

export const downloadRoutes = mobileRouter("/v1/dl", {
  logPrefix: "[mobile /dl] hata:",
  unexpected: "shortServerError",
});

downloadRoutes.serve(api.download, [mobileAuth, limiters.download], async (req, res) => {
  const { key, record } = await readAddress(textIn(req.params["token"]), sessionOf(req).deviceId);
  const { accountId, employeeId, filename, inline } = record;
  const buffer = await limitPdfs(employeeKey(accountId, employeeId), () => fetchOnce(key, record));
  sendDownload(res, {
    buffer,
    contentType: "application/pdf",
    ...named(filename, "document.pdf"),
    inline,
  });
});
