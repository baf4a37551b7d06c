/** From the form to the request. */
import type { EmployeeFields, NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { splitStarter } from "../starter/starterValue.ts";
import {
  DIRECTOR_TITLE,
  type EmployeeForm,
  type FieldName,
  hasDirectorTitle,
} from "./employeeForm.ts";
import { ADDRESS_FIELDS, addressPayload, identityPayload } from "./identity.ts";

/** Fields that `values` doesn't have are left out. */
function requestFields(values: Partial<EmployeeForm>): EmployeeFields {
  const { starter, directorCode: code, appointedOn, ceasedOn, ...plain } = values;
  const hasDirector = [code, appointedOn, ceasedOn].some((value) => value !== undefined);
  return {
    ...plain,
    // The NIC rules recognise a director by the exact title, and Enter leaves the step without a blur.
    ...(hasDirectorTitle({ jobTitle: plain.jobTitle ?? "" }) && { jobTitle: DIRECTOR_TITLE }),
    ...(starter && splitStarter(starter)),
    ...(hasDirector && { director: { code, appointedOn, ceasedOn } }),
    ...identityPayload(values),
  };
}

/** `preview` is the automatic payroll ID that the form shows; null if the ID is typed. */
export function createPayload(form: EmployeeForm, preview: string | null): NewEmployeeFields {
  const { director, ...fields } = requestFields(form);
  return {
    ...fields,
    ...(hasDirectorTitle(form) && { director }),
    ...addressPayload(form),
    ...(preview === null
      ? { payrollIdMode: "manual" }
      : { payrollIdMode: "auto", payrollId: "", payrollIdPreview: preview }),
  };
}

export function changedFields(form: EmployeeForm, opening: EmployeeForm): FieldName[] {
  return Object.keys(changedValues(form, opening)) as FieldName[];
}

export function pickFields(form: EmployeeForm, names: FieldName[]): Partial<EmployeeForm> {
  return Object.fromEntries(names.map((name) => [name, form[name]]));
}

export function isAddressChanged(form: EmployeeForm, opening: EmployeeForm): boolean {
  return ADDRESS_FIELDS.some((name) => form[name] !== opening[name]);
}

/**
 * Only what differs from the form as the record filled it, so that a colleague's change survives
 * and the form's defaults aren't stored. The address goes whole, because it is checked whole.
 */
export function editPayload(form: EmployeeForm, opening: EmployeeForm): EmployeeFields {
  return {
    ...requestFields(pickFields(form, changedFields(form, opening))),
    ...(isAddressChanged(form, opening) && addressPayload(form)),
  };
}
