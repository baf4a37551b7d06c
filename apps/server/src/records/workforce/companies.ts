/**
 * Collection `companies`: the PAYE schemes that accounts run payroll for. Written by `workforce/companies`.
 * Other features write their own fields: payroll numbering, the wait for hours, holiday year, RTI settings,
 * phone-app settings, the team member's assignment and the transfer to another agent.
 */
import type { Company as CompanyFields } from "@quorvex/contracts/company";
import { toYmd } from "@quorvex/rules/calendar/days";
import mongoose, { type HydratedDocument, Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { guardRawAccess } from "../rawMobileGuard.ts";
import { recordSchema } from "../recordSchema.ts";

export interface Company extends CompanyFields<Types.ObjectId, Date> {
  /** A sealed secret. Loaded only if the query selects it. */
  agentGatewayPassword?: string;
  /** The unconfirmed account that is being deleted, this company with it. */
  unverifiedDeleteOf?: Types.ObjectId;
}
export type CompanyRecord = HydratedDocument<Company>;

const { ObjectId, Mixed } = Schema.Types;
const noDate = { type: Date, default: null };
const noId = { type: ObjectId, default: null };
const frequency = { type: String, enum: ["monthly", "quarterly"] };

// Form fields are validated in the handlers, not here, because stored data may predate a rule.
const schema = recordSchema<Company>(
  {
    agentId: { type: ObjectId, ref: "Users" },
    teamID: { type: ObjectId, ref: "Teams" },
    registryType: { type: String, enum: ["agent", "employer"] },
    owner: { type: Boolean, default: false },
    status: { type: String, enum: ["active", "inactive"], default: "active" },
    disabledAt: noDate,
    disabledBy: noId,
    deletedAt: Date,
    deletedBy: ObjectId,
    unverifiedDeleteOf: ObjectId,

    companyType: String,
    companyName: String,
    taxYear: String,
    establishmentDate: Date,
    utrNumber: String,
    companyNo: String,
    taxNumber: String,
    payeReference1: String,
    payeReference2: String,
    accountOfficeReference: String,
    companyTelephone: String,
    companyEmail: String,
    companyCity: String,
    companyPostcode: String,
    companyFullAddress: String,
    companyWebsites: String,

    agentGatewayPassword: { type: String, select: false },
    schemeCeased: subRecord({
      status: Boolean,
      date: noDate,
      reason: {
        type: String,
        enum: ["closure", "merger", "acquisition", "insolvency", "other", null],
        default: null,
      },
    }),
    pensionScheme: subRecord({
      reliefMethod: { type: String, enum: ["net_pay", "relief_at_source", null] },
      setAt: Date,
      setBy: ObjectId,
    }),
    niAssociation: subRecord({ groupId: ObjectId, setAt: Date, setBy: ObjectId }),
    rtiSettings: subRecord({
      hmrcPaymentFrequency: frequency,
      payePaymentFrequency: frequency,
      frequencyChanges: { type: [String], default: undefined },
      accountsOfficeReference: String,
      bankAccount: Mixed,
      serByYear: Mixed,
      levy: Mixed,
      annualScheme: Mixed,
      epsBroughtForward: Mixed,
    }),
    payrollIdSettings: Mixed,
    payrollIdCounters: Mixed,
    payrollSeq: Number,
    hoursWait: Mixed,
    holidayYearStart: subRecord({
      month: Number,
      day: Number,
      updatedAt: Date,
      updatedBy: ObjectId,
    }),
    mobileSettings: subRecord({
      employeeApp: Boolean,
      employerApp: Boolean,
      chat: Boolean,
      payslipPublish: { type: String, enum: ["auto", "manual"] },
    }),
    transferState: {
      type: subRecord({ id: ObjectId, status: String }),
      default: null,
    },
  },
  {
    timestamps: true,
    collection: "companies",
    toJSON: {
      transform: (_record, json: Record<string, unknown>) => {
        delete json["agentGatewayPassword"];
        const ceased = json["schemeCeased"] as { date?: unknown } | undefined;
        if (ceased?.date) ceased.date = toYmd(ceased.date);
        return json;
      },
    },
  },
);

schema.index({ companyName: 1 });
schema.index({ taxNumber: 1 });
schema.index({ status: 1 });
schema.index({ teamID: 1 });
schema.index({ agentId: 1 });
schema.index({ agentId: 1, companyName: 1 });
schema.index({ agentId: 1, createdAt: -1, _id: -1 });
// The accounts' own companies, which administrators list.
schema.index({ owner: 1, createdAt: -1, _id: -1 });
schema.index({ owner: 1, agentId: 1 });
// References are stored as typed. A pattern that allows any spacing and case reads the index's keys only.
schema.index({ payeReference1: 1 });
schema.index({ payeReference2: 1 });
schema.index({ accountOfficeReference: 1 });
// A phone looks for its owner's records at the companies that use the app.
schema.index({ "mobileSettings.employeeApp": 1 });
schema.index({ "transferState.status": 1 }, { sparse: true });

/** The mobile processes can read only `rtiSettings`, and need this copy for HMRC payment references. */
schema.pre("save", function copyAccountsOfficeReference() {
  if (!this.isModified("accountOfficeReference")) return;
  const { accountOfficeReference: reference = "", rtiSettings } = this;
  if (reference === (rtiSettings?.accountsOfficeReference ?? "")) return;
  this.set("rtiSettings.accountsOfficeReference", reference);
});

schema.plugin(guardRawAccess, { collection: "companies" });

export const Companies = mongoose.model("Companies", schema);
