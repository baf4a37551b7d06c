import { Banner } from "@quorvex/ui/Banner";
import { Smartphone } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import { PhoneHoursProblem, UsePhoneHours } from "../parts/PhoneHours.tsx";
import { shortRange } from "../payment/shortRange.ts";
import type { PhoneImport } from "../payment/phoneHours.ts";
import { rowSelectable } from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { type T, texts } from "../texts.ts";

const MOST_NAMES = 5;

function namesText(people: PhoneImport["people"], t: T): string {
  const names = people.slice(0, MOST_NAMES).map(({ name, hours }) => `${name} (${hours})`);
  const more = people.length - names.length;
  return names.join(", ") + (more > 0 ? ` ${t("phoneHours.more", { count: more })}` : "");
}

function PhoneHoursNote({ run, phoneImport }: { run: PayrollRun; phoneImport: PhoneImport }) {
  const t = useT(texts);
  // A leaver can be ticked, and then takes them.
  const payable = new Set(run.candidates.filter(rowSelectable).map(({ id }) => id));
  const people = phoneImport.people.filter(({ employeeId }) => payable.has(employeeId));
  const blocked = phoneImport.people.filter(({ employeeId }) => !payable.has(employeeId));
  const { start = "", end = "" } = phoneImport.period;
  return (
    <Banner
      icon={Smartphone}
      tone="warning"
      title={t("phoneHours.title", { count: phoneImport.people.length })}
      actions={<UsePhoneHours run={run} phoneImport={phoneImport} />}
    >
      {people.length > 0 && (
        <p>
          {t("phoneHours.text", { range: shortRange(start, end), names: namesText(people, t) })}
        </p>
      )}
      {blocked.length > 0 && <p>{t("phoneHours.blocked", { names: namesText(blocked, t) })}</p>}
    </Banner>
  );
}

/** Says on step 1 which hours the employer entered on the phone for this payday, and the run doesn't have yet. */
export function PhoneHoursNotes({ run }: { run: PayrollRun }) {
  const used = new Set(
    [...run.importedRows.values()].map(({ timesheetImportId }) => timesheetImportId),
  );
  const unused = run.phoneImports.filter(({ importId }) => !used.has(importId));
  return (
    <>
      <PhoneHoursProblem run={run} />
      {unused.map((one) => (
        <PhoneHoursNote key={one.importId} run={run} phoneImport={one} />
      ))}
    </>
  );
}
