/** Discards an unsent run and reverts its effects, so that its employees can be paid for the period again. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { DataOf } from "@quorvex/contracts/api/route";
import type { Refusal } from "@quorvex/contracts/refusal";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { PAY_IN_NEXT } from "../hmrc/fps/rebuild/gateCodes.ts";
import {
  acquire,
  type HeldRunLock,
  RUN_IN_PROGRESS,
  underLock,
} from "../workforce/employees/employeeRunLock.ts";
import { findPayrollsWithBatch } from "../workforce/payrollHistory/payrollOccupancy.ts";
import { payrollsOfRun } from "../workforce/payrollHistory/runLink.ts";
import { rejectedPayments } from "../workforce/payrollHistory/replacedPayrolls.ts";
import { owedToHmrc } from "../workforce/payrollHistory/yearToDateChain.ts";
import { Refused, refused, refusedInWords } from "../platform/requests/refused.ts";
import type { AnyId } from "../platform/database/recordId.ts";
import { routeHandler, type RouteResponse } from "../platform/requests/routes.ts";
import { pick } from "../platform/database/pick.ts";
import { KeptPayRuns } from "../records/payRuns/keptPayRuns.ts";
import { PayrollBatches } from "../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../records/payRuns/payrolls.ts";
import { claimForRemoval, removeRun } from "./revert/removeRun.ts";
import { keepPayments } from "./again/keepPayments.ts";
import { auditRun, isAtHmrc, refusedAsUnfinished, runOfPath, type StoredRun } from "./runFrame.ts";

const AT_HMRC: Refusal = {
  code: "BATCH_SUBMITTED_NOT_DELETABLE",
  tr: "HMRC'ye gönderilmiş ya da gönderilmekte olan bir bordro silinemez.",
  en: "A pay run that has gone or is going to HMRC cannot be discarded.",
};
const CONTINUED: Refusal = {
  code: "BATCH_CONTINUED_AT_HMRC",
  tr: "Bu bordro silinemez: HMRC'ye gönderilen ya da gönderilmesi gereken sonraki bir bordronun vergi yılı toplamları bunu içeriyor. Bu bordro için “Yeniden kontrol et”i seçin ve gönderin.",
  en: "This pay run cannot be discarded: a later one that went to HMRC, or still has to, holds it in its year-to-date figures. Choose “Check again” for this one, and send it.",
};
const CORRECTION: Refusal = {
  code: "BATCH_CORRECTION_NOT_DELETABLE",
  tr: "Kapanmış yıl düzeltmesi tek başına silinemez; gecikmiş ödemeyi yapan bordroyla birlikte silinir.",
  en: "A correction for a closed tax year cannot be discarded on its own, only with the pay run that paid the arrears.",
};

const LATER_RUN: Refusal = {
  code: "BATCH_LATER_RUN_EXISTS",
  tr: `Bu kişilerin daha sonraki bir bordrosu var. O bordro henüz HMRC'ye gitmediyse önce onda “Yeniden yap”ı seçin ve kapatın. ${PAY_IN_NEXT.tr}`,
  en: `These people have a later pay run. If HMRC doesn't have it yet, choose “Make again” for it first, and close it. ${PAY_IN_NEXT.en}`,
};
const NO_PAYMENT: Refusal = {
  code: "BATCH_WITHOUT_PAYMENT",
  tr: "Bu bordroda ödeme yok: yalnız işten ayrılma tarihini bildirir. Gerekirse silip çalışanın kaydından yeniden oluşturun.",
  en: "This pay run has no payment: it only reports a leaving date. If it is wrong, discard it and create it again from the employee's record.",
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

/** Lost a race with the sending worker or with another change. */
async function taken({ _id }: StoredRun): Promise<Refused> {
  const now = await pick(PayrollBatches, ["submissionStatus"]).findById(_id);
  if (!now) return refusedInWords(404, "Batch bulunamadı");
  return refused(409, isAtHmrc(now) ? AT_HMRC : RUN_IN_PROGRESS);
}

type Discarded = DataOf<typeof payrollApi.discardRun>;

/** Those payrolls of a rejected run that other runs have paid again. */
async function replacedPayrolls({ _id, company }: StoredRun) {
  const payments = await rejectedPayments(company, { _id });
  return payments.flatMap(({ payroll, isReplaced }) => (isReplaced ? payroll : []));
}

