/*
 * Answers each request with 200, without asking the API.
 */
import { jsonResponse } from "../../../lib/http.ts";

export const dynamic = "force-dynamic";

export function GET(): Response {
  return jsonResponse(200, { ok: true });
}
