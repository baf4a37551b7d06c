/** `POST …/multi`: creates a pay run from the rows that the desktop calculated. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import { routeHandler } from "../../platform/requests/routes.ts";
import { Refused } from "../../platform/requests/refused.ts";
import { currentRates } from "../../core/taxYears/taxYearRates.ts";
import { settleKeptRuns } from "../again/keptRuns.ts";
import { auditRun, runName, scopeOfPath } from "../runFrame.ts";
import { createPayRun } from "./createPayRun.ts";
import { readPayRunRequest } from "./payRunRequest.ts";

export const createMultiPayroll = routeHandler<typeof payrollApi.createRun>(
  "payrollController createMultiPayroll",
  async (req, res) => {
    const scope = await scopeOfPath(req);
    if (scope instanceof Refused) return scope;
    const rates = currentRates();
    const request = readPayRunRequest(req.body, rates);
    if (request instanceof Refused) return request;
    const { company, caller } = scope;
    const order = { companyId: company._id, userId: caller.user._id, request, rates };
    const created = await createPayRun(order);
    if (created instanceof Refused) return created;

    const { batch } = created;
    const { payDay: payDate, entries, madeAgainFrom } = request;
    const employeeIds = entries.map(({ employeeId }) => employeeId);
    await settleKeptRuns(company._id, { _id: batch._id, payDate, employeeIds, madeAgainFrom });
    const meta = {
      batchId: String(batch._id),
      payPeriod: runName(batch),
      employeeCount: batch.totalEmployees,
      grossTotal: batch.totalGrossAmount,
      netTotal: batch.totalNetAmount,
    };
    await auditRun(
      req,
      { ...batch, company: company._id },
      { action: "payroll.batch.created", meta },
    );
    const payrolls = created.payrolls.map(({ undo: _undo, ...payroll }) => payroll);
    const validationSummary = { checked: payrolls.length, valid: payrolls.length };
    return res.json({ success: true, data: { batch, payrolls, validationSummary } });
  },
);
