/**
 * Collection `employees`: one employment of one person at one company. Written by `workforce/employees`; pay
 * runs, benefits, pensions and submissions change their own fields with conditional updates.
 */
import type { Employee, SicknessAbsence } from "@quorvex/contracts/employee";
import { FREQS } from "@quorvex/rules/calendar/payPeriods";
import { PLANS, recordPlan } from "@quorvex/rules/loans/loanPlans";
import { niCategories } from "@quorvex/rules/taxYear/niCategories";
import mongoose, { type HydratedDocument, type Model, Schema, type UpdateQuery } from "mongoose";
import { logFor, messageOf } from "../../platform/log.ts";
import { hasKey, ninoHmac } from "../../platform/mobileNino.ts";
import {
  comparePassword,
  hashChangedPassword,
  type PasswordMethods,
} from "../accounts/accountFields.ts";
import { type SubRecord, subRecord } from "../subRecord.ts";
import { ANY_CASE, ensureEmailIndex } from "./employeeEmailIndex.ts";
import { recordSchema } from "../recordSchema.ts";

/**
 * Builds the employee model from shared field definitions, smaller schemas for leave, sickness,
 * opening figures, pension payments and vehicles, and one top-level schema that joins them. On a
 * document save, the validate hook first settles the student loan plan, then the save hooks hash a
 * changed password and refresh the keyed hash of the NI number. Updates sent as queries skip
 * document hooks, so a separate query hook rewrites the update object to keep number and hash in
 * step. Both NI hooks do nothing without a key. The hash isn't selected by default, so a reader
 * has to ask for it.
 */
export type EmployeeRecord = HydratedDocument<Employee, PasswordMethods>;

const log = logFor("Employee ninoHmac");
const { ObjectId, Mixed } = Schema.Types;

const text = { type: String, trim: true };
/** Saves validate only what has changed, so an older longer text stays as it is. */
const shortText = { ...text, maxlength: 500 };
/**
 * An absent text reads as "" here, while `shortText` alone leaves it undefined. Spread this one to
 * keep both the trimming and the length limit.
 */
const noText = { ...shortText, default: "" };
const no = { type: Boolean, default: false };
const noDate = { type: Date, default: null };
const noDay = { type: String, default: null };
const noNumber = { type: Number, default: null };
const zero = { type: Number, default: 0 };
/**
 * An unset field passes the enum check, but "" is a value like any other, so a field that may be
 * blank has to list "" itself.
 */
const oneOf = (...values: string[]) => ({ type: String, enum: values });

/**
 * A plain object and not a schema, so that leave and sickness can each spread it and add their own
 * dates. A field added here appears in both.
 */
const averageWeeklyEarnings = {
  num: noNumber,
  den: noNumber,
  pounds: noNumber,
  method: noDay,
  relevantStart: noDay,
  relevantEnd: noDay,
  earningsPence: noNumber,
  divisor: { type: String, default: "" },
  divisorKind: noDay,
  divisorN: noNumber,
  computedAt: noDate,
};

/**
 * `eligible` starts as null, which keeps "not decided" apart from a decided false. `warnings`
 * needs the explicit undefined, because Mongoose would otherwise store an empty array.
 */
const leaveEarnings = subRecord({
  ...averageWeeklyEarnings,
  appropriateDate: noDay,
  lelWeeklyPence: noNumber,
  eligible: { type: Boolean, default: null },
  warnings: { type: [String], default: undefined },
});

/**
 * Kept as a plain object because it is used in two ways: `leave()` wraps it for five kinds of
 * leave, and bereavement pay spreads it beside three fields of its own. `awe` stays null until
 * earnings are stored, and then holds a whole `leaveEarnings` record.
 */
const statutoryLeave = {
  status: no,
  formStatus: no,
  fpsStatus: no,
  indicator: { ...oneOf("yes", "no"), default: "no" },
  startDate: noDate,
  endDate: noDate,
  finishDate: noDate,
  totalWeeks: zero,
  weeklyAmount: zero,
  usedWeeks: zero,
  remainingWeeks: zero,
  relevantDate: noDay,
  birthDate: noDay,
  basis: oneOf("birth", "adoption", ""),
  sameAs: oneOf("", "smp", "sap", "spp"),
  manualAwe: noNumber,
  paidBefore: noDay,
  awePending: no,
  awe: { type: leaveEarnings, default: null },
};

