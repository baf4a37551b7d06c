/** Helpers for the site's own routes. */

export const NO_STORE = { "Cache-Control": "no-store" };

export function jsonResponse(status: number, body: object): Response {
  return Response.json(body, { status, headers: NO_STORE });
}

/** Pass a path for this site: behind the reverse proxy, the request's own host is the loopback address. */
export function redirectResponse(status: 302 | 303 | 307, location: string): Response {
  return new Response(null, { status, headers: { ...NO_STORE, Location: location } });
}

/** A body that isn't a JSON object counts as empty. */
export async function readJsonBody(message: Request | Response): Promise<Record<string, unknown>> {
  const body: unknown = await message.json().catch(() => null);
  return typeof body === "object" && body !== null ? { ...body } : {};
}
