/** The import of earlier pay over HTTP: the same text is sent to be checked, and again to be saved. */
import type { holidayApi } from "@quorvex/contracts/api/holiday";
import type { HistoryImport } from "@quorvex/contracts/holiday";
import { callerId, companyOf } from "../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { refused } from "../../platform/requests/refused.ts";
import { routeHandler, type RouteRequest } from "../../platform/requests/routes.ts";
import { HistoryError } from "./history/historyErrors.ts";
import { importHistory as importFile } from "./history/importHistory.ts";

/** Returns a `HistoryError` instead of throwing it. */
async function importSent(
  req: RouteRequest<typeof holidayApi.importHistory>,
): Promise<HistoryImport | HistoryError> {
  const { csv, apply } = req.body;
  try {
    // Anything but text becomes "", which `readHistory` refuses as empty. Only the boolean `true`
    // saves; any other value means a check.
    return await importFile({
      company: companyOf(req),
      csv: typeof csv === "string" ? csv : "",
      apply: apply === true,
      userId: callerId(req),
    });
  } catch (error) {
    // Only refusals of the file are turned into a result. Other failures pass on to
    // `routeHandler`, so they aren't reported as mistakes in the file.
    if (error instanceof HistoryError) return error;
    throw error;
  }
}

export const importHistory = routeHandler<typeof holidayApi.importHistory>(
  "holidayController importHistory",
  async (req, res) => {
    const result = await importSent(req);
    if (result instanceof HistoryError) {
      const { refusal, params } = result;
      // For HOLIDAY_HISTORY_INVALID the params are the whole result of the check, so the client
      // gets the row errors just as it does from a check.
      return refused(refusal.status, refusal, params ? { data: params } : {});
    }
    const { saved, employees, sha256 } = result;
    // A check has `saved` 0 and isn't logged. The entry is made after `importFile` has finished,
    // so its number of weeks is what was written.
    if (saved > 0) {
      const { _id, companyName } = companyOf(req);
      await auditLog({
        req,
        action: ACTIONS.PAYROLL_HOLIDAY_HISTORY_IMPORTED,
        entity: { type: "Company", id: _id, name: companyName },
        companyId: _id,
        meta: { weeks: saved, employees, sha256 },
      });
    }
    return res.json({ success: true, data: result });
  },
);
