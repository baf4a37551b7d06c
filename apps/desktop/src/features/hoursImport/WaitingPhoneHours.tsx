import { ukToday } from "@quorvex/rules/calendar/days";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Smartphone } from "lucide-react";
import { useState } from "react";
import { timesheetImportsAPI } from "../../shared/api/services/hours.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { dataOf } from "../../shared/state/lists.ts";
import { texts } from "./texts.ts";

const MOST_NAMES = 5;

interface Props {
  companyId: string;
  /** Looked up again whenever this changes: a new or a discarded pay run changes what waits. */
  version: unknown;
}

/** Says on the Payroll page that the employer entered hours which no pay run has used. */
export function WaitingPhoneHours({ companyId, version }: Props) {
  const t = useT(texts);
  const [today] = useState(ukToday);
  const waiting = useLoad(
    () => dataOf(timesheetImportsAPI.discoverMobile(companyId, today)),
    [companyId, today],
    { view: version },
  );
  const { items = [], earlier = [] } = waiting.data ?? {};
  const people = [...earlier, ...items].flatMap((one) => one.people);
  const names = [...new Map(people.map(({ employeeId, name }) => [employeeId, name])).values()];
  const more = names.length - MOST_NAMES;
  if (waiting.error) {
    return (
      <Banner
        tone="warning"
        actions={
          <Button size="sm" onClick={waiting.reload}>
            {t("common.retry")}
          </Button>
        }
      >
        {t("timesheetImport.phone.failed")}
      </Banner>
    );
  }
  if (names.length === 0) return null;
  return (
    <Banner icon={Smartphone} title={t("timesheetImport.phone.waiting", { count: names.length })}>
      {names.slice(0, MOST_NAMES).join(", ")}
      {more > 0 && ` ${t("timesheetImport.phone.more", { count: more })}`}
    </Banner>
  );
}
