/** Rebuilds and validates a run's FPS from the current records. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { rebuildBatchFps } from "../../hmrc/fps/rebuild/rebuildBatchFps.ts";
import { isOvertaken } from "../../hmrc/fps/rebuild/runChecks.ts";
import { storeRebuild } from "../../hmrc/fps/rebuild/storeRebuild.ts";
import { Refused, refusedApart, refusedInWords } from "../../platform/requests/refused.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { hideForeignAgentContact } from "../reads/previousAgents.ts";
import { auditRun, isAtHmrc, refusedAsUnfinished, runOfPath } from "../runFrame.ts";

const EMPLOYEE_CHANGED = "PAYROLL_EMPLOYEE_CHANGED";

/** Null unless records changed after the calculation: then the run must be recreated. */
export function refusedAsChanged(validation: FpsValidation | null): Refused | null {
  if (validation?.code !== EMPLOYEE_CHANGED) return null;
  const { reason: tr = "", reasonEn: en = "", detail, employees, changedYear } = validation;
  const data = { detail, employees, changedYear };
  return refusedApart(409, { code: EMPLOYEE_CHANGED, tr, en }, { data });
}

export const revalidateBatch = routeHandler<typeof payrollApi.revalidateRun>(
  "payrollController revalidateBatch",
  async (req, res) => {
    const scope = await runOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company, run } = scope;
    if (isAtHmrc(run)) {
      const state = run.submissionStatus;
      return refusedInWords(409, `Bu batch '${state}' durumunda; yeniden doğrulanamaz.`);
    }
    const unfinished = refusedAsUnfinished(run);
    if (unfinished) return unfinished;

    const rebuilt = await rebuildBatchFps(run);
    const { fpsValidation, payrolls } = rebuilt;
    if (payrolls.length === 0) return refusedInWords(400, "Bu batch için payroll bulunamadı.");
    const changed = refusedAsChanged(fpsValidation);
    if (changed) {
      // A rejected run that was checked counts as paid, whatever is wrong with it. Otherwise nobody in it can be paid next.
      const counts = run.submissionStatus === "rejected" && !(await isOvertaken(run, company));
      if (counts) await storeRebuild(run, rebuilt);
      return changed;
    }
    const stored = await storeRebuild(run, rebuilt);
    if (!stored) {
      const message = "Batch durumu değişti (gönderim sürecinde); yeniden doğrulanamadı.";
      return refusedInWords(409, message);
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
