/**
 * Builds one FPS entry: personal details from the current employee record, employment and figures from the
 * payroll's snapshots.
 */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { FpsAddress, FpsEntry, FpsNiBlock, FpsStarter } from "@quorvex/contracts/fps";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Payroll } from "@quorvex/contracts/payroll";
import { snapshotReportsLeaving } from "@quorvex/rules/employment/leavingReport";
import { appointmentWeekForFps, directorForPayment } from "@quorvex/rules/ni/directorPeriod";
import { abroadFlag, employeeAddressLines } from "@quorvex/rules/rti/address";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import { collapseSpaces, idText } from "@quorvex/rules/rti/fieldText";
import { normaliseGender, normaliseTitle } from "@quorvex/rules/rti/identity";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { fpsPayIdFields } from "@quorvex/rules/rti/payId";
import { needsWorkplacePostcode, normaliseUkPostcode } from "@quorvex/rules/rti/postcode";
import { rtiName, toAscii } from "@quorvex/rules/rti/rtiText";
import { partnerDetailsFor, passportFor } from "@quorvex/rules/rti/sentOnce";
import { isCrownDependencyPostcode } from "@quorvex/rules/rti/ukPlaces";
import { type FpsFigures, fpsFigures, fpsNiBlocks, yes } from "./fpsPayment.ts";

/**
 * The payroll's side of an entry: what the figures need, and the snapshot fields about the worker,
 * the workplace, the start and the leaving.
 */
export type FpsPayroll = FpsFigures &
  Pick<
    Payroll,
    "employee" | "offPayrollWorker" | "workplacePostcode" | "starter" | "leavingDetails"
  > & { _id: RecordId };

/**
 * The employee record's side of an entry. Code that loads a projection has to include these
 * fields, because one that wasn't loaded looks the same here as one that is empty.
 */
export type FpsEmployee = Pick<
  Employee,
  | "title"
  | "firstName"
  | "middleName"
  | "lastName"
  | "gender"
  | "dateOfBirth"
  | "nicNumber"
  | "passportNo"
  | "passportSent"
  | "partnerDetails"
  | "partnerDetailsSent"
  | "sharedParentalPay"
  | "fullAddress"
  | "city"
  | "postcode"
  | "addressAbroad"
  | "foreignCountry"
  | "workplacePostcode"
  | "payrollId"
  | "payrollIdHmrc"
  | "irregularPayment"
  | "taxCode"
  | "basisNonCumulative"
  | "nicCategory"
  | "jobTitle"
  | "director"
  | "leavingDetails"
> & { _id: RecordId };

const GENDERS = { male: "M", female: "F" } as const;

/** A legacy record can hold an address that is invalid today; the usable parts are sent. */
export function employeeFpsAddress(employee: FpsEmployee): FpsAddress {
  const { fullAddress, city, postcode, addressAbroad, foreignCountry } = employee;
  const { lines: given } = employeeAddressLines(fullAddress, city);
  // Pads a short address with empty text, so that all four keys exist. A fifth line would be
  // dropped.
  const [line1 = "", line2 = "", line3 = "", line4 = ""] = given;
  const lines = { line1, line2, line3, line4 };
  // An address abroad is sent with its country and without a postcode, even if the record holds
  // one. A country with no text left after the conversion is omitted.
  if (abroadFlag(addressAbroad)) {
    const country = collapseSpaces(toAscii(foreignCountry));
    return { ...lines, ...(country !== "" && { foreignCountry: country }) };
  }
  // A Crown dependency postcode isn't sent, nor is one that can't be normalised. The key is then
  // absent and the address consists of its lines alone.
  const postCode = isCrownDependencyPostcode(postcode) ? null : normaliseUkPostcode(postcode);
  return { ...lines, ...(postCode !== null && { postCode }) };
}

/**
 * An absent date is left out, but one that can't be read throws and stops the build, so that a bad
 * record isn't mistaken for one without a birth date.
 */
function birthDateOf({ _id, dateOfBirth }: FpsEmployee): Day | undefined {
  if (!dateOfBirth) return undefined;
  const day = isoDateInput(dateOfBirth);
  if (day === null) throw new RangeError(`employee ${idText(_id)}: the date of birth is no date`);
  return day;
}

/**
 * Empty text becomes undefined for the optional fields. The surname has no such fallback: an empty
 * one stays in the entry, where validation can report it. For a payment to a non-individual the
 * birth date isn't even read, so a bad date can't throw there.
 */
function personOf(employee: FpsEmployee, { payment }: FpsPayroll) {
  const gender = normaliseGender(employee.gender);
  return {
    nino: normaliseNino(employee.nicNumber) || undefined,
    title: normaliseTitle(employee.title) ?? undefined,
    forename: rtiName(employee.firstName) || undefined,
    forename2: rtiName(employee.middleName) || undefined,
    surname: rtiName(employee.lastName),
    birthDate: payment.paymentToANonIndividual === true ? undefined : birthDateOf(employee),
    gender: gender === null ? undefined : GENDERS[gender],
    passportNumber: passportFor(employee) ?? undefined,
    partnerDetails: partnerDetailsFor(employee, { payment }) ?? undefined,
    address: employeeFpsAddress(employee),
  } satisfies Partial<FpsEntry>;
}

/**
 * Uses the NIC method that the payment was calculated with, even if the employee record has changed since.
 */
