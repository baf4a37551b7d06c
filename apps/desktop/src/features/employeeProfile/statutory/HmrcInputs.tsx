import { Banner } from "@quorvex/ui/Banner";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, formatPence } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { WeeklyEarningsInput } from "../../statutoryForms/WeeklyEarningsInput.tsx";
import { texts } from "../texts.ts";
import type { StatutoryLeaveRecord } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { hasBasis, type LeaveForm, type LeaveKind, relevantDateKind } from "./leaveForm.ts";

interface Props {
  type: LeaveKind;
  form: ReturnType<typeof useForm<LeaveForm>>;
  stored: StatutoryLeaveRecord | undefined;
  onRelevantDate: (day: Day) => void;
}

function AweResult({ stored }: Pick<Props, "stored">) {
  const t = useT(texts);
  const title = t("statutoryHmrc.aweResult");
  if (stored?.awePending)
    return (
      <Banner tone="warning" title={title}>
        {t("statutoryHmrc.awePending")}
      </Banner>
    );
  const { pounds, eligible, lelWeeklyPence, relevantStart, relevantEnd } = stored?.awe ?? {};
  if (typeof pounds !== "number") return null;
  return (
    <Banner
      tone={eligible === false ? "danger" : "info"}
      title={`${title}: ${formatMoney(pounds)}`}
    >
      {relevantStart && (
        <p>
          {t("statutoryHmrc.awePeriod", {
            from: formatDate(relevantStart),
            to: formatDate(relevantEnd),
          })}
        </p>
      )}
      {eligible === false && (
        <p>{t("statutoryHmrc.aweTooLow", { limit: formatPence(lelWeeklyPence) })}</p>
      )}
    </Banner>
  );
}

/** What the server works the average weekly earnings out from, and its last result. */
export function HmrcInputs({ type, form, stored, onRelevantDate }: Props) {
  const t = useT(texts);
  const { basis, sameAs, northernIreland } = form.values;
  return (
    <FormSection title={t("statutoryHmrc.title")}>
      <FormGrid>
        {hasBasis(type) && (
          <CustomSelect
            label={t("statutoryHmrc.basis")}
            options={(["birth", "adoption"] as const).map((value) => ({
              value,
              label: t(`statutoryHmrc.bases.${value}`),
            }))}
            {...form.field("basis")}
          />
        )}
        {type === "sncp" && (
          <CustomSelect
            label={t("statutoryHmrc.sameAs")}
            options={[
              { value: "own" as const, label: t("statutoryHmrc.ownDate") },
              ...(["smp", "sap", "spp"] as const).map((value) => ({
                value,
                label: t(`employeeProfile.configure.cards.${value}`),
              })),
            ]}
            {...form.field("sameAs")}
          />
        )}
        {(type !== "sncp" || sameAs === "own") && (
          <DateInput
            required
            label={t(`statutoryHmrc.relevantDate.${relevantDateKind(type, form.values)}`)}
            {...form.field("relevantDate")}
            onChange={onRelevantDate}
          />
        )}
        {hasBasis(type) && basis === "birth" && (
          <DateInput
            label={t("statutoryHmrc.birthDate")}
            help={t("statutoryHmrc.birthDateHelp")}
            {...form.field("birthDate")}
          />
        )}
        <WeeklyEarningsInput
          label={t("statutoryHmrc.manualAwe")}
          help={t("statutoryHmrc.manualAweHelp")}
          {...form.field("manualAwe")}
        />
        <DateInput
          label={t("statutoryHmrc.paidBefore")}
          help={t("statutoryHmrc.paidBeforeHelp")}
          {...form.field("paidBefore")}
        />
      </FormGrid>
      {type === "spbp" && (
        <Checkbox label={t("statutoryHmrc.northernIreland")} {...form.flag("northernIreland")} />
      )}
      {type === "spbp" && northernIreland && (
        <>
          <Checkbox label={t("statutoryHmrc.miscarriage")} {...form.flag("miscarriage")} />
          <TextInput
            required
            className="max-w-xs"
            label={t("statutoryHmrc.workplacePostcodeNI")}
            {...form.field("workplacePostcodeNI")}
          />
        </>
      )}
      <AweResult stored={stored} />
    </FormSection>
  );
}
