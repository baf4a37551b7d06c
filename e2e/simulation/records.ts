/** What the office sends to change an employee's record. */
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { type BasicPay, endOfLeave, type Event, type Person } from "./story.ts";

const payFields = (pay: BasicPay) =>
  pay.type === "fixed"
    ? { salaryType: "fixed", fixedSalary: pay.yearly }
    : { salaryType: "hourly", hourlyPrice: pay.rate, hoursTotal: pay.hours };

/** The NICs of a month of £2,500 from other software, in pounds. */
function openingFields({ letter }: Person, opening: NonNullable<Person["opening"]>) {
  const { months, lastPayday, pay, tax, ni, leave } = opening;
  const nic = {
    letter,
    grossEarnings: pay,
    atLEL: 559 * months,
    lelToPT: 489 * months,
    ptToUEL: 1_452 * months,
    employeeNIC: ni,
    employerNIC: Math.round(312.45 * months * 100) / 100,
  };
  const leavePay = leave && { [leave.type]: leave.pounds };
  return { lastPayDate: lastPayday, taxablePay: pay, tax, nic, ...leavePay };
}

function starterOf(person: Person) {
  const { declaration, p45, opening, startedOn } = person;
  if (declaration) return { source: "checklist", declaration };
  if (opening) return { source: "existing", opening: openingFields(person, opening) };
  if (!p45) return { source: "existing" };
  const leavingDate = addDays(startedOn, -9);
  const figures = { payToDate: p45.pay, taxToDate: p45.tax };
  return { source: "p45", p45: { leavingDate, taxCode: "1257L", ...figures } };
}

const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";

export const payrollIdOf = (who: number) => String(100_000 + who);

export function formOf(who: number, person: Person) {
  const number = payrollIdOf(who);
  const initials = `${ALPHABET[Math.floor(who / 26)] ?? ""}${ALPHABET[who % 26] ?? ""}`;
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
    workplacePension: "opt-out",
    ...(person.loan === "postgraduate" && { pgLoan: true }),
    ...(person.loan &&
      person.loan !== "postgraduate" && { studentLoan: "yes", studentLoanPlan: person.loan }),
    ...payFields(person.pay),
  };
}

const LEAVE_RECORDS = {
  smp: ["statutory-maternity-pay", "statutoryMaternityPay"],
  sap: ["statutory-adoption-pay", "statutoryAdoptionPay"],
  spp: ["statutory-paternity-pay", "statutoryPaternityPay"],
  shpp: ["partner-details", "sharedParentalPay"],
  spbp: ["statutory-parental-bereavement-pay", "statutoryParentalBereavementPay"],
  sncp: ["statutory-neonatal-care-pay", "statutoryNeonatalCarePay"],
} as const;

function leaveChange(event: Extract<Event, { kind: "leave" }>) {
  const { type, start, awe, paidBefore } = event;
  const [path, field] = LEAVE_RECORDS[type];
  const endDate = endOfLeave(event);
  const record = {
    status: true,
    startDate: start,
    endDate,
    totalWeeks: (daysBetween(start, endDate) + 1) / 7,
    paidBefore: paidBefore?.isEntered ? paidBefore.lastDay : null,
    // A maternity leave starts before the birth, and the others after it.
    relevantDate: addDays(start, type === "smp" ? 35 : -5),
    birthDate: addDays(start, -5),
    manualAwe: awe / 100,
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
    // The ledger knows the working days from the start. A pay run that wasn't told them assumes today's.
    case "hired":
    case "sick":
    case "notSick":
    case "newWeekdays":
      return { path: "/statutory-sick-pay", body: { statutorySickPay } };
    case "paidMonthly":
    case "typed":
    case "hours":
    case "salary":
    case "payday":
    case "bonuses":
    case "yearEnd":
      return null;
  }
}
