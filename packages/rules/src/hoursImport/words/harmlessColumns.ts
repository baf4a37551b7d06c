/**
 * What may stand beside the hours without changing the pay. Everything else in a row is either imported or named, such as
 * 8 under "Boxing Day", and "Rejected" or "Double time" in a column of remarks.
 */
import type { ImportCell } from "@quorvex/contracts/hoursImport";
import { weekdayNamed } from "../../calendar/dayWords.ts";
import { isBlank } from "../cells/cellValues.ts";
import { normHeader } from "../cells/headers.ts";
import { isTotalPay } from "./namedKind.ts";

function wordsOf(list: string): ReadonlySet<string> {
  return new Set(list.split(", "));
}

/**
 * Whole headings of numbers that pay nothing by themselves. A word alone says too little: "Boxing Day", "Total overtime" and
 * "Phone allowance" are paid. Staff lists use them too: nothing else there knows a column "Total".
 */
const PAYS_NOTHING = wordsOf(
  "age, balance, charge rate, cost, cost center, cost centre, day, difference, fte, grand total, gross, gross pay, gross wages, job, labour cost, month, net, net pay, net wages, nett, nett pay, no, number, pay total, period, staff cost, tax month, tax week, tax year, total, total cost, total gross, total net, total pay, total to pay, total wages, variance, wage cost, week, week total, weekly total, year, year of birth",
);
/** What a customer pays: "Fee (ex VAT)" and "Fees billed". */
const HAS_VAT = /\bvat\b|^fees? (?:billed|invoiced)$/u;
/** What somebody sold, in the report of a till: "Takings (ex VAT)" and "Transactions". */
export const SOLD =
  /^(?:(?:gross|net|no of|number of|product|retail|till|total) )?(?:customers|new contracts|sales|takings|transactions|turnover)(?: (?:ex\w*|inc\w*) vat)?$/u;
/** "Badge no" is nobody's pay, but "Sleep-ins (no.)" may be. */
const HAVE_NUMBERS = wordsOf(
  "account, badge, branch, card, clock, contact, contract, department, driver, invoice, job, line, member, mobile, order, period, phone, room, row, shift, site, store, tax, telephone, till, vehicle, week",
);
const IDENTIFIER = /(?:^| )(?:id|code|ref|reference|ytd)$/u;
/** "Scheduled start" beside the start. */
const PLANNED = /^(?:planned|rostered|scheduled) (?:break|end|finish|start)(?: time)?$/u;
/**
 * "Visits" and "Days worked": what somebody did in the hours beside them. "Night shifts" and "Sleep-ins" may be paid by themselves.
 */
export const WHAT_WAS_DONE =
  /^(?:(?:no|number) of )?(?:calls|classes|covers|customers|days|deliveries|drops|jobs|lessons|parcels|patients|performances|shifts|shows|visits)(?: (?:done|taught|worked))?$/u;
/** "Holiday remaining" and "Annual leave balance". */
const LEAVE_LEFT =
  /\b(?:hols?|holidays?|leave|toil)\b.* (?:accrued|balance|entitlement|left|remaining)$/u;

/** The last words of headings that say who or where somebody is, and not what is paid. */
const DESCRIBE = wordsOf(
  "account, activity, address, agency, area, bank, bar, base, billable, birth, branch, building, business, cafe, candidate, category, child, centre, center, city, class, client, clinic, club, company, country, county, course, currency, customer, department, depot, dept, dob, division, email, employee, employer, employment, establishment, event, farm, forename, forenames, garage, gender, group, hotel, house, id, initial, initials, kitchen, landline, language, letter, line, location, mail, manager, member, mobile, name, names, nationality, nino, no, number, nursery, office, organisation, organization, patient, pattern, person, phone, place, placement, post, postcode, practice, product, property, pub, project, pupil, ref, reference, region, resident, restaurant, room, salon, school, section, sector, sex, shop, site, staff, store, street, student, studio, subject, supervisor, surgery, surname, table, task, tasks, team, telephone, town, unit, user, vacancy, vehicle, venue, ward, warehouse, worker, workplace, zone, ad, soyad, soyadi, isim, calisan, personel, bolum, departman, sube, telefon, adres, sehir, musteri, mudur, yonetici, cinsiyet",
);
const CODES =
  /^(?:tax|ni|nic|post|sort|cost|cost cent(?:re|er)|job|site|department|dept|zip) code$/u;
/** "Tax" and "NI Cat": what is taken off, or by which code. */
const TAX =
  /^(?:income tax|ni|nic|paye|student loan|tax)(?: (?:cat(?:egory)?|deducted|letter|paid|plan|table))?$/u;
