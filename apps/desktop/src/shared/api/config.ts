import { version } from "../../../package.json";

/** Raise it whenever the API contract or the calculation rules change. */
export const CLIENT_REV = 62;

export const APP_VERSION: string = version;

export const API_CONFIG = {
  /** Set by the build: see vite.config.ts. */
  BASE_URL: (import.meta.env.QUORVEX_API_URL as string | undefined) ?? "",
  TIMEOUT_MS: 60_000,
  RETRIABLE_STATUS_CODES: [408, 502, 503, 504],
};
