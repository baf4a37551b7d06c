/** The field definitions of the pay-run wizard's rows: the seed and the route that reads them. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { PayrollReference, RowField } from "@quorvex/contracts/payrollReference";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import type { Response } from "express";
import { logFor } from "../../platform/log.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { PayrollReferences } from "../../records/payRuns/payrollReferences.ts";

const log = logFor("payrollfields");

function fields(...ids: readonly string[]): RowField[] {
  return ids.map((id) => ({ id, defaultValue: 0 }));
}

const BUILT_IN: Pick<PayrollReference, "payrollFields" | "fps"> = {
  payrollFields: {
    salaryTypes: [
      { fields: fields("fixedSalary") },
      { fields: fields("workingHours", "hourlyPrice") },
    ],
    additionalFields: fields(...ADDITIONAL_FIELD_KEYS),
    deductionFields: fields("incomeTax", "nino", "pension", "studentLoan", "pgLoan"),
  },
  fps: {},
};

/** Inserts the defaults if there are none. Never overwrites operators' changes. */
export async function seedPayrollFields(): Promise<void> {
  await PayrollReferences.updateOne({}, { $setOnInsert: BUILT_IN }, { upsert: true });
}

/** Legacy records have a different currency prefix. */
function inPounds(references: readonly PayrollReference[]): PayrollReference[] {
  const json = JSON.stringify(references, (key, value: unknown) =>
    key === "prefix" && value === "₺" ? "£" : value,
  );
  return JSON.parse(json) as PayrollReference[];
}

/** Like this route's success response, the refusal has no envelope. */
function refuseMissing(res: Response): Response {
  log.info("HMRC verisi bulunamadı");
  return res.status(404).json({
    message: "HMRC verisi bulunamadı / HMRC reference data not found",
  });
}

export const getPayrollFields = routeHandler<typeof payrollApi.fields>(
  "payrollController getPayrollFields",
  async (_req, res) => {
    log.info("HMRC verisi getiriliyor...");
    const references = await PayrollReferences.find().lean();
    return references.length > 0 ? res.json(inPounds(references)) : refuseMissing(res);
  },
);