/** Whom somebody worked for. */
export const COVERS = /^(?:cover for|(?:covering|instead of|replacing)(?: for)?)$/u;
const APPROVED_BY = / by$/u;
const PERSONAL_DATE =
  /^(?:date of birth|dob|birthday|start date|date started|date of joining|joined|hired?|hire date)$/u;

/** Beside these, the amount is what somebody gets from now on, and the record has to say it, too. */
export const NEW_SALARY =
  /\b(?:new|revised) (?:annual |basic |monthly )?(?:pay(?! rate)|salary|wages?)\b/iu;
export const SALARY_RISE = new RegExp(
  `${NEW_SALARY.source}|\\b(?:pay|salary|wage) ?(?:increase|rise)\\b`,
  "iu",
);
export const NEW_PAY = new RegExp(
  `${SALARY_RISE.source}|\\b(?:new|revised) (?:hours|(?:hourly |pay )?rate)\\b`,
  "iu",
);

/** Whoever has left may need a last payment, and HMRC has to know. */
export const SAYS_WHO_LEFT =
  /^(?:(?:date )?left|leaver|(?:leaving|leave|termination) date|last (?:working )?day)$/u;

/** True for "Left Friday 29/1 - needs P45", and for a date below "Last day". */
export function saysLeaving(text: string, heading: string): boolean {
  return (
    SAYS_WHO_LEFT.test(normHeader(heading)) ||
    /\b(?:has left|last (?:working )?day|leaver|leaving|(?<!\b(?:days?|holidays?|hours?|hrs|leave) )left (?!at (?:\d|lunch|noon)|(?:early|ill|sick)\b)|p45)\b/iu.test(
      text,
    )
  );
}

/** Of what is taken off, only this can be a lower basic pay. A loan or a uniform can't. */
export const UNPAID_TIME = /\b(?:absen\w+|awol|days?|early|h(?:ou)?rs?|late|leave|unpaid)\b/iu;

const APPROVES = /\b(?:agreed|approv\w*|authori[sz]\w*|checked|confirmed|signed|verified)\b/u;
/** Whoever signs writes a name. */
const SIGNATURE = /\b(?:signed|signature)$/u;
/** "Yes" may mean that it was paid already, and "no" that it mustn't be. */
const PAID = /\b(?:paid|pay|payable)\b/u;
const YES = wordsOf("y, yes, true, x, 1, e, evet");
const NO = wordsOf("n, no, false, 0, hayir, hay r");
/** There, "N" is a night and not a "no". */
const HAS_CODES = /^shift$|\b(?:band|code|grade|pattern|status|type)$/u;
/** What every row of an ordinary timesheet says. */
const USUAL = wordsOf(
  "accepted, active, afternoon, agreed, approved, attended, authorised, authorized, basic, care, care call, care visit, checked, closed, complete, completed, confirmed, contracted, current, day, days, early, employee, evening, full time, gbp, hourly, hours, late, monthly, morning, n a, na, nil, none, normal, normal hours, ok, okay, onayland, ordinary, part time, permanent, personal care, present, regular, shift, signed, signed off, standard, standard hours, std, submitted, verified, visit, weekly, work, worked, working",
);

const AS_USUAL = /^(?:(?:hours|pay|salary|wages?) )?as (?:normal|usual)$/u;

/** True for "Monthly salary", which the employee's record has, too. The heading is normalised, here and below. */
export function saysSalary(heading: string): boolean {
  return /\bsalary\b/u.test(heading) && isTotalPay(heading);
}

const AGREED_HOURS =
  /^(?:contract(?:ed|ual)?|planned|rostered|scheduled)(?: (?:monthly|weekly))?(?: (?:hours|hrs))?(?: per [a-z]+)?$|^(?:(?:basic|normal|standard|usual) )?(?:hours|hrs) per [a-z]+$/u;

/** True for "Contracted" and "Hours per week": what somebody usually works, beside what they did work. */
export function areAgreedHours(heading: string): boolean {
  return AGREED_HOURS.test(heading);
}

/** True for a column whose numbers are never pay by themselves. */
export function paysNothing(heading: string): boolean {
  const isNumber = HAVE_NUMBERS.has(/^(.+) (?:no|number)$/u.exec(heading)?.[1] ?? "");
  const isHarmless = [IDENTIFIER, HAS_VAT, LEAVE_LEFT, PLANNED, SOLD, TAX].some((words) =>
    words.test(heading),
  );
  return isHarmless || isNumber || saysSalary(heading) || PAYS_NOTHING.has(heading);
}

