/** The FPS-specific steps of the submission lifecycle, for one pay run. */
import type { HmrcError, PayrollBatch } from "@quorvex/contracts/payRun";
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { onAccepted } from "../../workforce/employees/payrollIds/acceptance.ts";
import { releaseInFlight } from "../../workforce/employees/payrollIds/inFlight.ts";
import {
  recordSending,
  type SendingRecorded,
} from "../../workforce/employees/payrollIds/sending.ts";
import { submitLinkedCorrections } from "../fps/corrections/closedYearCorrection.ts";
import { nameEmployees } from "../fps/fpsErrorMapper.ts";
import { buildFPSXML } from "../fps/fpsXml.ts";
import { stoppedWith } from "../fps/rebuild/gateCodes.ts";
import { type FpsRebuild, rebuildBatchFps } from "../fps/rebuild/rebuildBatchFps.ts";
import { employeeIdsOfFps } from "../fps/rebuild/runFacts.ts";
import { deriveSubmissionStatus } from "../fps/rebuild/validation.ts";
import { waitsForSource } from "../../workforce/payrollHistory/waitsForSource.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { pick } from "../../platform/database/pick.ts";
import { logFor } from "../../platform/log.ts";
import { currentRates } from "../../core/taxYears/taxYearRates.ts";
import { markWhatIsSent, noteWhatHmrcKnows } from "./fpsMarks.ts";
import { tellingFirst } from "./hmrcErrors.ts";
import { claimAndSubmit as claimAndSubmitOne } from "./lifecycle/claimAndSubmit.ts";
import { pollOnce as pollOne } from "./lifecycle/pollOnce.ts";
import { leftToSettle, settle } from "./lifecycle/settleAnswer.ts";
import type { Preparation, SubmissionKind } from "./lifecycle/submissionKind.ts";
import type { Submission } from "./lifecycle/submissionRecords.ts";
import { fpsTransport } from "./transport/transports.ts";

/**
 * The shared lifecycle works on the Submission half, and the FPS steps below also read the pay
 * run's own fields.
 */
type PayRun = Submission & PayrollBatch;

/**
 * Caps the errors stored on a run. The cut comes after sorting, so with 100 specific errors and
 * one generic 3001, it is the generic one that is dropped.
 */
const MOST_ERRORS = 100;

/**
 * Gives the one-line summary kept as the run's last error. For a 3001 followed by a specific error
 * numbered 42 with the text "Bad date", it returns "[42] Bad date". An empty list gives the fixed
 * fallback text.
 */
function firstError(errors: readonly HmrcError[]): string {
  const [error] = tellingFirst(errors);
  return error ? `[${error.number ?? ""}] ${error.text ?? ""}`.trim() : "HMRC reddetti";
}

/** The payroll IDs are no longer those that the FPS was built with, or another FPS has to be answered first. */
function idsRefused({ waiting }: SendingRecorded) {
  // An empty list joins to an empty string, which selects the second message: nobody is waiting,
  // so the IDs themselves must have changed.
  const names = waiting.map(({ name }) => name).join("; ");
  return names
    ? stoppedWith(
        {
          tr: `Bu çalışanların bordro numarasını taşıyan başka bir gönderim HMRC'de sonuçlanmadı: ${names}. Sonuçlanınca yeniden kontrol edip gönderin.`,
          en: `Another submission with the payroll ID of these employees has no answer from HMRC yet: ${names}. Check and send this one again afterwards.`,
        },
        "PAY_ID_IN_FLIGHT",
      )
    : stoppedWith(
        {
          tr: "Bordro numaraları gönderim sırasında değişti. Yeniden kontrol edip gönderin.",
          en: "Payroll IDs changed while the submission was being prepared. Check it again and send it.",
        },
        "PAY_ID_CHANGED",
      );
}

/**
 * Runs settle on the company's accepted runs that still have steps left, one after another. A
 * failure is not caught here, so it also stops the preparation of the new FPS.
 */
async function settleAcceptances(company: PayRun["company"]): Promise<void> {
  for (const run of await leftToSettle(FPS, { company, submissionStatus: "accepted" })) {
    await settle(FPS, run, {});
  }
}

/**
 * Avoids reporting one-time data, such as a starter, twice. Handles both an acceptance left unsettled by a
 * crash and one that arrives while this FPS is being built.
 */
