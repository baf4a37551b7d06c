import { auditRun, scopeOfPath } from "../runFrame.ts";
import { sendRefusal } from "../../employees/refusalAnswer.ts";
import { markApplied } from "../../hoursImport/apply/usedImports.ts";
import { handler } from "../../platform/answers.ts";
import { currentRates } from "../../taxYears/taxYearRates.ts";
import { createPayRun } from "./createPayRun.ts";
import { readPayRunRequest } from "./payRunRequest.ts";

export const createMultiPayroll = handler(
  "payrollController createMultiPayroll",
  async (req, res) => {
    const scope = await scopeOfPath(req, res);
    if (!scope) return null;
    const rates = currentRates();
    const read = readPayRunRequest(req.body, rates);
    if ("refusal" in read) return sendRefusal(res, read.refusal);
    const { company, caller } = scope;
    const order = { companyId: company._id, userId: caller.user._id, request: read.request, rates };
    const created = await createPayRun(order);
    if ("refusal" in created) return sendRefusal(res, created.refusal);
    return null;
  },
);
