/** The manifest. It is evaluated at build time; the README lists the variables that it reads. */
import type { ExpoConfig } from "expo/config";
import { withMainActivity } from "expo/config-plugins";
import type { BuildExtra } from "./src/api/buildExtra.ts";
import DEFAULT_EXTRA from "./src/api/defaultExtra.json";

/**
 * Asked for by the template and by libraries, for features that the app doesn't use. Two others must stay:
 * Android 7 to 9 refuses the camera without WRITE_EXTERNAL_STORAGE, and Android 14 refuses to start
 * `expo-screen-capture` without DETECT_SCREEN_CAPTURE.
 */
const UNUSED_PERMISSIONS = [
  "android.permission.SYSTEM_ALERT_WINDOW",
  "android.permission.READ_EXTERNAL_STORAGE",
  "android.permission.READ_MEDIA_IMAGES",
  "android.permission.ACCESS_WIFI_STATE",
  "android.permission.DOWNLOAD_WITHOUT_NOTIFICATION",
];

type Variables = Partial<Record<string, string>>;

const APP_VERSION = "1.0.0";
const BRAND_COLOR = "#4F46E5";
const CAMERA_TEXT = "Take a photo to attach to a request";
const PHOTOS_TEXT = "Choose a photo to attach to a request";
const FACE_ID_TEXT = "Unlock Quorvex with Face ID";

function environmentOf({ APP_ENV, EAS_BUILD_PROFILE: profile }: Variables): BuildExtra["env"] {
  if (APP_ENV === "design") return "design";
  return profile === "production" || profile === "preview" ? profile : "local";
}

function extraOf(variables: Variables): BuildExtra {
  const env = environmentOf(variables);
  const productionApi = variables.MOBILE_PRODUCTION_API_BASE || "https://mobile.quorvex.example/v1";
  if (!productionApi.startsWith("https://"))
    throw new Error("MOBILE_PRODUCTION_API_BASE must use HTTPS");
  return {
    env,
    apiBase:
      env === "production" ? productionApi : variables.MOBILE_API_BASE || DEFAULT_EXTRA.apiBase,
    appVersion: APP_VERSION,
    privacyUrl: variables.MOBILE_PRIVACY_URL || DEFAULT_EXTRA.privacyUrl,
    termsUrl: variables.MOBILE_TERMS_URL || DEFAULT_EXTRA.termsUrl,
    supportEmail: variables.MOBILE_SUPPORT_EMAIL || DEFAULT_EXTRA.supportEmail,
    hmrcPayUrl: variables.MOBILE_HMRC_PAY_URL || DEFAULT_EXTRA.hmrcPayUrl,
    appStoreUrl: variables.MOBILE_APP_STORE_URL || DEFAULT_EXTRA.appStoreUrl,
    googlePlayUrl: variables.MOBILE_GOOGLE_PLAY_URL || DEFAULT_EXTRA.googlePlayUrl,
  };
}

/** Android draws the app into its switcher before JavaScript can cover it. Screenshots stay possible. */
function withHiddenRecents(config: ExpoConfig): ExpoConfig {
  const created = "super.onCreate(null)";
  return withMainActivity(config, ({ modResults, ...rest }) => {
    if (!modResults.contents.includes(created)) throw new Error("MainActivity has changed");
    const contents = modResults.contents.replace(
      created,
      `${created}
    if (android.os.Build.VERSION.SDK_INT >= 33) setRecentsScreenshotEnabled(false)`,
    );
    return { ...rest, modResults: { ...modResults, contents } };
  });
}

export function manifestFor(variables: Variables): ExpoConfig {
  const extra = extraOf(variables);
  // The stores refuse an upload whose number isn't higher than the last one's, also of the same version.
  const minutesSince1970 = Math.floor(Date.now() / 60_000);
  const isProduction = extra.env === "production";
  const linkHost = variables.MOBILE_LINK_HOST || "docs.quorvex.example";
  return {
    name: "Quorvex",
    slug: "quorvex",
    scheme: "quorvex",
    version: APP_VERSION,
    orientation: "portrait",
    userInterfaceStyle: "automatic",
    // The web build keeps its secrets in the browser's storage, so it is never built for production.
    platforms: isProduction ? ["ios", "android"] : ["ios", "android", "web"],
    icon: "./assets/icon.png",
    locales: { en: "./assets/locales/en.json", tr: "./assets/locales/tr.json" },
    ios: {
      bundleIdentifier: variables.MOBILE_IOS_BUNDLE_ID || "example.quorvex.app",
      buildNumber: String(minutesSince1970),
      supportsTablet: false,
      associatedDomains: [`applinks:${linkHost}`],
      infoPlist: {
        ITSAppUsesNonExemptEncryption: false,
        NSAppTransportSecurity: { NSAllowsArbitraryLoads: !isProduction },
      },
    },
    android: {
      package: variables.MOBILE_ANDROID_PACKAGE || "example.quorvex.app",
      versionCode: minutesSince1970,
      googleServicesFile: variables.MOBILE_GOOGLE_SERVICES_FILE,
      adaptiveIcon: { foregroundImage: "./assets/adaptive-icon.png", backgroundColor: BRAND_COLOR },
      permissions: ["android.permission.CAMERA"],
      blockedPermissions: UNUSED_PERMISSIONS,
      intentFilters: [
        {
          action: "VIEW",
          autoVerify: true,
          category: ["BROWSABLE", "DEFAULT"],
          data: [
            { scheme: "https", host: linkHost, pathPrefix: "/app/invite/" },
            { scheme: "https", host: linkHost, path: "/app/reset-password" },
          ],
        },
      ],
    },
    web: { output: "single", favicon: "./assets/icon.png" },
    plugins: [
      "expo-router",
      "expo-font",
      "expo-localization",
      ["expo-secure-store", { faceIDPermission: FACE_ID_TEXT }],
      ["expo-local-authentication", { faceIDPermission: FACE_ID_TEXT }],
      [
        "expo-image-picker",
        {
          cameraPermission: CAMERA_TEXT,
          photosPermission: PHOTOS_TEXT,
          microphonePermission: false,
        },
      ],
      [
        "expo-notifications",
        {
          icon: "./assets/notification-icon.png",
          color: BRAND_COLOR,
          mode: isProduction ? "production" : "development",
        },
      ],
      [
        "expo-splash-screen",
        {
          image: "./assets/launch.png",
          imageWidth: 88,
          resizeMode: "contain",
          backgroundColor: BRAND_COLOR,
        },
      ],
      [
        "expo-build-properties",
        {
          ios: { deploymentTarget: "16.4" },
          android: { minSdkVersion: 24, usesCleartextTraffic: !isProduction },
        },
      ],
    ],
    extra,
  };
}

export default withHiddenRecents(manifestFor(process.env));
