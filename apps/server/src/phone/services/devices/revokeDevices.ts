/** Signs devices out. Each function returns how many it revoked; a revoked device keeps its first reason. */
import type { QueryFilter } from "mongoose";
import { endConnections } from "../../../core/realtime/mobileEmit.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import {
  type MobileDevice,
  MobileDevices,
  type RevokeReason,
} from "../../../records/phone/mobileDevices.ts";
import { forgetDevice } from "./deviceState.ts";

async function revokeMatching(
  filter: QueryFilter<MobileDevice>,
  revokeReason: RevokeReason,
): Promise<number> {
  // Matching only `revokedAt: null` keeps the first reason and time, and makes the count cover new
  // revocations alone. The refresh hashes and push token go in the same write, so no device is
  // left revoked but still holding them.
  const { modifiedCount } = await MobileDevices.updateMany(
    { ...filter, revokedAt: null },
    {
      $set: { revokedAt: new Date(), revokeReason },
      $unset: { refreshHash: 1, prevRefreshHash: 1, pushTokenSealed: 1, pushProvider: 1 },
    },
  );
  // Devices revoked earlier match too, so a repeated call returns 0 yet still clears their cache
  // entries and ends their connections. Without forgetDevice, this process could take a device as
  // valid for up to 30 seconds.
  const revokedIds = await MobileDevices.distinct("_id", { ...filter, revokedAt: { $ne: null } });
  for (const deviceId of revokedIds) forgetDevice(deviceId);
  // A phone that signs out itself must not be told that its session has ended.
  endConnections(revokedIds, { tell: revokeReason !== "logout" });
  return modifiedCount;
}

export function revoke({
  deviceId,
  reason = "user",
}: {
  deviceId: AnyId;
  reason?: RevokeReason;
}): Promise<number> {
  return revokeMatching({ _id: deviceId }, reason);
}

export async function revokeFamily(
  familyId: string | undefined,
  reason: RevokeReason = "reuse",
): Promise<number> {
  // Without a family id there is nothing to match on, so no update runs.
  return familyId ? revokeMatching({ familyId }, reason) : 0;
}

export function revokeAllForAccount(
  accountId: AnyId,
  {
    reason = "password",
    exceptDeviceId = null,
  }: { reason?: RevokeReason; exceptDeviceId?: AnyId | null } = {},
): Promise<number> {
  // The excepted device is missing from the filter's matches altogether, so its connection stays
  // open too.
  return revokeMatching(
    { accountId, ...(exceptDeviceId && { _id: { $ne: exceptDeviceId } }) },
    reason,
  );
}
