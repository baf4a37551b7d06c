/*
 * Serves the Apple app site association, built anew for each request.
 */
import { appleAppSiteAssociation, associationResponse } from "../../../lib/mobileApp.ts";

export const dynamic = "force-dynamic";

export function GET(): Response {
  return associationResponse(appleAppSiteAssociation());
}
