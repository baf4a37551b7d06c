/** The company's next pay date, and how far its pay runs have come with HMRC. */
import type { EmployerHome, HmrcState } from "@quorvex/contracts/api/mobile/employerViews";
import { clock } from "../../../platform/clock.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { isRunReplaced } from "../../../workforce/payrollHistory/replacedPayrolls.ts";
import { type Run, RUN_FIELDS, stateOf } from "./payRuns.ts";

/** Two frequencies can share a pay date. The home shows the run that needs the most attention. */
const MOST_URGENT_FIRST: readonly HmrcState[] = ["rejected", "draft", "sent", "accepted"];

export async function nextPayDay({
  companyId: company,
}: MobileLink): Promise<Pick<EmployerHome, "nextPayDate" | "nextPayStatus">> {
  const next = await PayrollBatches.findOne({ company, payDate: { $gte: clock.today() } })
    .select("payDate")
    .sort({ payDate: 1 })
    .lean();
  if (!next?.payDate) return { nextPayDate: null };
  const runs = await PayrollBatches.find({ company, payDate: next.payDate })
    .select(RUN_FIELDS)
    .lean<Run[]>();
  const states = await Promise.all(
    runs.map(async (run) => {
      const state = stateOf(run.submissionStatus);
      return state === "rejected" && (await isRunReplaced(company, run._id)) ? null : state;
    }),
  );
  return {
    nextPayDate: next.payDate,
    nextPayStatus: MOST_URGENT_FIRST.find((state) => states.includes(state)),
  };
}
