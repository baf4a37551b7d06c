/** Discards an unsent run and reverts its effects, so that its employees can be paid for the period again. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Request, Response } from "express";
import {
  acquire,
  type HeldRunLock,
  RUN_IN_PROGRESS,
  underLock,
} from "../workforce/employees/employeeRunLock.ts";
import { payrollsOfRun } from "../workforce/payrollHistory/runLink.ts";
import { owedToHmrc } from "../workforce/payrollHistory/yearToDateChain.ts";
import { refuse, refuseInWords } from "../platform/answers.ts";
import { routeHandler, type RouteResponse } from "../platform/routes.ts";
import { PayrollBatches } from "../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../records/payRuns/payrolls.ts";
import { claimForRemoval, removeRun } from "./revert/removeRun.ts";
import { auditRun, isAtHmrc, runOfPath, type StoredRun } from "./runFrame.ts";

const AT_HMRC: Refusal = {
  code: "BATCH_SUBMITTED_NOT_DELETABLE",
  tr: "HMRC'ye gönderilmiş ya da gönderilmekte olan bir bordro silinemez.",
  en: "A pay run that has gone or is going to HMRC cannot be discarded.",
};
const CONTINUED: Refusal = {
  code: "BATCH_CONTINUED_AT_HMRC",
  tr: "Bu bordro silinemez: HMRC'ye gönderilen ya da gönderilmesi gereken sonraki bir bordronun yılbaşından bugüne toplamları bunu içeriyor. Bu bordroyu gönderin.",
  en: "This pay run cannot be discarded: a later one that went to HMRC, or still has to, holds it in its year-to-date figures. Send this one too.",
};
const CORRECTION: Refusal = {
  code: "BATCH_CORRECTION_NOT_DELETABLE",
  tr: "Kapanmış yıl düzeltmesi tek başına silinemez; ödemeyi yapan bordroyla birlikte silinir.",
  en: "A correction for a closed tax year cannot be discarded on its own, only with the pay run that paid the arrears.",
};

/** Restores the run's status, unless an earlier interrupted removal has already reverted part of it. */
async function leaveAlone(run: StoredRun, token: string): Promise<void> {
  const { _id, company, submissionStatus, unfinished } = run;
  if (unfinished) return;
  await PayrollBatches.updateOne(
    { _id, company, "unfinished.token": token },
    { $set: { submissionStatus }, $unset: { unfinished: 1 } },
  );
}

/** Sends the response. Called after the employees' locks are released. */
type SendAnswer = () => Response;

/** Lost a race with the sending worker or with another change. */
async function refuseTaken(res: Response, { _id }: StoredRun): Promise<SendAnswer> {
  const now = await PayrollBatches.findById(_id).select("submissionStatus").lean();
  if (!now) return () => refuseInWords(res, 404, "Batch bulunamadı");
  return () => refuse(res, 409, isAtHmrc(now) ? AT_HMRC : RUN_IN_PROGRESS);
}

async function discard(
  req: Request,
  res: RouteResponse<typeof payrollApi.discardRun>,
  run: StoredRun,
  { ids: employeeIds, token }: HeldRunLock,
): Promise<SendAnswer> {
  const isContinued = async () => (await owedToHmrc(run.company, [run.batchId])).size > 0;
  const refuseContinued = () => refuse(res, 409, CONTINUED);
  if (await isContinued()) return refuseContinued;
  if (!(await claimForRemoval(run, { token, employeeIds }))) return refuseTaken(res, run);
  // From here on a later run sees this one as removed and isn't sent. Check whether one was sent just before.
  if (await isContinued()) {
    await leaveAlone(run, token);
    return refuseContinued;
  }
  const { deletedPayrolls, revert } = await removeRun(run, token);
  await auditRun(req, run, {
    action: "payroll.batch.discarded",
    meta: { batchId: run.batchId, deletedPayrolls },
  });
  return () => res.json({ success: true, data: { deletedPayrolls, revert } });
}

export const deleteBatch = routeHandler<typeof payrollApi.discardRun>(
  "payrollController deleteBatch",
  async (req, res) => {
    const scope = await runOfPath(req, res);
    if (!scope) return null;
    const { run } = scope;
    if (isAtHmrc(run)) return refuse(res, 409, AT_HMRC);
    if (run.closedYearCorrection?.sourceBatchId) return refuse(res, 409, CORRECTION);
    const paid: unknown[] = await Payrolls.distinct("employee", payrollsOfRun(run, run.company));
    const begun = (run.unfinished?.employeeIds ?? []).map((id) => idText(id));
    const lock = await acquire([...paid.map(String), ...begun], run.company);
    if (!lock.ok) return refuse(res, 409, RUN_IN_PROGRESS);
    const sendAnswer = await underLock(lock, () => discard(req, res, run, lock));
    return sendAnswer();
  },
);
