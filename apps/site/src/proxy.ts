/** Runs before every page and route. It makes no access decision. */
import { type NextRequest, NextResponse } from "next/server";
import { withViewerHeaders } from "./lib/viewer.ts";

const PHONE_RESET_PAGE = "/app/reset-password";

export function proxy(request: NextRequest): NextResponse {
  const init = { request: { headers: withViewerHeaders(request.headers) } };
  const { pathname, search } = request.nextUrl;
  if (pathname !== PHONE_RESET_PAGE || !search) return NextResponse.next(init);
  // The query may hold a reset token, and the framework would copy it into the page's data.
  const page = new URL(PHONE_RESET_PAGE, request.url);
  // The framework fetches this address from our own port, which has no TLS even if the reverse proxy says "https".
  page.protocol = "http:";
  return NextResponse.rewrite(page, init);
}

export const config = { matcher: ["/((?!_next/static|_next/image|favicon\\.ico).*)"] };
