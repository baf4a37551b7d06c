/** The request rules of the tax-year routes. Fields that they don't name are dropped. */
import { TAX_YEAR_LABEL } from "@quorvex/contracts/api/admin/taxYears";
import { z } from "zod";
import { idParam } from "../pipeline/validate.ts";

const label = (message?: string) => z.string(message).regex(TAX_YEAR_LABEL, message);
const note = z.string().max(2_000, "Note: at most 2,000 characters");
const block = z.record(z.string(), z.unknown());
const date = z
  .union([z.iso.date(), z.iso.datetime({ offset: true, local: true })])
  .transform((text) => new Date(text))
  .nullable();

const editableFields = z
  .object({
    taxYear: label(),
    constants: block,
    nic: block,
    taxBands: block,
    statutory: block,
    studentLoan: block,
    pensionLimits: block,
    rtiNamespaceVersion: z.int().min(1),
    fpsSchemaVersion: z.string().max(100),
    effectiveFrom: date,
    effectiveTo: date,
    note,
  })
  .partial();

export type Changes = z.output<typeof editableFields>;

export const createRules = editableFields.extend({
  taxYear: label('taxYear must be "YY-YY" (e.g. 26-27)'),
  note: z.string().catch("").pipe(note),
});

export const updateRules = idParam.extend(editableFields.shape);

export const cloneRules = z.object({
  sourceYear: label('sourceYear must be "YY-YY"'),
  newYear: label('newYear must be "YY-YY"'),
});