/** The other fields are those of bereavement pay. */
const leave = () =>
  subRecord(statutoryLeave, "northernIreland", "miscarriage", "workplacePostcodeNI");

/**
 * Only `start` is required. An absence without an `end` holds null, and one without its own
 * `pattern` has no such field at all, which differs from an empty pattern.
 */
const absence: SubRecord<keyof SicknessAbsence> = subRecord({
  start: { type: String, required: true },
  end: noDay,
  pattern: { type: [Number], default: undefined },
  payMode: { ...oneOf("deduct", "company"), default: "deduct" },
  ineligibleReason: noDay,
  note: { ...text, default: "" },
  awe: { type: subRecord({ ...averageWeeklyEarnings, criticalDate: noDay }), default: null },
});

const sickPay = subRecord({
  qualifyingDays: { type: [Number], default: undefined },
  absences: [absence],
  status: no,
  formStatus: no,
  fpsStatus: no,
  indicator: { ...oneOf("yes", "no"), default: "no" },
  startDate: noDate,
  endDate: noDate,
});

/**
 * No figure has a default, so one that was never entered stays undefined and can be told from an
 * entered 0.
 */
const openingNic = subRecord({
  letter: String,
  grossEarnings: Number,
  atLEL: Number,
  lelToPT: Number,
  ptToUEL: Number,
  employeeNIC: Number,
  employerNIC: Number,
});

/**
 * `nic` holds one set of NI figures and `nicEarlier` a list of sets in the same shape. The list is
 * absent, not empty, when there are none.
 */
const openingYtd = subRecord({
  taxYearStart: Number,
  lastPayDate: String,
  taxablePay: Number,
  tax: Number,
  studentLoan: Number,
  postgradLoan: Number,
  pensionPaid: Number,
  pensionNotPaid: Number,
  benefits: Number,
  smp: Number,
  spp: Number,
  sap: Number,
  shpp: Number,
  spbp: Number,
  spbpNIRE: Number,
  sncp: Number,
  ssp: Number,
  nic: openingNic,
  nicEarlier: { type: [openingNic], default: undefined },
});

/** Fields shared by lump sums and flexible payments: which payroll paid it, and whether HMRC has it. */
const pensionPayment = {
  status: { type: Boolean, default: true },
  isSended: no,
  payrollId: { type: ObjectId, default: null },
  reportDate: noDate,
  createdAt: { type: Date, default: () => new Date() },
};

/**
 * Made with `Schema` directly, so Mongoose gives each entry its own `_id`. `amount` and
 * `taxFreeAmount` stay unset when not given, whereas `uncrystallisedAmount` becomes null.
 */
const lumpSum = new Schema({
  ...pensionPayment,
  schemeName: noDay,
  type: oneOf("A", "B", "C"),
  amount: Number,
  pensionStatus: oneOf("uncrystallised", "crystallised", "mixed"),
  uncrystallisedAmount: noNumber,
  taxFreeAmount: Number,
});

/**
 * Both payments start at 0, unlike the amounts of a lump sum, so an entry with only a taxable part
 * still has a number in the other.
 */
const flexiblePayment = new Schema({
  ...pensionPayment,
  type: String,
  taxablePayment: zero,
  nontaxablePayment: zero,
});

// Car and van dates are YYYY-MM-DD text. Legacy records may hold Dates, which are kept as they are.
const companyCar = new Schema({
  status: Boolean,
  carID: String,
  carMake: String,
  carFirstRegd: Mixed,
  carCO2: Number,
  carZeroEmissionsMileage: Number,
  carFuelType: String,
  carPrice: Number,
  carPriceOfAccs: Number,
  carCapitalContribution: Number,
  carPrivateUseContribution: Number,
  carEngineSize: Number,
  carAvailFrom: Mixed,
  carAvailTo: Mixed,
  freeFuelProvided: Mixed,
  freeFuelWithdrawn: Mixed,
  willSended: Boolean,
  amendmentStatus: Boolean,
  carCashEquiv: Number,
  freeFuelCashEquiv: Number,
});

const companyVan = subRecord({
  status: Boolean,
  vanID: String,
  zeroEmission: Boolean,
  availFrom: Mixed,
  availTo: Mixed,
  privateUseContribution: Number,
  fuelProvided: Mixed,
  fuelWithdrawn: Mixed,
});

