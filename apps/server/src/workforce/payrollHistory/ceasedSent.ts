/** Whether HMRC has been told, or is just being told, that a company's PAYE scheme ceased. */
import mongoose, { Types } from "mongoose";
import type { AnyId } from "../../platform/database/recordId.ts";
import { LOCKED, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

/** By the FPS of a pay run or by an EPS, in any tax year. */
export async function ceasedSent(companyId: AnyId): Promise<boolean> {
  const company = new Types.ObjectId(companyId);
  const sent = { company, submissionStatus: { $in: LOCKED } };
  const [run, summary] = await Promise.all([
    PayrollBatches.exists({
      ...sent,
      "fpsJSON.finalSubmission.becauseSchemeCeased": { $in: ["yes", true] },
    }),
    mongoose.connection
      .collection("epssubmissions")
      .findOne({ ...sent, "content.final.schemeCeased": true }, { projection: { _id: 1 } }),
  ]);
  return run !== null || summary !== null;
}
