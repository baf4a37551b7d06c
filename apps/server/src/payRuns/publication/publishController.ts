/** Reads a run's publication state in the phone app, and publishes, holds or releases its payslips. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Route } from "@quorvex/contracts/api/route";
import type {
  PayslipPublishRow,
  PublishResult,
  PublishState,
} from "@quorvex/contracts/payRunViews";
import type { Payroll } from "@quorvex/contracts/payroll";
import { idText, textOf } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { Types } from "mongoose";
import { callerId, companyOf } from "../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { logFor } from "../../platform/log.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import {
  type RouteHandler,
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../platform/requests/routes.ts";
import { pick } from "../../platform/database/pick.ts";
import { Refused, refusedByCode } from "../../platform/requests/refused.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import {
  type PayslipPublication,
  PayslipPublications,
} from "../../records/phone/payslipPublications.ts";
import { findRun, type StoredRun } from "../runFrame.ts";
import type { PublishBatch } from "./payslipPublishing.ts";
import { payslipsOf } from "./runPayslips.ts";

const log = logFor("publish");

function publishHandler<R extends Route>(
  failure: "PUBLISH_STATE_FAILED" | "PUBLISH_FAILED",
  respond: (req: RouteRequest<R>, res: RouteResponse<R>) => Promise<unknown>,
): RouteHandler<R> {
  return routeHandler<R>(failure, respond, (res, error) => {
    log.error(`${failure}:`, error);
    if (!res.headersSent) refusedByCode(500, failure).send(res);
  });
}

async function runOf(req: Request): Promise<StoredRun | Refused> {
  const { batchId } = req.params;
  const run = isRecordId(batchId) ? await findRun(companyOf(req), batchId) : null;
  return run ?? refusedByCode(404, "BATCH_NOT_FOUND");
}

type Payslip = Pick<Payroll, "publishHold" | "publishedAt" | "employee"> & { _id: Types.ObjectId };
type Version = Pick<PayslipPublication, "payrollId" | "version" | "publishedAt" | "viewedAt">;

/** The latest version of each payslip that employees may see. */
async function latestVersions(payslips: readonly Payslip[]): Promise<Map<string, Version>> {
  const versions = await pick(PayslipPublications, [
    "payrollId",
    "version",
    "publishedAt",
    "viewedAt",
  ])
    .find({
      payrollId: { $in: payslips.map(({ _id }) => _id) },
      withdrawnAt: null,
    })
    .sort({ version: 1 });
  return new Map(versions.map((version) => [String(version.payrollId), version]));
}

function rowOf(
  { _id, employee, publishHold, publishedAt }: Payslip,
  latest?: Version,
): PayslipPublishRow {
  const published = Boolean(latest?.publishedAt);
  return {
    payrollId: String(_id),
    employeeId: idText(employee) || null,
    published,
    publishedAt: latest?.publishedAt ?? publishedAt ?? null,
    held: Boolean(publishHold) && !published,
    seen: Boolean(latest?.viewedAt),
    viewedAt: latest?.viewedAt ?? null,
    version: latest?.version ?? null,
  };
}

function stateOf(rows: readonly PayslipPublishRow[]): PublishState["state"] {
  if (rows.length === 0) return "none";
  if (rows.every(({ published }) => published)) return "published";
  return rows.some(({ held }) => held) ? "held" : "not_published";
}

function count(rows: readonly PayslipPublishRow[], what: "published" | "held" | "seen"): number {
  return rows.filter((row) => row[what]).length;
}

export const getPublishState = publishHandler<typeof payrollApi.publishState>(
  "PUBLISH_STATE_FAILED",
  async (req, res) => {
    const run = await runOf(req);
    if (run instanceof Refused) return run;
    const { employeeApp, payslipPublish } = companyOf(req).mobileSettings ?? {};
    const payslips = await pick(Payrolls, ["employee", "publishedAt", "publishHold"])
      .find(payslipsOf(run))
      .sort({ createdAt: 1, _id: 1 });
    const latest = await latestVersions(payslips);
    const rows = payslips.map((payslip) => rowOf(payslip, latest.get(String(payslip._id))));
    return res.json({
      success: true,
      data: {
        employeeApp: employeeApp === true,
        mode: payslipPublish ?? "auto",
        submissionStatus: run.submissionStatus,
        canPublish: run.submissionStatus === "accepted",
        state: stateOf(rows),
        payDate: run.payDate ?? null,
        counts: {
          total: rows.length,
          published: count(rows, "published"),
          held: count(rows, "held"),
          seen: count(rows, "seen"),
        },
        rows,
      },
    });
  },
);

const PUBLICATION_ACTIONS = {
  publish: ACTIONS.PAYRUN_PUBLISHED,
  hold: ACTIONS.PAYRUN_PUBLISH_HOLD,
  release: ACTIONS.PAYRUN_PUBLISH_RELEASE,
} as const;
type PublicationAction = keyof typeof PUBLICATION_ACTIONS;

function isPublicationAction(action: string): action is PublicationAction {
  return Object.hasOwn(PUBLICATION_ACTIONS, action);
}

/** Held payslips are still published on their payday at the latest. */
async function hold(run: StoredRun, userId: string): Promise<number> {
  const publishHold = { by: new Types.ObjectId(userId), at: new Date() };
  const { modifiedCount } = await Payrolls.updateMany(
    { ...payslipsOf(run), publishedAt: null },
    { $set: { publishHold } },
  );
  return modifiedCount;
}

async function letGo(run: StoredRun): Promise<number> {
  const { modifiedCount } = await Payrolls.updateMany(
    { ...payslipsOf(run), publishHold: { $ne: null } },
    { $unset: { publishHold: 1 } },
  );
  return modifiedCount;
}

async function publish(run: StoredRun, publishBatch: PublishBatch) {
  const { published, skipped, results } = await publishBatch(String(run._id), "user");
  return { published, skipped, corrected: results.filter(({ corrected }) => corrected).length };
}

export function putPublish(publishBatch: PublishBatch): RouteHandler<typeof payrollApi.publish> {
  return publishHandler<typeof payrollApi.publish>("PUBLISH_FAILED", async (req, res) => {
    const action = textOf(req.body.action).trim();
    if (!isPublicationAction(action)) return refusedByCode(400, "INVALID_ACTION");
    const run = await runOf(req);
    if (run instanceof Refused) return run;
    if (companyOf(req).mobileSettings?.employeeApp !== true) {
      return refusedByCode(409, "EMPLOYEE_APP_OFF");
    }
    let data: PublishResult;
    if (action === "publish") {
      if (run.submissionStatus !== "accepted") return refusedByCode(409, "BATCH_NOT_ACCEPTED");
      data = { action, ...(await publish(run, publishBatch)) };
    } else {
      data = { action, count: await (action === "hold" ? hold(run, callerId(req)) : letGo(run)) };
    }
    const { action: _action, ...counts } = data;
    await auditLog({
      req,
      action: PUBLICATION_ACTIONS[action],
      entity: { type: "PayrollBatch", id: run._id, name: run.batchId || String(run._id) },
      companyId: run.company,
      meta: { batchId: String(run._id), ...counts },
    });
    return res.json({ success: true, data });
  });
}
