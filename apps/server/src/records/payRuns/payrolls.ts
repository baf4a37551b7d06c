/**
 * Collection `payrolls`: one employee's pay for one payment. Written by `payRuns`, and by `hmrc/fps` for nil
 * payrolls.
 */
import type { Payroll } from "@quorvex/contracts/payroll";
import mongoose, { Schema } from "mongoose";
import { holdsPage } from "../holdsPage.ts";
import { recordSchema } from "../recordSchema.ts";

const { ObjectId, Mixed } = Schema.Types;

// The figures are Mixed: our own typed calculation writes them whole, and Mixed loads faster, which matters
// because a pay run reads thousands of payrolls.
const schema = recordSchema<Payroll>(
  {
    employee: { type: ObjectId, ref: "Employee", required: true },
    company: { type: ObjectId, ref: "Companies", required: true },
    batchId: ObjectId,
    multiPayrollId: String,
    isMultiPayroll: Boolean,
    createdBy: ObjectId,
    status: {
      type: String,
      enum: ["processing", "completed", "failed"],
      default: "processing",
    },
    notes: String,
    year: { type: Number, required: true },
    month: { type: Number, required: true },
    week: Number,
    payment: { type: Mixed, required: true },
    salaryType: { type: String, enum: ["fixed", "hourly"] },
    salary: Number,
    hourlyPrice: Number,
    workingHours: Number,
    grossSalary: { type: Number, required: true },
    additions: Mixed,
    deductions: Mixed,
    totalAdditions: Number,
    totalDeductions: Number,
    netSalary: Number,
    employerNIC: Number,
    employerPension: Number,
    totalEmployerCost: Number,
    offPayrollWorker: Boolean,
    workplacePostcode: String,
    figuresToDate: Mixed,
    NIlettersAndValues: Mixed,
    niLetterBlocks: { type: [Mixed], default: undefined },
    starter: Mixed,
    leavingDetails: Mixed,
    hmrc: Mixed,
    payslipHtml: String,
    publishHold: Mixed,
    publishedAt: Date,
    undo: { type: Mixed, select: false },
  },
  { timestamps: true, collection: "payrolls", minimize: false },
);

schema.index({
  company: 1,
  employee: 1,
  "payment.period.taxYearStart": 1,
  "payment.paymentDate": -1,
  createdAt: -1,
});

// Avoids an in-memory sort of these large records in lists.
schema.index({ company: 1, createdAt: -1, _id: -1 });
// A company's payments in a range of pay days: the year to date, the archive, the amounts due to HMRC.
schema.index({ company: 1, "payment.paymentDate": 1, _id: 1, employee: 1 });
// A company's last paydays, by pay frequency, without bonuses and expenses that were paid by themselves. An index with other
// fields needs another name: databases keep the one that they have. That of earlier releases is "paydays".
schema.index(
  {
    company: 1,
    "payment.paymentDate": 1,
    "payment.payFreq": 1,
    "payment.supplementary": 1,
    salary: 1,
    workingHours: 1,
    "additions.bonus": 1,
    "additions.commission": 1,
    "additions.overtimePay": 1,
    "payment.nonTaxOrNICPmt": 1,
    "payment.inPeriod.pensionEarnings": 1,
    // Searches for some employees' payments may use this index, too.
    employee: 1,
  },
  { name: "lastPaydays" },
);
// Who is already paid for some days, or for hours that were worked in them.
schema.index({ company: 1, "payment.period.end": 1, multiPayrollId: 1 });
schema.index(
  { company: 1, "payment.hoursPeriod.end": 1 },
  { partialFilterExpression: { "payment.hoursPeriod.end": { $exists: true } } },
);
// The payslips of a company that aren't published yet.
schema.index({ company: 1, publishedAt: 1, batchId: 1 });

// A run's payrolls are found by its key, or by its id.
schema.index({ multiPayrollId: 1 }, { sparse: true });
schema.index({ batchId: 1 }, { sparse: true });
schema.index({ publishHold: 1 }, { sparse: true });

/** Sums the numeric values, in pounds. Half a penny rounds up. */
function totalOf(items: unknown): number {
  const values: unknown[] = typeof items === "object" && items !== null ? Object.values(items) : [];
  const sum = values.reduce<number>((total, value) => {
    const isText = typeof value === "string" && value.trim() !== "";
    const number = typeof value === "number" || isText ? Number(value) : 0;
    return Number.isFinite(number) ? total + number : total;
  }, 0);
  return Math.round(sum * 100) / 100;
}

schema.pre("save", function fillTotals() {
  this.totalAdditions = totalOf(this.additions);
  this.totalDeductions = totalOf(this.deductions);
  this.netSalary ??= totalOf([this.grossSalary, this.totalAdditions, -this.totalDeductions]);
});

schema.plugin(holdsPage, { path: "payslipHtml" });

export const Payrolls = mongoose.model("Payroll", schema);

/**
 * The order for a search in a range of paydays. A search among a company's payrolls is sorted by what it looks for:
 * otherwise the database may take an index that leads through the company's whole history. Use `allowDiskUse` with it:
 * after an upgrade, an index may not be built yet.
 */
export const BY_PAYDAY = { "payment.paymentDate": 1 } as const;
