import type { Json } from "@quorvex/contracts/api/route";
import type { ListedPayRun } from "@quorvex/contracts/payRunViews";
import { idText } from "@quorvex/rules/rti/fieldText";
import { payrollAPI } from "../../shared/api/services/payroll.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useLiveReload } from "../../shared/realtime/useLive.ts";

const NEWEST_BATCHES = 200;

/** The company's newest runs for the banner, one tax year's runs for the list, and the runs being made again. */
export function usePayrollData(companyId: string, taxYear: number) {
  const newest = useLoad(
    async () => (await payrollAPI.getBatches(companyId, { limit: NEWEST_BATCHES })).data,
    [companyId],
  );
  const ofYear = useLoad(
    async () => (await payrollAPI.getRunsOfYear(companyId, { taxYear })).data,
    [companyId, taxYear],
  );

  const kept = useLoad(
    async () => (await payrollAPI.getKeptRuns(companyId)).data.runs,
    [companyId],
  );

  function reload() {
    newest.reload();
    ofYear.reload();
    kept.reload();
  }
  useLiveReload(
    "submission:update",
    reload,
    (event) => event.type === "fps" && event.companyId === companyId,
  );

  function patch(id: string, changes: Partial<Json<ListedPayRun>>) {
    newest.setData((data) => ({
      ...data,
      batches: data.batches.map((batch) =>
        idText(batch._id) === id ? { ...batch, ...changes } : batch,
      ),
    }));
    const { submissionStatus: status } = changes;
    if (!status) return;
    ofYear.setData((data) => ({
      ...data,
      runs: data.runs.map((run) => (run._id === id ? { ...run, status } : run)),
    }));
  }

  return { newest, ofYear, kept, reload, patch };
}
