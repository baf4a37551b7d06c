import { employeesAPI } from "../api/services/employees.ts";
import { type DirectorToSettle, directorToSettle } from "../directorToSettle.ts";
import { reloadTaxRates } from "../taxConfig/taxConfig.ts";
import { useLoad } from "./useLoad.ts";

async function read(companyId: string, startYear: number): Promise<DirectorToSettle[]> {
  const [{ data }, rates] = await Promise.all([
    employeesAPI.getForPayRun(companyId),
    reloadTaxRates(),
  ]);
  return data.flatMap((row) => directorToSettle(row, startYear, rates) ?? []);
}

/**
 * The directors whose National Insurance of a tax year isn't settled, unless they are paid again. This reads the payrolls of the whole
 * company, so ask only where it matters. Empty until the answer comes, and if none does.
 */
export function useOpenDirectorYears(
  companyId: string,
  startYear: number,
  isAsked: boolean,
): readonly DirectorToSettle[] {
  const { data } = useLoad(() => read(companyId, startYear), [companyId, startYear], {
    enabled: isAsked,
  });
  return (isAsked && data) || [];
}
