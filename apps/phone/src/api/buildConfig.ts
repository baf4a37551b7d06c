/** What the running app knows of its build: the `extra` block of `app.config.ts`. */
import Constants from "expo-constants";
import { Platform } from "react-native";
import type { BuildExtra } from "./buildExtra";
import DEFAULT_EXTRA from "./defaultExtra.json";

const extra: BuildExtra = { env: "local", ...DEFAULT_EXTRA, ...Constants.expoConfig?.extra };

/** The mobile API allows no cross-origin calls, so the web build's own server forwards them. */
export const API_BASE = Platform.OS === "web" ? `${location.origin}/v1` : extra.apiBase;
export const API_ORIGIN = API_BASE.replace(/\/v1\/?$/u, "");
export const APP_VERSION = extra.appVersion;
export const APP_ENV = process.env.EXPO_PUBLIC_DESIGN === "1" ? "design" : extra.env;
export const IS_DESIGN = APP_ENV === "design";
export const PRIVACY_URL = extra.privacyUrl;
export const TERMS_URL = extra.termsUrl;
export const SUPPORT_EMAIL = extra.supportEmail;
export const HMRC_PAY_URL = extra.hmrcPayUrl;
export const STORE_URL = Platform.OS === "android" ? extra.googlePlayUrl : extra.appStoreUrl;
