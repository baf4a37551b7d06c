/*
 * Turns a car or van error into a 400 answer written straight to an Express response.
 */
import type { CarErrorCode } from "@quorvex/rules/benefits/carErrors";
import type { RecordError } from "@quorvex/rules/benefits/recordErrors";
import { vehicleRefusal } from "@quorvex/rules/benefits/recordRefusals";
import type { VanErrorCode } from "@quorvex/rules/benefits/vanErrors";
import type { Response } from "express";
import { refuse } from "../../platform/requests/answers.ts";

/** Says which field of a car or van is wrong, and how. */
export function refuseVehicle(
  res: Response,
  error: RecordError<CarErrorCode | VanErrorCode>,
): Response {
  // Takes field and reason out of the refusal, because refuse expects them separately, as extra
  // details of the answer.
  const { field, reason, ...refusal } = vehicleRefusal(error);
  return refuse(res, 400, refusal, { field, reason });
}
