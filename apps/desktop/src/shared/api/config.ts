import { version } from "../../../package.json";

/** Raise it once a release if the API or the rules of pay have changed. If you don't know what is released, raise it. */
export const CLIENT_REV = 70;

export const APP_VERSION: string = version;

export const API_CONFIG = {
  /** Set by the build: see vite.config.ts. */
  BASE_URL: (import.meta.env.QUORVEX_API_URL as string | undefined) ?? "",
  TIMEOUT_MS: 60_000,
  RETRIABLE_STATUS_CODES: [408, 502, 503, 504],
};