function directorOf(
  employee: FpsEmployee,
  { payment }: FpsPayroll,
): Pick<FpsEntry, "directorsNIC" | "taxWkOfApptOfDirector"> {
  // The snapshot has three cases. An empty method means that no director's method was used, so
  // nothing is sent, whatever the record says now. A filled method is sent with its own
  // appointment week. With no method recorded, the code below derives one from the current
  // employee record.
  const { method, apptWeek } = payment.directorYtd ?? {};
  if (method === "") return {};
  if (method) return { directorsNIC: method, taxWkOfApptOfDirector: apptWeek ?? undefined };
  const director = directorForPayment(employee, payment.paymentDate);
  // Neither a person who is no director for this payment date nor a result with an error gives any
  // director fields.
  if (director === null || "error" in director) return {};
  // The week is counted in the tax year that directorForPayment chose, so the method and the week
  // describe the same year.
  const week = appointmentWeekForFps(employee.director?.appointedOn, director.taxYearStart);
  return { directorsNIC: director.method, taxWkOfApptOfDirector: week ?? undefined };
}

function starterOf({ starter }: FpsPayroll): FpsStarter | undefined {
  // The start date decides: without it the other starter answers are dropped too.
  if (!starter?.startDate) return undefined;
  const { startDate, startDec, studentLoan, postgradLoan, seconded, occPension } = starter;
  // A secondment is included only with a value for the stay, and a pension only with an amount
  // above zero. With an amount of 0 the bereaved flag is left out as well.
  return {
    startDate,
    startDec: startDec || undefined,
    studentLoan: yes(studentLoan),
    postgradLoan: yes(postgradLoan),
    ...(seconded?.stay && { seconded: { stay: seconded.stay, eea: seconded.eea } }),
    ...(occPension &&
      occPension.amount > 0 && {
        occPension: { amount: occPension.amount, bereaved: yes(occPension.bereaved) },
      }),
  };
}

function payIdOf(
  employee: FpsEmployee,
  payroll: FpsPayroll,
  payeRef: string,
): Pick<FpsEntry, "payId" | "payIdChgd"> {
  const { payId, oldPayId, indicator } = fpsPayIdFields(employee, payroll, payeRef);
  // The presence of payIdChgd is itself the signal of a change. An unknown old ID gives an empty
  // object, while an old ID "P-1" gives { oldPayrollId: "P-1" }.
  return {
    payId: payId || undefined,
    ...(indicator && { payIdChgd: oldPayId === null ? {} : { oldPayrollId: oldPayId } }),
  };
}

/** The postcode of the workplace, for the letters of Freeports and Investment Zones; never that of the home. */
function workplaceOf(
  employee: FpsEmployee,
  { payment, workplacePostcode }: FpsPayroll,
  blocks: readonly FpsNiBlock[],
): string | undefined {
  // A payment with no niLiable value that isn't an occupational pension may have no letter in its
  // blocks. The category on the employee record then stands in for it, but only if the blocks give
  // no letter at all.
  const isOlder = (payment.niLiable ?? null) === null && payment.occPenInd !== true;
  const recorded = isOlder ? [employee.nicCategory] : [];
  const letters = blocks.flatMap(({ niLetter }) => niLetter || []);
  if (!needsWorkplacePostcode(letters.length > 0 ? letters : recorded)) return undefined;
  // The payroll's snapshot wins over the employee record. If neither has a usable postcode the key
  // is undefined, and nothing is reported here.
  return workplacePostcode || normaliseUkPostcode(employee.workplacePostcode) || undefined;
}

/** Uses the employee's current flag. A one-off payment is never irregular. */
function isIrregular({ irregularPayment }: FpsEmployee, { payment }: FpsPayroll): boolean {
  // The frequency "IR" is enough by itself, even if the employee's flag is off. With the flag on,
  // every frequency but "IO" gives true.
  return payment.payFreq === "IR" || (irregularPayment === true && payment.payFreq !== "IO");
}

/**
 * What an entry needs from outside its own payroll and employee. The caller decides whether the
 * start is reported.
 */
export interface EntryFacts {
  /** The company's PAYE scheme, "123/A246". */
  payeRef: string;
  /** True if this FPS reports the starter details. */
  reportsStart: boolean;
}

/** Keys without a value are undefined, and are dropped when stored. */
export function fpsEntry(
  payroll: FpsPayroll,
  employee: FpsEmployee,
  { payeRef, reportsStart }: EntryFacts,
): FpsEntry {
  const { payment, leavingDetails, offPayrollWorker } = payroll;
  // Built once, because the workplace postcode depends on the letters of the same blocks that the
  // entry sends.
  const blocks = fpsNiBlocks(payroll);
  // Later keys win: a key that fpsFigures returns replaces an earlier one of the same name, and
  // the NI blocks come last. The leaving date is taken from the payroll's snapshot, and only if
  // that snapshot reports the leaving, so a date entered on the employee record later doesn't
  // appear here.
  return {
    ...personOf(employee, payroll),
    paymentToANonIndividual: yes(payment.paymentToANonIndividual),
    offPayrollWorker: yes(offPayrollWorker),
    occPenInd: yes(payment.occPenInd),
    ...directorOf(employee, payroll),
    starter: reportsStart ? starterOf(payroll) : undefined,
    workplacePostcode: workplaceOf(employee, payroll, blocks),
    ...payIdOf(employee, payroll, payeRef),
    irrEmp: yes(isIrregular(employee, payroll)),
    leavingDate: snapshotReportsLeaving(payroll) ? leavingDetails?.dateOfLeaving : undefined,
    ...fpsFigures(payroll, employee),
    NIlettersAndValues: blocks,
  };
}
