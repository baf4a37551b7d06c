/** The fields that the pay-run wizard gives each of its rows, as they are stored and as they are first written. */
import type { PayrollReference, RowField } from "@quorvex/contracts/payrollReference";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { handler } from "../../platform/answers.ts";
import { logFor } from "../../platform/log.ts";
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

/** Writes them where there are none; what operators have put there stays. */
export async function seedPayrollFields(): Promise<void> {
  await PayrollReferences.updateOne({}, { $setOnInsert: BUILT_IN }, { upsert: true });
}

function isPlainObject(value: unknown): value is Readonly<Record<string, unknown>> {
  return (
    typeof value === "object" && value !== null && Object.getPrototypeOf(value) === Object.prototype
  );
}

/** Older records have another currency before their amounts. */
function inPounds(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(inPounds);
  if (!isPlainObject(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, item]) => [
      key,
      key === "prefix" && item === "₺" ? "£" : inPounds(item),
    ]),
  );
}

export const getPayrollFields = handler("payrollController getPayrollFields", async (_req, res) => {
  log.info("HMRC verisi getiriliyor...");
  const references = await PayrollReferences.find().lean();
  if (references.length === 0) {
    log.info("HMRC verisi bulunamadı");
    return res.status(404).json({
      message: "HMRC verisi bulunamadı / HMRC reference data not found",
    });
  }
  return res.json(references.map(inPounds));
});
