/** The configuration of the mobile API and its worker. An error names variables, never their values. */

type Environment = Readonly<Record<string, string | undefined>>;

export const REQUIRED = ["MOBILE_JWT_SECRET", "MOBILE_HMAC_KEY", "MOBILE_MONGODB_URI"];
const REQUIRED_IN_PRODUCTION = ["MOBILE_SOCKET_KEY", "MOBILE_INTERNAL_SECRET"];
const PRODUCT_SITE = "https://quorvex.example";

function wrong(problem: string): Error {
  return new Error(`[mobile config] ${problem}`);
}

function requireAll(env: Environment, names: readonly string[], problem: string): void {
  const missing = names.filter((name) => !env[name]?.trim());
  if (missing.length > 0) throw wrong(`${problem}: ${missing.join(", ")}`);
}

function numberOf(env: Environment, name: string, byDefault: number): number {
  const value = env[name] ? Number(env[name]) : byDefault;
  if (!Number.isFinite(value)) throw wrong(`${name} sayı değil / is not a number`);
  return value;
}

export function build(env: Environment) {
  requireAll(env, REQUIRED, "zorunlu ortam değişkenleri eksik / missing required env");
  const text = (name: string, byDefault = ""): string => env[name] || byDefault;
  // With one key, a token of either API would verify at the other.
  if (text("JWT_SECRET") === text("MOBILE_JWT_SECRET")) {
    throw wrong(
      "MOBILE_JWT_SECRET ana JWT_SECRET ile aynı olamaz / must differ from the main API JWT_SECRET",
    );
  }
  if (text("NODE_ENV") === "production") {
    requireAll(
      env,
      REQUIRED_IN_PRODUCTION,
      "üretimde zorunlu ortam değişkenleri eksik / missing in production",
    );
  }
  const minAppVersion = text("MOBILE_MIN_APP_VERSION", "1.0.0");
  return Object.freeze({
    env: text("NODE_ENV", "development"),
    port: numberOf(env, "MOBILE_PORT", 5005),
    listenHost: text("MOBILE_LISTEN_HOST", "127.0.0.1"),
    mongoUri: text("MOBILE_MONGODB_URI"),
    jwt: Object.freeze({
      secret: text("MOBILE_JWT_SECRET"),
      ttlSec: numberOf(env, "MOBILE_JWT_TTL_SEC", 900),
      iss: "quorvex-mobile",
    }),
    /** Checked but not applied: a refresh chain doesn't end when it is idle. */
    refreshIdleDays: numberOf(env, "MOBILE_REFRESH_IDLE_DAYS", 60),
    mfaTtlHours: numberOf(env, "MOBILE_MFA_TTL_HOURS", 12),
    hmacKey: text("MOBILE_HMAC_KEY"),
    minAppVersion,
    latestAppVersion: text("MOBILE_LATEST_APP_VERSION", minAppVersion),
    privacyUrl: text("MOBILE_PRIVACY_URL", `${PRODUCT_SITE}/privacy`),
    termsUrl: text("MOBILE_TERMS_URL", `${PRODUCT_SITE}/terms`),
    internalSecret: text("MOBILE_INTERNAL_SECRET"),
    mainApiInternalUrl: text("MAIN_API_INTERNAL_URL", "http://127.0.0.1:5001").replace(/\/+$/u, ""),
  });
}

export type MobileConfig = ReturnType<typeof build>;

let current: MobileConfig | undefined;

export function loadMobileConfig(env: Environment): MobileConfig {
  current = build(env);
  return current;
}

export function mobileConfig(): MobileConfig {
  if (!current) throw wrong("read before the process has started");
  return current;
}
