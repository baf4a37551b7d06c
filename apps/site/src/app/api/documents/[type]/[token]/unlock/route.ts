/*
 * Exchanges a visitor's answer for a grant and keeps the grant in a cookie whose name is derived
 * from the token. The type and the input are checked before the API is asked, and each refusal
 * goes through `refuse`, which picks the status for its code. Cookies change only after a success.
 */
import { cookies } from "next/headers";
import { unlockLink } from "../../../../../../lib/api.ts";
import { isLinkViewType } from "../../../../../../lib/documentTypes.ts";
import {
  grantCookieName,
  grantCookieOptions,
  outdatedGrants,
} from "../../../../../../lib/grant.ts";
import { jsonResponse, readJsonBody } from "../../../../../../lib/http.ts";
import { getViewerContext } from "../../../../../../lib/request.ts";
import { isUnlockMethod, MAX_ANSWER_LENGTH } from "../../../../../../lib/unlockAnswer.ts";
import type { UnlockErrorResponse } from "../../../../../../types/document.ts";

/**
 * A code that isn't listed, such as SERVER_ERROR, is answered with 500.
 */
const STATUSES: Partial<Record<UnlockErrorResponse["code"], number>> = {
  INVALID_ANSWER: 401,
  LOCKED: 429,
  RATE_LIMITED: 429,
  NOT_FOUND: 404,
  BAD_REQUEST: 400,
};

function refuse({ code, remaining, lockedUntil }: Omit<UnlockErrorResponse, "success">): Response {
  return jsonResponse(STATUSES[code] ?? 500, { success: false, code, remaining, lockedUntil });
}

export async function POST(
  request: Request,
  { params }: { params: Promise<{ type: string; token: string }> },
): Promise<Response> {
  const { type, token } = await params;
  if (!isLinkViewType(type)) return refuse({ code: "NOT_FOUND" });
  const { method, value } = await readJsonBody(request);
  // The number 1234 becomes "1234". Null, objects and blank text become an empty string, which is
  // refused below.
  const text = typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
  if (!isUnlockMethod(method) || !text || text.length > MAX_ANSWER_LENGTH) {
    return refuse({ code: "BAD_REQUEST" });
  }

  const answer = await unlockLink(token, type, method, text, await getViewerContext());
  if (!answer.success) return refuse(answer);
  // A success without a grant would leave nothing to put in the cookie, so it counts as a failure.
  if (!answer.grant) return refuse({ code: "SERVER_ERROR" });
  const jar = await cookies();
  const name = grantCookieName(token);
  const sent = jar.getAll().map((cookie) => cookie.name);
  // Deleting comes before setting, so that the new grant is what remains.
  for (const outdated of outdatedGrants(sent, name)) jar.delete(outdated);
  jar.set(name, answer.grant, grantCookieOptions(answer.grantTtlSec));
  return jsonResponse(200, { success: true });
}
