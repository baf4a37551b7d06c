/** Shared by the manifest, which writes these values, and the app, which reads them. */
export interface BuildExtra {
  env: "production" | "preview" | "local" | "design";
  apiBase: string;
  appVersion: string;
  privacyUrl: string;
  termsUrl: string;
  supportEmail: string;
  hmrcPayUrl: string;
  appStoreUrl: string;
  googlePlayUrl: string;
}
