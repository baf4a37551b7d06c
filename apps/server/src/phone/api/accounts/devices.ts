/**
 * Trusted devices and their refresh chains. A refresh token is replaced at every use. If the replaced token
 * comes back, somebody has a copy of it, and the device is signed out. Only the renewal that replaced the token
 * may be repeated, because its answer can get lost.
 */
import { createHmac, randomBytes } from "node:crypto";
import type { AccessToken, PhoneLocale, TokenTriple } from "@quorvex/contracts/api/mobile/auth";
import { retryDuplicate } from "../../../platform/database/connection.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { sealField } from "../../../platform/secretBox.ts";
import { type MobileAccount, MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import {
  type MobileDevice,
  MobileDevices,
  type PushProvider,
} from "../../../records/phone/mobileDevices.ts";
import { forgetDevice } from "../../services/devices/deviceState.ts";
import { revokeFamily } from "../../services/devices/revokeDevices.ts";
import { inSeconds, newOpaqueToken, sha256, signAccess } from "../access/tokens.ts";
import { mobileConfig } from "../config.ts";
import { fieldsIn } from "../frame/input.ts";
import { textIn } from "../../../platform/requests/texts.ts";

const HOUR_MS = 3_600_000;
const MIN_REFRESH_LENGTH = 20;
const MAX_INSTALL_ID_LENGTH = 200;
const DETAIL_LENGTHS = { model: 120, osVersion: 40, appVersion: 40, locale: 8 };

export type DeviceInput = Pick<
  MobileDevice,
  "installId" | "platform" | keyof typeof DETAIL_LENGTHS
>;
type TokenOwner = Pick<MobileAccount, "_id" | "tokenVersion">;

/** Keeps only the details that are valid. `installId` is "" when it is missing. */
export function deviceInput(sent: unknown): DeviceInput {
  const { installId, platform, ...others } = fieldsIn(sent);
  const details = Object.entries(DETAIL_LENGTHS).flatMap(([name, length]) => {
    const value = others[name];
    return typeof value === "string" ? [[name, value.slice(0, length)] as const] : [];
  });
  return {
    installId: textIn(installId).length > MAX_INSTALL_ID_LENGTH ? "" : textIn(installId),
    ...((platform === "ios" || platform === "android") && { platform }),
    ...Object.fromEntries(details),
  };
}

/** Never changes whether the device is trusted. */
export function getOrCreateDevice(
  accountId: AnyId,
  { installId, ...details }: DeviceInput,
): Promise<MobileDevice> {
  return retryDuplicate(() =>
    MobileDevices.findOneAndUpdate(
      { accountId, installId },
      { $set: details },
      { upsert: true, returnDocument: "after" },
    )
      .lean()
      .orFail(),
  );
}

export async function findDevice(deviceId: AnyId | undefined): Promise<MobileDevice | null> {
  return deviceId ? MobileDevices.findById(deviceId).lean() : null;
}

export function isTrusted({ trustedAt, revokedAt }: MobileDevice): boolean {
  return Boolean(trustedAt) && !revokedAt;
}

export function mfaStillValid(mfaAt: number | null | undefined): boolean {
  return (
    Boolean(mfaAt) && Date.now() - Number(mfaAt) < Math.max(mobileConfig().mfaTtlHours, 1) * HOUR_MS
  );
}

async function accessToken(
  account: TokenOwner,
  device: MobileDevice,
  mfaAt: number | null,
): Promise<AccessToken> {
  const claims = {
    sub: String(account._id),
    did: String(device._id),
    fam: device.familyId ?? "",
    tv: account.tokenVersion ?? 0,
    mfa: mfaAt !== null,
    mfaAt,
  };
  return {
    accessToken: await signAccess(claims),
    accessExpiresAt: inSeconds(mobileConfig().jwt.ttlSec),
  };
}

/** Trusts the device and starts a new refresh chain. With `mfa` it also opens the employer area. */
export async function startSession(
  account: TokenOwner,
  device: MobileDevice,
  { mfa = false } = {},
): Promise<TokenTriple> {
  const now = new Date();
  const { token, hash } = newOpaqueToken();
  const familyId = device.familyId ?? randomBytes(16).toString("hex");
  await MobileDevices.updateOne(
    { _id: device._id },
    {
      $set: {
        trustedAt: device.trustedAt ?? now,
        familyId,
        refreshHash: hash,
        refreshIssuedAt: now,
        lastUsedAt: now,
        revokedAt: null,
        ...(mfa && { mfaAt: now }),
      },
      $unset: { prevRefreshHash: 1, revokeReason: 1 },
    },
  );
  forgetDevice(device._id);
  return {
    ...(await accessToken(account, { ...device, familyId }, mfa ? now.getTime() : null)),
    refreshToken: token,
  };
}

export type Rotation =
  | { status: "ok"; tokens: TokenTriple }
  | { status: "reuse"; device: MobileDevice }
  | { status: "invalid" };

const INVALID: Rotation = { status: "invalid" };

export interface Renewal {
  /** The refresh token that the phone has. */
  presented: string;
  installId: string;
  /** The phone's random id of this renewal. Phones of earlier releases send none. */
  renewalId: string;
}

/**
 * With a `renewalId`, the new token is made from the old one and the id, so that the same renewal gets the same
 * token again although only its hash is stored.
 */
function nextToken({ presented, renewalId }: Renewal): { token: string; hash: string } {
  if (!renewalId) return newOpaqueToken();
  const token = createHmac("sha256", mobileConfig().hmacKey)
    .update(JSON.stringify(["refresh token", presented, renewalId]))
    .digest("base64url");
  return { token, hash: sha256(token) };
}

/** `refreshToken` is the device's current one. */
async function tokensOf(device: MobileDevice, refreshToken: string): Promise<Rotation> {
  const account = await MobileAccounts.findOne({ _id: device.accountId, status: "active" })
    .select("tokenVersion")
    .lean();
  if (!account) return INVALID;
  const mfaAt = device.mfaAt?.getTime() ?? null;
  const access = await accessToken(account, device, mfaStillValid(mfaAt) ? mfaAt : null);
  return { status: "ok", tokens: { ...access, refreshToken } };
}

/** The device whose current token came from this very renewal. */
function findRenewed({ presented, installId, renewalId }: Renewal, hash: string) {
  return renewalId
    ? MobileDevices.findOne({
        refreshHash: hash,
        prevRefreshHash: sha256(presented),
        installId,
        revokedAt: null,
      }).lean()
    : null;
}

export async function rotateRefresh(renewal: Renewal): Promise<Rotation> {
  const { presented, installId } = renewal;
  if (presented.length < MIN_REFRESH_LENGTH) return INVALID;
  const presentedHash = sha256(presented);
  const { token, hash } = nextToken(renewal);
  const device = await MobileDevices.findOne({ refreshHash: presentedHash }).lean();
  if (device) {
    if (device.revokedAt || device.installId !== installId) return INVALID;
    const renewed = await tokensOf(device, token);
    if (renewed.status !== "ok") return renewed;
    const now = new Date();
    const { matchedCount } = await MobileDevices.updateOne(
      { _id: device._id, refreshHash: presentedHash, revokedAt: null },
      { prevRefreshHash: presentedHash, refreshHash: hash, refreshIssuedAt: now, lastUsedAt: now },
    );
    if (matchedCount > 0) return renewed;
  }
  const renewed = await findRenewed(renewal, hash);
  if (renewed) return tokensOf(renewed, token);
  // Of two different renewals at the same moment one loses. That is no reuse.
  const copied = device
    ? null
    : await MobileDevices.findOne({ prevRefreshHash: presentedHash }).lean();
  if (!copied) return INVALID;
  await revokeFamily(copied.familyId, "reuse");
  return { status: "reuse", device: copied };
}

/** Opens the device's MFA window. The phone keeps its refresh token. */
export async function refreshMfa(account: TokenOwner, device: MobileDevice): Promise<AccessToken> {
  const mfaAt = new Date();
  await MobileDevices.updateOne({ _id: device._id }, { mfaAt });
  return accessToken(account, device, mfaAt.getTime());
}

/** The devices that aren't revoked, most recently used first. */
export async function listDevices(accountId: AnyId, currentDeviceId: string) {
  const devices = await MobileDevices.find({ accountId, revokedAt: null })
    .sort({ lastUsedAt: -1 })
    .lean();
  return devices.map(
    ({ _id, platform = null, model = null, appVersion = null, lastUsedAt, createdAt }) => ({
      id: _id,
      platform,
      model,
      appVersion,
      lastUsedAt: lastUsedAt ?? createdAt,
      current: String(_id) === currentDeviceId,
    }),
  );
}

/** False when the device is gone or revoked: it must get no more pushes. */
export async function setPushToken(
  deviceId: string,
  provider: PushProvider,
  token: string,
  locale?: PhoneLocale,
): Promise<boolean> {
  const pushTokenSealed = sealField("mobile_devices", "pushTokenSealed", deviceId, token);
  const { matchedCount } = await MobileDevices.updateOne(
    { _id: deviceId, revokedAt: null },
    {
      pushProvider: provider,
      pushTokenSealed,
      pushTokenInvalidAt: null,
      ...(locale && { locale }),
    },
  );
  return matchedCount > 0;
}
