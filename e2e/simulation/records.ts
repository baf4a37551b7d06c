/** What the office sends to change an employee's record. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import {
  type BasicPay,
  endOfLeave,
  type Event,
  type EventOf,
  type Leave,
  type OpeningPay,
  type Person,
  type PreviousJob,
} from "./story.ts";

/**
 * Sends the fields of one kind of pay alone. A new form and a later change of pay both use it, so
 * they write the same fields.
 */
const payFields = (pay: BasicPay) =>
  pay.type === "fixed"
    ? { salaryType: "fixed", fixedSalary: pay.yearly }
    : { salaryType: "hourly", hourlyPrice: pay.rate, hoursTotal: pay.hours };

/** In pence. */
export const openingEmployerNi = ({ months }: OpeningPay) => 31_245 * months;

/** The NICs of a month of £2,500 from other software, in pounds. */
function openingFields({ letter }: Person, opening: OpeningPay) {
  // The three bands add up to 2,500 a month, so `pay` has to be 2,500 times `months`. For 3 months
  // they are 1,677, 1,467 and 4,356, together 7,500, and the employer's part is 93,735 pence, sent
  // as 937.35.
  const { months, lastPayday, pay, tax, ni, leave } = opening;
  const nic = {
    letter,
    grossEarnings: pay,
    atLEL: 559 * months,
    lelToPT: 489 * months,
    ptToUEL: 1_452 * months,
    employeeNIC: ni,
    employerNIC: openingEmployerNi(opening) / 100,
  };
  const leavePay = leave && { [leave.type]: leave.pounds };
  return { lastPayDate: lastPayday, taxablePay: pay, tax, nic, ...leavePay };
}

const p45Of = ({ lastDay: leavingDate, pay, tax }: PreviousJob, taxCode: string) => ({
  source: "p45",
  p45: { leavingDate, taxCode, payToDate: pay, taxToDate: tax },
});

/**
 * The order decides when a person has several of these: a declaration goes before figures from
 * other software, and those before a P45.
 */
function starterOf(person: Person) {
  const { declaration, p45, opening } = person;
  if (declaration) return { source: "checklist", declaration };
  if (opening) return { source: "existing", opening: openingFields(person, opening) };
  return p45 ? p45Of(p45, "1257L") : { source: "existing" };
}

const pensionFields = ({ pension }: Person) =>
  pension
    ? {
        workplacePension: "opt-in",
        employeeRate: pension.employee,
        employerRate: pension.employer,
        pensionReliefMethod: pension.relief,
      }
    : { workplacePension: "opt-out" };

const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";

/**
 * Six digits for any `who` below 900,000. The form also puts them into the National Insurance
 * number, which needs exactly six: 27 gives 100027 and AB100027A.
 */
export const payrollIdOf = (who: number) => String(100_000 + who);

export function formOf(who: number, person: Person) {
  const number = payrollIdOf(who);
  // Counts in two letters, so that names differ: 0 is AA, 25 is AZ and 27 is BB. From 676 the
  // first letter is missing.
  const initials = `${ALPHABET[Math.floor(who / 26)] ?? ""}${ALPHABET[who % 26] ?? ""}`;
  // Statement C gives the code BR, and B keeps 1257L but without earlier pay counted. Everybody
  // else starts on a cumulative 1257L.
  return {
    payrollId: number,
    firstName: "Joan",
    lastName: `Baker ${initials}`,
    gender: "female",
    dateOfBirth: person.born,
    nicNumber: `AB${number}A`,
    jobTitle: person.isDirector ? "Director" : "Joiner",
    ...(person.isDirector && { director: { code: "AN", appointedOn: person.startedOn } }),
    fullAddress: "12 Mill Lane",
    city: "Leeds",
    postcode: "LS6 2AB",
    payrollType: person.group,
    hoursBand: "D",
    dateStarted: person.startedOn,
    starter: starterOf(person),
    taxCode: person.declaration === "C" ? "BR" : "1257L",
    basisNonCumulative: person.declaration === "B",
    nicCategory: person.letter,
    ...pensionFields(person),
    holidayBasis: person.hasRolledUpHoliday ? "rolledUp" : "standard",
    ...(person.loan === "postgraduate" && { pgLoan: true }),
    ...(person.loan &&
      person.loan !== "postgraduate" && { studentLoan: "yes", studentLoanPlan: person.loan }),
    ...payFields(person.pay),
  };
}

