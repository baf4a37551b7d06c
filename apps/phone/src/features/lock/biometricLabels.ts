/*
 * Picks the icon and translation key for biometric unlock by platform.
 */
import { Platform } from "react-native";

export const BIOMETRIC =
  Platform.OS === "ios"
    ? ({ icon: "face", label: "auth.unlockWithFace" } as const)
    : ({ icon: "finger", label: "auth.unlockWithFinger" } as const);
