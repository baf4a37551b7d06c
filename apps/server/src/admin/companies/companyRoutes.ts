/** Customer accounts: admins read them, super admins switch them off and on and reset their passwords. */
import { adminCompaniesApi as api } from "@quorvex/contracts/api/admin/companies";
import type { Router } from "express";
import { applyNewPassword, notifyChanged } from "../../accounts/passwords/newPassword.ts";
import { switchAccount } from "../../accounts/switchAccount.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { Users } from "../../records/accounts/users.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { audit } from "../audit/auditWriter.ts";
import { adminOrAbove, guardedRouter, superAdminOnly } from "../auth/guards.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { adminHandler, ok } from "../pipeline/apiResponse.ts";
import { databaseGuard } from "../pipeline/database.ts";
import { accountDetail } from "./accountDetail.ts";
import { listAccounts } from "./accountList.ts";
import { COMPANY_FIELDS } from "./accountParts.ts";
import { generateTempPassword } from "./tempPassword.ts";
import { textIn } from "../../platform/requests/texts.ts";

function checkedId({ id }: { id: string }): string {
  if (!isRecordId(id)) throw ApiError.badRequest("Invalid id", "BAD_ID");
  return id;
}

async function findCompany(id: string): Promise<Company> {
  const company = await Companies.findById(id).select(COMPANY_FIELDS).lean();
  if (!company) throw ApiError.notFound("Company not found", "COMPANY_NOT_FOUND");
  return company;
}

const list = adminHandler<typeof api.list>(async (req, res) => {
  const { rows, meta } = await listAccounts(req.query);
  ok(res, rows, 200, meta);
});

const getOne = adminHandler<typeof api.getOne>(async (req, res) => {
  ok(res, await accountDetail(await findCompany(checkedId(req.params))));
});

const setStatus = adminHandler<typeof api.setStatus>(async (req, res) => {
  const id = checkedId(req.params);
  const status = textIn(req.body.status).toLowerCase();
  if (status !== "active" && status !== "inactive") {
    throw ApiError.badRequest("status must be active|inactive", "BAD_STATUS");
  }
  const { agentId } = await findCompany(id);
  // Other companies keep their status: a client that the agent removed must not come back.
  await Promise.all([
    agentId && switchAccount(agentId, status),
    Companies.updateOne({ _id: id }, { $set: { status } }),
  ]);
  const entityId = agentId ?? id;
  await audit(req, { action: "update", entity: "Account", entityId, after: { status } });
  ok(res, { status });
});

const resetPassword = adminHandler<typeof api.resetPassword>(async (req, res) => {
  const { agentId } = await findCompany(checkedId(req.params));
  if (!agentId) throw ApiError.badRequest("Account has no owner user", "NO_OWNER");
  const account = await Users.findById(agentId);
  if (!account) throw ApiError.notFound("Account user not found", "USER_NOT_FOUND");
  const tempPassword = generateTempPassword();
  await applyNewPassword("Users", account, tempPassword);
  // Whoever rang support may not be the owner.
  notifyChanged({ model: "Users", record: account });
  const after = { passwordReset: true };
  await audit(req, { action: "update", entity: "Account", entityId: agentId, after });
  ok(res, { tempPassword });
});

export function companyRoutes(): Router {
  const router = guardedRouter("/companies", adminOrAbove, databaseGuard);
  router.serve(api.list, list);
  router.serve(api.getOne, getOne);
  router.serve(api.setStatus, superAdminOnly, setStatus);
  router.serve(api.resetPassword, superAdminOnly, resetPassword);
  return router;
}
