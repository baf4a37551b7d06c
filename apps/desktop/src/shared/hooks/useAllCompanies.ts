import { companiesAPI } from "../api/services/companies.ts";
import { useAppSelector } from "../state/hooks.ts";
import { useLoad } from "./useLoad.ts";

const QUERY = { page: 1, limit: 1_000, status: "active" } as const;

/** Every active company, for pickers. Until they arrive, and if the request fails, the store's one page. */
export function useAllCompanies(enabled = true) {
  const stored = useAppSelector((state) => state.companies.companies);
  const { data } = useLoad((signal) => companiesAPI.getAll(QUERY, { signal }), [], { enabled });
  return data?.data ?? stored;
}
