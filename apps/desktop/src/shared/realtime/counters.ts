/** The sidebar's two live counters. */
import { companyTransfersApi } from "@quorvex/contracts/api/companyTransfers";
import { requestsApi } from "@quorvex/contracts/api/requests";
import { useEffect } from "react";
import { call } from "../api/client.ts";
import { useLoad } from "../hooks/useLoad.ts";
import { combine, listen, type Unsubscribe } from "../observable.ts";
import { realtime } from "./realtime.ts";
import { afterEachBurst } from "./useLive.ts";

/** The transfer and request pages send these on `window` after a change of their own. */
export const TRANSFERS_CHANGED_EVENT = "qv:transfers-changed";
export const REQUESTS_CHANGED_EVENT = "qv:requests-changed";

interface Counter {
  load: (signal: AbortSignal) => Promise<number>;
  subscribe: (trigger: () => void) => Unsubscribe;
}

const TRANSFER_ACTIONS: Counter = {
  load: async (signal) => (await call(companyTransfersApi.summary, { signal })).data.actionCount,
  subscribe: (trigger) =>
    combine(
      realtime.on("transfer:update", trigger),
      realtime.onNotification(trigger),
      listen(window, TRANSFERS_CHANGED_EVENT, trigger),
    ),
};

/** Requests have no live event of their own: each change from the phone app raises an inbox item. */
const OPEN_REQUESTS: Counter = {
  load: async (signal) => (await call(requestsApi.counts, { signal })).data.open,
  subscribe: (trigger) =>
    combine(realtime.onNotification(trigger), listen(window, REQUESTS_CHANGED_EVENT, trigger)),
};

/** A failed load keeps the previous count. */
function useCounter({ load, subscribe }: Counter, enabled: boolean): number {
  const { data, reload } = useLoad(load, [], { enabled });
  useEffect(
    () => (enabled ? afterEachBurst(reload, subscribe) : undefined),
    [enabled, reload, subscribe],
  );
  return data ?? 0;
}

/** Transfers that wait for the person's own step. Without `canSeeTransfers` it is 0 and never loaded. */
export function useTransferActionCount(canSeeTransfers: boolean): number {
  return useCounter(TRANSFER_ACTIONS, canSeeTransfers);
}

export function useOpenRequestCount(): number {
  return useCounter(OPEN_REQUESTS, true);
}
