/** Error responses shared by the payroll ID settings handlers. */
import type { Route } from "@quorvex/contracts/api/route";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import type { RouteHandler, Responder } from "../../../platform/requests/routes.ts";
import { withShortFailure } from "../shortFailure.ts";
import type { NormalisedSettings } from "./numberingSettings.ts";
import { SETTINGS_MSG } from "./settingsRefusals.ts";

/**
 * Both languages share one string here, whereas a refusal keeps `tr` and `en` apart.
 */
const FAILURE = {
  success: false,
  code: "SERVER_ERROR",
  message: "Sunucu hatası / Server error",
};

export function settingsHandler<R extends Route>(
  name: string,
  respond: Responder<R>,
): RouteHandler<R> {
  return withShortFailure<R>(name, respond, FAILURE);
}

/**
 * Accepts only the failed branch of the settings check. Its code selects the texts, so
 * SETTINGS_DIGITS gives "Digits must be 1–4" with status 400, and `field` goes along separately.
 */
export function settingsRefused({
  code,
  field,
}: Extract<NormalisedSettings, { ok: false }>): Refused {
  return refused(400, { code, ...SETTINGS_MSG[code] }, { field });
}
