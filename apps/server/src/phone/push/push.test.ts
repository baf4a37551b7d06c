import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { type AddressInfo, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type PushStandIn, startPushStandIn } from "@quorvex/push-stand-in";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startTestMobileApi, type TestMobileApi } from "../../../test/mobileApi.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { textFor } from "../../core/notifications/pushTexts.ts";
import { MobileDevices, type PushProvider } from "../../records/phone/mobileDevices.ts";
import {
  type MobileNotification,
  MobileNotifications,
} from "../../records/phone/mobileNotifications.ts";
import { MobilePushLogs } from "../../records/phone/mobilePushLogs.ts";
import { getOrCreateDevice, setPushToken } from "../api/accounts/devices.ts";
import { deliverNotification } from "./deliver.ts";
import { isOnline, markOffline, markOnline } from "./onlineMarker.ts";

let api: TestMobileApi;
let standIn: PushStandIn;
let dir: string;
let accountId: Types.ObjectId;

beforeAll(async () => {
  dir = await mkdtemp(join(tmpdir(), "quorvex-push-"));
  standIn = await startPushStandIn({ dir });
  api = await startTestMobileApi(standIn.settings);
});
afterAll(() => Promise.all([api.stop(), standIn.stop(), rm(dir, { recursive: true })]));
beforeEach(() => {
  // Undoes the settings that the test with the silent provider loads.
  loadTestSettings(api.env);
  accountId = new Types.ObjectId();
  standIn.pushes.length = 0;
});

/**
 * The token doubles as the install id, so different tokens within a test stand for different
 * phones.
 */
async function addDevice(provider: PushProvider, token: string, locale = "en-GB"): Promise<void> {
  const { _id } = await getOrCreateDevice(accountId, { installId: token, locale });
  await setPushToken(String(_id), provider, token);
}

/**
 * The default type is neither chat nor security, so only the rate limits can hold it back.
 */
async function notification(fields: Partial<MobileNotification> = {}): Promise<string> {
  return String(
    (await MobileNotifications.create({ accountId, type: "payslip_published", ...fields }))._id,
  );
}

test("each device gets one push in its language, also when two runs of the job overlap", async () => {
  // The slashes, dots and question mark must arrive unchanged, although APNs takes the token as
  // part of the request path.
  await addDevice("apns", "../../other?path", "tr-TR");
  await addDevice("fcm", "android");
  const id = await notification({ important: true });
  // Both runs compete for the same two log rows, and the loser sends nothing. The comparison below
  // also fails on a third push, since the arrays must have equal length.
  await Promise.all([deliverNotification(id), deliverNotification(id)]);
  expect(standIn.pushes.toSorted((a, b) => a.provider.localeCompare(b.provider))).toMatchObject([
    {
      token: "../../other?path",
      ...textFor("payslip_published", "tr"),
      data: { notificationId: id, refId: "" },
      details: { "apns-priority": "10", aps: { sound: "default" } },
    },
    {
      token: "android",
      ...textFor("payslip_published", "en"),
      details: { android: { priority: "high" } },
    },
  ]);
});

test.each(["apns", "fcm"] as const)(
  "%s: a retry reaches only the device that failed, and a dead token is cleared",
  async (provider) => {
    await Promise.all(["good", "later", "dead"].map((token) => addDevice(provider, token)));
    const id = await notification();
    standIn.unavailable.add("later");
    expect(await deliverNotification(id)).toEqual({ sent: 1, invalid: 1, failed: 1 });
    standIn.unavailable.clear();
    // "good" is counted from its log row without a second push, "later" now gets through, and
    // "dead" has no token left and isn't looked at.
    expect(await deliverNotification(id)).toEqual({ sent: 2, invalid: 0, failed: 0 });
    expect(standIn.pushes.map(({ token }) => token)).toEqual(["good", "later"]);
    expect(
      await MobileDevices.countDocuments({
        accountId,
        pushTokenInvalidAt: { $ne: null },
        pushProvider: null,
      }),
    ).toBe(1);
    // Nothing here empties this set, so it covers the earlier sends too: access tokens have to be
    // reused.
    expect(standIn.accessTokens.size).toBeLessThanOrEqual(2);
  },
);

test("a provider that never answers, or isn't there, fails the push", async () => {
  // Accepts connections and reads what arrives but never replies, so only the 200 ms limit below
  // ends a request.
  const silent = createServer((socket) => socket.resume().on("error", () => {}));
  await once(silent.listen(0, "127.0.0.1"), "listening");
  const host = `127.0.0.1:${(silent.address() as AddressInfo).port}`;
  loadTestSettings({
    ...api.env,
    PUSH_TIMEOUT_MS: "200",
    APNS_HOST: host,
    FCM_ENDPOINT: `http://${host}/`,
  });
  await Promise.all([addDevice("apns", "ios"), addDevice("fcm", "android")]);
  const notificationId = await notification();
  expect(await deliverNotification(notificationId)).toMatchObject({ failed: 2 });
  // From here on new connections are refused, which tests the network error instead of the
  // timeout.
  silent.close();
  expect(await deliverNotification(notificationId)).toMatchObject({ failed: 2 });
  // Two rows after two runs: the retry claims the failed rows again instead of adding new ones.
  expect(
    await MobilePushLogs.countDocuments({
      notificationId,
      result: "failed",
      lastError: { $ne: null },
    }),
  ).toBe(2);
});

test("a chat push is held back while the person is online, and after another of the same chat", async () => {
  await addDevice("apns", "ios");
  const chat = async () =>
    (await deliverNotification(await notification({ type: "chat_message", refId: accountId })))
      .skipped;
  // `markOnline` swallows its errors, so a first try before Redis is connected would go unnoticed;
  // polling repeats it until the mark can be read.
  await expect.poll(() => markOnline(accountId).then(() => isOnline(accountId))).toBe(true);
  expect(await chat()).toBe("skipped_online");
  await markOffline(accountId);
  // The calls run in order. The push held back while online was never sent, so it doesn't collapse
  // the first one here; that one is sent and holds back the second.
  expect([await chat(), await chat()]).toEqual([undefined, "skipped_collapse"]);
});

test("the 31st notification in ten minutes isn't pushed, but a security warning is", async () => {
  await Promise.all(Array.from({ length: 29 }, () => notification()));
  const skipped = async (fields = {}) =>
    (await deliverNotification(await notification(fields))).skipped;
  // With the 29 above, the first call makes 30, which isn't over the limit, and the second makes
  // 31, which is. The third is over it too, but its type is exempt. No device is needed, as only
  // the skipping is checked.
  expect([
    await skipped(),
    await skipped(),
    await skipped({ type: "security_new_device" }),
  ]).toEqual([undefined, "skipped_rate", undefined]);
});