/**
 * One shape for both `payrollIdInFlight` and `payrollIdMaybeSent`, so entries can move between the
 * lists unchanged. Only the first list has an index on `batch`.
 */
const payrollIdSending = subRecord({ batch: ObjectId, id: String, at: Date });

/**
 * The type arguments tell TypeScript about `comparePassword`, and the `methods` option is what
 * puts it on the documents, so the two have to change together. `timestamps` maintains
 * `createdAt`, which the index for list pages sorts by.
 */
const schema = recordSchema<Employee, Model<Employee, object, PasswordMethods>, PasswordMethods>(
  {
    companyId: { type: ObjectId, ref: "Companies", required: true },
    status: { ...oneOf("active", "inactive"), default: "active" },
    deletedAt: noDate,
    deletedBy: noDay,
    deletionRequest: subRecord({
      status: oneOf("pending", "approved", "rejected"),
      requestedBy: String,
      requestedByEmail: String,
      requestedAt: Date,
      reason: { type: String, maxlength: 500 },
      confirmHmrcKnown: Boolean,
      decidedBy: String,
      decidedAt: Date,
    }),
    leavingDetails: subRecord({
      status: no,
      dateOfLeaving: noDate,
      reasonForLeaving: oneOf("", "RES", "DISM", "RED", "RET", "DTH", "END", "OTH"),
      paymentAfterLeaving: no,
    }),
    runLock: subRecord({ token: String, at: Date }),
    role: { ...oneOf("standard", "accountingManager"), default: "standard" },
    password: String,

    title: shortText,
    firstName: { ...shortText, required: true },
    middleName: noText,
    lastName: { ...shortText, required: true },
    gender: oneOf("male", "female"),
    dateOfBirth: {
      type: Date,
      default: null,
      // Has to be a `function`, because Mongoose passes the document as `this`. Comparing with
      // `!== true` means that an unset flag counts as a person: with the flag undefined and the
      // date still at its default null, validation fails, and with the flag true it passes.
      required(this: Employee): boolean {
        return this.paymentToANonIndividual !== true;
      },
    },
    paymentToANonIndividual: no,
    nicNumber: noText,
    ninoHmac: { type: String, select: false },
    passportNo: { ...noText, maxlength: 35 },
    passportSent: Boolean,
    email: noText,
    phone: noText,
    mobilePhone: noText,
    jobTitle: noText,
    department: noText,

    fullAddress: noText,
    city: noText,
    postcode: noText,
    country: shortText,
    addressAbroad: no,
    foreignCountry: noText,
    workplacePostcode: noText,

    payrollType: oneOf(...FREQS),
    payrollTypeHistory: { type: [Mixed], default: [] },
    payrollRev: zero,
    salaryType: oneOf("fixed", "hourly"),
    fixedSalary: Number,
    hourlyPrice: Number,
    hoursTotal: Number,
    hoursBand: { ...oneOf("", "A", "B", "C", "D", "E"), default: "" },
    dateStarted: Date,
    irregularPayment: no,
    nmwContract: no,
    apprenticeStart: Date,
    holidayBasis: { ...oneOf("standard", "rolledUp"), default: "standard" },
    includeExtrasInHoliday: no,
    holidayDays: Number,

    taxCode: text,
    basisNonCumulative: no,
    basisNonCumulativeSetAt: Date,
    taxRegime: subRecord({ country: shortText, regime: oneOf("S", "C", "") }),
    nicCategory: { ...oneOf(...Object.keys(niCategories)), uppercase: true },
    niLiable: Boolean,
    niAggregationOff: subRecord({ reason: String, setAt: Date, setBy: String }),
    aggregatedEarnings: no,
    studentLoan: oneOf("yes", "no", ""),
    studentLoanPlan: oneOf(...Object.keys(PLANS), ""),
    pgLoan: no,
    offPayrollWorker: no,
    director: subRecord(
      {
        code: { ...oneOf("", "AN", "AL"), default: "" },
        appointedOn: noDate,
        ceasedOn: noDate,
        taxWkOfApptOfDirector: { ...noNumber, min: 1, max: 53 },
      },
      "status",
    ),

    starterType: subRecord({
      source: oneOf("", "existing", "checklist", "p45", "none", "pension", "seconded"),
      declaration: String,
      letter: String,
      isSended: no,
      pensionBasis: oneOf("p45", "none", "employedHere", "oneOffLumpSum"),
      seconded: subRecord({ stay: oneOf("183plus", "lt183", "inout"), eea: Boolean }),
      noEarlierPayIn: Number,
    }),
    previousEmployment: subRecord({
      leavingDate: Date,
      taxCode: String,
      week1Month1: Boolean,
      payToDate: Number,
      taxToDate: Number,
      studentLoanContinue: Boolean,
      usePreviousPay: Boolean,
      taxYearStart: Number,
    }),
    openingYtd,

    workplacePension: oneOf("opt-in", "opt-out", ""),
    employeeRate: { type: Number, min: 0, max: 100 },
    employerRate: { type: Number, min: 0, max: 100 },
    pensionReliefMethod: oneOf("", "net_pay", "relief_at_source"),
    occupationalPension: subRecord({ status: Boolean, employerRate: Number }),
    pensionPayee: no,
    occPension: subRecord({ amount: Number, bereaved: Boolean }),
    trivialCommutationPayments: [lumpSum],
    flexiblePensionPayments: [flexiblePayment],
    salarySacrifice: subRecord({ pension: Boolean }),
    autoPensionPaid: no,

    benefits: subRecord({ cars: [companyCar] }),
    companyVans: { type: [companyVan], default: undefined },

    statutoryMaternityPay: leave(),
    statutoryAdoptionPay: leave(),
    statutoryPaternityPay: leave(),
    sharedParentalPay: leave(),
    statutoryParentalBereavementPay: subRecord({
      ...statutoryLeave,
      northernIreland: Boolean,
      miscarriage: Boolean,
      workplacePostcodeNI: String,
    }),
    statutoryNeonatalCarePay: leave(),
    partnerDetails: subRecord({
      nino: String,
      title: String,
      forename: String,
      initials: String,
      surname: String,
    }),
    partnerDetailsSent: Boolean,
    statutorySickPay: sickPay,

    payrollId: text,
    previousPayrollId: subRecord({ oldId: String }),
    payrollIdHmrc: subRecord({
      id: { type: String, default: "" },
      source: oneOf("fps", "previous-software"),
      payeRef: String,
      unknownOld: Boolean,
      firstMonthAck: Boolean,
      taxYearStart: Number,
      submittedAt: Date,
      batch: ObjectId,
      at: Date,
    }),
    payrollIdInFlight: { type: [payrollIdSending], default: undefined },
    payrollIdMaybeSent: { type: [payrollIdSending], default: undefined },

    paidOvertime: Boolean,
    mayJoinPension: Boolean,
    overtimeRate: shortText,
    weeksNotice: Number,
    sicknessDays: Number,
    retirementAge: Number,
    maxCarryOver: Number,
    employmentType: shortText,
    pensionOption: shortText,
    utrNumber: shortText,
  },
  { timestamps: true, collection: "employees", methods: { comparePassword } },
);

