import type { Json } from "@quorvex/contracts/api/route";
import type { KeptPayRunSummary } from "@quorvex/contracts/keptPayRun";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { useNavigate } from "react-router";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { formatLongDate } from "../../../shared/formats/dates.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { RunPeople } from "../RunPeople.tsx";
import { texts } from "../texts.ts";

type Kept = Json<KeptPayRunSummary>;

interface Props {
  companyId: string;
  runs: readonly Kept[];
  onChanged: () => void;
}

/** The runs that were discarded to be made again, while the new run isn't stored yet. */
export function KeptRuns({ companyId, runs, onChanged }: Props) {
  const t = useT(texts);
  const navigate = useNavigate();
  const confirm = useConfirm();
  const forget = useAction(async ({ _id, payDate }: Kept) => {
    const date = formatLongDate(payDate, t.language);
    const isWanted = await confirm({
      danger: true,
      title: t("again.forgetTitle"),
      message: t("again.forgetText", { date }),
      confirmLabel: t("again.forget"),
    });
    if (!isWanted) return;
    await payrollAPI.forgetKeptRun(companyId, _id);
    onChanged();
  });
  return runs.map((run) => (
    <Banner
      key={run._id}
      tone="warning"
      title={t("again.waiting", { date: formatLongDate(run.payDate, t.language) })}
      actions={
        <>
          <Button size="sm" disabled={forget.pending} onClick={() => forget.attempt(run)}>
            {t("again.forget")}
          </Button>
          <Button
            size="sm"
            variant="primary"
            onClick={() => void navigate(`/payroll/${companyId}/new?again=${run._id}`)}
          >
            {t("again.continue")}
          </Button>
        </>
      }
    >
      <RunPeople names={run.names} count={run.count} />. {t("again.waitingText")}
    </Banner>
  ));
}
