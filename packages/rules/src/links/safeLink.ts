/** The links that administrators may put into news and announcements. */

export const MAX_LINK_LENGTH = 500;
const FORBIDDEN = /[\s<>"'`\\]/u;
/** Two slashes would name another host. */
const IN_APP_PATH = /^\/(?!\/)[\w\-.~/?&=%#]*$/u;

/** This package is compiled without the types of Node or the DOM; both have this class. */
declare const URL: new (text: string) => {
  protocol: string;
  hostname: string;
  username: string;
  password: string;
  href: string;
};

function candidate(link: unknown): string | null {
  const text = typeof link === "string" ? link.trim() : "";
  return text && text.length <= MAX_LINK_LENGTH && !FORBIDDEN.test(text) ? text : null;
}

/** An https address without credentials, normalised; otherwise null. */
export function safeImage(link: unknown): string | null {
  try {
    const url = new URL(candidate(link) ?? "");
    const isSafe = url.protocol === "https:" && url.hostname && !url.username && !url.password;
    return isSafe ? url.href : null;
  } catch {
    return null;
  }
}

/** A path inside the desktop, or what `safeImage` allows; otherwise null. */
export function safeLink(link: unknown): string | null {
  const text = candidate(link);
  return text !== null && IN_APP_PATH.test(text) ? text : safeImage(text);
}
