import { useGetPendingOwnersQuery } from "../../features/mobileAccess/mobileAccessApi.ts";
import { useGetSupportSummaryQuery } from "../../features/support/supportApi.ts";
import { useGetTransferStatsQuery } from "../../features/transfers/transfersApi.ts";
import { SUMMARY_POLLING } from "../../shared/api/baseApi.ts";
import type { BadgeCounts } from "./menu.ts";

/** A summary that failed counts as 0, so that no badge shows an old figure. */
export function useBadgeCounts(): BadgeCounts {
  const tickets = useGetSupportSummaryQuery(undefined, SUMMARY_POLLING);
  const transfers = useGetTransferStatsQuery(undefined, SUMMARY_POLLING);
  const owners = useGetPendingOwnersQuery({}, SUMMARY_POLLING);
  const { unread = 0 } = (tickets.error ? undefined : tickets.data) ?? {};
  const { adminQueue = 0, stuck = 0 } = (transfers.error ? undefined : transfers.data) ?? {};
  const { total = 0 } = (owners.error ? undefined : owners.data) ?? {};
  return { support: unread, transfers: adminQueue + stuck, owners: total };
}
