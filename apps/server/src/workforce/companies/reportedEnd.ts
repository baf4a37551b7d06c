/** Keeps on the company's record what an EPS has told HMRC: the day on which its PAYE scheme ceased. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { ceasedDayOf } from "@quorvex/rules/rti/schemeCeased";
import type { Types } from "mongoose";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { isPaidAgainAfter } from "../payrollHistory/paydays.ts";

/** The company's own record stays, unless people have been paid again since: then the scheme has ended a second time. */
export async function recordReportedEnd(
  companyId: Types.ObjectId,
  day: Day,
  actorId: AnyId | undefined,
): Promise<void> {
  const company = await Companies.findById(companyId)
    .select("agentId companyName schemeCeased")
    .lean();
  if (!company) return;
  const { agentId, companyName, schemeCeased } = company;
  const earlier = ceasedDayOf(schemeCeased);
  if (earlier !== null && !(await isPaidAgainAfter(companyId, earlier, day))) return;
  const asRead = earlier === null ? { $ne: true } : true;
  const { matchedCount } = await Companies.updateOne(
    {
      _id: companyId,
      "schemeCeased.status": asRead,
      ...(earlier && { "schemeCeased.date": schemeCeased?.date }),
    },
    { $set: { schemeCeased: { status: true, date: new Date(day), reason: null } } },
  );
  if (matchedCount === 0) return;
  await auditLog({
    action: ACTIONS.COMPANY_SCHEME_CEASED_UPDATED,
    entity: { type: "Company", id: companyId, name: companyName },
    companyId,
    agentId,
    actorIdOverride: actorId,
    before: { schemeCeased: { status: earlier !== null, date: earlier } },
    after: { schemeCeased: { status: true, date: day } },
    meta: { companyName },
  });
}
