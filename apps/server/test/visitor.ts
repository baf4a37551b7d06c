/** Makes the calls that the document site makes for one visitor of a protected link. */
import { type Answer, callerAt } from "./httpCaller.ts";
import { TEST_VALUES } from "./settings.ts";

const VIEW_TYPE_OF_PATH: Readonly<Record<string, string>> = { pfile: "p45", download: "file" };
let visitors = 0;

/** Each visitor has an address of its own, and so its own rate limits. */
export function newVisitor(apiUrl: string) {
  visitors += 1;
  const headers = {
    authorization: `Bearer ${TEST_VALUES.PUBLIC_VIEWER_SECRET}`,
    "x-viewer-ip": `198.18.${visitors >> 8}.${visitors & 0xff}`,
    "x-viewer-ua": "A browser",
  };
  const pathOf = (route: string) => `/internal/public-links/${route}`;
  return {
    address: headers["x-viewer-ip"],
    ask: (route: string, body: object): Promise<Answer> =>
      callerAt(apiUrl)("POST", pathOf(route), { headers, body }),
    async download(body: object) {
      const response = await fetch(apiUrl + pathOf("download"), {
        method: "POST",
        headers: { ...headers, "content-type": "application/json" },
        body: JSON.stringify(body),
      });
      return { headers: response.headers, bytes: Buffer.from(await response.arrayBuffer()) };
    },
  };
}

/** The `token` and `expectedType` that the site reads from a link's address. */
export function linkFields(url: string): { token: string; expectedType: string } {
  const [, path = "", token = ""] = new URL(url).pathname.split("/");
  return { token, expectedType: VIEW_TYPE_OF_PATH[path] ?? path };
}
