import type { Day } from "@quorvex/contracts/payPeriod";
import type { KeptRun } from "./madeAgain.ts";
import type { Facts } from "../payment/runRow.ts";
import type { RunData } from "./useRunData.ts";

export interface WizardProps {
  companyId: string;
  companyName?: string;
  preselectedEmployeeId?: string;
  /** With a preselected employee who can be paid, 2 opens the wizard on the payment details. */
  initialStep?: number;
  /** What was entered in a discarded run, to make it again. */
  again?: KeptRun;
  /** The payday that a card of the dashboard or a notice names. */
  duePayday?: Day;
  /** Also called when the user goes on to the company's Payroll page. */
  onClose: () => void;
  /** The run's FPS was handed over. The wizard stays open to say so. */
  onSuccess?: () => void;
}

export interface RunInputs extends WizardProps {
  data: RunData;
  refresh: () => Promise<readonly Facts[] | null>;
}