// This index is made through the native driver when the static is called, not declared with
// `schema.index`, so building the schema's own indexes doesn't create it. It needs an open
// connection, and the collection name here must match the `collection` option above.
schema.static("createConditionalIndexes", () =>
  ensureEmailIndex(mongoose.connection.getClient().db().collection("employees")),
);
schema.index({ companyId: 1 });
// A page of a list is chosen by its keys. Only the unique index and the one that ignores case may hold `email`.
schema.index({ companyId: 1, status: 1, createdAt: -1, _id: -1 });
// The directors of many companies.
schema.index({ companyId: 1, jobTitle: 1, status: 1 });
// Finds a number within one company. The next index has the same two fields in reverse, for
// searches that start from the number.
schema.index({ companyId: 1, nicNumber: 1 });
// The records of one person in many companies.
schema.index({ nicNumber: 1, companyId: 1 });
// Who may be the same person, for an import.
schema.index({ companyId: 1, dateOfBirth: 1 });
// The records that a phone user's address leads to. The company is in it because a migration allows no other index on
// the address alone.
schema.index({ email: 1, companyId: 1 }, { collation: ANY_CASE });
// Sparse, so records without anything in flight take no space in it. It finds the employees that
// belong to one batch.
schema.index({ "payrollIdInFlight.batch": 1 }, { sparse: true });
// Partial and not sparse: every record has a company, so a sparse index would hold them all.
schema.index(
  { ninoHmac: 1, companyId: 1 },
  { partialFilterExpression: { ninoHmac: { $type: "string" } } },
);

