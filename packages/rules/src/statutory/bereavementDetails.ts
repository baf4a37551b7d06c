/** What HMRC has to be told of Northern Ireland parental bereavement pay. */
import type { StatutoryLeaveRecord } from "@quorvex/contracts/employee";
import { isNorthernIrelandPostcode } from "../rti/postcode.ts";
import { type LeaveRefusal, leaveRefusal } from "./leaveRefusals.ts";

/** Validates the details that every FPS with this pay must include. Null if they are valid. */
export function northernIrelandProblem(
  record: StatutoryLeaveRecord | null | undefined,
): LeaveRefusal | null {
  if (record?.northernIreland !== true) return null;
  const { miscarriage, workplacePostcodeNI } = record;
  if (typeof miscarriage !== "boolean" || !workplacePostcodeNI) {
    return leaveRefusal("SPBP_NI_DETAILS_REQUIRED");
  }
  return isNorthernIrelandPostcode(workplacePostcodeNI)
    ? null
    : leaveRefusal("WORKPLACE_POSTCODE_NI_INVALID");
}