/** A run can't be made before later ones of its tax year, so its people would stay unpaid. */
async function hasLaterRun({ company, payDate }: StoredRun, employeeIds: readonly AnyId[]) {
  const day = toYmd(payDate);
  if (day === null) return false;
  const later = await findPayrollsWithBatch({
    companyId: company,
    employeeIds,
    filter: {
      "payment.paymentDate": { $gt: day, $lte: taxYearOf(day).end },
      "payment.leaverOnly": { $ne: true },
    },
  });
  return later.length > 0;
}

async function discard(
  req: Request,
  run: StoredRun,
  { ids: employeeIds, token, again }: HeldRunLock & { again: boolean },
): Promise<Discarded | Refused> {
  const isContinued = async () => (await owedToHmrc(run.company, [run.batchId])).size > 0;
  if (await isContinued()) return refused(409, CONTINUED);
  const paidAgain = again ? await replacedPayrolls(run) : [];
  const paidElsewhere = new Set(paidAgain.map(({ employee }) => String(employee)));
  const unpaid = employeeIds.filter((id) => !paidElsewhere.has(id));
  if (again && (await hasLaterRun(run, unpaid))) return refused(409, LATER_RUN);
  if (!(await claimForRemoval(run, { ...run.unfinished, token, employeeIds }))) return taken(run);
  // From here on a later run sees this one as removed and isn't sent. Check whether one was sent just before.
  if (await isContinued()) {
    await leaveAlone(run, token);
    return refused(409, CONTINUED);
  }
  if (again && !(await isKept(run))) {
    try {
      await keepPayments(
        run,
        paidAgain.map(({ _id }) => _id),
      );
    } catch (error) {
      await leaveAlone(run, token);
      throw error;
    }
  }
  const { deletedPayrolls, revert } = await removeRun(run, token);
  await auditRun(req, run, {
    action: "payroll.batch.discarded",
    meta: { batchId: run.batchId, deletedPayrolls, ...(again && { again }) },
  });
  return { deletedPayrolls, revert };
}

/** True if an interrupted removal has kept what was entered. */
async function isKept({ _id, unfinished }: StoredRun): Promise<boolean> {
  return unfinished !== undefined && (await KeptPayRuns.exists({ _id })) !== null;
}

async function refusedToKeep(run: StoredRun): Promise<Refused | null> {
  if (await isKept(run)) return null;
  const payrolls = payrollsOfRun(run);
  const unfinished = refusedAsUnfinished(run);
  // Kept without some of its payments, the run would be made again without these people.
  if (unfinished && (await Payrolls.countDocuments(payrolls)) < run.totalEmployees)
    return unfinished;
  const isPaid = await Payrolls.exists({ ...payrolls, "payment.leaverOnly": { $ne: true } });
  return isPaid ? null : refused(409, NO_PAYMENT);
}

async function answerDiscard(
  req: Request,
  res: RouteResponse<typeof payrollApi.discardRun>,
  again: boolean,
) {
  const scope = await runOfPath(req);
  if (scope instanceof Refused) return scope;
  const { run } = scope;
  if (isAtHmrc(run)) return refused(409, AT_HMRC);
  if (run.closedYearCorrection?.sourceBatchId) return refused(409, CORRECTION);
  const refusal = again && (await refusedToKeep(run));
  if (refusal) return refusal;
  const paid: unknown[] = await Payrolls.distinct("employee", payrollsOfRun(run));
  const begun = (run.unfinished?.employeeIds ?? []).map((id) => idText(id));
  const lock = await acquire([...paid.map(String), ...begun], run.company);
  if (!lock.ok) return refused(409, RUN_IN_PROGRESS);
  const data = await underLock(lock, () => discard(req, run, { ...lock, again }));
  return data instanceof Refused ? data : res.json({ success: true, data });
}

export const deleteBatch = routeHandler<typeof payrollApi.discardRun>(
  "payrollController deleteBatch",
  (req, res) => answerDiscard(req, res, false),
);

/** Also keeps what was entered, for the run that replaces this one. */
export const makeAgain = routeHandler<typeof payrollApi.makeAgain>(
  "payrollController makeAgain",
  (req, res) => answerDiscard(req, res, true),
);