/**
 * The route and then the field in the body. A leave and its later extension both look here, so
 * they reach the same record.
 */
const LEAVE_RECORDS = {
  smp: ["statutory-maternity-pay", "statutoryMaternityPay"],
  sap: ["statutory-adoption-pay", "statutoryAdoptionPay"],
  spp: ["statutory-paternity-pay", "statutoryPaternityPay"],
  shpp: ["partner-details", "sharedParentalPay"],
  spbp: ["statutory-parental-bereavement-pay", "statutoryParentalBereavementPay"],
  sncp: ["statutory-neonatal-care-pay", "statutoryNeonatalCarePay"],
} as const;

/** HMRC's date for the leave. A maternity leave starts before the birth, and the others after it. */
export const relevantDateOf = (type: Leave, start: Day) => addDays(start, type === "smp" ? 35 : -5);

function leaveChange(event: EventOf<"leave">) {
  const { type, start, awe, paidBefore } = event;
  const [path, field] = LEAVE_RECORDS[type];
  const endDate = endOfLeave(event);
  // Both the first and the last day count, hence the 1: from 2 June to 29 June are 27 days
  // between, 28 in all and 4 weeks. Typed average earnings go from pence to pounds, and null stays
  // null, so that 0 can still be sent as an amount.
  const record = {
    status: true,
    startDate: start,
    endDate,
    totalWeeks: (daysBetween(start, endDate) + 1) / 7,
    paidBefore: paidBefore?.isEntered ? paidBefore.lastDay : null,
    relevantDate: relevantDateOf(type, start),
    birthDate: addDays(start, -5),
    manualAwe: awe === null ? null : awe / 100,
  };
  const partnerDetails = { forename: "Ann", surname: "Low", nino: "AB123456C" };
  return { path, body: { [field]: record, ...(type === "shpp" && { partnerDetails }) } };
}

/** One person's sickness as the office has recorded it. */
export interface SickRecord {
  qualifyingDays: readonly number[];
  absences: readonly object[];
}

/** The route under the employee's, and what it is sent. Null for what isn't in the record. */
export function changeOf(
  event: Event,
  statutorySickPay: SickRecord,
): { path: string; body: object } | null {
  // There is no default, so a new kind of event fails the type check until somebody decides here
  // whether the office records it.
  switch (event.kind) {
    case "newPay":
      return { path: "", body: payFields(event.pay) };
    case "newAddress":
      return { path: "", body: { fullAddress: event.street } };
    case "newTaxCode":
      return { path: "", body: { taxCode: event.code, basisNonCumulative: event.isNonCumulative } };
    case "left": {
      const body = { dateOfLeaving: event.lastDay, reasonForLeaving: "RES" };
      return { path: "/mark-leaver", body };
    }
    case "leave": {
      const { path, body } = leaveChange(event);
      return { path: `/${path}`, body };
    }
    case "moreWeeks": {
      const { type, start, weeks, more } = event;
      const totalWeeks = weeks + more;
      const [path, field] = LEAVE_RECORDS[type];
      // The end is counted from the first day of the leave and not from the old end. From 2 June,
      // 2 weeks and 1 more make 21 days, so the last is 22 June. Only the end and the weeks are
      // sent.
      const endDate = addDays(start, totalWeeks * 7 - 1);
      return { path: `/${path}`, body: { [field]: { endDate, totalWeeks } } };
    }
    case "noEarlierPay": {
      const starter = { source: "existing", opening: null, noEarlierPayIn: event.year };
      return { path: "", body: { starter } };
    }
    case "codingNotice": {
      const { code: taxCode, previous } = event;
      // The notice brings the earlier job's pay and tax, so they are sent in the same form as a
      // P45 at the start.
      const starter = p45Of(previous, taxCode);
      return { path: "", body: { taxCode, basisNonCumulative: false, starter } };
    }
    // The ledger knows the working days from the start. A pay run that wasn't told them assumes today's.
    case "hired":
    // The whole sickness record is sent and nothing of the event itself, so the caller must have
    // put the event into it first.
    case "sick":
    case "notSick":
    case "newWeekdays":
      return { path: "/statutory-sick-pay", body: { statutorySickPay } };
    case "noWork":
    case "unpaid":
    case "forgotten":
    case "standingOrder":
    case "holiday":
    case "paidMonthly":
    case "typed":
    case "hours":
    case "salary":
    case "payday":
    case "allowance":
    case "betweenPaydays":
    case "yearEnd":
      return null;
  }
}
