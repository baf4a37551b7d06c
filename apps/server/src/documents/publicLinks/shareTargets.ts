/** Loads what a user wants to share, and checks that the user may share it. */
import type { PersonType } from "@quorvex/contracts/account";
import type { Employee } from "@quorvex/contracts/employee";
import type { ProtectionOptions, PublicLinkKind, ViewType } from "@quorvex/contracts/publicLink";
import { lacksNiSuffix } from "@quorvex/rules/links/answers";
import { Types } from "mongoose";
import { checkCompanyAccess } from "../../core/access/companyAccess.ts";
import { type Actor, resolveActor } from "../../core/audit/actor.ts";
import type { StoredPayroll } from "../../payRuns/runFrame.ts";
import { Refused, refused } from "../../platform/requests/refused.ts";
import { type AnyId, isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { type DocumentRow, Documents } from "../../records/documents/documents.ts";
import { AVAILABLE, type FileRow, Files } from "../../records/documents/files.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { type PayRunDocument, PayRunDocuments } from "../../records/payRuns/payRunDocuments.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { findVisibleFile } from "../files/fileAccess.ts";
import { buildVisibilityFilter } from "../library/documentAccess.ts";
import {
  type CompanyDetails,
  companyFactorOptions,
  type EmployeeDetails,
  employeeMethods,
} from "./factors.ts";
import {
  type CreatedLink,
  createLink,
  docViewType,
  type LinkChoices,
  type NewLink,
} from "./publicLinkService.ts";

type Id = Types.ObjectId;

/**
 * `findEmployee` casts a lean query to this type, so the compiler can't compare the two. A field
 * added here, or to `EmployeeDetails`, must also go into that query's `select`, or it is undefined
 * at run time.
 */
export interface TargetEmployee
  extends EmployeeDetails, Pick<Employee, "firstName" | "lastName" | "email"> {
  _id: Id;
  companyId: Id;
}

/**
 * By default a subject has both a company and an employee. The kinds that may lack one widen the
 * parameter with null.
 */
interface Subject<Resource, Company = CompanyRecord, Person = TargetEmployee> {
  viewType: ViewType;
  resource: Resource;
  /** The tenant whose links these are. */
  agentId: Id;
  company: Company;
  employee: Person;
}

/** A P45 or P60 has no resource yet: its snapshot is made when it is shared. */
interface Subjects {
  payslip: Subject<StoredPayroll>;
  document: Subject<DocumentRow, CompanyRecord | null, TargetEmployee | null>;
  file: Subject<FileRow, CompanyRecord | null, TargetEmployee | null>;
  payrun: Subject<PayRunDocument, CompanyRecord, null>;
  p45: Subject<null>;
  p60: Subject<null>;
}

/**
 * Indexing the mapped type by `Kind` yields a union with one member per kind, so testing `kind`
 * also narrows `resource`, `company` and `employee`.
 */
export type ShareTarget<Kind extends PublicLinkKind = PublicLinkKind> = {
  [K in Kind]: Subjects[K] & {
    kind: K;
    actor: { userId: Id; userType: PersonType; agentId: Id };
  };
}[Kind];

/**
 * Refusals are returned as values, not thrown. Each caller has to test for them before using a
 * result.
 */
const notFound = (tr: string, en: string) => refused(404, { code: "NOT_FOUND", tr, en });
const forbidden = (tr: string, en: string) => refused(403, { code: "FORBIDDEN", tr, en });
const NO_ACTOR = refused(401, {
  code: "ACTOR_NOT_FOUND",
  tr: "Kullanıcı bulunamadı",
  en: "User not found",
});
const BAD_KIND = refused(400, {
  code: "BAD_KIND",
  tr: "Desteklenmeyen tür",
  en: "Unsupported kind",
});

/**
 * These constants are built once at module load and the same object goes to every caller, so it
 * must not be changed.
 */
const NO_EMPLOYEE = notFound("Çalışan bulunamadı", "Employee not found");
const NO_DOCUMENT = notFound("Belge bulunamadı veya erişim yok", "Document not found or no access");
const NO_COMPANY_ACCESS = forbidden("Bu şirkete erişim yok", "No access to this company");

/** Null if there is no such company or the actor may not work on it. */
async function companyFor(actor: Actor, companyId: unknown): Promise<CompanyRecord | null> {
  // The two null cases look the same to callers, and each loader answers both with a 403.
  const company = await Companies.findById(companyId);
  return company && checkCompanyAccess(company, actor.ownerId, actor.ownerType) ? company : null;
}

/**
 * With a company id, an employee of another company is not found. Without one, the match is on
 * `_id` alone, and the caller must then check access to the employee's company, as `withParties`
 * and `loadTaxForm` do.
 */
function findEmployee(id: unknown, companyId?: unknown): Promise<TargetEmployee | null> {
  return Employees.findOne()
    .where({ _id: id, ...(Boolean(companyId) && { companyId }) })
    .select("companyId firstName lastName email nicNumber dateOfBirth")
    .lean<TargetEmployee>();
}

async function loadPayslip(id: string | null, actor: Actor) {
  const resource = await Payrolls.findById(id, "-undo").lean<StoredPayroll>();
  if (!resource) return notFound("Bordro bulunamadı", "Payroll not found");
  const company = await companyFor(actor, resource.company);
  if (!company) return forbidden("Bu bordroya erişim yok", "No access to this payroll");
  // Passing the company that was just checked ties the employee to it, so a payroll that names
  // someone outside that company ends in a 404.
  const employee = await findEmployee(resource.employee, company._id);
  if (!employee) return NO_EMPLOYEE;
  return { viewType: "payslip" as const, resource, agentId: company.agentId, company, employee };
}

/** A document or file with its employee and company, where it has them. */
async function withParties<Resource extends DocumentRow | FileRow>(
  resource: Resource,
  viewType: ViewType,
  actor: Actor,
) {
  const employee = resource.employee
    ? await findEmployee(resource.employee, resource.company)
    : null;
  // A named employee who can't be found is refused rather than passed on as null, because
  // `protectionOptions` reads a null employee as a company target and would offer company factors
  // instead.
  if (resource.employee && !employee) {
    return notFound("Belgenin çalışanı bulunamadı", "The document's employee was not found");
  }
  // The row's own company comes first. A row with no company but an employee in company C gets C
  // here, and access to C is then checked like any other. With neither, both parties stay null and
  // no company check runs.
  const companyId = resource.company ?? employee?.companyId;
  const company = companyId ? await companyFor(actor, companyId) : null;
  if (companyId && !company) return NO_COMPANY_ACCESS;
  return { viewType, resource, agentId: actor.agentId, company, employee };
}

async function loadDocument(id: string | null, actor: Actor) {
  const visible = await buildVisibilityFilter(actor);
  // `_id` and `agentId` come after the spread, so a key of the same name in the visibility filter
  // can't replace them.
  const resource = await Documents.findOne({ ...visible, _id: id, agentId: actor.agentId }).lean();
  return resource
    ? withParties<DocumentRow>(resource, docViewType(resource.type), actor)
    : NO_DOCUMENT;
}

async function loadFile(id: string | null, actor: Actor) {
  const resource = id && (await findVisibleFile(actor, id, AVAILABLE));
  if (resource) return withParties<FileRow>(resource, "file", actor);
  // This query only picks the refusal. A file under the actor's own agent that the actor can't see
  // gives a 403, while a missing file, another agent's file or a null id gives a 404.
  return (await Files.exists({ _id: id, agentId: actor.agentId, ...AVAILABLE }))
    ? forbidden("Bu dosyaya erişim yetkin yok", "No access to this file")
    : NO_DOCUMENT;
}

async function loadPayRun(id: string | null, actor: Actor) {
  const resource = await PayRunDocuments.findById(id).lean();
  if (!resource) return notFound("Pay run bulunamadı", "Pay run not found");
  const company = await companyFor(actor, resource.company);
  // The pay run document stores both a company and an agent. They have to agree, since the link
  // takes its agent from the document while access was checked through the company.
  if (!company || !isSameId(company.agentId, resource.agentId)) return NO_COMPANY_ACCESS;
  const { agentId } = resource;
  // The view type is "document" although the kind is "payrun". The null employee leads to company
  // protection.
  return { viewType: "document" as const, resource, agentId, company, employee: null };
}

async function loadTaxForm(viewType: "p45" | "p60", employeeId: string | null, actor: Actor) {
  // The id carries no company to match against, so access is settled below, through the employee's
  // own company.
  const employee = await findEmployee(employeeId);
  if (!employee) return NO_EMPLOYEE;
  const company = await companyFor(actor, employee.companyId);
  if (!company) return forbidden("Bu çalışana erişim yok", "No access to this employee");
  return { viewType, resource: null, agentId: company.agentId, company, employee };
}

/**
 * The mapped type ties each kind to its subject, and a kind added to `PublicLinkKind` won't
 * compile until it has a loader here.
 */
const LOADERS: {
  [K in PublicLinkKind]: (id: string | null, actor: Actor) => Promise<Subjects[K] | Refused>;
} = {
  payslip: loadPayslip,
  document: loadDocument,
  file: loadFile,
  payrun: loadPayRun,
  p45: (id, actor) => loadTaxForm("p45", id, actor),
  p60: (id, actor) => loadTaxForm("p60", id, actor),
};

/** For "p45" and "p60", `resourceId` is the employee's id. A malformed id finds nothing. */
export async function loadShareTarget<Kind extends PublicLinkKind>(wanted: {
  kind: Kind;
  resourceId: unknown;
  userId: AnyId;
}): Promise<ShareTarget<Kind> | Refused> {
  const { kind, resourceId, userId } = wanted;
  const actor = await resolveActor(userId);
  if (!actor) return NO_ACTOR;
  // At run time `kind` can be any string. `hasOwn` also turns away inherited names such as
  // "toString", which a plain lookup would find.
  if (!Object.hasOwn(LOADERS, kind)) return BAD_KIND;
  const id = resourceId instanceof Types.ObjectId ? resourceId.toHexString() : resourceId;
  // A malformed id becomes null because the raw value could make Mongoose throw a cast error
  // instead of finding nothing.
  const subject = await LOADERS[kind](isRecordId(id) ? id : null, actor);
  if (subject instanceof Refused) return subject;
  const sharer = { userId: actor.ownerId, userType: actor.ownerType, agentId: actor.agentId };
  return { ...subject, kind, actor: sharer };
}

/** Whose details can protect a target. */
export interface Protectable {
  employee: EmployeeDetails | null;
  company: CompanyDetails | null;
}

/**
 * An employee takes precedence even when a company is present. If no method fits the employee, the
 * list is empty and the mode remains "employee", with no fallback to the company.
 */
export function protectionOptions({ employee, company }: Protectable): ProtectionOptions {
  if (!employee) return { mode: "company", options: companyFactorOptions(company) };
  const methods = employeeMethods(employee);
  // Without its last letter, an NI number opens a link but can't be a PDF's password. The desktop asks once for both.
  const offersOnlyDob = methods.includes("dob") && lacksNiSuffix(employee.nicNumber);
  // With a date of birth and an NI number like "AB123456", the result is just ["dob"]. With that
  // number and no "dob" method, the list is left as it is.
  return { mode: "employee", methods: offersOnlyDob ? ["dob"] : methods };
}

/** A loaded target, or one built from a P45 or P60 snapshot. */
export interface LinkTarget extends Pick<NewLink, "kind" | "viewType" | "agentId" | "employee"> {
  resource: { _id: AnyId };
  company: (CompanyDetails & { _id: AnyId }) | null;
}

/** Throws a `LinkError` if the target can't be protected as asked. */
export function createLinkFor(target: LinkTarget, choices: LinkChoices): Promise<CreatedLink> {
  const { kind, viewType, resource, agentId, company, employee } = target;
  const ids = { resourceId: resource._id, agentId, companyId: company?._id };
  // The target's fields follow `choices`, so they win over any of the same name there. `companyId`
  // is undefined when the target has no company.
  return createLink({ ...choices, kind, viewType, ...ids, company, employee });
}
