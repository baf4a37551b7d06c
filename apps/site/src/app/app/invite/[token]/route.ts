import { redirectResponse } from "../../../../lib/http.ts";

export const dynamic = "force-dynamic";

/** Not a page: a page's redirect would carry the token in its body. */
export function GET(): Response {
  return redirectResponse(307, "/app/invite");
}
