import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";

/** The company decides the role step and the health check. A wizard still works if it can't be loaded. */
export function useCompany(companyId: string) {
  const load = useLoad(() => companiesAPI.getById(companyId), [companyId]);
  return { company: load.data?.data, isLoading: load.status === "loading" };
}
