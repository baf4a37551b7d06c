/** Shared by the manifest, which writes these values, and the app, which reads them. */
export interface BuildExtra {
  env: "production" | "preview" | "local" | "design";
  apiBase: string;
  appVersion: string;
  privacyUrl: string;
  termsUrl: string;
  appStoreUrl: string;
  googlePlayUrl: string;
}

export const DEFAULT_EXTRA: BuildExtra = {
  env: "local",
  apiBase: "http://127.0.0.1:5005/v1",
  appVersion: "0.0.0",
  privacyUrl: "https://quorvex.example/privacy",
  termsUrl: "https://quorvex.example/terms",
  appStoreUrl: "https://quorvex.example/app",
  googlePlayUrl: "https://quorvex.example/app",
};
