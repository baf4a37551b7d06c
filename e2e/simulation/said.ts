/** What the wizard says of a payment. */
import type { WorkedRow } from "../../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import { texts } from "../../apps/desktop/src/features/payRunWizard/texts.ts";
import {
  type FoundWarning,
  warningsOf,
} from "../../apps/desktop/src/features/payRunWizard/warnings/warnings.ts";

/**
 * A payday without a run can be named once for everybody, beside the payment date. The clerk reads that as if each payment said
 * so.
 */
export function saidOf(worked: WorkedRow, step: "details" | "review"): FoundWarning[] {
  const { basis } = worked;
  const context = basis.context && { ...basis.context, missedPayday: undefined };
  return warningsOf(
    { ...worked, basis: { ...basis, ...(context && { context }) } },
    step,
    texts.en,
  );
}
