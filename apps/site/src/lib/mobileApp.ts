/** The phone app's store listings and app-link files. An empty variable counts as unset. */
import { jsonResponse } from "./http.ts";
import { BUILT_IN_SUPPORT_EMAIL } from "./settings.ts";

export function storeLinks(): { ios: string; android: string } {
  return {
    ios: process.env.MOBILE_IOS_STORE_URL || "https://www.apple.com/app-store/",
    android: process.env.MOBILE_ANDROID_STORE_URL || "https://play.google.com/store",
  };
}

export function supportEmail(): string {
  return process.env.MOBILE_SUPPORT_EMAIL || BUILT_IN_SUPPORT_EMAIL;
}

export function androidPackage(): string {
  return process.env.MOBILE_ANDROID_PACKAGE || "example.quorvex.app";
}

export function appleAppSiteAssociation() {
  const appID = process.env.MOBILE_APPLE_APP_ID?.trim();
  if (!appID) return null;
  const paths = ["/app/invite/*", "/app/reset-password"];
  return { applinks: { apps: [], details: [{ appID, paths }] } };
}

export function androidAssetLinks() {
  const pieces = (process.env.MOBILE_ANDROID_SHA256 ?? "").split(",");
  const fingerprints = pieces.map((piece) => piece.trim()).filter(Boolean);
  if (fingerprints.length === 0) return null;
  const target = {
    namespace: "android_app",
    package_name: androidPackage(),
    sha256_cert_fingerprints: fingerprints,
  };
  return [{ relation: ["delegate_permission/common.handle_all_urls"], target }];
}

/** The 404 isn't cached, so the file is served as soon as it is configured. */
export function associationResponse(file: object | null): Response {
  if (!file) return jsonResponse(404, { error: "not_configured" });
  return Response.json(file, { headers: { "Cache-Control": "public, max-age=3600" } });
}
