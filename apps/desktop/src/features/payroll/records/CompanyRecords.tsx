import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { flatRecords } from "./payrollRecords.ts";
import { type RecordPage, RecordsTable } from "./RecordsTable.tsx";

/** `run` is the key of one pay run; without it all of the company's payrolls are listed. */
type Props = { companyId: string; run?: string; version?: unknown };

export function CompanyRecords({ companyId, run, version }: Props) {
  async function loadPage(query: { page: number; limit: number }): Promise<RecordPage> {
    const { data, pagination } = await payrollAPI.getByCompany(companyId, { ...query, run });
    return {
      records: flatRecords(data.payrolls),
      total: pagination.totalPayrolls,
      company: data.company,
    };
  }
  return <RecordsTable key={`${companyId} ${run}`} loadPage={loadPage} version={version} />;
}
