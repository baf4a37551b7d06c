/**
 * A row can name another company that employs its worker. That name was looked up for the user who mapped the
 * file, so other users see it only if they have access to that company too.
 */
import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { buildCompanyScopeFilter } from "../../../core/access/companyAccess.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import type { ImportContext } from "../importContext.ts";

export type RowForReader = <Row extends { issues?: ImportIssue[] }>(row: Row) => Row;

export async function rowsForReader({ userId, userType }: ImportContext): Promise<RowForReader> {
  const scope = buildCompanyScopeFilter(userId, userType);
  const known = new Set<unknown>(await Companies.distinct("companyName", scope));
  const isTold = ({ params }: ImportIssue) => !params?.["company"] || known.has(params["company"]);
  return (row) => ({
    ...row,
    ...(row.issues && {
      issues: row.issues.map((issue) => (isTold(issue) ? issue : { ...issue, params: {} })),
    }),
  });
}
