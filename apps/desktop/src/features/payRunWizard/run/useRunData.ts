import { companiesApi } from "@quorvex/contracts/api/companies";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import type { DataOf } from "@quorvex/contracts/api/route";
import { ADDITIONAL_FIELD_KEYS, type AdditionalFieldKey } from "@quorvex/rules/pay/salaryInputs";
import { toast } from "@quorvex/ui/toast.ts";
import { toFailure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { dashboardAPI } from "../../../shared/api/services/office.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../../shared/state/hooks.ts";
import { getPayrollCreateEmployees } from "../../../shared/state/slices/employeeActions.ts";
import { fetchPayrollFields, selectPayrollFields } from "../../../shared/state/slices/payroll.ts";
import { reloadTaxRates } from "../../../shared/taxConfig/taxConfig.ts";
import type { Facts } from "../payment/runRow.ts";
import { withShownNames } from "../payment/shownNames.ts";
import { texts } from "../texts.ts";

export interface RunData {
  employees: readonly Facts[];
  rates: TaxYearRates;
  company: DataOf<typeof companiesApi.get>;
  /** The company's paydays without a pay run, earliest first; null if they couldn't be read. */
  paydays: readonly Day[] | null;
  /** The extra pay items that a row can be given. */
  additionalFields: readonly AdditionalFieldKey[];
}

/** Loads everything that a run is calculated from. */
export function useRunData(companyId: string) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const storedFields = useAppSelector(selectPayrollFields);
  const fetchEmployees = async () =>
    withShownNames(await dispatch(getPayrollCreateEmployees(companyId)).unwrap());

  const fetchCompany = async () => (await companiesAPI.getById(companyId)).data;

  async function fetchAdditionalFields() {
    const fields = storedFields ?? (await dispatch(fetchPayrollFields()).unwrap()).payrollFields;
    return ADDITIONAL_FIELD_KEYS.filter(
      (key) => fields?.additionalFields.some(({ id }) => id === key) ?? true,
    );
  }

  const load = useLoad(async (): Promise<RunData> => {
    const [employees, rates, company, additionalFields, paydays] = await Promise.all([
      fetchEmployees(),
      reloadTaxRates(),
      fetchCompany(),
      fetchAdditionalFields(),
      dashboardAPI.paydays(companyId).then(
        ({ data }) => data.paydays,
        () => null,
      ),
    ]);
    return { employees, rates, company, additionalFields, paydays };
  }, [companyId]);

  /** Reads the records and the rates again. If that fails the old ones stay, and the server still checks every figure. */
  async function refresh(): Promise<readonly Facts[] | null> {
    try {
      const [employees, rates, company] = await Promise.all([
        fetchEmployees(),
        reloadTaxRates(),
        fetchCompany(),
      ]);
      load.setData((data) => ({ ...data, employees, rates, company }));
      return employees;
    } catch (error) {
      const isNoLongerTheirs = toFailure(error).statusCode === 403;
      toast.error(isNoLongerTheirs ? t("clientMoved") : serverErrorText(error, t));
      return null;
    }
  }

  return { load, refresh };
}
