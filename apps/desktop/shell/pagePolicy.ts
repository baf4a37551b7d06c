/** The addresses that a build talks to, and the content security policy that allows only those. */

export interface BuildAddresses {
  apiUrl: string;
  /** The object store's upload and download origins. A leading "*." covers subdomains. */
  fileOrigins: string[];
}

const LOCAL_API = "http://127.0.0.1:5001";
const LOOPBACK = ["127.0.0.1", "localhost"].flatMap((host) => [
  `http://${host}:*`,
  `ws://${host}:*`,
]);

export function readAddresses(env: Record<string, string | undefined>): BuildAddresses {
  return {
    apiUrl: (env["QUORVEX_API_URL"] || LOCAL_API).replace(/\/+$/u, ""),
    fileOrigins: (env["QUORVEX_FILE_ORIGINS"] ?? "")
      .split(/[\s,]+/u)
      .filter(Boolean)
      .map((origin) => origin.replace(/\/+$/u, "")),
  };
}

/** Whether an address is the object store's. */
export function isFileAddress(
  address: string,
  { fileOrigins }: Pick<BuildAddresses, "fileOrigins">,
): boolean {
  if (!URL.canParse(address)) return false;
  const { origin } = new URL(address);
  return fileOrigins.some((allowed) => {
    const [scheme = "", domain] = allowed.split("*", 2);
    return domain === undefined
      ? origin === allowed
      : origin.startsWith(scheme) && origin.endsWith(domain);
  });
}

export function contentSecurityPolicy(
  { apiUrl, fileOrigins }: BuildAddresses,
  { isRelease, hotReload }: { isRelease: boolean; hotReload: boolean },
): string {
  const api = new URL(apiUrl).origin;
  // Tests and `./dev start` put the API and the object store on any local port.
  const files = isRelease ? fileOrigins : [...fileOrigins, ...LOOPBACK];
  const directives = {
    "default-src": ["'self'"],
    // The development server injects an inline script for hot reloading.
    "script-src": hotReload ? ["'self'", "'unsafe-inline'"] : ["'self'"],
    "style-src": ["'self'", "'unsafe-inline'"],
    "font-src": ["'self'"],
    "img-src": ["'self'", "data:", "blob:", "https:", ...files],
    "connect-src": ["'self'", api, api.replace(/^http/u, "ws"), ...files],
    "object-src": ["'none'"],
    "base-uri": ["'none'"],
  };
  return Object.entries(directives)
    .map(([name, sources]) => `${name} ${sources.join(" ")}`)
    .join("; ");
}