/** A record that was loaded without the two loan fields keeps what it has. */
schema.pre("validate", function keepLoanPlan() {
  // An unselected field reads as undefined, which would look like a person without a loan. The
  // plan depends on both fields, so one missing field is enough to stop.
  if (!this.isSelected("studentLoan") || !this.isSelected("studentLoanPlan")) return;
  const plan = recordPlan(this.studentLoan, this.studentLoanPlan);
  // Tells a record where neither field was ever set from one that says "no" or "" explicitly.
  const neverHadLoan = this.studentLoan === undefined && this.studentLoanPlan === undefined;
  // Writes only a plan that differs. If both fields are undefined and the plan comes out as "",
  // nothing is written and the record stays without the field. If `studentLoan` is "no", the plan
  // is undefined and the result is "", then "" is stored.
  if (plan !== this.studentLoanPlan && !(plan === "" && neverHadLoan)) this.studentLoanPlan = plan;
});

// Runs for document saves and not for query updates, so code that changes a password has to set it
// on a document and save that.
schema.pre("save", hashChangedPassword);

/** The hash is only used for lookups, so a failure to compute it never blocks the save. */
schema.pre("save", function followNino() {
  // Saves that don't touch the number skip the work. Without a key the stored hash is left alone,
  // not cleared.
  if (!this.isModified("nicNumber") || !hasKey()) return;
  try {
    const hash = ninoHmac(this.nicNumber);
    // Setting undefined makes Mongoose unset the field, so a number that yields no hash doesn't
    // keep the hash of the number before it. The partial index then drops the record too, as it
    // holds only strings.
    this.set("ninoHmac", hash ?? undefined);
  } catch (error) {
    log.warn(`save hook skipped: ${messageOf(error)}`);
  }
});

/**
 * Changes the given update in place, so that the number and its hash are written by the same
 * operation.
 */
function withNinoHash(update: UpdateQuery<Employee>): void {
  // Callers may write `{ $set: { nicNumber } }` or the bare `{ nicNumber }`, which Mongoose later
  // moves into `$set`. An update that has neither leaves the hash untouched.
  const nicNumber: unknown = update.$set?.nicNumber ?? update["nicNumber"];
  if (nicNumber === undefined) return;
  // Computed before anything is changed, so if this throws, the update still goes out exactly as
  // the caller wrote it.
  const hash = ninoHmac(nicNumber);
  // A hash supplied by the caller is dropped from `$set`, `$unset` and the top level. MongoDB
  // rejects an update that names one path in two operators, so the field may end up in only one of
  // them.
  const { ninoHmac: _set, ...set } = (update.$set ?? {}) as Partial<Employee>;
  const { ninoHmac: _unset, ...unset } = (update.$unset ?? {}) as Record<string, unknown>;
  delete update["ninoHmac"];
  // With a hash H, `{ $set: { nicNumber: N } }` becomes `{ $set: { nicNumber: N, ninoHmac: H } }`.
  // Without one, `$set` keeps N and `$unset` gains `ninoHmac`, whose "" is only a placeholder that
  // MongoDB ignores.
  update.$set = hash ? { ...set, ninoHmac: hash } : set;
  update.$unset = hash ? unset : { ...unset, ninoHmac: "" };
  // A bare `{ nicNumber }` without a hash leaves `$set` empty, and an update with a hash often
  // leaves `$unset` empty. Older MongoDB servers refuse an operator without fields, so empty ones
  // are removed.
  if (Object.keys(update.$set).length === 0) delete update.$set;
  if (Object.keys(update.$unset).length === 0) delete update.$unset;
}

// Here `this` is the query, not a document. `findByIdAndUpdate` comes through too, since Mongoose
// runs it as `findOneAndUpdate`.
schema.pre(["findOneAndUpdate", "updateOne", "updateMany"], function followNino() {
  const update = this.getUpdate();
  // An array is an aggregation pipeline, whose stages can't be edited like a plain `$set` object,
  // so it passes unchanged.
  if (!update || Array.isArray(update) || !hasKey()) return;
  try {
    withNinoHash(update);
  } catch (error) {
    log.warn(`update hook skipped: ${messageOf(error)}`);
  }
});

/**
 * Compiled last, because Mongoose ignores hooks added to a schema after its model exists.
 * "Employee" is the name that `ref` fields in other collections use.
 */
export const Employees = mongoose.model("Employee", schema);
