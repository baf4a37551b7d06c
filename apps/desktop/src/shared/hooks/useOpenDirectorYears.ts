import { type OpenDirectorYear, openDirectorYear } from "@quorvex/rules/pay/directorSettlement";
import { idText } from "@quorvex/rules/rti/fieldText";
import { employeesAPI } from "../api/services/employees.ts";
import { fullName } from "../formats/names.ts";
import { reloadTaxRates } from "../taxConfig/taxConfig.ts";
import { useLoad } from "./useLoad.ts";

export interface DirectorToSettle extends OpenDirectorYear {
  id: string;
  name: string;
  hasLeft: boolean;
  leavingDateReported: boolean;
}

async function read(companyId: string, startYear: number): Promise<DirectorToSettle[]> {
  const [{ data }, rates] = await Promise.all([
    employeesAPI.getForPayRun(companyId),
    reloadTaxRates(),
  ]);
  return data.flatMap((row) => {
    const open = openDirectorYear(row, startYear, rates);
    if (!open) return [];
    const { leavingDetails, leavingDateReported = false } = row;
    const hasLeft = leavingDetails?.status === true;
    return { ...open, id: idText(row._id), name: fullName(row), hasLeft, leavingDateReported };
  });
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
