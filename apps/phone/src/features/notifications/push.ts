/** Push is best-effort: whatever fails here, the app goes on without it and says nothing. */
import { Platform } from "react-native";
import { IS_DESIGN } from "../../api/buildConfig";
import { setPushToken } from "../../api/me";
import { pushDevice, type PushMessage } from "../../device/pushDevice";
import { isAppActive, onAppStateChange } from "../../hooks/useAppState";
import { applyInvalidation, invalidationFor } from "../../lib/notificationRoute";
import { isLocked } from "../../session/lock";
import { enqueueBanner } from "./InAppBanner";
import { openNotification } from "./openNotification";

/** Resolves true if the service now has this device's token. */
export async function register(): Promise<boolean> {
  try {
    const token = IS_DESIGN ? null : await pushDevice.getToken();
    if (token) await setPushToken(Platform.OS === "ios" ? "apns" : "fcm", token);
    return Boolean(token);
  } catch {
    return false;
  }
}

function showBanner({ title, body, data }: PushMessage): void {
  applyInvalidation(invalidationFor(data));
  enqueueBanner({
    id: data.notificationId || String(Date.now()),
    type: data.type ?? "",
    title: title || "Quorvex",
    text: body ?? "",
    onPress: () => void openNotification(data),
  });
}

function followTap(): void {
  // A tap can arrive before the return to the foreground has tripped the lock. It then waits for the unlock.
  if (!isAppActive() || isLocked()) return;
  const tapped = pushDevice.takeTap();
  if (!tapped) return;
  applyInvalidation(invalidationFor(tapped.data));
  void openNotification(tapped.data);
}

/** Returns the function that stops listening. */
export function start(): () => void {
  if (IS_DESIGN) return () => {};
  const stops = [
    pushDevice.onReceived(showBanner),
    pushDevice.onTapped(followTap),
    onAppStateChange(followTap),
  ];
  followTap();
  return () => {
    for (const stop of stops) stop();
  };
}
