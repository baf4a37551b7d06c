/** How every handler of payroll numbering answers a failure and settings that are wrong. */
import type { Request, RequestHandler, Response } from "express";
import { refuse } from "../../../platform/answers.ts";
import { withShortFailure } from "../shortFailure.ts";
import type { NormalisedSettings } from "./numberingSettings.ts";
import { SETTINGS_MSG } from "./settingsRefusals.ts";

const FAILURE = {
  success: false,
  code: "SERVER_ERROR",
  message: "Sunucu hatası / Server error",
};

export function settingsHandler(
  name: string,
  answer: (req: Request, res: Response) => Promise<unknown>,
): RequestHandler {
  return withShortFailure(name, answer, FAILURE);
}

export function refuseSettings(
  res: Response,
  { code, field }: Extract<NormalisedSettings, { ok: false }>,
): Response {
  return refuse(res, 400, { code, ...SETTINGS_MSG[code] }, { field });
}
