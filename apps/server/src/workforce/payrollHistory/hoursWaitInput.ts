import type { HoursWait } from "@quorvex/contracts/company";
import { FREQS } from "@quorvex/rules/calendar/payPeriods";
import { z } from "zod";

/** Somebody who is paid once a year can be paid for the year before. */
const LONGEST_WAIT_DAYS = 2 * 366;

/** What a clerk says of the hours that a payday pays. */
export const hoursWaitInput = z.partialRecord(z.enum(FREQS), z.int().min(0).max(LONGEST_WAIT_DAYS));

/** From a query, as JSON. Undefined if it can't be read, so that the company's record counts. */
export function readHoursWait(text: unknown): HoursWait | undefined {
  if (typeof text !== "string") return undefined;
  try {
    return hoursWaitInput.safeParse(JSON.parse(text)).data;
  } catch {
    return undefined;
  }
}
