/** A company's Government Gateway password. Write-only: forms set it and no response contains it. */
import { sealField } from "../../platform/secretBox.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";

interface Form {
  agentGatewayPassword?: unknown;
  agentGatewayPasswordClear?: unknown;
}

/** Forms never show the password, so an empty one means no change. Returns true if it changed. */
export function setGatewayPassword(company: CompanyRecord, form: Form): boolean {
  const typed = form.agentGatewayPassword;
  const secret = typeof typed === "string" ? typed.trim() : "";
  if (form.agentGatewayPasswordClear === true) company.agentGatewayPassword = undefined;
  else if (!secret) return false;
  else {
    company.agentGatewayPassword = sealField(
      "companies",
      "agentGatewayPassword",
      company._id,
      secret,
    );
  }
  return true;
}