async function rebuildAfterAcceptances(run: PayRun, rates: TaxYearRates): Promise<FpsRebuild> {
  const { company } = run;
  // Must be taken before settling and rebuilding. Taken later, an acceptance that arrived during
  // those steps would fall before the limit and go unnoticed.
  const builtFrom = new Date();
  await settleAcceptances(company);
  const fps = await rebuildBatchFps(run, undefined, rates);
  const isOvertaken = await PayrollBatches.exists({
    company,
    submissionStatus: "accepted",
    "hmrc.respondedAt": { $gte: builtFrom },
  });
  // Starts over with a new time, so the next round settles the late acceptance before it builds.
  // If building began at 10:00:00 and an answer came at 10:00:02, a second round begun at 10:00:05
  // no longer matches that answer. The number of rounds has no limit.
  return isOvertaken ? rebuildAfterAcceptances(run, rates) : fps;
}

/**
 * Read when the answer comes: a later check of the run builds another FPS. HMRC's answer must be stored even if the employees
 * can't be read.
 */
async function withEmployees(errors: readonly HmrcError[], run: PayRun): Promise<HmrcError[]> {
  // Without a located error there is no employee to look up, so both reads are skipped. The copy
  // turns the readonly list into the mutable one that is returned.
  if (!errors.some(({ location }) => location)) return [...errors];
  try {
    const [sent, ids] = await Promise.all([
      pick(PayrollBatches, ["fpsJSON.employeeData"]).findById(run._id),
      employeeIdsOfFps(run),
    ]);
    return nameEmployees(errors, sent?.fpsJSON?.employeeData ?? [], ids);
  } catch (error) {
    logFor("fps").error(`${String(run._id)}: the employees of HMRC's errors weren't read:`, error);
    return [...errors];
  }
}

/**
 * Rebuilds and validates the FPS, then records its payroll IDs, then marks what is sent. A refusal
 * at either check returns before the marks are written, so keep this order.
 */
async function prepare(run: PayRun): Promise<Preparation> {
  const rates = currentRates();
  const fps = await rebuildAfterAcceptances(run, rates);
  const { fpsJSON, fpsValidation } = fps;
  // A refusal still carries the validation result. The FPS itself is added only if one was built,
  // so the key is absent rather than undefined.
  if (!fpsJSON || deriveSubmissionStatus(fpsValidation) === "draft") {
    return { refused: { fpsValidation, ...(fpsJSON && { fpsJSON }) } };
  }
  const ids = await recordSending(run, fps.payIds);
  if (!ids.ok) return { refused: { fpsJSON, fpsValidation: idsRefused(ids) } };
  await markWhatIsSent(run.company, fps);
  // The XML is built only when the caller asks for it, but from the same FPS and rates that were
  // validated, so it agrees with the fields returned beside it.
  return { build: () => buildFPSXML(fpsJSON, rates), fields: { fpsJSON, fpsValidation } };
}

/**
 * The FPS's side of the shared lifecycle, which both exported functions below pass in. In the
 * claimable filter, MongoDB's null also matches runs that have no carriedOver field at all.
 */
export const FPS: SubmissionKind<PayRun> = {
  type: "fps",
  transport: fpsTransport,
  // A run transferred with its company must first be reviewed by the new agent.
  claimable: { $or: [{ carriedOver: null }, { "carriedOver.reviewedAt": { $ne: null } }] },
  mustWait: waitsForSource,
  prepare,
  release: releaseInFlight,
  // Errors are sorted, then cut, then matched to employees, so names are only looked up for errors
  // that will be kept.
  rejected: async (errors, run) => ({
    "hmrc.lastError": firstError(errors),
    "hmrc.hmrcErrors": await withEmployees(tellingFirst(errors).slice(0, MOST_ERRORS), run),
  }),
  notSent: (reason) => ({
    "hmrc.lastError": `HMRC'ye gönderilemedi: ${reason}`,
    "hmrc.lastErrorCode": "FPS_SEND_FAILED",
    "hmrc.detail": reason,
  }),
  // The inner call reaches the imported function, not this method. The steps run strictly in turn:
  // if one throws, the later ones don't run, so linked corrections go out only after the accepted
  // run's own records are updated.
  async onAccepted(run, auditContext) {
    const { company } = run;
    await onAccepted(run, company);
    await noteWhatHmrcKnows(run, company);
    await submitLinkedCorrections(run, company, auditContext);
  },
};

export function claimAndSubmit(
  batchId: string,
  companyId: string,
  auditContext?: AuditContext,
  isRequested?: boolean,
) {
  return claimAndSubmitOne(FPS, batchId, companyId, auditContext, isRequested);
}

export function pollOnce(batchId: string, companyId: string, auditContext?: AuditContext) {
  return pollOne(FPS, batchId, companyId, auditContext);
}
