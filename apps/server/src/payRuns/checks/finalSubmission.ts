/** Sets whether a run's FPS is the final one of its tax year or PAYE scheme. Always the user's choice. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { FinalSubmissionIssue } from "@quorvex/contracts/finalSubmission";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { FINAL_TEXTS } from "@quorvex/rules/rti/finalMessages";
import { normaliseFinalChoice } from "@quorvex/rules/rti/finalSubmission";
import type { Response } from "express";
import { companyOf } from "../../core/access/signedInRequest.ts";
import { sendRefusal } from "../../workforce/employees/refusalAnswer.ts";
import { rebuildBatchFps } from "../../hmrc/fps/rebuild/rebuildBatchFps.ts";
import { storeRebuild } from "../../hmrc/fps/rebuild/storeRebuild.ts";
import { refuse, refuseInWords } from "../../platform/requests/answers.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { finalSubmissionRefusal } from "../finalSubmissionRefusal.ts";
import { hideForeignAgentContact } from "../reads/previousAgents.ts";
import { auditRun, BOTH_LANGUAGES, findRun, isAtHmrc, refusedAsUnfinished } from "../runFrame.ts";

const FIELD = { field: "finalSubmission" };
const INVALID = "FPS_FINAL_CHOICE_INVALID";

function refuseChoice(
  res: Response,
  status: 400 | 409,
  code: typeof INVALID | "FPS_FINAL_LOCKED",
): Response {
  return refuse(res, status, { code, ...FINAL_TEXTS[code] }, FIELD);
}

function objectionIn({ errors = [] }: FpsValidation): FinalSubmissionIssue | undefined {
  return errors.find((error): error is FinalSubmissionIssue => error.field === "FinalSubmission");
}

export const setBatchFinalSubmission = routeHandler<typeof payrollApi.setFinalSubmission>(
  "payrollController setBatchFinalSubmission",
  async (req, res) => {
    const { finalSubmission: asked } = req.body;
    const finalSubmissionChoice = asked ? normaliseFinalChoice(asked) : null;
    if (!finalSubmissionChoice) return refuseChoice(res, 400, INVALID);
    const company = companyOf(req);
    const run = await findRun(company, req.params.batchId);
    if (!run) return refuseInWords(res, 404, BOTH_LANGUAGES.noRun);
    if (isAtHmrc(run)) return refuseChoice(res, 409, "FPS_FINAL_LOCKED");
    if (refusedAsUnfinished(res, run)) return null;

    const rebuilt = await rebuildBatchFps({ ...run, finalSubmissionChoice });
    const { fpsValidation, payrolls } = rebuilt;
    if (payrolls.length === 0) {
      const message = "Bu batch için payroll bulunamadı. / No payroll found for this run.";
      return refuseInWords(res, 400, message);
    }
    const objection = objectionIn(fpsValidation);
    if (objection) return sendRefusal(res, finalSubmissionRefusal(objection));
    const stored = await storeRebuild(run, rebuilt, { finalSubmissionChoice });
    if (!stored) return refuseChoice(res, 409, "FPS_FINAL_LOCKED");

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
