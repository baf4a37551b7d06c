/** Company transfers, which the admin API reads from the main API. */
import type { AdminTransferStats } from "../../companyTransferViews.ts";
import { route, type Success } from "../route.ts";

export const adminTransfersApi = {
  stats: route("GET", "/transfers/stats").typed<{ response: Success<AdminTransferStats> }>(),
};
