/** Decides which loads a web view may start. */

interface LoadRequest {
  url?: string;
  navigationType?: string;
}

/** For a local document: its links lead nowhere. */
export const allowLocalFile = ({ url = "" }: LoadRequest): boolean =>
  url === "about:blank" || /^(?:file|data):/u.test(url);

/** For inline HTML. */
export const allowInlineDoc = ({ url }: LoadRequest): boolean =>
  !url || /^(?:about|data):/u.test(url);

function hostOf(url = ""): string | null {
  try {
    return new URL(url).host;
  } catch {
    return null;
  }
}

/** For one host's page and its resources. No link can be followed. */
export function makeHostDocGuard(host: string): (request: LoadRequest) => boolean {
  return (request) =>
    allowInlineDoc(request) ||
    (host !== "" && hostOf(request.url) === host && request.navigationType !== "click");
}
