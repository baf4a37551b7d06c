/** Whether HMRC has been told, or is just being told, that a company's PAYE scheme ceased. */
import type { Day } from "@quorvex/contracts/payPeriod";
import mongoose, { Types } from "mongoose";
import type { AnyId } from "../../platform/database/recordId.ts";
import { LOCKED, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

interface End {
  /** Only an end on this day. Reports without a day count, too. */
  day?: Day | null;
  /** Only an end that was reported in the tax year that starts then. */
  taxYearStart?: number;
}

/** By the FPS of a pay run or by an EPS. */
export async function ceasedSent(
  companyId: AnyId,
  { day, taxYearStart }: End = {},
): Promise<boolean> {
  const company = new Types.ObjectId(companyId);
  const on = (field: string) => (day ? { [field]: { $in: [day, null] } } : {});
  const sent = {
    company,
    submissionStatus: { $in: LOCKED },
    ...(taxYearStart !== undefined && { taxYearStart: { $in: [taxYearStart, null] } }),
  };
  const [run, summary] = await Promise.all([
    PayrollBatches.exists({
      ...sent,
      "fpsJSON.finalSubmission.becauseSchemeCeased": { $in: ["yes", true] },
      ...on("fpsJSON.finalSubmission.dateSchemeCeased"),
    }),
    mongoose.connection
      .collection("epssubmissions")
      .findOne(
        { ...sent, "content.final.schemeCeased": true, ...on("content.final.dateCeased") },
        { projection: { _id: 1 } },
      ),
  ]);
  return run !== null || summary !== null;
}
