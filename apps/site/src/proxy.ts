/** Runs before every page and route. It makes no access decision. */
import { type NextRequest, NextResponse } from "next/server";
import { withViewerHeaders } from "./lib/viewer.ts";

const PHONE_RESET_PAGE = "/app/reset-password";

export function proxy(request: NextRequest): NextResponse {
  const init = { request: { headers: withViewerHeaders(request.headers) } };
  const { pathname, search } = request.nextUrl;
  if (pathname !== PHONE_RESET_PAGE || !search) return NextResponse.next(init);
  // The query may hold a reset token, and the framework would copy it into the page's data.
  return NextResponse.rewrite(new URL(PHONE_RESET_PAGE, request.url), init);
}

export const config = { matcher: ["/((?!_next/static|_next/image|favicon\\.ico).*)"] };
