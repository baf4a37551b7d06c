/** The registration form: its fields, the checks of each step, and the request that it becomes. */
import type { OwnerType } from "@quorvex/contracts/account";
import type { AgentRegistration, EmployerRegistration, Title } from "@quorvex/contracts/api/auth";
import { validateAgentProfile } from "@quorvex/rules/rti/agent";
import { normalizeRefs, validateRefs } from "@quorvex/rules/rti/employerRefs";
import type { Translator } from "../../shared/i18n/translate.ts";
import type { en } from "./en.ts";
import { isTooShort } from "./passwordChange.ts";

type T = Translator<typeof en>;

/**
 * The types below are derived from this object, so a field added here also joins `Registration`
 * and `FieldName`. The casts widen the two choices, which start out unselected.
 */
export const EMPTY_REGISTRATION = {
  userType: "" as OwnerType | "",
  title: "" as Title | "",
  firstName: "",
  lastName: "",
  password: "",
  confirmPassword: "",
  companyEmail: "",
  agentName: "",
  payeAgentIdCode: "",
  agentGatewayIdentifier: "",
  agentGatewayPassword: "",
  companyName: "",
  payeReference1: "",
  payeReference2: "",
  accountOfficeReference: "",
  utrNumber: "",
  companyRegistrationNumber: "",
  companyFullAddress: "",
  companyCity: "",
  companyPostcode: "",
  companyTelephone: "",
};

export type Registration = typeof EMPTY_REGISTRATION;
export type FieldName = keyof Registration;
export type Problems = Partial<Record<FieldName, string>>;
export type Step = 1 | 2 | 3;

const EMAIL_FORM = /^[A-Za-z0-9._-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}$/u;
/**
 * These are compared untrimmed, because spaces count as characters of a secret; a first name of
 * two spaces is missing, a password of two spaces is not.
 */
const SECRETS = new Set<FieldName>(["password", "confirmPassword", "agentGatewayPassword"]);

const REQUIRED: Record<"person" | OwnerType, FieldName[]> = {
  person: ["title", "firstName", "lastName", "password", "confirmPassword", "companyEmail"],
  agent: ["agentName", "payeAgentIdCode", "agentGatewayIdentifier", "agentGatewayPassword"],
  employer: ["companyName"],
};

/**
 * Holds just the fields whose label key differs from the field name: `firstName` is looked up as
 * `register.form.labels.name`, while `title` needs no entry.
 */
const LABEL_KEYS: Partial<Record<FieldName, string>> = {
  firstName: "name",
  lastName: "surname",
  confirmPassword: "passwordAgain",
};

export function labelOf(name: FieldName, t: T): string {
  return t.find(`register.form.labels.${LABEL_KEYS[name] ?? name}`) ?? "";
}

/**
 * Problems come out in the order of `names`, and a field that is filled in gets no key at all.
 */
function missing(form: Registration, names: FieldName[], t: T): Problems {
  const isEmpty = (name: FieldName) => (SECRETS.has(name) ? form[name] : form[name].trim()) === "";
  const required = (name: FieldName) =>
    t("register.validation.required", { field: labelOf(name, t) });
  return Object.fromEntries(names.filter(isEmpty).map((name) => [name, required(name)]));
}

/** The messages that show while the person types. */
export function liveProblems(form: Registration, t: T): Problems {
  const { password, confirmPassword, companyEmail } = form;
  // A difference is reported once both fields have text, so the repeat is not marked wrong before
  // it has been started.
  const differ = password !== "" && confirmPassword !== "" && password !== confirmPassword;
  // Later spreads win: an empty address also fails the pattern, and the required message then
  // replaces the one about its form. Spreading `false` adds nothing.
  return {
    ...(!EMAIL_FORM.test(companyEmail) && { companyEmail: t("register.validation.emailInvalid") }),
    ...(differ && { confirmPassword: t("register.validation.passwordsDiffer") }),
    ...missing(form, ["companyEmail"], t),
  };
}

function detailProblems(form: Registration, type: OwnerType, t: T): Problems {
  // References are normalised before they are checked, just as `registrationBody` does before
  // sending, so what is checked is what is sent.
  const found = type === "agent" ? validateAgentProfile(form) : validateRefs(normalizeRefs(form));
  // `missing` comes last so that an empty required field says it is required, whatever the rules
  // said about it.
  return {
    ...Object.fromEntries(found.map(({ field, code }) => [field, t.find(`companyRefs.${code}`)])),
    ...missing(form, REQUIRED[type], t),
  };
}

export function stepProblems(form: Registration, step: Step, t: T): Problems {
  // Comes before the step is looked at, because step 3 needs the type to choose its rules.
  if (form.userType === "") return { userType: t("register.validation.chooseType") };
  if (step === 1) return {};
  if (step === 3) return detailProblems(form, form.userType, t);
  // An empty password is also too short; the required message from `missing` overwrites that one.
  return {
    ...(isTooShort(form.password) && { password: t("teamPassword.tooShort") }),
    ...liveProblems(form, t),
    ...missing(form, REQUIRED.person, t),
  };
}

export function registrationBody(form: Registration): AgentRegistration | EmployerRegistration {
  // Any type other than "agent" goes on as an employer, even an unset one, so this relies on
  // `stepProblems` having refused that first.
  if (form.userType === "agent") return { ...form, type: "agent" };
  const refs = normalizeRefs(form);
  // The normalised references must follow the spread, or the typed values would overwrite them.
  // "123/a 246" typed into `payeReference2` is sent as "123" and "A246" in two fields.
  return {
    ...form,
    type: "employer",
    payeReference1: refs.officeNo,
    payeReference2: refs.payeRef,
    accountOfficeReference: refs.aoRef,
    utrNumber: refs.utr,
  };
}
