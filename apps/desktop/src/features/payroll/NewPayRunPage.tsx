import type { Day } from "@quorvex/contracts/payPeriod";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { useLocation, useNavigate, useParams, useSearchParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { payrollAPI } from "../../shared/api/services/payroll.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { CreatePayroll } from "../payRunWizard/CreatePayroll.tsx";
import { KeptRuns } from "./banner/KeptRuns.tsx";
import { texts } from "./texts.ts";

export default function NewPayRunPage() {
  const t = useT(texts);
  const navigate = useNavigate();
  const { companyId = "" } = useParams();
  /** The discarded run that is made again. */
  const keptId = useSearchParams()[0].get("again") ?? "";
  const arrived = useLocation().state as { payday?: Day } | null;
  const company = useLoad(() => companiesAPI.getById(companyId), [companyId]).data?.data;
  const kept = useLoad(() => payrollAPI.getKeptRun(companyId, keptId), [companyId, keptId], {
    enabled: keptId !== "",
  });
  const waiting = useLoad(
    async () => (await payrollAPI.getKeptRuns(companyId)).data.runs,
    [companyId, keptId],
    { enabled: keptId === "" },
  );
  const toPayroll = () => void navigate(`/payroll/${companyId}`);
  if (keptId && !kept.data)
    return (
      <Page>
        <PageHeader
          title={t("payroll.newRun")}
          description={company?.companyName}
          back={{ label: t("payroll.title"), onClick: toPayroll }}
        />
        <Card flush>
          <DataView
            data={undefined}
            error={serverErrorText(kept.error, t, t("again.notFound"))}
            onRetry={kept.reload}
          >
            {() => null}
          </DataView>
        </Card>
      </Page>
    );
  return (
    <CreatePayroll
      key={keptId}
      companyId={companyId}
      companyName={company?.companyName}
      again={kept.data?.data}
      duePayday={arrived?.payday}
      renderNotice={(refresh) =>
        // It can't be made any more after a later run for the same people.
        !keptId && (
          <KeptRuns
            companyId={companyId}
            runs={waiting.data ?? []}
            onChanged={() => {
              waiting.reload();
              refresh();
            }}
          />
        )
      }
      onClose={toPayroll}
    />
  );
}
