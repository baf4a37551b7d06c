/** What this room adds to `/employees`: P45s and P60s. Links to them and their PDFs are other features' work. */
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { p60Required } from "@quorvex/rules/employment/p60";
import type { Request } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import type { LaterHandlers } from "../../workforce/employees/employeeRoutes.ts";
import { withShortFailure } from "../../workforce/employees/shortFailure.ts";
import { answerNotAvailable, handler } from "../../platform/answers.ts";
import { ensureP45, type P45Snapshot } from "./p45Snapshots.ts";
import { loadP60 } from "./p60Snapshots.ts";

/** These channels hand out a protected link. */
function asksForLink({ body }: Request): boolean {
  const { channel } = answersIn(body);
  return channel === "copyLink" || channel === "whatsapp";
}

function auditP45(req: Request, { employee, company, doc }: P45Snapshot): Promise<void> {
  const name = employeeName(employee);
  return auditLog({
    req,
    action: ACTIONS.P45_GENERATED,
    entity: { type: "P45", id: doc._id, name },
    companyId: company._id,
    meta: {
      employeeName: name,
      payrollId: employee.payrollId,
      leavingDate: employee.leavingDetails?.dateOfLeaving,
      companyName: company.companyName,
      channel: null,
    },
  });
}

const generateP45 = withShortFailure(
  "generateP45",
  async (req, res) => {
    const snapshot = await ensureP45(req.params["id"], callerId(req));
    if ("error" in snapshot) return res.status(snapshot.error.status).json(snapshot.error.body);
    if (asksForLink(req)) return answerNotAvailable(req, res);
    await auditP45(req, snapshot);
    return res.json({ success: true, url: null, data: snapshot.data });
  },
  { success: false, message: "Sunucu hatası" },
);

const getP60Data = handler("GET /employees/:id/p60", async (req, res) => {
  const year = Number(req.query["taxYear"]);
  const loaded = await loadP60(req.params["id"], callerId(req), year);
  if ("error" in loaded) return res.status(loaded.error.status).json(loaded.error.body);
  const { data } = loaded;
  return res.json({ success: true, data, required: p60Required(data) });
});

/** Without a link it only tells whether there is a P60: the desktop asks before it opens a mail. */
const generateP60 = handler("POST /employees/:id/p60", async (req, res) => {
  const year = Number(answersIn(req.body)["taxYear"]);
  const loaded = await loadP60(req.params["id"], callerId(req), year);
  if ("error" in loaded) return res.status(loaded.error.status).json(loaded.error.body);
  if (asksForLink(req)) return answerNotAvailable(req, res);
  return res.json({ success: true, url: null, taxYear: loaded.data.taxYear });
});

export const taxFormHandlers = { generateP45, getP60Data, generateP60 } satisfies LaterHandlers;
