/*
 * Works out from a failed save which form field it concerns and, for a NINO in use, who has it.
 * `showRefusal` uses both to place the message.
 */
import type { Failure } from "../../../shared/api/failure.ts";
import type { NinoOwner } from "../NinoOwnerLink.tsx";
import { type FieldName, isFieldName } from "./employeeForm.ts";

export interface RemovedEmployee {
  _id: string;
  firstName?: string;
  lastName?: string;
  payrollId?: string;
}

export type SaveRefusal = Failure<{
  existing: NinoOwner;
  data: { existing?: NinoOwner; employee?: RemovedEmployee };
}>;

const FIELD_OF_PATH: Partial<Record<string, FieldName>> = {
  "director.code": "directorCode",
  "director.appointedOn": "appointedOn",
  "director.ceasedOn": "ceasedOn",
};

/** The form field that a refusal is about, if any. */
export function refusedField({ code, field = "" }: SaveRefusal): FieldName | undefined {
  // Code prefixes are tested before `field`, so they win if both are present.
  if (code?.startsWith("PAYROLL_ID_")) return "payrollId";
  if (code?.startsWith("PENSION_RATE")) return "employeeRate";
  // Nested starter paths share one form field. An empty or unknown path ends as undefined, and the
  // refusal becomes a toast.
  if (field.startsWith("starter.")) return "starter";
  return isFieldName(field) ? field : FIELD_OF_PATH[field];
}

export function ninoOwnerOf({ code, existing, data }: SaveRefusal): NinoOwner | undefined {
  return code === "NINO_IN_USE" ? (existing ?? data?.existing) : undefined;
}
