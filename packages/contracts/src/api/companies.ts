/** `/companies`: an account's companies, their status and their settings. */
import type { Company, CompanyDetails, CompanyStatus, CompanyType } from "../company.ts";
import type { CeaseReason } from "../finalSubmission.ts";
import type { NiAssociationView } from "../niAggregation.ts";
import type { Day } from "../payPeriod.ts";
import {
  type PagePosition,
  type PageQuery,
  route,
  type Success,
  type SuccessMessage,
} from "./route.ts";

export interface CompanyRow extends Company {
  /** Active employees. */
  employeeSize: number;
  /** At most five. */
  directorNames: string[];
}

export interface CompanyListQuery extends PageQuery {
  /** Matches name, company number or city. */
  search?: string;
  companyType?: CompanyType;
  /** Default "active". "inactive" lists deactivated companies, never removed ones. */
  status?: CompanyStatus;
}

export interface CompanyInput extends CompanyDetails<string> {
  /** An empty string keeps the stored password. */
  agentGatewayPassword?: string;
  agentGatewayPasswordClear?: boolean;
}

export interface CompanyRemoval {
  companyId: string;
  status: "inactive";
  deletedAt: string;
  affectedEmployees: number;
}

export interface CompanyStatusView {
  _id: string;
  status: CompanyStatus;
  disabledAt: string | null;
  disabledBy: string | null;
}

export interface SchemeCeasedView {
  _id: string;
  schemeCeased: { status: boolean; date: Day | null; reason: CeaseReason | null };
}

export type SchemeReliefMethod = "net_pay" | "relief_at_source";

export interface PensionSchemeView {
  reliefMethod: SchemeReliefMethod | null;
  canEdit: boolean;
}

export const companiesApi = {
  list: route("GET", "/companies").typed<{
    query: CompanyListQuery;
    response: Success<CompanyRow[]> & { pagination: PagePosition & { totalCompanies: number } };
  }>(),
  /** Agents only. */
  create: route("POST", "/companies").typed<{
    body: CompanyInput;
    response: Success<Company> & SuccessMessage;
  }>(),
  get: route("GET", "/companies/:companyId").typed<{
    response: Success<
      Company & {
        agentGatewayPasswordSet: boolean;
        /** An FPS or an EPS has told HMRC, in the same tax year, that the PAYE scheme ceased. */
        isEndReported: boolean;
        /** An open transfer brings this agent another record of the same PAYE scheme. */
        isArrivingAgain: boolean;
      }
    >;
  }>(),
  update: route("PUT", "/companies/:companyId").typed<{
    body: CompanyInput;
    response: Success<Company> & SuccessMessage;
  }>(),
  /** Removes the company and its employees. Only the owning agent may. */
  remove: route("DELETE", "/companies/:companyId").typed<{
    body: { reason?: string };
    response: Success<CompanyRemoval> & SuccessMessage;
  }>(),
  setStatus: route("PUT", "/companies/:companyId/status").typed<{
    body: { status: CompanyStatus };
    response: Success<CompanyStatusView>;
  }>(),
  setSchemeCeased: route("PUT", "/companies/:companyId/scheme-ceased").typed<{
    body: { status?: true; date: Day; reason?: CeaseReason | null };
    response: Success<SchemeCeasedView> & SuccessMessage;
  }>(),
  resetSchemeCeased: route("DELETE", "/companies/:companyId/scheme-ceased").typed<{
    response: Success<SchemeCeasedView> & SuccessMessage;
  }>(),
  pensionScheme: route("GET", "/companies/:companyId/pension-scheme").typed<{
    response: Success<PensionSchemeView>;
  }>(),
  setPensionScheme: route("PUT", "/companies/:companyId/pension-scheme").typed<{
    body: { reliefMethod: SchemeReliefMethod };
    response: Success<PensionSchemeView>;
  }>(),
  niAssociation: route("GET", "/companies/:companyId/ni-association").typed<{
    response: Success<NiAssociationView>;
  }>(),
  setNiAssociation: route("PUT", "/companies/:companyId/ni-association").typed<{
    body: { companyIds: string[] };
    response: Success<NiAssociationView>;
  }>(),
};
