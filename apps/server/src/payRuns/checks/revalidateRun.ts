/** Rebuilds and validates a run's FPS from the current records. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { Response } from "express";
import { rebuildBatchFps } from "../../hmrc/fps/rebuild/rebuildBatchFps.ts";
import { storeRebuild } from "../../hmrc/fps/rebuild/storeRebuild.ts";
import { refuseApart, refuseInWords } from "../../platform/requests/answers.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { hideForeignAgentContact } from "../reads/previousAgents.ts";
import { auditRun, isAtHmrc, refusedAsUnfinished, runOfPath } from "../runFrame.ts";

const EMPLOYEE_CHANGED = "PAYROLL_EMPLOYEE_CHANGED";

/** Responds with 409 and returns true if records changed after the calculation: the run must be recreated. */
export function refusedAsChanged(res: Response, validation: FpsValidation | null): boolean {
  if (validation?.code !== EMPLOYEE_CHANGED) return false;
  const { reason: tr = "", reasonEn: en = "", detail, employees, changedYear } = validation;
  const data = { detail, employees, changedYear };
  refuseApart(res, 409, { code: EMPLOYEE_CHANGED, tr, en }, { data });
  return true;
}

export const revalidateBatch = routeHandler<typeof payrollApi.revalidateRun>(
  "payrollController revalidateBatch",
  async (req, res) => {
    const scope = await runOfPath(req, res);
    if (!scope) return null;
    const { company, run } = scope;
    if (isAtHmrc(run)) {
      const state = run.submissionStatus;
      return refuseInWords(res, 409, `Bu batch '${state}' durumunda; yeniden doğrulanamaz.`);
    }
    if (refusedAsUnfinished(res, run)) return null;

    const rebuilt = await rebuildBatchFps(run);
    const { fpsValidation, payrolls } = rebuilt;
    if (payrolls.length === 0) return refuseInWords(res, 400, "Bu batch için payroll bulunamadı.");
    if (refusedAsChanged(res, fpsValidation)) return null;
    const stored = await storeRebuild(run, rebuilt);
    if (!stored) {
      const message = "Batch durumu değişti (gönderim sürecinde); yeniden doğrulanamadı.";
      return refuseInWords(res, 409, message);
    }

    const { submissionStatus = "draft" } = stored;
    const isReady = submissionStatus === "ready";
    const meta = { submissionStatus, valid: isReady };
    await auditRun(req, run, { action: "payroll.batch.revalidated", meta });
    const batch = await hideForeignAgentContact(company, stored.toObject());
    return res.json({
      success: true,
      message: isReady
        ? "FPS doğrulandı — gönderilmeye hazır."
        : "FPS yeniden kontrol edildi — hâlâ düzeltilmesi gereken noktalar var.",
      data: { batch, fpsValidation, submissionStatus },
    });
  },
);
