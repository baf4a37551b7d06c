/** A company's own password at the Government Gateway: it comes in through the forms and never goes out. */
import { sealField } from "../../platform/secretBox.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";

interface Form {
  agentGatewayPassword?: unknown;
  agentGatewayPasswordClear?: unknown;
}

/** Forms show no password, so that an empty one stands for no change. True when it changed. */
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
