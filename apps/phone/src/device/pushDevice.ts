/** The platform's remote notifications. */
import type { PushChannel, PushData } from "@quorvex/contracts/mobileLive";
import * as Notifications from "expo-notifications";
import { Platform } from "react-native";
import { getLang } from "../i18n/currentLang";
import { TRANSLATORS } from "../i18n/translate";

export interface PushMessage {
  title: string | null;
  body: string | null;
  data: Partial<PushData>;
}

const { HIGH, DEFAULT } = Notifications.AndroidImportance;

const CHANNELS = {
  security: { name: "profile.securityAlerts", importance: HIGH },
  chat: { name: "profile.prefChatMessages", importance: HIGH },
  important: { name: "common.important", importance: HIGH },
  general: { name: "profile.general", importance: DEFAULT },
} as const satisfies Record<PushChannel, unknown>;

function messageOf({ request: { content, trigger } }: Notifications.Notification): PushMessage {
  // On iOS the fields of a native push are in the trigger, and `content.data` is empty.
  const payload = trigger && "payload" in trigger ? trigger.payload : undefined;
  return { title: content.title, body: content.body, data: { ...content.data, ...payload } };
}

function isGranted({ granted, ios }: Notifications.NotificationPermissionsStatus): boolean {
  return granted || ios?.status === Notifications.IosAuthorizationStatus.PROVISIONAL;
}

/** Android shows its permission dialog only once a channel exists. */
async function createChannels(): Promise<void> {
  const t = TRANSLATORS[getLang()];
  await Promise.all(
    Object.entries(CHANNELS).map(([id, { name, importance }]) =>
      Notifications.setNotificationChannelAsync(id, { name: t(name), importance }),
    ),
  );
}

export const pushDevice = {
  /** Asks for permission while the system allows that. Null without permission or without a token. */
  async getToken(): Promise<string | null> {
    if (Platform.OS === "android") await createChannels();
    let permission = await Notifications.getPermissionsAsync();
    if (!isGranted(permission) && permission.canAskAgain)
      permission = await Notifications.requestPermissionsAsync();
    if (!isGranted(permission)) return null;
    const token: unknown = (await Notifications.getDevicePushTokenAsync()).data;
    return typeof token === "string" ? token : null;
  },

  /** A push that arrives in the foreground. The system only lists it: the app shows its own banner. */
  onReceived(listener: (message: PushMessage) => void): () => void {
    Notifications.setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: false,
        shouldShowList: true,
        shouldPlaySound: false,
        shouldSetBadge: false,
      }),
    });
    const subscription = Notifications.addNotificationReceivedListener((notification) =>
      listener(messageOf(notification)),
    );
    return () => subscription.remove();
  },

  /** Only announces the tap: `takeTap` hands it over. */
  onTapped(listener: () => void): () => void {
    const subscription = Notifications.addNotificationResponseReceivedListener(listener);
    return () => subscription.remove();
  },

  /** The last push that was tapped, once. That may be the one that launched the app. */
  takeTap(): PushMessage | null {
    const response = Notifications.getLastNotificationResponse();
    if (!response) return null;
    Notifications.clearLastNotificationResponse();
    return messageOf(response.notification);
  },
};
