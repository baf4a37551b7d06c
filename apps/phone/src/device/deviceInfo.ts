/*
 * Builds the description afresh on each call, so a change of language shows in the next one. Only
 * the install id is awaited, and its failure rejects the whole call. Platform's values replace an
 * unknown model or system version.
 */
import type { DeviceInfo } from "@quorvex/contracts/api/mobile/auth";
import { modelName, osVersion } from "expo-device";
import { Platform } from "react-native";
import { APP_VERSION } from "../api/buildConfig";
import { getLang } from "../i18n/currentLang";
import { getInstallId } from "../session/store";

export async function deviceInfo(): Promise<DeviceInfo> {
  return {
    installId: await getInstallId(),
    platform: Platform.OS,
    model: modelName ?? Platform.OS,
    osVersion: osVersion ?? String(Platform.Version),
    appVersion: APP_VERSION,
    // The app's, not the device's: pushes follow it.
    locale: getLang(),
  };
}