/** "Job title": somebody with two of them may have two rates. */
export const ROLE = /\b(?:occupation|position|role|title|trade)$/u;
/** "Site", "Job no", "Shift type" and "Day" with weekdays: somebody's rows for two of them aren't a correction. */
export const PLACE =
  /^(?:area|branch|class|client|customer|event|day|department|dept|job|location|project|property|role|section|shift|site|store|team|title|ward|week)(?: (?:code|name|no|number|type))?$/u;

/** A file of two companies has hours that the other one pays. */
export const EMPLOYER = /^(?:company|employer)(?: name)?$/u;

/** "Notes for office" and "Comments from manager" aren't about the office or the manager. */
const REMARKS =
  /\b(?:comments?|info|information|instructions?|messages?|notes?|quer(?:y|ies)|reasons?|remarks?)\b/u;

/** True for a column in which somebody writes what else there is to know of a person. */
export function hasRemarks(heading: string): boolean {
  return REMARKS.test(heading);
}

/** What a list of payments counts: hours, or a single bonus. */
export const COUNTS_UNITS = /^(?:qty|quantity|units)$/u;

/** "Description" and "For": beside an amount, they say what that is for. */
export const SAYS_WHAT_FOR =
  /^(?:category|changes?(?: this (?:month|week))?|description|details?|what|(?:what )?for|item|purpose|(?:bonus )?(?:reason|type))$/u;

/** True for a column whose texts never change what is paid. */
export function describesPeople(heading: string): boolean {
  if (hasRemarks(heading)) return false;
  const last = heading.slice(heading.lastIndexOf(" ") + 1);
  // "Mrs", or the book that a commission is for. "Job title" can say what is paid.
  return (
    heading === "title" ||
    DESCRIBE.has(last) ||
    [APPROVED_BY, CODES, COVERS, PERSONAL_DATE, TAX].some((words) => words.test(heading))
  );
}

const REFUSES =
  /\b(?:await\w*|cancel(?:led|ed)?|declin\w*|denied|disput\w*|do ?n['’]?t|not(?! (?:applicable|available|given|known|set|specified|stated)\b)|on hold|pending|quer(?:y|ied)|refus\w*|reject\w*|un(?:approved|authori[sz]ed|paid|signed))\b|\b(?:iptal|onaylanma|redded)/iu;
const OPEN = /\?|\btb[ac]\b/iu;

const UNIT = /^(?:per|uom|units?|unit of measure)$/u;
const OTHER_UNIT =
  /^(?:days?|km|miles?|mins?|minutes?|months?|nights?|sessions?|shifts?|visits?|weeks?)$/u;

/** True for "days" below "Unit". */
function isOtherUnit(words: string, heading: string): boolean {
  return UNIT.test(heading) && OTHER_UNIT.test(words);
}

/** True for 1 and 0 below "Approved", which are a yes and a no. */
export function isAnswer(cell: ImportCell | undefined, heading: string): boolean {
  return APPROVES.test(heading) && /^[01]$/u.test(String(cell).trim());
}

/** True for "not agreed", which says more than a name or a place does. Below "Agreed by", "No" and "already paid" do, too. */
export function refuses(cell: ImportCell | undefined, heading: string): boolean {
  if (typeof cell !== "string") return false;
  if (REFUSES.test(cell)) return true;
  const words = normHeader(cell.toLowerCase());
  if (isOtherUnit(words, heading)) return true;
  return APPROVES.test(heading) && (NO.has(words) || PAID.test(words) || OPEN.test(cell));
}

/** True if the cell has a text that may change the pay. */
export function saysMore(cell: ImportCell | undefined, heading: string): boolean {
  if (isBlank(cell) || typeof cell === "number") return false;
  const text = String(cell);
  const words = normHeader(text.toLowerCase());
  const approves = APPROVES.test(heading);
  if (/\bpension\b/u.test(heading) && /^\d+(?:\.\d+)? ?%$/u.test(text)) return false;
  if (isOtherUnit(words, heading)) return true;
  if (words === "") return !approves && /[^\s\p{P}]/u.test(text);
  if (HAS_CODES.test(heading) && words.length === 1) return true;
  if (YES.has(words)) return !approves || PAID.test(heading);
  if (NO.has(words)) return approves || PAID.test(heading);
  if (SIGNATURE.test(heading)) return refuses(cell, heading);
  // A final timesheet isn't a final payment.
  if (words === "final") return PAID.test(heading);
  return !USUAL.has(words) && !AS_USUAL.test(words) && weekdayNamed(words) < 0;
}
