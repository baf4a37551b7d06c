/** `/logs`: the audit log, newest row first. */
import type { OwnerType, TeamMember } from "../account.ts";
import type { AuditCategory, AuditRow } from "../auditLog.ts";
import type { Company } from "../company.ts";
import { type PagePosition, type PageQuery, route, type Success } from "./route.ts";

export interface LogRow extends AuditRow {
  _id: string;
}

interface NamedPerson {
  _id: string;
  firstName?: string;
  lastName?: string;
  email?: string;
}

/** Names in place of ids; null if the record is gone or the company has moved to another agent. */
export interface LogNames {
  /** `type` is missing in the statistics. */
  agentId?: (NamedPerson & { type?: OwnerType }) | null;
  teamId?: { _id: string; email?: string; employeeId?: NamedPerson | null } | null;
  companyId?: { _id: string; companyName?: string } | null;
}

export type NamedLogRow = Omit<LogRow, keyof LogNames> & LogNames;

export interface LogPage<Row = LogRow> {
  logs: Row[];
  pagination: PagePosition & { totalLogs: number };
}

export interface LogStats {
  totalLogs: number;
  /** Counts by category. */
  logsByType: { _id: string; count: number }[];
  /** Counts of the ten most frequent actions. */
  logsByTitle: { _id: string; count: number }[];
  recentLogs: NamedLogRow[];
}

export interface LogQuery extends PageQuery {
  /** ISO instants, both inclusive. */
  startDate?: string;
  endDate?: string;
}

export const logsApi = {
  list: route("GET", "/logs").typed<{
    /** `logTitle` is an action. */
    query: LogQuery & { logType?: AuditCategory; logTitle?: string };
    response: Success<LogPage<NamedLogRow>>;
  }>(),
  stats: route("GET", "/logs/stats").typed<{ response: Success<LogStats> }>(),
  ofCompany: route("GET", "/logs/company/:companyId").typed<{
    query: LogQuery;
    response: Success<
      LogPage & { company: Pick<Company, "_id" | "companyName" | "companyType" | "status"> }
    >;
  }>(),
  ofTeamMember: route("GET", "/logs/team/:teamId").typed<{
    query: LogQuery & { category?: AuditCategory; action?: string };
    response: Success<
      LogPage & { teamMember: Pick<TeamMember, "_id" | "email" | "status" | "agentId"> }
    >;
  }>(),
};
