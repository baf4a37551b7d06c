/** Sets whether a run's FPS is the final one of its tax year or PAYE scheme. Always the user's choice. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { FinalSubmissionIssue } from "@quorvex/contracts/finalSubmission";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { FINAL_TEXTS } from "@quorvex/rules/rti/finalMessages";
import { normaliseFinalChoice } from "@quorvex/rules/rti/finalSubmission";
import { companyOf } from "../../core/access/signedInRequest.ts";
import { type Refused, refused, refusedInWords } from "../../platform/requests/refused.ts";
import { rebuildBatchFps } from "../../hmrc/fps/rebuild/rebuildBatchFps.ts";
import { storeRebuild } from "../../hmrc/fps/rebuild/storeRebuild.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { finalSubmissionRefusal } from "../finalSubmissionRefusal.ts";
import { hideForeignAgentContact } from "../reads/previousAgents.ts";
import { auditRun, BOTH_LANGUAGES, findRun, isAtHmrc, refusedAsUnfinished } from "../runFrame.ts";

const FIELD = { field: "finalSubmission" };
const INVALID = "FPS_FINAL_CHOICE_INVALID";

function choiceRefused(status: 400 | 409, code: typeof INVALID | "FPS_FINAL_LOCKED"): Refused {
  return refused(status, { code, ...FINAL_TEXTS[code] }, FIELD);
}

function objectionIn({ errors = [] }: FpsValidation): FinalSubmissionIssue | undefined {
  return errors.find((error): error is FinalSubmissionIssue => error.field === "FinalSubmission");
}

export const setBatchFinalSubmission = routeHandler<typeof payrollApi.setFinalSubmission>(
  "payrollController setBatchFinalSubmission",
  async (req, res) => {
    const { finalSubmission: asked } = req.body;
    const finalSubmissionChoice = asked ? normaliseFinalChoice(asked) : null;
    if (!finalSubmissionChoice) return choiceRefused(400, INVALID);
    const company = companyOf(req);
    const run = await findRun(company, req.params.batchId);
    if (!run) return refusedInWords(404, BOTH_LANGUAGES.noRun);
    if (isAtHmrc(run)) return choiceRefused(409, "FPS_FINAL_LOCKED");
    const unfinished = refusedAsUnfinished(run);
    if (unfinished) return unfinished;

    const rebuilt = await rebuildBatchFps({ ...run, finalSubmissionChoice });
    const { fpsValidation, payrolls } = rebuilt;
    if (payrolls.length === 0) {
      const message = "Bu batch için payroll bulunamadı. / No payroll found for this run.";
      return refusedInWords(400, message);
    }
    const objection = objectionIn(fpsValidation);
    if (objection) return finalSubmissionRefusal(objection);
    const stored = await storeRebuild(run, rebuilt, { finalSubmissionChoice });
    if (!stored) return choiceRefused(409, "FPS_FINAL_LOCKED");

    await auditRun(req, run, {
      action: "payroll.batch.final-submission",
      before: { finalSubmissionChoice: run.finalSubmissionChoice ?? "none" },
      after: { finalSubmissionChoice },
    });
    const batch = await hideForeignAgentContact(company, stored.toObject());
    const { submissionStatus = "draft" } = stored;
    return res.json({ success: true, data: { batch, fpsValidation, submissionStatus } });
  },
);
