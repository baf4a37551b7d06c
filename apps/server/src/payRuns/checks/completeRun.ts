import type { payrollApi } from "@quorvex/contracts/api/payroll";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { hideForeignAgentContact } from "../reads/previousAgents.ts";
import { auditRun, runName, runOfPath } from "../runFrame.ts";

/** Marks the run as completed. Independent of its HMRC submission status. */
export const completePayrollBatch = routeHandler<typeof payrollApi.completeRun>(
  "payrollController completePayrollBatch",
  async (req, res) => {
    const scope = await runOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company, run } = scope;
    const completedAt = new Date();
    const stored = await PayrollBatches.findOneAndUpdate(
      { _id: run._id, company: run.company },
      { $set: { status: "completed", completedAt } },
      { returnDocument: "after" },
    ).lean();
    if (!stored) return refusedInWords(404, "Batch bulunamadı");
    const { batchId, totalEmployees, totalGrossAmount, totalNetAmount, month, year } = run;
    await auditRun(req, run, {
      action: ACTIONS.PAYROLL_BATCH_COMPLETED,
      meta: {
        batchId: batchId || String(run._id),
        companyName: company.companyName,
        period: runName(run),
        totalEmployees,
        totalGrossAmount,
        totalNetAmount,
        completedAt,
        month,
        year,
      },
    });
    const data = await hideForeignAgentContact(company, stored);
    return res.json({ success: true, message: "Batch başarıyla tamamlandı", data });
  },
);
