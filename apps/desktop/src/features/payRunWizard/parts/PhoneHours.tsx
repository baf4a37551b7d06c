import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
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
  /** The employee whose payment is open. Without one, everybody's takes the hours. */
  openId?: string;
}

function ReplacedExtras({ run, people }: Pick<Props, "run"> & Pick<PhoneImport, "people">) {
  const t = useT(texts);
  const replaced = replacedExtras(run.importedRows, people);
  if (replaced.length === 0) return null;
  const names = replaced.map(({ name, pounds }) => `${name} (${formatMoney(pounds)})`);
  return (
    <Banner tone="warning">{t("phoneHours.replaces", { names: firstNames(names, t) })}</Banner>
  );
}

/** Opens the preview of hours from the phone, and gives them to the run. */
export function UsePhoneHours({ run, phoneImport, openId }: Props) {
  const t = useT(texts);
  const [isOpen, setOpen] = useState(false);
  const [isForOne, setForOne] = useState(openId !== undefined);
  const { people } = phoneImport;
  const isMeant = ({ employeeId }: { employeeId: string }) => !isForOne || employeeId === openId;
  const open = people.find(({ employeeId }) => employeeId === openId);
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
          notice={
            <>
              {open && people.length > 1 && (
                <Checkbox
                  label={t("phoneHours.onlyFor", { name: open.name })}
                  checked={isForOne}
                  onChange={setForOne}
                />
              )}
              <ReplacedExtras run={run} people={people.filter(isMeant)} />
            </>
          }
          applyImport={(imported, source) =>
            run.applyImport(imported.filter(isMeant), { ...source, isForOne })
          }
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
