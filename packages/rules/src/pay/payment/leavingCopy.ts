/** The leaving date on the payroll that reports it, and on every payment after it. */
import type { PayrollLeaving } from "@quorvex/contracts/payroll";
import { deferLeavingDate, palLeavingDateForFps } from "../../employment/leavingDate.ts";
import type { PaymentSetup } from "./paymentSetup.ts";

export function leavingCopy(setup: PaymentSetup): PayrollLeaving | undefined {
  const { facts, payDay, leavingDay, isFinal, pal } = setup;
  if (pal !== null) return { dateOfLeaving: palLeavingDateForFps(leavingDay, payDay) };
  if (!isFinal || leavingDay === null) return undefined;
  const reasonForLeaving = facts.leavingDetails?.reasonForLeaving;
  return {
    dateOfLeaving: palLeavingDateForFps(leavingDay, payDay),
    ...(reasonForLeaving && { reasonForLeaving }),
    ...(deferLeavingDate(leavingDay, payDay) && { leavingDateDeferred: true }),
  };
}
