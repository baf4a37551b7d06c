/** Removes a client company and its employees. */
import type { companiesApi } from "@quorvex/contracts/api/companies";
import type { Types } from "mongoose";
import { getUserType } from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { auditCompany } from "./companyAudit.ts";
import { ACTIVE, NO_ACCOUNT, NO_COMPANY } from "./companyHandler.ts";

/**
 * Employees removed earlier keep their removal date and user. If removing the employees fails, the company's
 * removal is rolled back, because it couldn't be retried. Returns false if the company is already gone.
 */
async function removeCompany(
  { _id }: CompanyRecord,
  agentId: Types.ObjectId,
  deletedAt: Date,
): Promise<boolean> {
  // One object for both writes, so the company and its employees carry exactly the same deletedAt,
  // by which a rollback finds them.
  const removed = { status: "inactive", deletedAt, deletedBy: agentId } as const;
  // Repeats the owner and ACTIVE conditions, because the company may have changed since
  // deleteCompany read it.
  const { matchedCount } = await Companies.updateOne({ _id, agentId, ...ACTIVE }, removed);
  if (matchedCount === 0) return false;
  try {
    await Employees.updateMany({ companyId: _id, status: "active" }, removed);
    return true;
  } catch (error) {
    const back = { $set: { status: "active" }, $unset: { deletedAt: 1, deletedBy: 1 } } as const;
    // An updateMany can fail after changing some employees, so they are restored too. Matching on
    // deletedAt leaves people removed earlier as they are. With allSettled both writes are tried,
    // and a failure in one doesn't replace the original error.
    await Promise.allSettled([
      Companies.updateOne({ _id, deletedAt }, back),
      Employees.updateMany({ companyId: _id, deletedAt }, back),
    ]);
    // Passed on so that deleteCompany neither audits the removal nor reports success.
    throw error;
  }
}

export const deleteCompany = routeHandler<typeof companiesApi.remove>(
  "companiesController deleteCompany",
  async (req, res) => {
    const company = await Companies.findOne({ _id: req.params.companyId, ...ACTIVE });
    if (!company) return refusedInWords(404, NO_COMPANY);
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, NO_ACCOUNT);
    // A team member is refused even for a company of their own account: only the owning agent may
    // remove it.
    if (caller.userType !== "agent" || !isSameId(company.agentId, caller.user._id)) {
      return refusedInWords(403, "Bu şirketi silme yetkiniz yok");
    }
    const { _id } = company;
    // All of them are inactive afterwards.
    const affectedEmployees = await Employees.countDocuments({ companyId: _id });
    // Taken once, so that the records, the audit entry and the response agree.
    const deletedAt = new Date();
    // The check above has shown that the caller is the company's agent, so the one id serves as
    // owner filter and as deletedBy.
    if (!(await removeCompany(company, caller.user._id, deletedAt))) {
      return refusedInWords(404, NO_COMPANY);
    }
    // The removal is already done here, so a reason that isn't text is left out instead of
    // refused.
    const { reason } = req.body;
    await auditCompany(req, ACTIONS.COMPANY_DELETED, company, {
      reason: typeof reason === "string" ? reason : undefined,
      before: { status: "active" },
      after: { status: "inactive", deletedAt },
      meta: { affectedEmployees },
    });
    return res.json({
      success: true,
      message: "Şirket ve bağlı çalışanlar başarıyla pasif hale getirildi",
      data: { companyId: _id, status: "inactive", deletedAt, affectedEmployees },
    });
  },
);
