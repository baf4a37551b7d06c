/**
 * Collection `pensioncontributions`: what the employer owes the pension provider for each payroll, and how
 * much is paid. Written by `workforce/pensions`. A record is cancelled with its payroll, never deleted.
 */
import type { PensionContribution as ContributionFields } from "@quorvex/contracts/pensionContribution";
import { FREQS } from "@quorvex/rules/calendar/payPeriods";
import { totalContribution } from "@quorvex/rules/pensions/contributionPayments";
import mongoose, { type HydratedDocument, Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * Defines what is stored about the pension contributions of one payroll: the amounts owed, how far
 * they are paid, and any adjustment. Before validation, a hook derives the total from the employee
 * and employer amounts, so code that saves documents sets only those two. `paymentStatus` follows
 * the money and `status` follows the record itself, so the two change independently.
 */
export type PensionContribution = ContributionFields<Types.ObjectId, Date>;
export type PensionContributionRecord = HydratedDocument<PensionContribution>;

const { ObjectId } = Schema.Types;
/**
 * A missing amount becomes 0, while an explicit null fails `required` and a negative number fails
 * `min`.
 */
const amount = { type: Number, min: 0, default: 0, required: true };
const noText = { type: String, default: null };
const noDate = { type: Date, default: null };
const noAccount = { type: ObjectId, ref: "Users", default: null };

/**
 * Used both for the check and for the text of its error, so a method added here shows up in both.
 * The field has no default, and leaving it unset passes.
 */
const PAYMENT_METHODS = ["bank_transfer", "direct_debit", "cheque", "other", "auto_paid"];

/**
 * The unique `payroll` allows one record per payroll, and a cancelled record still holds that
 * place: inserting a second one fails with a duplicate key error. `month` and `week` are both
 * optional, so a record can carry just the one that suits its pay frequency.
 */
const schema = recordSchema<PensionContribution>(
  {
    employee: { type: ObjectId, ref: "Employee", required: true, index: true },
    company: { type: ObjectId, ref: "Companies", required: true, index: true },
    payroll: { type: ObjectId, ref: "Payroll", required: true, unique: true },
    year: { type: Number, required: true, index: true },
    taxYearStart: Number,
    month: { type: Number, min: 1, max: 12, index: true },
    week: { type: Number, min: 1, max: 53, index: true },
    payrollType: { type: String, enum: FREQS, required: true },
    payrollDate: { type: Date, required: true, index: true },
    employeeContribution: amount,
    employerContribution: amount,
    totalContribution: amount,
    paymentStatus: {
      type: String,
      enum: ["pending", "paid", "partial", "failed", "cancelled"],
      default: "pending",
      required: true,
      index: true,
    },
    paymentDetails: {
      paidAmount: { type: Number, min: 0, default: 0 },
      paidDate: noDate,
      paidBy: noAccount,
      paymentMethod: {
        type: String,
        enum: {
          values: PAYMENT_METHODS,
          message: `Payment method must be one of: ${PAYMENT_METHODS.join(", ")}, or null/undefined`,
        },
      },
      paymentReference: noText,
      notes: noText,
    },
    pensionScheme: {
      schemeName: noText,
      schemeReference: noText,
      schemeType: {
        type: String,
        enum: ["workplace", "occupational", "personal", "sipp", "other"],
        default: "workplace",
      },
    },
    contributionType: {
      type: String,
      enum: ["salary_sacrifice", "net_pay", "gross_pay", "relief_at_source"],
      default: "net_pay",
    },
    fpsData: {
      empeePenContribnsPaid: Number,
      empeePenContribnsNotPaid: Number,
      reportedInFPS: { type: Boolean, default: false },
      fpsSubmissionDate: noDate,
    },
    status: {
      type: String,
      enum: ["active", "cancelled", "adjusted"],
      default: "active",
      index: true,
    },
    adjustment: {
      isAdjusted: { type: Boolean, default: false },
      adjustedFrom: { type: ObjectId, ref: "PensionContribution", default: null },
      adjustmentReason: noText,
      adjustedBy: noAccount,
      adjustedAt: noDate,
    },
    createdBy: { type: ObjectId, ref: "Users", required: true },
    updatedBy: noAccount,
  },
  { timestamps: true, collection: "pensioncontributions" },
);

schema.index({ employee: 1, year: 1, paymentStatus: 1 });
// Goes by `taxYearStart` and the state of the record, whereas the index before it goes by `year`
// and the state of the payment.
schema.index({ employee: 1, taxYearStart: 1, status: 1 });
schema.index({ company: 1, year: 1, paymentStatus: 1 });
schema.index({ payrollDate: 1, paymentStatus: 1 });
schema.index({ createdAt: 1 });

// Runs before validation and not before the save, so that the new total is itself checked against
// `required` and `min`. Updates sent as queries don't run it and have to write the total
// themselves.
schema.pre("validate", function addTotal() {
  // With an array, `isModified` is true if either amount has changed. A new record that gives
  // neither isn't modified, and all three amounts stay at their default 0.
  if (this.isModified(["employeeContribution", "employerContribution"])) {
    this.totalContribution = totalContribution(this);
  }
});

export const PensionContributions = mongoose.model("PensionContribution", schema);
