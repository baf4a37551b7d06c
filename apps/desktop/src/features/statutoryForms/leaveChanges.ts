import type { LeaveFields } from "@quorvex/contracts/api/statutoryPay";
import type { Json } from "@quorvex/contracts/api/route";
import type { StatutoryLeaveRecord } from "@quorvex/contracts/employee";
import { changedValues, valuesHeldBy } from "@quorvex/ui/changedValues.ts";

const WHOLES = [
  ["startDate", "endDate", "totalWeeks"],
  // The basis says what the relevant date is: that of the birth or of the adoption.
  ["basis", "relevantDate", "birthDate", "sameAs"],
] as const;

/** What a leave form saves: all of a leave that starts, and only the changes to one that is on. */
export function leaveChanges(
  fields: LeaveFields,
  opening: LeaveFields,
  stored: Json<StatutoryLeaveRecord> | undefined,
): LeaveFields {
  return stored?.status ? changedValues(fields, valuesHeldBy(stored, opening), WHOLES) : fields;
}
