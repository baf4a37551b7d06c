import { getDiscovered } from "../../api/links";
import { useQuery } from "../../hooks/useQuery";

export const DISCOVERED_KEY = "links:discovered";

/** The first unlinked employee record that has the account's e-mail address. */
export function useNewJob() {
  const query = useQuery(DISCOVERED_KEY, getDiscovered);
  return { ...query, candidate: query.data?.items[0] };
}
