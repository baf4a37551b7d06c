/** A company's staff, as its employer sees them. Removed employees never appear. */
import type { StaffMember, StaffRow } from "@quorvex/contracts/api/mobile/employerViews";
import type { Employee } from "@quorvex/contracts/employee";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import type { Types } from "mongoose";
import { fullName } from "../../../core/audit/actor.ts";
import { clock } from "../../../platform/clock.ts";
import { pick, type Picked } from "../../../platform/database/pick.ts";
import { containingWords, MAX_SEARCH_LENGTH } from "../../../platform/database/searchPattern.ts";
import { BY_PAYDAY, Payrolls } from "../../../records/payRuns/payrolls.ts";
import { MobileInvites, openInvites } from "../../../records/phone/mobileInvites.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { linkedEmployeeIds } from "../../services/links/links.ts";
import { namesInList } from "../../../workforce/employees/namesInList.ts";
import { type Employment, periodOf, visibleVersions } from "../documents/payslips.ts";
import { idIn } from "../frame/input.ts";
import { found } from "../frame/refusals.ts";
import { textIn } from "../../../platform/requests/texts.ts";

/**
 * Bounds the list but not `employeesCounts`, so a large company can have a count above the number
 * of rows it gets.
 */
const MAX_ROWS = 500;
const RECENT_PAYSLIPS = 6;
/**
 * The type `StaffRecord` is derived from this list, so a field that `memberOf` or `stateOf` needs
 * must be added here before they can read it.
 */
const ROW_FIELDS = [
  "firstName",
  "lastName",
  "jobTitle",
  "payrollId",
  "dateStarted",
  "payrollType",
  "leavingDetails.status",
  "leavingDetails.dateOfLeaving",
] as const;
/**
 * Contains the row's fields, so that a card can go through `memberOf` like a row of the list.
 */
const CARD_FIELDS = [
  ...ROW_FIELDS,
  "salaryType",
  "fullAddress",
  "addressAbroad",
  "foreignCountry",
  "nicNumber",
] as const;

/**
 * `$ne` also matches records that have no leaving details at all, which an equality with false
 * would miss.
 */
const NOT_MARKED = { "leavingDetails.status": { $ne: true } };

/** Leaves out the nil payrolls that only report a leaving or correct a closed year. */
export const REAL_PAYMENT = { "payment.leaverOnly": { $ne: true }, "payment.ytdCorrection": null };

/** The final pay run makes a leaver inactive too, so the status alone doesn't mean removed (see `isRemoved`). */
const REMOVED = { status: "inactive", ...NOT_MARKED } as const;

/**
 * `$nor` excludes the combination: somebody inactive but marked as a leaver stays in. It also
 * leaves the `$or` key free for `inState`. Two conditions under one key would overwrite each other
 * when the filters are spread together.
 */
const staffOf = ({ companyId }: MobileLink) => ({ companyId, $nor: [REMOVED] });

type StaffState = StaffMember["state"];

/** Somebody who works their notice is still active: the employer enters their hours until the last day. */
function inState(state: StaffState) {
  // The start of today, so a last day of today still counts as notice and the person has left from
  // tomorrow. `$not` also matches a missing date, which puts a marked leaver without a last day
  // among those who left.
  const onNotice = { $gte: new Date(clock.today()) };
  return state === "left"
    ? { "leavingDetails.status": true, "leavingDetails.dateOfLeaving": { $not: onNotice } }
    : { $or: [NOT_MARKED, { "leavingDetails.dateOfLeaving": onNotice }] };
}

/**
 * The rule of `inState` for a record already read. Change the two together, or the filtered list
 * would hold rows that show the other state.
 */
function stateOf(employee: Pick<Employee, "leavingDetails">): StaffState {
  const lastDay = leavingDayOf(employee);
  // Without a last day nobody is on notice, and the mark alone then decides.
  const isOnNotice = lastDay !== null && lastDay >= clock.today();
  return employee.leavingDetails?.status && !isOnNotice ? "left" : "active";
}

