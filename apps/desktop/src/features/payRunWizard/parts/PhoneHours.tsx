import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useState } from "react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { PhoneHoursDrawer } from "../../hoursImport/ImportHoursDrawer.tsx";
import type { PhoneImport } from "../payment/phoneHours.ts";
import { replacedExtras } from "../run/severalImports.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";
import { firstNames } from "./firstNames.ts";

interface Props {
  run: PayrollRun;
  phoneImport: PhoneImport;
}

function ReplacedExtras({ run, phoneImport }: Props) {
  const t = useT(texts);
  const replaced = replacedExtras(run.importedRows, phoneImport.people);
  if (replaced.length === 0) return null;
  const names = replaced.map(({ name, pounds }) => `${name} (${formatMoney(pounds)})`);
  return (
    <Banner tone="warning">{t("phoneHours.replaces", { names: firstNames(names, t) })}</Banner>
  );
}

/** Opens the preview of hours from the phone, and gives them to the run. */
export function UsePhoneHours({ run, phoneImport }: Props) {
  const t = useT(texts);
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button size="sm" onClick={() => setOpen(true)}>
        {t("phoneHours.review")}
      </Button>
      {isOpen && (
        <PhoneHoursDrawer
          companyId={run.companyId}
          paymentDate={run.paymentDate}
          phoneImport={phoneImport}
          notice={<ReplacedExtras run={run} phoneImport={phoneImport} />}
          applyImport={run.applyImport}
          notAdded={run.notAdded}
          onRecordsChanged={run.refresh}
          onDiscarded={run.phoneHours.reload}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

/** Without the hours from the phone, nobody would be warned of them. */
export function PhoneHoursProblem({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  if (!run.phoneHours.error) return null;
  return (
    <Banner
      tone="warning"
      actions={
        <Button size="sm" onClick={run.phoneHours.reload}>
          {t("common.retry")}
        </Button>
      }
    >
      {t("phoneHours.failed")}
    </Banner>
  );
}
