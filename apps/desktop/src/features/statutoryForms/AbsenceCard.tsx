import { IconButton } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { Trash2 } from "lucide-react";
import { useState } from "react";
import { formatMoney, formatPence } from "../../shared/formats/money.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { type AbsenceBreakdown, type AbsenceDraft, absenceProblem, aweText } from "./sickForm.ts";
import { texts } from "./texts.ts";

const MONDAY_FIRST = [1, 2, 3, 4, 5, 6, 0];

interface WeekdaysProps {
  label: string;
  value: readonly number[];
  onChange: (weekdays: number[]) => void;
}

export function Weekdays({ label, value, onChange }: WeekdaysProps) {
  const names = useT(texts)("weekdays");
  return (
    <fieldset>
      <legend className="mb-1.5 text-sm font-medium">{label}</legend>
      <div className="flex flex-wrap gap-x-5 gap-y-1">
        {MONDAY_FIRST.map((day) => (
          <Checkbox
            key={day}
            label={names[day] ?? ""}
            checked={value.includes(day)}
            onChange={(on) =>
              onChange(
                on
                  ? [...value, day].toSorted((a, b) => a - b)
                  : value.filter((other) => other !== day),
              )
            }
          />
        ))}
      </div>
    </fieldset>
  );
}

function Breakdown({ figures }: { figures: AbsenceBreakdown }) {
  const t = useT(texts);
  if (!figures.isKnown) return <p className="text-sm">{t("sspModal.notKnown")}</p>;
  if (figures.notPiw) return <p className="text-sm text-warning">{t("sspModal.notPiw")}</p>;
  return (
    <div className="flex flex-col gap-1 rounded-md bg-sunken px-3 py-2 text-sm">
      <p className="flex justify-between gap-4">
        <span className="text-muted">
          {t("sspModal.days", {
            sick: figures.sickDays,
            qds: figures.qds,
            waiting: figures.waiting,
            paid: figures.paid,
          })}
          {figures.weeklyPounds !== null &&
            ` · ${t("sspModal.weekly", { rate: formatMoney(figures.weeklyPounds), year: formatTaxYear(figures.regime) })}`}
        </span>
        <span className="font-semibold whitespace-nowrap tabular-nums">
          {t(`sspModal.${figures.isOpen ? "sspToDate" : "ssp"}`)} {formatPence(figures.amountPence)}
        </span>
      </p>
      {figures.reasons.map((reason) => (
        <p key={reason} className="text-warning">
          {t.find(`sspModal.reasons.${reason}`)}
        </p>
      ))}
    </div>
  );
}

interface Props {
  absence: AbsenceDraft;
  number: number;
  figures: AbsenceBreakdown | undefined;
  showsProblems: boolean;
  onChange: (patch: Partial<AbsenceDraft>) => void;
  onRemove: () => void;
}

export function AbsenceCard({
  absence,
  number,
  figures,
  showsProblems,
  onChange,
  onRemove,
}: Props) {
  const t = useT(texts);
  const problem = showsProblems ? absenceProblem(absence) : null;
  const message = problem ? t(`sspModal.problems.${problem}`) : undefined;
  const [hasOptions] = useState(absence.pattern.length > 0 || absence.ineligibleReason !== "");
  return (
    <section
      aria-label={t("sspModal.absence", { number })}
      className="flex flex-col gap-3 rounded-lg border p-4"
    >
      <div className="flex flex-wrap items-start gap-3">
        <DateInput
          className="w-36"
          label={t("sspModal.start")}
          value={absence.start}
          error={problem === "start" ? message : undefined}
          onChange={(start) => onChange({ start, awe: null })}
        />
        <DateInput
          className="w-36"
          label={t("sspModal.end")}
          disabled={absence.open}
          value={absence.open ? "" : absence.end}
          error={problem === "start" ? undefined : message}
          onChange={(end) => onChange({ end })}
        />
        <CustomSelect
          className="min-w-56 flex-1"
          label={t("sspModal.payMode")}
          value={absence.payMode}
          options={(["deduct", "company"] as const).map((value) => ({
            value,
            label: t(`sspModal.payModes.${value}`),
          }))}
          onChange={(value) => onChange({ payMode: value === "company" ? "company" : "deduct" })}
        />
        <IconButton
          className="mt-6.5"
          icon={Trash2}
          variant="ghost"
          label={t("sspModal.remove", { number })}
          onClick={onRemove}
        />
      </div>
      <div className="flex min-h-7 flex-wrap items-center gap-x-6 gap-y-2">
        <Checkbox
          label={t("sspModal.open")}
          checked={absence.open}
          onChange={(open) => onChange({ open })}
        />
        <Checkbox
          label={t("sspModal.manual")}
          checked={absence.manual}
          onChange={(manual) => onChange({ manual })}
        />
        {absence.manual && (
          <MoneyInput
            size="sm"
            hideLabel
            className="w-28"
            label={t("awe")}
            value={absence.manualAwe}
            onChange={(manualAwe) => onChange({ manualAwe })}
          />
        )}
      </div>
      <p className="text-sm text-muted">
        {t("awe")}: {aweText(absence, t)}
      </p>
      {figures && <Breakdown figures={figures} />}
      <Disclosure title={t("sspModal.more")} defaultOpen={hasOptions}>
        <Weekdays
          label={t("sspModal.ownPattern")}
          value={absence.pattern}
          onChange={(pattern) => onChange({ pattern })}
        />
        <TextInput
          label={t("sspModal.ineligible")}
          hint={t("sspModal.ineligibleHint")}
          maxLength={200}
          value={absence.ineligibleReason}
          onChange={(ineligibleReason) => onChange({ ineligibleReason })}
        />
      </Disclosure>
    </section>
  );
}
