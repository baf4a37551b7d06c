/**
 * Collection `employeebenefits`: benefits and allowances processed through payroll. Written by
 * `workforce/benefits`; a pay run deactivates the one-off benefits that it used.
 */
import type { EmployeeBenefit as BenefitFields } from "@quorvex/contracts/employeeBenefit";
import { BENEFIT_CATEGORY_DEFAULTS } from "@quorvex/rules/benefits/benefitCategories";
import { benefitSaveRule } from "@quorvex/rules/benefits/benefitSaveRule";
import mongoose, { type HydratedDocument, Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export type EmployeeBenefit = BenefitFields<Types.ObjectId, Date>;
export type EmployeeBenefitRecord = HydratedDocument<EmployeeBenefit>;

const id = { type: Schema.Types.ObjectId, required: true };
const yes = { type: Boolean, default: true, index: true };
const unused = { type: Number, default: null };

const schema = recordSchema<EmployeeBenefit>(
  {
    employee: { ...id, ref: "Employee", index: true },
    company: { ...id, ref: "Companies", index: true },
    category: { type: String, enum: Object.keys(BENEFIT_CATEGORY_DEFAULTS), required: true },
    amount: { type: Number, min: 0, default: 0, required: true },
    paymentFrequency: {
      type: String,
      enum: ["one-time", "weekly", "monthly", "annual"],
      default: "monthly",
      required: true,
    },
    effectiveDate: { type: Date, required: true },
    endDate: { type: Date, default: null },
    taxYear: { type: Number, required: true, index: true },
    description: { type: String, trim: true, default: "" },
    isActive: yes,
    recurrenceType: {
      type: String,
      enum: ["ongoing", "fixed_term", "one_time"],
      default: "fixed_term",
      required: true,
    },
    includeInPayroll: yes,
    paidToEmployee: yes,
    totalPeriod: unused,
    periodPay: unused,
    payrolledToDate: unused,
    payrolledAsOf: { type: String, default: null },
    createdBy: { ...id, ref: "Users" },
    updatedBy: { type: Schema.Types.ObjectId, ref: "Users", default: null },
  },
  // Optimistic concurrency, because frequency, recurrence and dates are validated together.
  { timestamps: true, collection: "employeebenefits", optimisticConcurrency: true },
);

schema.index({ employee: 1, taxYear: 1, category: 1 });
schema.index({ company: 1, taxYear: 1, isActive: 1 });
schema.index({ effectiveDate: 1, endDate: 1 });
schema.index({ recurrenceType: 1, includeInPayroll: 1 });

schema.pre("validate", function keepSaveRule() {
  const takesDefaults = this.isNew && this.$isDefault("recurrenceType");
  const saved = benefitSaveRule(this.toObject(), { takesDefaults });
  if (!saved.ok) throw new Error(saved.message);
  this.set(saved.value);
});

export const EmployeeBenefits = mongoose.model("EmployeeBenefit", schema);
