import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { History } from "lucide-react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { logsAPI } from "../../../shared/api/services/account.ts";
import { LOCALES } from "../../../shared/formats/dates.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { actorOf } from "../../activity/logTitle.ts";
import { texts } from "../texts.ts";
import { renderActivityTitle } from "./activityTitle.ts";

const TIME: Intl.DateTimeFormatOptions = {
  day: "2-digit",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
};

/** A new `version` loads the list again. */
export function ActivityCard({ companyId, version }: { companyId: string; version: unknown }) {
  const t = useT(texts);
  const logs = useLoad(
    async () => (await logsAPI.getByCompany(companyId, { page: 1, limit: 10 })).data.logs,
    [companyId],
    { view: version },
  );
  return (
    <Card flush title={t("companyDetails.activity.title")}>
      <DataView
        data={logs.data}
        error={serverErrorText(logs.error, t)}
        onRetry={logs.reload}
        empty={<EmptyState compact icon={History} title={t("companyDetails.activity.none")} />}
      >
        {(rows) => (
          <ol className="divide-y">
            {rows.map((log) => (
              <li key={log._id} className="px-5 py-2">
                <p
                  className="truncate text-sm font-medium"
                  title={renderActivityTitle(log, t.language)}
                >
                  {renderActivityTitle(log, t.language)}
                </p>
                <p className="truncate text-xs text-muted">
                  {[
                    actorOf(log, t),
                    new Date(log.createdAt).toLocaleString(LOCALES[t.language], TIME),
                  ]
                    .filter(Boolean)
                    .join(" · ")}
                </p>
              </li>
            ))}
          </ol>
        )}
      </DataView>
    </Card>
  );
}
