/** Creates an account: the owner's record and the account's own company. */
import type { DataProblem } from "@quorvex/contracts/dataProblem";
import { agentPostcode, validateAgentProfile } from "@quorvex/rules/rti/agent";
import { emailProblem } from "@quorvex/rules/rti/email";
import { normalizeRefs, REF_FIELD, validateRefs } from "@quorvex/rules/rti/employerRefs";
import { refError } from "@quorvex/rules/rti/refMessages";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { hashPassword } from "../../platform/passwordHash.ts";
import { sealField } from "../../platform/secretBox.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { type UserRecord, Users } from "../../records/accounts/users.ts";
import { isAddressTaken } from "../accountLookup.ts";
import { startingPreferences } from "../modules/modulePreferences.ts";
import type { RegistrationForm } from "./registrationForm.ts";

/** The first detail that HMRC would reject. Checked now, so that it doesn't fail a submission later. */
export function hmrcProblem(form: RegistrationForm): DataProblem | undefined {
  if (emailProblem(form.email)) return refError("EMAIL_INVALID", "email");
  const problems =
    form.type === "agent" ? validateAgentProfile(form) : validateRefs(normalizeRefs(form));
  return problems[0];
}

/** The four references in stored form; empty text for those that HMRC hasn't issued yet. */
function referencesOf(form: RegistrationForm) {
  const { officeNo, payeRef, aoRef, utr } = normalizeRefs(form.type === "employer" ? form : null);
  return {
    [REF_FIELD.officeNo]: officeNo,
    [REF_FIELD.payeRef]: payeRef,
    [REF_FIELD.aoRef]: aoRef,
    [REF_FIELD.utr]: utr,
  };
}

function ownDetails(form: RegistrationForm) {
  return form.type === "agent"
    ? { companyName: form.agentName }
    : {
        companyName: form.companyName,
        companyNo: form.companyRegistrationNumber,
        taxNumber: form.taxNumber,
        taxYear: form.taxYear,
        establishmentDate: form.establishmentDate,
      };
}

async function createOwnCompany({ _id }: UserRecord, form: RegistrationForm): Promise<void> {
  const { companyTelephone, companyEmail, companyCity, companyPostcode, companyFullAddress } = form;
  await Companies.create({
    agentId: _id,
    owner: true,
    registryType: form.type,
    status: "active",
    ...ownDetails(form),
    ...referencesOf(form),
    companyTelephone,
    companyEmail,
    companyCity,
    companyPostcode,
    companyFullAddress,
  });
}

async function newOwner(form: RegistrationForm, password: string): Promise<UserRecord> {
  const account = new Users({
    ...form,
    password,
    // An explicit null marks the address as unconfirmed.
    emailVerifiedAt: null,
    modulePreferences: await startingPreferences(),
  });
  if (form.type === "employer") return account.set(referencesOf(form));
  const { agentGatewayPassword: secret, companyPostcode } = form;
  account.companyPostcode = agentPostcode(companyPostcode);
  account.agentGatewayPassword = secret
    ? sealField("users", "agentGatewayPassword", account._id, secret)
    : undefined;
  return account;
}

/** Null if the address is taken. The password is hashed even then, so that timing doesn't reveal it. */
export async function openAccount(
  form: RegistrationForm,
  password: string,
): Promise<UserRecord | null> {
  if (await isAddressTaken(form.email)) {
    await hashPassword(password);
    return null;
  }
  const account = await newOwner(form, password);
  try {
    await account.save();
  } catch (error) {
    if (isDuplicateKey(error)) return null;
    throw error;
  }
  try {
    await createOwnCompany(account, form);
  } catch (error) {
    await Users.deleteOne({ _id: account._id });
    throw error;
  }
  return account;
}
