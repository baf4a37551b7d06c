/** Loads the settings of the admin API and of its seed. Read them with `settings()`. */
import { loadSettings, type Settings } from "../platform/settings.ts";
import { leadingInteger } from "../platform/settings/admin.ts";

const REQUIRED = ["MONGODB_URI", "JWT_ACCESS_SECRET", "JWT_REFRESH_SECRET"] as const;

/** Unlike the main API, this process can do without Redis, and it trusts exactly one proxy hop. */
const DEFAULTS = { REDIS_URL: "", TRUST_PROXY: "1" };

/** An empty variable counts as unset. Throws if the process must not start. */
export function loadAdminSettings(env: Readonly<Record<string, string | undefined>>): Settings {
  const missing = REQUIRED.find((name) => !env[name]);
  if (missing) throw new Error(`[env] Missing required environment variable: ${missing}`);
  if (env["JWT_ACCESS_SECRET"] === env["JWT_REFRESH_SECRET"]) {
    throw new Error("[env] JWT_ACCESS_SECRET and JWT_REFRESH_SECRET must be different");
  }
  const given = Object.fromEntries(Object.entries(env).filter(([, value]) => value));
  const PORT = String(leadingInteger(5001).parse(env["PORT"]));
  return loadSettings({ ...DEFAULTS, ...given, PORT });
}