/**
 * The company of the link is part of the query, so the id of another company's employee finds
 * nothing, and neither does that of a removed one.
 */
export async function findEmployee(link: MobileLink, employeeId: string) {
  return found(
    await pick(Employees, CARD_FIELDS).findOne({ ...staffOf(link), _id: idIn(employeeId) }),
  );
}

type StaffRecord = Picked<Employee, (typeof ROW_FIELDS)[number]>;

/**
 * Goes through `findEmployee` so that the payslip queries get an id that was found in this
 * company, not the one that was sent.
 */
export async function findEmployment(link: MobileLink, employeeId: string): Promise<Employment> {
  return { companyId: link.companyId, employeeId: (await findEmployee(link, employeeId))._id };
}

/**
 * `names` holds the names as worked out for a group of people. Somebody missing from it gets the
 * plain full name.
 */
function memberOf(employee: StaffRecord, names: ReadonlyMap<string, string>): StaffMember {
  const employeeId = String(employee._id);
  return {
    employeeId,
    name: names.get(employeeId) ?? fullName(employee),
    jobTitle: employee.jobTitle ?? "",
    start: toYmd(employee.dateStarted),
    state: stateOf(employee),
    payFrequency: employee.payrollType ?? "",
  };
}

/** Almost everybody was paid within the first of these numbers of days, so few people need more of the history. */
const LOOK_BACK_DAYS = [62, 800, 40_000];

/** Computed in the database: a year of weekly payrolls, each with its payslip's page, is too much to load. */
async function lastNets(
  company: Types.ObjectId,
  ids: readonly Types.ObjectId[],
): Promise<Map<string, number>> {
  const nets = new Map<string, number>();
  // Each round asks just for the people still without a result. Somebody last paid 100 days ago is
  // missed by the 62 days and found within the 800. The last round reaches back over a century, so
  // it covers the whole history.
  for (const days of LOOK_BACK_DAYS) {
    const others = ids.filter((id) => !nets.has(String(id)));
    if (others.length === 0) break;
    const since = { "payment.paymentDate": { $gte: addDays(clock.today(), -days) } };
    // The sort just before the group decides what `$first` takes: the latest payday and, for two
    // payrolls on one day, the one created last. The projection comes before it so that the sort
    // carries a few small fields instead of whole payrolls.
    const rows = await Payrolls.aggregate<{ _id: Types.ObjectId; net: number | null }>([
      { $match: { company, employee: { $in: others }, ...since, ...REAL_PAYMENT } },
      { $sort: BY_PAYDAY },
      { $project: { employee: 1, netSalary: 1, createdAt: 1, paidOn: "$payment.paymentDate" } },
      { $sort: { paidOn: -1, createdAt: -1 } },
      { $group: { _id: "$employee", net: { $first: "$netSalary" } } },
    ]).allowDiskUse(true);
    // A payroll without a net is entered as 0, which also marks the person as found, so the later
    // rounds don't fall back to an older payment. Somebody without payrolls stays out of the map.
    for (const { _id, net } of rows) nets.set(String(_id), net ?? 0);
  }
  return nets;
}

async function appStates(
  companyId: Types.ObjectId,
  ids: Types.ObjectId[],
): Promise<(employeeId: string) => StaffRow["appState"]> {
  const [linked, invitedIds] = await Promise.all([
    linkedEmployeeIds(ids),
    MobileInvites.distinct("employeeId", {
      companyId,
      employeeId: { $in: ids },
      ...openInvites(),
    }),
  ]);
  // As text, because a set compares ObjectIds by identity and would never find an equal one.
  const invited = new Set(invitedIds.map(String));
  // Handed back as a function, so that the two queries serve the whole list and a row costs a
  // lookup.
  return (employeeId) => {
    // Asked first: somebody who is linked shows as linked even if an invitation is still open.
    if (linked.has(employeeId)) return "linked";
    return invited.has(employeeId) ? "invited" : "none";
  };
}

