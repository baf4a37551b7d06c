/**
 * The single entry point for building a pay run's FPS. On creation, revalidation and sending, it is rebuilt
 * from the run's payrolls and the current records. Writes nothing; refusals are returned, not thrown.
 */
import type { FpsJson } from "@quorvex/contracts/fps";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { toYmd } from "@quorvex/rules/calendar/days";
import { snapshotReportsLeaving } from "@quorvex/rules/employment/leavingReport";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { FinalDecision } from "@quorvex/rules/rti/finalSubmission";
import {
  partnerDetailsFor,
  partnerKeyOf,
  passportFor,
  passportKeyOf,
} from "@quorvex/rules/rti/sentOnce";
import type { PayIdToSend } from "../../../workforce/employees/payrollIds/sending.ts";
import { logFor } from "../../../platform/log.ts";
import { startOnce } from "../../../platform/startOnce.ts";
import { Companies, type Company } from "../../../records/workforce/companies.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { decideRunFinal } from "../finalSubmissionGuard.ts";
import { buildAndValidateFps } from "./buildAndValidate.ts";
import { type FpsGateCode, stop, stoppedWith } from "./gateCodes.ts";
import { agentOfRun, directorOf } from "./parties.ts";
import { checkPayIds, payIdMismatch, payIdPlan } from "./payIdChecks.ts";
import { firstStop, HISTORY_CHECKS, RECORD_CHECKS } from "./runChecks.ts";
import {
  employeesOfFps,
  type FpsRun,
  paidEmployees,
  payrollsOfFps,
  type RunFacts,
  type RunPayroll,
} from "./runFacts.ts";
import { checkStarters } from "./starterChecks.ts";
import { applyFinalDecision } from "./validation.ts";

const log = logFor("fps");

/** A payroll that reports one-time data, with the key of the value that it reports. */
export interface SentOnce {
  id: string;
  key: string;
}

export interface FpsRebuild {
  /** Null if the run was blocked or the build failed. The stored FPS is then kept. */
  fpsJSON: FpsJson | null;
  fpsValidation: FpsValidation;
  /** Without payslips, hours and holiday. */
  payrolls: readonly RunPayroll[];
  starterPayrollIds: string[];
  partnerPayrollIds: string[];
  partnerPayrolls: SentOnce[];
  passportPayrolls: SentOnce[];
  payIds: PayIdToSend[];
}

function stopped(
  fpsValidation: FpsValidation,
  payrolls: readonly RunPayroll[],
  payIds: PayIdToSend[] = [],
): FpsRebuild {
  return {
    fpsJSON: null,
    fpsValidation,
    payrolls,
    starterPayrollIds: [],
    partnerPayrollIds: [],
    partnerPayrolls: [],
    passportPayrolls: [],
    payIds,
  };
}

/**
 * Fails closed: a check that throws blocks the run, so that nothing is reported twice or omitted by accident.
 */
async function orStop<T>(
  code: FpsGateCode,
  check: () => Promise<T>,
): Promise<T | { stopped: FpsValidation }> {
  try {
    return await check();
  } catch (error) {
    log.error(`${code}:`, error);
    return { stopped: stop(code) };
  }
}

async function decideFinal(facts: RunFacts): Promise<{ stopped: null; decision: FinalDecision }> {
  const { run, company, payrolls, employees } = facts;
  const records = new Map(employees.map((employee) => [idText(employee._id), employee]));
  const decision = await decideRunFinal({
    companyId: company._id,
    company,
    choice: run.finalSubmissionChoice,
    payDate: run.payDate || payrolls[0]?.payment.paymentDate,
    rows: payrolls.map((payroll) => {
      const _id = idText(payroll.employee);
      return {
        employee: records.get(_id) ?? { _id },
        payDay: toYmd(payroll.payment.paymentDate),
        reportsLeaving: snapshotReportsLeaving(payroll),
      };
    }),
    excludeId: run._id,
    // The payments of a finished run are found like those of all others.
    ...(run.unfinished && {
      beingMade: payrolls.map(({ employee, payment }) => ({ employee: idText(employee), payment })),
    }),
    closedYearCorrection: Boolean(run.closedYearCorrection?.sourceBatchId),
  });
  return { stopped: null, decision };
}

