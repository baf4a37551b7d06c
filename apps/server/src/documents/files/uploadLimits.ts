/** The two limits of an upload: the size of one file, and the tenant's quota. */
import { DEFAULT_MAX_UPLOAD_BYTES } from "@quorvex/contracts/file";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { Refusal } from "@quorvex/contracts/refusal";
import { type Refused, refused } from "../../platform/requests/refused.ts";
import { getAgentQuotaBytes, getAgentUsage } from "./storage.ts";

const FILE_TOO_LARGE = refused(
  413,
  {
    code: "FILE_TOO_LARGE",
    tr: "Dosya izin verilen boyuttan büyük",
    en: "The file is larger than allowed",
  },
  { maxBytes: DEFAULT_MAX_UPLOAD_BYTES },
);
const QUOTA_EXCEEDED: Refusal = {
  code: "QUOTA_EXCEEDED",
  tr: "Depolama kotası aşıldı",
  en: "Storage quota exceeded",
};

export function quotaExceeded(used: number, quota: number, requested: number): Refused {
  return refused(413, QUOTA_EXCEEDED, {
    used,
    quota,
    requested,
    available: Math.max(quota - used, 0),
  });
}

/** The refusal of a file of this size, or the tenant's quota if the file fits. */
export async function checkLimits(
  agentId: AnyId,
  size: number,
): Promise<{ quota: number } | Refused> {
  if (size > DEFAULT_MAX_UPLOAD_BYTES) return FILE_TOO_LARGE;
  const [used, quota] = await Promise.all([getAgentUsage(agentId), getAgentQuotaBytes(agentId)]);
  return used + size > quota ? quotaExceeded(used, quota, size) : { quota };
}