function searchFilter(sent: unknown) {
  // Cut to a fixed length before the pattern is built, so a very long text can't make a very long
  // query.
  const text = textIn(sent).trim().slice(0, MAX_SEARCH_LENGTH);
  return containingWords(text, ["firstName", "lastName", "jobTitle"]);
}

export async function employees(
  link: MobileLink,
  { status, q }: { status?: unknown; q?: unknown },
): Promise<StaffRow[]> {
  // Any other value, or none, sets no condition and lists the active and the left together.
  const state = status === "active" || status === "left" ? inState(status) : {};
  const staff = await pick(Employees, ROW_FIELDS)
    .find({ ...staffOf(link), ...state, ...searchFilter(q) })
    .sort({ firstName: 1, lastName: 1 })
    .limit(MAX_ROWS);
  const ids = staff.map(({ _id }) => _id);
  const [appStateOf, nets] = await Promise.all([
    appStates(link.companyId, ids),
    lastNets(link.companyId, ids),
  ]);
  // Worked out from all rows at once, since a name alone can't show that somebody else in the list
  // shares it.
  const names = namesInList(staff);
  return staff.map((employee) => {
    const member = memberOf(employee, names);
    // An end date is given just to people who have left. Somebody on notice has a last day too but
    // is still active, and gets none here.
    const end = member.state === "left" ? toYmd(employee.leavingDetails?.dateOfLeaving) : null;
    // An undefined `end` vanishes from the JSON, while `lastNet` stays as null, which sets "no
    // payment found" apart from a net of 0.
    return Object.assign(member, {
      end: end ?? undefined,
      lastNet: nets.get(member.employeeId) ?? null,
      appState: appStateOf(member.employeeId),
    });
  });
}

export async function employeesCounts(link: MobileLink): Promise<{ active: number; left: number }> {
  // Takes the filters of the list, without search or limit, so that the counts and the filtered
  // lists mean the same people.
  const count = (state: StaffState) =>
    Employees.countDocuments({ ...staffOf(link), ...inState(state) });
  const [active, left] = await Promise.all([count("active"), count("left")]);
  return { active, left };
}

/** "AB123456C" becomes "AB••••56C". */
function maskNino(nino = ""): string | null {
  // Spaces go first because the mask works by position: "AB 12 34 56 C" would otherwise be cut in
  // the wrong places. A missing or blank number gives null, not a row of dots.
  const plain = nino.replaceAll(/\s/gu, "");
  return plain ? `${plain.slice(0, 2)}••••${plain.slice(6)}` : null;
}

export async function employeeCard(link: MobileLink, employeeId: string) {
  // Has to come first, as the payslips need the id it found and the search for namesakes needs the
  // name.
  const employee = await findEmployee(link, employeeId);
  const [recent, alike] = await Promise.all([
    visibleVersions({ companyId: link.companyId, employeeId: employee._id })
      .sort({ publishedAt: -1 })
      .limit(RECENT_PAYSLIPS),
    // Hours are entered and changes reported from here, so it must say which of two people it is about.
    pick(Employees, ["firstName", "lastName", "payrollId"]).find({
      ...staffOf(link),
      ...searchFilter(fullName(employee)),
    }),
  ]);
  // `||` turns a blank address into null as well as a missing one.
  return {
    ...memberOf(employee, namesInList(alike)),
    salaryType: employee.salaryType ?? "",
    address: (employee.addressAbroad ? employee.foreignCountry : employee.fullAddress) || null,
    ninoMasked: maskNino(employee.nicNumber),
    recentPayslips: recent.map((publication) => ({
      pubId: publication._id,
      period: periodOf(publication),
      net: publication.summary?.net ?? 0,
      version: publication.version,
    })),
  };
}
