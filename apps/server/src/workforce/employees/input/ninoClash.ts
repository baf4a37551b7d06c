/**
 * A person may have at most two live records in a PAYE scheme: one as a worker and one as a pensioner. The
 * scheme may include other accounts' companies, whose records are never disclosed.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { companyPayeRef } from "@quorvex/rules/employment/payrollIdAtHmrc";
import { quotable } from "@quorvex/rules/rti/fieldText";
import { type NinoConflict, ninoConflict, normaliseNino } from "@quorvex/rules/rti/nino";
import type { QueryFilter, Types } from "mongoose";
import { escapePattern } from "../../../platform/database/literalPattern.ts";
import { type AnyId, isSameId } from "../../../platform/database/recordId.ts";
import { Companies, type Company } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { employeeName } from "../employeeName.ts";
import { leaverStatus } from "../payrollIds/leaverStatus.ts";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import { withClaim } from "./personClaims.ts";

type SchemeCompany = Pick<Company, "_id" | "payeReference1" | "payeReference2">;

export interface NinoQuery {
  company: SchemeCompany;
  nino: unknown;
  pensionPayee: unknown;
  /** The id of the record being saved, if it is already stored. */
  id?: AnyId;
  startDate: unknown;
}

/** A live record that may have the same NI number. */
export type NinoHolder = Pick<
  Employee,
  | "nicNumber"
  | "pensionPayee"
  | "status"
  | "leavingDetails"
  | "firstName"
  | "lastName"
  | "payrollId"
  | "dateStarted"
> & { _id: Types.ObjectId; companyId: Types.ObjectId };

const HOLDER_FIELDS =
  "companyId nicNumber pensionPayee status leavingDetails firstName lastName payrollId dateStarted";

/** In the database \s matches only ASCII whitespace, but pasted text can contain Unicode spaces. */
const BLANKS = String.raw`[\s\p{Z}]*`;

/** A pattern that allows whitespace between the characters, as legacy records may have. */
function anyWayOfWriting(text: string): string {
  return Array.from(text, escapePattern).join(BLANKS);
}

/**
 * The company, and the active ones of its scheme: some have the whole reference in one of their two fields. An office that
 * hands a payroll over deactivates the company, whose employees stay active.
 */
async function schemeCompanyIds(company: SchemeCompany): Promise<Types.ObjectId[]> {
  const scheme = companyPayeRef(company);
  const reference = scheme.split("/")[1];
  if (!reference) return [company._id];
  const endsWithIt = new RegExp(`${anyWayOfWriting(reference)}${BLANKS}$`, "iu");
  const companies = await Companies.find({
    $or: [{ payeReference2: endsWithIt }, { payeReference1: endsWithIt }],
    // Old records have no status.
    status: { $ne: "inactive" },
  })
    .select("payeReference1 payeReference2")
    .lean<SchemeCompany[]>();
  const others = companies.filter((other) => companyPayeRef(other) === scheme);
  return [company._id, ...others.map(({ _id }) => _id)];
}

/** The company's own records come first, because only those may be disclosed. */
async function liveInScheme(
  company: SchemeCompany,
  nicNumber: QueryFilter<Employee>["nicNumber"],
): Promise<NinoHolder[]> {
  const companyId = { $in: await schemeCompanyIds(company) };
  const found = await Employees.find({ nicNumber, companyId, status: { $ne: "inactive" } })
    .select(HOLDER_FIELDS)
    // Otherwise the database may read all the companies' employees.
    .sort({ nicNumber: 1 })
    .lean<NinoHolder[]>();
  const isOwn = (holder: NinoHolder): boolean => isSameId(holder.companyId, company._id);
  return [...found.filter(isOwn), ...found.filter((one) => !isOwn(one))];
}

function candidatesFor({ company, nino }: NinoQuery): Promise<NinoHolder[]> {
  const written = anyWayOfWriting(normaliseNino(nino).trim());
  return liveInScheme(company, new RegExp(`^${BLANKS}${written}${BLANKS}$`, "iu"));
}

/** Every live record of the scheme with an NI number: one query for a whole file. */
export function ninoHolders(company: SchemeCompany): Promise<NinoHolder[]> {
  return liveInScheme(company, { $type: "string", $gt: "" });
}

async function withLeaverState(holder: NinoHolder) {
  if (leavingDayOf(holder) === null) return holder;
  const { reported } = await leaverStatus(holder._id, holder.companyId);
  return { ...holder, leaverReported: reported };
}

export const IN_SCHEME: Refused = refused(409, {
  code: "NINO_IN_USE",
  field: "nicNumber",
  tr: "Bu NI numarası bu PAYE planında zaten kullanılıyor.",
  en: "This National Insurance number is already used in this PAYE scheme.",
});

function overlapRefusal(leavingDate: Day): Refused {
  return refused(
    400,
    {
      code: "REHIRE_DATES_OVERLAP",
      field: "dateStarted",
      tr: `Yeni işe başlama tarihi, önceki kaydın ayrılış tarihinden sonra olmalı (${leavingDate}).`,
      en: `The new start date must be after the previous record's leaving date (${leavingDate}).`,
    },
    { data: { leavingDate } },
  );
}

function inCompanyRefusal(holder: NinoHolder): Refused {
  const name = employeeName(holder);
  const payrollId = holder.payrollId ?? "";
  const who = quotable(`${name}, ${payrollId || "—"}`);
  const status = holder.leavingDetails?.status === true ? "left" : "active";
  const startDate = holder.dateStarted ?? null;
  return refused(
    409,
    {
      code: "NINO_IN_USE",
      field: "nicNumber",
      tr: `Bu NI numarasıyla bu işverende zaten aktif bir kayıt var (${who}). Aynı kişinin ikinci işini tek kayıtta birleştirin.`,
      en: `An active record with this National Insurance number already exists for this employer (${who}). Combine the person's second job into one record.`,
    },
    { existing: { _id: holder._id, name, payrollId, startDate, status } },
  );
}

function clashRefusal(
  { id, sameCompany, overlap }: NinoConflict,
  candidates: readonly NinoHolder[],
): Refused {
  const holder = candidates.find(({ _id }) => isSameId(_id, id));
  if (!sameCompany || !holder) return IN_SCHEME;
  return overlap ? overlapRefusal(overlap) : inCompanyRefusal(holder);
}

/** The refusal if one of `candidates` is the same person's live record. */
export async function clashAmong(
  candidates: readonly NinoHolder[],
  { company, nino, pensionPayee, id, startDate }: NinoQuery,
): Promise<Refused | null> {
  const others = await Promise.all(candidates.map(withLeaverState));
  const clash = ninoConflict({
    nino,
    pensionPayee: pensionPayee === true,
    others,
    companyId: company._id,
    id,
    startDate,
  });
  return clash && clashRefusal(clash, candidates);
}

export async function ninoClashResponse(query: NinoQuery): Promise<Refused | null> {
  return normaliseNino(query.nino) === "" ? null : clashAmong(await candidatesFor(query), query);
}

/** Saves the record if its NI number is free in the scheme, holding a claim on the number during the save. */
export async function saveWithNino<T>(
  query: NinoQuery,
  save: () => Promise<T>,
): Promise<T | Refused> {
  const nino = normaliseNino(query.nino);
  if (nino === "") return save();
  const scheme = companyPayeRef(query.company) || String(query.company._id);
  const claimId = [scheme, nino, query.pensionPayee === true].join("|");
  return withClaim(
    claimId,
    IN_SCHEME,
    async () => (await ninoClashResponse(query)) ?? (await save()),
  );
}
