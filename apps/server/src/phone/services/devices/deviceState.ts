/**
 * What the access-token check needs of a device, cached in this process. Another process sees a revocation
 * only when its own entry expires.
 */
import type { AnyId } from "../../../platform/database/recordId.ts";
import { MobileDevices } from "../../../records/phone/mobileDevices.ts";

const CACHE_TTL_MS = 30_000;
const MAX_CACHED = 5_000;

export interface DeviceState {
  found: boolean;
  /** Also true for an unknown device. */
  revoked: boolean;
  familyId: string;
  /** This and `at`, the time of the reading, are epoch milliseconds. */
  mfaAt: number | null;
  at: number;
}

const cache = new Map<string, DeviceState>();

export async function deviceState(deviceId: AnyId): Promise<DeviceState> {
  const cached = cache.get(String(deviceId));
  if (cached && Date.now() - cached.at < CACHE_TTL_MS) return cached;
  const device = await MobileDevices.findById(deviceId).select("revokedAt familyId mfaAt").lean();
  const state = {
    found: device !== null,
    revoked: !device || Boolean(device.revokedAt),
    familyId: device?.familyId ?? "",
    mfaAt: device?.mfaAt?.getTime() ?? null,
    at: Date.now(),
  };
  if (cache.size > MAX_CACHED) cache.clear();
  cache.set(String(deviceId), state);
  return state;
}

export function forgetDevice(deviceId: AnyId): void {
  cache.delete(String(deviceId));
}