function sentOnce(facts: RunFacts): Pick<FpsRebuild, "partnerPayrolls" | "passportPayrolls"> {
  const paid = paidEmployees(facts);
  const partners = paid.filter(({ payroll, employee }) => partnerDetailsFor(employee, payroll));
  const passports = paid.filter(({ employee }) => passportFor(employee));
  return {
    partnerPayrolls: partners.map(({ payroll, employee }) => ({
      id: idText(payroll._id),
      key: partnerKeyOf(employee),
    })),
    passportPayrolls: passports.map(({ payroll, employee }) => ({
      id: idText(payroll._id),
      key: passportKeyOf(employee),
    })),
  };
}

async function build(facts: RunFacts, onGateStart: () => unknown): Promise<FpsRebuild> {
  const { run, company, payrolls, employees, rates } = facts;
  const [agentInfo, companyDirector, final, starters, shared] = await Promise.all([
    agentOfRun(run, company),
    directorOf(company),
    orStop("FINAL_CHECK_FAILED", () => decideFinal(facts)),
    orStop("STARTER_CHECK_FAILED", () => checkStarters(facts)),
    orStop("PAY_ID_CHECK_FAILED", () => checkPayIds(facts)),
  ]);
  if (final.stopped) return stopped(final.stopped, payrolls);
  if (starters.stopped) return stopped(starters.stopped, payrolls);
  if (shared.stopped) return stopped(shared.stopped, payrolls);

  const { fpsJSON, fpsValidation } = await buildAndValidateFps({
    agentInfo,
    payrolls: starters.payrolls,
    company,
    employees,
    companyDirector,
    finalSubmission: final.decision.finalSubmission,
    starterPayrollIds: starters.emit,
    rates,
    onGateStart,
  });
  const payIds = payIdPlan(facts);
  const mismatch = fpsJSON && payIdMismatch(fpsJSON, payIds);
  if (mismatch) return stopped(mismatch, payrolls, payIds);
  const once = sentOnce(facts);
  return {
    fpsJSON,
    fpsValidation: {
      ...applyFinalDecision(fpsValidation, final.decision),
      ...(shared.warnings.length > 0 && { payIdWarnings: shared.warnings }),
    },
    payrolls,
    starterPayrollIds: [...starters.emit],
    partnerPayrollIds: once.partnerPayrolls.map(({ id }) => id),
    ...once,
    payIds,
  };
}

/**
 * The history checks run while the gate's tools validate the FPS in other processes. A failed history check
 * takes precedence over any result or error of the build.
 */
async function rebuild(facts: RunFacts, onGateStart?: () => unknown): Promise<FpsRebuild> {
  const recordStop = await firstStop(RECORD_CHECKS, facts);
  if (recordStop) return stopped(recordStop, facts.payrolls);
  const checkHistory = startOnce(() => firstStop(HISTORY_CHECKS, facts));
  const built = build(facts, () => {
    void checkHistory();
    onGateStart?.();
  });
  await Promise.allSettled([built]);
  const historyStop = await checkHistory();
  return historyStop ? stopped(historyStop, facts.payrolls) : built;
}

/** What a run's creator has already, or wants to do meanwhile. */
export interface NewRunFps {
  /** As they were stored, oldest first. */
  payrolls?: readonly RunPayroll[];
  /** Called when the gate's tools begin. Not called if a check stops the FPS before that. */
  onGateStart?: () => unknown;
}

/** Callers that have already loaded the company or the rates pass them in. */
export async function rebuildBatchFps(
  run: FpsRun,
  knownCompany?: Company | null,
  rates = currentRates(),
  { payrolls: knownPayrolls, onGateStart }: NewRunFps = {},
): Promise<FpsRebuild> {
  const company = knownCompany ?? (await Companies.findById(run.company).lean<Company>());
  if (!company) {
    return stopped(stoppedWith({ tr: "Şirket bulunamadı.", en: "Company not found." }), []);
  }
  const payrolls = knownPayrolls ?? (await payrollsOfFps(run));
  if (payrolls.length === 0) {
    const texts = {
      tr: "Bu batch için payroll bulunamadı.",
      en: "No payroll found for this batch.",
    };
    return stopped(stoppedWith(texts), []);
  }
  const employees = await employeesOfFps(payrolls, company);
  return rebuild({ run, company, payrolls, employees, rates }, onGateStart);
}
