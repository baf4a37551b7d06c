/**
 * Collection `payslip_publications`: the payslips that employees see in the phone app, one record per
 * version. Written on publication; `payRuns` adds a payslip's HTML if that arrives later.
 */
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { holdsPage } from "../holdsPage.ts";
import { recordSchema } from "../recordSchema.ts";

export interface PayslipPublication {
  _id: Types.ObjectId;
  payrollId: Types.ObjectId;
  employeeId: Types.ObjectId;
  companyId: Types.ObjectId;
  /** The record id of the pay run. */
  batchId: Types.ObjectId;
  version: number;
  publishedAt?: Date;
  /** "auto": on HMRC's acceptance. "user": by a user. "payday": a held payslip, released on its payday. */
  publishedBy?: "auto" | "user" | "payday";
  period: { taxYear?: string; label?: string; paymentDate?: Date; payFreq?: string };
  /** Pounds. */
  summary: {
    gross?: number;
    taxablePay?: number;
    tax?: number;
    eeNI?: number;
    pensionEe?: number;
    studentLoan?: number;
    pgLoan?: number;
    otherDeductions?: number;
    net?: number;
    taxCode?: string;
    niLetter?: string;
    ytd?: { gross?: number; tax?: number; eeNI?: number };
  };
  html?: string;
  /** A withdrawn version is hidden from everyone. */
  withdrawnAt?: Date;
  /** When the employee first opened it. */
  viewedAt?: Date;
  createdAt: Date;
  updatedAt: Date;
}

const { ObjectId } = Schema.Types;
const id = { type: ObjectId, required: true };

const schema = recordSchema<PayslipPublication>(
  {
    payrollId: { ...id, ref: "Payroll" },
    employeeId: { ...id, ref: "Employee" },
    companyId: { ...id, ref: "Companies" },
    batchId: { ...id, ref: "PayrollBatch" },
    version: { type: Number, default: 1 },
    publishedAt: Date,
    publishedBy: { type: String, enum: ["auto", "user", "payday"] },
    period: {
      type: subRecord({ taxYear: String, label: String, paymentDate: Date, payFreq: String }),
      default: {},
    },
    summary: {
      type: subRecord({
        gross: Number,
        taxablePay: Number,
        tax: Number,
        eeNI: Number,
        pensionEe: Number,
        studentLoan: Number,
        pgLoan: Number,
        otherDeductions: Number,
        net: Number,
        taxCode: String,
        niLetter: String,
        ytd: subRecord({ gross: Number, tax: Number, eeNI: Number }),
      }),
      default: {},
    },
    html: String,
    withdrawnAt: Date,
    viewedAt: Date,
  },
  { timestamps: true, collection: "payslip_publications" },
);

schema.index({ payrollId: 1, version: 1 }, { unique: true });
schema.index({ employeeId: 1, publishedAt: -1 });
schema.index({ companyId: 1, batchId: 1 });

schema.plugin(holdsPage, { path: "html" });

export const PayslipPublications = mongoose.model("PayslipPublication", schema);
